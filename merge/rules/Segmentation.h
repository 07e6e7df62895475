#pragma once

#include "base/NamedClasses.h"
#include "merge/rules/SaveData.h"

#include <memory>

namespace MergeGame {

class BoardLogic;

/// Data about a player, for the conditions of bundles.
struct SegmentationInfo {
    const BoardLogic& board;
    int energySpent; // since the last change of the bundles
    std::vector<KnownObjectInfo> questTargets;
};

/// Condition that makes a bundle more suitable for a player.
struct SegmentationConditionConfig {
    int Weight = 1;

    virtual ~SegmentationConditionConfig() = default;
    virtual void Describe(Base::Fields& f) { FIELDS(f, Weight); }
    /// Returns how many times the condition is fulfilled.
    virtual int Count(const SegmentationInfo& info) const = 0;

    static const Base::NamedClasses<SegmentationConditionConfig>& Classes();
};

/// Never fulfilled: only marks a bundle for people who read the config.
struct DefaultAtStartConfig final : SegmentationConditionConfig {
    int Count(const SegmentationInfo&) const override { return 0; }
};

struct SegmentationConditionEnergySpendConfig final : SegmentationConditionConfig {
    int EnergyTreshold = 100; // must be exceeded

    void Describe(Base::Fields& f) override;
    int Count(const SegmentationInfo& info) const override { return info.energySpent > EnergyTreshold; }
};

/// Counts quest targets that are this item, or a higher one of its chain.
struct SegmentationConditionObjectInQuestConfig final : SegmentationConditionConfig {
    KnownObjectInfo SegmentationTargetMinimalObject;
    // Notes of designers, without effect.
    bool UseOnlyOneTargetObject = false;
    int QuestsWindow = 5;

    void Describe(Base::Fields& f) override;
    int Count(const SegmentationInfo& info) const override;
};

struct SegmentationConditionObjectOnFieldConfig final : SegmentationConditionConfig {
    std::vector<KnownObjectInfo> TargetObjects;

    void Describe(Base::Fields& f) override;
    int Count(const SegmentationInfo& info) const override;
};

/// Counts generators that still recharge for at least this time.
struct SegmentationConditionAnySpawnerWithTimeConfig final : SegmentationConditionConfig {
    float MinTimeLeftInSeconds = 0;

    void Describe(Base::Fields& f) override;
    int Count(const SegmentationInfo& info) const override;
};

/// Rates how well bundles suit a player. The shop doesn't use it: it offers any bundle of the player's segment.
struct SegmentationConfig {
    struct Item {
        std::string id; // of the bundle
        std::vector<std::unique_ptr<SegmentationConditionConfig>> conditions;
        void Describe(Base::Fields& f) { FIELDS(f, id, conditions); }
    };
    std::vector<Item> Items;

    /// Returns the first entry of this bundle, or null.
    const Item* GetById(const std::string& id) const;
    /// Returns the sum of all fulfilled conditions; 0 for a bundle without any.
    int WeightOf(const std::string& id, const SegmentationInfo& info) const;
    void Describe(Base::Fields& f) { FIELDS(f, Items); }
};

} // namespace MergeGame
