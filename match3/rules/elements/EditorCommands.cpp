/*
 * Changes the cells of a running board on command. The commands turn a stored position into a
 * cell, and do nothing beyond logging an error if the board has none there. EditorCheatCellCommand
 * first looks up its tool by feature and control id, then leaves the work to the tool's cell
 * actions. BonusOnOffCellObjectFeatureControl supplies one such action, the removal of special
 * pieces.
 */
#include "match3/rules/elements/EditorCommands.h"

#include "base/Find.h"
#include "base/Text.h"
#include "match3/rules/spawning/ReplacerContract.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/GameRules.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

Cell* FindCell(Game& game, CellPosition position) {
    Cell* cell = game.Board().GetCell(position);
    if (!cell) Debug::Error([&] { return "Invalid cell " + position.ToString(); });
    return cell;
}

/// Logs why there is no editor tool, and returns one with an invalid id.
template <class... Arguments>
FeatureControl NoControl(std::string_view pattern, const Arguments&... arguments) {
    Debug::Warning([&] { return "EditorCheat. " + Base::Format(pattern, arguments...); });
    return {};
}

/// Returns the editor tool with that id. If there is none, logs a warning and returns one with an invalid id.
FeatureControl FindControl(Game& game, const FeatureControlId& target) {
    // The search goes from feature to controller to control, and each failure has its own warning.
    // The result is a copy, so callers test `Id.IsValid()` rather than a pointer.
    const std::string name = target.FeatureId.ToString();
    const auto features = game.Rules().AllFeatures();
    const auto feature = std::ranges::find(features, target.FeatureId, &Feature::Id);
    if (feature == features.end()) return NoControl("Failed to find feature '{0}'", name);
    const auto* controller = (*feature)->QueryEditorController<IFeatureEditorController>();
    if (!controller) return NoControl("Feature '{0}' is not controllable", name);
    for (auto& control : controller->GetEditorControls(game))
        if (control.Id == target) return control;
    return NoControl("Failed to find control #{0} in '{1}'", target.ControlId, name);
}

} // namespace

void CleanCellCommand::Execute(Game& game) const {
    auto* cell = FindCell(game, Cell);
    auto* replacer = game.Board().GetComponent<ICellObjectReplacerBoardComponent>();
    if (cell && replacer) replacer->CleanCell(*cell);
}

void CreateObjectInCellCommand::Execute(Game& game) const {
    auto* cell = FindCell(game, CellPosition);
    // Without a cell or data nothing is built, so there is nothing to give back. An object that
    // was built is either attached or released below.
    ICellObject* object = cell && Data ? game.Factory().Build(*Data) : nullptr;
    if (!object) return;
    if (object->CanBeAttachedTo(*cell)) // doesn't ask the objects that are in the cell already
        cell->Attach(*object);
    else
        object->Release();
}

void EditorCheatCellCommand::Execute(Game& game) const {
    const FeatureControl control = FindControl(game, Target);
    // FindControl() has already logged the reason.
    if (!control.Id.IsValid()) return;
    if (!control.CellActions) return Debug::Error("Feature control has no cell actions");
    auto* cell = FindCell(game, Cell);
    if (!cell) return;
    // `Invalid`, the default, also ends in the exception, but only once the tool and the cell were
    // found.
    switch (CommandType) {
    case CellCommandType::Inc: control.CellActions->Increment(*cell); break;
    case CellCommandType::Dec: control.CellActions->Decrement(*cell); break;
    default: throw std::invalid_argument("Unknown type of cell command");
    }
}

bool BonusOnOffCellObjectFeatureControl::Decrement(Cell& cell) {
    // `kind` stays in the list from then on, so the error is logged at most once per tool, and the
    // loop below covers `kind` too.
    if (!Base::Contains(bonusKinds, kind)) {
        Debug::Error([&] { return "Bonus id: " + kind.ToString() + "  not been included into bonus entity id list"; });
        bonusKinds.push_back(kind);
    }
    bool isAnyRemoved = false;
    for (const EntityTypeId& bonus : bonusKinds)
        if (ICellObject* object = cell.FindCellObject(bonus)) {
            object->Release();
            isAnyRemoved = true;
        }
    return isAnyRemoved;
}

} // namespace Puzzle::Match3
