/*
 * Edits how new pieces are created in a level: the presets with their pieces and values, and the
 * limits on groups of pieces. Show() copies the level's data into presets and limits, the buttons
 * change these copies, and Draw() builds the window again after each change of structure. Nothing
 * reaches the level until Save() turns the copies back into data and sends one command; Hide()
 * alone drops them. The first preset is the default one and must always exist. Buttons refer to
 * presets, items and limits by index, so the window must be redrawn whenever these lists change.
 */
#include "match3/editor/EmitEditor.h"

#include "base/Guid.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/TextField.h"
#include "match3/editor/DataForm.h"
#include "match3/editor/EditedLevel.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"

#include <algorithm>

namespace Puzzle::Match3 {

// --- PresetContext

PresetContext::PresetContext() : Id(Base::NewGuid()) {}

// Makes an editable copy of either kind of preset. A preset without an id gets a new one here,
// once, so that later comparisons of the serialized data see the same id.
PresetContext::PresetContext(const IEmitPreset& preset)
    : IsShowedInGame(preset.Visible), Id(preset.Id.empty() ? Base::NewGuid() : preset.Id),
      LikelyObjects(preset.LikelyObjects) {
    if (const auto* chances = dynamic_cast<const EmitChancePreset*>(&preset)) {
        for (auto& chance : chances->Chances) Items.push_back({chance->ObjectPattern, chance->Weight});
        return;
    }
    // Any other kind of preset makes this cast throw std::bad_cast.
    const auto& cycle = dynamic_cast<const EmitCyclicPreset&>(preset);
    IsCyclic = true;
    ShuffleList = cycle.ShuffleList;
    // Neighbours that are equal become one item with a count: A A B A is shown as A 2, B 1, A 1.
    // Equal pieces further apart stay separate, because their order matters in a cycle.
    for (auto& object : *cycle.CellObjectDatas)
        if (!Items.empty() && Items.back().CellPattern->Equals(object.get()))
            ++Items.back().Value;
        else
            Items.push_back({object, 1});
}

PresetContext::Item PresetContext::NewItem(std::shared_ptr<ICellObjectData> piece) const {
    // The value means a count in a cycle and a weight otherwise, hence the different defaults 1
    // and 100 when the designer has set none.
    return {std::move(piece), DefaultValue > 0 ? DefaultValue : IsCyclic ? 1 : 100};
}

std::shared_ptr<IEmitPreset> PresetContext::GetPreset() const {
    std::shared_ptr<IEmitPreset> preset;
    if (IsCyclic) {
        IEmitPreset::Objects objects;
        // Reverses the counting in the constructor: A 2, B 1 becomes A A B. A negative value
        // counts as 0, since converting it to std::size_t would give a huge number of copies.
        for (auto& item : Items)
            objects.insert(objects.end(), static_cast<std::size_t>(std::max(item.Value, 0)), item.CellPattern);
        preset = std::make_shared<EmitCyclicPreset>(std::move(objects), ShuffleList);
    } else {
        EmitChancePreset::EmitChances chances;
        for (auto& item : Items) chances.push_back(std::make_shared<EmitChanceData>(item.Value, item.CellPattern));
        preset = std::make_shared<EmitChancePreset>(std::move(chances));
    }
    preset->Id = Id;
    preset->Visible = IsShowedInGame;
    // Must come after the preset has its pieces, which decide the answer. LikelyObjects itself is
    // not shortened, so a piece that is removed and added again before saving is still listed.
    for (auto& shown : LikelyObjects) // only pieces that the preset can create
        if (preset->CanSpawnObjectType(CellObjectGroupData({shown}))) preset->LikelyObjects.push_back(shown);
    return preset;
}

// --- the window

EmitEditor::EmitEditor(EditedLevel& level, IObjectIconFactory& icons)
    : level(level), icons(icons), window("New pieces", {0, 300}, {1100, 1620}, ToolWindow::Around::ClosedBelow),
      palette("All pieces", {0, -860}, {1100, 680}) {
    // The buttons hold a pointer to this object, so it must stay at its address while the window
    // exists.
    window.SetHead({{"Сохранить", [this] { Save(); }}, {"Отменить", [this] { Hide(); }}});
}

void EmitEditor::Show() {
    const auto& emission = *level.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    // The default preset goes to index 0 and the others follow from 1. EnteredData() relies on
    // this order.
    presets = {PresetContext(emission.DefaultPreset())};
    for (auto& preset : emission.Presets()) presets.emplace_back(*preset);
    limits.clear();
    for (auto& limit : emission.Data().Limits) limits.push_back(*limit);
    // Taken from the copies, not from the level's own data. Changes that come from copying alone,
    // such as merged counts or dropped likely pieces, are then not mistaken for input.
    initialData = DataSerializer::Serialize(EnteredData().get());
    selected = 0;
    Draw();
    DrawPalette();
    window.Show(true);
    palette.Show(true);
}

void EmitEditor::Hide() {
    window.Show(false);
    palette.Show(false);
}

void EmitEditor::SaveChanges() {
    // Sends no command if nothing was changed. The comparison happens before Save() ends typing,
    // so the caller must end it first, as the session's SaveInput() does.
    if (IsShown() && DataSerializer::Serialize(EnteredData().get()) != initialData) Save();
}

void EmitEditor::Save() {
    Hide(); // ends typing, which sets the last value
    level.Action(ChangeEmissionCommand{EnteredData()});
}

std::shared_ptr<GlobalEmitConfigureBoardComponentData> EmitEditor::EnteredData() const {
    auto data = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    // The cast gives null for a cyclic preset. DrawPreset() therefore offers no switch to a cycle
    // for index 0.
    data->DefaultPreset = std::dynamic_pointer_cast<EmitChancePreset>(presets.front().GetPreset());
    for (std::size_t i = 1; i < presets.size(); ++i) data->Presets.push_back(presets[i].GetPreset());
    for (auto& limit : limits) data->Limits.push_back(std::make_shared<NObjectsEmitLimit>(limit));
    return data;
}

// The flag is held by reference and may lie inside presets. Adding or erasing a preset can move
// it, which is why Draw() must replace the buttons right afterwards.
ToolWindow::Button EmitEditor::ToggleButton(const std::string& name, bool& flag) {
    const auto toggle = [this, &flag] {
        flag = !flag;
        Draw();
    };
    return {.text = name, .onPressed = toggle, .isMarked = flag};
}

void EmitEditor::Draw() {
    window.Clear();
    window.AddRow({ToggleButton("Пресеты", showsPresets), ToggleButton("Ограничения", showsLimits)}, 70);
    if (showsPresets) {
        // A piece dropped on the frame, and not on an item, has no index and goes to the end of
        // the preset.
        for (std::size_t i = 0; i < presets.size(); ++i)
            window.AddFrame([&] { DrawPreset(i); }, [this, i] { Drop(i, {}); });
        window.AddRow({{"+ Пресет", [this] {
                            // The size before adding is the index of the new preset: with 3
                            // presets, number 3 is added and selected at once.
                            selected = presets.size();
                            presets.emplace_back();
                            Draw();
                            DrawPalette();
                        }}});
    }
    if (showsLimits) DrawLimits();
}

// --- presets

/// The value for new items applies to existing presets only: when a preset is added, the field is empty again.
void EmitEditor::DrawPalette() {
    palette.Clear();
    const auto show = [this] {
        // The last preset stands for all, because a value is set for all of them together and a
        // new preset starts without one.
        const int value = presets.back().DefaultValue;
        return value > 0 ? std::to_string(value) : "";
    };
    const auto set = [this](int value) {
        // Zero and negative input is ignored, and the earlier value stays.
        if (value < 1) return;
        for (PresetContext& preset : presets) preset.DefaultValue = value;
    };
    palette.AddRow({{"Значение новых фигур", {}}, NumberField(show, set)}, 70);
    std::vector<ToolWindow::Button> buttons;
    for (auto& piece : GetActiveCellObjectDatas(level.Game().Rules())) {
        buttons.push_back(ObjectButton(icons, *piece, [this, piece] {
            // After the selected preset was deleted, the index is past the end, and a click on a
            // piece does nothing.
            if (selected >= presets.size()) return;
            presets[selected].Items.push_back(presets[selected].NewItem(piece));
            Draw();
        }));
        // A new piece is marked by newPiece being set; Drop() then ignores the other fields.
        buttons.back().onDragged = [this, piece] { dragged = {piece}; };
    }
    palette.AddGrid(buttons, 12, 84);
}

void EmitEditor::Drop(std::size_t preset, std::optional<std::size_t> index) {
    auto& items = presets[preset].Items;
    if (!dragged.newPiece && dragged.preset != preset) return; // items stay in their preset
    std::size_t target = index.value_or(items.size());
    PresetContext::Item item;
    if (dragged.newPiece) {
        item = presets[preset].NewItem(dragged.newPiece);
    } else {
        item = items[dragged.item];
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(dragged.item));
        // Erasing moves later items one place back. In A B C D, dragging A onto D gives target 3,
        // then 2, and the result is B C A D: the item lands before the one it was dropped on.
        // Dragging D onto B needs no correction and gives A D B C.
        if (dragged.item < target) --target;
    }
    items.insert(items.begin() + static_cast<std::ptrdiff_t>(target), std::move(item));
    Draw();
}

