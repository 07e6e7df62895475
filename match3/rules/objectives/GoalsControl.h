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

/// The form in which the level editor shows and changes the goals and the moves of a level. As long as it is there, an
/// element that is placed brings its goal along.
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
