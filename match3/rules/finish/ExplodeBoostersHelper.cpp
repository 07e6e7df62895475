/*
 * Sets off special pieces until none is left to hit and the board is at rest, then raises
 * Finished. ExplodeMore is the one step of the loop: it takes either the next piece of a list
 * sorted by position or pieces of the first group that can be hit. Afterwards the loop goes on
 * through a scheduled action or, if isScheduled is false, with the next stable board. Groups must
 * be added before Start, which builds the list from them.
 */
#include "match3/rules/finish/ExplodeBoostersHelper.h"

#include "match3/rules/elements/Health.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "puzzle/events/ActionScheduler.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

/// Whether the piece lies in a cell and nothing covers it. Objects without health, such as the halves of a rocket that
/// are flying away from the cell, cover nothing.
bool IsUncovered(const ICellObject& piece) {
    const Cell* cell = piece.Owner();
    return cell && cell->FindTopObject<IHealthCellObjectComponent>() == &piece;
}

} // namespace

ExplodeBoostersHelper::ExplodeBoostersHelper(Game& game, ActionScheduler& actions)
    : game(game), actions(actions), stability(*game.Board().GetComponent<IStabilityBoardComponent>()) {
    connections += stability.BoardStabilityChanged.Subscribe([this](bool isStable) {
        // While an action is pending, a stable board must not trigger a step too, or the pause
        // would be cut short.
        if (isStable && isActive && !isScheduled) ExplodeMore();
    });
}

CellObjectCache& ExplodeBoostersHelper::AddBoostersGroup(CellObjectCache::Predicate predicate, ExplodeBoosterType type,
                                                         bool waitStabilityBefore, bool waitStabilityAfter,
                                                         DeltaTime interval) {
    auto& pieces =
        game.Board().GetComponent<IGameCacheBoardComponent>()->ConstructActiveCellObjectCache(std::move(predicate));
    groups.push_back({&pieces, type, waitStabilityBefore, waitStabilityAfter, interval});
    connections += pieces.Added.Subscribe([this](ICellObject& piece) { OnAdded(piece); });
    return pieces;
}

void ExplodeBoostersHelper::Start(bool usePositionPriority) {
    isActive = true;
    isByPosition = usePositionPriority;
    delay = DeltaTime(200);
    toExplode.clear();
    for (const Group& group : groups)
        for (ICellObject* piece : group.Pieces->Objects()) {
            const auto* health = piece->GetComponent<IHealthCellObjectComponent>();
            if (piece->Owner() && health && health->Health() > 0) toExplode.push_back(piece);
        }
    // The list is used from its back, so the highest Y goes first and, within a row, the lowest X.
    // For the cells (0,5), (3,5) and (1,2), the sorted order is (1,2), (3,5), (0,5), and (0,5) is
    // hit first.
    std::ranges::stable_sort(toExplode, {}, [](const ICellObject* piece) {
        const CellPosition position = piece->Owner()->Position();
        return std::pair(position.Y, -position.X);
    });
    ExplodeMore();
}

void ExplodeBoostersHelper::ScheduleNext(DeltaTime after) {
    isScheduled = true;
    actions.AddAction("Explode", after, [this] { ExplodeMore(); });
}

void ExplodeBoostersHelper::ExplodeMore() {
    isScheduled = false;
    if (isByPosition)
        ExplodeNext();
    else
        ExplodeNextGroup();
}

void ExplodeBoostersHelper::ExplodeNext() {
    while (!toExplode.empty()) {
        ICellObject* piece = toExplode.back();
        // Removed before the hit, so that a piece which OnAdded appends during the hit is not
        // popped in its place.
        toExplode.pop_back();
        // A piece that is covered or does not react to the hit is dropped, and the next one is
        // tried without a pause.
        if (IsUncovered(*piece) && Hit(piece->Owner(), Damage(game, DamageType::Explosion, 1)))
            return ScheduleNext(delay);
    }
    FinishAtRest();
}

/// Sets off pieces of the first group that has any which can be hit.
void ExplodeBoostersHelper::ExplodeNextGroup() {
    for (const Group& group : groups) {
        if (group.Pieces->Count() == 0) continue;
        // Nothing is scheduled here: the stability signal calls ExplodeMore again. Later groups do
        // not overtake the waiting one.
        if (group.WaitsBefore && !stability.IsStable()) return;
        if (!Explode(group)) continue;
        return group.WaitsAfter ? void() : ScheduleNext(group.Interval);
    }
    FinishAtRest();
}

bool ExplodeBoostersHelper::Explode(const Group& group) const {
    int remainingCount = group.Pieces->Count();
    if (group.Type == ExplodeBoosterType::One) remainingCount = 1;
    if (group.Type == ExplodeBoosterType::ByColorNumber)
        remainingCount = std::min(
            remainingCount,
            static_cast<int>(game.Board().GetComponent<IColorCounterBoardComponent>()->AllColorsOnBoard().size()));
    bool isHit = false;
    for (ICellObject* piece : group.Pieces->Objects()) {
        if (remainingCount < 1) break;
        if (!IsUncovered(*piece)) continue;
        // Covered pieces cost nothing, but a failed hit does. With 7 pieces and 4 colours,
        // ByColorNumber tries at most 4 uncovered ones.
        --remainingCount;
        isHit |= Hit(piece->Owner(), Damage(game, DamageType::Explosion, 1));
    }
    return isHit;
}

void ExplodeBoostersHelper::FinishAtRest() {
    // The helper stays active, so the next stable board looks for pieces once more before it
    // finishes.
    if (!stability.IsStable()) return;
    isActive = false;
    Finished.Raise();
}

/// Called when a match has created another piece. It is set off next, and from then on the pauses are longer.
void ExplodeBoostersHelper::OnAdded(ICellObject& piece) {
    // Going by group needs no list, because the caches are read afresh in each step.
    if (!isActive || !isByPosition) return;
    toExplode.push_back(&piece);
    delay = DeltaTime(400);
    ScheduleNext(delay);
}

} // namespace Puzzle::Match3
