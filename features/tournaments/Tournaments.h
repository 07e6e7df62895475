#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "features/common/EventButton.h"
#include "features/leaderboards/StandingsPanel.h"

/// Tournaments for an entry fee, as designers describe them and as they are saved.
namespace Dodi {

/// How opponents join.
struct TournamentFakesConfig {
    struct IntRange {
        std::int32_t Min = 0, Max = 0;
        int Random() const; // both ends included
        void Describe(Base::Fields& f) { f("Min", Min, {.atMost = 1000})("Max", Max, {.atMost = 1000}); }
    };
    struct FloatRange {
        float Min = 0, Max = 0;
        float Random() const; // up to a second later
        void Describe(Base::Fields& f) { FIELDS(f, Min, Max); }
    };
    IntRange FakePlayersOnStart{0, 2};
    /// Soon after; then one comes now and then, more and more likely.
    IntRange FakePlayersFastAdding{3, 2};
    FloatRange FakePlayersFastAddingPeriod{0.1f, 0.7f}; // seconds
    std::int32_t NewFakesAddingPeriodSeconds = 120;
    float NewFakeAddingChanceIncrement = 0.34f;
    /// Those who have come while the player was away: some are through, and others have played for a while.
    float OnStartPlayerAlreadyCompleteChance = 0.5f;
    std::int32_t OnStartPlayerTimerSeconds = 600;
    std::vector<std::int32_t> OnStartPlayerPlayingScores{15, 20, 25, 30, 35};
    std::vector<std::int32_t> OnStartPlayerCompletedScores{45, 60, 65, 70, 75, 80, 85};

    void Describe(Base::Fields& f);
};

struct TournamentModel {
    std::int32_t Id = 0;
    std::string LeaderboardConfig; // the id of its opponents' rules; each tournament adds its number
    std::int32_t GoldBalance = 0;  // that players are led to in a week
    std::int32_t EntryFee = 0, PlayerCapacity = 0;
    std::int32_t TotalDurationSeconds = 0;                                    // then it does not wait for more players
    std::int32_t CalibrationDurationSeconds = 0, Match3LastChanceSeconds = 0; // each one's time, and more in a level
    bool IsTutorial = false;
    TriggerData MinLevelForStart;
    std::string NameKey;
    TournamentFakesConfig FakesConfig;
    std::vector<RewardInfo> PrizePlaceRewards; // for the first place, the second ...

    std::string Name() const;
    Base::TimeSpan CalibrationDuration() const { return Base::TimeSpan::FromSeconds(CalibrationDurationSeconds); }
    /// Null for those who get nothing.
    const RewardInfo* RewardForPosition(int placement) const;
    std::vector<FeatureRewardPackConfig> Prizes() const;
    /// The place that brings this balance closest to the wanted one; 4 is none with a prize.
    int FindGoldPlace(float currentBalance) const;
    void Describe(Base::Fields& f);
};

/// For outside tools that send reminders; the game has none for tournaments.
struct TournamentPushNotificationsConfig {
    struct PushNotificationData {
        std::string NotificationKey, TileKey, TextKey;
        void Describe(Base::Fields& f) { FIELDS(f, NotificationKey, TileKey, TextKey); }
    };
    std::vector<PushNotificationData> PushNotifications;
    void Describe(Base::Fields& f) { FIELDS(f, PushNotifications); }
};

class TournamentFeatureConfig final : public RemoteConfigForControllerWithInstance<TournamentFeatureConfig> {
public:
    struct TournamentFeatureConfigData {
        std::vector<TournamentModel> Tournaments;
        std::int32_t TournamentsHistorySize = 0;
        std::int32_t NotifyWaitingSeconds = 0;  // without a look at them
        std::vector<std::int32_t> Match3Scores; // by the difficulty of the level
        std::vector<WeeklyEventConfig> WeeklyEventConfigs;
        TournamentPushNotificationsConfig PushNotificationsConfig;
        std::int32_t StartGoldBalance = 0;
        std::string BriefingPanel = StandingsPanel::UsualLook;        // below the windows of levels
        std::string FlyingChipPrefab = "features/tournaments/Points"; // what a level brings
        EventButtonConfig Button;
        void Describe(Base::Fields& f);
    };
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;
    TriggerData ActivateTriggerData, UnlockTriggerData; // servers send them; the game goes by the start
    TournamentFeatureConfigData Data;

    const TournamentModel* FindTournament(int id) const;
    int GetMatch3Score(int levelDifficulty) const;
    void Describe(Base::Fields& f) override;
};

// --- the save

/// One player's time in a tournament.
struct CalibrationInfo {
    std::string PlayerId;
    std::int64_t StartDateTimeTicks = 0, EndDateTimeTicks = 0; // no end: he is playing

    bool Completed() const { return EndDateTimeTicks != 0; }
    void Describe(Base::Fields& f);
};

struct TournamentInfo {
    struct RewardState {
        std::optional<Dodi::RewardInfo> RewardInfo;
        bool Claimed = false;
        bool CanClaim() const { return RewardInfo && !Claimed; }
        void Describe(Base::Fields& f) { f("RewardInfo", RewardInfo)("Claimed", Claimed); }
    };
    std::int32_t TournamentInstanceId = 0, TournamentModelId = 0;
    std::string LeaderboardId;
    std::vector<CalibrationInfo> ActivePlayers; // the player, and the others as they have joined
    RewardState Reward;
    std::int64_t StartDateTimeTicks = 0, EndDateTimeTicks = 0; // no end: it is running
    std::int32_t WaitingFastAddingFakes = 0;
    float FastFakeAdditionTimer = 0;  // seconds until the next one,
    float FastFakeAdditionWaited = 0; // of which so many are over; not worth a save
    std::int64_t LastTryingToAddFakeTime = 0;
    float LastTryingToAddFakeChance = 0;
    std::int32_t match3SessionsCount = 0, match3WinsCount = 0;
    std::int32_t lastUserSeenLeaderboardPosition = 0;
    std::int32_t EventId = 0; // the week

    bool Completed() const { return EndDateTimeTicks != 0; }
    const CalibrationInfo* FindPlayer(const std::string& playerId) const;
    void Describe(Base::Fields& f);
};

/// What both versions of the record have.
class TournamentsSave : public StorageItem {
public:
    std::vector<TournamentInfo> Tournaments; // as they were started
    Dodi::WeeklyEventSave WeeklyEventSave;
    std::int32_t LastPresentedTournamentId = -1; // the week that the player has been told of
    std::int32_t LastCompletedTutorialStep = 0;
    void Describe(Base::Fields& f) override;
};

class TournamentsStorageV1 final : public TournamentsSave {
public:
    static constexpr std::string_view StorageTypeName = "Tournaments";
    static constexpr int StorageVersion = 1;
};

class TournamentsStorage final : public TournamentsSave {
public:
    static constexpr std::string_view StorageTypeName = "Tournaments";
    static constexpr int StorageVersion = 2;
    /// Opponents had other ids.
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;

    TournamentInfo* FindTournament(int instanceId);
    int GetNextTournamentInstanceID() const;
    /// Forgets the oldest ones that are settled, and answers their leaderboards.
    std::vector<std::string> ClearOldestHistory(int availableSize);
    /// The last one with a prize that the player has not taken; null when there is none.
    TournamentInfo* FindUnclaimed();
};

} // namespace Dodi
