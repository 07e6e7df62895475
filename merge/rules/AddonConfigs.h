#pragma once

#include "base/NamedClasses.h"
#include "base/Random.h"
#include "engine/content/Config.h"
#include "merge/rules/SaveData.h"

#include <algorithm>

namespace MergeGame {

class Addon;
class ObjectLogic;

/// Item that a generator may create, with its weight in the random choice.
struct ObjectWeights {
    float weight = 1;
    ObjectType objectType = ObjectType::None;
    int objectStage = 0;

    std::string ToString() const;
    /// Compares the items, but not their weights.
    bool AreEqual(const ObjectWeights& second) const {
        return objectType == second.objectType && objectStage == second.objectStage;
    }
    bool Contains(const std::vector<ObjectWeights>& checkList) const {
        return std::ranges::any_of(checkList, [this](auto& entry) { return AreEqual(entry); });
    }
    void Describe(Base::Fields& f) { FIELDS(f, weight, objectType, objectStage); }
};

/// Config of one ability that the items of a stage have. Each class has an Addon class that implements the ability,
/// with the same name without "Config" (but `SpawnerRechargeable…` belongs to `RechargeableSpawner…`).
struct AddonConfig {
    /// Price in coins for freeing the item from a web. If an item has several addons, the highest price counts.
    int webRemovePrice = 0;

    virtual ~AddonConfig() = default;
    virtual void Describe(Base::Fields& f) { FIELDS(f, webRemovePrice); }
    /// Creates the addon of `item`. Restores its state if `saved` contains one.
    std::unique_ptr<Addon> Make(ObjectLogic& item, const ObjectData& saved) const;

    static const Base::NamedClasses<AddonConfig>& Classes();
    /// Returns the position of this kind of addon in the order in which the addons of an item react to a tap.
    std::ptrdiff_t TapOrder() const;
};

/// Returns the entry at `index`. The last entry is also used for all higher indices. Returns a default value for an
/// empty list.
template <class T>
const T& AtOrLast(const std::vector<T>& list, int index) {
    static const T none{};
    if (list.empty()) return none;
    return index < 0 ? list.front() : list[std::min(static_cast<std::size_t>(index), list.size() - 1)];
}

// --- merging

/// Merges two equal items into the next stage of their chain.
struct DefaultMergeAddonConfig final : AddonConfig {
    /// Chance, from 0 to 1, that a merge creates a second item of the new stage, in a bubble.
    float chanceToSpawnBubbledItem = 0.5f;

    void Describe(Base::Fields& f) override;
};

/// Allows the item to appear in a bubble. The bubble can be opened for coins; otherwise it bursts, and the item is
/// lost.
struct BubbleAddonConfig final : AddonConfig {
    int lifetimeSeconds = 120, unlockPrice = 500;

    void Describe(Base::Fields& f) override;
};

/// Piggy: an item that must be fed with certain other items, and then becomes its next stage.
struct MultiMergeAddonConfig final : AddonConfig {
    struct MergeTargetInfo {
        ObjectType objectType = ObjectType::None;
        int stage = 0, targetCount = 1;

        void Describe(Base::Fields& f) { FIELDS(f, objectType, stage, targetCount); }
    };
    std::vector<MergeTargetInfo> TargetInfos;

    void Describe(Base::Fields& f) override;
};

/// Lets the item be fed to piggies of certain chains.
struct MultiMergeTargetAddonConfig final : AddonConfig {
    float chanceToSpawnBubbledItem = 0.5f; // unused, only in older configs
    std::vector<ObjectType> suitableForMergeObjects;

    void Describe(Base::Fields& f) override;
};

// --- generators

/// Common settings of all generators.
struct GeneratorConfig : AddonConfig {
    std::vector<ObjectWeights> objectWeightsList;
    /// If not empty, items are created in this order, again and again, instead of at random. Generators with the same
    /// scriptedIndexerId share their position in the order.
    std::vector<ObjectWeights> scriptedOrder;
    std::string scriptedIndexerId;
    int spawnCountPerUse = 1, spawnEnergyCost = 3;

    // For tools that write scripted orders.
    void AddScriptedObjects(ObjectType type, int stage, int count = 1);
    void Shuffle(Base::Random& chance) { chance.Shuffle(scriptedOrder); }
    /// Logs a random order in which items are as frequent as their weights say.
    void GenerateSequence(Base::Random& chance) const;

