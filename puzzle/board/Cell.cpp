/*
 * Decides what a cell accepts, and ticks what is awake in it. Components are ticked by the bits of
 * `awakeComponents`, objects through `tickableObjects`, which the hooks for adding and removing
 * keep in step with the objects held. A lock delay, a component or an object that brings work
 * wakes the cell through the board, and IsBusy() tells whether work is left.
 */
#include "puzzle/board/Cell.h"

#include "base/Find.h"
#include "puzzle/board/Board.h"
#include "puzzle/data/BoardData.h"
#include "puzzle/diagnostics/Guard.h"
#include "puzzle/game/AwakeSet.h"

#include <algorithm>

namespace Puzzle {

void Cell::Build(Board& newBoard, CellPosition newPosition, const CellData& data) {
    position = newPosition;
    ObjectHolder::Build(newBoard, data);
}

void Cell::LockByDelay(DeltaTime delay) {
    // Delays do not add up: with 300 ms left, a new delay of 200 ms leaves 300.
    lockTimeout = std::max(lockTimeout, delay);
    // The delay is counted down in Tick(), so a sleeping cell would stay locked.
    Wake();
}

bool Cell::CanAttach(const ICellObject& object) const {
    // Without this, an object that is already here would be tested against itself as a sibling.
    if (object.Owner() == this) return true;
    if (!CanHold(object)) return false;
    if (const auto* group = object.TryGetParameter<IGroupParameter>())
        for (const ICellObject* existing : Objects())
            if (const auto* other = existing->TryGetParameter<IGroupParameter>();
                other && !group->CanAttachSibling(*other))
                return false;
    return true;
}

bool Cell::CanHold(const ICellObject& object) const {
    if (!object.CanBeAttachedTo(*this)) return false;

    for (const CellOffset offset : object.SlavesOffsets()) {
        // One part off the board, or refused by its cell, rejects the whole object. The siblings a
        // part would meet there are not asked.
        const Cell* cell = Owner().GetCell(position + offset);
        if (!cell || !object.CanBeAttachedTo(*cell)) return false;
    }
    for (const ICellObject* existing : Objects())
        if (!existing->CanAttachSibling(object)) return false;
    return true;
}

bool Cell::HasRoomForParts(const ICellObject& object) const {
    return std::ranges::all_of(object.SlavesOffsets(),
                               [&](CellOffset offset) { return Owner().GetCell(position + offset) != nullptr; });
}

std::vector<ICellObject*> Cell::FindCellObjects(std::span<const EntityTypeId> ids) {
    std::vector<ICellObject*> found;
    for (ICellObject* object : Objects())
        if (Base::Contains(ids, object->TypeId())) found.push_back(object);
    return found;
}

Cell* Cell::Under() { return Owner().GetCell(position + CellOffset{0, -1}); }

void Cell::Tick(DeltaTime dt) {
    // May end below zero, as 50 ms less a tick of 60 gives -10. The lock tests compare with `>
    // Zero`, so that counts as unlocked.
    if (lockTimeout > DeltaTime::Zero) lockTimeout -= dt;
    for (ICellObject* object : tickableObjects) object->Tick(dt);
    VisitBits(awakeComponents, [&](int i) { Guard([&] { components[i]->Tick(dt); }); });
}

bool Cell::IsBusy() const {
    if (awakeComponents || lockTimeout > DeltaTime::Zero) return true;
    for (const ICellObject* object : tickableObjects)
        if (object->IsAwake()) return true;
    return false;
}

void Cell::Wake() { Owner().Wake(*this); }

void Cell::SetAwake(int componentIndex, bool isAwake) {
    // The bit of the component, or 0 if its class does not override `Tick`.
    const std::uint64_t bit = (std::uint64_t{1} << componentIndex) & components.Shape().Ticking();
    // With component 0 awake, waking component 2 turns binary 001 into 101; putting it to rest
    // clears only its own bit.
    awakeComponents = isAwake ? awakeComponents | bit : awakeComponents & ~bit;
    if (awakeComponents) Wake();
}

void Cell::OnAdded(ICellObject& object) {
    if (!object.Tickable()) return;
    tickableObjects.Add(&object);
    // The object may arrive awake in a cell that sleeps, and would then not be ticked.
    if (object.IsAwake()) Wake();
}

void Cell::OnRemoved(ICellObject& object) {
    if (object.Tickable()) tickableObjects.Remove(&object);
    ObjectDetached.Raise(object);
}

void Cell::OnAttached(ICellObject& object) { ObjectAttached.Raise(object); }

void Cell::OnActiveChanged() { StateChanged.Raise(*this); }

} // namespace Puzzle
