#pragma once

#include "match3/rules/spawning/EmitLimit.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "match3/tools/ToolWindow.h"
#include "match3/view/binding/IconFactory.h"

#include <optional>

namespace Puzzle::Match3 {

class EditedLevel;
class GlobalEmitConfigureBoardComponentData;

/// Preset of generators, in a form that can be edited.
struct PresetContext {
    struct Item {
        std::shared_ptr<ICellObjectData> CellPattern;
        int Value; // weight or, in a cyclic preset, number of repetitions
    };
    std::vector<Item> Items;
    int DefaultValue = 0; // of new items; 0 = depends on the kind of preset
    bool IsCyclic = false, ShuffleList = false, IsShowedInGame = false;
    std::string Id;
    IEmitPreset::Objects LikelyObjects;

    PresetContext();
    explicit PresetContext(const IEmitPreset& preset);
    Item NewItem(std::shared_ptr<ICellObjectData> piece) const;
    std::shared_ptr<IEmitPreset> GetPreset() const;
};

/// Window for the new pieces of a level: the presets of its generators, and limits for kinds of pieces. Below it is a
/// palette with all pieces: a click adds one to the selected preset, and pieces can be dragged to a place.
class EmitEditor final {
public:
    EmitEditor(EditedLevel& level, IObjectIconFactory& icons);

    void Show();
    /// Does nothing if the window is closed, or the designer has changed nothing in it.
    void SaveChanges();
    void Hide();
    bool IsShown() const { return window.IsShown(); }

private:
    void Save();
    std::shared_ptr<GlobalEmitConfigureBoardComponentData> EnteredData() const;
    /// Returns a button that changes a switch.
    ToolWindow::Button ToggleButton(const std::string& name, bool& flag);
    void Draw();
    void DrawPreset(std::size_t number);
    void DrawItems(std::size_t number);
    void DrawPalette();
    void DrawLimits();
    void ChooseGroup();

    /// Puts what is being dragged before the item at `index`; none = at the end.
    void Drop(std::size_t preset, std::optional<std::size_t> index);

    struct DraggedItem {
        std::shared_ptr<ICellObjectData> newPiece; // null: an item of a preset is dragged
        std::size_t preset = 0, item = 0;
    };

    EditedLevel& level;
    IObjectIconFactory& icons;
    ToolWindow window, palette;
    std::vector<PresetContext> presets; // the first one is for all generators without a preset of their own
    std::vector<NObjectsEmitLimit> limits;
    std::vector<std::uint8_t> initialData; // what EnteredData() was when the window opened
    std::size_t selected = 0;
    bool showsPresets = true, showsLimits = true;
    DraggedItem dragged;
};

} // namespace Puzzle::Match3
