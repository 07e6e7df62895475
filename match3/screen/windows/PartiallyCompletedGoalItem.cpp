/*
 * Displays one goal of a level: its icon with either a progress text or, once it is completed, a
 * mark in place of the text. Init() draws the present state and then redraws whenever the
 * objective signals an update.
 */
#include "match3/screen/windows/PartiallyCompletedGoalItem.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/view/binding/IconFactory.h"

#include <algorithm>

namespace Puzzle::Match3 {

void PartiallyCompletedGoalItem::Describe(Base::Fields& f) { FIELDS(f, progressText, icon, point); }

void PartiallyCompletedGoalItem::Init(const ILevelObjective& objective, IObjectIconFactory& iconFactory) {
    icon->SetSprite(iconFactory.ConstructObjectiveIcon(objective.EntityData()));
    ShowProgress(objective);
    following = objective.Updated.Subscribe([this](auto& updated, auto*) { ShowProgress(updated); });
}

void PartiallyCompletedGoalItem::ShowProgress(const ILevelObjective& objective) const {
    const bool isCompleted = objective.State() == ObjectiveState::Completed;
    // Progress() is what remains, while the text counts up: total 20 and remaining 5 give "15/20",
    // and remaining 23 gives "0/20".
    const int remaining = objective.Progress(), total = objective.InitialValue();
    point->SetActive(isCompleted);
    progressText->Object().SetActive(!isCompleted);
    const int collected = std::max(total - remaining, 0); // pots can scatter more pieces than the goal had at the start
    // Without a total of at least 1 there is nothing to compare with, so the remaining number
    // stands alone.
    progressText->SetText(total < 1 ? std::to_string(remaining)
                                    : std::to_string(collected) + "/" + std::to_string(total));
}

} // namespace Puzzle::Match3
