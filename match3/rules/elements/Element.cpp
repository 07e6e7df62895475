/*
 * Runs the shared life of a board element, from joining a cell to its delayed removal. Setup
 * methods such as BlockCells() prepare flags and components on which OnPreInit(), OnChangeOwner()
 * and OnDie() act later, so the setup has to come first. Each change of owner renews the cell and
 * booster locks. After death the element can keep its cells closed and the board unstable, and can
 * delay its own Release() through the action queue that OnTick() drives.
 */
#include "match3/rules/elements/Element.h"

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Stability.h"

#include <algorithm>

namespace Puzzle::Match3 {

const ValueRef<DeltaTime> IElement::UntilGravityNotices = DeltaTime(50);

bool IElement::CanBeAttachedTo(const Cell& cell) const {
    if ((refusesUpperLayers || refusesProtection) && !AcceptsAllObjectsOf(cell)) return false;
    return ICellObject::CanBeAttachedTo(cell);
}

bool IElement::AcceptsAllObjectsOf(const Cell& cell) const {
    for (const ICellObject* object : cell.Objects())
        if (!CanAttachSibling(*object)) return false;
    return true;
}

bool IElement::CanAttachSibling(const ICellObject& sibling) const {
    if (!ICellObject::CanAttachSibling(sibling)) return false;
    if (!refusesUpperLayers && !refusesProtection) return true;
    const auto* layers = sibling.TryGetParameter<LayerFeatureParameter>();
    if (refusesProtection && layers && layers->HasLayer(LayerType::Protection)) return false;
    // A sibling without layer data passes the protection test but fails this one, since only the
    // three named layers may share the cell.
    return !refusesUpperLayers ||
           (layers && (layers->HasLayer(LayerType::Lower) || layers->HasLayer(LayerType::OffBoardGenerator) ||
                       layers->HasLayer(LayerType::Special)));
}

FixedVector2 IElement::AimPoint(const Cell& chosen) const {
    if (SlavesOffsets().empty() || !Owner()) return CenterOf(chosen);
    CellOffset low, high;
    for (const CellOffset offset : SlavesOffsets()) {
        low = {std::min(low.X, offset.X), std::min(low.Y, offset.Y)};
        high = {std::max(high.X, offset.X), std::max(high.Y, offset.Y)};
    }
    // The sums stay whole numbers until they are halved. With the owner at (3, 4) and offsets from
    // (0, 0) to (1, 1) they are 7 and 9, so the aim is (3.5, 4.5), the middle of the four cells.
    const CellPosition position = Owner()->Position();
    return {Fixed(low.X + high.X + 2 * position.X, 2), Fixed(low.Y + high.Y + 2 * position.Y, 2)};
}

void IElement::OnTick(DeltaTime dt) {
    // The actions run before the test, so Rest() can follow in the same tick as the last one.
    // After() calls Wake() for new ones.
    actions.Update(dt);
    if (actions.IsEmpty()) Rest();
}

void IElement::After(DeltaTime delay, std::string_view name, std::function<void()> action) {
    actions.AddAction(name, delay, std::move(action));
    Wake();
}

void IElement::AddSeekerTargetByHealth() { seekerTarget = Add<IRichSeekerTargetCellObjectComponent>(); }

void IElement::AddSeekerTargetByHits() {
    AddSeekerTargetByHealth();
    followsHits = true;
}

void IElement::BlockCells(std::vector<CellOffset> offsets) {
    Add<IMassCellObjectComponent>();
    AddSeekerTargetByHits();
    Cover(std::move(offsets));
    PinCell();
    RefuseUpperLayers();
}

void IElement::RefuseUselessHammer(std::function<bool(CellOffset)> ignoresHits) {
    ProtectFromBoosters([this, ignoresHits = std::move(ignoresHits)](Cell& cell) {
        // MoveBoosterLocks() makes the locks that ask this only if the component exists and the
        // element has an owner, so both are used without a test.
        const auto& boosters = *game.Board().GetComponent<IInGameBoostersBoardComponent>();
        if (boosters.SelectedBooster().Type != InGameBoosterType::Single) return false;
        auto* health = cell.GetComponent<IHealthCellComponent>();
        const ICellObject* hitObject = nullptr; // may also lie on the element, such as ice
        const bool isHit =
            health && health->ForecastDamage(Damage(0, DamageType::Explosion, 1), [&](const auto& forecast) {
                hitObject = &forecast.CellObject->Whole();
                return forecast.Result.DamageApplied;
            });
        // Protects the cell only if the hit would land on this element and not on something above
        // it. The offset counts from the owner: owner (3, 4) and cell (4, 4) give (1, 0).
        return isHit && hitObject == this && ignoresHits(cell.Position() - Owner()->Position());
    });
}

/// Moves the locks of ProtectFromBoosters() to the cells in which the element is now.
void IElement::MoveBoosterLocks() {
    auto* boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>();
    if (!boosters) return;
    // The list keeps the old positions, because the owner has changed by now. It is emptied here
    // before new locks are added.
    for (auto& [position, lock] : std::exchange(boosterLocks, {})) boosters->RemoveLockCellPosition(position, *lock);
    if (!Owner()) return;
    const auto protect = [&](Cell* cell) {
        if (!cell) return;
        const auto lock = std::make_shared<PredicateLock>(
            [this, cell] { return isProtectedFromBoosters && isProtectedFromBoosters(*cell); });
        boosters->AddLockCellPosition(cell->Position(), lock);
        boosterLocks.emplace_back(cell->Position(), lock);
    };
    protect(Owner());
    for (const CellOffset offset : SlavesOffsets()) protect(game.Board().GetCell(Owner()->Position() + offset));
}

void IElement::OnPreInit() {
    ICellObject::OnPreInit();
    if (covered.empty()) return;
    MakeMaster(std::move(covered), partData ? std::move(partData) : std::make_shared<SlaveCellObjectData>());
}

void IElement::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ICellObject::OnChangeOwner(oldOwner, newOwner);
    if (cellLock) cellLock->Release();
    if (isProtectedFromBoosters || !boosterLocks.empty()) MoveBoosterLocks();
    if (!newOwner) {
        if (stabilityLock) stabilityLock->Release();
        return;
    }

