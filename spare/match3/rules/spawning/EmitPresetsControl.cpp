/*
 * Turns the spawner settings of a board into a tree of named fields, and an edited tree back into
 * settings. ConfigurationType describes the tree. GetConfiguration creates one and lets Fill write
 * the presets into it, while SetConfiguration lets Read build new presets from it. These sides are
 * tied together only by field names given as strings, so a field that is renamed or added in one
 * of them must be changed in the others as well.
 */
#include "spare/match3/rules/spawning/EmitPresetsControl.h"

#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/tools/EntityEnums.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

using namespace AbstractData;
using Objects = IEmitPreset::Objects;
using Struct = std::shared_ptr<StructValue>;

constexpr int Unlimited = std::numeric_limits<int>::max();

// Builds the record for one kind of preset. The two kinds differ only in the type of their
// elements, which lets Fill and Read treat Id and LikelyObjects alike for both.
std::shared_ptr<StructType> PresetType(const char* name, const char* humanName, std::shared_ptr<StructType> element,
                                       const char* elementsHumanName, const std::shared_ptr<IType>& object) {
    auto preview = std::make_shared<StructType>("PreviewElement", "Предпоказанный объект");
    preview->AddField("ObjectType", "Тип объекта", object);
    auto preset = std::make_shared<StructType>(name, humanName);
    preset->AddField("Id", "id", std::make_shared<GuidType>());
    preset->AddField("Elements", elementsHumanName,
                     std::make_shared<ListType>(std::move(element), "Список", Unlimited));
    preset->AddField("LikelyObjects", "Предпоказанные объекты",
                     std::make_shared<ListType>(std::move(preview), "Объект", Unlimited));
    return preset;
}

// Builds a new description on each call, because the objects and groups to choose from depend on
// the rules of the game. SetConfiguration therefore compares descriptions with Equals and not by
// pointer.
std::shared_ptr<StructType> ConfigurationType(const GameRules& rules) {
    const auto object = std::make_shared<CellObjectEnumValueType>(GetActiveCellObjectDatas(rules));
    auto chance = std::make_shared<StructType>("EmitChance", "Шансы выдачи");
    chance->AddField("ObjectType", "Объект", object);
    chance->AddField("Chance", "Шанс", std::make_shared<IntType>(1, 999, 100));
    auto cycleElement = std::make_shared<StructType>("EmitCyclic", "Параметры выдачи");
    cycleElement->AddField("ObjectType", "Объект", object);
    const auto chances = PresetType("EmitChance", "Вероятностный", chance, "Шансы", object);
    const auto cycle = PresetType("EmitCyclic", "Циклический", cycleElement, "Циклы", object);

    auto limit = std::make_shared<StructType>("Limit", "Ограничения");
    limit->AddField("Group", "Группа",
                    std::make_shared<CellObjectGroupEnumValueType>(true, GetActiveCellObjectGroups(rules)));
    limit->AddField("SpawnLimit", "Максимум за игру", std::make_shared<IntType>(0, 1000, 0));
    limit->AddField("BoardLimit", "Максимум на поле", std::make_shared<IntType>(0, 100, 0));

    // The types of the elements are in the order of EmitPresetType.
    auto presets = std::make_shared<ListType>(chances, "Случайный", Unlimited);
    // AddTo picks the element type by index: 0 is the type given to the constructor, 1 is this
    // one. GetConfiguration passes preset->Type() as the index, so a new kind of preset must be
    // added at the position of its enum value.
    presets->AddElementType(cycle, "Циклический");
    auto root = std::make_shared<StructType>("GlobalEmitConfigure", "Настройка пресетов");
    // This field has one fixed type, so the default preset can't be cyclic. SetConfiguration reads
    // it as an EmitChancePreset without looking at its type name.
    root->AddField("DefaultPreset", "По умолчанию", chances);
    root->AddField("Presets", "Пресеты", presets);
    root->AddField("Limits", "Ограничения", std::make_shared<ListType>(limit, "Ограничение", Unlimited));
    return root;
}

/// Adds an element to a list of the record. `elementType` is an index, for lists with elements of several types.
StructValue& AddTo(const StructValue& record, const char* list, int elementType = 0) {
    // The record is const, but the values that Field returns can still be changed. Fill relies on
    // this, too.
    return *Field<ListValue>(record, list).AddNew<StructValue>(elementType);
}

template <class Read>
void ForEachIn(const StructValue& record, const char* list, Read&& read) {
    for (auto& element : Field<ListValue>(record, list).Elements()) read(*As<StructValue>(element));
}

