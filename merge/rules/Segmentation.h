#pragma once

#include "base/NamedClasses.h"
#include "merge/rules/SaveData.h"

#include <memory>

namespace MergeGame {

class BoardLogic;

/// What is known of a player when the bank looks for a bundle for him.
struct SegmentationInfo {
    const BoardLogic& board;
    int energySpent; // since the last bundle came
    std::vector<KnownObjectInfo> questTargets;
};

/// Something that makes a bundle the right one for a player, by so much.
struct SegmentationConditionConfig {
    int Weight = 1;

    virtual ~SegmentationConditionConfig() = default;
    virtual void Describe(Base::Fields& f) { FIELDS(f, Weight); }
    /// How often it is true.
    virtual int Count(const SegmentationInfo& info) const = 0;

    static const Base::NamedClasses<SegmentationConditionConfig>& Classes();
};

/// Never counts: it marks a bundle for those who read the config.
struct DefaultAtStartConfig final : SegmentationConditionConfig {
    int Count(const SegmentationInfo&) const override { return 0; }
};

struct SegmentationConditionEnergySpendConfig final : SegmentationConditionConfig {
    int EnergyTreshold = 100; // must have been passed

    void Describe(Base::Fields& f) override;
    int Count(const SegmentationInfo& info) const override { return info.energySpent > EnergyTreshold; }
};

/// Quests ask for this item, or a higher one of its chain.
struct SegmentationConditionObjectInQuestConfig final : SegmentationConditionConfig {
    KnownObjectInfo SegmentationTargetMinimalObject;
    // Notes of designers, which change nothing.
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

/// Generators have to rest for at least so long.
struct SegmentationConditionAnySpawnerWithTimeConfig final : SegmentationConditionConfig {
    float MinTimeLeftInSeconds = 0;

    void Describe(Base::Fields& f) override;
    int Count(const SegmentationInfo& info) const override;
};

/// Which of the bundles that may be offered to a player suits him best.
struct SegmentationConfig {
    struct Item {
        std::string id; // of the bundle
        std::vector<std::unique_ptr<SegmentationConditionConfig>> conditions;
        void Describe(Base::Fields& f) { FIELDS(f, id, conditions); }
    };
    std::vector<Item> Items;

    /// The first one of this bundle, or null.
    const Item* GetById(const std::string& id) const;
    /// 0 for a bundle without conditions.
    int WeightOf(const std::string& id, const SegmentationInfo& info) const;
    void Describe(Base::Fields& f) { FIELDS(f, Items); }
};

} // namespace MergeGame
