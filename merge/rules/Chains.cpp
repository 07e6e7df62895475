#include "merge/rules/Chains.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace MergeGame {

namespace {

const SkinsData NoSkin;

const SkinsData& SkinOf(const std::vector<SkinsData>& all, MergeSkinType skin) {
    auto own = std::ranges::find(all, skin, &SkinsData::skinType);
    if (own == all.end()) own = std::ranges::find(all, MergeSkinType::None, &SkinsData::skinType);
    return own == all.end() ? NoSkin : *own;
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
    const ObjectStage* const own = FindStage(stage);
    const SkinsData& found = own ? SkinOf(own->skinsData, skin) : NoSkin;
    if (own && &found == &NoSkin) Engine::Log::Error(Base::Format("No data found for skinType={0}", skin));
    return found;
}

const std::string& ObjectStagesConfig::GetChainNameKey(MergeSkinType skin) const {
    const auto own = std::ranges::find(chainSkinsData, skin, &ChainSkinsData::skinType);
    return own == chainSkinsData.end() ? chainNameKey : own->chainNameKey;
}

void ObjectStagesConfig::Loaded() {
    for (ObjectStage& stage : Stages) {
        auto& addons = stage.addonConfigs;
        std::erase(addons, nullptr);
        const auto place = [](auto& addon) { return addon->Place(); };
        std::ranges::stable_sort(addons, {}, place);
        const auto twins = std::ranges::unique(addons, {}, place);
        if (!twins.empty()) Engine::Log::Error(Base::Format("A stage of {0} has two addons of one kind", name));
        addons.erase(twins.begin(), twins.end());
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
    const int last = static_cast<int>(Stages.size()) - 1;
    return last < 0 ? NoSkin : SkinOf(Stages[std::size_t(std::clamp(stage, 0, last))].skinsData, skin);
}

void ObjectBlockerStagesConfig::Describe(Base::Fields& f) {
    f("BlockerType", Type);
    FIELDS(f, Stages);
}

} // namespace MergeGame
