/*
 * Links each addon config class with the addon class that implements it, and describes the fields
 * of the configs. A single ordered table serves three purposes: it supplies the named config
 * classes, finds the function that creates an addon, and defines the order in which addons react
 * to a tap. Make() looks up the class of the config in that table, and the function found there
 * builds the addon and restores its saved state. The rest are small tools for writing the scripted
 * orders of generators.
 */
#include "merge/rules/AddonConfigs.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "merge/rules/Generators.h"

#include <cmath>

namespace MergeGame {

namespace {

// The cast is not checked. It holds because the table pairs this function with the typeid of the
// same T::Config, and Make() chooses it by the exact class of the config.
template <class T>
std::unique_ptr<Addon> Begin(const AddonConfig& config, ObjectLogic& item, const ObjectData& saved) {
    auto addon = std::make_unique<T>(item, static_cast<const typename T::Config&>(config));
    addon->Begin(saved);
    return addon;
}

/// All kinds of addons, in the order in which the addons of an item react to a tap.
struct Kinds {
    struct Kind {
        std::type_index config;
        std::unique_ptr<Addon> (*begin)(const AddonConfig& config, ObjectLogic& item, const ObjectData& saved);
    };
    std::vector<Kind> inOrder;
    Base::NamedClasses<AddonConfig> classes;

    // Fills both lists in one step, so that a class known by name also has a function that creates
    // its addon.
    template <class T>
    Kinds& Add() {
        inOrder.push_back({typeid(typename T::Config), Begin<T>});
        classes.Add<typename T::Config>();
        return *this;
    }
    static const Kinds& All();
};

// Built at the first call, so it doesn't depend on the order in which global objects are created.
// The order of the lines matters: SpawnerAddon has position 0 and BubbleAddon 10, so a spawner in
// a bubble has its spawner addon first in tap order. Moving a line changes how items with several
// addons react.
const Kinds& Kinds::All() {
    static const auto kinds = Kinds()
                                  .Add<SpawnerAddon>()
                                  .Add<RechargeableSpawnerAddon>()
                                  .Add<SpawnerMultiMergeableAddon>()
                                  .Add<DefaultMergeAddon>()
                                  .Add<RechargeAcceleratorAddon>()
                                  .Add<MultiMergeAddon>()
                                  .Add<DelayedSpawnerAddon>()
                                  .Add<RechargeableSpawnerLimitedAddon>()
                                  .Add<RechargeableSpawnerLimitedAccumulativeAddon>()
                                  .Add<RechargeableSpawnerAccumulativeAddon>()
                                  .Add<BubbleAddon>()
                                  .Add<MultiMergeTargetAddon>();
    return kinds;
}

} // namespace

const Base::NamedClasses<AddonConfig>& AddonConfig::Classes() { return Kinds::All().classes; }

// AddonConfig has virtual methods, so typeid gives the actual class of the config. A class without
// an entry in the table would get the position after the last one.
std::ptrdiff_t AddonConfig::TapOrder() const {
    const auto& kinds = Kinds::All().inOrder;
    return std::ranges::find(kinds, std::type_index(typeid(*this)), &Kinds::Kind::config) - kinds.begin();
}

// Uses the position as an index without a check, so each config class that can be created needs an
// entry in Kinds::All().
std::unique_ptr<Addon> AddonConfig::Make(ObjectLogic& item, const ObjectData& saved) const {
    return Kinds::All().inOrder[std::size_t(TapOrder())].begin(*this, item, saved);
}

// --- merging

void DefaultMergeAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, chanceToSpawnBubbledItem);
}

void BubbleAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, lifetimeSeconds, unlockPrice);
}

void MultiMergeAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, TargetInfos);
}

void MultiMergeTargetAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, chanceToSpawnBubbledItem, suitableForMergeObjects);
}

// --- generators

std::string ObjectWeights::ToString() const { return Base::Format("ObjectWeights {0} | {1}", objectType, objectStage); }

// A count of zero or less adds nothing. The weight of 1 is just a filler, as a scripted order goes
// by position.
void GeneratorConfig::AddScriptedObjects(ObjectType type, int stage, int count) {
    scriptedOrder.insert(scriptedOrder.end(), static_cast<std::size_t>(std::max(0, count)), {1, type, stage});
}

// Each item is entered as often as twice its weight, rounded: weights of 1.5 and 0.5 give 3
// entries and 1. Weights that round to zero, such as 0.2, and negative ones leave the item out.
// The pointers refer to objectWeightsList, which must not change until the order is logged.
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

// Each level describes its base first and then just its own fields, so webRemovePrice arrives here
// by way of GeneratorConfig.
void TimedGeneratorConfig::Describe(Base::Fields& f) {
    GeneratorConfig::Describe(f);
    FIELDS(f, fullChargeCost, cooldownDescriptionKey);
}

void SpawnerAddonConfig::Describe(Base::Fields& f) {
    GeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount);
}

void DelayedSpawnerAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount, delayInSecondsBeforeSpawn);
}

void SpawnerMultiMergeableAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount, delayInSecondsBeforeSpawn);
}

void SpawnerRechargeableAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, iterationsData, increaseFirstSpawnCount, increasedFirstSpawnCount, spawnToDestroy, shouldResetIterations,
           resetIterationsSeconds);
}

void SpawnerRechargeableLimitedAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, maxSpawnCount, coolDownTimeInSeconds, totalSpawnLimit);
}

void SpawnerRechargeableLimitedAccumulativeAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, stagesInfo, coolDownTimeInSeconds, totalSpawnLimit);
}

// This stagesInfo has another entry type than the one in the class above: a single SpawnCount for
// each step instead of a base and an accumulated count.
void SpawnerRechargeableAccumulativeAddonConfig::Describe(Base::Fields& f) {
    TimedGeneratorConfig::Describe(f);
    FIELDS(f, stagesInfo, coolDownTimeInSeconds, spawnToDestroy);
}

void RechargeAcceleratorAddonConfig::Describe(Base::Fields& f) {
    AddonConfig::Describe(f);
    FIELDS(f, seconds);
}

} // namespace MergeGame
