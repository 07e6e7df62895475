#pragma once

#include "match3/session/Match3Events.h"

#include <optional>

namespace Puzzle {
class Board;
class Game;
} // namespace Puzzle

namespace Puzzle::Match3 {

class ILevelObjective;
class ILevelObjectivesBoardComponent;

/// Tells the host what happens in a level, for as long as this exists.
class LevelReports final {
public:
    /// Without the course nobody learns when the level begins and is over, nor how he gets on in between; without the
    /// player neither what he spends; without the input, as the game has it, neither each of his taps and swipes.
    struct Parts {
        bool Course, Player, Input;
    };
    LevelReports(IMetaGame& host, const Game& game, Parts parts = {true, true, false});
    LevelReports(const LevelReports&) = delete;
    ~LevelReports();

    void AddPurchasedMoves(int count) { purchasedMoves += count; }
    /// The level was made easier for this try.
    void UseSimplifyFactor() { isSimplified = true; }

    /// By itself it does so once.
    void SendStart() const;
    /// The end, if nobody has reported it yet.
    void SendFinish();
    /// The player has lost, or has left by a menu.
    void FailLevel(bool byMenu);
    /// The application goes to the background or comes back.
    void Pause(bool isPaused);
    void ShowOutOfMoves() const;

private:
    enum Result { Undecided = -1, Lost, Won };

    struct Goal {
        std::string Name;
        int Progress, Initial;
        std::optional<int> LeftOnBoard; // tells more than the progress
    };
    /// In a level with a bank, that is what matters.
    std::vector<Goal> Goals() const;
    /// Of elements that bear much, or want much: how much that still is. None for others.
    std::optional<int> CountOnBoard(const ILevelObjective& goal) const;

    void FollowRules(const Board& board);
    void FollowCourse(const Board& board);
    void FollowMoves(const ILevelObjective& moves, bool isFirst);
    void SendProgress(GoalProgressType type);
    int MovesLeft() const;

    IMetaGame& host;
    const Game& game;
    const Parts parts;
    const ILevelObjectivesBoardComponent& objectives;
    Result result = Undecided;
    std::string reasonExit = "game";
    int shuffleCount = 0, purchasedMoves = 0;
    bool isGuided = false; // a step has been shown since the guide last ended
    bool isFinishSent = false, isSimplified = false;
    bool isProgressSent[3] = {}; // by type
    Base::Connections events;
};

/// What a host calls a goal: the element, with its colour in front.
std::string GetObjectiveName(const ILevelObjective& objective);
std::string GetObjectiveName(const ICellObjectData* element);

} // namespace Puzzle::Match3
