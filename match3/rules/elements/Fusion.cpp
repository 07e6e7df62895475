/*
 * Decides whether two swapped pieces fuse, tells both about it, and looks up how long the fusion
 * takes. The fusing itself only raises signals; the subscribers change the pieces. The timings are
 * a separate list, searched from the front for a pair of element names.
 */
#include "match3/rules/elements/Fusion.h"

#include "base/Fields.h"

namespace Puzzle::Match3 {

bool TryFuseWith(IFusionCellObjectComponent* moved, IFusionCellObjectComponent* other) {
    if (!moved || !other) return false;
    ICellObject& movedPiece = *moved->Owner();
    ICellObject& otherPiece = *other->Owner();
    // Both criteria are asked before any signal is raised, so a refused pair notices nothing.
    if (!moved->CanFuse(otherPiece) && !other->CanFuse(movedPiece)) return false;
    moved->BeforeMerge.Raise(otherPiece, true);
    other->BeforeMerge.Raise(movedPiece, false);
    moved->Merged.Raise(otherPiece, true);
    other->Merged.Raise(movedPiece, false);
    return true;
}

const DefaultFusionTimings* FusionTimings::Find(const EntityTypeId& a, const EntityTypeId& b) const {
    // Null entries are skipped. If a pair is listed twice, the earlier entry wins.
    for (auto& timings : Data)
        if (timings &&
            ((timings->Type1 == a.Id && timings->Type2 == b.Id) || (timings->Type1 == b.Id && timings->Type2 == a.Id)))
            return timings.get();
    return nullptr;
}

DeltaTime FusionTimings::DestroyDelay(const EntityTypeId& a, const EntityTypeId& b, bool isFirstRole) const {
    const DefaultFusionTimings* timings = Find(a, b);
    if (!timings) return DeltaTime::Eps;
    // The role decides, not the place of the name in the entry: the moved piece gets
    // DestroyDelay1Ms even if it is listed as Type2. A value of 300 gives 300 ms, while 0 or -1
    // gives Eps.
    const int delay = isFirstRole ? timings->DestroyDelay1Ms : timings->DestroyDelay2Ms;
    return delay > 0 ? DeltaTime(delay) : DeltaTime::Eps;
}

DeltaTime FusionTimings::CellLockDelay(const EntityTypeId& a, const EntityTypeId& b) const {
    const DefaultFusionTimings* timings = Find(a, b);
    return timings ? DeltaTime(timings->CellLockDelayMs) : DeltaTime::Eps;
}

void DefaultFusionTimings::Describe(Base::Fields& f) {
    f("_type1", Type1, {.was = "Type1"});
    f("_type2", Type2, {.was = "Type2"});
    f("_destroyDelay1Ms", DestroyDelay1Ms, {.was = "DestroyDelay1Ms"});
    f("_destroyDelay2Ms", DestroyDelay2Ms, {.was = "DestroyDelay2Ms"});
    f("_cellLockDelayMs", CellLockDelayMs, {.was = "CellLockDelayMs"});
}

} // namespace Puzzle::Match3
