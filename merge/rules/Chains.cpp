/*
 * Finds the skin data of item chains and blockers by stage and board skin, and passes the fields
 * of their configs to Base::Fields. Both GetSkinsData methods search through SkinOf and return
 * references, either into the config's own lists or to one shared empty entry, so a result must
 * not outlive its config. Chains also tidy their addon lists in Loaded, which changes the stages
 * in place.
 */
#include "merge/rules/Chains.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace MergeGame {

namespace {

// Stands for "not found" and is recognized by its address, so return it by reference, never as a
// copy.
const SkinsData NoSkin;

// An exact match wins over the entry for None, wherever the two stand in the list.
const SkinsData& SkinOf(const std::vector<SkinsData>& list, MergeSkinType skin) {
    auto entry = std::ranges::find(list, skin, &SkinsData::skinType);
    if (entry == list.end()) entry = std::ranges::find(list, MergeSkinType::None, &SkinsData::skinType);
    return entry == list.end() ? NoSkin : *entry;
}

} // namespace

void SkinsData::Describe(Base::Fields& f) {
    FIELDS(f, skinType, icon, iconShadow, destroyFx, highlightStarFx, getOffStarFx, itemNameKey,
           itemDefaultDescriptionKey);
}

const Base::NamedClasses<AbilityConfig>& AbilityConfig::Classes() {
    static const auto classes = Base::NamedClasses<AbilityConfig>().Add<SpawnAbilityConfig>().Add<DamageApplyConfig>();
    return classes;
}

void SpawnAbilityConfig::Describe(Base::Fields& f) {
    AbilityConfig::Describe(f);
    FIELDS(f, objectWeightsList, spawnCountPerUse, maxSpawnCount);
}

void DamageApplyConfig::Describe(Base::Fields& f) {
    AbilityConfig::Describe(f);
    FIELDS(f, pattern);
}

void ObjectStage::Describe(Base::Fields& f) {
    FIELDS(f, skinsData, view, canBeDeleted, showInChainsPopup, abilitiesConfigs, addonConfigs);
}

const ObjectStage* ObjectStagesConfig::FindStage(int stage) const {
    if (stage >= 0 && stage <= MaxStage()) return &Stages[std::size_t(stage)];
    Engine::Log::Error(Base::Format("No Data found for index={0} in {1}. ObjectType={2}", stage, name, Type));
    return nullptr;
}

const SkinsData& ObjectStagesConfig::GetSkinsData(int stage, MergeSkinType skin) const {
    const ObjectStage* const data = FindStage(stage);
    const SkinsData& found = data ? SkinOf(data->skinsData, skin) : NoSkin;
    // A missing stage was already logged by FindStage, so only a missing skin is reported here.
    if (data && &found == &NoSkin) Engine::Log::Error(Base::Format("No data found for skinType={0}", skin));
    return found;
}

const std::string& ObjectStagesConfig::GetChainNameKey(MergeSkinType skin) const {
    const auto entry = std::ranges::find(chainSkinsData, skin, &ChainSkinsData::skinType);
    // Unlike SkinOf, this doesn't try an entry for None; the chain's own key is the fallback.
    return entry == chainSkinsData.end() ? chainNameKey : entry->chainNameKey;
}

void ObjectStagesConfig::Loaded() {
    for (ObjectStage& stage : Stages) {
        auto& addons = stage.addonConfigs;
        // Must come first, since the projection below dereferences every addon.
        std::erase(addons, nullptr);
        const auto order = [](auto& addon) { return addon->TapOrder(); };
        // Sorting makes equal orders neighbours, as unique needs, and its stability keeps the
        // addon listed first: orders 2, 1, 2 become 1, 2, 2, and the last is dropped.
        std::ranges::stable_sort(addons, {}, order);
        const auto duplicates = std::ranges::unique(addons, {}, order);
        if (!duplicates.empty()) Engine::Log::Error(Base::Format("A stage of {0} has two addons of one kind", name));
        addons.erase(duplicates.begin(), duplicates.end());
    }
}

void ObjectStagesConfig::Describe(Base::Fields& f) {
    f("ObjectType", Type);
    FIELDS(f, chainNameKey, chainSkinsData, Stages);
}

void ObjectBlockerStagesConfig::Stage::Describe(Base::Fields& f) {
    FIELDS(f, skinsData, view, objectHideActionType, constrains, soundsAndHapticConfig);
}

const SkinsData& ObjectBlockerStagesConfig::GetSkinsData(int stage, MergeSkinType skin) const {
    const int lastStage = static_cast<int>(Stages.size()) - 1;
    // With three stages, -1 gives stage 0 and 5 gives stage 2. The check for an empty list has to
    // precede clamp, whose upper bound may not be below the lower one.
    return lastStage < 0 ? NoSkin : SkinOf(Stages[std::size_t(std::clamp(stage, 0, lastStage))].skinsData, skin);
}

void ObjectBlockerStagesConfig::Describe(Base::Fields& f) {
    f("BlockerType", Type);
    FIELDS(f, Stages);
}

} // namespace MergeGame
