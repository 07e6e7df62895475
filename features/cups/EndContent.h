#pragma once

#include "features/cups/CupController.h"
#include "features/cups/EndContentScreens.h"
#include "features/cups/EndlessRounds.h"

namespace Dodi {

class EndContentEventConfig final : public ZephOnline::RemoteConfigWithInstance<EndContentEventConfig, CupConfig> {
public:
    struct StartTime {
        std::int32_t startDayOfWeek = 1, startHour = 0, durationTime = 7 * 24 * 60, startMinTimeLeft = 0;
        void Describe(Base::Fields& f);
    };
    StartTime StartTimeCondition;
    std::string ChainName; // prefix of the chains: "rounds" for rounds_1, rounds_2 ...
    std::int32_t ChainsCount = 0;
    std::int32_t EventRevision = 0;                                          // a change ends the running event
    std::string endContentStartWindowGate = "features/cups/EndContentPlace"; // template; covers the room
    // Also sent by servers, but not used.
    std::int32_t DurationInDays = 0;
    std::string WorldLeaderboardId, RegionLeaderboardId;

    EndContentEventConfig() { ItemToShield = "features/cups/Key"; }
    void Describe(Base::Fields& f) override;
};

class EndContentEventStorage final : public CupSave {
public:
    static constexpr std::string_view StorageTypeName = "EndContentEvent";
    static constexpr int StorageVersion = 2;

    Base::DateTime StartTime;
    std::int32_t EndContentEventRevision = 0, LastClustersCount = 0, LastPlayedCluster = 0;
    bool EndContentPresented = false;
    std::vector<std::int32_t> GeneratedClustersSequence; // order of the clusters of levels; see EndlessRounds
    std::int32_t TotalKeys = 0;

    void Describe(Base::Fields& f) override;
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

class EndContentEventStorageV1 final : public CupSave {
public:
    static constexpr std::string_view StorageTypeName = "EndContentEvent";
    static constexpr int StorageVersion = 1;
    EndContentEventStorage values; // all fields that have not changed
    void Describe(Base::Fields& f) override { values.Describe(f); }
};

/// Event for players who have completed all levels: they compete for keys in endless rounds.
class EndContentEventController final : public CupFeature<EndContentEventConfig, EndContentEventStorage>,
                                        public IFeatureStatsHandler,
                                        public IEndContentEvent,
                                        public IRoomChangeHandler,
                                        public ILevelStartHandler {
public:
    EndContentEventController(MainManager& game, LeaderboardsManager& leaderboards,
                              const EndContentEventConfig& config);

    /// Last level of the campaign, before the rounds.
    int GetStartLevel() const override;
    /// Keys of this event; GetTotalKeys(): of all events.
    int GetCurrentScore() const;
    int GetTotalKeys() const { return save.TotalKeys; }
    /// For developers: the rounds begin after this level, even after a restart. 0 = as in the config.
    void SetStartLevel(int level);
    std::vector<DeveloperCommand> DeveloperCommands() override;
    bool TryReplaceLevelStart() override;
    /// Also true late in the time window: the event may then be very short.
    bool CanBeStarted() const override;
    void StartCup();
    bool IsOutOfTime() const override { return State() == CupState::Rest || TimeLeft() <= Base::TimeSpan(); }

    /// Ends the event only while the player is at home. During a round, LevelPlayed() ends it.
    void Update() override;
    void CompleteCurrentEvent() override;
    void EnterMeta(GameState from) override;
    /// Hides the scene that covers the room during the rounds, when the player previews a room or no rounds run.
    void RoomChanged(RoomType from, RoomType to, bool isPreview) override;
    FeatureStats GetStats() const override { return {.challengesWins = save.Wins}; }
    bool IsInProgress() const override { return State() == CupState::InProgress; }
    std::vector<std::string> AllChains() const override { return rounds.AllChains(); }

private:
    void LevelPlayed(bool isWin, int points) override;
    void Begin_ByCheats() override { StartCup(); }
    /// Reports each event once, when the player can take part.
    void Present();
    bool IsAnnounced() const override { return false; }
    EventWindow CurrentWindow() const override;
    void ResumeCup() override;
    void OnRest() override;
    void SendAnalytics(const char* event, std::initializer_list<Engine::Json::Member> values) const override;

    int LowestLevel() const override { return GetStartLevel(); }
    CupScreens& Screens() const override { return *screens; }

    const std::unique_ptr<EndContentScreens> screens = std::make_unique<EndContentScreens>(game, *this, button, config);
    EndlessRounds rounds{game, config, save};
    int startLevel = 0; // set by developers; 0 = none
};

} // namespace Dodi