    void Describe(Base::Fields& f) override;
};

/// Generator that creates a number of items and then disappears.
struct SpawnerAddonConfig final : GeneratorConfig {
    int maxSpawnCount = 2;

    void Describe(Base::Fields& f) override;
};

/// Common settings of generators that need time to recharge.
struct TimedGeneratorConfig : GeneratorConfig {
    /// Price in coins for skipping a whole recharge. Skipping the rest of one costs a part of it, for each minute that
    /// has begun. The price of a minute is rounded down: if this price is below the number of minutes, skipping is
    /// free. Recharges of more than a minute should last whole minutes: 90 seconds cost twice this price.
    int fullChargeCost = 500;
    std::string cooldownDescriptionKey;

    void Describe(Base::Fields& f) override;
};

/// Generator that needs some time before it is ready, creates a number of items and then disappears.
struct DelayedSpawnerAddonConfig final : TimedGeneratorConfig {
    int maxSpawnCount = 2, delayInSecondsBeforeSpawn = 60;

    void Describe(Base::Fields& f) override;
};

/// Generator that needs some time before it is ready, creates a number of items and then becomes the first stage of its
/// chain.
struct SpawnerMultiMergeableAddonConfig final : TimedGeneratorConfig {
    int maxSpawnCount = 2, delayInSecondsBeforeSpawn = 60;

    void Describe(Base::Fields& f) override;
};

/// Generator that recharges after each charge. The size of charges and the time between them may change from one to the
/// next.
struct SpawnerRechargeableAddonConfig final : TimedGeneratorConfig {
    struct IterationData {
        int maxSpawnCount = 10, cooldown = 10, rechargeCost = 500; // cooldown in seconds

        void Describe(Base::Fields& f) { FIELDS(f, maxSpawnCount, cooldown, rechargeCost); }
    };
    std::vector<IterationData> iterationsData;
    bool increaseFirstSpawnCount = false; // the first charge has increasedFirstSpawnCount items
    int increasedFirstSpawnCount = 140;
    /// Total number of items, after which the generator disappears.
    int spawnToDestroy = 10;
    bool shouldResetIterations = false; // the list starts again after resetIterationsSeconds
    int resetIterationsSeconds = 0;

    /// Returns the settings of a charge. The last entry is used for all later charges.
    const IterationData& GetStagesChargeData(int stageIndex) const { return AtOrLast(iterationsData, stageIndex); }
    void Describe(Base::Fields& f) override;
};

/// Generator whose charges all have the same size and recharge time. It disappears after a total number of items.
struct SpawnerRechargeableLimitedAddonConfig final : TimedGeneratorConfig {
    int maxSpawnCount = 2, coolDownTimeInSeconds = 10, totalSpawnLimit = 40;

    void Describe(Base::Fields& f) override;
};

/// Like SpawnerRechargeableLimitedAddonConfig, but a charge grows once if the player doesn't use it for some time.
struct SpawnerRechargeableLimitedAccumulativeAddonConfig final : TimedGeneratorConfig {
    struct StageInfo {
        int BaseSpawnCount = 2, AccumulatedSpawnCount = 4, SecondsToAccumulate = 60;

        void Describe(Base::Fields& f) { FIELDS(f, BaseSpawnCount, AccumulatedSpawnCount, SecondsToAccumulate); }
    };
    std::vector<StageInfo> stagesInfo;
    int coolDownTimeInSeconds = 10, totalSpawnLimit = 40;

    void Describe(Base::Fields& f) override;
};

/// Generator whose charge grows step by step as long as the player doesn't use it.
struct SpawnerRechargeableAccumulativeAddonConfig final : TimedGeneratorConfig {
    struct StageInfo {
        int SpawnCount = 2, SecondsToAccumulate = 60;

        void Describe(Base::Fields& f) { FIELDS(f, SpawnCount, SecondsToAccumulate); }
    };
    std::vector<StageInfo> stagesInfo;
    int coolDownTimeInSeconds = 10;
    /// Number of items from a single charge after which the generator disappears.
    int spawnToDestroy = 10;

    void Describe(Base::Fields& f) override;
};

/// Item that shortens the recharge of all generators without a blocker, and is used up by that.
struct RechargeAcceleratorAddonConfig final : AddonConfig {
    int seconds = 0; // by which each recharge is shortened

    void Describe(Base::Fields& f) override;
};

} // namespace MergeGame
