/*
 * Turns short calls into the parameter objects that configure an element's features, from swapping
 * and tapping to pooling, seeker targets, spawning and goals. Goals, limit groups and goal
 * spawners pass through GroupOf, directly or by way of GroupsOf, so that a parameter holds them as
 * shared group data; the records that Emits spawns are moved in as they are. No call here changes
 * anything that a later one reads: the one table, of pool sizes, is constant.
 */
#include "match3/rules/board/Handling.h"
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/composition/GroupRelations.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/objectives/GoalParameters.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/diagnostics/Debug.h"

#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

/// Elements whose views are needed often, so that some are created in advance.
constexpr std::pair<std::string_view, PoolingFeatureData> PrewarmCellObjects[] = {
    {"Chip", {PrebuildType::Always, 100, 3}},
    {"Coin", {PrebuildType::Always, 20, 0}},
    {"ColorlessSeeker", {PrebuildType::Always, 50, 2}},
    {"ColorlessColorlessSeekerInstance", {PrebuildType::Always, 50, 2}}, // not used: this element has the bomb's number
    {"ColorlessHelicopterInstance", {PrebuildType::Always, 50, 2}},
    {"ColorlessHelicopterWithCargoInstance", {PrebuildType::Always, 50, 2}},
    {"ColorlessRocket", {PrebuildType::Always, 10, 2}},
    {"ColorlessRocketBullet", {PrebuildType::Always, 10, 2}},
    {"ColorlessBomb", {PrebuildType::Always, 10, 2}},
    {"ColorLightning", {PrebuildType::Always, 10, 2}},
};

// Takes the list by value, so each entry can be moved out instead of copied. The result has one
// group per entry in the same order, and an empty list gives an empty result.
std::vector<std::shared_ptr<CellObjectGroupData>> GroupsOf(std::vector<Records> groups) {
    std::vector<std::shared_ptr<CellObjectGroupData>> result;
    for (Records& records : groups) result.push_back(GroupOf(std::move(records)));
    return result;
}

Trait ForceGoalType(LevelObjectiveType type) {
    auto parameter = std::make_shared<ForceGoalTypeParameter>();
    parameter->ObjectiveType = type;
    return parameter;
}

// Returns the concrete type, not a Trait, because SomeAreGoals still has to fill in the spawners
// afterwards.
std::shared_ptr<GoalGroupFeatureParameter> AreGoals(GoalType type, Records goals, int minGoalCount) {
    auto parameter = std::make_shared<GoalGroupFeatureParameter>();
    parameter->DefaultType = type;
    parameter->GoalEntities = GroupOf(std::move(goals));
    parameter->MinGoalCount = minGoalCount;
    return parameter;
}

} // namespace

std::shared_ptr<CellObjectGroupData> GroupOf(Records records) {
    return std::make_shared<CellObjectGroupData>(std::move(records));
}

Trait Swappable(int selectionTimeoutMs) { return std::make_shared<SwappableFeatureParameter>(selectionTimeoutMs); }
Trait SwapBlocker() { return std::make_shared<SwapBlockerFeatureParameter>(); }
Trait Tapable() { return std::make_shared<TapableFeatureParameter>(); }
Trait TapableOnDrag() { return std::make_shared<TapableOnDragFeatureParameter>(); }
Trait Shakable(bool isBlocking, bool isMaster, int shakeType) {
    return std::make_shared<ShakableParameter>(isBlocking, isMaster, shakeType);
}
Trait DoNotClean() { return std::make_shared<DoNotCleanParameter>(); }
Trait DoNotHide() { return std::make_shared<DoNotHideParameter>(); }
Trait Layer(LayerType layers) { return std::make_shared<LayerFeatureParameter>(layers); }

// The compatible groups are derived from the letter's type, so a caller can't pass a pair that
// disagrees.
Trait Group(char letter) {
    const GroupType type = GroupTypeOf(letter);
    return std::make_shared<GroupFeatureParameter>(type, CompatibleGroups(type));
}

Trait Pooling(PrebuildType type, int count, int priority) {
    return std::make_shared<PoolingFeatureParameter>(PoolingFeatureData{type, count, priority});
}

