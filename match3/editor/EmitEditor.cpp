#include "match3/editor/EmitEditor.h"

#include "base/Text.h"
#include "match3/editor/DataForm.h"
#include "match3/editor/EditedLevel.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/values/Guid.h"

#include <algorithm>

namespace Puzzle::Match3 {

// --- a preset

PresetContext::PresetContext() : Id(NewGuid()) {}

PresetContext::PresetContext(const IEmitPreset& preset)
    : IsShowedInGame(preset.Visible), Id(preset.Id), LikelyObjects(preset.LikelyObjects) {
    if (const auto* chances = dynamic_cast<const EmitChancePreset*>(&preset)) {
        for (auto& chance : chances->Chances) Items.push_back({chance->ObjectPattern, chance->Weight});
        return;
    }
    const auto& cycle = dynamic_cast<const EmitCyclicPreset&>(preset);
    IsCyclic = true;
    ShuffleList = cycle.ShuffleList;
    for (auto& object : *cycle.CellObjectDatas)
        if (!Items.empty() && Items.back().CellPattern->Equals(object.get()))
            ++Items.back().Value;
        else
            Items.push_back({object, 1});
}

std::shared_ptr<IEmitPreset> PresetContext::GetPreset() const {
    std::shared_ptr<IEmitPreset> preset;
    if (IsCyclic) {
        IEmitPreset::Objects objects;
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
    preset->LikelyObjects = LikelyObjects;
    return preset;
}

// --- the window

EmitEditor::EmitEditor(EditedLevel& level, IObjectIconFactory& icons)
    : level(level), icons(icons), window("New pieces", {0, 0}, {1100, 2300}) {}

void EmitEditor::Show() {
    const auto& emission = *level.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    presets = {PresetContext(emission.DefaultPreset())};
    for (auto& preset : emission.Presets()) presets.emplace_back(*preset);
    limits.clear();
    for (auto& limit : emission.Data().Limits) limits.push_back(*limit);
    Draw();
    window.Show(true);
}

void EmitEditor::Save() {
    auto data = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    data->DefaultPreset = std::dynamic_pointer_cast<EmitChancePreset>(presets.front().GetPreset());
    for (std::size_t i = 1; i < presets.size(); ++i) data->Presets.push_back(presets[i].GetPreset());
    for (auto& limit : limits) data->Limits.push_back(std::make_shared<NObjectsEmitLimit>(limit));
    window.Show(false);
    level.Action(ChangeEmissionCommand{std::move(data)});
}

void EmitEditor::Draw() {
    window.Clear();
    window.AddRow({{"Сохранить", [this] { Save(); }}, {"Отменить", [this] { window.Show(false); }}});
    for (std::size_t i = 0; i < presets.size(); ++i) DrawPreset(i);
    window.AddRow({{"+ Пресет", [this] { presets.emplace_back(), Draw(); }}});
    DrawLimits();
}

template <class Object>
void EmitEditor::Choose(const std::vector<std::shared_ptr<Object>>& objects,
                        std::function<void(std::shared_ptr<Object>)> chosen) {
    window.Clear();
    window.AddRow({{"Назад", [this] { Draw(); }}});
    std::vector<ToolWindow::Button> all;
    for (auto& object : objects) all.push_back(ObjectButton(icons, *object, [=, this] { chosen(object), Draw(); }));
    window.AddGrid(all, 7, 140);
}

void EmitEditor::DrawPreset(std::size_t number) {
    PresetContext& preset = presets[number];
    const auto toggle = [this](std::string name, bool& flag) {
        return ToolWindow::Button{std::move(name), [this, &flag] { flag = !flag, Draw(); }, nullptr, flag};
    };
    window.AddLine(number == 0 ? "По умолчанию" : "Пресет " + std::to_string(number));
    std::vector<ToolWindow::Button> header{toggle("Виден", preset.IsShowedInGame)};
    if (number > 0) header.push_back(toggle("По кругу", preset.IsCyclic));
    if (preset.IsCyclic) header.push_back(toggle("Вперемешку", preset.ShuffleList));
    if (number > 0)
        header.push_back({"Удалить", [this, number] {
                              presets.erase(presets.begin() + static_cast<std::ptrdiff_t>(number));
                              Draw();
                          }});
    header.push_back({"+ Фигура", [this, number] {
                          Choose<ICellObjectData>(GetActiveCellObjectDatas(level.Game().Rules()),
                                                  [this, number](std::shared_ptr<ICellObjectData> object) {
                                                      PresetContext& chosen = presets[number];
                                                      chosen.Items.push_back({object, chosen.IsCyclic ? 1 : 100});
                                                  });
                      }});
    window.AddRow(header, 80);
    for (std::size_t i = 0; i < preset.Items.size(); ++i) {
        auto& items = preset.Items;
        const auto setValue = [&items, i](const std::string& typed) {
            if (const auto value = Base::ParseNumber<int>(typed)) items[i].Value = *value;
        };
        window.AddRow({ObjectButton(icons, *items[i].CellPattern, {}),
                       {std::to_string(items[i].Value), {}, nullptr, false, setValue},
                       {"Выше",
                        [&items, i, this] {
                            if (i > 0) std::swap(items[i], items[i - 1]);
                            Draw();
                        }},
                       {"Удалить",
                        [&items, i, this] {
                            items.erase(items.begin() + static_cast<std::ptrdiff_t>(i));
                            Draw();
                        }}},
                      80);
    }
}

void EmitEditor::DrawLimits() {
    window.AddLine("Ограничения: всего за игру, одновременно на поле");
    for (std::size_t i = 0; i < limits.size(); ++i) {
        const auto field = [this, i](std::int32_t NObjectsEmitLimit::* value) {
            return ToolWindow::Button{
                std::to_string(limits[i].*value), {}, nullptr, false, [this, i, value](const std::string& typed) {
                    if (const auto number = Base::ParseNumber<int>(typed)) limits[i].*value = *number;
                }};
        };
        window.AddRow({ObjectButton(icons, *limits[i].Pattern, {}),
                       field(&NObjectsEmitLimit::MaxSpawn),
                       field(&NObjectsEmitLimit::MaxOnBoard),
                       {"Удалить",
                        [this, i] {
                            limits.erase(limits.begin() + static_cast<std::ptrdiff_t>(i));
                            Draw();
                        }}},
                      80);
    }
    window.AddRow({{"+ Ограничение", [this] {
                        Choose<CellObjectGroupData>(GetActiveCellObjectGroups(level.Game().Rules()),
                                                    [this](std::shared_ptr<CellObjectGroupData> group) {
                                                        limits.emplace_back(std::move(group), 0, 0);
                                                    });
                    }}});
}

} // namespace Puzzle::Match3
