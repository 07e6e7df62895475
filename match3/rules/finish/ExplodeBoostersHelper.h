#pragma once

#include "match3/rules/elements/GameCache.h"
#include "puzzle/values/Time.h"

namespace Puzzle {
class ActionScheduler;
}

namespace Puzzle::Match3 {

class IColorCounterBoardComponent;
class IStabilityBoardComponent;

/// How many pieces of a group are set off at the same time.
enum class ExplodeBoosterType : std::int32_t {
    One,
    All,
    ByColorNumber, // as many as there are colours on the board
};

/// Sets off special pieces, one after the other or group by group, until none is left and the board is at rest.
class ExplodeBoostersHelper {
public:
    mutable Base::Signal<> Finished;

    /// The owner must update `actions` in each tick.
    ExplodeBoostersHelper(Game& game, ActionScheduler& actions);

    /// Adds a group of pieces, and returns the cache that holds them. The order of the groups, and all arguments but
    /// the first, only matter if the pieces are set off group by group: earlier groups go first. With
    /// `waitStabilityBefore`, a group waits until the board is at rest. With `waitStabilityAfter`, the next pieces do;
    /// else they follow after `interval`.
    CellObjectCache& AddBoostersGroup(CellObjectCache::Predicate predicate,
                                      ExplodeBoosterType type = ExplodeBoosterType::One,
                                      bool waitStabilityBefore = false, bool waitStabilityAfter = false,
                                      DeltaTime interval = DeltaTime(200));

    /// Begins to set off the pieces: with `usePositionPriority` one by one from the top of the board to the bottom,
    /// whatever their group, else group by group.
    void Start(bool usePositionPriority);
    bool IsActive() const { return isActive; }

private:
    struct Group {
        CellObjectCache* Pieces;
        ExplodeBoosterType Type;
        bool WaitsBefore, WaitsAfter;
        DeltaTime Interval;
    };

    void ScheduleNext(DeltaTime delay);
    void ExplodeMore();
    void ExplodeNext();
    void ExplodeNextGroup();
    bool Explode(const Group& group) const;
    void FinishAtRest();
    void OnAdded(ICellObject& piece);

    Game& game;
    ActionScheduler& actions;
    const IStabilityBoardComponent& stability;
    std::vector<Group> groups;
    std::vector<ICellObject*> toExplode; // sorted by position; the next one is the last of the list
    DeltaTime delay;
    bool isActive = false, isByPosition = true;
    bool isScheduled = false; // false = goes on when the board is at rest
    Base::Connections connections;
};

} // namespace Puzzle::Match3