void EmitEditor::DrawPreset(std::size_t number) {
    PresetContext& preset = presets[number];
    const auto select = [this, number] {
        selected = number;
        Draw();
    };
    std::vector<ToolWindow::Button> header{{.text = number == 0 ? "По умолчанию" : "Пресет " + std::to_string(number),
                                            .onPressed = select,
                                            .isMarked = selected == number},
                                           ToggleButton("Виден", preset.IsShowedInGame)};
    // The default preset can become neither cyclic nor deleted, so these buttons begin at number
    // 1. Shuffling is offered for cycles only.
    if (number > 0) header.push_back(ToggleButton("По кругу", preset.IsCyclic));
    if (preset.IsCyclic) header.push_back(ToggleButton("Вперемешку", preset.ShuffleList));
    if (number > 0)
        header.push_back({"Удалить", [this, number] {
                              presets.erase(presets.begin() + static_cast<std::ptrdiff_t>(number));
                              // Keeps the selection on the same preset. If 3 is selected and 1 is
                              // deleted, the index becomes 2; if the selected one is deleted, the
                              // index moves past the end.
                              if (selected == number)
                                  selected = presets.size(); // no preset is selected
                              else if (selected > number)
                                  --selected;
                              Draw();
                          }});
    window.AddRow(header, 80);
    DrawItems(number);
}

