/*
 * Rates the cells of the board by what a hit on them is worth, and picks targets from these
 * ratings. Tick() rebuilds `weights` after each delay until the board has come to rest, and runs a
 * few queued searches. Both kinds of search read `weights` and ask `reservations` whether a cell
 * can still take a hit. When a reservation changes, its cell is rated again at once, so that the
 * next search takes it into account. `weights` has to keep the order of AllCells(), since an index
 * into one is also used for the other.
 */
#include "match3/rules/objectives/TargetsManager.h"

#include "base/Find.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/HideContent.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Puzzle::Match3 {

namespace {

constexpr DeltaTime RecalculationDelay(300);
constexpr int BatchSize = 5;
constexpr std::int32_t AdditionalPriorityForBankTiles = 10;

/// Hit with which cells are rated.
const Damage Probe(0, DamageType::Explosion, 1);

/// Whether seekers may aim below the object to hit it.
bool IsHitFromBelow(const ICellObject& object) {
    const auto* parameter = object.TryGetParameter<SeekerTargetFeatureParameter>();
    return parameter && parameter->PositionSelectorType == PositionSelectorType::Gravity;
}

// Checks whole objects, so each cell that a large object covers counts. AddColumnBonus() gives no
// bonus to such cells.
bool HasObjectHitFromBelow(Cell& cell) {
    for (ICellObject* part : cell.Objects())
        if (IsHitFromBelow(part->Whole())) return true;
    return false;
}

// The comparison is strict, so a cover does not hide itself, nor objects of the same priority.
bool IsHiddenFromSeekers(const ICellObject& object) {
    const auto* cover = object.Owner()->FindObjectComponent<IHideContentCellObjectComponent>();
    return cover && cover->HideFromSeeker() && object.Priority() < cover->Owner()->Priority();
}

} // namespace

ITargetsManagerBoardComponent::ITargetsManagerBoardComponent(const Origin& origin)
    : BoardComponent(origin), random(game.RandomSeed()), tillRecalculation(RecalculationDelay) {}

ITargetsManagerBoardComponent* ITargetsManagerBoardComponent::Of(Game& game) {
    auto* targets = game.Board().GetComponent<ITargetsManagerBoardComponent>();
    return targets && targets->IsInited() ? targets : nullptr;
}

// `reservations` does not exist before this call, and the methods that use it do so without a
// check. Of() returns null until the component is initialised, which keeps its callers from coming
// too early.
void ITargetsManagerBoardComponent::OnInit() {
    BoardComponent::OnInit();
    reservations.emplace(game);
    levelObjectives = Owner()->GetComponent<ILevelObjectivesBoardComponent>();
    stability = Owner()->GetComponent<IStabilityBoardComponent>();
    connections += stability->BoardStabilityChanged.Subscribe([this](bool) { Wake(); });
}

void ITargetsManagerBoardComponent::Tick(DeltaTime dt) {
    tillRecalculation -= dt;
    if (tillRecalculation <= DeltaTime::Zero) {
        const bool isStable = stability->IsStable();
        // The board gets one more update after it has become stable, because `wasStable` is still
        // false then; at the next one the component rests. `tillRecalculation` stays at or below
        // zero meanwhile, so the first tick after Wake() looks at the board at once.
        if (isStable && wasStable) return Rest();
        wasStable = isStable;
        Recalculate();
        tillRecalculation = RecalculationDelay;
    }
    RunSchedule();
}

void ITargetsManagerBoardComponent::RunSchedule() {
    for (int i = 0; i < BatchSize && !schedule.empty(); ++i) {
        // Leaves the queue before it runs, because an action may call Schedule() and so change the
        // deque. Empty actions count towards the batch too.
        const auto action = std::move(schedule.front());
        schedule.pop_front();
        if (action) action();
    }
}

// --- ratings of the cells

void ITargetsManagerBoardComponent::Recalculate() {
    const auto cells = Owner()->AllCells();
    weights.assign(cells.size(), {});
    columnBonus.assign(cells.size(), 0);
    for (std::size_t i = 0; i < cells.size(); ++i) {
        // Locked cells need their position as well, since the searches go through all entries.
        // Their own weight stays 0, but an object above may still add a bonus.
        weights[i].Position = cells[i].Position();
        if (cells[i].IsLocked()) continue;
        for (ICellObject* part : cells[i].Objects())
            if (ICellObject& object = part->Whole(); IsHitFromBelow(object)) AddColumnBonus(i, PriorityOf(object));
        weights[i].Value = WeightOf(cells[i]);
    }
    // Needs a second pass: an object gives its bonus to cells with lower indexes, and the first
    // pass has already left those behind.
    for (std::size_t i = 0; i < cells.size(); ++i) weights[i].Value += columnBonus[i];
}