// Appends to the lists, so the record must be new. Its type must also fit the kind of the preset,
// because the fields of the elements differ.
void Fill(const StructValue& record, const IEmitPreset& preset) {
    Field<GuidValue>(record, "Id").Data = preset.Id;
    if (const auto* chances = dynamic_cast<const EmitChancePreset*>(&preset)) {
        for (auto& chance : chances->Chances) {
            const StructValue& element = AddTo(record, "Elements");
            Field<CellObjectEnumValue>(element, "ObjectType").SetData(*chance->ObjectPattern);
            Field<IntValue>(element, "Chance").SetData(chance->Weight);
        }
    } else {
        // The cast to a reference throws std::bad_cast for a preset that is neither of the two
        // kinds.
        for (auto& object : *dynamic_cast<const EmitCyclicPreset&>(preset).CellObjectDatas)
            Field<CellObjectEnumValue>(AddTo(record, "Elements"), "ObjectType").SetData(*object);
    }
    for (auto& object : preset.LikelyObjects)
        Field<CellObjectEnumValue>(AddTo(record, "LikelyObjects"), "ObjectType").SetData(*object);
}

// Works for LikelyObjects and for the elements of a cyclic preset, because both have a field
// ObjectType. Order and duplicates are kept.
Objects ObjectsIn(const StructValue& record, const char* list) {
    Objects objects;
    ForEachIn(record, list, [&](const StructValue& element) {
        objects.push_back(Field<CellObjectEnumValue>(element, "ObjectType").Data());
    });
    return objects;
}

// Reverses Fill. The caller chooses the kind of preset, and `if constexpr` compiles only the
// branch for that kind.
template <class Preset>
std::shared_ptr<Preset> Read(const StructValue& record) {
    auto preset = std::make_shared<Preset>();
    preset->Id = Field<GuidValue>(record, "Id").Data;
    preset->LikelyObjects = ObjectsIn(record, "LikelyObjects");
    if constexpr (std::is_same_v<Preset, EmitCyclicPreset>)
        *preset->CellObjectDatas = ObjectsIn(record, "Elements");
    else
        ForEachIn(record, "Elements", [&](const StructValue& element) {
            // A chance below 1 is raised to 1: 0 becomes 1, while 50 stays 50.
            preset->Chances.push_back(
                std::make_shared<EmitChanceData>(std::max(Field<IntValue>(element, "Chance").Data(), 1),
                                                 Field<CellObjectEnumValue>(element, "ObjectType").Data()));
        });
    return preset;
}

} // namespace

// Returns null if the board has no component for these settings. Otherwise the result is a new
// tree, and changes to it reach the game only through SetConfiguration.
Struct EmitPresetsControl::GetConfiguration(Game& game) {
    const auto* component = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    if (!component) return nullptr;
    Struct root = ConfigurationType(game.Rules())->New();
    Fill(Field<StructValue>(*root, "DefaultPreset"), component->DefaultPreset());
    for (auto& preset : component->Presets()) Fill(AddTo(*root, "Presets", static_cast<int>(preset->Type())), *preset);
    for (auto& limit : component->Data().Limits) {
        const StructValue& record = AddTo(*root, "Limits");
        Field<CellObjectGroupEnumValue>(record, "Group").SetData(*limit->Pattern);
        Field<IntValue>(record, "SpawnLimit").SetData(limit->MaxSpawn);
        Field<IntValue>(record, "BoardLimit").SetData(limit->MaxOnBoard);
    }
    return root;
}

// Returns false and changes nothing if the component or the value is missing, or if the value was
// made for another description, for example one with other fields. The code below depends on this
// check, because it finds fields by name.
bool EmitPresetsControl::SetConfiguration(Game& game, const Struct& value) {
    auto* component = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    if (!component || !value || !value->Type()->Equals(*ConfigurationType(game.Rules()))) return false;
    // Everything is read into a new object that replaces the old settings only at the end. If
    // reading throws, the component still has its old settings.
    auto data = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    data->DefaultPreset = Read<EmitChancePreset>(Field<StructValue>(*value, "DefaultPreset"));
    ForEachIn(*value, "Presets", [&](const StructValue& record) {
        // Each type name other than EmitCyclic is read as a chance preset, so a third kind would
        // need its own branch here.
        if (std::static_pointer_cast<StructType>(record.Type())->TypeName() == "EmitCyclic")
            data->Presets.push_back(Read<EmitCyclicPreset>(record));
        else
            data->Presets.push_back(Read<EmitChancePreset>(record));
    });
    ForEachIn(*value, "Limits", [&](const StructValue& record) {
        data->Limits.push_back(std::make_shared<NObjectsEmitLimit>(
            Field<CellObjectGroupEnumValue>(record, "Group").Data(), Field<IntValue>(record, "SpawnLimit").Data(),
            Field<IntValue>(record, "BoardLimit").Data()));
    });
    component->ChangeData(std::move(data));
    return true;
}

} // namespace Puzzle::Match3
