/*
 * Gives points to the opponents of a competition. RefreshLeaderboard() plays one round: opponents
 * move by ranges of places, then the dedicated bots, which chase the player, and the result is
 * saved and announced. Update() plays the rounds whose times have passed, first those counted from
 * the player's last score, then those counted from the start, and lets bots in breakthrough mode
 * score by the clock. Pending() lists the rounds still to come. All of this works on the saved
 * record from Data(), and the difficulty stored there selects the rules.
 */
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>

/// How the opponents of a competition get their points.
namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

void LocalLeaderboard::SetDifficulty(int levelDifficulty, int winDifficulty) {
    Data().leaderboardLevelDifficulty = levelDifficulty;
    Data().leaderboardWinDifficulty = winDifficulty;
    Save();
    CustomDebug::LogFormat("LEADERBOARD |DIFFICYLTY-SETTED| {0}: lvlDiff:{1} winDiff:{2}", id, levelDifficulty,
                           winDifficulty);
}

void LocalLeaderboard::SetScoreToWin(int score) {
    Data().lastScoreToWin = score;
    Save();
}

// Replaces the bot's count of wins instead of adding to it. MoveDedicatedBot() compares it with
// the number in the bot's rules.
void LocalLeaderboard::SetForceWinsToBreakthroughsCount(const std::string& botId, int winsCount) {
    for (auto& bot : Data().dedicatedBots)
        if (bot.userId == botId) bot.winsToBreakthroughsCount = winsCount;
    Save();
}

// Takes the first rules that match both difficulties. Without a match the last ones serve as a
// fallback, so null means that there are no rules at all. The pointer leads into `info` and is
// valid only as long as that list isn't changed.
const LogicInfoByDifficulty* LocalLeaderboard::GetLogicInfoByDifficulty() const {
    const auto& rulesByDifficulty = info.localLeaderboardInfo.logicInfosByDifficulty;
    const LocalLeaderboardData& data = Data();
    for (auto& rules : rulesByDifficulty)
        if (rules.levelRangeDifficulty.Contains(data.leaderboardLevelDifficulty) &&
            rules.winPositionDifficulty == data.leaderboardWinDifficulty)
            return &rules;
    return rulesByDifficulty.empty() ? nullptr : &rulesByDifficulty.back();
}

int LocalLeaderboard::CalculateScore(const ScoringLogic& logic) const {
    return logic.Calculate(Data().lastLocalPlayerScore, Data().lastScoreToWin);
}

// If the competition isn't running, has no rules or doesn't list the player, nobody scores, yet
// Refreshed is still raised. `multiplyScoreFactor` doesn't affect this round: the bots store it
// for a later one.
void LocalLeaderboard::RefreshLeaderboard(bool isWin, int multiplyScoreFactor) {
    if (isForgotten) return;
    LocalLeaderboardData& data = Data();
    const auto* rules = GetLogicInfoByDifficulty();
    const bool takesPart =
        std::ranges::find(data.players, PlayerId(), &LeaderboardPlayerInfo::userId) != data.players.end();
    if (isRunning && rules && takesPart) {
        for (auto& logic : rules->leaderboardLogics) MoveOpponents(logic, isWin);
        RefreshDedicatedBots(isWin, multiplyScoreFactor, rules->botLogics);
        Sort();
        CustomDebug::LogFormat("LEADERBOARD |SIMULATION-CALLED| {0}: lvlDiff:{1} winDiff:{2}", id,
                               data.leaderboardLevelDifficulty, data.leaderboardWinDifficulty);
    }
    Save();
    Refreshed.Raise();
}

bool LocalLeaderboard::IsResting(const PositionRange& range) const {
    const auto& cooldowns = Data().cooldownTimes;
    const auto cooldown = std::ranges::find_if(cooldowns, [&](auto& record) { return record == range; });
    return cooldown != cooldowns.end() && now() < cooldown->time;
}

