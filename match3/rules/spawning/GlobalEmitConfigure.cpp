/*
 * Holds the spawn configuration of a board: a default preset, further presets found by id, and the
 * limits. The constructor drops pieces that can't be created, then OnInit() builds the limit
 * counters. The default preset in force is kept apart from the data, so that it can be replaced by
 * one with changed chances while the stored one keeps its own.
 */
#include "match3/rules/spawning/GlobalEmitConfigure.h"

#include "match3/rules/board/Chip.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <limits>

namespace Puzzle::Match3 {

namespace {

// The pointer to member selects which list of the settings is gathered, so both functions below
// share one walk over the features. Entries follow the order of the features, and repeated ones
// stay.
template <class T>
std::vector<T> FromEmitSettings(const GameRules& rules, std::vector<T> EmitSettingsFeatureParameter::*list) {
    std::vector<T> values;
    for (const ICellObjectFeature* feature : rules.CellObjectFeatures)
        for (auto* settings : feature->GetAllParameters<EmitSettingsFeatureParameter>())
            values.insert(values.end(), (settings->*list).begin(), (settings->*list).end());
    return values;
}

} // namespace

std::vector<std::shared_ptr<ICellObjectData>> GetActiveCellObjectDatas(const GameRules& rules) {
    return FromEmitSettings(rules, &EmitSettingsFeatureParameter::SpawnableObjects);
}

std::vector<std::shared_ptr<CellObjectGroupData>> GetActiveCellObjectGroups(const GameRules& rules) {
    return FromEmitSettings(rules, &EmitSettingsFeatureParameter::LimitGroups);
}

void GlobalEmitConfigureBoardComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddRequired(DefaultPreset);
    s.AddAny(Presets);
    if (s.Version() >= 1) s.AddAny(Limits);
    if (s.IsWriter()) return;
    std::erase(Presets, nullptr);
    std::erase(Limits, nullptr);
}

IGlobalEmitConfigureBoardComponent::IGlobalEmitConfigureBoardComponent(const Origin& origin) : BoardComponent(origin) {
    // Objects without a feature can't be created. A spawner that waits for one would keep the board unstable for ever.
    const auto isKnown = [this](const ICellObjectData& object) {
        if (game.Rules().CellObjectFeatures.Find(object.TypeId())) return true;
        Debug::Error([&] { return "No spawner makes " + object.EntityTypeId().ToString() + ": it has no feature"; });
        return false;
    };
    Data().DefaultPreset->KeepOnly(isKnown);
    for (auto& preset : Data().Presets) preset->KeepOnly(isKnown);
    defaultPreset = Data().DefaultPreset;
}

void IGlobalEmitConfigureBoardComponent::OnInit() {
    BoardComponent::OnInit();
    // In the editor, `limits` stays null, which is why AddState() checks it.
    if (!game.IsEditorMode()) limits = std::make_unique<EmitLimitApplicator>(game.Board(), Data().Limits);
}

const IEmitPreset* IGlobalEmitConfigureBoardComponent::GetEmitPreset(std::string_view id) const {
    const int index = GetEmitPresetIndex(id);
    return index < 0 ? nullptr : Presets()[static_cast<std::size_t>(index - 1)].get();
}

int IGlobalEmitConfigureBoardComponent::GetEmitPresetIndex(std::string_view id) const {
    const auto found = std::ranges::find(Presets(), id, [](auto& preset) -> std::string_view { return preset->Id; });
    // The index counts from 1, so GetEmitPreset() subtracts 1 to get the position in the list. If
    // several presets have the same id, the first one is found.
    return found == Presets().end() ? -1 : static_cast<int>(found - Presets().begin()) + 1;
}

std::int32_t IGlobalEmitConfigureBoardComponent::GetBoardObjectSpawnLimit(const CellObjectGroupData& groupData) const {
    const auto spawns = [&](auto& preset) { return preset->CanSpawnObjectType(groupData); };
    // This comes before the limits, so a limited group that no preset makes gives 0 and not its
    // MaxSpawn. A group that is made but not limited gives the largest value of the type.
    if (!std::ranges::any_of(Presets(), spawns) && !spawns(defaultPreset)) return 0;
    for (auto& limit : Data().Limits)
        if (const auto maxSpawn = limit->TryGetLimitOnGroup(groupData)) return *maxSpawn;
    return std::numeric_limits<std::int32_t>::max();
}

std::vector<Color> IGlobalEmitConfigureBoardComponent::GetPresetsColors() const {
    std::vector<Color> colors;
    for (auto& chance : defaultPreset->Chances)
        if (dynamic_cast<const ChipCellObjectData*>(chance->ObjectPattern.get()))
            colors.push_back(ColorOf(*chance->ObjectPattern));
    return colors;
}

void IGlobalEmitConfigureBoardComponent::ChangeData(std::shared_ptr<GlobalEmitConfigureBoardComponentData> data) {
    // Read before `data` is moved from in the next line. Changes made by
    // IncrementRandomItemsChances() end here, as the default is taken from the new data.
    defaultPreset = data->DefaultPreset;
    UpdateData(std::move(data));
    ConfigurationChanged.Raise();
}

void IGlobalEmitConfigureBoardComponent::IncrementRandomItemsChances(IEmitPreset::Objects filter, Fixed factor) {
    // IncrementFirstItemChances() prefers the first of equally likely pieces, so the shuffle makes
    // that choice random. `filter` is a copy, and the caller's list keeps its order.
    game.RandomShuffle(filter);
    // Each call starts from the chances in force, so the factors multiply: two calls with 0.5 turn
    // a weight of 40 into 10 if the piece is not the favourite in either.
    defaultPreset = std::make_shared<EmitChancePreset>(defaultPreset->IncrementFirstItemChances(filter, factor));
    DefaultPresetChanged.Raise();
}

void IGlobalEmitConfigureBoardComponent::AddState(StateDigest& digest) const {
    // The comparison is by pointer: a replaced preset is a new object, even if its chances are
    // equal.
    if (defaultPreset != Data().DefaultPreset) digest.Add(*defaultPreset);
    if (limits) limits->AddState(digest);
}

void GlobalEmitConfigureBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    if (s.Version() >= 1) s.AddRequired(Default);
}

void GlobalEmitConfigureBoardComponentFeature::CheckComponentState(const IGlobalEmitConfigureBoardComponent& component,
                                                                   ProblemList& reporter) const {
    component.DefaultPreset().Validate("Default Preset", reporter);
    // Counted up before use, so the numbers in the messages start at 1.
    int number = 0;
    for (auto& preset : component.Presets())
        preset->Validate("Preset with number " + std::to_string(++number), reporter);
    for (auto& limit : component.Data().Limits) limit->Validate(reporter);
}

void IncrementFirstObjectChanceCommand::Execute(Game& game) const {
    auto* configuration = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    if (configuration) configuration->IncrementRandomItemsChances(Filter, Increment);
}

} // namespace Puzzle::Match3
