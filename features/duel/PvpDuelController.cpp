/*
 * Carries a duel from its start to its disposal. The points of both sides live in a leaderboard
 * and everything else in the save. StartDuel() opens the leaderboard for the time of the duel,
 * levels and the opponent's timetable add points, and FinishDuel() books the result when a side
 * reaches the score to win or the time is up. SetNextDuel() then disposes of the duel and moves on
 * after a victory. The scores remembered in between make it possible to find new points of the
 * opponent as a difference.
 */
#include "features/duel/PvpDuelController.h"

#include "app/analytics/Analytics.h"
#include "app/player/Players.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "meta/MainManager.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

void SendPvpAnalytics(const MainManager& game, const PvpStorage& save, const char* event,
                      std::initializer_list<std::pair<const char*, Engine::Json>> values) {
    const std::string_view eventName = event;
    const bool isShort = eventName == "pvp_duel_damage" || eventName == "pvp_bonus_received";
    Engine::Json json = Engine::Json::Object({{"event_id", save.EventId}});
    json.Merge(game.analytics.CommonValues({.uid = false, .quest = !isShort}));
    for (auto& [name, value] : values) json.Append(name, value);
    game.analytics.SendEvent(event, json);
}

// --- state

const PvpDuelInfo& PvpDuelController::GetCurrentDuelInfo() const {
    // Static, because the function returns a reference that must stay valid.
    static const PvpDuelInfo none;
    const auto& duels = config.EventInfo.DuelSettings;
    if (duels.empty()) return none;
    const int index = save.ActivePvp ? save.ActivePvp->DuelIndex : 0;
    // The saved index may lie beyond the duels of the config. With 5 duels, index 7 gives the last
    // one, at index 4.
    return duels[static_cast<std::size_t>(std::clamp(index, 0, static_cast<int>(duels.size()) - 1))];
}

// Needs an active event. It is already true during the last duel: with 5 duels, index 4 gives 5 >=
// 5.
bool PvpDuelController::IsAllDuelsPassed() const {
    return save.ActivePvp->DuelIndex + 1 >= std::ssize(config.EventInfo.DuelSettings);
}

TimeSpan PvpDuelController::DuelTimeLeft() const {
    if (!save.ActivePvp) return {};
    if (!save.ActivePvp->Duel) return TimeSpan::FromMinutes(GetCurrentDuelInfo().DurationTime);
    // Once the duel is finished, its time stands still. If it was won 2 minutes before the end, 2
    // minutes remain on display.
    const DateTime referenceTime = save.State() == PvpState::ActiveDuel ? game.now() : Duel().FinishedTime;
    return std::max(Duel().EndTime - referenceTime, TimeSpan());
}

int PvpDuelController::PlayerScore() const { return leaderboard ? leaderboard->GetPlayer().score : 0; }

int PvpDuelController::OpponentScore() const {
    return leaderboard ? leaderboard->GetPlayer(Duel().Opponent.UserId).score : 0;
}

BotPlayer PvpDuelController::Opponent() const {
    const BotPlayer bot = leaderboards.Bots().GetOrCreateBot(Duel().Opponent.UserId);
    // The avatar comes from the duel and not from the bot, because StartDuel() draws the face
    // separately.
    return {bot.UserId(), bot.Name(), Duel().OpponentAvatarId, bot.PlayerFrameColor(), bot.PlayerNameColor()};
}

bool PvpDuelController::HasWon() const {
    return save.State() == PvpState::DuelFinished && Duel().PlayerWinnerId == Duel().Player.UserId;
}

std::optional<DateTime> PvpDuelController::NextDamage() const {
    return leaderboard ? leaderboard->NextRefresh() : std::nullopt;
}

void PvpDuelController::MarkForSaving() const { game.storage.MarkForSaving<PvpStorage>(); }

// --- course of a duel

/// Opponents get better with each victory in a row. The count starts again when a duel has other rules.
void PvpDuelController::OpenLeaderboard(DateTime end) {
    const PvpDuelInfo& duel = GetCurrentDuelInfo();
    // The start is reckoned back from the end, so Initialize() can open the same span again from
    // the saved end alone. An end at 12:00 and 60 minutes give 11:00 to 12:00.
    leaderboard =
        leaderboards.InitializeLeaderboard(duel.LeaderboardId, {end - TimeSpan::FromMinutes(duel.DurationTime), end});
    if (!leaderboard) return;
    PvpSaveModel& event = *save.ActivePvp;
    leaderboard->SetDifficulty(event.DuelIndex + 1, 0);
    leaderboard->SetScoreToWin(ScoreToWin());
    const auto* rules = leaderboard->GetLogicInfoByDifficulty();
    const int range = rules ? rules->levelRangeDifficulty.startRange : -1;
    if (event.LeaderboardDifficultyRangeMin != range) event.MetaGameWinsTimesCount = 0;
    event.LeaderboardDifficultyRangeMin = range;
}

