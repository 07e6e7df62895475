#include "merge/rules/AddonConfigs.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "merge/rules/Generators.h"

#include <cmath>

namespace MergeGame {

namespace {

template <class T>
std::unique_ptr<Addon> Begin(const typename T::Config& config, ObjectLogic& item, const ObjectData& saved) {
    auto addon = std::make_unique<T>(item, config);
    addon->Begin(saved);
    return addon;
}

} // namespace

const Base::NamedClasses<AddonConfig>& AddonConfig::Classes() {
    static const auto classes = Base::NamedClasses<AddonConfig>()
                                    .Add<DefaultMergeAddonConfig>()
                                    .Add<BubbleAddonConfig>()
                                    .Add<MultiMergeAddonConfig>()
                                    .Add<MultiMergeTargetAddonConfig>()
                                    .Add<SpawnerAddonConfig>()
                                    .Add<DelayedSpawnerAddonConfig>()
                                    .Add<SpawnerMultiMergeableAddonConfig>()
                                    .Add<SpawnerRechargeableAddonConfig>()
                                    .Add<SpawnerRechargeableLimitedAddonConfig>()
                                    .Add<SpawnerRechargeableLimitedAccumulativeAddonConfig>()
                                    .Add<SpawnerRechargeableAccumulativeAddonConfig>()
                                    .Add<RechargeAcceleratorAddonConfig>();
    return classes;
}

std::ptrdiff_t AddonConfig::Place() const {
    static constexpr std::string_view order[] = {"SpawnerAddonConfig",
                                                 "SpawnerRechargeableAddonConfig",
                                                 "SpawnerMultiMergeableAddonConfig",
                                                 "DefaultMergeAddonConfig",
                                                 "RechargeAcceleratorAddonConfig",
                                                 "MultiMergeAddonConfig",
                                                 "DelayedSpawnerAddonConfig",
                                                 "SpawnerRechargeableLimitedAddonConfig",
                                                 "SpawnerRechargeableLimitedAccumulativeAddonConfig",
                                                 "SpawnerRechargeableAccumulativeAddonConfig",
                                                 "BubbleAddonConfig",
                                                 "MultiMergeTargetAddonConfig"};
    return std::ranges::find(order, Classes().NameOf(*this)) - std::begin(order);
}

// --- merging

void DefaultMergeAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, chanceToSpawnBubbledItem);
}
std::unique_ptr<Addon> DefaultMergeAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<DefaultMergeAddon>(*this, item, saved);
}

void BubbleAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, lifetimeSeconds, unlockPrice);
}
std::unique_ptr<Addon> BubbleAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<BubbleAddon>(*this, item, saved);
}

void MultiMergeAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, TargetInfos);
}
std::unique_ptr<Addon> MultiMergeAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<MultiMergeAddon>(*this, item, saved);
}

void MultiMergeTargetAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, chanceToSpawnBubbledItem, suitableForMergeObjects);
}
std::unique_ptr<Addon> MultiMergeTargetAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<MultiMergeTargetAddon>(*this, item, saved);
}

// --- generators

std::string ObjectWeights::ToString() const { return Base::Format("ObjectWeights {0} | {1}", objectType, objectStage); }

void GeneratorConfig::AddScriptedObjects(ObjectType type, int stage, int count) {
    scriptedOrder.insert(scriptedOrder.end(), static_cast<std::size_t>(std::max(0, count)), {1, type, stage});
}

void GeneratorConfig::GenerateSequence(Base::Random& chance) const {
    std::vector<const ObjectWeights*> order;
    for (const ObjectWeights& entry : objectWeightsList)
        order.insert(order.end(), static_cast<std::size_t>(std::max(0.0f, std::nearbyint(2 * entry.weight))), &entry);
    chance.Shuffle(order);
    for (const ObjectWeights* entry : order) Engine::Log::Error(entry->ToString());
}

void GeneratorConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, objectWeightsList, scriptedOrder, scriptedIndexerId, spawnCountPerUse, spawnEnergyCost);
}

void TimedGeneratorConfig::Describe(Base::Fields& f) {
    GeneratorConfig::Describe(f);
    FIELDS(f, fullChargeCost, cooldownDescriptionKey);
}

void SpawnerAddonConfig::Describe(Base::Fields& f) {
    GeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount);
}
std::unique_ptr<Addon> SpawnerAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<SpawnerAddon>(*this, item, saved);
}

void DelayedSpawnerAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount, delayInSecondsBeforeSpawn);
}
std::unique_ptr<Addon> DelayedSpawnerAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<DelayedSpawnerAddon>(*this, item, saved);
}

void SpawnerMultiMergeableAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount, delayInSecondsBeforeSpawn);
}
std::unique_ptr<Addon> SpawnerMultiMergeableAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<SpawnerMultiMergeableAddon>(*this, item, saved);
}

void SpawnerRechargeableAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, iterationsData, increaseFirstSpawnCount, increasedFirstSpawnCount, spawnToDestroy, shouldResetIterations,
           resetIterationsSeconds);
}
std::unique_ptr<Addon> SpawnerRechargeableAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<RechargeableSpawnerAddon>(*this, item, saved);
}

void SpawnerRechargeableLimitedAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount, coolDownTimeInSeconds, totalSpawnLimit);
}
std::unique_ptr<Addon> SpawnerRechargeableLimitedAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<RechargeableSpawnerLimitedAddon>(*this, item, saved);
}

void SpawnerRechargeableLimitedAccumulativeAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, stagesInfo, coolDownTimeInSeconds, totalSpawnLimit);
}
std::unique_ptr<Addon> SpawnerRechargeableLimitedAccumulativeAddonConfig::Make(ObjectLogic& item,
                                                                               const ObjectData& saved) const {
    return Begin<RechargeableSpawnerLimitedAccumulativeAddon>(*this, item, saved);
}

void SpawnerRechargeableAccumulativeAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, stagesInfo, coolDownTimeInSeconds, spawnToDestroy);
}
std::unique_ptr<Addon> SpawnerRechargeableAccumulativeAddonConfig::Make(ObjectLogic& item,
                                                                        const ObjectData& saved) const {
    return Begin<RechargeableSpawnerAccumulativeAddon>(*this, item, saved);
}

void RechargeAcceleratorAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, seconds);
}
std::unique_ptr<Addon> RechargeAcceleratorAddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Begin<RechargeAcceleratorAddon>(*this, item, saved);
}

} // namespace MergeGame
