#include "minigames/framework/ui/UIAnnouncer.h"

#include "engine/app/Application.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void UIAnnouncer::Show(std::function<void()> onFinish) {
    fadingFor = 0;
    fader->SetAlpha(fadeInAnimationCurve.At(0));
    for (Engine::SceneObject* part : {&fader->Object(), &animator->Object(), fx.Get()}) part->SetActive(true);
    animator->Play("Perfect_anim_1");
    if (onFinish) Engine::CallAfter(screenLifeDuration, *this, std::move(onFinish));
}

void UIAnnouncer::Hide() {
    for (Engine::SceneObject* part : {&fader->Object(), &animator->Object(), fx.Get()}) part->SetActive(false);
}

void UIAnnouncer::Update() {
    if (!fader->Object().IsActive()) return;
    fadingFor += Engine::App().clock.Delta();
    fader->SetAlpha(fadeInAnimationCurve.At(fadingFor));
}

} // namespace QuonMinigames
