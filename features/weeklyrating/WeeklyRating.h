#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

/// The competition of a week, as the designer describes it and as it is saved.
namespace Dodi {

/// What there is to win on a place.
struct WeeklyRatingReward {
    std::string PackViewId;
    std::vector<RewardInfo> Rewards;
    void Describe(Base::Fields& f) { FIELDS(f, PackViewId, Rewards); }
};

struct WeeklyRatingNotificationConfig {
    std::string almostEndedNotificationKey, endedNotificationKey;
    std::int32_t almostEndedNotificationThresholdMinutes = 0;
    FeaturePushNotificationsConfig config; // their texts
    void Describe(Base::Fields& f);
};

class WeeklyRatingEventConfig final : public RemoteConfigForControllerWithInstance<WeeklyRatingEventConfig> {
public:
    std::int32_t startDay = 1, startHour = 0; // 0 is Sunday; UTC
    std::vector<WeeklyRatingReward> rewards;  // of the first place, the second ...
    BottomContentConfig bottomContentConfig;
    WeeklyRatingNotificationConfig notifications;
    float autoupdateInterval = 0; // seconds at home

    /// When the week of this time begins; that may be later in the week.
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

/// Those whom the server lets compete with each other.
struct WeeklyRatingEventLobby {
    std::vector<WeeklyRatingPlayer> Players; // the best ones first; none before the server has answered
    std::int64_t RemoteStartTime = 0, RemoteEndTime = 0, RemoteTimeLeft = 0;

    bool IsInitialized() const { return !Players.empty(); }
    /// -1 for somebody who is not there.
    int FindPlayerIndex(const std::string& userId) const;
    /// Who has won no level gets no prize for as long as there is somebody else for it.
    void Sort(const std::string& localPlayerId, int rewardedPlaces);
    void Describe(Base::Fields& f);
};

struct WeeklyRatingEvent {
    std::string Id;
    Base::DateTime StartTimeUtc, EndTimeUtc;
    WeeklyRatingEventLobby Lobby;
    bool ClaimAsked = false;      // the server may know, and then has no history of it any more
    bool EventClaimed = false;    // the server knows
    bool RewardsReceived = false; // once, also when there was nothing to win
    bool FinishedEventSent = false;
    void Describe(Base::Fields& f);
};

class WeeklyRatingStateStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "WeeklyRating";
    static constexpr int StorageVersion = 1;

    std::optional<WeeklyRatingEvent> ActiveEvent; // running, or over and not yet claimed
    std::optional<WeeklyRatingEvent> NextEvent;   // begins when that one has gone
    Base::DateTime AvailableSinceDate;            // before that the player has none
    bool TutorialShown = false;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
