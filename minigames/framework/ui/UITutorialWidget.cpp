#include "minigames/framework/ui/UITutorialWidget.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "minigames/framework/MinigameTexts.h"
#include "minigames/framework/ui/ButtonGroup.h"
#include "minigames/framework/ui/HidingPart.h"

#include <algorithm>

namespace QuonMinigames {

using enum Dodi::TutorialHandAnimationType;

void UITutorialWidget::Describe(Base::Fields& f) {
    FIELDS(f, hand, bubble, from, to, workSize, textPlace, showingCurve, hidingCurve);
}

void UITutorialWidget::Created() { Object().Get<Engine::CanvasGroup>()->SetAlpha(0); }

void UITutorialWidget::Show(const std::string& term) {
    isShown = true;
    hand->Hide(); // its movement starts again
    ShowHand();
    if (term.empty()) return bubble->Hide();
    bubble->Say(TextOf(term));
}

void UITutorialWidget::Hide(bool immediately) {
    if (std::exchange(isShown, false)) showingValue = hidingCurve.Duration();
    if (immediately) showingValue = 0;
}

void UITutorialWidget::Lead(Base::Vector2 screenFrom, Base::Vector2 screenTo) {
    if (!isShown) return;
    from = Object().WorldToLocal({screenFrom.x, screenFrom.y, Object().Position().z}).XY();
    to = Object().WorldToLocal({screenTo.x, screenTo.y, Object().Position().z}).XY();
    ShowHand();
}

void UITutorialWidget::ShowHand() { hand->Show(from == to ? Tap : Move, from, to); }

void UITutorialWidget::Update() {
    auto& group = *Object().Get<Engine::CanvasGroup>();
    const float seconds = Engine::App().clock.UnscaledDelta();
    const Base::Curve& curve = isShown ? showingCurve : hidingCurve;
    showingValue = std::clamp(showingValue + (isShown ? seconds : -seconds), 0.0f, curve.Duration());
    group.SetAlpha(curve.At(showingValue));
    if (group.Alpha() <= 0) {
        hand->Hide();
        bubble->Hide();
    }
    if (isShown) PointAtRow();
    if (bubble->IsShown()) bubble->Place(textPlace, RectsToKeepClear());
}

void UITutorialWidget::PointAtRow() {
    const auto* row = Object().Parent() ? Object().Parent()->Get<ButtonGroup>() : nullptr;
    if (!row || row->Count() == 0) return;
    const auto index = static_cast<std::size_t>(std::max(row->FirstUntried(), 0));
    // Touches the upper part of the object, so that the hand covers no buttons below the row.
    const Engine::SceneObject& button = row->Button(index).Object();
    const Base::Rect rect = button.Rectangle()->OwnRect();
    from = to = Object().WorldToLocal(button.LocalToWorld({rect.Center().x, rect.y + rect.height * 0.8f, 0})).XY();
    ShowHand();
}

std::vector<Base::Rect> UITutorialWidget::RectsToKeepClear() const {
    const auto rectAround = [](Base::Vector2 middle, Base::Vector2 size) {
        return Base::Rect(middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y);
    };
    std::vector<Base::Rect> rects{rectAround({}, workSize), hand->Area()};
    const auto* canvas = Object().GetAbove<Engine::Canvas>();
    if (!canvas) return rects;
    for (const auto& part : canvas->Object().Children()) {
        const auto* hidingPart = part->Get<HidingPart>();
        if (!hidingPart || !hidingPart->IsShown() || Object().IsBelow(*part)) continue;
        rects.push_back(rectAround(Object().WorldToLocal(part->Position()).XY(), part->Rectangle()->Size()));
    }
    return rects;
}

} // namespace QuonMinigames
