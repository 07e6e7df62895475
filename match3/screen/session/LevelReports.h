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

/// Reports the events of a running level to the host, from the constructor to the destructor.
class LevelReports final {
public:
    /// What is reported besides goals, pieces and tutorials. Course: start, end and progress of the level. Player:
    /// moves spent and boosters used. Input: each tap and swipe; needs Course.
    struct Parts {
        bool Course, Player, Input;
    };
    LevelReports(IMetaGame& host, const Game& game, Parts parts = {.Course = true, .Player = true, .Input = false});
    LevelReports(const LevelReports&) = delete;
    ~LevelReports();

    void AddPurchasedMoves(int count) { purchasedMoves += count; }
    /// Makes progress events say that the level is easier in this try.
    void MarkAsSimplified() { isSimplified = true; }

    /// Reports the start again. The constructor has reported it once already.
    void SendStart() const;
    /// Reports the end, unless that has been done. The destructor calls it, too, unless the level is paused.
    void SendFinish();
    /// Reports a loss. `byMenu`: the player has left the level.
    void FailLevel(bool byMenu);
    /// Call with true when the application goes to the background, and with false when it comes back.
    void Pause(bool isPaused);
    /// Reports that the player sees the offer for more moves.
    void SendOutOfMoves() const;

private:
    enum Result { Undecided = -1, Lost, Won };

    struct Goal {
        std::string Name;
        int Progress, Initial;
        std::optional<int> LeftOnBoard; // replaces Progress in GoalProgressEvent
    };
    /// Goals of the level with their progress. In a bank level, these are the parts of the bank.
    std::vector<Goal> Goals() const;
    /// For goals whose elements need several hits or pieces: how many all those on the board still need. None for other
    /// goals.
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
    bool isGuided = false; // the tutorial has shown a step and has not ended since
    bool isFinishSent = false, isSimplified = false;
    bool isProgressSent[3] = {}; // by GoalProgressType
    Base::Connections events;
};

/// Name of a goal for the host's analytics: its first kind of element, after the colour if it has one, such as "red
/// Chip".
std::string GetObjectiveName(const ILevelObjective& objective);
std::string GetObjectiveName(const ICellObjectData* element);

} // namespace Puzzle::Match3
