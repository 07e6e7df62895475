/*
 * Works out when a week starts, ranks the players of a group, and names the fields of config and
 * save. The controller takes a week's start from GetStartDate() and passes each new list of
 * players through Sort(). From then on, a player's index in the list is the place minus one, and
 * it also selects the entry of Prizes().
 */
#include "features/weeklyrating/WeeklyRating.h"

#include "app/features/EventTimes.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

void WeeklyRatingNotificationConfig::Describe(Base::Fields& f) {
    FIELDS(f, almostEndedNotificationKey, endedNotificationKey, almostEndedNotificationThresholdMinutes, config);
}

void WeeklyRatingEventConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f.Remote("startDay", startDay, AWeekday).Remote("startHour", startHour, AnHour);
    REMOTE_FIELDS(f, rewards, notifications, bottomContentConfig, autoupdateInterval);
}

DateTime WeeklyRatingEventConfig::GetStartDate(DateTime time) const {
    // Turns Sunday = 0 into Monday = 0, so that Sunday counts as the last day of its week: (0 + 6)
    // % 7 = 6.
    const int daysSinceMonday = (static_cast<int>(time.DayOfWeek()) + 6) % 7;
    // With `startDay` 3 and a Thursday, 3 - 1 - 3 = -1 leads back to Wednesday.
    return time.Date() + TimeSpan::FromDays(startDay - 1 - daysSinceMonday) + TimeSpan::FromHours(startHour);
}

std::vector<FeatureRewardPackConfig> WeeklyRatingEventConfig::Prizes() const {
    std::vector<FeatureRewardPackConfig> prizes;
    // Keeps the order of `rewards`, because EndClaim() picks the prize by the player's index.
    for (auto& reward : rewards) prizes.push_back({reward.PackViewId, reward.Rewards});
    return prizes;
}

int WeeklyRatingEventLobby::FindPlayerIndex(const std::string& userId) const {
    const auto found = std::ranges::find(Players, userId, &WeeklyRatingPlayer::UserId);
    return found == Players.end() ? -1 : static_cast<int>(found - Players.begin());
}

void WeeklyRatingEventLobby::Sort(const std::string& localPlayerId, int rewardedPlaces) {
    // Stable, so players with equal scores keep the order they had.
    std::ranges::stable_sort(Players, std::greater(), &WeeklyRatingPlayer::Score);
    const int local = FindPlayerIndex(localPlayerId);
    if (local < 0 || local >= rewardedPlaces || rewardedPlaces >= std::ssize(Players)) return;
    auto& player = Players[static_cast<std::size_t>(local)];
    // With three prizes and scores 5, 0, 0, 0, a local player at index 1 changes places with the
    // one at index 3.
    if (player.Score <= 0) std::swap(player, Players[static_cast<std::size_t>(rewardedPlaces)]);
}

void WeeklyRatingEventLobby::Describe(Base::Fields& f) {
    f("Players", Players)("RemoteStartTime", RemoteStartTime)("RemoteEndTime", RemoteEndTime)("RemoteTimeLeft",
                                                                                              RemoteTimeLeft);
}

void WeeklyRatingEvent::Describe(Base::Fields& f) {
    f("Id", Id)("StartTimeUtc", StartTimeUtc)("EndTimeUtc", EndTimeUtc)("Lobby", Lobby)("ClaimAsked", ClaimAsked)(
        "EventClaimed", EventClaimed)("RewardsReceived", RewardsReceived)("FinishedEventSent", FinishedEventSent);
}

void WeeklyRatingStateStorage::Describe(Base::Fields& f) {
    f("ActiveEvent", ActiveEvent)("NextEvent", NextEvent)("AvailableSinceDate", AvailableSinceDate);
    f("TutorialShown", TutorialShown);
}

} // namespace Dodi
