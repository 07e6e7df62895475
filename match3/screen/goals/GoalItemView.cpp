/*
 * Shows one goal as an icon with either a number or a check mark. An item set up with an objective
 * follows its updates through Show, while one set up with a picture just displays 0 and belongs to
 * no objective. SetData arranges the parts and should come after Setup, because the size of the
 * shadow depends on the pictures in use. PlayArrival adds the reaction to something reaching the
 * icon and leaves the number alone.
 */
#include "match3/screen/goals/GoalItemView.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/view/binding/IconFactory.h"
#include "widgets/Effects.h"

#include <limits>

namespace Puzzle::Match3 {

void GoalItemViewData::Describe(Base::Fields& f) {
    FIELDS(f, size, iconPosition, iconSize, counterPosition, counterSize, counterFontSize, counterAlignment,
           checkPosition, checkSize, groupPosition, groupSize, groupSpacing);
}

void GoalItemView::Describe(Base::Fields& f) {
    FIELDS(f, icon);
    f("shadow", shadow, {.required = false});
    FIELDS(f, point, counter, missed, ignoreAutoSettings, firstUpdateVfx, lastUpdateVfx, completeVfx);
}

void GoalItemView::Setup(IObjectIconFactory& iconFactory, const ILevelObjective& newObjective) {
    // Only the address is kept, so the objective has to outlive its use here.
    objective = &newObjective;
    icon->SetSprite(iconFactory.ConstructObjectiveIcon(objective->EntityData()));
    if (shadow) shadow->SetSprite(iconFactory.ConstructObjectiveShadow(objective->EntityData()));
    const int count = objective->InitialValue();
    // The largest int stands for a goal without a number. Show keeps the counter hidden for it.
    hasNumber = count < std::numeric_limits<int>::max();
    counter->SetText(std::to_string(hasNumber ? count : 0));
    counter->Object().SetActive(true);
    point->SetActive(false);
    following = objective->Updated.Subscribe(
        [this](auto& updated, auto*) { Show(updated.Progress(), updated.State() == ObjectiveState::Completed); });
}

void GoalItemView::Setup(std::shared_ptr<Engine::Sprite> sprite) {
    // Without an objective, both forms of IsObjective return false. ShowResult must not be called
    // in this state, since it reads the objective.
    objective = nullptr;
    hasNumber = true;
    StopFollowing();
    icon->SetSprite(std::move(sprite));
    if (shadow) shadow->SetSprite(nullptr);
    Show(0, false);
}

void GoalItemView::SetData(const GoalItemViewData& data) {
    if (ignoreAutoSettings) return;
    const auto place = [](Engine::SceneObject& part, Base::Vector2 position, Base::Vector2 size) {
        part.Rectangle()->Place({0.5f, 0.5f}, position, size);
    };
    Object().Rectangle()->SetSize(data.size);
    place(icon->Object(), data.iconPosition, data.iconSize);
    const auto iconSprite = icon->GetSprite(), shadowSprite = shadow ? shadow->GetSprite() : nullptr;
    if (iconSprite && shadowSprite)
        // The picture of the shadow is drawn at twice the scale of the icon's.
        shadow->Rectangle().SetSize(data.iconSize * (2 * shadowSprite->Size().x / iconSprite->Size().x));
    place(counter->Object(), data.counterPosition, data.counterSize);
    place(*point, data.checkPosition, data.checkSize);
    // Starts from the present style, so that everything except size and alignment is kept.
    Engine::TextStyle style = counter->Style();
    style.size = data.counterFontSize;
    style.align = data.counterAlignment;
    counter->SetStyle(style);
}

void GoalItemView::Show(int progress, bool isCompleted) {
    // Has to be read before the check mark is switched on below. Later updates of a completed goal
    // then find it active and do not celebrate again.
    const bool isNewlyCompleted = isCompleted && !point->IsActive();
    const std::string number = std::to_string(progress);
    // Compares with the old text, so it must come before SetText. An update that leaves the number
    // as it was causes no pulse.
    if (counter->GetText() != number && counter->Object().IsLive()) Engine::Pulse(counter->Object());
    counter->SetText(number);
    counter->Object().SetActive(hasNumber && !isCompleted);
    point->SetActive(isCompleted);
    if (!isNewlyCompleted || completeVfx.empty()) return;
    // Brings a running animation to its end first, so that the new one does not start from a size
    // in between.
    Engine::App().tweens.CompleteAll(*point);
    Engine::PopIn(*point).SetTag(*point);
    Celebrate();
}

void GoalItemView::Celebrate() const {
    if (!completeVfx.empty()) Dodi::PlayEffect(completeVfx, icon->Object());
}

void GoalItemView::HideNumber() const {
    counter->Object().SetActive(false);
    // Keeps the horizontal position and sets only the height to 0, as no room for a number is
    // needed any more.
    icon->Rectangle().SetAnchoredPosition({icon->Rectangle().AnchoredPosition().x, 0});
}

void GoalItemView::ShowResult() {
    const bool isCompleted = objective->State() == ObjectiveState::Completed;
    Show(0, isCompleted);
    // Show turns the number on for a goal that was not completed, so it has to be hidden
    // afterwards. The result is either the check mark or, if there is one, the sign for a missed
    // goal.
    counter->Object().SetActive(false);
    if (missed) missed->SetActive(!isCompleted);
}

void GoalItemView::PlayArrival(Arrival arrival) {
    Engine::SceneObject& iconObject = icon->Object();
    const bool isLast = arrival == Arrival::Last;
    // Objects can arrive in quick succession. Finishing the previous punch restores the icon's
    // scale, so the distortions do not add up.
    Engine::App().tweens.CompleteAll(iconObject);
    (isLast ? Engine::PunchScale(iconObject, {0.28f, 0.28f, 0}, 0.45f, 5)
            : Engine::PunchScale(iconObject, {0.16f, -0.1f, 0}, 0.2f, 3))
        .SetTag(iconObject);
    // An arrival that is neither the first nor the last gets no effect, only the small punch.
    const std::string& effect = isLast ? lastUpdateVfx : arrival == Arrival::First ? firstUpdateVfx : std::string();
    if (!effect.empty()) Dodi::PlayEffect(effect, iconObject);
}

bool GoalItemView::IsObjective(const IEntityData& data) const {
    return objective && objective->EntityData().Contains(data);
}

bool GoalItemView::IsObjective(const ILevelObjective& other) const {
    // Compares the identity of the entity data, not that of the objectives, so two objectives that
    // share the same data count as equal.
    return objective && &objective->EntityData() == &other.EntityData();
}

Engine::SceneObject& GoalItemView::IconTransform() const { return icon->Object(); }

} // namespace Puzzle::Match3
