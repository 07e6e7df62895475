#pragma once

#include "match3/rules/spawning/EmitLimit.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "match3/tools/ToolWindow.h"
#include "match3/view/binding/IconFactory.h"

namespace Puzzle::Match3 {

class EditedLevel;

/// A preset of spawners while it is edited.
struct PresetContext {
    struct Item {
        std::shared_ptr<ICellObjectData> CellPattern;
        int Value; // how likely it is, or how often it comes in a row
    };
    std::vector<Item> Items;
    bool IsCyclic = false, ShuffleList = false, IsShowedInGame = false;
    std::string Id;
    IEmitPreset::Objects LikelyObjects;

    PresetContext();
    explicit PresetContext(const IEmitPreset& preset);
    std::shared_ptr<IEmitPreset> GetPreset() const;
};

/// The window for all that a level says of its new pieces: the presets of its spawners, and how many of a kind may
/// come.
class EmitEditor final {
public:
    EmitEditor(EditedLevel& level, IObjectIconFactory& icons);

    void Show();
    bool IsShown() const { return window.IsShown(); }

private:
    void Draw();
    void DrawPreset(std::size_t number);
    void DrawLimits();
    void Save();
    /// Shows all of them until one is chosen.
    template <class Object>
    void Choose(const std::vector<std::shared_ptr<Object>>& objects,
                std::function<void(std::shared_ptr<Object>)> chosen);

    EditedLevel& level;
    IObjectIconFactory& icons;
    ToolWindow window;
    std::vector<PresetContext> presets; // the first is that of all spawners without their own
    std::vector<NObjectsEmitLimit> limits;
};

} // namespace Puzzle::Match3
