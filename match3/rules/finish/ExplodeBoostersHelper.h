#pragma once

#include "match3/rules/elements/GameCache.h"
#include "puzzle/values/Time.h"

namespace Puzzle {
class ActionScheduler;
}

namespace Puzzle::Match3 {

class IColorCounterBoardComponent;
class IStabilityBoardComponent;

/// How many pieces of a group go off at a time.
enum class ExplodeBoosterType : std::int32_t {
    One,
    All,
    ByColorNumber, // as many as there are colours on the board
};

/// Sets off special pieces until none is left and the board rests.
class ExplodeBoostersHelper {
public:
    mutable Base::Signal<> Finished;

    /// Whoever has it tells `actions` how time passes.
    ExplodeBoostersHelper(Game& game, ActionScheduler& actions);

    /// Goes off before those that are added later. It may wait for the board to rest, before and after; else the next
    /// pieces follow after the interval. Answers the pieces that belong to it.
    CellObjectCache& AddBoostersGroup(CellObjectCache::Predicate predicate,
                                      ExplodeBoosterType type = ExplodeBoosterType::One,
                                      bool waitStabilityBefore = false, bool waitStabilityAfter = false,
                                      DeltaTime interval = DeltaTime(200));

    /// One by one from the top of the board to the bottom, whatever their group, or group by group.
    void Start(bool usePositionPriority);
    bool IsActive() const { return isActive; }

private:
    struct Group {
        CellObjectCache* Pieces;
        ExplodeBoosterType Type;
        bool WaitsBefore, WaitsAfter;
        DeltaTime Interval;
    };

    void Plan(DeltaTime delay);
    void GoOn();
    void ExplodeNext();
    void ExplodeNextGroup();
    bool Explode(const Group& group) const;
    void FinishAtRest();
    void OnAdded(ICellObject& piece);

    Game& game;
    ActionScheduler& actions;
    const IStabilityBoardComponent& stability;
    std::vector<Group> groups;
    std::vector<ICellObject*> toExplode; // by position, the last one first
    DeltaTime delay;
    bool isActive = false, isByPosition = true;
    bool isPlanned = false; // else it goes on when the board rests
    Base::Connections connections;
};

} // namespace Puzzle::Match3
