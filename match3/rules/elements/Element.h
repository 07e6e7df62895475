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
#include <vector>

namespace Puzzle::Match3 {

class ILockToken;

/// What many elements do alike. Their constructors say which of it they do, and the hooks of cell objects remain for
/// what only they do.
class IElement : public ICellObject {
public:
    using ICellObject::ICellObject;

    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject& sibling) const override;

    /// Where on the board seekers fly that have chosen one of its cells: to the middle of large elements.
    virtual FixedVector2 AimPoint(const Cell& chosen) const;
    static FixedVector2 CenterOf(const Cell& cell) { return {cell.Position().X, cell.Position().Y}; }

    /// Whether it has yet to finish something by which a goal may be reached, also while the board rests.
    virtual bool IsAtWork() const { return !actions.IsEmpty(); }

    /// Elements with work of their own in each tick call this as well if they use `After`, and keep themselves awake.
    void OnTick(DeltaTime dt) override;

protected:
    /// Holds its cell: nothing falls or is swapped into it or out of it.
    void PinCell() { pinsCell = true; }
    /// From now on it falls.
    void UnpinCell();

    /// Keeps the coloured piece in its cell out of matches.
    void LockColor() { locksColor = true; }

    /// Nothing falls into its cells for so long after it has died, or at least until gravity notices the room. Those
    /// that do not pin their cell, and may die while the board rests, have to say so.
    void CloseCellsAfterDeath(const ValueRef<DeltaTime>& duration = UntilGravityNotices) {
        closedAfterDeath = &duration;
    }
    static const ValueRef<DeltaTime> UntilGravityNotices;

    /// Nor does anything else come into them.
    void LockCellsAfterDeath(const ValueRef<DeltaTime>& duration) {
        CloseCellsAfterDeath(duration);
        locksCellsAfterDeath = true;
    }

    /// It leaves its cell only so long after its death.
    void StayAfterDeath(const ValueRef<DeltaTime>& duration) { stayAfterDeath = &duration; }

    /// And the board is unstable until then.
    void KeepBoardUnstableUntilGone() { keepsBoardUnstable = true; }

    /// Does something later, if it is still on the board then. It takes the place of what waits under the same name.
    void After(DeltaTime delay, std::string_view name, std::function<void()> action);

    /// Seekers see another layer of it with each hit, and no more of them come than it has health. The first layer
    /// stands for its health, or else is the last of the list.
    void AddSeekerTargetByHealth();
    void AddSeekerTargetByHits();

    /// Covers more cells as well, each with a part of its own: one that pins it, or what the record says.
    void Cover(std::vector<CellOffset> offsets, std::shared_ptr<ICellObjectData> part = nullptr) {
        covered = std::move(offsets);
        partData = std::move(part);
    }

    /// Shares its cells only with what lies low, with generators beyond the board and with special objects.
    void RefuseUpperLayers() { refusesUpperLayers = true; }

    /// Is never under a box, a chain or ice.
    void RefuseProtection() { refusesProtection = true; }

    void OnPreInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    bool pinsCell = false, locksColor = false, refusesUpperLayers = false, refusesProtection = false;
    bool locksCellsAfterDeath = false;
    const ValueRef<DeltaTime>*closedAfterDeath = nullptr, *stayAfterDeath = nullptr;
    IRichSeekerTargetCellObjectComponent* seekerTarget = nullptr;
    bool isSeenByHits = false;
    std::vector<CellOffset> covered;
    std::shared_ptr<ICellObjectData> partData; // of each
    std::shared_ptr<ReleasableLock> hold;      // on what it pins and locks where it stands
    bool keepsBoardUnstable = false;
    ILockToken* unrest = nullptr;
    ActionScheduler actions;
};

/// What lies on top of a cell, or the whole that this is a part of. Null in an empty one.
inline const ICellObject* WholeObjectIn(const Cell& cell) {
    const ICellObject* top = cell.FindTopObject();
    return top ? &top->Whole() : nullptr;
}

/// What an element of two by two cells covers besides its own, the lower left one.
inline const std::vector<CellOffset> TwoByTwo{{0, 1}, {1, 1}, {1, 0}};

/// The base of concrete elements:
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
