/*
 * Scores how well a bundle fits a player. WeightOf looks up the entry of the bundle, asks each of
 * its conditions how often it holds for the given SegmentationInfo, and adds up these counts times
 * their weights. Counting changes nothing, neither in the conditions nor on the board. Classes
 * lists the concrete conditions, and their Describe methods add their own fields to those of the
 * base class.
 */
#include "merge/rules/Segmentation.h"

#include "merge/rules/Generators.h"

namespace MergeGame {

const Base::NamedClasses<SegmentationConditionConfig>& SegmentationConditionConfig::Classes() {
    static const auto classes = Base::NamedClasses<SegmentationConditionConfig>()
                                    .Add<DefaultAtStartConfig>()
                                    .Add<SegmentationConditionEnergySpendConfig>()
                                    .Add<SegmentationConditionObjectInQuestConfig>()
                                    .Add<SegmentationConditionObjectOnFieldConfig>()
                                    .Add<SegmentationConditionAnySpawnerWithTimeConfig>();
    return classes;
}

void SegmentationConditionEnergySpendConfig::Describe(Base::Fields& f) {
    SegmentationConditionConfig::Describe(f);
    FIELDS(f, EnergyTreshold);
}

void SegmentationConditionObjectInQuestConfig::Describe(Base::Fields& f) {
    SegmentationConditionConfig::Describe(f);
    FIELDS(f, SegmentationTargetMinimalObject, UseOnlyOneTargetObject, QuestsWindow);
}

int SegmentationConditionObjectInQuestConfig::Count(const SegmentationInfo& info) const {
    const auto& [type, stage] = SegmentationTargetMinimalObject;
    // Stages below the wanted one are left out: with stage 3, quest targets of stages 2, 3 and 5
    // in this chain give 2.
    return static_cast<int>(std::ranges::count_if(
        info.questTargets, [&](auto& target) { return target.type == type && target.stage >= stage; }));
}

void SegmentationConditionObjectOnFieldConfig::Describe(Base::Fields& f) {
    SegmentationConditionConfig::Describe(f);
    FIELDS(f, TargetObjects);
}

int SegmentationConditionObjectOnFieldConfig::Count(const SegmentationInfo& info) const {
    std::ptrdiff_t count = 0;
    // An item adds 1 for each equal entry of TargetObjects, so one that is listed twice counts
    // twice.
    for (auto& item : info.board.ObjectsList())
        count += std::ranges::count(TargetObjects, KnownObjectInfo{item->Type, item->Stage()});
    return static_cast<int>(count);
}

void SegmentationConditionAnySpawnerWithTimeConfig::Describe(Base::Fields& f) {
    SegmentationConditionConfig::Describe(f);
    FIELDS(f, MinTimeLeftInSeconds);
}

int SegmentationConditionAnySpawnerWithTimeConfig::Count(const SegmentationInfo& info) const {
    // The limit includes its end: with 60 seconds, a cooldown that ends in exactly 60 counts, and
    // one that ends in 59 does not.
    const Base::DateTime minFinishTime = info.board.Now() + Base::TimeSpan::FromSeconds(MinTimeLeftInSeconds);
    return static_cast<int>(std::ranges::count_if(info.board.ObjectsList(), [&](auto& item) {
        const auto* timed = item->template Get<TimedGeneratorAddon>();
        // Generators that still lie under a blocker don't count. The check of timed must come
        // first, as other items have no such addon.
        return timed && !item->Cell->ChildBlocker && timed->CooldownActive() &&
               timed->CooldownFinishTime() >= minFinishTime;
    }));
}

auto SegmentationConfig::GetById(const std::string& id) const -> const Item* {
    // The result points into Items, so it is valid only until that vector changes.
    const auto found = std::ranges::find(Items, id, &Item::id);
    return found == Items.end() ? nullptr : &*found;
}

int SegmentationConfig::WeightOf(const std::string& id, const SegmentationInfo& info) const {
    int weight = 0;
    // An unknown bundle gives 0, and null conditions are skipped. A weight of 2 met 3 times and a
    // weight of 1 met once give 7.
    if (const Item* const item = GetById(id))
        for (auto& condition : item->conditions)
            if (condition) weight += condition->Weight * condition->Count(info);
    return weight;
}

} // namespace MergeGame
