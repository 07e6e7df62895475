#pragma once

#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/HideContent.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/elements/Shake.h"
#include "puzzle/events/ActionScheduler.h"
#include "puzzle/values/FixedVector2.h"
#include "puzzle/values/ValueRef.h"

#include <functional>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class ILockToken;

/// Base of the elements of the board, with behaviour that many of them share. Constructors switch it on by calling the
/// protected functions; overrides are only needed for what a single element does.
class IElement : public ICellObject {
public:
    using ICellObject::ICellObject;

    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject& sibling) const override;

    /// Returns the point of the board to which a seeker flies that has chosen one of the element's cells: by default
    /// the middle of the whole element.
    virtual FixedVector2 AimPoint(const Cell& chosen) const;
    static FixedVector2 CenterOf(const Cell& cell) { return {cell.Position().X, cell.Position().Y}; }

    /// Whether the element still has something to finish that may reach a goal. The level is not lost before, even if
    /// the board is at rest.
    virtual bool IsAtWork() const { return !actions.IsEmpty(); }

    /// Runs the actions of After(). Overrides must call this if they use After(), and must keep the element awake.
    void OnTick(DeltaTime dt) override;

protected:
    /// Whether the element can share the cell with everything that is in it already. CanBeAttachedTo() checks this by
    /// default only for elements that refuse certain layers.
    bool AcceptsAllObjectsOf(const Cell& cell) const;

    /// Fixes the contents of the cell: nothing falls or is swapped into it or out of it.
    void PinCell() { pinsCell = true; }
    /// Ends PinCell(): from now on gravity works in the cell again.
    void UnpinCell();

    /// Keeps the coloured piece in the same cell out of matches.
    void LockColor() { locksColor = true; }

    /// After the death of the element, nothing falls into its cells for `duration`, or for UntilGravityNotices if that
    /// is longer. Elements that pin their cell get that minimum anyway; others must call this if they may die while the
    /// board is at rest. `duration` is not copied here, nor in the next two functions: it must outlive the element, as
    /// settings of its feature do.
    void CloseCellsAfterDeath(const ValueRef<DeltaTime>& duration = UntilGravityNotices) {
        closedAfterDeath = &duration;
    }
    /// Time in which gravity notices that a cell has become free: 50 ms.
    static const ValueRef<DeltaTime> UntilGravityNotices;

    /// Like CloseCellsAfterDeath(), but locks the cells completely, not only for gravity.
    void LockCellsAfterDeath(const ValueRef<DeltaTime>& duration) {
        CloseCellsAfterDeath(duration);
        locksCellsAfterDeath = true;
    }

    /// Keeps the dead element in its cell for `duration`.
    void StayAfterDeath(const ValueRef<DeltaTime>& duration) { stayAfterDeath = &duration; }

    /// Keeps the board unstable from the death of the element until it leaves its cell.
    void KeepBoardUnstableUntilGone() { keepsBoardUnstable = true; }

    /// Calls `action` after `delay`, if the element is still on the board. Replaces a waiting action of the same name.
    void After(DeltaTime delay, std::string_view name, std::function<void()> action);

    /// Makes the element a target of seekers. No more seekers choose it at once than it has health. Its value for them
    /// is that of a layer in its RichSeekerTargetFeatureParameter; each hit leads to the next lower layer. ByHealth
    /// begins with the layer `health - 1`, ByHits with the last one of the list.
    void AddSeekerTargetByHealth();
    void AddSeekerTargetByHits();

    /// Makes the element cover more cells, each with a part of its own. Parts are made from the record `part`; without
    /// one they pin their cells.
    void Cover(std::vector<CellOffset> offsets, std::shared_ptr<ICellObjectData> part = nullptr) {
        covered = std::move(offsets);
        partData = std::move(part);
    }

    /// Makes the element a large blocker: it covers these cells besides its own, stands still, keeps other pieces out,
    /// and is a target of seekers (AddSeekerTargetByHits). Add its health first, with an applicator that takes each hit
    /// id only once, since a match or an explosion reaches several of its cells.
    void BlockCells(std::vector<CellOffset> offsets);

    /// Lets the element share its cells only with objects of the layers Lower, OffBoardGenerator and Special.
    void RefuseUpperLayers() { refusesUpperLayers = true; }

    /// Never lets the element share a cell with objects of the layer Protection, such as chains and ice.
    void RefuseProtection() { refusesProtection = true; }

    /// Protects the element's cells from boosters: a tap on a cell for which `isProtected` returns true deselects the
    /// booster, which is not used up. Null ends this.
    void ProtectFromBoosters(std::function<bool(Cell&)> isProtected) {
        isProtectedFromBoosters = std::move(isProtected);
    }

    /// Protects the element's cells from the hammer where it would be used up without effect. `ignoresHits` gets the
    /// offset of one of these cells, and returns whether hits there have no effect any more. Replaces the condition of
    /// ProtectFromBoosters().
    void RefuseUselessHammer(std::function<bool(CellOffset)> ignoresHits);

    void OnPreInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    void MoveBoosterLocks();

    bool pinsCell = false, locksColor = false, refusesUpperLayers = false, refusesProtection = false;
    bool locksCellsAfterDeath = false;
    const ValueRef<DeltaTime>*closedAfterDeath = nullptr, *stayAfterDeath = nullptr;
    IRichSeekerTargetCellObjectComponent* seekerTarget = nullptr;
    bool followsHits = false;
    std::vector<CellOffset> covered;
    std::shared_ptr<ICellObjectData> partData; // record of each part
    std::shared_ptr<ReleasableLock> cellLock;  // locks of PinCell() and LockColor() in the present cell
    std::function<bool(Cell&)> isProtectedFromBoosters;
    std::vector<std::pair<CellPosition, std::shared_ptr<ILock>>> boosterLocks; // in the present cells
    bool keepsBoardUnstable = false;
    ILockToken* stabilityLock = nullptr;
    ActionScheduler actions;
};

/// Returns the topmost object of a cell, or its master if it is a part. Null if the cell is empty.
inline const ICellObject* WholeObjectIn(const Cell& cell) {
    const ICellObject* top = cell.FindTopObject();
    return top ? &top->Whole() : nullptr;
}

/// Offsets of the cells that an element of two by two cells covers besides its own, the lower left one.
inline const std::vector<CellOffset> TwoByTwo{{0, 1}, {1, 1}, {1, 0}};

/// Base of concrete elements, for a class of stored records:
///
///     Box::Box(const Origin& origin, const BoxFeature& feature) : Element(origin, 12) {
///         Add<IHealthCellObjectComponent>(Data().Health, DefaultDamageApplicator(DamageType::MatchSibling));
///         AddSeekerTargetByHealth();
///         PinCell();
///         CloseCellsAfterDeath(feature.ReleaseTime);
///     }
template <class TData>
class Element : public EntityOf<IElement, TData> {
public:
    using EntityOf<IElement, TData>::EntityOf;
};

} // namespace Puzzle::Match3