void PvpDuelController::UpdateOpponentStrength() const {
    if (leaderboard)
        leaderboard->SetForceWinsToBreakthroughsCount(Duel().Opponent.UserId, save.ActivePvp->MetaGameWinsTimesCount);
}

/// Returns an opponent who is already in the leaderboard, or else the next one whose name fits the face.
std::string PvpDuelController::FindOpponent(const std::string& face) const {
    if (!leaderboard) return "0";
    const auto isOpponent = [](auto& player) { return player.userId != LocalLeaderboard::PlayerId(); };
    const auto& players = leaderboard->LivePlayers();
    const auto opponent = std::ranges::find_if(players, isOpponent);
    if (opponent != players.end()) return opponent->userId;
    return leaderboard->GetNextBot([&](const std::string& id) { return leaderboards.Bots().CanLookLike(id, face); });
}

void PvpDuelController::StartDuel() {
    // If this gives up, the state does not become ActiveDuel, and PvpArena::Search() closes the
    // window.
    if (save.State() != PvpState::SearchingOpponent || !leaderboards.Knows(GetCurrentDuelInfo().LeaderboardId)) return;
    PvpSaveModel& event = *save.ActivePvp;
    const DateTime end = game.now() + TimeSpan::FromMinutes(GetCurrentDuelInfo().DurationTime);
    // A leaderboard that is still open under this id is disposed of, so that the duel gets one for
    // its own time span.
    if (const auto& id = GetCurrentDuelInfo().LeaderboardId; leaderboards.GetLeaderboardInstance(id))
        leaderboards.DisposeLeaderboard(id);
    OpenLeaderboard(end);

    constexpr std::size_t maxRemembered = 15;
    auto& usedFaces = event.UsedOpponentAvatarIds;
    auto faces = OpponentFaces();
    // With 15 remembered faces the memory is emptied before the filter below, so all faces may
    // come up again.
    if (usedFaces.size() >= maxRemembered) usedFaces.clear();
    std::erase_if(faces, [&](auto& face) { return std::ranges::find(usedFaces, face) != usedFaces.end(); });

    // The face is drawn first, because FindOpponent() looks for a name that fits it.
    const std::string face = App().random.Pick(faces), opponent = FindOpponent(face);
    event.Duel = DuelSaveModel{
        .EndTime = end, .Player = {LocalLeaderboard::PlayerId()}, .Opponent = {opponent}, .OpponentAvatarId = face};
    event.IsLastLose = false;
    // The opponent may have been in the leaderboard before, so both scores are set to 0
    // explicitly.
    if (leaderboard)
        for (auto& userId : {opponent, LocalLeaderboard::PlayerId()}) leaderboard->SetScore(userId, 0);
    // Only possible now, because it reads the opponent's id from the duel just stored.
    UpdateOpponentStrength();
    // Must match the scores set above, because CheckOpponentScore() takes a rise over these values
    // for a hit.
    lastPlayerScore = lastOpponentScore = LevelScore = 0;
    lastHealth = ScoreToWin();
    MarkForSaving();
    const auto* rules = leaderboard ? leaderboard->GetLogicInfoByDifficulty() : nullptr;
    // If the first entry needs 3 victories, a count of 2 sends false and a count of 3 sends true.
    const bool isHard = rules && !rules->botLogics.empty() &&
                        event.MetaGameWinsTimesCount >= rules->botLogics.front().winsToBreakthroughsCount;
    SendPvpAnalytics(game, save, "pvp_duel_start",
                     {{"stage", event.DuelIndex + 1}, {"hp", lastHealth}, {"is_hard_mode", isHard}});
}

