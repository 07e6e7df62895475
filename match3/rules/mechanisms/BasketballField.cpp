/*
 * Implements the elements that cover an area and keep it locked until their order is filled, in
 * two kinds: basketball fields and treasure maps. The shared class locks its cells when it enters
 * the board, waits for the order, and dies after a delay, which opens the cells again. The larger
 * part is for the editor. The tool for treasure maps keeps the spawn limit for bottles in step
 * with the cells that the maps cover, and the checks at the end of each kind report levels whose
 * orders don't fit what can appear.
 */
#include "match3/rules/mechanisms/BasketballField.h"

#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/editor/EditorValues.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

const ValueRef<DeltaTime> ClosedAfterDeath = DeltaTime(550);

} // namespace

IBasketballFieldCellObject::IBasketballFieldCellObject(const Origin& origin, const ValueRef<DeltaTime>& releaseTime)
    : IOrderingElement(origin, 20), releaseTime(releaseTime) {
    Add<IHideContentCellObjectComponent>(true);
    // A single point of health, with an applicator for Custom damage.
    Add<IHealthCellObjectComponent>(
        1, DefaultDamageApplicator(DamageType::Custom, {.Fragile = false, .StopFragileDamage = false}));
    Add<IShakableCellObjectComponent>();
    PinCell();
    LockCellsAfterDeath(ClosedAfterDeath);
}

CellOffset IBasketballFieldCellObject::Size() const {
    // Relies on the last offset being the upper right corner. For a field of 3 by 2 cells it is
    // {2, 1}, which gives {3, 2}. An element without slaves has a size of 1 by 1.
    const CellOffset lastOffset = SlavesOffsets().empty() ? CellOffset() : SlavesOffsets().back();
    return {lastOffset.X + 1, lastOffset.Y + 1};
}

bool IBasketballFieldCellObject::CanBeAttachedTo(const Cell& cell) const {
    // WholeObjectIn() leads from a covered cell to the element that covers it, so a second field
    // is refused on any part of the first, not just on its own cell.
    return !dynamic_cast<const IBasketballFieldCellObject*>(WholeObjectIn(cell)) && AcceptsAllObjectsOf(cell) &&
           IOrderingElement::CanBeAttachedTo(cell);
}

std::vector<Cell*> IBasketballFieldCellObject::Cells() {
    // The element must be in a cell when this is called, as its own cell goes in unchecked. Parts
    // that are in no cell are left out.
    std::vector<Cell*> cells{Owner()};
    for (ICellObject* part : Slaves())
        if (part->Owner()) cells.push_back(part->Owner());
    return cells;
}

void IBasketballFieldCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    IOrderingElement::OnChangeOwner(oldOwner, newOwner);
    // In the editor the cells stay unlocked, and without an owner there are no cells to lock.
    if (!newOwner || game.IsEditorMode()) return;
    auto* boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>();
    for (Cell* cell : Cells()) {
        // The cells and the boosters share one lock object, so a single Release() is enough to
        // open the whole area.
        cell->TryLock(cellLock);
        if (boosters) boosters->AddLockCellPosition(cell->Position(), cellLock);
    }
}

void IBasketballFieldCellObject::OnTick(DeltaTime dt) {
    // Comes before the base tick, and covers orders that no collected piece would ever complete.
    if (CurrentCount() <= 0) FinishOrder(); // the order may be for 0 pieces
    IOrderingElement::OnTick(dt);
}

void IBasketballFieldCellObject::OnFilled() {
    // The targets are given up at once, while the element itself stays for the release time.
    ReleaseTargets();
    After(releaseTime.Value(), "die", [this] { Die(); });
}

void IBasketballFieldCellObject::OnDie() {
    cellLock->Release();
    IElement::OnDie();
}

void IBasketballFieldCellObject::OnRelease() {
    // Covers an element that is removed without dying, which would otherwise leave its cells
    // locked.
    cellLock->Release();
    IOrderingElement::OnRelease();
}

// Basketball fields

void BasketballFieldCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // The base part comes first in the stored format, so the order of these calls must stay.
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> BasketballFieldCellObjectFeature::GetEditorActions(Game& game) const {
    // The goal is copied into the function, which outlives this call inside the tool.
    const auto make = [goal = DefaultChipForGoal](int width, int height) {
        // Fields can be 2 to 9 cells wide and 2 to 12 high. For other sizes the null result tells
        // the tool that there is nothing to place.
        const bool isPossible = width >= 2 && width <= 9 && height >= 2 && height <= 12;
        return isPossible ? std::make_shared<BasketballFieldCellObjectData>(width, height, Order{.Goal = goal})
                          : nullptr;
    };
    return {std::make_shared<WithOrderForm<AreaTool>>(game, EntityType(), "Занавес", make)};
}

