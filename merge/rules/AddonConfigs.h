#pragma once

#include "base/NamedClasses.h"
#include "base/Random.h"
#include "engine/content/Config.h"
#include "merge/rules/SaveData.h"

#include <algorithm>

namespace MergeGame {

class Addon;
class ObjectLogic;

/// Something that a generator may make, and how often it does.
struct ObjectWeights {
    float weight = 1;
    ObjectType objectType = ObjectType::None;
    int objectStage = 0;

    std::string ToString() const;
    /// Whatever their weights.
    bool AreEqual(const ObjectWeights& second) const {
        return objectType == second.objectType && objectStage == second.objectStage;
    }
    bool Contains(const std::vector<ObjectWeights>& checkList) const {
        return std::ranges::any_of(checkList, [this](auto& entry) { return AreEqual(entry); });
    }
    void Describe(Base::Fields& f) { FIELDS(f, weight, objectType, objectStage); }
};

/// What the items of a stage can do, with the figures that designers set. Each class here has an addon of the same name
/// without "Config", which does it ("SpawnerRechargeable…" makes a `RechargeableSpawner…`).
struct AddonConfig {
    /// Coins that it costs to free the item from a web.
    int webRemovePrice = 0;

    virtual ~AddonConfig() = default;
    virtual void Describe(Base::Fields& f) { FIELDS(f, webRemovePrice); }
    /// Creates the addon of `item`, with its state if `saved` has one.
    std::unique_ptr<Addon> Make(ObjectLogic& item, const ObjectData& saved) const;

    static const Base::NamedClasses<AddonConfig>& Classes();
    /// An item asks its addons in this order.
    std::ptrdiff_t Place() const;
};

/// What designers have set for one of several times. The last one goes on for ever.
template <class T>
const T& AtOrLast(const std::vector<T>& list, int index) {
    static const T none{};
    if (list.empty()) return none;
    return index < 0 ? list.front() : list[std::min(static_cast<std::size_t>(index), list.size() - 1)];
}

// --- merging

/// Two equal items become the next of their chain.
struct DefaultMergeAddonConfig final : AddonConfig {
    /// That the merge brings a second one, in a bubble.
    float chanceToSpawnBubbledItem = 0.5f;

    void Describe(Base::Fields& f) override;
};

/// Comes in a bubble that costs coins to open and does not last.
struct BubbleAddonConfig final : AddonConfig {
    int lifetimeSeconds = 120, unlockPrice = 500;

    void Describe(Base::Fields& f) override;
};

/// A piggy: it wants certain items, and becomes its next stage when it has got them all.
struct MultiMergeAddonConfig final : AddonConfig {
    struct MergeTargetInfo {
        ObjectType objectType = ObjectType::None;
        int stage = 0, targetCount = 1;

        void Describe(Base::Fields& f) { FIELDS(f, objectType, stage, targetCount); }
    };
    std::vector<MergeTargetInfo> TargetInfos;

    void Describe(Base::Fields& f) override;
};

/// Can be fed to piggies of these chains.
struct MultiMergeTargetAddonConfig final : AddonConfig {
    float chanceToSpawnBubbledItem = 0.5f; // older configs have it, and nothing comes of it
    std::vector<ObjectType> suitableForMergeObjects;

    void Describe(Base::Fields& f) override;
};

// --- generators

/// What all generators have in common.
struct GeneratorConfig : AddonConfig {
    std::vector<ObjectWeights> objectWeightsList;
    /// Comes in this order, again and again, in place of what chance would bring. Generators that name the same indexer
    /// share their place in it.
    std::vector<ObjectWeights> scriptedOrder;
    std::string scriptedIndexerId;
    int spawnCountPerUse = 1, spawnEnergyCost = 3;