// Walks down the column, where the index falls by one per row: an object with Y = 3 at index 13
// reaches 12, 11 and 10. A cell that can't be hit gets nothing, but doesn't end the walk. The
// bonus is assigned, not summed. As Recalculate() goes up each column, the highest object
// overwrites the bonus of those below it.
void ITargetsManagerBoardComponent::AddColumnBonus(std::size_t index, std::int32_t priority) {
    const auto cells = Owner()->AllCells();
    for (int cellsBelow = cells[index].Position().Y; cellsBelow > 0; --cellsBelow) {
        Cell& cell = cells[--index];
        if (!HasObjectHitFromBelow(cell) && CanHit(&cell, Probe)) columnBonus[index] = priority;
    }
}

// Adds up the priorities of the objects that the probe would damage: 12 and -3 make 9. A cell
// without a health component is worth 0.
std::int32_t ITargetsManagerBoardComponent::WeightOf(Cell& cell) const {
    std::int32_t weight = 0;
    if (auto* health = cell.GetComponent<IHealthCellComponent>())
        health->ForecastDamage(Probe, [&](const auto& hit) {
            if (hit.Result.DamageApplied) weight += PriorityOf(*hit.CellObject);
            return false;
        });
    return weight;
}

std::int32_t ITargetsManagerBoardComponent::PriorityOf(const ICellObject& object) const {
    const auto* parameter = object.TryGetParameter<RichSeekerTargetFeatureParameter>();
    const auto* target = object.GetComponent<IRichSeekerTargetCellObjectComponent>();
    if (!parameter || parameter->Data.empty() || !target || IsHiddenFromSeekers(object)) return 0;
    const int lastLayer = static_cast<int>(parameter->Data.size()) - 1;
    // The reservations decide which layer counts. With 3 entries in `Data`, a result of 5 becomes
    // 2, and -1 becomes 0. The check for empty data above must come first, or the upper limit of
    // the clamp would be -1.
    const int layerIndex = std::clamp(reservations->CalculateReservedLayer(*target, lastLayer), 0, lastLayer);
    const RichSeekerLayerData& layer = parameter->Data[static_cast<std::size_t>(layerIndex)];
    // Leaves out the target's own priority, the goals, the overriders and the booster rule below.
    if (UseSpecialTargetPriority) return layer.PrioritySpecial;

    const bool isInTargets = levelObjectives->IsObjective(object, false) ||
                             std::ranges::any_of(overriders, [&](auto* o) { return o->IsInTargets(object); });
    const std::int32_t priority = target->Priority + (isInTargets ? layer.PriorityInTargets : layer.PriorityOutTargets);
    // A negative priority is returned unchanged. Otherwise a booster in the same cell can cost one
    // point: a target priority of 2 and a layer priority of 10 make 12, or 11 with a booster.
    if (priority < 0 || !layer.LowerPriorityByBonus) return priority;
    const bool hasBonus = object.Owner()->GetComponent<IParametersComponent>()->Exist<LayerFeatureParameter>(
        [](auto& layers) { return layers.HasLayer(LayerType::Booster); });
    return hasBonus ? priority - 1 : priority;
}

// Call it after the reservation has changed, because WeightOf() reads the reservations through
// PriorityOf(). Does nothing for a position without a cell, or before the first Recalculate().
void ITargetsManagerBoardComponent::ForceUpdateCell(CellPosition position) {
    Cell* cell = Owner()->GetCell(position);
    if (cell && !weights.empty())
        weights[static_cast<std::size_t>(cell - Owner()->AllCells().data())].Value = WeightOf(*cell);
}

// PriorityOf() calls the overriders through plain pointers, so each must be removed before it is
// destroyed. One call removes one entry, and an unknown overrider is ignored.
void ITargetsManagerBoardComponent::UnregisterOverrider(const ICellObjectPriorityOverrider& overrider) {
    const auto found = std::ranges::find(overriders, &overrider);
    if (found != overriders.end()) overriders.erase(found);
}

// --- reservations

void ITargetsManagerBoardComponent::ReserveCell(CellPosition position) {
    reservations->ReserveCell(position);
    ForceUpdateCell(position);
}

void ITargetsManagerBoardComponent::ReserveCell(CellPosition position, std::function<void()> onLost) {
    reservations->ReserveCell(position, std::move(onLost));
    ForceUpdateCell(position);
}

void ITargetsManagerBoardComponent::ReleaseCell(CellPosition position) {
    reservations->ReleaseCell(position);
    ForceUpdateCell(position);
}

void ITargetsManagerBoardComponent::DamageCell(CellPosition position) {
    reservations->DamageCell(position);
    ForceUpdateCell(position);
}

bool ITargetsManagerBoardComponent::IsReserved(CellPosition position) const {
    return reservations->IsSimpleReserved(position);
}

// A null cell counts as a dead target.
bool ITargetsManagerBoardComponent::IsDieTarget(const Cell* cell) const {
    return !cell || reservations->IsDead(cell->Position());
}

// --- choice of targets