// Looks the element up by its exact name and copies the settings of the first match. "Coin", for
// example, gets PrebuildType::Always with a count of 20 and a priority of 0. A name that is
// missing from the table throws, so a renamed element must be renamed there too.
Trait Prewarmed(std::string_view element) {
    for (auto& [name, data] : PrewarmCellObjects)
        if (name == element) return std::make_shared<PoolingFeatureParameter>(data);
    throw std::invalid_argument("PrewarmCellObjects has no entry for " + std::string(element));
}

// The two numbers replace whatever the caller put into these two fields of `priorities`; its other
// fields are kept. As the parameter is a copy, the caller's own object stays unchanged.
Trait SeekerTarget(int inTargets, int outTargets, SeekerPriorities priorities) {
    priorities.PriorityInTargets = inTargets;
    priorities.PriorityOutTargets = outTargets;
    return std::make_shared<SeekerTargetFeatureParameter>(priorities);
}

Trait NoSeekerTarget() { return SeekerTargetFeatureParameter::Minimum(); }

Trait RichSeekerTarget(std::initializer_list<LayerPriority> layers) {
    std::vector<RichSeekerLayerData> data;
    // Entries keep the order of the arguments. The reference from emplace_back is only valid until
    // the next one is added, because the vector may move its elements as it grows; it must not be
    // kept beyond one pass of the loop.
    for (const LayerPriority& layer : layers) {
        RichSeekerLayerData& priorities = data.emplace_back();
        priorities.PriorityInTargets = layer.InTargets;
        priorities.PriorityOutTargets = layer.OutTargets;
    }
    return std::make_shared<RichSeekerTargetFeatureParameter>(std::move(data));
}

Trait Emits(Records records, std::vector<Records> limitGroups) {
    auto parameter = std::make_shared<EmitSettingsFeatureParameter>();
    parameter->SpawnableObjects = std::move(records);
    parameter->LimitGroups = GroupsOf(std::move(limitGroups));
    return parameter;
}

Trait HasSpecialSpawnRules() { return std::make_shared<HasSpecialSpawnRulesParameter>(); }
Trait LeavesBehind(std::string_view element) { return std::make_shared<SpawnerFeatureParameter>(std::string(element)); }

Trait BoosterReplacement(bool canBeReplaced, bool isBooster) {
    auto parameter = std::make_shared<BoosterReplacementFeatureParameter>();
    parameter->TargetForReplacement = canBeReplaced;
    parameter->SourceOfReplacement = isBooster;
    return parameter;
}

// The test for an empty list has to stay ahead of the move further down, which leaves `goals`
// empty.
Trait MayBeGoal(std::vector<Records> goals) {
    if (goals.empty()) Debug::Error("goals group can't be empty for feature allowed to be goal");
    auto parameter = std::make_shared<GoalFeatureParameter>();
    parameter->Value = GoalStatus::Maybe;
    parameter->GoalsGroups = GroupsOf(std::move(goals));
    return parameter;
}
Trait BonusGoal(std::vector<Records> goals) {
    if (goals.empty()) Debug::Error("goals group can't be empty");
    auto parameter = std::make_shared<BonusGoalFeatureParameter>();
    parameter->GoalsGroups = GroupsOf(std::move(goals));
    return parameter;
}
// Uses the same path as SomeAreGoals, but with GoalType::All, a minimum count of 1 and no
// spawners.
Trait AllAreGoals(Records goals) { return AreGoals(GoalType::All, std::move(goals), 1); }
Trait SomeAreGoals(Records goals, Records spawners, int minGoalCount) {
    auto parameter = AreGoals(GoalType::NObjects, std::move(goals), minGoalCount);
    // Without spawners, SpawnerEntities keeps its default instead of pointing to an empty group.
    if (!spawners.empty()) parameter->SpawnerEntities = GroupOf(std::move(spawners));
    return parameter;
}
Trait CollectAllObjects() { return ForceGoalType(LevelObjectiveType::CollectAllObjects); }
Trait CollectNObjects() { return ForceGoalType(LevelObjectiveType::CollectNObjects); }

} // namespace Puzzle::Match3
