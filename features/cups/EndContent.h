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
    std::string ChainName; // "rounds" for rounds_1, rounds_2 ...
    std::int32_t ChainsCount = 0;
    std::int32_t EventRevision = 0;                                          // a change ends what is running
    std::string endContentStartWindowGate = "features/cups/EndContentPlace"; // the template of the place over the room
    // Servers send these, too. The game goes by the times above, and by the config of those boards.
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
    std::vector<std::int32_t> GeneratedClustersSequence;
    std::int32_t TotalKeys = 0;

    void Describe(Base::Fields& f) override;
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

class EndContentEventStorageV1 final : public CupSave {
public:
    static constexpr std::string_view StorageTypeName = "EndContentEvent";
    static constexpr int StorageVersion = 1;
    EndContentEventStorage values; // those that stay as they are
    void Describe(Base::Fields& f) override { values.Describe(f); }
};

/// For those who have played all levels: rounds without an end, in which they compete for keys.
class EndContentEventController final : public CupFeature<EndContentEventConfig, EndContentEventStorage>,
                                        public IFeatureStatsHandler,
                                        public IEndContentEvent,
                                        public IRoomChangeHandler,
                                        public ILevelStartHandler {
public:
    EndContentEventController(MainManager& game, LeaderboardsManager& leaderboards,
                              const EndContentEventConfig& config);

    /// The last level before it.
    int GetStartLevel() const override;
    /// The keys of this time, and of all.
    int GetCurrentScore() const;
    int GetTotalKeys() const { return save.TotalKeys; }
    /// For developers: it comes after this one, also when the game has been closed. 0 is as designed.
    void SetStartLevel(int level);
    std::vector<DeveloperCommand> DeveloperCommands() override;
    bool TakesLevelStart() override;
    /// Also late: what is over then ends at once.
    bool CanBeStarted() const override;
    void StartCup();
    bool IsOutOfTime() const override { return State() == CupState::Rest || TimeLeft() <= Base::TimeSpan(); }

    /// It ends at home.
    void Update() override;
    void CompleteCurrentEvent() override;
    void EnterMeta(GameState from) override;
    /// What he only looks at is seen without it. In his own room it is there when he comes.
    void RoomChanged(RoomType from, RoomType to, bool isPreview) override;
    FeatureStats GetStats() const override { return {.challengesWins = save.Wins}; }
    bool IsInProgress() const override { return State() == CupState::InProgress; }
    std::vector<std::string> AllChains() const override { return rounds.AllChains(); }

private:
    void LevelPlayed(bool isWin, int points) override;
    void Begin_ByCheats() override { StartCup(); }
    /// Once for each time, as soon as he can take part.
    void Present();
    bool IsAnnounced() const override { return false; }
    EventWindow CurrentWindow() const override;
    void ResumeCup() override;
    void Forgotten() override;
    void Tell(const char* event, std::initializer_list<Engine::Json::Member> values) const override;

    int LowestLevel() const override { return GetStartLevel(); }
    CupScreens& Screens() const override { return *screens; }

    const std::unique_ptr<EndContentScreens> screens = std::make_unique<EndContentScreens>(game, *this, button, config);
    EndlessRounds rounds{game, config, save};
    int startLevel = 0; // that developers have set
};

} // namespace Dodi
