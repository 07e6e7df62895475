/*
 * Turns the results of bot attempts into a file, log messages and summaries. Each class takes one
 * result at a time through Process(). The first two write it out straight away, whereas BotSummary
 * only adds to its sums and works out percentages, median and text when asked, so it can be read
 * after any number of attempts. Compare() puts the summaries of three kinds of players into one
 * line.
 */
#include "match3/editor/bot/BotReports.h"

#include "base/DateTime.h"
#include "base/Guid.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Base64.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "match3/view/board/GameView.h"
#include "sdk/metrics/Monitoring.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

/// Returns a new id of 22 characters that names of files may contain.
static std::string ShortGuid() {
    // Reads the hex digits in pairs and steps over single dashes, so "7f" becomes one byte of
    // value 127. The 16 bytes of a GUID need 22 characters in Base64 without padding, and the URL
    // variant has no slash, which would split a path.
    std::string bytes;
    const std::string digits = Base::NewGuid();
    for (std::size_t i = 0; i + 1 < digits.size(); i += digits[i] == '-' ? 1 : 2)
        if (digits[i] != '-') bytes += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
    return Engine::ToBase64Url(bytes);
}

CsvBotAttemptProcess::CsvBotAttemptProcess(const std::string& resultFolder) : session(ShortGuid()) {
    // The given folder needn't exist. The time in the name is that of a 12-hour clock.
    const std::string folder = std::filesystem::path(resultFolder + "/../BotDatabase/").lexically_normal().string();
    // Creates missing parents as well, and accepts a folder that exists already.
    std::filesystem::create_directories(folder);
    // The session id keeps names apart when the time is the same, as at half past one at night and
    // in the afternoon.
    file =
        folder + "BotSession_" + Engine::App().clock.LocalNow().ToText("yyyy-MM-dd--hh-mm-ss") + "_" + session + ".log";
    // Writing the header creates the file, so a folder without write access shows up in the
    // constructor and not after the first attempt.
    Write("session_id,level_index,attempt,result");
}

void CsvBotAttemptProcess::Process(const BotAttemptResult& result) {
    Add(result);
    Engine::Log::Message("CsvBotSessionWriter serialize event...");
}

void CsvBotAttemptProcess::Add(const BotAttemptResult& result) const {
    // The order of the values must match the header that the constructor writes.
    Write(Base::Format("{0},{1},{2},{3}", session, result.LevelIndex, result.Attempt, result.Win ? 1 : 0));
}

void CsvBotAttemptProcess::Write(const std::string& line) const {
    // The file is opened for each line and closed on return, so earlier lines survive if the
    // program stops. The flush by std::endl comes before the check, which therefore notices a
    // failed write, too.
    std::ofstream out(file, std::ios::app);
    out << line << std::endl;
    if (!out) throw std::runtime_error(file + " cannot be written");
}

void DebugLogBotAttemptProcess::Process(const BotAttemptResult& result) {
    std::string goals = ", ";
    for (auto& goal : result.Status)
        goals += Base::Format("{0}: '{1}' = {2}/{3}, ", goal.IsForWin ? "For win" : "For lose", goal.Name,
                              goal.Progress, goal.InitialValue);
    // There may be no view, as when a level is played without a screen; the count is then 0.
    const auto* view = Engine::App().scenes.Find<GameView>();
    const double memory = static_cast<double>(Modules::General::MemoryUsed()) / 1024 / 1024;
    Engine::Log::Message(Base::Format("[BOT] InPool {0} MEM: {1}  Level: {2} - {3}. Attempt #{4}. Goals+Turns: {5}",
                                      view ? view->Object().ChildCount() : 0, Base::ToText(memory, "0.00"),
                                      result.Level, result.Win ? "WIN" : "LOSE", result.Attempt, goals));
}

void BotSummary::Process(const BotAttemptResult& result) {
    // Keeps the name from the latest result, so one summary should get the attempts at one level
    // only.
    level = result.Level;
    ++attempts;
    choices.insert(choices.end(), result.Choices.begin(), result.Choices.end());
    for (auto& [cell, turns] : result.Gaps) gaps[cell] += turns;
    if (result.Win) {
        ++wins;
        // Adds 1 for 0, 1 or 2 moves left; a win with 3 left is not close.
        closeWins += result.MovesLeft < 3;
        movesLeft += result.MovesLeft;
        return;
    }
    // Only losses get here, and attempts that were given up count among them.
    unfinished += !result.HasEnded;
    for (auto& goal : result.Status) {
        // Progress is the amount still to be collected, so a goal below 1 is complete.
        if (!goal.IsForWin || goal.Progress < 1) continue;
        // Goals of the same name share one entry, and entries keep the order in which they first
        // appeared.
        const auto found = std::ranges::find(missing, goal.Name, &Missing::Name);
        (found == missing.end() ? missing.emplace_back(goal.Name, 0) : *found).Count += goal.Progress;
    }
}

// Rounds down, so 1 win in 3 gives 33. The lower bound of 1 prevents a division by zero before the
// first attempt.
int BotSummary::WinsInPercent() const { return 100 * wins / std::max(attempts, 1); }
int BotSummary::CloseWinsInPercent() const { return 100 * closeWins / std::max(wins, 1); }

int BotSummary::MedianChoices() const {
    if (choices.empty()) return 0;
    // Works on a copy, since nth_element reorders its range. For an even count it takes the upper
    // of the two middle values: 3, 5, 8, 9 gives 8.
    auto sorted = choices;
    const auto middle = sorted.begin() + std::ssize(sorted) / 2;
    std::ranges::nth_element(sorted, middle);
    return *middle;
}

std::vector<std::string> BotSummary::OftenEmptyCells() const {
    std::vector<std::string> cells;
    // Compares in whole numbers, without rounding. Of 40 turns in all attempts, 16 empty ones are
    // enough (80 >= 80), but 15 are not (75 < 80).
    for (auto& [cell, turns] : gaps)
        if (5 * turns >= 2 * std::ssize(choices)) cells.push_back(Base::Format("{0} {1}", cell.first, cell.second));
    return cells;
}

std::string BotSummary::ToText() const {
    const auto average = [](std::int64_t sum, int count) {
        return Base::ToText(static_cast<double>(sum) / std::max(count, 1), "0.0");
    };
    std::string text = Base::Format("{0}: won {1} of {2} ({3}%)", level, wins, attempts, WinsInPercent());
    if (wins > 0)
        text += Base::Format(", {0}% of them with the last 3 moves, {1} moves left on average", CloseWinsInPercent(),
                             average(movesLeft, wins));
    text += Base::Format("; median of {0} possible moves", MedianChoices());
    if (const auto cells = OftenEmptyCells(); !cells.empty()) text += "; often empty cells: " + Base::Join(cells, ", ");
    if (unfinished > 0) text += Base::Format("; {0} attempts did not end", unfinished);
    // The first goal takes the heading and leaves a comma for the next ones, so a summary without
    // missing goals has no heading. The sums are divided by all losses: 57 pieces missing in 8
    // losses give 7.1.
    const char* separator = "; missing goals per loss: ";
    for (auto& goal : missing)
        text += std::exchange(separator, ", ") + average(goal.Count, attempts - wins) + " " + goal.Name;
    return text;
}

// Only the win rates of the other two are used; their remaining figures are left out.
std::string Compare(const BotSummary& bot, const BotSummary& casual, const BotSummary& beginner) {
    return bot.ToText() + Base::Format("; a casual player wins {0}%, a beginner {1}%", casual.WinsInPercent(),
                                       beginner.WinsInPercent());
}

} // namespace Puzzle::Match3
