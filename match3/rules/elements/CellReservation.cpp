/*
 * Tracks the targets that seekers have claimed, so that others can be turned away once enough hits
 * are expected. In the rich manager a cell's state points to its target, whose id leads to a hit
 * count shared by all cells of that object. Reserving raises the count until Close() marks the
 * cells, DamageCell() lowers it as hits land, and ReleaseCell() resets the state, also when an
 * awaited target is lost or the board comes to rest. The simple manager works with maps by cell
 * and compares counts with health.
 */
#include "match3/rules/elements/CellReservation.h"

#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/movement/Stability.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

namespace {

ICellObject* TopObject(Game& game, CellPosition position) {
    Cell* cell = game.Board().GetCell(position);
    return cell ? cell->FindTopObject() : nullptr;
}

// Gives -1 if there is no object or it is no seeker target. This differs from the 0 that marks an
// open cell in ClosedFor.
int TargetId(const ICellObject* object) {
    const auto* target = object ? object->GetComponent<IRichSeekerTargetCellObjectComponent>() : nullptr;
    return target ? target->Id() : -1;
}

/// Returns the type that the object's element declares, by default `Single`.
CellReservationType ReservationType(const ICellObject* object) {
    const auto* parameter = object ? object->TryGetParameter<SeekerTargetFeatureParameter>() : nullptr;
    const auto type = parameter ? parameter->CellReservationType : CellReservationType::Single;
    // The type comes from configured data, so a value outside the enum's range is rejected here,
    // before callers compare it with single types.
    if (type < CellReservationType::Single || type > CellReservationType::BigObject)
        throw std::out_of_range("Reservation processor not found.");
    return type;
}

} // namespace

// Allocates one state per cell, once, so the board must have all its cells by now. It must also
// have a stability component, whose pointer is used without a check.
RichCellReservationManager::RichCellReservationManager(Game& game)
    : game(game), cellStates(game.Board().AllCells().size()) {
    connections += game.Board().GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe(
        [this](bool isStable) { OnBoardStabilityChanged(isStable); });
}

auto RichCellReservationManager::StateOf(CellPosition position) -> CellState* {
    Cell* cell = game.Board().GetCell(position);
    // A state has the same index as its cell: a cell 5 places after the start of AllCells() uses
    // cellStates[5]. This holds only while GetCell() points into that array and its length stays
    // the same.
    return cell ? &cellStates[static_cast<std::size_t>(cell - game.Board().AllCells().data())] : nullptr;
}

ICellObject* RichCellReservationManager::ReserveCell(CellPosition position, ICellObject* targetObject) {
    if (!IsCanReserve(position)) return nullptr;
    // IsCanReserve() has just confirmed that the cell has a topmost object, so this fallback can't
    // yield null.
    if (!targetObject) targetObject = TopObject(game, position);
    auto* target = targetObject->GetComponent<IRichSeekerTargetCellObjectComponent>();
    if (!target) return nullptr;

    CellState& state = *StateOf(position);
    state.Target = target;
    state.IsReserved = true;
    // The first reservation of a target creates its entry with zero hits; later ones, also from
    // other cells of the same object, add to it.
    Reservation& reservation = reservations[target->Id()];
    ++reservation.Hits;
    reservation.Cells.push_back(position);
    if (target->Validator)
        for (const CellPosition cell : target->Validator->GetAllCellPosition()) reservation.Cells.push_back(cell);
    // Without a Validator the first hit closes the object. With one, it stays open as long as
    // IsCanShiftLayer() accepts the count, in which the current hit is already included.
    if (!target->Validator || !target->Validator->IsCanShiftLayer(reservation.Hits)) Close(target->Id());
    return targetObject;
}

void RichCellReservationManager::Close(int id) {
    Reservation& reservation = reservations[id];
    --reservation.Hits; // the hit that has closed the object is not counted
    for (const CellPosition cell : std::exchange(reservation.Cells, {})) StateOf(cell)->ClosedFor = id;
}

void RichCellReservationManager::ReserveCell(CellPosition position, std::function<void()> release) {
    ICellObject* object = ReserveCell(position);
    if (!object) return;
    const auto onLoss = [this, position, release = std::move(release)] {
        // Runs before ReleaseCell(), so the callback still finds the reservation in place.
        if (release) release();
        ReleaseCell(position);
    };
    CellState& state = *StateOf(position);
    if (std::exchange(state.IsAwaited, true)) state.TargetLost.Clear();
    state.TargetLost += object->Died.Subscribe(onLoss);
    state.TargetLost += object->Teleported.Subscribe(onLoss);
}

