#pragma once

#include "match3/rules/elements/Parameters.h"
#include "match3/rules/objectives/Objective.h"

#include <memory>
#include <vector>

// Parameters of an element's feature that define whether and how the element can be a goal of a level.
namespace Puzzle::Match3 {

enum class GoalStatus : std::int32_t { Always = 0, Maybe = 1, Never = 2 };
enum class GoalType : std::int32_t { NObjects = 0, All = 1 };

/// Groups of objects that a goal can ask for. `Always`: a level with the element needs such a goal. `Never`: designers
/// can't choose it.
class GoalFeatureParameter : public Parameter<GoalFeatureParameter> {
public:
    static constexpr std::string_view Guid = "9F875DD2-2A6A-4C77-AB4F-757A263265CB";
    GoalStatus Value = GoalStatus::Always;
    std::vector<std::shared_ptr<CellObjectGroupData>> GoalsGroups;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Value, GoalsGroups); }
};

/// Says for which goal an element counts: the one for `GoalEntities`, which are elements of its own type or pieces that
/// it releases. `SpawnerEntities` has no effect.
class GoalGroupFeatureParameter : public Parameter<GoalGroupFeatureParameter> {
public:
    static constexpr std::string_view Guid = "33A3F3EE-8014-40F7-8FAE-6B3F2C24DB8F";
    std::shared_ptr<CellObjectGroupData> GoalEntities, SpawnerEntities;
    GoalType DefaultType = GoalType::NObjects; // of the goal that the editor adds together with the element
    std::int32_t MinGoalCount = 0;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(GoalEntities, SpawnerEntities, DefaultType, MinGoalCount);
    }
};

/// Groups of objects that the goal of a bonus level can ask for.
class BonusGoalFeatureParameter : public Parameter<BonusGoalFeatureParameter> {
public:
    static constexpr std::string_view Guid = "8E1E5F1E-A077-4616-8B59-0E633946B919";
    std::vector<std::shared_ptr<CellObjectGroupData>> GoalsGroups;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(GoalsGroups); }
};

/// Only type of goal that is allowed for the element.
class ForceGoalTypeParameter : public Parameter<ForceGoalTypeParameter> {
public:
    static constexpr std::string_view Guid = "187F867C-010E-40BE-B3E1-3E6BBC46B860";
    LevelObjectiveType ObjectiveType = LevelObjectiveType::CollectNObjects;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        auto stored = static_cast<std::int64_t>(ObjectiveType);
        s.AddAny(stored);
        if (!s.IsWriter()) ObjectiveType = static_cast<LevelObjectiveType>(stored);
    }
};

} // namespace Puzzle::Match3
