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

// Reservations of targets: a seeker reserves the cell that it flies to, so that the next seeker chooses another one,
// unless the object there can take both hits.
namespace Puzzle::Match3 {

class IRichSeekerTargetCellObjectComponent;

/// Counts the expected hits of each object, over all its cells, and closes the object for further seekers when these
/// hits will destroy it. All reservations end when the board comes to rest.
class RichCellReservationManager {
public:
    explicit RichCellReservationManager(Game& game);

    /// Reserves a hit on `targetObject`, or on the topmost object of the cell if it is null. Returns the reserved
    /// object, or null if the cell can't be reserved.
    ICellObject* ReserveCell(CellPosition position, ICellObject* targetObject = nullptr);

    /// Reserves a hit on the topmost object. When the object dies or is teleported, `release` is called and the
    /// reservation ends. If the cell can't be reserved, `release` is never called.
    void ReserveCell(CellPosition position, std::function<void()> release);

    /// Drops all reserved hits of the object that was reserved in this cell, also those in its other cells.
    void ReleaseCell(CellPosition position);

    /// Must be called when a reserved hit has landed. Ends the reservation if no more hits are expected.
    void DamageCell(CellPosition position);

    /// Whether the topmost object of the cell is alive and can take another hit.
    bool IsCanReserve(CellPosition position);
    /// Whether any seeker has reserved the cell, even if it is still open for others.
    bool IsSimpleReserved(CellPosition position) const;

    /// Whether the cell is closed for further seekers. The "bold" version first opens the cell again if the object that
    /// closed it is no longer on top.
    bool IsNotAvailable(CellPosition position) const;
    bool IsNotAvailableBold(CellPosition position);

    /// Whether the object that was reserved in this cell has died. Also true if none was reserved.
    bool IsDead(CellPosition position) const;

    /// Returns the layer (see IRichSeekerTargetCellObjectComponent) that the target will show when all reserved hits
    /// have landed.
    int CalculateReservedLayer(const IRichSeekerTargetCellObjectComponent& target, int lastLayer) const;

private:
    struct CellState {
        IRichSeekerTargetCellObjectComponent* Target = nullptr;
        bool IsReserved = false, IsAwaited = false; // IsAwaited: reserved with a `release` callback
        int ClosedFor = 0;                          // id of the target that takes no more hits; 0 = open
        Base::Connections TargetLost;
    };
    struct Reservation {
        int Hits = 0;
        std::vector<CellPosition> Cells;
    };

    CellState* StateOf(CellPosition position);
    const CellState* StateOf(CellPosition position) const {
        return const_cast<RichCellReservationManager*>(this)->StateOf(position);
    }
    void Close(int id);
    void OnBoardStabilityChanged(bool isStable);

    Game& game;
    std::vector<CellState> cellStates;                 // in the order of Board::AllCells()
    std::unordered_map<int, Reservation> reservations; // by IRichSeekerTargetCellObjectComponent::Id()
    Base::Connections connections;
};

/// Simpler kind of reservation, by cells instead of objects, which the game does not use. The `CellReservationType` of
/// the topmost object decides how many seekers a cell takes.
class CellReservationManager {
public:
    explicit CellReservationManager(Game& game) : game(game) {}

    void ReserveCell(CellPosition cell);
    void ReleaseCell(CellPosition cell);
    bool IsReserved(CellPosition cell) const;

private:
    Game& game;
    std::unordered_map<CellPosition, bool> reserved; // true: as CellReservationType::HealthBased
    std::unordered_map<CellPosition, int> hits;      // reserved hits of cells with CellReservationType::HealthBased
};

} // namespace Puzzle::Match3
