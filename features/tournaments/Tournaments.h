#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "features/common/EventButton.h"
#include "features/leaderboards/StandingsPanel.h"

// Config and save of tournaments with an entry fee.
namespace Dodi {

/// Says when opponents join a tournament.
struct TournamentFakesConfig {
    struct IntRange {
        std::int32_t Min = 0, Max = 0;
        int Random() const; // both limits included
        void Describe(Base::Fields& f) { f("Min", Min, {.atMost = 1000})("Max", Max, {.atMost = 1000}); }
    };
    struct FloatRange {
        float Min = 0, Max = 0;
        float Random() const; // from Min to Max + 1
        void Describe(Base::Fields& f) { FIELDS(f, Min, Max); }
    };
    IntRange FakePlayersOnStart{0, 2};
    /// Number of opponents who join soon after the start. After them, others join with a chance that grows with each
    /// period.
    IntRange FakePlayersFastAdding{3, 2};
    FloatRange FakePlayersFastAddingPeriod{0.1f, 0.7f}; // seconds, counted by one frame per RefreshSelf()
    std::int32_t NewFakesAddingPeriodSeconds = 120;
    float NewFakeAddingChanceIncrement = 0.34f;
    /// Opponents who have joined while the game was closed: some have finished, and others have played for some time.
    float OnStartPlayerAlreadyCompleteChance = 0.5f;
    std::int32_t OnStartPlayerTimerSeconds = 600;
    std::vector<std::int32_t> OnStartPlayerPlayingScores{15, 20, 25, 30, 35};
    std::vector<std::int32_t> OnStartPlayerCompletedScores{45, 60, 65, 70, 75, 80, 85};

    void Describe(Base::Fields& f);
};

struct TournamentModel {
    std::int32_t Id = 0;
    /// Id of the rules for opponents. The id of a leaderboard also has the number of its tournament.
    std::string LeaderboardConfig;
    std::int32_t GoldBalance = 0; // balance of coins that the choice of opponents aims at for a week
    std::int32_t EntryFee = 0, PlayerCapacity = 0;
    std::int32_t TotalDurationSeconds = 0; // after that a tournament doesn't wait for more players
    /// Time of each player, and additional time during a level.
    std::int32_t CalibrationDurationSeconds = 0, Match3LastChanceSeconds = 0;
    bool IsTutorial = false;
    TriggerData MinLevelForStart;
    std::string NameKey;
    TournamentFakesConfig FakesConfig;
    std::vector<RewardInfo> PrizePlaceRewards; // for the first place, the second ...

    std::string Name() const;
    Base::TimeSpan CalibrationDuration() const { return Base::TimeSpan::FromSeconds(CalibrationDurationSeconds); }
    /// Null if the place has no prize.
    const RewardInfo* RewardForPosition(int placement) const;
    std::vector<FeatureRewardPackConfig> Prizes() const;
    /// Returns the place whose prize brings the player's balance closest to GoldBalance; 4 stands for no prize.
    int FindGoldPlace(float currentBalance) const;
    void Describe(Base::Fields& f);
};

/// For external tools that send reminders. The game itself sends none for tournaments.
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
        /// After so long without a look at the tournaments, their button is marked.
        std::int32_t NotifyWaitingSeconds = 0;
        std::vector<std::int32_t> Match3Scores; // points by the difficulty of a level
        std::vector<WeeklyEventConfig> WeeklyEventConfigs;
        TournamentPushNotificationsConfig PushNotificationsConfig;
        std::int32_t StartGoldBalance = 0;
        std::string BriefingPanel =
            StandingsPanel::DefaultTemplate; // template of the panel below the windows of levels
        std::string FlyingChipPrefab = "features/tournaments/Points"; // icon of the points
        EventButtonConfig Button;
        void Describe(Base::Fields& f);
    };
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;
    /// Not used, although servers send them: StartEventTriggerData counts.
    TriggerData ActivateTriggerData, UnlockTriggerData;
    TournamentFeatureConfigData Data;

    const TournamentModel* FindTournament(int id) const;
    int GetMatch3Score(int levelDifficulty) const;
    void Describe(Base::Fields& f) override;
};

// --- the save

/// Time of one player in a tournament.
struct CalibrationInfo {
    std::string PlayerId;
    /// EndDateTimeTicks is 0 while the player has time left.
    std::int64_t StartDateTimeTicks = 0, EndDateTimeTicks = 0;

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
    std::vector<CalibrationInfo> ActivePlayers; // the player first, and then the opponents as they have joined
    RewardState Reward;
    /// EndDateTimeTicks is 0 while the tournament runs.
    std::int64_t StartDateTimeTicks = 0, EndDateTimeTicks = 0;
    std::int32_t WaitingFastAddingFakes = 0;
    float FastFakeAdditionTimer = 0;  // until the next opponent joins; see FakePlayersFastAddingPeriod
    float FastFakeAdditionWaited = 0; // seconds of FastFakeAdditionTimer that are over; not saved
    std::int64_t LastTryingToAddFakeTime = 0;
    float LastTryingToAddFakeChance = 0;
    std::int32_t match3SessionsCount = 0, match3WinsCount = 0;
    std::int32_t lastUserSeenLeaderboardPosition = 0;
    std::int32_t EventId = 0; // number of the week

    bool Completed() const { return EndDateTimeTicks != 0; }
    const CalibrationInfo* FindPlayer(const std::string& playerId) const;
    void Describe(Base::Fields& f);
};

/// Fields of both versions of the record.
class TournamentsSave : public StorageItem {
public:
    std::vector<TournamentInfo> Tournaments; // in the order of their start
    Dodi::WeeklyEventSave WeeklyEventSave;
    std::int32_t LastPresentedTournamentId = -1; // week to which the player was invited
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
    /// Converts version 1, in which opponents had other ids.
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;

    TournamentInfo* FindTournament(int instanceId);
    int GetNextTournamentInstanceID() const;
    /// Deletes the oldest settled tournaments if there are more than `availableSize`. Returns the ids of their
    /// leaderboards.
    std::vector<std::string> ClearOldestHistory(int availableSize);
    /// Returns the latest tournament with a prize that the player has not taken, or null.
    TournamentInfo* FindUnclaimed();
};

} // namespace Dodi