// Lets opponents within one range of places score. The repeat count and the cooldown are found by
// the range, so logics with equal ranges share them. With a repeat count of 3, the third round
// starts the cooldown, and the first round after it refills the count.
void LocalLeaderboard::MoveOpponents(const LeaderboardLogic& logic, bool isWin) {
    LocalLeaderboardData& data = Data();
    const auto& update = logic.opponentUpdateScoreLogic;
    const PositionRange range = logic.positionRange;
    const auto hasSameRange = [&](auto& record) { return record == range; };
    auto repeats = std::ranges::find_if(data.logicRepeatCounts, hasSameRange);
    if (repeats == data.logicRepeatCounts.end())
        repeats = data.logicRepeatCounts.insert(repeats, {{range}, update.logicRepeatCount});
    if (repeats->count <= 0) {
        if (IsResting(range)) return;
        repeats->count = update.logicRepeatCount;
    }

    // Places count from 1 in the rules and from 0 in the list. With 10 players, a range of 8 to 20
    // gives the indices 7, 8 and 9.
    std::vector<std::size_t> places;
    for (int place = std::max(range.startRange, 1); place <= std::min(range.endRange, int(data.players.size()));
         ++place)
        places.push_back(static_cast<std::size_t>(place - 1));
    if (places.empty())
        return Engine::Log::Error(Base::Format(
            "Error in '{0}' logic with wrong leaderboardLogic.levelRange.startRange '{1}'", id, range.startRange));
    const auto scoring = std::ranges::find(update.scoringLogicByResults, isWin, &ScoringLogicByResult::isWin);
    if (scoring == update.scoringLogicByResults.end())
        Engine::Log::Error(
            Base::Format("Error in '{0}' logic with scoringLogicByResult isWin='{1}' doesn't exist", id, isWin));
    else if (update.opponentsCount > 0)
        for (const std::size_t place :
             Engine::App().random.Pick(places, static_cast<std::size_t>(update.opponentsCount))) {
            // A picked player who may not score here isn't replaced by another, so fewer than
            // opponentsCount can score. Active rivals are left to MoveDedicatedBot(), or they
            // could get points twice in a round.
            auto& player = data.players[place];
            const auto rival = std::ranges::find(data.dedicatedBots, player.userId, &DedicatedBot::userId);
            const bool isRival = rival != data.dedicatedBots.end() && rival->isActive;
            if (!player.isScoreFrozen && !isRival && player.userId != PlayerId())
                ApplyScore(player, CalculateScore(scoring->scoringLogic));
        }
    Sort();

    // Counts down even if no opponent has scored.
    if (--repeats->count > 0) return;
    auto cooldown = std::ranges::find_if(data.cooldownTimes, hasSameRange);
    if (cooldown == data.cooldownTimes.end()) cooldown = data.cooldownTimes.insert(cooldown, {{range}, {}});
    cooldown->time = now() + TimeSpan::FromMinutes(update.minutesCooldown);
}

// --- rivals

void LocalLeaderboard::TakeDedicatedBots() {
    const auto* rules = GetLogicInfoByDifficulty();
    if (!rules) return;
    LocalLeaderboardData& data = Data();
    for (const BotLogic& logic : rules->botLogics) {
        std::size_t place = static_cast<std::size_t>(std::max(logic.position, 1) - 1);
        // The player can't be the rival, so the one just ahead is taken, or the second if the
        // player leads. Position 5 is index 4 and becomes 3; position 1 is index 0 and becomes 1.
        if (place < data.players.size() && data.players[place].userId == PlayerId()) place = place > 0 ? place - 1 : 1;
        if (place >= data.players.size()) {
            Engine::Log::Error(Base::Format(
                "Error on takes dedicated bots due botLogic.position: '{0}' out of range players list", place));
            continue;
        }
        // Keeps the position as it is in the rules, since the bot's rules are found by it later,
        // wherever the bot has moved.
        data.dedicatedBots.push_back({.initialPosition = logic.position,
                                      .userId = data.players[place].userId,
                                      .actionsRemaingCount = logic.actionsCountAfterActivate,
                                      .breakthroughsRemaingCount = logic.breakthroughsCount,
                                      .loosesToBreakthroughsCount = logic.looseToBreakthroughsCount});
    }
}