    // One new lock serves both the gravity pin and the colour, so a single Release() frees them
    // together.
    if (pinsCell || locksColor) cellLock = std::make_shared<ReleasableLock>();
    if (auto* flow = newOwner->GetComponent<IGravityFlowCellComponent>(); flow && pinsCell) flow->Pin(cellLock);
    if (auto* color = newOwner->FindObjectComponent<IColorCellObjectComponent>(); color && locksColor)
        color->LockStack.TryAddLock(cellLock);
    // Only an arrival from no cell starts the following; a move from cell to cell leaves it as it
    // is.
    if (seekerTarget && !oldOwner && !game.IsEditorMode()) {
        if (followsHits)
            seekerTarget->FollowHits();
        else
            seekerTarget->FollowHealth();
    }
}

void IElement::UnpinCell() {
    pinsCell = false;
    if (cellLock) cellLock->Release();
}

void IElement::OnDie() {
    if (closedAfterDeath || pinsCell) {
        const DeltaTime configured = closedAfterDeath ? closedAfterDeath->Value() : DeltaTime();
        // A pinned element without `closedAfterDeath` counts as 0 and gets the lower bound of 50,
        // while a configured 200 stays 200.
        const DeltaTime duration = std::max(configured, UntilGravityNotices.Value());
        const auto closeCell = [&](Cell* cell) {
            LockGravity(cell, duration);
            if (cell && locksCellsAfterDeath) cell->LockByDelay(duration);
        };
        closeCell(Owner());
        for (ICellObject* part : Slaves()) closeCell(part->Owner());
    }
    if (keepsBoardUnstable) {
        // OnChangeOwner() releases this lock when there is no new owner, so it has to exist before
        // the element leaves its cell.
        stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
        stabilityLock->Lock();
    }
    if (stayAfterDeath)
        After(stayAfterDeath->Value(), "Release", [this] { Release(); });
    else
        ICellObject::OnDie();
}

} // namespace Puzzle::Match3