auto ITargetsManagerBoardComponent::GetPrioritizedTargetsList(int count, std::span<const CellPosition> ignoreList,
                                                              bool isRandom) -> Positions {
    std::vector<Weight> candidates;
    for (const Weight& weight : weights)
        if (!Base::Contains(ignoreList, weight.Position) && reservations->IsCanReserve(weight.Position))
            candidates.push_back(weight);
    // The stable sort keeps equally good cells in board order, so the result is the same in each
    // run with the same ratings.
    std::ranges::stable_sort(candidates, std::greater(), &Weight::Value);

    std::span<const Weight> chosen = candidates;
    if (isRandom) {
        const auto firstWorse =
            std::ranges::find_if(candidates, [&](const Weight& weight) { return weight.Value != candidates[0].Value; });
        const int ties = static_cast<int>(firstWorse - candidates.begin());
        // With 4 ties and a count of 1, `first` is 0, 1 or 2. The range ends with the ties, so no
        // worse cell gets in. If the count covers all ties, no random number is drawn.
        if (count < ties) { // GetRandom() excludes its upper limit, so the last one is never the first choice
            const int first = random.GetRandom(0, ties - 1);
            chosen = chosen.subspan(static_cast<std::size_t>(first), static_cast<std::size_t>(ties - first));
        }
    }
    Positions positions;
    // A negative count must become 0 before the cast, which would turn it into a huge size.
    for (const Weight& weight : chosen.first(std::min(chosen.size(), static_cast<std::size_t>(std::max(count, 0)))))
        positions.push_back(weight.Position);
    return positions;
}

CellPosition ITargetsManagerBoardComponent::GetTarget(std::span<const CellPosition> ignoreList, bool isRandom) {
    if (UseCustomPriorityList && !CustomPriorityList.empty()) {
        const CellPosition first = CustomPriorityList.front();
        CustomPriorityList.erase(CustomPriorityList.begin());
        return first;
    }
    const Positions best = GetPrioritizedTargetsList(1, ignoreList, isRandom);
    return best.empty() ? CellPosition() : best[0];
}

// The function owns its copy of `area`, so it may outlive the caller's. It has to return pointers
// to the board's own cells, from which GetPrioritizedTargets() computes indexes.
auto ITargetsManagerBoardComponent::RangeOf(CellNeighbours area) -> CellRange {
    return [area = std::move(area)](const Cell& center) {
        std::vector<const Cell*> cells;
        for (const Cell& cell : area.Enumerate(center, true)) cells.push_back(&cell);
        return cells;
    };
}

auto ITargetsManagerBoardComponent::GetPrioritizedTargets(const CellRange& cellRange,
                                                          std::span<const CellPosition> ignoreList) const -> Positions {
    auto& self = const_cast<ITargetsManagerBoardComponent&>(*this); // CanHit() changes nothing
    const auto cells = self.Owner()->AllCells();
    std::vector<bool> canBeDamaged;
    std::vector<std::int32_t> gains; // what a hit on each cell is worth
    for (const Weight& weight : weights) {
        // The size before the push is the index of the current cell.
        canBeDamaged.push_back(CanHit(&cells[canBeDamaged.size()], Probe));
        gains.push_back(canBeDamaged.back() && self.reservations->IsCanReserve(weight.Position) ? weight.Value : 0);
    }

    // Starts at the lowest value, so that cells with a sum of 0 or less can still be candidates.
    std::int32_t best = std::numeric_limits<std::int32_t>::min();
    Positions candidates;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        // `ignoreList` rules out start cells only; an ignored cell still adds its gain when the
        // range covers it. Likewise, a cell that can't be reserved adds 0, but may be a start
        // cell.
        if (!canBeDamaged[i] || Base::Contains(ignoreList, weights[i].Position)) continue;
        std::int32_t sum = 0;
        for (const Cell* covered : cellRange(cells[i])) sum += gains[static_cast<std::size_t>(covered - cells.data())];
        const auto* type = cells[i].GetComponent<ICellTypeCellComponent>();
        // Depends on the start cell alone, however many such cells the range covers.
        if (type && type->Type() == CellType::Bank) sum += AdditionalPriorityForBankTiles;
        if (sum > best) {
            best = sum;
            candidates.clear();
        }
        if (sum == best) candidates.push_back(weights[i].Position);
    }
    return candidates;
}

CellPosition ITargetsManagerBoardComponent::GetPrioritizedTarget(const CellRange& cellRange,
                                                                 std::span<const CellPosition> ignoreList) {
    const Positions candidates = GetPrioritizedTargets(cellRange, ignoreList);
    if (candidates.size() < 2) return candidates.empty() ? CellPosition::Invalid : candidates[0];
    // The upper limit is excluded, so 3 candidates give an index from 0 to 2.
    return candidates[static_cast<std::size_t>(random.GetRandom(0, static_cast<int>(candidates.size())))];
}

void ITargetsManagerBoardComponent::AddState(StateDigest& digest) const {
    for (const Weight& weight : weights) digest.Add(weight.Value);
    digest.Add(tillRecalculation.Milliseconds());
    digest.Add(schedule.size());
    // Draws from a copy, because a digest must not advance the generator that chooses the targets.
    digest.Add(EntropySource(random).GetRandom());
}

} // namespace Puzzle::Match3