/// Adds the items with their values below. A click on an item starts editing its value, a right click removes the item.
void EmitEditor::DrawItems(std::size_t number) {
    constexpr std::size_t Columns = 8;
    const std::size_t count = presets[number].Items.size();
    for (std::size_t first = 0; first < count; first += Columns) {
        // Both rows have full length even if items are missing, so that the columns stay aligned.
        // With 10 items, the second pair of rows has 2 items and 6 empty places.
        std::vector<ToolWindow::Button> pieces(Columns), values(Columns);
        // A piece must focus the field below it, but that row is created later. The shared
        // reference is filled after the row is added, and is read when the piece is clicked.
        const auto fields = std::make_shared<Engine::Ref<Engine::SceneObject>>();
        for (std::size_t i = first; i < std::min(first + Columns, count); ++i) {
            // Finds the item by index at each use. A reference kept in the buttons could dangle
            // once the vector has grown.
            const auto item = [this, number, i]() -> PresetContext::Item& { return presets[number].Items[i]; };
            ToolWindow::Button& piece = pieces[i - first] = ObjectButton(icons, *item().CellPattern, {});
            piece.onPressed = [fields, column = i - first] {
                (*fields)->Children()[column]->Get<Engine::TextField>()->Focus();
            };
            piece.configure = [this, number, i] {
                auto& items = presets[number].Items;
                items.erase(items.begin() + static_cast<std::ptrdiff_t>(i));
                Draw();
            };
            // An existing item is dragged without a new piece, so Drop() moves it instead of
            // adding one.
            piece.onDragged = [this, number, i] { dragged = {nullptr, number, i}; };
            piece.drop = [this, number, i] { Drop(number, i); };
            ToolWindow::Button& value = values[i - first] =
                NumberField([item] { return item().Value; }, [item](int typed) { item().Value = typed; });
            value.settlesWithEachKey = true;
        }
        window.AddRow(pieces, 100);
        *fields = &window.AddRow(values, 54);
    }
}

// --- limits

void EmitEditor::DrawLimits() {
    window.AddLine("Ограничения: всего за игру, одновременно на поле");
    for (std::size_t i = 0; i < limits.size(); ++i) {
        // The pointer to a member lets one lambda build the fields for both numbers of a limit.
        const auto field = [this, i](std::int32_t NObjectsEmitLimit::*value) {
            return NumberField([this, i, value] { return limits[i].*value; },
                               [this, i, value](int typed) { limits[i].*value = typed; });
        };
        window.AddRow({ObjectButton(icons, *limits[i].Pattern, {}),
                       field(&NObjectsEmitLimit::MaxSpawn),
                       field(&NObjectsEmitLimit::MaxOnBoard),
                       {"Удалить",
                        [this, i] {
                            // The limits behind this one get new indices, so the redraw must
                            // follow to renew their buttons.
                            limits.erase(limits.begin() + static_cast<std::ptrdiff_t>(i));
                            Draw();
                        }}},
                      80);
    }
    window.AddRow({{"+ Ограничение", [this] { ChooseGroup(); }}});
}

/// Shows all groups of pieces until one is chosen for a new limit.
void EmitEditor::ChooseGroup() {
    // The page must be drawn again before scrolling back, since the old position refers to the
    // full list and not to the groups.
    const auto close = [this, scrollBack = window.BeginPage()] {
        Draw();
        scrollBack();
    };
    window.AddRow({{"Назад", close}});
    std::vector<ToolWindow::Button> buttons;
    for (auto& group : GetActiveCellObjectGroups(level.Game().Rules()))
        buttons.push_back(ObjectButton(icons, *group, [this, group, close] {
            // A new limit starts with 0 for both numbers, which are then entered in the row that
            // DrawLimits() adds.
            limits.emplace_back(group, 0, 0);
            close();
        }));
    window.AddGrid(buttons, 7, 140);
}

} // namespace Puzzle::Match3
