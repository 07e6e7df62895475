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

int TargetId(const ICellObject* object) {
    const auto* target = object ? object->GetComponent<IRichSeekerTargetCellObjectComponent>() : nullptr;
    return target ? target->Id() : -1;
}

/// Returns the type that the object's element declares, by default `Single`.
CellReservationType ReservationType(const ICellObject* object) {
    const auto* parameter = object ? object->TryGetParameter<SeekerTargetFeatureParameter>() : nullptr;
    const auto type = parameter ? parameter->CellReservationType : CellReservationType::Single;
    if (type < CellReservationType::Single || type > CellReservationType::BigObject)
        throw std::out_of_range("Reservation processor not found.");
    return type;
}

} // namespace

RichCellReservationManager::RichCellReservationManager(Game& game)
    : game(game), places(game.Board().AllCells().size()) {
    connections += game.Board().GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe(
        [this](bool isStable) { OnBoardStabilityChanged(isStable); });
}

auto RichCellReservationManager::At(CellPosition position) -> Place* {
    Cell* cell = game.Board().GetCell(position);
    return cell ? &places[static_cast<std::size_t>(cell - game.Board().AllCells().data())] : nullptr;
}

ICellObject* RichCellReservationManager::ReserveCell(CellPosition position, ICellObject* targetObject) {
    if (!IsCanReserve(position)) return nullptr;
    if (!targetObject) targetObject = TopObject(game, position);
    auto* target = targetObject->GetComponent<IRichSeekerTargetCellObjectComponent>();
    if (!target) return nullptr;

    Place& place = *At(position);
    place.Target = target;
    place.IsReserved = true;
    Reservation& reservation = reservations[target->Id()];
    ++reservation.Hits;
    reservation.Cells.push_back(position);
    if (target->Validator)
        for (const CellPosition cell : target->Validator->GetAllCellPosition()) reservation.Cells.push_back(cell);
    if (!target->Validator || !target->Validator->IsCanShiftLayer(reservation.Hits)) Close(target->Id());
    return targetObject;
}

void RichCellReservationManager::Close(int id) {
    Reservation& reservation = reservations[id];
    --reservation.Hits; // the hit that has closed the object is not counted
    for (const CellPosition cell : std::exchange(reservation.Cells, {})) At(cell)->ClosedFor = id;
}

void RichCellReservationManager::ReserveCell(CellPosition position, std::function<void()> release) {
    ICellObject* object = ReserveCell(position);
    if (!object) return;
    const auto onLoss = [this, position, release = std::move(release)] {
        if (release) release();
        ReleaseCell(position);
    };
    Place& place = *At(position);
    if (std::exchange(place.IsAwaited, true)) place.TargetLost.Clear();
    place.TargetLost += object->Died.Subscribe(onLoss);
    place.TargetLost += object->Teleported.Subscribe(onLoss);
}

void RichCellReservationManager::ReleaseCell(CellPosition position) {
    Place* place = At(position);
    if (!place) return;
    if (place->Target) {
        const auto reservation = reservations.find(place->Target->Id());
        if (reservation != reservations.end()) {
            for (const CellPosition cell : reservation->second.Cells) {
                At(cell)->ClosedFor = 0;
                At(cell)->IsReserved = false;
            }
            reservations.erase(reservation);
        }
    }
    // Callbacks of seekers that are still on their way stay subscribed.
    *place = {.TargetLost = std::move(place->TargetLost)};
}

void RichCellReservationManager::DamageCell(CellPosition position) {
    const Place* place = At(position);
    if (!place || !place->Target) return;
    const auto reservation = reservations.find(place->Target->Id());
    if (reservation == reservations.end() || --reservation->second.Hits <= 0) ReleaseCell(position);
}

bool RichCellReservationManager::IsNotAvailable(CellPosition position) const {
    const Place* place = At(position);
    return place && place->ClosedFor != 0;
}

bool RichCellReservationManager::IsNotAvailableBold(CellPosition position) {
    Place* place = At(position);
    if (!place) return false;
    if (place->ClosedFor != TargetId(TopObject(game, position))) place->ClosedFor = 0; // the closing object is gone
    return place->ClosedFor != 0;
}

bool RichCellReservationManager::IsCanReserve(CellPosition position) {
    const ICellObject* top = TopObject(game, position);
    return top && !IsNotAvailableBold(position) && !top->IsDead() && !(top->Master() && top->Master()->IsDead());
}

bool RichCellReservationManager::IsSimpleReserved(CellPosition position) const {
    const Place* place = At(position);
    return place && place->IsReserved;
}

bool RichCellReservationManager::IsDead(CellPosition position) const {
    const Place* place = At(position);
    if (!place || !place->Target) return true;
    return place->Target->Validator && place->Target->Validator->IsDead();
}

int RichCellReservationManager::CalculateReservedLayer(const IRichSeekerTargetCellObjectComponent& target,
                                                       int lastLayer) const {
    if (reservations.empty()) return target.PredictLayer(0, lastLayer);
    const auto reservation = reservations.find(target.Id());
    return target.PredictLayer(reservation == reservations.end() ? 0 : reservation->second.Hits, lastLayer);
}

void RichCellReservationManager::OnBoardStabilityChanged(bool isStable) {
    if (!isStable) return;
    for (const Cell& cell : game.Board().AllCells())
        if (At(cell.Position())->Target) ReleaseCell(cell.Position());
}

void CellReservationManager::ReserveCell(CellPosition cell) {
    const ICellObject* top = TopObject(game, cell);
    const auto* health = top ? top->GetComponent<IHealthCellObjectComponent>() : nullptr;
    const bool isCounted = ReservationType(top) == CellReservationType::HealthBased;
    if (health && isCounted && (health->Health() == 0 || ++hits[cell] < health->Health())) return;
    if (!reserved.try_emplace(cell, isCounted).second) return;
    if (!isCounted) hits.erase(cell); // left over from another object that was here before
}

void CellReservationManager::ReleaseCell(CellPosition cell) {
    const auto found = reserved.find(cell);
    if (found == reserved.end()) return;
    if (const auto count = hits.find(cell); found->second && count != hits.end()) {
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
    int count = isReserved(wholeObject);
    for (const ICellObject* part : wholeObject.Slaves()) count += isReserved(*part);
    return count >= health->Health();
}

} // namespace Puzzle::Match3
