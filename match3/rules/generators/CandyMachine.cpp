/*
 * Turns hits on a machine into candies that fly to random cells, and in the editor keeps the candy
 * goal in step with what the level will yield. A hit leads to Activate, which asks the board's
 * configuration component for a batch of reserved targets. Each target is a shared report that
 * ties together a cell, an optional chip to replace, a prebuilt candy and a lock. The machine's
 * OnTick sends out one flying object per report, and that object places the candy and drops the
 * reservation on landing. A machine that gets no batch retries on later ticks.
 */
#include "match3/rules/generators/CandyMachine.h"

#include "match3/rules/elements/GameCache.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/elements/SpawnCountSetting.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <limits>

namespace Puzzle::Match3 {

namespace {

constexpr DeltaTime TimeBetweenThrows(300);

using CandyGoal = CollectNCellObjectsObjectiveData;

// Returns null when the board has no objectives component, so callers have to test the result.
std::shared_ptr<CandyGoal> FindCandyGoal(const Board& board) {
    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    return objectives ? objectives->GetLevelWinObjectiveByTypeId<CandyGoal>(CandyCellObjectData::Name) : nullptr;
}

// The object must already sit in a cell, because the board is reached through its owner. A goal
// with a zero count is treated like a missing one.
bool IsCandyGoalSet(const ICellObject& object) {
    const auto goal = FindCandyGoal(object.Owner()->Owner());
    return goal && goal->NumberToCollect > 0;
}

// The board must have the game cache component: the pointer is used without a check.
template <class T>
CellObjectCache& CacheOf(Board& board) {
    return board.GetComponent<IGameCacheBoardComponent>()->GetCellObjectCache<T>(std::string(T::DataType::Name));
}

/// Removes a random element from the list and returns it. The last one is never chosen while there are others.
template <class T>
T TakeRandom(Game& game, std::vector<T>& candidates) {
    // The list must not be empty. With 3 candidates the remainder is taken modulo 2, so the index
    // is 0 or 1; a single candidate gives index 0 without asking the random generator.
    const std::size_t index =
        candidates.size() < 2 ? 0 : static_cast<std::size_t>(game.GetRandom()) % (candidates.size() - 1);
    const T chosen = candidates[index];
    candidates.erase(candidates.begin() + static_cast<std::ptrdiff_t>(index));
    return chosen;
}

} // namespace

// Candies

ICandyCellObject::ICandyCellObject(const Origin& origin, const CandyCellObjectFeature& feature) : EntityOf(origin) {
    SetUp(Data(), feature.DeathDuration);
}

void CandyCellObjectFeature::CheckObjectState(const ICandyCellObject& object, ProblemList& reporter) const {
    if (!IsCandyGoalSet(object)) reporter.Error("Конфета должна быть добавлена в цель!");
}

std::vector<std::shared_ptr<ICellObjectData>> CandiesOfAllColors() {
    // The default Color() gets its own entry besides the numbered colors, so the list holds
    // Color::Count + 1 candies.
    std::vector<std::shared_ptr<ICellObjectData>> candies{std::make_shared<CandyCellObjectData>(Color())};
    for (int color = 0; color < Color::Count; ++color)
        candies.push_back(std::make_shared<CandyCellObjectData>(Color(color)));
    return candies;
}

// Targets of candies

void ICandyMachineConfigurationBoardComponent::OnInit() {
    BoardComponent::OnInit();
    // Only chances with a colored pattern are kept, which lets GetRandomColor read the pattern
    // without checking it again.
    for (auto& chance : Owner()->GetComponent<IGlobalEmitConfigureBoardComponent>()->DefaultPreset().Chances)
        if (chance && chance->ObjectPattern && !ColorOf(*chance->ObjectPattern).IsColorless()) colors.push_back(chance);
    if (!game.IsEditorMode()) return;
    // The goal depends on how many candies and machines are on the board, so both caches are
    // watched for additions and removals. This happens in the editor only; in play the goal isn't
    // recalculated here.
    for (CellObjectCache* cache : {&CacheOf<ICandyCellObject>(*Owner()), &CacheOf<ICandyMachineCellObject>(*Owner())})
        for (auto* change : {&cache->Added, &cache->Removed})
            connections += change->Subscribe([this](ICellObject&) { UpdateLevelObjectives(); });
    UpdateLevelObjectives();
}

// Empty cells have no chip to copy a color from, so the color is drawn with the weights of the
// level's emit chances. Red is the fallback when no colored chance exists.
Color ICandyMachineConfigurationBoardComponent::GetRandomColor() {
    const auto chance = colors.empty() ? nullptr : RandomWithWeight(colors, game.GetRandom());
    return chance ? ColorOf(*chance->ObjectPattern) : ColorEnum::Red;
}

bool ICandyMachineConfigurationBoardComponent::IsReserved(const Cell& cell) const {
    return std::ranges::any_of(reserved, [&](auto& report) { return report->Cell == &cell; });
}

// Reserves nothing if the candy doesn't fit into an empty cell; the caller notices this because
// the list of reservations doesn't grow. The fit isn't tested for a chip's cell, since the chip is
// still there and goes away only on landing.
void ICandyMachineConfigurationBoardComponent::Reserve(Cell& cell, IChipCellObject* chip, Color color) {
    auto* candy = dynamic_cast<ICandyCellObject*>(game.Factory().Build(CandyCellObjectData(color)));
    if (!chip && !cell.CanAttach(*candy)) return candy->Release();
    // One lock serves both the gravity flow of the cell and the color of the chip, so a single
    // Release ends both holds.
    auto lock = std::make_shared<ReleasableLock>();
    cell.GetComponent<IGravityFlowCellComponent>()->Lock(lock);
    if (chip) chip->ColorComponent().LockStack.AddLock(lock);
    reserved.push_back(std::make_shared<CandySpawnReport>(&cell, chip, candy, std::move(lock)));
}

// Gives either a full batch or an empty one, never a part. Chips are used up before empty cells:
// for a count of 3 with 2 free chips and 4 empty cells, both chips and one empty cell are taken.
CandySpawnReports ICandyMachineConfigurationBoardComponent::GetCandy() {
    std::vector<IChipCellObject*> chips;
    std::vector<Cell*> emptyCells;
    for (Cell& cell : Owner()->AllCells()) {
        if (!cell.IsActive() || cell.IsLocked() || IsReserved(cell)) continue;
        ICellObject* top = cell.FindTopObject();
        auto* chip = dynamic_cast<IChipCellObject*>(top);
        // A moving or dying chip makes its cell unusable altogether: the cell isn't empty either,
        // so it goes into neither list.
        if (chip && !chip->IsDead() && !chip->GetComponent<IMoveCellObjectComponent>()->IsMoving())
            chips.push_back(chip);
        else if (!top)
            emptyCells.push_back(&cell);
    }
    const auto count = static_cast<std::size_t>(std::max(SpawnCount(), 0));
    // Gives up before anything is built or locked when there are too few candidates.
    if (chips.size() + emptyCells.size() < count) return {};

    const std::size_t oldCount = reserved.size();
    while (!chips.empty() && reserved.size() < oldCount + count) {
        IChipCellObject* chip = TakeRandom(game, chips);
        Reserve(*chip->Owner(), chip, chip->Color());
    }
    // A cell that refuses the candy is already off the list, so the loop goes on to the next one
    // and ends at the latest when the list is empty.
    while (!emptyCells.empty() && reserved.size() < oldCount + count) {
        Cell* cell = TakeRandom(game, emptyCells);
        Reserve(*cell, nullptr, GetRandomColor());
    }
    CandySpawnReports batch(reserved.begin() + static_cast<std::ptrdiff_t>(oldCount), reserved.end());
    // The first check counted candidates, but some empty cells may have refused the candy.
    // Everything reserved in this call is then undone, while earlier reservations stay.
    if (batch.size() == count) return batch;
    for (auto& report : batch) {
        report->Candy->Release();
        report->Lock->Release();
        // The batch holds its own shared pointers, so the report outlives its removal from the
        // list.
        RemoveReserve(*report);
    }
    return {};
}

void ICandyMachineConfigurationBoardComponent::RemoveReserve(const CandySpawnReport& report) {
    // Compares addresses, not contents, so the caller must pass the very report that was reserved.
    std::erase_if(reserved, [&](auto& reservedReport) { return reservedReport.get() == &report; });
}

void ICandyMachineConfigurationBoardComponent::ChangeData(
    std::shared_ptr<CandyMachineConfigurationBoardComponentData> data) {
    UpdateData(std::move(data));
    // The spawn count is a factor in CountCandies, so changing it alters the goal.
    if (game.IsEditorMode()) UpdateLevelObjectives();
}

// Candies on the board plus those that the machines will still throw: with 3 candies, 2 machines
// and a spawn count of 4, the result is 3 + 8 * DamageToDie.
int ICandyMachineConfigurationBoardComponent::CountCandies() const {
    Board& board = game.Board();
    return CacheOf<ICandyCellObject>(board).Count() +
           CacheOf<ICandyMachineCellObject>(board).Count() * SpawnCount() * ICandyMachineCellObject::DamageToDie;
}

/// Sets the goal of the level to exactly the number of candies that it will contain.
void ICandyMachineConfigurationBoardComponent::UpdateLevelObjectives() {
    auto* objectives = Owner()->GetComponent<ILevelObjectivesBoardComponent>();
    const int count = CountCandies();
    const auto goal = FindCandyGoal(*Owner());
    // A missing goal counts as 0, so a level without candies and machines doesn't get an empty
    // goal, and a goal that already matches isn't replaced.
    if (objectives && count != (goal ? goal->NumberToCollect : 0))
        objectives->ChangeGoal(std::make_shared<CellObjectGroupData>(CandiesOfAllColors()), count);
}

std::vector<FeatureControl> CandyMachineConfigurationBoardComponentFeature::GetEditorControls(Game&) const {
    const std::string hint = "Настройка автомата конфет";
    return {
        {{Id(), 0},
         hint,
         MasterTool(CandyMachineCellObjectData().EntityTypeId(), std::make_shared<CandyMachineCellObjectData>(), hint),
         std::make_shared<
             SpawnCountSetting<ICandyMachineConfigurationBoardComponent, CandyMachineConfigurationBoardComponentData>>(
             "CandyMachine", "Настройка автомата", "Кол-во конфет",
             std::make_shared<AbstractData::IntType>(1, 50, 2))}};
}

void CandyMachineConfigurationBoardComponentFeature::CheckComponentState(
    const ICandyMachineConfigurationBoardComponent& component, ProblemList& reporter) const {
    const auto goal = FindCandyGoal(*component.Owner());
    // A missing goal isn't reported here; the checks of the candy and of the machine do that.
    if (goal && goal->NumberToCollect != component.CountCandies()) reporter.Error("Incorrect candy goal count!");
}

// Machine

ICandyMachineCellObject::ICandyMachineCellObject(const Origin& origin, const CandyMachineCellObjectFeature& feature)
    : Element(origin), feature(feature) {
    constexpr DamageType damageTypes = DamageType::Explosion | DamageType::MatchSibling;
    auto* health =
        Add<IHealthCellObjectComponent>(1, UnLockableDamageApplicator(damageTypes, damageTypes, /*godMode*/ true));
    seekerTarget = Add<ISeekerTargetCellObjectComponent>();
    Add<IMassCellObjectComponent>();
    Cover(TwoByTwo);
    PinCell();
    RefuseUpperLayers();
    CloseCellsAfterDeath(feature.ReleaseTime);
    // A hammer is useless in the same two states in which a hit has no effect: while waiting for
    // room and after the last counted hit.
    RefuseUselessHammer([this](CellOffset) { return isWaitingForRoom || damageCount == DamageToDie; });
    connections += health->DamageApplied.Subscribe([this](auto&&...) {
        // Hits that arrive during the wait are dropped, because OnTick is already retrying the
        // earlier one.
        if (!isWaitingForRoom) this->game.InternalInvoke([this] { Activate(); });
    });
}

void ICandyMachineCellObject::OnInit() {
    Element::OnInit();
    if (!game.IsEditorMode()) SetWaitingForRoom(false);
    if (auto* stability = game.Board().GetComponent<IStabilityBoardComponent>())
        stabilityLock = stability->CreateLock(this);
}

void ICandyMachineCellObject::SetWaitingForRoom(bool isWaiting) {
    isWaitingForRoom = isWaiting;
    if (isWaiting) {
        // The lowest priority makes the machine the least attractive target for seekers while hits
        // on it are ignored.
        seekerTarget->Priority = std::numeric_limits<std::int32_t>::min();
    } else {
        const auto* priorities = TryGetParameter<SeekerTargetFeatureParameter>();
        seekerTarget->Priority = priorities ? priorities->PriorityOutTargets : 0;
    }
}

// Runs for a new hit and again on each tick of the wait. The hit is counted only after a batch has
// been reserved, so a full board costs the machine nothing.
void ICandyMachineCellObject::Activate() {
    if (IsDead() || IsReleased() || damageCount == DamageToDie) return;
    Wake();
    // A new batch queues up behind unfinished throws. A batch of 3 at time 1000 is due at 1000,
    // 1300 and 1600; a second hit at 1200 continues at 1900.
    if (pendingThrows.empty()) nextThrowTime = game.CurrentTime();
    auto* configuration = game.Board().GetComponent<ICandyMachineConfigurationBoardComponent>();
    const auto batch = configuration ? configuration->GetCandy() : CandySpawnReports();
    SetWaitingForRoom(batch.empty());
    if (isWaitingForRoom) return;
    for (auto& target : batch) {
        pendingThrows.push_back({nextThrowTime, target});
        nextThrowTime = nextThrowTime + TimeBetweenThrows;
    }
    ++damageCount;
    Damaged.Raise();
}

void ICandyMachineCellObject::OnTick(DeltaTime) {
    if (!Owner()) return;
    if (isWaitingForRoom) Activate();
    // Due times rise along the queue, so looking at the front is enough. The comparison is strict:
    // a throw due right now waits until the time has moved on.
    while (!pendingThrows.empty() && pendingThrows.front().Due < game.CurrentTime()) {
        auto* candy = dynamic_cast<ICandyInstanceCellObject*>(game.Factory().Build(CandyInstanceCellObjectData()));
        candy->InitData(Owner()->Position(), pendingThrows.front().Target, feature.OffsetCandySpawn.Value());
        pendingThrows.pop_front();
        Owner()->Attach(*candy);
    }
    // The board counts as unstable as long as throws are queued. Waiting for room alone doesn't
    // hold the lock.
    if (stabilityLock) {
        if (pendingThrows.empty())
            stabilityLock->Unlock();
        else
            stabilityLock->Lock();
    }
    if (!pendingThrows.empty() || isWaitingForRoom) return;
    Rest();
    // Death comes only after the last batch has left, since the machine itself throws the candies.
    if (damageCount == DamageToDie) Die();
}

void ICandyMachineCellObject::OnRelease() {
    // The member is cleared before the release, so a later OnTick finds null and leaves the lock
    // alone.
    if (stabilityLock) std::exchange(stabilityLock, nullptr)->Release();
    Element::OnRelease();
}

void ICandyMachineCellObject::AddState(StateDigest& digest) const {
    digest.Add(damageCount);
    digest.Add(isWaitingForRoom);
    digest.Add(pendingThrows.size());
    digest.Add(nextThrowTime.Milliseconds);
}

void CandyMachineCellObjectFeature::CheckObjectState(const ICandyMachineCellObject& object,
                                                     ProblemList& reporter) const {
    if (!IsCandyGoalSet(object)) reporter.Error("Фабрика конфет требует наличие в целях конфет!");
}

// Flying candies

ICandyInstanceCellObject::ICandyInstanceCellObject(const Origin& origin, const CandyInstanceCellObjectFeature& feature)
    : CellObject(origin), flightTime((feature.FlyLinear.Value() * 1000).ToInt()), timeLeft(flightTime) {}

void ICandyInstanceCellObject::InitData(CellPosition source, std::shared_ptr<const CandySpawnReport> newReport,
                                        FixedVector2 offset) {
    report = std::move(newReport);
    const CellPosition target = report->Cell->Position();
    const FixedVector2 from{source.X + offset.X, source.Y + offset.Y}, to{target.X, target.Y};
    // The control point lies halfway across and at least 4 above the start. From (2, 3) to (6, 6)
    // it is (4, 9); for a target at the same height or lower it is 4 above the start.
    const FixedVector2 controlPoint{from.X + (to.X - from.X) / 2, from.Y + std::max<Fixed>((to.Y - from.Y) * 2, 4)};
    path = BezierPath(from, controlPoint, to);
}

void ICandyInstanceCellObject::OnTick(DeltaTime dt) {
    timeLeft -= dt;
    // Lands on the first tick that brings the time below zero; exactly zero still counts as
    // flying.
    if (timeLeft >= DeltaTime::Zero) return;
    Land();
    Release();
}

// The order matters: the old chip goes and the lock opens before the candy is attached, so that
// the cell has room for it. The reservation is dropped last, which keeps the cell from being
// offered to a machine in the meantime.
void ICandyInstanceCellObject::Land() {
    if (!report) return;
    if (report->ChipToReplace) report->ChipToReplace->Release();
    report->Lock->Release();
    report->Cell->Attach(*report->Candy);
    game.Board().GetComponent<ICandyMachineConfigurationBoardComponent>()->RemoveReserve(*report);
}

void ICandyInstanceCellObject::AddState(StateDigest& digest) const { digest.Add(timeLeft.Milliseconds()); }

} // namespace Puzzle::Match3
