#include "match3/rules/mechanisms/BasketballField.h"

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

IBasketballFieldCellObject::IBasketballFieldCellObject(const Origin& origin,
                                                       const BasketballFieldCellObjectFeature& feature)
    : OrderingElement(origin, 20), feature(feature) {
    Add<IFusionCellObjectComponent>()->SetFuseCriteria([](const ICellObject&) { return false; });
    Add<IHideContentCellObjectComponent>()->SetHideFromSeeker(true);
    Add<IHealthCellObjectComponent>(1, DefaultDamageApplicator(DamageType::Custom, {false, false}));
    Add<IShakableCellObjectComponent>();
    std::vector<CellOffset> offsets;
    for (int x = 0; x < SizeX(); ++x)
        for (int y = 0; y < SizeY(); ++y)
            if (x != 0 || y != 0) offsets.push_back({x, y});
    Cover(std::move(offsets));
    PinCell();
}

bool IBasketballFieldCellObject::CanBeAttachedTo(const Cell& cell) const {
    const ICellObject* top = cell.FindTopObject();
    if (top && top->Master()) top = top->Master();
    if (dynamic_cast<const IBasketballFieldCellObject*>(top)) return false;
    for (const ICellObject* object : cell.Objects())
        if (!CanAttachSibling(*object)) return false;
    return OrderingElement::CanBeAttachedTo(cell);
}

std::vector<Cell*> IBasketballFieldCellObject::Cells() {
    std::vector<Cell*> cells;
    for (int x = 0; x < SizeX(); ++x)
        for (int y = 0; y < SizeY(); ++y)
            if (Cell* cell = Owner() ? game.Board().GetCell(Owner()->Position() + CellOffset{x, y}) : nullptr)
                cells.push_back(cell);
    return cells;
}

void IBasketballFieldCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    OrderingElement::OnChangeOwner(oldOwner, newOwner);
    if (oldOwner || !newOwner) return;
    auto* boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>();
    for (Cell* cell : Cells()) {
        if (boosters) boosters->AddLockCellPosition(cell->Position(), hold);
        if (!game.IsEditorMode()) cell->TryLock(hold);
    }
    if (!game.IsEditorMode() && CurrentCount() <= 0) Fill();
}

void IBasketballFieldCellObject::OnFilled() {
    ReleaseTargets();
    HoldBoard();
    After(feature.ReleaseTime.Value(), "die", [this] { Die(); });
}

void IBasketballFieldCellObject::OnDie() {
    constexpr DeltaTime opening(550);
    Free();
    for (Cell* cell : Cells()) {
        cell->GetComponent<IGravityFlowCellComponent>()->Lock(opening);
        cell->LockByDelay(opening);
    }
    Release();
}

void IBasketballFieldCellObject::Free() {
    auto* boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>();
    for (Cell* cell : Cells()) {
        cell->RemoveLock(*hold);
        if (boosters) boosters->RemoveLockCellPosition(cell->Position(), *hold);
    }
    hold->Release();
}

void IBasketballFieldCellObject::OnRelease() {
    Free();
    OrderingElement::OnRelease();
}

namespace {

using FieldData = BasketballFieldCellObjectData;

/// Drawn as a rectangle. It covers large objects as a whole or not at all.
class FieldTool : public OnOffMasterCellObjectFeatureControl {
public:
    FieldTool(const EntityTypeId& kind, std::shared_ptr<CellObjectGroupData> goal)
        : OnOffMasterCellObjectFeatureControl(kind, {EntityType::CellObject, std::string(SlaveCellObjectData::Name)},
                                              nullptr, "Занавес"),
          goal(std::move(goal)) {}

    bool Increment(Cell&) override { return false; }

    bool Connect(Cell& inCell, Cell& outCell) override {
        const CellPosition a = inCell.Position(), b = outCell.Position();
        const CellPosition low{std::min(a.X, b.X), std::min(a.Y, b.Y)}, high{std::max(a.X, b.X), std::max(a.Y, b.Y)};
        const int width = high.X - low.X + 1, height = high.Y - low.Y + 1;
        const auto isInside = [&](const ICellObject* part) {
            const CellPosition at = part->Owner()->Position();
            return at.X >= low.X && at.X <= high.X && at.Y >= low.Y && at.Y <= high.Y;
        };
        Board& board = inCell.Owner();
        for (int x = low.X; x <= high.X; ++x)
            for (int y = low.Y; y <= high.Y; ++y)
                for (ICellObject* object : board.GetCell({x, y})->Objects()) {
                    const ICellObject* whole = object->Master() ? object->Master() : object;
                    if (!std::ranges::all_of(whole->Slaves(), isInside)) return false;
                }
        if (width < 2 || width > 9 || height < 2 || height > 12) return false;
        return PutNewObject(*board.GetCell(low), std::make_shared<FieldData>(width, height, Order{.Goal = goal}));
    }

private:
    const std::shared_ptr<CellObjectGroupData> goal;
};

} // namespace

std::vector<std::shared_ptr<ICellObjectActions>> BasketballFieldCellObjectFeature::GetEditorActions(Game& game) const {
    return {std::make_shared<WithOrderForm<FieldTool>>(game, EntityType(), DefaultChipForGoal)};
}

void BasketballFieldCellObjectFeature::CheckObjectState(const IBasketballFieldCellObject& field,
                                                        ProblemList& reporter) const {
    const auto* spawning = field.Owner()->Owner().GetComponent<IGlobalEmitConfigureBoardComponent>();
    const auto& goal = field.Order().Goal;
    if (!spawning || !goal) return;
    const auto comes = [&](const auto& preset) { return preset.CanSpawnObjectType(*goal); };
    if (!comes(spawning->DefaultPreset()) &&
        std::ranges::none_of(spawning->Presets(), [&](auto& preset) { return comes(*preset); }))
        reporter.Error("Заказ баскетбольного поля должен иметь фишку, которая может появиться на уровне!");
}

} // namespace Puzzle::Match3