void RichCellReservationManager::ReleaseCell(CellPosition position) {
    CellState* state = StateOf(position);
    if (!state) return;
    // A cell without a target has no shared count to drop; only its own state is reset below.
    if (state->Target) {
        const auto reservation = reservations.find(state->Target->Id());
        if (reservation != reservations.end()) {
            for (const CellPosition cell : reservation->second.Cells) {
                StateOf(cell)->ClosedFor = 0;
                StateOf(cell)->IsReserved = false;
            }
            reservations.erase(reservation);
        }
    }
    // Callbacks of seekers that are still on their way stay subscribed.
    *state = {.TargetLost = std::move(state->TargetLost)};
}

void RichCellReservationManager::DamageCell(CellPosition position) {
    const CellState* state = StateOf(position);
    if (!state || !state->Target) return;
    const auto reservation = reservations.find(state->Target->Id());
    // With 2 hits expected, the first landing leaves 1 and keeps the reservation, the second
    // reaches 0 and ends it. If the shared entry is already gone, the cell is reset at once.
    if (reservation == reservations.end() || --reservation->second.Hits <= 0) ReleaseCell(position);
}

bool RichCellReservationManager::IsNotAvailable(CellPosition position) const {
    const CellState* state = StateOf(position);
    return state && state->ClosedFor != 0;
}

bool RichCellReservationManager::IsNotAvailableBold(CellPosition position) {
    CellState* state = StateOf(position);
    if (!state) return false;
    // If the cell was closed for id 7 and an object with id 9 is now on top, it opens. For a cell
    // that is open already, this just writes 0 again.
    if (state->ClosedFor != TargetId(TopObject(game, position))) state->ClosedFor = 0; // the closing object is gone
    return state->ClosedFor != 0;
}

bool RichCellReservationManager::IsCanReserve(CellPosition position) {
    const ICellObject* top = TopObject(game, position);
    // Not const, because the check for availability may reopen the cell. A part of a large object
    // also counts as dead when its master is.
    return top && !IsNotAvailableBold(position) && !top->IsDead() && !(top->Master() && top->Master()->IsDead());
}

bool RichCellReservationManager::IsSimpleReserved(CellPosition position) const {
    const CellState* state = StateOf(position);
    return state && state->IsReserved;
}

bool RichCellReservationManager::IsDead(CellPosition position) const {
    const CellState* state = StateOf(position);
    if (!state || !state->Target) return true;
    // A target without a Validator counts as alive for as long as the state keeps it.
    return state->Target->Validator && state->Target->Validator->IsDead();
}

int RichCellReservationManager::CalculateReservedLayer(const IRichSeekerTargetCellObjectComponent& target,
                                                       int lastLayer) const {
    const auto reservation = reservations.find(target.Id());
    // Uses find() because operator[] would add an entry, which a const method can't do. No entry
    // means that no hits are expected.
    const int expectedHits = reservation == reservations.end() ? 0 : reservation->second.Hits;
    return target.PredictLayer(expectedHits, lastLayer);
}

void RichCellReservationManager::OnBoardStabilityChanged(bool isStable) {
    if (!isStable) return;
    for (const Cell& cell : game.Board().AllCells())
        if (StateOf(cell.Position())->Target) ReleaseCell(cell.Position());
}

void CellReservationManager::ReserveCell(CellPosition cell) {
    const ICellObject* top = TopObject(game, cell);
    const auto* health = top ? top->GetComponent<IHealthCellObjectComponent>() : nullptr;
    const bool isCounted = ReservationType(top) == CellReservationType::HealthBased;
    // With a health of 3, the first two calls only count and the third reserves the cell. An
    // object with no health left is not reserved at all.
    if (health && isCounted && (health->Health() == 0 || ++hits[cell] < health->Health())) return;
    if (!reserved.try_emplace(cell, isCounted).second) return;
    if (!isCounted) hits.erase(cell); // left over from another object that was here before
}

void CellReservationManager::ReleaseCell(CellPosition cell) {
    const auto found = reserved.find(cell);
    if (found == reserved.end()) return;
    if (const auto count = hits.find(cell); found->second && count != hits.end()) {
        // A counted cell stays reserved until its last hit is released: 3 hits need three calls.
        if (--count->second > 0) return;
        hits.erase(count);
    }
    reserved.erase(found);
}

bool CellReservationManager::IsReserved(CellPosition cell) const {
    const auto isReserved = [&](const ICellObject& part) {
        return part.Owner() && reserved.contains(part.Owner()->Position());
    };
    if (reserved.contains(cell)) return true;
    const ICellObject* top = TopObject(game, cell);
    const auto* health = top ? top->GetComponent<IHealthCellObjectComponent>() : nullptr;
    if (ReservationType(top) != CellReservationType::BigObject || !health) return false;

    const ICellObject& wholeObject = top->Whole();
    // Counts the cells of the whole object that are reserved. With a health of 2, two reserved
    // parts make every cell of the object count as reserved, even those that no seeker has chosen.
    int count = isReserved(wholeObject);
    for (const ICellObject* part : wholeObject.Slaves()) count += isReserved(*part);
    return count >= health->Health();
}

} // namespace Puzzle::Match3
