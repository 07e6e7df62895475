/*
 * Fills free cells when the level starts, and clears single cells on request. OnInit() asks
 * IsCellEmpty() about each active cell and attaches a piece built from the feature's default data.
 * The editor control only changes the flag in the component's data, which OnInit() reads.
 * CleanCell() is independent of all this.
 */
#include "match3/rules/spawning/CellFilling.h"

#include "base/Find.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/movement/Stability.h"

namespace Puzzle::Match3 {

void IFillCellsByDefaultBoardComponent::OnInit() {
    BoardComponent::OnInit();
    if (game.IsEditorMode() || !Data().IsEnabled || !feature.DefaultObjectData) return;
    for (Cell& cell : game.Board().AllCells())
        if (cell.IsActive() && IsCellEmpty(cell))
            if (ICellObject* piece = game.Factory().Build(*feature.DefaultObjectData)) cell.Attach(*piece);
}

// A type in AlwaysEmptyCellType gives false, so that the cell is not filled, even if it holds
// nothing. Otherwise one object outside IgnoreEntityType is enough to make the cell count as
// taken.
bool IFillCellsByDefaultBoardComponent::IsCellEmpty(const Cell& cell) const {
    const auto* type = cell.GetComponent<ICellTypeCellComponent>();
    if (type && Base::Contains(feature.AlwaysEmptyCellType, type->Type())) return false;
    for (const ICellObject* object : cell.Objects())
        if (!Base::Contains(feature.IgnoreEntityType, object->TypeId())) return false;
    return true;
}

namespace {

class FillCellsByDefaultControl final : public IGlobalActions {
public:
    bool IsHighlightable() const override { return true; }
    bool IsActive(const Game& game) const override {
        return game.Board().GetComponent<IFillCellsByDefaultBoardComponent>()->Data().IsEnabled;
    }
    bool SetActive(Game& game, bool isActive) override {
        game.Board().GetComponent<IFillCellsByDefaultBoardComponent>()->SetEnabled(isActive);
        return isActive;
    }
};

} // namespace

std::vector<FeatureControl> FillCellsByDefaultBoardComponentFeature::GetEditorControls(Game&) const {
    FeatureControl control;
    control.Id = {Id(), 0};
    control.UserHint = "Заполнять пустые клетки";
    control.GlobalActions = std::make_shared<FillCellsByDefaultControl>();
    return {control};
}

void CellObjectReplacer::CleanCell(Cell& cell) {
    for (ICellObject* object : cell.Objects())
        if (!object->TryGetParameter<DoNotCleanParameter>()) object->Release();
    // Lets the board react to the freed space. This also happens if each object had
    // DoNotCleanParameter and was kept.
    if (auto* stability = game.Board().GetComponent<IStabilityBoardComponent>()) stability->Disturb();
}

} // namespace Puzzle::Match3
