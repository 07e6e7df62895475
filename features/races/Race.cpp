/*
 * Turns finished levels into standings and decides who wins. CompleteMatch3() moves the player in
 * the leaderboard, CheckAndFreezeBots() then holds the opponents to the rules, and IsOver(),
 * HasPlayerWon() and Prize() read the result back from the same leaderboard, so writing has to
 * come before checking. Open() comes first: without a table the standings are empty and levels
 * count for nothing. Time stands still at the `now` given to the constructor, so a later moment
 * needs a new Race.
 */
#include "features/races/Race.h"

#include "base/Guid.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "features/leaderboards/LeaderboardsManager.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::App;

// Halves go to the even number in the default rounding mode: wins of 2 and 3 average 2.5 and give
// 2, while 3 and 4 average 3.5 and give 4. Without races the result is 0, and nothing is divided.
std::int32_t RaceRecord::AverageWins(std::span<const RaceRecord* const> races) {
    float wins = 0;
    for (const RaceRecord* race : races) wins += static_cast<float>(race->Match3WinsAmount);
    return races.empty() ? 0 : static_cast<std::int32_t>(std::nearbyint(wins / static_cast<float>(races.size())));
}

Race::Race(LeaderboardsManager& leaderboards, RaceRecord& record, RaceRules rules, Base::DateTime now)
    : Record(record), Rules(std::move(rules)), leaderboards(leaderboards), now(now) {}

LocalLeaderboard* Race::Open() {
    const bool isNew = Record.LeaderboardInstanceId.empty();
    // The id is kept in the record, so opening the race again asks for the same leaderboard. An
    // empty id is what marks a race as new.
    if (isNew) Record.LeaderboardInstanceId = Rules.leaderboardId + "_" + Base::NewGuid();
    auto* table = leaderboards.InitializeLeaderboard(Record.LeaderboardInstanceId, {Record.StartTime, Record.EndTime},
                                                     TimeLeft() > Base::TimeSpan(), LeaderboardOrder::ScoreAndDate);
    if (table && isNew) {
        table->SetDifficulty(leaderboards.LevelDifficulty(), 0);
        // Must be set before CheckAndFreezeBots(): HasLostPoints() looks opponents up here and
        // logs an error for those it cannot find.
        Record.LastPresentedRating = Record.LastProcessedRating = ActualRating();
    }
    CheckAndFreezeBots();
    return table;
}

LocalLeaderboard* Race::Table() const { return leaderboards.GetLeaderboardInstance(Record.LeaderboardInstanceId); }

// --- standings

std::vector<LeaderboardPlayerResultInfo> Race::ActualRating() const {
    const auto* table = Table();
    return table ? table->GetLeaderboard(0, Rules.racers) : std::vector<LeaderboardPlayerResultInfo>();
}

LeaderboardPlayerResultInfo Race::PlayerRatingInfo() const {
    const auto* table = Table();
    return table ? table->GetPlayer() : LeaderboardPlayerResultInfo();
}

int Race::CountAtGoal(const auto& racers) const {
    return static_cast<int>(std::ranges::count_if(racers, [this](auto& racer) { return racer.score >= Rules.goal; }));
}

bool Race::HasPlayerWon() const {
    const auto player = PlayerRatingInfo();
    const bool isPlaceRewarded = Rules.isAllOrNothing || player.position <= std::ssize(Rules.prizes);
    return player.position > 0 && player.score >= Rules.goal && isPlaceRewarded;
}

bool Race::ArePrizesTaken(int racersAtGoal) const {
    // Without the check for an empty list, a race with no prizes would count as decided at once,
    // since 0 racers at the goal >= 0 prizes.
    return Rules.endsWhenWon && !Rules.prizes.empty() && racersAtGoal >= std::ssize(Rules.prizes);
}

bool Race::IsDecided() const { return ArePrizesTaken(CountAtGoal(ActualRating())); }

