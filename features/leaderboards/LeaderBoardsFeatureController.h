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
    std::int32_t LevelRandomizer = 0; // so far behind the last level opponents may be
    std::int32_t EventDurationTimeInDays = 7;
    std::int32_t LeaderboardsSize = 100;
    /// Servers send them as for each feature; this one shows nothing that others would wait for.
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
    std::int32_t LeaderBoardsEventId = 0;      // counts those that are over
    void Describe(Base::Fields& f) override;
};

/// The best players of the world and of the player's country: who has played all levels is ranked by what he has won
/// since, all others by their level. It begins anew every few days, and whenever the rounds without an end do.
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
    std::vector<RunningEvent> RunningEvents() override;
    std::vector<LocalLeaderboard*> Boards() const;
    /// The rounds without an end, while their time counts here, too; else null.
    const EndContentEventController* RunningRounds() const;
    void SetupBoards();
    void EndBoards();
    int LevelOf(const LeaderboardPlayerResultInfo& player) const;
    std::vector<LeaderboardPlayerResultInfo> Rows(const std::string& board) const;
    std::vector<LeaderboardPlayerResultInfo> Rank(std::vector<LeaderboardPlayerResultInfo> rows) const;

    LeaderboardsManager& leaderboards;
    Base::Lifetime lifetime;
};

} // namespace Dodi