void PvpDuelController::Initialize() {
    OpenLeaderboard(Duel().EndTime);
    if (save.State() == PvpState::ActiveDuel && !leaderboard) { // neither the save nor the config knows the leaderboard
        Dispose();
        return MarkForSaving();
    }
    if (leaderboard) leaderboard->ReportMissing({LocalLeaderboard::PlayerId(), Duel().Opponent.UserId});
    // Points made while the game was closed count as known from here on, so they are not raised as
    // new hits. PvpArena::PlayDamages() can still show them, because it compares with the scores
    // last seen in the window.
    RememberScores();
    lastOpponentScore = OpponentScore();
    if (save.State() == PvpState::ActiveDuel) {
        UpdateOpponentStrength();
        CheckDuelWinner(false);
    } else if (leaderboard) {
        // The scores of a finished duel are still needed to show its result, so its leaderboard
        // stays, but stopped.
        leaderboard->SetRunning(false);
    }
}

void PvpDuelController::Update() {
    if (save.State() == PvpState::ActiveDuel) CheckOpponentScore();
    // The state is asked again, because the line above may have finished the duel, and a second
    // FinishDuel() would count the result twice.
    if (save.State() == PvpState::ActiveDuel && DuelTimeLeft() <= TimeSpan()) FinishDuel();
}

void PvpDuelController::CheckDuelWinner(bool wasPlayerPresent) {
    if (std::max(PlayerScore(), OpponentScore()) >= ScoreToWin()) FinishDuel(wasPlayerPresent);
}

/// The leader wins, at a tie the player. If one side reached the score to win while the game was closed, the duel does
/// not change the number of victories in a row.
void PvpDuelController::FinishDuel(bool wasPlayerPresent) {
    PvpSaveModel& event = *save.ActivePvp;
    if (leaderboard) leaderboard->Settle();
    const bool isWin = PlayerScore() >= OpponentScore();
    if (wasPlayerPresent) event.MetaGameWinsTimesCount = isWin ? event.MetaGameWinsTimesCount + 1 : 0;
    event.UsedOpponentAvatarIds.push_back(Duel().OpponentAvatarId);
    event.IsLastLose = !isWin;
    // isWin counts as 1 or 0. From 2 wins and 3 lives, a victory leads to 3 and 3, and a defeat to
    // 2 and 2.
    event.DuelWinsCount += isWin;
    event.LivesCount -= !isWin;
    save.Wins += isWin;
    // HasWon() reads the result from this id for as long as the duel is in the save.
    Duel().PlayerWinnerId = isWin ? Duel().Player.UserId : Duel().Opponent.UserId;
    Duel().FinishedTime = game.now();
    MarkForSaving();
    SendPvpAnalytics(game, save, "pvp_duel_finish",
                     {{"stage", event.DuelIndex + 1},
                      {"hp", lastHealth},
                      {"duel_result", isWin ? 1 : 0},
                      {"armor", event.LivesCount}});
}

void PvpDuelController::Dispose() {
    if (save.HasDuel() && !leaderboard) OpenLeaderboard(Duel().EndTime); // to delete the points from the save
    if (leaderboard) leaderboards.DisposeLeaderboard(leaderboard->Id());
    leaderboard = nullptr;
    // Comes last, because opening the leaderboard above needs the end time of the duel.
    save.ActivePvp->Duel.reset();
}

void PvpDuelController::SetNextDuel() {
    // Read before Dispose() removes the duel. Afterwards HasWon() would be false, and the index
    // would not move.
    const bool isNext = HasWon();
    if (isNext && IsAllDuelsPassed()) return Engine::Log::Error("All duels of pvp is passed!");
    Dispose();
    save.ActivePvp->DuelIndex += isNext;
    MarkForSaving();
}

// --- points

void PvpDuelController::AddScoreForLocalPlayer(bool isWin, int score, int multiplyScoreFactor, bool isSkipBotLogic) {
    if (!IsFighting()) return;
    if (isWin) {
        leaderboard->SubmitPlayerScore(score);
        RememberScores();
        ReportHit(score, "player");
    }
    // Once the player has reached the score to win, the opponent's timetable is not advanced any
    // more. On the other path, CheckOpponentScore() looks for a winner.
    if (isSkipBotLogic || PlayerScore() >= ScoreToWin()) return CheckDuelWinner();
    leaderboard->RefreshLeaderboard(isWin, multiplyScoreFactor);
    CheckOpponentScore();
}