// A bot is active while the player is ahead of it. A player missing from the list gets the index
// behind the last one, so no bot becomes active. A later change of the order has no effect on the
// flags before the next call.
void LocalLeaderboard::CheckActivationDedicatedBots() {
    LocalLeaderboardData& data = Data();
    const auto placeOf = [&](const std::string& userId) {
        return std::ranges::find(data.players, userId, &LeaderboardPlayerInfo::userId) - data.players.begin();
    };
    const auto player = placeOf(PlayerId());
    for (auto& bot : data.dedicatedBots) bot.isActive = player < placeOf(bot.userId) && !bot.isOnCooldown;
}

void LocalLeaderboard::RefreshDedicatedBots(bool isWin, int multiplyScoreFactor, std::span<const BotLogic> botLogics) {
    for (auto& bot : Data().dedicatedBots) {
        const auto logic = std::ranges::find(botLogics, bot.initialPosition, &BotLogic::position);
        if (logic == botLogics.end()) {
            CustomDebug::LogWarning("botLogic is null!");
            continue;
        }
        // Moves first, so that a multiplier stored below isn't counted down in the same round.
        // With a delay of 2 and a factor of 3, the bot's second active move from now brings three
        // times the points.
        MoveDedicatedBot(bot, *logic, isWin);
        const int delay = logic->actionsCountToMultiplyScore;
        if (multiplyScoreFactor < 2 || delay < 1) continue;
        auto& triggers = bot.botMultiplyScoreTrigger;
        auto trigger = std::ranges::find(triggers, delay, &DedicatedBot::BotMultiplyScoreTrigger::actionsToActivate);
        if (trigger == triggers.end()) trigger = triggers.insert(trigger, {delay});
        trigger->multiplyAmount = multiplyScoreFactor;
    }
}

// An active bot scores and uses up one action; a bot on cooldown only checks whether that is over.
// A bot that is neither does nothing, and its counters stand still.
void LocalLeaderboard::MoveDedicatedBot(DedicatedBot& bot, const BotLogic& logic, bool isWin) {
    if (bot.isActive) {
        const bool hasEnoughWins =
            logic.isEnableWinsToBreakthroughsCount && bot.winsToBreakthroughsCount >= logic.winsToBreakthroughsCount;
        const auto scoring = std::ranges::find(logic.scoringLogicByResults, isWin, &ScoringLogicByResult::isWin);
        int score = 0;
        if (hasEnoughWins)
            score = CalculateScore(logic.scoringLogicToWinBreakthroughs);
        else if (scoring != logic.scoringLogicByResults.end())
            score = CalculateScore(scoring->scoringLogic);
        // The product is formed in 64 bits, as an int could overflow before Base::Truncate() gets
        // it.
        for (auto& trigger : bot.botMultiplyScoreTrigger)
            if (--trigger.actionsToActivate < 1) score = Base::Truncate(std::int64_t{score} * trigger.multiplyAmount);
        std::erase_if(bot.botMultiplyScoreTrigger, [](auto& trigger) { return trigger.actionsToActivate < 1; });
        Submit(Data().players, bot.userId, score);
        CheckActivationDedicatedBots();
        // With a count of 2, the second loss switches the mode on. A count of 0 in the rules never
        // does.
        if (!isWin && !bot.isBreakthroughMode && bot.loosesToBreakthroughsCount > 0) {
            bot.isBreakthroughMode = --bot.loosesToBreakthroughsCount == 0;
            bot.nextBreakthrough = {}; // even the first one has to wait
        }
        if (--bot.actionsRemaingCount > 0) return;
        bot.isOnCooldown = true;
        bot.isActive = false;
        bot.endCooldownTicks = (now() + TimeSpan::FromMinutes(logic.cooldownMinutes)).Ticks();
    } else if (bot.isOnCooldown && now().Ticks() >= bot.endCooldownTicks) {
        // This round only refills the counters. The bot scores again once
        // CheckActivationDedicatedBots() has made it active.
        bot.isOnCooldown = bot.isBreakthroughMode = false;
        bot.endCooldownTicks = 0;
        bot.actionsRemaingCount = logic.actionsCountAfterActivate;
        bot.breakthroughsRemaingCount = logic.breakthroughsCount;
        bot.loosesToBreakthroughsCount = logic.looseToBreakthroughsCount;
    }
}

