/*
 * Ties the tournament config and the player's save to named fields, and answers questions about
 * both, such as which prize a place has or which prize still waits for the player. The methods
 * that look something up in the config leave it unchanged. A saved tournament has an end time of 0
 * while it runs. Once it is completed and has no prize left to claim, it counts as settled, and
 * ClearOldestHistory() may delete it. Several lookups return pointers into vectors, so don't keep
 * them while such a list grows or shrinks.
 */
#include "features/tournaments/Tournaments.h"

#include "app/economy/Amounts.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/text/Languages.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::App;

// --- config

int TournamentFakesConfig::IntRange::Random() const { return App().random.Integer(Min, Max + 1); }
float TournamentFakesConfig::FloatRange::Random() const { return App().random.Float(Min, Max + 1); }

void TournamentFakesConfig::Describe(Base::Fields& f) {
    FIELDS(f, FakePlayersOnStart, FakePlayersFastAdding, FakePlayersFastAddingPeriod);
    f("NewFakesAddingPeriodSeconds", NewFakesAddingPeriodSeconds, {.atLeast = 1});
    FIELDS(f, NewFakeAddingChanceIncrement, OnStartPlayerAlreadyCompleteChance, OnStartPlayerTimerSeconds);
    f("OnStartPlayerPlayingScores", OnStartPlayerPlayingScores, {.atLeast = 1});
    f("OnStartPlayerCompletedScores", OnStartPlayerCompletedScores, {.atLeast = 1});
}

void TournamentModel::Describe(Base::Fields& f) {
    FIELDS(f, Id, LeaderboardConfig, GoldBalance)("EntryFee", EntryFee, AnAmount);
    f("PlayerCapacity", PlayerCapacity, {.atLeast = 1, .atMost = 1000});
    FIELDS(f, TotalDurationSeconds, CalibrationDurationSeconds, Match3LastChanceSeconds, IsTutorial, MinLevelForStart,
           NameKey, FakesConfig, PrizePlaceRewards);
}

std::string TournamentModel::Name() const { return Engine::Translate(NameKey); }

// Places count from 1 and the vector from 0, so place 1 reads element 0. Place 0, which means that
// the player has none, and places after the last prize give null.
const RewardInfo* TournamentModel::RewardForPosition(int placement) const {
    const bool hasPrize = placement >= 1 && placement <= std::ssize(PrizePlaceRewards);
    return hasPrize ? &PrizePlaceRewards[static_cast<std::size_t>(placement - 1)] : nullptr;
}

std::vector<FeatureRewardPackConfig> TournamentModel::Prizes() const {
    std::vector<FeatureRewardPackConfig> prizes;
    // One pack for each place, in the order of places, so the index in the result is the place
    // minus 1.
    for (auto& reward : PrizePlaceRewards) prizes.push_back({"", {reward}});
    return prizes;
}

// Compares what the balance lacks with each prize. Example: with GoldBalance 1000 and a balance of
// 700, 300 coins are missing. Winning nothing is off by 300, and prizes of 500, 250 and 100 are
// off by 200, 50 and 200, so the result is 2. A balance above the goal makes `missing` negative,
// and then no prize of 0 or more can beat 4.
int TournamentModel::FindGoldPlace(float currentBalance) const {
    int bestPlace = 4, place = 0;
    const float missing = static_cast<float>(GoldBalance) - currentBalance;
    float minDifference = std::abs(missing);
    for (auto& reward : PrizePlaceRewards) {
        ++place;
        const float difference = std::abs(static_cast<float>(reward.Amount) - missing);
        // The strict comparison keeps the earlier result on a tie: no prize before a prize, and a
        // better place before a worse one.
        if (difference < minDifference) bestPlace = place, minDifference = difference;
    }
    return bestPlace;
}

void TournamentFeatureConfig::TournamentFeatureConfigData::Describe(Base::Fields& f) {
    FIELDS(f, Tournaments, TournamentsHistorySize, NotifyWaitingSeconds, Match3Scores, WeeklyEventConfigs,
           PushNotificationsConfig, StartGoldBalance, BriefingPanel, FlyingChipPrefab);
    // The key differs from the name of the member and skips the level of `Button`, so the widget's
    // config lies directly in the data.
    f("FeatureMetaWidgetConfig", Button.MetaWidgetConfig);
}

void TournamentFeatureConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, ApplyRewardPriority, ShowPriority, EndLevelAnimationOrder, ActivateTriggerData, UnlockTriggerData);
    f.Remote("Data", Data, {.required = true});
}

const TournamentModel* TournamentFeatureConfig::FindTournament(int id) const {
    const auto found = std::ranges::find(Data.Tournaments, id, &TournamentModel::Id);
    return found == Data.Tournaments.end() ? nullptr : &*found;
}

// Difficulties outside the list get the nearest score: with three scores, 5 reads the last and -1
// the first. The empty list is handled first, because std::clamp must not get an upper limit below
// the lower one.
int TournamentFeatureConfig::GetMatch3Score(int levelDifficulty) const {
    const auto& scores = Data.Match3Scores;
    const int lastIndex = static_cast<int>(scores.size()) - 1;
    return lastIndex < 0 ? 0 : scores[static_cast<std::size_t>(std::clamp(levelDifficulty, 0, lastIndex))];
}

