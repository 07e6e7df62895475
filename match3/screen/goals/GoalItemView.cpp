#include "match3/screen/goals/GoalItemView.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/view/binding/IconFactory.h"

namespace Puzzle::Match3 {

void GoalItemView::Describe(Base::Fields& f) {
    f("icon", icon)("shadow", shadow, {.required = false})("point", point)("counter", counter);
    f("missed", missed);
}

void GoalItemView::Setup(IObjectIconFactory& iconFactory, const ILevelObjective& newObjective) {
    objective = &newObjective;
    icon->SetSprite(iconFactory.ConstructObjectiveIcon(objective->EntityData()));
    if (shadow) shadow->SetSprite(iconFactory.ConstructObjectiveShadow(objective->EntityData()));
    counter->SetText(std::to_string(objective->InitialValue()));
    counter->Object().SetActive(true);
    point->SetActive(false);
    following = objective->Updated.Subscribe([this](auto& updated, auto* data) { OnUpdated(updated, data); });
}

void GoalItemView::Setup(std::shared_ptr<Engine::Sprite> picture) {
    objective = nullptr;
    StopFollowing();
    icon->SetSprite(std::move(picture));
    if (shadow) shadow->SetSprite(nullptr);
    Show(0, false);
}

void GoalItemView::OnUpdated(const ILevelObjective& updated, const LevelObjectiveUpdateData*) {
    Show(updated.Progress(), updated.State() == ObjectiveState::Completed);
}

void GoalItemView::Show(int progress, bool isCompleted) {
    counter->SetText(std::to_string(progress));
    counter->Object().SetActive(!isCompleted);
    point->SetActive(isCompleted);
}

void GoalItemView::ShowResult() {
    const bool isCompleted = objective->State() == ObjectiveState::Completed;
    Show(0, isCompleted);
    counter->Object().SetActive(false);
    if (missed) missed->SetActive(!isCompleted);
}

bool GoalItemView::IsObjective(const IEntityData& data) const {
    return objective && objective->EntityData().Contains(data);
}

Engine::SceneObject& GoalItemView::IconTransform() const { return icon->Object(); }

} // namespace Puzzle::Match3
