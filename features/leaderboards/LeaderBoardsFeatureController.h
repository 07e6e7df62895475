#pragma once

#include "base/Lifetime.h"
#include "features/GameFeature.h"
#include "features/leaderboards/LocalLeaderboard.h"

namespace Dodi {

class EndContentEventController;
class LeaderboardsManager;

class LeaderBoardsFeatureConfig final : public RemoteConfigForControllerWithInstance<LeaderBoardsFeatureConfig> {
public:
    std::string WorldLeaderBoardId, RegionLeaderBoardId;
    std::int32_t LevelRandomizer = 0; // how many levels opponents may be behind the last one
    std::int32_t EventDurationTimeInDays = 7;
    std::int32_t LeaderboardsSize = 100; // ranked players; the tables show one less
    /// Sent by servers for each feature, but not used here.
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;
    void Describe(Base::Fields& f) override;
};

enum class LeaderBoardsEventState : std::int32_t { None, InProgress, EndContent };

class LeaderBoardsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "LeaderBoardsFeature";
    static constexpr int StorageVersion = 1;

    struct LeaderBoardsLevelInfo {
        std::string Id;
        std::int32_t Level = 0;
        void Describe(Base::Fields& f) { f("Id", Id)("Level", Level); }
    };
    Base::DateTime StartTime, EndTime;
    LeaderBoardsEventState StateType = LeaderBoardsEventState::None;
    std::vector<LeaderBoardsLevelInfo> Levels; // of opponents
    std::int32_t LeaderBoardsEventId = 0;      // counts finished competitions
    void Describe(Base::Fields& f) override;
};

/// The best players of the world, and of the player's region. Players who have completed all levels are ranked by what
/// they have won in the endless rounds (an event for such players, see EndContentEventController), all others by their
/// level. Begins anew every few days, and whenever the endless rounds do.
class LeaderBoardsFeatureController final : public GameFeature<LeaderBoardsFeatureConfig, LeaderBoardsStorage>,
                                            public IUpdatable,
                                            public IEnterMetaHandler,
                                            public IMatch3LevelCompleteHandler {
public:
    LeaderBoardsFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                  const LeaderBoardsFeatureConfig& config);

    std::vector<LeaderboardPlayerResultInfo> WorldPlayers() const;
    std::vector<LeaderboardPlayerResultInfo> RegionPlayers() const;

    void Update() override;
    void EnterMeta(GameState from) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;

private:
    void Begin() override;
    void End() override { profileChanges.Clear(); }
    std::vector<RunningEvent> RunningEvents() override;
    /// Returns the competitions of the world and the region. Initializes those that don't exist yet.
    std::vector<LocalLeaderboard*> GetOrInitializeBoards() const;
    /// Returns the event of the endless rounds while it runs, else null.
    const EndContentEventController* RunningRounds() const;
    /// Begins a competition if none runs, the last one is over, or the endless rounds have begun. Otherwise only makes
    /// sure that the boards exist.
    void SetupBoards();
    void EndBoards();
    int GetOrAssignLevel(const LeaderboardPlayerResultInfo& player) const;
    std::vector<LeaderboardPlayerResultInfo> Rows(const std::string& board) const;
    std::vector<LeaderboardPlayerResultInfo> Rank(std::vector<LeaderboardPlayerResultInfo> rows) const;

    LeaderboardsManager& leaderboards;
    Base::Connections profileChanges;
    Base::Lifetime lifetime;
};

} // namespace Dodi