// --- the save

void CalibrationInfo::Describe(Base::Fields& f) {
    f("PlayerId", PlayerId)("StartDateTimeTicks", StartDateTimeTicks)("EndDateTimeTicks", EndDateTimeTicks);
}

// Lists each field except FastFakeAdditionWaited, so that counter starts from zero in a tournament
// that has just been loaded. The keys are part of existing saves.
void TournamentInfo::Describe(Base::Fields& f) {
    f("TournamentInstanceId", TournamentInstanceId)("TournamentModelId", TournamentModelId)(
        "LeaderboardId", LeaderboardId)("ActivePlayers", ActivePlayers)("Reward", Reward)(
        "StartDateTimeTicks", StartDateTimeTicks)("EndDateTimeTicks", EndDateTimeTicks)(
        "WaitingFastAddingFakes", WaitingFastAddingFakes)("FastFakeAdditionTimer", FastFakeAdditionTimer)(
        "LastTryingToAddFakeTime", LastTryingToAddFakeTime)("LastTryingToAddFakeChance", LastTryingToAddFakeChance)(
        "match3SessionsCount", match3SessionsCount)("match3WinsCount", match3WinsCount)(
        "lastUserSeenLeaderboardPosition", lastUserSeenLeaderboardPosition)("EventId", EventId);
}

const CalibrationInfo* TournamentInfo::FindPlayer(const std::string& playerId) const {
    const auto found = std::ranges::find(ActivePlayers, playerId, &CalibrationInfo::PlayerId);
    return found == ActivePlayers.end() ? nullptr : &*found;
}

void TournamentsSave::Describe(Base::Fields& f) {
    f("Tournaments", Tournaments)("WeeklyEventSave", WeeklyEventSave);
    f("LastPresentedTournamentId", LastPresentedTournamentId)("LastCompletedTutorialStep", LastCompletedTutorialStep);
}

// Returns false and changes nothing if `previous` is not a record of version 1. Otherwise it
// copies the fields that both versions share, and then gives new ids to the opponents.
bool TournamentsStorage::MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) {
    const auto* old = dynamic_cast<const TournamentsStorageV1*>(&previous);
    if (!old) return false;
    static_cast<TournamentsSave&>(*this) = *old;
    const auto* common = manager.GetItem<CommonStorage>();
    const std::string playerId = common ? common->UserId : "";
    constexpr int firstBot = 2101; // the same in all tournaments
    for (auto& tournament : Tournaments) {
        // Numbering starts again in each tournament: entries of the player, A and B become the
        // player, 2101 and 2102. The player's own entry keeps its id, so FindPlayer() still finds
        // it.
        int nextId = firstBot;
        for (auto& entry : tournament.ActivePlayers)
            if (entry.PlayerId != playerId) entry.PlayerId = std::to_string(nextId++);
    }
    return true;
}

TournamentInfo* TournamentsStorage::FindTournament(int instanceId) {
    const auto found = std::ranges::find(Tournaments, instanceId, &TournamentInfo::TournamentInstanceId);
    return found == Tournaments.end() ? nullptr : &*found;
}

// One more than the highest id in the list, so gaps are not filled: 4 and 7 give 8. An empty list
// gives 0.
int TournamentsStorage::GetNextTournamentInstanceID() const {
    int lastId = -1;
    for (auto& tournament : Tournaments) lastId = std::max(lastId, tournament.TournamentInstanceId);
    return lastId + 1;
}

// Running tournaments and those with a waiting prize are kept even if the list stays too long.
// Example: with 12 tournaments and a size of 10, the two settled ones that ended first go. If just
// one is settled, 11 remain.
std::vector<std::string> TournamentsStorage::ClearOldestHistory(int availableSize) {
    std::vector<const TournamentInfo*> settled;
    for (auto& tournament : Tournaments)
        if (tournament.Completed() && !tournament.Reward.CanClaim()) settled.push_back(&tournament);
    std::ranges::stable_sort(settled, {}, &TournamentInfo::EndDateTimeTicks);
    const auto excess = std::max<std::ptrdiff_t>(std::ssize(Tournaments) - availableSize, 0);
    settled.resize(std::min(settled.size(), static_cast<std::size_t>(excess)));
    std::vector<std::string> leaderboardIds;
    // Copy the ids before erasing: `settled` points into Tournaments, and std::erase_if moves the
    // elements.
    for (auto* tournament : settled) leaderboardIds.push_back(tournament->LeaderboardId);
    std::erase_if(Tournaments,
                  [&](auto& tournament) { return std::ranges::count(leaderboardIds, tournament.LeaderboardId) > 0; });
    return leaderboardIds;
}

// On equal end times the later entry wins, because of `>=`. The pointer leads into the save, so
// the caller can change the tournament through it.
TournamentInfo* TournamentsStorage::FindUnclaimed() {
    TournamentInfo* latest = nullptr;
    for (auto& tournament : Tournaments)
        if (tournament.Reward.CanClaim() && (!latest || tournament.EndDateTimeTicks >= latest->EndDateTimeTicks))
            latest = &tournament;
    return latest;
}

} // namespace Dodi