bool Race::IsOver() const {
    const bool hasPlayerFinished = Rules.endsWhenWon && PlayerRatingInfo().score >= Rules.goal;
    return TimeLeft() <= Base::TimeSpan() || IsDecided() || hasPlayerFinished;
}

const FeatureRewardPackConfig& Race::Prize() const {
    // Needs at least one prize. A place beyond the list takes the last prize: with isAllOrNothing,
    // a winner in place 5 of a race with 3 prizes gets the third.
    const auto rank = std::clamp<std::ptrdiff_t>(PlayerRatingInfo().position, 1, std::ssize(Rules.prizes));
    return Rules.prizes[static_cast<std::size_t>(rank - 1)];
}

bool Race::HasNews() const {
    const auto player = PlayerRatingInfo();
    if (IsOver()) return player.position > std::ssize(Rules.prizes); // a prize is announced in another way
    const auto& seen = Record.LastPresentedRating;
    const auto before = std::ranges::find(seen, player.userId, &LeaderboardPlayerResultInfo::userId);
    // A player who is missing from the standings seen before has no old place to compare, so that
    // is no news.
    return before != seen.end() && before->position != player.position;
}

// --- progress

int Race::CompleteMatch3(bool isWin) {
    auto* table = Table();
    if (!table || TimeLeft() <= Base::TimeSpan() || IsDecided()) return 0;
    const std::string playerId = LocalLeaderboard::PlayerId();
    // Once the player has reached the goal, a level only lets the opponents play on.
    const bool isCounted = isWin && !IsOver() && table->GetPlayer().score < Rules.goal;
    // The player's score is frozen at the goal before the opponents are corrected, and
    // KeepVictory() comes last because CanClaim() depends on the corrected places.
    if (isCounted) {
        ++Record.Match3WinsAmount;
        table->SubmitPlayerScore(1);
        table->SetScoreRefreshedDate(playerId, now);
        if (table->GetPlayer().score >= Rules.goal) table->FreezeScore(playerId, true);
        CheckAndFreezeBots(); // so that no opponent overtakes the player now
        KeepVictory();
    } else if (!isWin && Rules.isAllOrNothing && !Record.IsVictoryFinal) {
        table->SetScore(playerId, 0);
    }
    table->RefreshLeaderboard(isWin, 1);
    return isCounted ? 1 : 0;
}

// Compares with the standings after the last correction: 4 points then and 3 now mean a lost
// level, and CheckAndFreezeBots() puts the opponent back to 0. A negative score counts as a loss
// even without an earlier state.
bool Race::HasLostPoints(const LeaderboardPlayerInfo& opponent) const {
    const auto& seen = Record.LastProcessedRating;
    const auto before = std::ranges::find(seen, opponent.userId, &LeaderboardPlayerResultInfo::userId);
    const auto name = [&] { return Table()->GetPlayer(opponent.userId).userName; };
    if (before == seen.end()) Engine::Log::Error("Have not last state for " + name());
    const bool hasFallen = before != seen.end() && opponent.score < before->score;
    if (hasFallen && opponent.isScoreFrozen) Engine::Log::Error("Has score downgrade for frozen player " + name());
    return opponent.score < 0 || hasFallen;
}

void Race::SetScore(const std::string& userId, int score, bool isFrozen) const {
    Table()->SetScore(userId, score);
    Table()->FreezeScore(userId, isFrozen);
    Table()->SetScoreRefreshedDate(userId, now);
}

