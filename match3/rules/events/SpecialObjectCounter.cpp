/*
 * Tells listeners when an object that may be a goal appears on the board or is destroyed, passing
 * on its record without keeping a count.
 */
#include "match3/rules/events/SpecialObjectCounter.h"

#include "match3/rules/objectives/GoalParameters.h"

namespace Puzzle::Match3 {

namespace {

// An object without a goal parameter of its own is treated like one with the status Never.
bool MayBeGoal(const ICellObject& object) {
    const auto* goal = object.TryGetOwnParameter<GoalFeatureParameter>();
    return goal && goal->Value != GoalStatus::Never;
}

} // namespace

void IEditorSpecialObjectCounterBoardComponent::OnInit() {
    BoardComponent::OnInit();
    connections += Owner()->CellObjectAdded.Subscribe([this](ICellObject& object) {
        if (MayBeGoal(object)) GoalsEntityAdded.Raise(object.GetData());
    });
    connections += Owner()->CellObjectDestroyed.Subscribe([this](ICellObject& object) {
        if (MayBeGoal(object)) GoalsEntityRemoved.Raise(object.GetData());
    });
}

} // namespace Puzzle::Match3
