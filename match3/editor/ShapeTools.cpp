/*
 * Builds the lists of controls for the level editor: tools that act on cells and walls, modes for
 * clicks, and entries for windows. A control joins an id and a label with the object that carries
 * out its action, if it has one. The ids of modes and windows come from functions that other code
 * can call too, so that both sides compare the same values.
 */
#include "match3/editor/ShapeTools.h"

#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/movement/Wall.h"
#include "puzzle/board/Board.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

namespace {

class CellActivator final : public ICellActions {
    bool Increment(Cell& cell) override { return Switch(cell, true); }
    bool Decrement(Cell& cell) override { return Switch(cell, false); }

    // Returns whether the cell has changed, so a cell that is already in the wanted state gives
    // false.
    static bool Switch(Cell& cell, bool isActive) {
        if (cell.IsActive() == isActive) return false;
        cell.SetActive(isActive);
        return true;
    }
};

class CellCleaner final : public ICellActions {
    bool Increment(Cell& cell) override {
        // Closed cells are left as they are. The loop relies on `Release` taking the object off
        // the cell, since it would otherwise find the same one again.
        if (!cell.IsActive()) return false;
        while (ICellObject* top = cell.FindTopObject()) top->Release();
        return true;
    }
    bool Decrement(Cell& cell) override { return Increment(cell); }
};

// The state is a flag in this object, not in the game passed in, so it does not depend on which
// level is open.
class EditorMode final : public IGlobalActions {
    bool IsHighlightable() const override { return true; }
    // Returns the new state and not a success: switching off gives false.
    bool SetActive(Game&, bool isOn) override { return isActive = isOn; }
    bool IsActive(const Game&) const override { return isActive; }

    bool isActive = false;
};

FeatureId IdOf(const char* name) { return {FeatureType::Command, name}; }

} // namespace

std::vector<FeatureControl> MakeShapeTools() {
    const auto wall = std::make_shared<WallBorderObjectData>();
    return {{{IdOf("CellActivator"), 0}, "Выключатель ячеек", std::make_shared<CellActivator>()},
            {{IdOf("CellCleaner"), 0}, "Очиститель ячеек", std::make_shared<CellCleaner>()},
            {{{FeatureType::BorderObject, std::string(wall->TypeId())}, 0},
             std::make_shared<OnOffBorderObjectFeatureControl>(wall->EntityTypeId(), wall, "Стенка")}};
}

// Both modes share one feature and differ by number alone.
static FeatureControlId ModeId(int number) {
    return {{FeatureType::BoardComponent, std::string(LevelEditorBoardComponentData::Name)}, number};
}
FeatureControlId ConfigurateElement() { return ModeId(0); }
FeatureControlId RemoveElement() { return ModeId(1); }

std::vector<FeatureControl> MakeEditorModes() {
    return {{ConfigurateElement(), "Настроить элемент", nullptr, std::make_shared<EditorMode>()},
            {RemoveElement(), "Удалить элемент", nullptr, std::make_shared<EditorMode>()}};
}

FeatureId PresetWindow() { return {FeatureType::BoardComponent, "EditorPreset"}; }
FeatureId GuideWindow() { return {FeatureType::BoardComponent, "GuideEditor"}; }

std::vector<FeatureControl> MakeWindowControls() {
    return {{{GuideWindow(), 0}, "Редактор туториала", nullptr}, {{PresetWindow(), 0}, "Редактор пресетов", nullptr}};
}

} // namespace Puzzle::Match3
