#pragma once

#include "match3/rules/spawning/EmitLimit.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "match3/tools/ToolWindow.h"
#include "match3/view/binding/IconFactory.h"

#include <optional>

namespace Puzzle::Match3 {

class EditedLevel;

/// A preset of spawners while it is edited.
struct PresetContext {
    struct Item {
        std::shared_ptr<ICellObjectData> CellPattern;
        int Value; // how likely it is, or how often it comes in a row
    };
    std::vector<Item> Items;
    int DefaultValue = 0; // of new items; 0: what fits its kind
    bool IsCyclic = false, ShuffleList = false, IsShowedInGame = false;
    std::string Id;
    IEmitPreset::Objects LikelyObjects;

    PresetContext();
    explicit PresetContext(const IEmitPreset& preset);
    Item NewItem(std::shared_ptr<ICellObjectData> piece) const;
    std::shared_ptr<IEmitPreset> GetPreset() const;
};

/// The window for all that a level says of its new pieces: the presets of its spawners, and how many of a kind may
/// come. Below it lie all pieces: a click adds one to the chosen preset, and they can be dragged to their places.
class EmitEditor final {
public:
    EmitEditor(EditedLevel& level, IObjectIconFactory& icons);

    void Show();
    void Hide();
    bool IsShown() const { return window.IsShown(); }

private:
    void Draw();
    void DrawPreset(std::size_t number);
    void DrawItems(std::size_t number);
    void DrawPalette();
    void DrawLimits();
    void ChooseGroup();
    void Save();

    /// Adds what is being dragged, or moves it there, before the item that has the place. Without one it comes last.
    void Drop(std::size_t preset, std::optional<std::size_t> place);

    struct Carried {
        std::shared_ptr<ICellObjectData> newPiece; // else an item of a preset
        std::size_t preset = 0, item = 0;
    };

    EditedLevel& level;
    IObjectIconFactory& icons;
    ToolWindow window, palette;
    std::vector<PresetContext> presets; // the first is that of all spawners without their own
    std::vector<NObjectsEmitLimit> limits;
    std::size_t selected = 0;
    bool showsPresets = true, showsLimits = true;
    Carried carried;
};

} // namespace Puzzle::Match3
