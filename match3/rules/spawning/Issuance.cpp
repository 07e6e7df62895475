/*
 * Two board components share one search: IssuancePlaces::Find() ranks the usable cells and draws a
 * random one from the best rank that has any. In the first component, immediate calls put a piece
 * down at once, while queued pieces wait in `pool` for Tick(), which places at most one per call;
 * both ways destroy the chosen chip before the new piece is built. The second component destroys
 * nothing and returns the old chip together with the new piece. A ReleasableLock passed by the
 * caller holds the new piece still until it is released.
 */
#include "match3/rules/spawning/Issuance.h"

#include "base/Find.h"
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Damage.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/generators/FireballContract.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <array>

namespace Puzzle::Match3 {

namespace {

constexpr CellOffset BesideOffsets[] = {{0, 1}, {1, 0}, {-1, 0}, {0, -1}},
                     DiagonalOffsets[] = {{1, 1}, {-1, -1}, {-1, 1}, {1, -1}};

/// Keeps a piece from falling and matching until `lock` is released, that is, until it has arrived on the screen.
void LockUntilArrival(ICellObject& piece, Cell& cell, const std::shared_ptr<ReleasableLock>& lock) {
    // Without a lock, the piece can fall and match as soon as it is attached.
    if (!lock) return;
    cell.GetComponent<IGravityFlowCellComponent>()->Lock(lock);
    if (auto* color = piece.GetComponent<IColorCellObjectComponent>()) color->LockStack.AddLock(lock);
}

} // namespace

IssuancePlaces::Place IssuancePlaces::Find(Game& game, const Test& canReplace) const {
    const auto* candies = game.Board().GetComponent<ICandyMachineConfigurationBoardComponent>();
    // One list per rank, indexed by the enum, so that walking the array from the front meets the
    // best places first.
    std::array<std::vector<Place>, RankCount> places;
    for (Cell& cell : game.Board().AllCells()) {
        // Cells in `incoming` are skipped because another piece is already on its way there.
        if (!cell.IsActive() || cell.IsLocked() || Base::Contains(incoming, &cell)) continue;
        if (candies && candies->IsReserved(cell)) continue;
        ICellObject* top = cell.FindTopObject();
        auto* chip = dynamic_cast<IChipCellObject*>(top);
        // A cell is a candidate if it has no top object or if its top object is a living chip that
        // passes `canReplace`. The test is not asked about empty cells.
        if (!top)
            places[Empty].push_back({&cell, nullptr});
        else if (chip && !chip->IsDead() && (!canReplace || canReplace(*chip)))
            places[RankOf(cell, *chip)].push_back({&cell, chip});
    }
    // A random number is drawn only when there is a candidate. With 3 candidates and the number 7,
    // the index is 7 % 3 = 1. The cast to unsigned keeps the index in range for a negative number
    // too.
    for (auto& candidates : places)
        if (!candidates.empty()) return candidates[static_cast<std::size_t>(game.GetRandom()) % candidates.size()];
    return {};
}

// Tests run from the worst rank to the best, so a chip gets the worst one that applies. A goal
// chip in a NoBooster cell ranks as NoBooster, and a chip with bonus pieces both beside and
// diagonal to it ranks as BesideBonus.
IssuancePlaces::Rank IssuancePlaces::RankOf(const Cell& cell, const IChipCellObject& chip) const {
    const auto* modifier = cell.GetComponent<ICellModifierCellComponent>();
    if (modifier && modifier->Has(CellModifier::NoBooster)) return NoBooster;
    if (const auto* objectives = cell.Owner().GetComponent<ILevelObjectivesBoardComponent>())
        for (const ILevelObjective* goal : objectives->ObjectivesToWin())
            if (goal->EntityData().Contains(chip.GetData())) return Goal;
    const auto hasBonusAt = [&](CellOffset step) {
        return HasBonusPiece(cell.Owner().GetCell(cell.Position() + step));
    };
    if (std::ranges::any_of(BesideOffsets, hasBonusAt)) return BesideBonus;
    if (std::ranges::any_of(DiagonalOffsets, hasBonusAt)) return DiagonalToBonus;
    return FarFromBonus;
}

bool IssuancePlaces::HasBonusPiece(const Cell* cell) const {
    // Neighbours of a cell at the edge can be null; they count as having no bonus piece.
    if (!cell || !cell->IsActive()) return false;
    if (Base::Contains(incoming, cell)) return true;
    for (const ICellObject* object : cell->Objects())
        if (Base::Contains(bonusPieces, object->TypeId())) return true;
    return false;
}

void DestroyReplacedChip(IChipCellObject& chip, const IEntity* source) {
    auto* health = chip.GetComponent<IHealthCellObjectComponent>();
    if (!health || !chip.Owner()) return;
    Game& game = chip.Owner()->Game();
    auto* fireballs = game.Board().GetComponent<IFireballSpawnerBoardComponent>();
    const auto lock = std::make_shared<ReleasableLock>();
    // The lock spans only the ApplyDamage() call, so fireballs from other causes are not held back
    // afterwards.
    if (fireballs) fireballs->TryAddLock(lock);
    Damage damage(game, DamageType::Explosion, 1,
                  game.Make<SkipChipAnimationDamageCustomData>(source, nullptr, /*disableVfx*/ true));
    health->ApplyDamage(damage);
    if (fireballs) fireballs->RemoveLock(*lock);
}

ICellObjectIssuanceBoardComponent::ICellObjectIssuanceBoardComponent(
    const Origin& origin, const CellObjectIssuanceBoardComponentFeature& feature)
    : BoardComponent(origin), places(feature.LowPriority), spawnDurationMs(feature.SpawnDuration.Value()),
      spawnDelayMs(feature.DelaySpawn.Value()) {}

void ICellObjectIssuanceBoardComponent::OnInit() {
    BoardComponent::OnInit();
    // The first queued piece also waits for the delay. Tick() needs a time strictly later than
    // this: with a start at 0 and a delay of 100, time 100 is still too early.
    nextSpawnTime = game.CurrentTime() + DeltaTime(spawnDelayMs);
}

Cell* ICellObjectIssuanceBoardComponent::MakeRoom() {
    const auto [cell, chip] = places.Find(game);
    if (chip) DestroyReplacedChip(*chip, nullptr);
    return cell;
}

ICellObject* ICellObjectIssuanceBoardComponent::Put(const ICellObjectData& data, Cell& cell,
                                                    const std::shared_ptr<ReleasableLock>& lock,
                                                    bool useCustomFlyAnimation) {
    ICellObject* piece = game.Factory().Build(data);
    // Checked before any lock is added, so a failed build does not block the player's input.
    if (!piece) return nullptr;
    if (auto* inputLock = Owner()->GetComponent<IUserInputLockBoardComponent>())
        inputLock->AddLock(std::make_shared<TimeoutLock>(game, game.CurrentTime() + DeltaTime(spawnDurationMs)));
    if (auto* chip = dynamic_cast<IChipCellObject*>(piece)) chip->SetUseCustomFlyAnimation(useCustomFlyAnimation);
    // Locks come before Attach(), so the piece is never in the cell without them.
    LockUntilArrival(*piece, cell, lock);
    cell.Attach(*piece);
    return piece;
}

ICellObject* ICellObjectIssuanceBoardComponent::IssueImmediateFromPosition(const ICellObjectData& data,
                                                                           CellPosition position, Cell& target,
                                                                           std::shared_ptr<ReleasableLock> lock,
                                                                           bool useCustomFlyAnimation) {
    ICellObject* piece = Put(data, target, lock, useCustomFlyAnimation);
    // Raised after the piece is attached, so listeners find it in its target cell.
    if (piece) CellObjectSpawnedFromPosition.Raise(*piece, position, lock);
    return piece;
}

ICellObject* ICellObjectIssuanceBoardComponent::IssueImmediateFromPosition(const ICellObjectData& data,
                                                                           CellPosition position,
                                                                           std::shared_ptr<ReleasableLock> lock,
                                                                           bool useCustomFlyAnimation) {
    Cell* cell = MakeRoom();
    return cell ? IssueImmediateFromPosition(data, position, *cell, std::move(lock), useCustomFlyAnimation) : nullptr;
}

// Only stores the callback. Tick() calls it once the queue is empty, the board is stable and the
// delay is over, even if nothing was ever queued.
void ICellObjectIssuanceBoardComponent::ProcessOnGameStart(std::function<void()> onEnd) {
    onProcessEnd = std::move(onEnd);
    isGameStarted = true;
}

void ICellObjectIssuanceBoardComponent::Tick(DeltaTime) {
    // After the callback has run, Tick() idles until PutIssuance() adds another piece.
    if (!isGameStarted || (pool.empty() && !onProcessEnd)) return;
    if (!Owner()->GetComponent<IStabilityBoardComponent>()->IsStable() || game.CurrentTime() <= nextSpawnTime) return;
    if (pool.empty()) {
        // The member is cleared before the call, so the callback runs once and may itself set a
        // new one.
        std::exchange(onProcessEnd, nullptr)();
        return;
    }
    // A stable sort keeps pieces of equal priority in the order in which they were queued:
    // priorities 2, 1, 1 become 1, 1, 2 with both 1s in their old order.
    std::ranges::stable_sort(pool, {}, &CellObjectIssuanceData::Priority);
    // If there is no place, the piece stays in the queue and the next Tick() tries again, which
    // also holds back the end callback.
    if (Cell* cell = MakeRoom()) {
        // Taken out of the queue before Put() and the signal, because a listener may call
        // PutIssuance() and change `pool`.
        const auto next = std::move(pool.front());
        pool.erase(pool.begin());
        nextSpawnTime = game.CurrentTime() + DeltaTime(spawnDelayMs);
        if (const ICellObject* piece = Put(*next.CellObjectData, *cell, nullptr, false))
            CellObjectSpawnedObserver.Raise(*piece);
    }
}

void ICellObjectIssuanceBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(pool.size());
    digest.Add(nextSpawnTime.Milliseconds);
    digest.Add(isGameStarted);
}

void CellObjectIssuanceBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    s.AddAny(SpawnDuration);
    // Data of version 0 has no delay, so `DelaySpawn` keeps its default of 100.
    if (s.Version() >= 1) s.AddAny(DelaySpawn);
}

ICellObjectCustomIssuanceBoardComponent::ICellObjectCustomIssuanceBoardComponent(
    const Origin& origin, const CellObjectCustomIssuanceBoardComponentFeature& feature)
    : BoardComponent(origin), places(feature.LowPriority) {}

ICellObjectCustomIssuanceBoardComponent::Result
ICellObjectCustomIssuanceBoardComponent::TryIssueImmediateFromPosition(const ICellObjectData& data,
                                                                       std::shared_ptr<ReleasableLock> lock) {
    const auto* newChip = dynamic_cast<const ChipCellObjectData*>(&data);
    const auto [cell, chip] = places.Find(game, [&](const IChipCellObject& oldChip) {
        // The colour test applies only if the new piece is a chip; other pieces can replace a chip
        // of any colour that is not reserved.
        return !Base::Contains(reserved, &oldChip) && !(newChip && oldChip.Color() == ColorOf(data));
    });
    // Nothing is built or locked until a place is found, so a failed call leaves the board as it
    // was.
    ICellObject* piece = cell ? game.Factory().Build(data) : nullptr;
    if (!piece) return {};
    auto* inputLock = Owner()->GetComponent<IUserInputLockBoardComponent>();
    if (inputLock && lock) inputLock->AddLock(lock);
    LockUntilArrival(*piece, *cell, lock);
    cell->Attach(*piece);
    // The old chip is null if the chosen cell was empty.
    return {chip, piece};
}

} // namespace Puzzle::Match3
