#pragma once

#include "base/Signal.h"
#include "puzzle/tools/FeatureControl.h"

namespace Puzzle {
class IEntityData;
class ProblemList;
} // namespace Puzzle

namespace Puzzle::Match3 {

class GoalGroupFeatureParameter;
class ILevelObjectivesBoardComponent;

/// Editor form for the goals and the number of moves of a level. While this object exists, the goal of an element is
/// added when the designer places the element.
class ObjectivesControl final : public IGlobalActions {
public:
    static constexpr const char* UserHint = "Цели";

    ObjectivesControl(Game& game, int maxWinObjectives);

    bool IsConfigurable() const override { return true; }
    std::shared_ptr<AbstractData::StructValue> GetConfiguration(Game& game) override;
    bool SetConfiguration(Game& game, const std::shared_ptr<AbstractData::StructValue>& value) override;

private:
    void AddNewObjective(Game& game, const IEntityData& placed, const GoalGroupFeatureParameter& goal) const;

    const int maxWinObjectives;
    Base::Connection placing;
};

/// Reports goals that cannot be reached with what is on the board and what spawners make.
void CheckObjectives(const ILevelObjectivesBoardComponent& objectives, ProblemList& reporter);

} // namespace Puzzle::Match3
