#include "minigames/framework/ui/UITutorialWidget.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void UITutorialWidget::Describe(Base::Fields& f) {
    f("hand", hand)("label", label)("from", from)("to", to)("movementSeconds", movementSeconds);
    f("fadeSeconds", fadeSeconds);
}

void UITutorialWidget::Created() { Object().Get<Engine::CanvasGroup>()->SetAlpha(0); }

void UITutorialWidget::Show(const std::string& term) {
    isShown = true;
    time = 0;
    if (!label) return;
    label->Object().SetActive(!term.empty());
    const std::string* text = Engine::App().languages.Find(term);
    label->SetText(text ? *text : term);
}

void UITutorialWidget::Hide() { isShown = false; }

void UITutorialWidget::Update() {
    auto& group = *Object().Get<Engine::CanvasGroup>();
    const float step = Engine::App().clock.UnscaledDelta();
    group.SetAlpha(Base::Clamp01(group.Alpha() + (isShown ? step : -step) / fadeSeconds));
    if (group.Alpha() <= 0 || !hand) return;
    time += step;
    // There in the first half; then it is lifted and comes back.
    const float share = std::fmod(time / movementSeconds, 1.0f), way = Base::Clamp01(share * 1.6f - 0.15f);
    const float eased = Base::SmoothStep(way);
    hand->Rectangle()->SetAnchoredPosition(Base::Mix(from, to, eased));
    hand->SetLocalScale(Base::Vector3::One * (share < 0.1f || share > 0.85f ? 1.15f : 1));
}

} // namespace QuonMinigames
