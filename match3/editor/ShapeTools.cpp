#include "match3/editor/ShapeTools.h"

#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/movement/Wall.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

namespace {

template <class Place>
bool Switch(Place& place, bool isActive) {
    if (place.IsActive() == isActive) return false;
    place.SetActive(isActive);
    return true;
}

class CellActivator final : public ICellActions {
    bool Increment(Cell& cell) override { return Switch(cell, true); }
    bool Decrement(Cell& cell) override { return Switch(cell, false); }
};

class BorderActivator final : public IBorderActions {
    bool Increment(Border& border) override { return Switch(border, true); }
    bool Decrement(Border& border) override { return Switch(border, false); }
};

class CellCleaner final : public ICellActions {
    bool Increment(Cell& cell) override {
        if (!cell.IsActive()) return false;
        while (ICellObject* top = cell.FindTopObject()) top->Release();
        return true;
    }
    bool Decrement(Cell& cell) override { return Increment(cell); }
};

class EditorMode final : public IGlobalActions {
    bool IsHighlightable() const override { return true; }
    bool SetActive(Game&, bool isOn) override { return isActive = isOn; }
    bool IsActive(const Game&) const override { return isActive; }

    bool isActive = false;
};

FeatureControl BorderTool(FeatureId feature, const char* hint, std::shared_ptr<IBorderActions> actions) {
    FeatureControl control;
    control.Id.FeatureId = std::move(feature);
    control.UserHint = hint;
    control.BorderActions = std::move(actions);
    return control;
}

FeatureControl WithoutOwnButton(FeatureControl control) {
    control.RequiresEditorToolButton = false;
    return control;
}

FeatureId IdOf(const char* name) { return {FeatureType::Command, name}; }

} // namespace

std::vector<FeatureControl> MakeShapeTools() {
    const EntityTypeId wall{EntityType::BorderObject, std::string(WallBorderObjectData::Name)};
    return {{{IdOf("CellActivator"), 0}, "Выключатель ячеек", std::make_shared<CellActivator>()},
            {{IdOf("CellCleaner"), 0}, "Очиститель ячеек", std::make_shared<CellCleaner>()},
            WithoutOwnButton(
                BorderTool(IdOf("BorderActivator"), "Выключатель стенок", std::make_shared<BorderActivator>())),
            BorderTool({FeatureType::BorderObject, wall.Id}, "Стенка",
                       std::make_shared<OnOffBorderObjectFeatureControl>(wall, std::make_shared<WallBorderObjectData>(),
                                                                         "Стенка"))};
}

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
