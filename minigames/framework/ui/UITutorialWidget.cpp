#include "minigames/framework/ui/UITutorialWidget.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

using enum Dodi::TutorialHandAnimationType;

void UITutorialWidget::Describe(Base::Fields& f) {
    FIELDS(f, hand, bubble, from, to, workPlace, workSize, textPlace, showingCurve, hidingCurve);
}

void UITutorialWidget::Created() { Object().Get<Engine::CanvasGroup>()->SetAlpha(0); }

void UITutorialWidget::Show(const std::string& term) {
    isShown = true;
    hand->Hide(); // it begins anew
    hand->Show(from == to ? Tap : Move, from, to);
    if (term.empty()) return bubble->Hide();
    const std::string* text = Engine::App().languages.Find(term);
    bubble->Say(text ? *text : term);
}

void UITutorialWidget::Hide(bool immediately) {
    if (std::exchange(isShown, false)) showingValue = hidingCurve.Duration();
    if (immediately) showingValue = 0;
}

void UITutorialWidget::Update() {
    auto& group = *Object().Get<Engine::CanvasGroup>();
    const float step = Engine::App().clock.UnscaledDelta();
    const Base::Curve& curve = isShown ? showingCurve : hidingCurve;
    showingValue = std::clamp(showingValue + (isShown ? step : -step), 0.0f, curve.Duration());
    group.SetAlpha(curve.At(showingValue));
    if (group.Alpha() <= 0) {
        hand->Hide();
        bubble->Hide();
    }
    const Base::Vector2 low = workPlace - workSize / 2;
    if (bubble->IsShown()) bubble->Place(textPlace, {{low.x, low.y, workSize.x, workSize.y}, hand->Area()});
}

} // namespace QuonMinigames
