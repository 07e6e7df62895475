#include "minigames/bouquet/McapTransitionManager.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"

namespace QuonMinigames::Florist {

void McapTransitionManager::Init(const Base::Curve& curve) {
    mcapTransitionCurve = curve;
    Show(0);
}

void McapTransitionManager::Show(float value) {
    mcapTransition = Base::Clamp01(value);
    Engine::App().drawing.forAllShaders.SetFloat("_McapTransition", mcapTransition);
}

void McapTransitionManager::ChangeTo(float target) {
    change.Kill();
    const float seconds = mcapTransitionCurve.Duration();
    change = Engine::Animate(
        *this, [](const McapTransitionManager&) { return 0.0f; },
        [from = mcapTransition, target](McapTransitionManager& manager, float time) {
            manager.Show(Base::Mix(from, target, manager.mcapTransitionCurve.At(time)));
        },
        seconds, seconds);
    change.SetEase(Engine::Ease::Linear);
}

} // namespace QuonMinigames::Florist