    // For those who write such orders.
    void AddScriptedObjects(ObjectType type, int stage, int count = 1);
    void Shuffle(Base::Random& chance) { chance.Shuffle(scriptedOrder); }
    /// Logs an order in which things come as often as chance would bring them.
    void GenerateSequence(Base::Random& chance) const;

    void Describe(Base::Fields& f) override;
};

/// Gives so many items and is gone.
struct SpawnerAddonConfig final : GeneratorConfig {
    int maxSpawnCount = 2;

    void Describe(Base::Fields& f) override;
};

/// Generators that must rest now and then.
struct TimedGeneratorConfig : GeneratorConfig {
    /// Coins for a whole rest; what is left of it costs its share.
    int fullChargeCost = 500;
    std::string cooldownDescriptionKey;

    void Describe(Base::Fields& f) override;
};

/// Needs some time first, gives so many items and is gone.
struct DelayedSpawnerAddonConfig final : TimedGeneratorConfig {
    int maxSpawnCount = 2, delayInSecondsBeforeSpawn = 60;

    void Describe(Base::Fields& f) override;
};

/// Needs some time first, gives so many items and then becomes the first stage of its chain.
struct SpawnerMultiMergeableAddonConfig final : TimedGeneratorConfig {
    int maxSpawnCount = 2, delayInSecondsBeforeSpawn = 60;

    void Describe(Base::Fields& f) override;
};

/// The main kind: rests after each charge, and charges and rests change from one to the next.
struct SpawnerRechargeableAddonConfig final : TimedGeneratorConfig {
    struct IterationData {
        int maxSpawnCount = 10, cooldown = 10, rechargeCost = 500;

        void Describe(Base::Fields& f) { FIELDS(f, maxSpawnCount, cooldown, rechargeCost); }
    };
    std::vector<IterationData> iterationsData;
    bool increaseFirstSpawnCount = false;
    int increasedFirstSpawnCount = 140;
    /// Items in all, after which it is gone.
    int spawnToDestroy = 10;
    bool shouldResetIterations = false;
    int resetIterationsSeconds = 0;

    /// The last one again and again.
    const IterationData& GetStagesChargeData(int stageIndex) const { return AtOrLast(iterationsData, stageIndex); }
    void Describe(Base::Fields& f) override;
};

/// Charges and rests of one length, and an end after so many items.
struct SpawnerRechargeableLimitedAddonConfig final : TimedGeneratorConfig {
    int maxSpawnCount = 2, coolDownTimeInSeconds = 10, totalSpawnLimit = 40;

    void Describe(Base::Fields& f) override;
};

/// The same, but a charge that nobody touches grows once.
struct SpawnerRechargeableLimitedAccumulativeAddonConfig final : TimedGeneratorConfig {
    struct StageInfo {
        int BaseSpawnCount = 2, AccumulatedSpawnCount = 4, SecondsToAccumulate = 60;

        void Describe(Base::Fields& f) { FIELDS(f, BaseSpawnCount, AccumulatedSpawnCount, SecondsToAccumulate); }
    };
    std::vector<StageInfo> stagesInfo;
    int coolDownTimeInSeconds = 10, totalSpawnLimit = 40;

    void Describe(Base::Fields& f) override;
};

/// A charge that nobody touches grows from stage to stage.
struct SpawnerRechargeableAccumulativeAddonConfig final : TimedGeneratorConfig {
    struct StageInfo {
        int SpawnCount = 2, SecondsToAccumulate = 60;

        void Describe(Base::Fields& f) { FIELDS(f, SpawnCount, SecondsToAccumulate); }
    };
    std::vector<StageInfo> stagesInfo;
    int coolDownTimeInSeconds = 10;
    /// A charge of this size is the last one.
    int spawnToDestroy = 10;

    void Describe(Base::Fields& f) override;
};

/// Shortens the rest of all generators, once.
struct RechargeAcceleratorAddonConfig final : AddonConfig {
    int seconds = 0;

    void Describe(Base::Fields& f) override;
};

} // namespace MergeGame
