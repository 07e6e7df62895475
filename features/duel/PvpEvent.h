#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageItem.h"
#include "features/common/EventButton.h"

// Event in which the player fights one opponent after the other. The first side with enough points from levels wins
// the duel. Each lost duel costs a shield, and without one the event is over.
namespace Dodi {

struct PvpPackRewardInfo : FeatureRewardPackConfig {
    void Describe(Base::Fields& f) { f("packRewardViewId", PackRewardViewId)("rewardInfos", RewardInfos); }
};

/// A prize. Players in one of the segments get another one.
struct PvpPrize {
    struct Segment {
        std::string Condition;
        PvpPackRewardInfo PackRewardInfo;
        void Describe(Base::Fields& f) { FIELDS(f, Condition, PackRewardInfo); }
    };
    PvpPackRewardInfo PackRewardInfo;
    std::vector<Segment> PackRewardSegmentations;

    void Describe(Base::Fields& f) { FIELDS(f, PackRewardInfo, PackRewardSegmentations); }
};

struct PvpDuelInfo : PvpPrize {
    std::string LeaderboardId;       // rules for the opponent
    std::int32_t DurationTime = 0;   // minutes
    std::int32_t WinScoreAmount = 0; // points to win; also the health of both sides
    void Describe(Base::Fields& f);
};

/// Prize for a number of won duels.
struct PvpProgressRewardInfo : PvpPrize {
    std::int32_t WinsCount = 0;
    void Describe(Base::Fields& f) { f("WinsCount", WinsCount), PvpPrize::Describe(f); }
};

/// Chest for a number of won duels, with the prize for this player.
struct PvpMilestone {
    int winsCount;
    FeatureRewardPackConfig pack;
};

struct PvpEventInfo {
    /// A time at which the event begins each week.
    struct StartEventTimeInfo {
        std::int32_t eventStartDayOfWeek = 0, eventStartHour = 0, eventDurationTime = 0; // the last one in minutes
        void Describe(Base::Fields& f);
    };
    bool IsAutoSearchMode = false; // the next opponent is searched without a touch
    std::vector<StartEventTimeInfo> StartEventTimeInfos;
    std::vector<PvpDuelInfo> DuelSettings;
    std::vector<PvpProgressRewardInfo> ProgressRewardsSettings; // in the order of their wins
    std::int32_t MaxLives = 0;
    void Describe(Base::Fields& f);
};

class PvpConfig final : public RemoteConfigForControllerWithInstance<PvpConfig> {
public:
    /// Whether players in a segment see the announcement, before they can take part.
    struct EnableFeatureSegment {
        std::string Condition;
        bool IsEnable = false;
        void Describe(Base::Fields& f) { FIELDS(f, Condition, IsEnable); }
    };
    /// Pretended number of other players; see OthersOnline.
    struct FakeOnlineSettings {
        std::int32_t minOnlinePlayersCount = 0, maxOnlinePlayersCount = 0, changePlayersCountValue = 0;
        float changeOnlineSecondsDelay = 0;
        void Describe(Base::Fields& f);
    };

    std::vector<EnableFeatureSegment> EnableFeatureSegments;
    EventButtonConfig Button;
    TriggerData UnlockTriggerData; // when the event is announced
    std::int32_t ShowPriority = 0, ShowDamagePriority = 0, EndLevelAnimationOrder = 0;
    std::int32_t LoseInfoPriority = 0; // order in the window that lists what a lost level costs
    FeaturePushNotificationsConfig PushNotificationsConfig;
    std::string OnTopWidgetRef = "features/duel/PvpDuelTopWidget"; // panel above the window of a won level
    std::string LoseInfoControl;                                   // view of the points that a lost level costs
    std::string ItemToShieldRef = "match3/DuelPoints";             // picture that flies to the shield
    PvpEventInfo EventInfo;
    FakeOnlineSettings FakeOnline;

    /// The last event that has begun, and its index among the StartEventTimeInfos.
    struct Window : EventWindow {
        int index = -1;
    };
    Window CurrentWindow(Base::DateTime now) const;
    void Describe(Base::Fields& f) override;
};

/// Avatars of the opponents.
std::vector<std::string> OpponentFaces();

// --- the save

struct PlayerDuelSaveModel {
    std::string UserId;
    std::int32_t LastSeenScore = 0; // shown in the window of the duel
    void Describe(Base::Fields& f) { f("UserId", UserId)("LastSeenScore", LastSeenScore); }
};

struct DuelSaveModel {
    Base::DateTime EndTime;
    PlayerDuelSaveModel Player, Opponent;
    std::string OpponentAvatarId;
    std::int32_t OpponentTotalDamage = 0; // opponent's score up to which the button has shown the hits
    std::string PlayerWinnerId;           // empty until the duel is decided
    Base::DateTime FinishedTime;
    void Describe(Base::Fields& f);
};

struct PvpSaveModel {
    bool IsAnnounced = false;
    std::int32_t Id = 0;
    Base::DateTime EndTime;
    std::optional<DuelSaveModel> Duel;
    std::int32_t LivesCount = 0, DuelIndex = 0, DuelWinsCount = 0, ClaimedProgressRewardsCount = 0;
    bool IsLastLose = false;
    std::vector<std::string> UsedOpponentAvatarIds;
    std::int32_t MetaGameWinsTimesCount = 0; // victories in a row; opponents get better with them
    std::int32_t LeaderboardDifficultyRangeMin = -1;
    void Describe(Base::Fields& f);
};

enum class PvpState { None, SearchingOpponent, ActiveDuel, DuelFinished };

class PvpStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Pvp";
    static constexpr int StorageVersion = 1;

    std::int32_t EventId = 0; // number of finished events
    std::optional<PvpSaveModel> ActivePvp;
    std::int32_t LastDateIndex = -1; // index of the start time of the last event
    Base::DateTime LastFinishPvpDate;
    std::int32_t LastOnlinePlayersCount = 0;
    bool IsFirstInfoWindowShown = false;
    std::int32_t Wins = 0; // won duels in all events

    PvpState State() const;
    /// True while a duel runs, or is decided but not settled yet.
    bool HasDuel() const { return ActivePvp && ActivePvp->Duel; }
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