// Gives bots in breakthrough mode points without a level. The first call only sets a time. With 30
// minutes and 2 breakthroughs, an active bot scores after 30 and 60 minutes, then the mode ends.
void LocalLeaderboard::RefreshBotBreakthroughMode() {
    const auto* rules = GetLogicInfoByDifficulty();
    if (!rules) return;
    for (auto& bot : Data().dedicatedBots) {
        const auto logic = std::ranges::find(rules->botLogics, bot.initialPosition, &BotLogic::position);
        if (!bot.isBreakthroughMode || bot.isOnCooldown || logic == rules->botLogics.end()) continue;
        const bool isWaiting = bot.nextBreakthrough != DateTime();
        if (isWaiting && now() < bot.nextBreakthrough) continue;
        // Counts from now and not from the missed time, so a long absence brings one breakthrough
        // instead of many.
        bot.nextBreakthrough = now() + TimeSpan::FromMinutes(logic->minutesToOneBreakthrough);
        Save();
        if (!isWaiting || !bot.isActive) continue;
        Submit(Data().players, bot.userId, CalculateScore(logic->scoringLogicToBreakthroughs));
        if (--bot.breakthroughsRemaingCount <= 0) bot.isBreakthroughMode = false;
        CheckActivationDedicatedBots();
    }
}

// --- timetables

namespace {

/// Limits how often opponents score while the player is away.
constexpr std::size_t MaxRefreshes = 1000;
// A shorter interval isn't repeated: with 0, the times would stand still and the loop in FindDue()
// might never end.
constexpr double MinPeriod = 0.01; // minutes

/// Returns the times of a table between `after` and `until`, counted from `base`. After the last entry, its minutes are
/// repeated as an interval.
std::vector<RefreshTime> FindDue(const std::vector<RefreshByElapsedTimeInfo>& table, DateTime base, DateTime after,
                                 DateTime until) {
    std::vector<RefreshTime> due;
    if (table.empty() || base == DateTime::Never) return due;
    const double period = table.back().elapsedMinutes;
    for (std::size_t i = 0; due.size() < MaxRefreshes; ++i) {
        const bool isInTable = i < table.size();
        if (!isInTable && period < MinPeriod) return due;
        // If the last entry is 30 and `after` is 300 minutes past `base`, 300 / 30 - 2 skips 8
        // steps. The first time tried is then 300, which isn't later than `after`, and the next is
        // 330.
        if (i == table.size()) // skips to the first one that is due
            i += static_cast<std::size_t>(std::max((after - base).TotalMinutes() / period - 2, 0.0));
        // The first repeat is at twice the last entry: a table of 10 and 30 goes on with 60 and
        // 90.
        const double minutes = isInTable ? table[i].elapsedMinutes : period * static_cast<double>(i - table.size() + 2);
        const DateTime time = base + TimeSpan::FromMinutes(minutes);
        // Ends at the first time that is too late, so the entries have to be in ascending order.
        if (time > until) return due;
        // `after` itself is excluded, so the time of the last round played can be passed without
        // getting that round again.
        if (time > after) due.push_back({time, table[std::min(i, table.size() - 1)].isWinRefresh});
    }
    return due;
}

} // namespace

/// Adds all indices of the table to the saved order, shuffled: each round uses every entry once.
void LocalLeaderboard::AddShuffledRound(std::size_t count) const {
    // The order is saved because DueSinceStart() counts from the start in each call and has to
    // arrive at the same times.
    std::vector<std::int32_t> indices;
    for (std::size_t i = 0; i < count; ++i) indices.push_back(static_cast<std::int32_t>(i));
    Engine::App().random.Shuffle(indices);
    auto& order = Data().randomMinutesOnEventStartedIndexes;
    order.insert(order.end(), indices.begin(), indices.end());
    Save();
}