// Leaves lastOpponentScore alone, because CheckOpponentScore() still needs the old value. With 100
// to win and 30 points of the opponent, lastHealth is 70.
void PvpDuelController::RememberScores() {
    lastPlayerScore = PlayerScore();
    lastHealth = ScoreToWin() - OpponentScore();
}

void PvpDuelController::ReportHit(int score, const char* side) const {
    if (score > 0)
        SendPvpAnalytics(game, save, "pvp_duel_damage",
                         {{"hp", lastHealth},
                          {"opponent_hp", ScoreToWin() - lastPlayerScore},
                          {"damage", score},
                          {"damage_side", side}});
}

/// Reports new points of the opponent. Without a network, the scores don't change.
void PvpDuelController::CheckOpponentScore() {
    // May finish the duel. The steps below still run then, so that the deciding hit is raised and
    // reported too.
    CheckDuelWinner();
    const int playerBefore = lastPlayerScore;
    RememberScores();
    const int opponentBefore = std::exchange(lastOpponentScore, OpponentScore());
    // If the opponent rises from 20 to 35, listeners get the old score 20, and 15 points are
    // reported as damage.
    const int newPoints = lastOpponentScore - opponentBefore;
    if (newPoints <= 0) return;
    OnOpponentDealDamage.Raise(playerBefore, opponentBefore);
    ReportHit(newPoints, "bot");
}

// --- levels

void PvpDuelController::CompleteLevel(bool isWin, int points, int factor) {
    LevelScore = 0;
    if (!isWin) latePoints = 0;
    // A duel level that is won while no duel is fought keeps its points for the next level that
    // counts. With 5 kept points, 10 new ones and factor 2, that level scores (10 + 5) * 2 = 30. A
    // lost level drops them.
    if (isWin && !IsFighting() && isDuelLevel) latePoints += points;
    if (!isWin || !IsFighting()) return;
    LevelScore = unreportedScore = (points + std::exchange(latePoints, 0)) * factor;
    leaderboard->SubmitPlayerScore(LevelScore); // even 0 points: the opponent's timetable starts again
    RememberScores();
    // The report usually waits for AwardLevel(), which may add points. A level that decides the
    // duel is reported at once, before FinishDuel() sends its own event.
    if (lastPlayerScore >= ScoreToWin()) ReportHit(std::exchange(unreportedScore, 0), "player");
    CheckDuelWinner();
}

void PvpDuelController::AwardLevel(int points, int factor) {
    // CompleteLevel() may have ended the duel with this level, and the award still belongs to it
    // then.
    const bool hasJustWon = LevelScore > 0 && HasWon(); // this level has won the duel
    if (points > 0 && (IsFighting() || hasJustWon)) {
        unreportedScore += points * factor;
        // Hands over the new total of the level, not the difference: after 30 points, 5 more with
        // factor 2 submit 40.
        leaderboard->ResubmitPlayerScore(LevelScore += points * factor);
        RememberScores();
    } else if (isDuelLevel) {
        latePoints += points;
    }
    // Set to 0 in the same step, so that no points are reported twice. ReportHit() sends nothing
    // for 0.
    ReportHit(std::exchange(unreportedScore, 0), "player");
    // A duel that was already won must not be finished a second time.
    if (IsFighting()) CheckDuelWinner();
}

// --- for developers

void PvpDuelController::FinishDuel_ByCheats(bool isForceWin) {
    if (!IsFighting()) return;
    const std::string& winner = isForceWin ? Duel().Player.UserId : Duel().Opponent.UserId;
    // Only the score is forced. The usual check then finishes the duel, so the result is booked as
    // in a real one.
    leaderboard->SetScore(winner, ScoreToWin());
    CheckDuelWinner();
}

void PvpDuelController::AddScoreForOpponent(int scoreAmount) {
    if (IsFighting()) leaderboard->SubmitScore(Duel().Opponent.UserId, scoreAmount);
}

void PvpDuelController::SetDuelNumber(int duelNumber) {
    if (!save.ActivePvp) return;
    const int lastIndex = static_cast<int>(config.EventInfo.DuelSettings.size()) - 1;
    // Duel numbers begin at 1. With 5 duels, number 9 gives index 4 and number 0 gives index 0.
    // Without duels lastIndex is -1, so the upper limit is raised to 0, because std::clamp needs
    // limits in order.
    save.ActivePvp->DuelIndex = std::clamp(duelNumber - 1, 0, std::max(lastIndex, 0));
    MarkForSaving();
}

} // namespace Dodi
