#pragma once

#include "features/cups/CupController.h"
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
    std::int32_t Wins = 0, TotalKeys = 0;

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
class EndContentEventController final : public CupController,
                                        public IFeatureStatsHandler,
                                        public IEndContentEvent,
                                        public IRoomChangeHandler,
                                        public ILevelStartHandler {
public:
    EndContentEventController(MainManager& game, LeaderboardsManager& leaderboards,
                              const EndContentEventConfig& config);

    /// The last level before it.
    int GetStartLevel() const override;
    /// The round that comes next; 1 is the first.
    int EndContentLevelNumber() const { return rounds.Number(); }
    /// The keys of this time, and of all.
    int GetCurrentScore() const;
    int GetTotalKeys() const { return ownSave.TotalKeys; }
    /// For developers: it comes after this one, also when the game has been closed. 0 is as designed.
    void SetStartLevel(int level);
    std::vector<DeveloperCommand> DeveloperCommands() override;
    bool TakesLevelStart() override;
    bool IsOutOfTime() const override { return State() == CupState::Rest || TimeLeft() <= Base::TimeSpan(); }

    /// It ends at home.
    void Update() override;
    void CompleteCurrentEvent() override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override {
        return (lastScore > 0 && place) || CupController::HasEndLevelAnimation();
    }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    /// What he only looks at is seen without it. In his own room it is there when he comes.
    void RoomChanged(RoomType, RoomType, bool isPreview) override {
        if (isPreview || State() != CupState::InProgress) ShowPlace(false);
    }
    FeatureStats GetStats() const override { return {.challengesWins = ownSave.Wins}; }
    bool IsInProgress() const override { return State() == CupState::InProgress; }
    std::vector<std::string> AllChains() const override { return rounds.AllChains(); }

private:
    bool HasRules() const override { return false; }
    void LevelPlayed(bool isWin, int points) override;
    void Begin_ByCheats() override { StartCup(); }
    bool TakeAnnouncement() override;
    bool IsInvitationDue() const override { return !isInviteShown; }
    bool TakeStartReward() override { return false; }
    /// Once for each time, as soon as he can take part.
    void Present();
    /// Also late: what is over then ends at once.
    bool CanBeStarted() const override;
    bool HasWidget() const override { return State() != CupState::Rest; }
    int LowestLevel() const override { return GetStartLevel(); }
    bool IsAnnounced() const override { return false; }
    EventWindow CurrentWindow() const override;
    void ButtonPressed() override;
    void ResumeCup() override;
    Engine::Routine Join(Engine::Completion<Shown> done) override;
    void HasWon(int place) override;
    void IsReset() override;
    void MarkForSaving() const override;
    void Tell(const char* event, std::initializer_list<Engine::Json::Member> values) const override;

    void ShowGate();
    void StartCup();
    void RefreshWidget() override;
    /// Rounds take place over the room, unless the player wants to work there.
    void ShowPlace(bool isShown);
    void EndButtonPressed();

    const EndContentEventConfig& ownConfig;
    EndContentEventStorage& ownSave;
    EndlessRounds rounds{game, ownConfig, ownSave};
    int startLevel = 0; // that developers have set
    bool isInviteShown = false;
    bool isInRoom = false; // he has come to work there, and perhaps goes to a craft and comes back
    Engine::Ref<Engine::SceneObject> place;
    Base::Connections screenEvents, gateEvents;
    Base::Connection arriving;
};

} // namespace Dodi
