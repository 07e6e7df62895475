#pragma once

#include "base/Signal.h"
#include "match3/rules/elements/Parameters.h"
#include "puzzle/geometry/CellPosition.h"

#include <functional>
#include <unordered_map>
#include <vector>

namespace Puzzle {
class Game;
class ICellObject;
} // namespace Puzzle

/// Whoever flies at a cell reserves it, so that the next one picks another unless there is enough to hit for both.
namespace Puzzle::Match3 {

class IRichSeekerTargetCellObjectComponent;

/// Counts the hits that are on their way to each object, over all its cells, and closes an object that will not live to
/// see more. When the board comes to rest, nobody is on the way any more.
class RichCellReservationManager {
public:
    explicit RichCellReservationManager(Game& game);

    /// Reserves a hit on the object, or on the topmost one. Answers the object, or null when it takes no more.
    ICellObject* ReserveCell(CellPosition position, ICellObject* targetObject = nullptr);

    /// The same for the topmost one. `release` is called when it dies or is carried away, and ends the reservation.
    void ReserveCell(CellPosition position, std::function<void()> release);

    /// Forgets all hits on the object that was reserved there.
    void ReleaseCell(CellPosition position);

    /// One of the hits has landed.
    void DamageCell(CellPosition position);

    bool IsCanReserve(CellPosition position);
    bool IsSimpleReserved(CellPosition position) const;

    /// Whether the cell is closed to further seekers; "bold" also looks whether the object that closed it is still
    /// there.
    bool IsNotAvailable(CellPosition position) const;
    bool IsNotAvailableBold(CellPosition position);

    /// Whether what was reserved there has died, or nothing was.
    bool IsDead(CellPosition position) const;

    /// The layer that seekers will see once the hits on their way have landed.
    int CalculateReservedLayer(const IRichSeekerTargetCellObjectComponent& target, int lastLayer) const;

private:
    struct Place {
        IRichSeekerTargetCellObjectComponent* Target = nullptr;
        bool IsReserved = false, IsAwaited = false; // by somebody who wants to hear of its loss
        int ClosedFor = 0;                          // the id of an object that takes no more
        Base::Connections Loss;
    };
    struct Expected {
        int Hits = 0;
        std::vector<CellPosition> Cells;
    };

    Place* At(CellPosition position);
    const Place* At(CellPosition position) const { return const_cast<RichCellReservationManager*>(this)->At(position); }
    void Close(int id);
    void OnBoardStabilityChanged(bool isStable);

    Game& game;
    std::vector<Place> places;                  // in the order of the board's cells
    std::unordered_map<int, Expected> expected; // by the id of the target
    Base::Connections connections;
};

/// The same in small, by the `CellReservationType` of what lies on top.
class CellReservationManager {
public:
    explicit CellReservationManager(Game& game) : game(game) {}

    void ReserveCell(CellPosition cell);
    void ReleaseCell(CellPosition cell);
    bool IsReserved(CellPosition cell) const;

private:
    Game& game;
    std::unordered_map<CellPosition, bool> reserved; // whether it goes hit by hit, whatever comes to lie there later
    std::unordered_map<CellPosition, int> hits;      // of cells that take as many as there is health
};

} // namespace Puzzle::Match3