void BasketballFieldCellObjectFeature::CheckObjectState(const BasketballField<BasketballFieldCellObjectData>& field,
                                                        ProblemList& reporter) const {
    const auto* emission = field.Owner()->Owner().GetComponent<IGlobalEmitConfigureBoardComponent>();
    const auto& goal = field.Order().Goal;
    // The same error covers an order without a goal, a board without spawn settings, and a goal
    // for which these settings give no limit.
    if (!goal || !emission || !emission->GetBoardObjectSpawnLimit(*goal))
        reporter.Error("Заказ баскетбольного поля должен иметь фишку, которая может появиться на уровне!");
}

// Treasure maps

namespace {

using ITreasureMap = BasketballField<TreasureMapCellObjectData>;
using Emission = GlobalEmitConfigureBoardComponentData;

// Adds up the orders of the maps on the board. A map counts once however many cells it covers,
// because its other cells hold slaves and not the map itself.
int CountWantedPieces(const Board& board) {
    int count = 0;
    for (const Cell& cell : board.AllCells())
        if (const auto* map = cell.GetFirstObject<ITreasureMap>()) count += map->Order().Count;
    return count;
}

/// Editor tool: places maps of one size, and adjusts the limit for bottles to the number that the maps need.
class TreasureMapTool : public GeneralMasterCellObjectFeatureControl<TreasureMapCellObjectData> {
public:
    // The caption is the size, such as 3x4. The function for new objects returns the same record
    // each time.
    TreasureMapTool(Game& game, const EntityTypeId& kind, std::shared_ptr<TreasureMapCellObjectData> map)
        : GeneralMasterCellObjectFeatureControl(
              kind, SlaveCellObjectData().EntityTypeId(), map,
              std::to_string(map->SizeX) + "x" + std::to_string(map->SizeY), [map](auto&) { return map; },
              [](auto&) { return nullptr; }),
          game(game), bottles(map->Order.Goal) {}

    bool Increment(Cell& cell) override {
        return AdjustLimit([&] { return GeneralMasterCellObjectFeatureControl::Increment(cell); });
    }
    bool Decrement(Cell& cell) override {
        return AdjustLimit([&] { return GeneralMasterCellObjectFeatureControl::Decrement(cell); });
    }

    std::shared_ptr<AbstractData::IValue> GetConfiguration(CellPosition position) override;
    bool SetConfiguration(Cell& cell, const std::shared_ptr<AbstractData::IValue>& value) override;

private:
    bool AdjustLimit(const std::function<bool()>& change) const;

    Game& game;
    const std::shared_ptr<CellObjectGroupData> bottles;
};

// Runs the change and compares the wanted pieces before and after it, so it needs no knowledge of
// what the change did. Placing a map of 2 by 4 cells gives 8, and removing it gives -8. A limit of
// 10 thus becomes 18 and then 10 again. Returns the result of the change itself.
bool TreasureMapTool::AdjustLimit(const std::function<bool()>& change) const {
    const int oldCount = CountWantedPieces(game.Board());
    const bool isDone = change();
    int added = CountWantedPieces(game.Board()) - oldCount;
    auto* emission = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    // Without a difference, for example after a refused placement, the settings stay as they are.
    if (!added || !emission) return isDone;

    // The settings are changed on a copy, which replaces the old record at the end. The loop below
    // still reads the old limits, so only the copy may be cleared.
    auto data = std::make_shared<Emission>(emission->Data());
    data->Limits.clear();
    const auto addLimit = [&](int count) {
        constexpr int MaxOnBoard = 100;
        // A limit that falls to 0 or below is left out. If the only map of 8 cells is removed and
        // the limit was 8, no limit for bottles remains.
        if (count > 0) data->Limits.push_back(std::make_shared<NObjectsEmitLimit>(bottles, count, MaxOnBoard));
    };
    for (auto& limit : emission->Data().Limits) {
        const auto currentLimit = limit->TryGetLimitOnGroup(*bottles);
        // Limits that don't concern bottles are carried over as they are, in their old order.
        if (!currentLimit) {
            data->Limits.push_back(limit);
            continue;
        }
        addLimit(*currentLimit + added);
        added = 0; // only the first limit for bottles changes
    }
    addLimit(added); // does nothing if there was a limit
    emission->ChangeData(std::move(data));
    return isDone;
}

using namespace AbstractData;

std::shared_ptr<IValue> TreasureMapTool::GetConfiguration(CellPosition position) {
    const IOrderingElement* map = FindOrdering(game.Board().GetCell(position), kind);
    // Null means that this cell has no map of this kind to configure.
    if (!map) return nullptr;
    const auto type = std::make_shared<StructType>(kind.Id, "Настройки карты");
    type->AddField("UpdatePriority", "Приоритет", std::make_shared<IntType>(0, 100, 1));
    auto form = type->New();
    As<IntValue>(form->GetField("UpdatePriority"))->SetData(map->UpdatePriority());
    return form;
}

bool TreasureMapTool::SetConfiguration(Cell& cell, const std::shared_ptr<IValue>& value) {
    IOrderingElement* map = FindOrdering(&cell, kind);
    const auto form = As<StructValue>(value);
    // Fails without changing anything if the cell has no such map or the value isn't a form.
    if (!map || !form) return false;
    // Starts from the current order, so that its count and goal survive the new priority.
    Order order = map->Order();
    order.UpdatePriority = As<IntValue>(form->GetField("UpdatePriority"))->Data();
    map->SetOrder(order);
    return true;
}

} // namespace

void TreasureMapCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> TreasureMapCellObjectFeature::GetEditorActions(Game& game) const {
    // The sizes on offer, as a width followed by its heights. Each pair becomes a tool of its own.
    static const std::pair<int, std::vector<int>> Sizes[] = {
        {2, {2, 4, 5, 6, 8, 9, 10, 11}},
        {3, {3, 4, 5, 6, 7, 8, 9}},
        {4, {2, 3, 4, 5, 6, 8, 9}},
        {5, {2, 3, 4, 5}},
        {6, {2, 3, 4}},
        {7, {3}},
        {8, {2, 3, 4}},
        {9, {2, 3, 4}},
    };
    std::vector<std::shared_ptr<ICellObjectActions>> tools;
    // The order is for one bottle per cell, so a map of 3 by 4 cells wants 12.
    for (auto& [width, heights] : Sizes)
        for (const int height : heights)
            tools.push_back(std::make_shared<TreasureMapTool>(
                game, EntityType(),
                std::make_shared<TreasureMapCellObjectData>(
                    width, height, Order{.Count = width * height, .UpdatePriority = 1, .Goal = GoalCellObjectData})));
    return tools;
}

void TreasureMapCellObjectFeature::CheckObjectState(const ITreasureMap& map, ProblemList& reporter) const {
    const Board& board = map.Owner()->Owner();
    // Maps share the bottles, so the check compares totals for the board, not this map's order
    // alone.
    const int wantedCount = CountWantedPieces(board);
    int bottleCount = 0, limit = 0;
    for (const Cell& cell : board.AllCells())
        bottleCount += cell.GetFirstObject<Breakable<ScrollBottleCellObjectData>>() != nullptr;
    // With exactly enough bottles on the board at the start, neither spawners nor limits matter.
    // Maps of 2 by 4 and 3 by 3 cells want 17 bottles together. With 16 or 18 the checks below
    // still apply.
    if (wantedCount == bottleCount) return;

    const auto& emission = *board.GetComponent<IGlobalEmitConfigureBoardComponent>();
    const auto canSpawnBottles = [&](const IEmitPreset& preset) {
        return preset.CanSpawnObjectType(*GoalCellObjectData);
    };
    // One preset that can spawn bottles is enough, be it the default or another.
    const bool canBottlesAppear =
        canSpawnBottles(emission.DefaultPreset()) ||
        std::ranges::any_of(emission.Presets(), [&](auto& preset) { return canSpawnBottles(*preset); });
    const std::string suffix = ". Для карт нужно: " + std::to_string(wantedCount);
    if (!canBottlesAppear)
        reporter.Error("Нехватает количество бутылок для карт. Бутылок: " + std::to_string(bottleCount) + suffix);
    // Takes the first limit for bottles, the same one that the editor tool adjusts. If there is
    // none, the limit stays 0 and is reported as a mismatch with any order above 0.
    for (auto& emitLimit : emission.Data().Limits)
        if (const auto bottleLimit = emitLimit->TryGetLimitOnGroup(*GoalCellObjectData)) {
            limit = *bottleLimit;
            break;
        }
    if (wantedCount != limit)
        reporter.Error("Количество бутылок в ограничениях не ровняется нужному для карт. Бутылок в ограничениях: " +
                       std::to_string(limit) + suffix);
}

} // namespace Puzzle::Match3