void Race::CheckAndFreezeBots() {
    auto* table = Table();
    if (!table) return;
    std::vector<LeaderboardPlayerInfo> racers = table->LivePlayers();
    // Latest score change first, so that the surplus finishers put back below are those who
    // arrived last.
    std::ranges::stable_sort(racers, std::greater(), &LeaderboardPlayerInfo::scoreChangedDate);
    const std::string playerId = LocalLeaderboard::PlayerId();
    // Includes the player and those already frozen at the goal. With 3 prizes, two settled
    // finishers and two new opponents at the goal, the surplus is 1, and the later of the new ones
    // is put back. Zero or less means that there is a prize for everyone at the goal.
    int excessFinishers = CountAtGoal(racers) - static_cast<int>(Rules.prizes.size());
    for (const auto& racer : racers) {
        // A frozen opponent above the goal is not settled and still gets corrected. One that was
        // put back stays frozen below the goal and is skipped from then on.
        const bool hasFinished = racer.score >= Rules.goal,
                   isSettled = racer.isScoreFrozen && racer.score <= Rules.goal;
        if (racer.userId == playerId) {
            // After the goal the date stays as it is, since it decides the order of racers with
            // equal scores.
            if (!hasFinished) table->SetScoreRefreshedDate(playerId, now);
        } else if (Rules.isAllOrNothing && HasLostPoints(racer)) {
            SetScore(racer.userId, 0, false);
        } else if (hasFinished && !isSettled) {
            const int score = Rules.goal - (excessFinishers-- > 0 ? App().random.Integer(1, 3) : 0);
            if (score != racer.score && !Rules.isAllOrNothing)
                Engine::Log::Warning(Base::Format("[Regatta] Bot score corrections {0}", score - racer.score));
            SetScore(racer.userId, score, true);
        } else if (!isSettled) {
            table->SetScoreRefreshedDate(racer.userId, now);
        }
    }
    // Opponents stop here, even if an offline player does not see the race end.
    if (ArePrizesTaken(CountAtGoal(table->LivePlayers())))
        for (const auto& racer : racers)
            if (racer.userId != playerId) table->FreezeScore(racer.userId, true);
    // Stored after the corrections. With older standings, an opponent just put back to 0 would
    // look as if they had lost points again.
    if (Rules.isAllOrNothing) Record.LastProcessedRating = ActualRating();
}

void Race::EndRaceAtPosition_ByCheats(int requiredPosition) {
    auto* table = Table();
    if (!table || requiredPosition < 1 || requiredPosition > Rules.racers) return;
    // Of racers with the same score, the one who has had it for longer is ahead.
    const auto setResult = [&](const std::string& userId, int score, int minutesAgo) {
        // SetScore() stamps the current time, so the wanted date has to be written after it.
        SetScore(userId, score, true);
        table->SetScoreRefreshedDate(userId, now - Base::TimeSpan::FromMinutes(minutesAgo));
    };
    const std::string playerId = LocalLeaderboard::PlayerId();
    int position = 0;
    for (const auto& racer : ActualRating()) {
        if (racer.userId == playerId) continue;
        const bool isAhead = ++position < requiredPosition;
        // Opponents without a prize stay before the goal.
        const int scoreAhead = Rules.goal - (position > std::ssize(Rules.prizes) ? 1 : 0);
        // With goal 10, 3 prizes and place 3 required, the first two opponents get 10 points dated
        // 30 minutes ago, and the player gets 10 dated 10 minutes ago. The others keep 8 at most,
        // dated 5 minutes ahead of now.
        setResult(racer.userId, isAhead ? scoreAhead : std::min(racer.score, Rules.goal - 2), isAhead ? 30 : -5);
    }
    const bool hasPrize = requiredPosition <= std::ssize(Rules.prizes);
    setResult(playerId, Rules.goal - (hasPrize ? 0 : 1), hasPrize ? 10 : 0);
    CheckAndFreezeBots();
    Record.EndTime = now;
    if (const int actualPosition = PlayerRatingInfo().position; actualPosition != requiredPosition)
        Engine::Log::Error(
            Base::Format("[Regatta] Incorrect cheats. Req pos = {0} | exist {1}", requiredPosition, actualPosition));
}

void Race::Close() {
    // Has to be read before the leaderboard is deleted, because the player's score and place come
    // from it.
    Record.IsPlayerWon = HasPlayerWon();
    leaderboards.DisposeLeaderboard(Record.LeaderboardInstanceId);
    Record.IsClosed = true;
}

} // namespace Dodi