// Joins the fixed table with shuffled waits that add up. Waits of 10 and 20 minutes in the saved
// order 1, 0, 0, 1 give the times 20, 30, 40 and 60. Although const, it may extend and save the
// order, so even NextRefresh() can write data.
std::vector<RefreshTime> LocalLeaderboard::DueSinceStart(DateTime after, DateTime until) const {
    const auto& local = info.localLeaderboardInfo;
    std::vector<RefreshTime> due = FindDue(local.refreshesByElapsedTimeSinceEventStarted, period.start, after, until);
    const auto& shuffled = local.refreshesByElapsedTimeRandomSincePlayerScoreLastUpdated;
    // With waits of 0 alone, the time would never pass `until`, and rounds would be added up to
    // the limit.
    const bool canShuffle =
        period.start != DateTime() && // missing in damaged saves
        std::ranges::any_of(shuffled, [](auto& entry) { return entry.elapsedMinutes >= MinPeriod; });
    const auto& order = Data().randomMinutesOnEventStartedIndexes;
    DateTime time = period.start;
    for (std::size_t i = 0; canShuffle && time <= until && i < 10 * MaxRefreshes; ++i) {
        if (i == order.size()) AddShuffledRound(shuffled.size());
        // An index beyond the end of the table, for example one saved with a longer table, is cut
        // to the last entry.
        const auto& entry = shuffled[std::min(static_cast<std::size_t>(order[i]), shuffled.size() - 1)];
        time += TimeSpan::FromMinutes(std::max(entry.elapsedMinutes, 0.0));
        if (time > after && time <= until) due.push_back({time, entry.isWinRefresh});
    }
    std::ranges::stable_sort(due, {}, &RefreshTime::time);
    return due;
}

/// Returns the times, in order, at which opponents will score without a level of the player.
std::vector<RefreshTime> LocalLeaderboard::Pending() const {
    if (isForgotten || !isRunning) return {};
    std::vector<RefreshTime> due = DueSinceStart(now(), period.end);
    const auto& table = info.localLeaderboardInfo.refreshesByElapsedTimeSincePlayerScoreLastUpdated;
    // These times hold only as long as lastTimeUserScoreRefreshed stays the same.
    for (auto& refresh : FindDue(table, Data().lastTimeUserScoreRefreshed, now(), period.end)) due.push_back(refresh);
    std::ranges::stable_sort(due, {}, &RefreshTime::time);
    return due;
}

std::optional<DateTime> LocalLeaderboard::NextRefresh() const {
    const auto pending = Pending();
    return pending.empty() ? std::nullopt : std::optional(pending.front().time);
}

std::vector<double> LocalLeaderboard::GetNextRegisteredRefreshesInSeconds() const {
    std::vector<double> seconds;
    for (auto& refresh : Pending()) seconds.push_back((refresh.time - now()).TotalSeconds());
    return seconds;
}

void LocalLeaderboard::RestartTimetables(Period newPeriod) {
    period = newPeriod;
    // Marks the rounds up to now as played. Otherwise a start in the past would make the next
    // Update() play them at once.
    Data().lastTimeRefreshedSinceEventStarted = now();
    Save();
}

/// If the device's clock was ahead, opponents have already played the hours until then, and rest until these are over.
void LocalLeaderboard::Update() {
    if (isForgotten || !isRunning || IsDateLost()) return;
    const auto& local = info.localLeaderboardInfo;
    const DateTime until = std::min(now(), period.end);
    LocalLeaderboardData& data = Data();
    if (data.lastTimeUserScoreRefreshed > now()) { // the player scored while the clock was ahead
        data.lastTimeUserScoreRefreshed = data.lastTimeRefreshedSincePlayerScore = now();
        Save();
    }
    for (auto [time, isWin] : FindDue(local.refreshesByElapsedTimeSincePlayerScoreLastUpdated,
                                      data.lastTimeUserScoreRefreshed, data.lastTimeRefreshedSincePlayerScore, until)) {
        // Stored before the round, whose Save() then covers both. Cooldowns that begin in a missed
        // round count from now(), so of many missed rounds only the first few may move the
        // opponents of a range.
        data.lastTimeRefreshedSincePlayerScore = time;
        RefreshLeaderboard(isWin);
    }

    for (auto [time, isWin] : DueSinceStart(data.lastTimeRefreshedSinceEventStarted, until)) {
        data.lastTimeRefreshedSinceEventStarted = time;
        RefreshLeaderboard(isWin);
    }
    RefreshBotBreakthroughMode();
}

} // namespace Dodi
