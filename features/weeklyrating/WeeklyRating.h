#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

// Config and save of the weekly rating, which players know as "Best of the week".
namespace Dodi {

/// Prize for one place.
struct WeeklyRatingReward {
    std::string PackViewId;
    std::vector<RewardInfo> Rewards;
    void Describe(Base::Fields& f) { FIELDS(f, PackViewId, Rewards); }
};

struct WeeklyRatingNotificationConfig {
    std::string almostEndedNotificationKey, endedNotificationKey;
    std::int32_t almostEndedNotificationThresholdMinutes = 0;
    FeaturePushNotificationsConfig config; // texts of the reminders
    void Describe(Base::Fields& f);
};

class WeeklyRatingEventConfig final : public RemoteConfigForControllerWithInstance<WeeklyRatingEventConfig> {
public:
    std::int32_t startDay = 1, startHour = 0; // 0 is Sunday; UTC
    std::vector<WeeklyRatingReward> rewards;  // for the first place, the second ...
    BottomContentConfig bottomContentConfig;
    WeeklyRatingNotificationConfig notifications;
    float autoupdateInterval = 0; // seconds between two requests while the player is at home

    /// Returns the start of the event in the calendar week of `time`, which begins on Monday. With `startDay` 0, this
    /// is the Sunday before that Monday. May be later than `time`.
    Base::DateTime GetStartDate(Base::DateTime time) const;
    std::vector<FeatureRewardPackConfig> Prizes() const;
    void Describe(Base::Fields& f) override;
};

struct WeeklyRatingPlayer {
    std::string UserId, UserName;
    std::int32_t Score = 0;
    std::string AvatarId;
    void Describe(Base::Fields& f) { f("UserId", UserId)("UserName", UserName)("Score", Score)("AvatarId", AvatarId); }
};

/// Group of players whom the server lets compete with each other.
struct WeeklyRatingEventLobby {
    std::vector<WeeklyRatingPlayer> Players; // the best ones first; empty = the server has not answered yet
    /// Ticks, as the server has sent them. Only saved: WeeklyRatingEvent has the times that count.
    std::int64_t RemoteStartTime = 0, RemoteEndTime = 0, RemoteTimeLeft = 0;

    bool IsInitialized() const { return !Players.empty(); }
    /// Returns -1 for players who are not in the group.
    int FindPlayerIndex(const std::string& userId) const;
    /// Sorts by score. The local player gets no place with a prize without a won level, if another player can have it.
    void Sort(const std::string& localPlayerId, int rewardedPlaces);
    void Describe(Base::Fields& f);
};

struct WeeklyRatingEvent {
    std::string Id;
    Base::DateTime StartTimeUtc, EndTimeUtc;
    WeeklyRatingEventLobby Lobby;
    /// The claim was sent. The server may have deleted its history of the event then.
    bool ClaimAsked = false;
    bool EventClaimed = false;    // the server has confirmed the claim
    bool RewardsReceived = false; // the prize was paid, or there was none
    bool FinishedEventSent = false;
    void Describe(Base::Fields& f);
};

class WeeklyRatingStateStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "WeeklyRating";
    static constexpr int StorageVersion = 1;

    std::optional<WeeklyRatingEvent> ActiveEvent; // running, or over and not claimed yet
    std::optional<WeeklyRatingEvent> NextEvent;   // becomes the active event when that is claimed
    Base::DateTime AvailableSinceDate;            // start of the player's first week
    bool TutorialShown = false;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
