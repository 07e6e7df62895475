#include "minigames/framework/ui/UIAnnouncer.h"

#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames {

void UIAnnouncer::Show(std::function<void()> onFinish) {
    for (Engine::SceneObject* part : {&fader->Object(), &animator->Object(), fx.Get()}) part->SetActive(true);
    fader->MakeFade(fadeInAnimationCurve, {});
    animator->Play("Perfect_anim_1");
    if (onFinish) Engine::CallAfter(screenLifeDuration, *this, std::move(onFinish));
}

void UIAnnouncer::Hide() {
    for (Engine::SceneObject* part : {&fader->Object(), &animator->Object(), fx.Get()}) part->SetActive(false);
}

} // namespace QuonMinigames
