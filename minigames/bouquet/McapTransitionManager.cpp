/*
 * Fades one shader value between 0 and 1 along a curve, and keeps the last value shown so that a
 * new fade can start from it.
 */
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
    // `from` is captured now, so reversing at 0.4 continues from 0.4 without a jump.
    const auto show = [this, from = mcapTransition, target, seconds](float progress) {
        Show(Base::Mix(from, target, mcapTransitionCurve.At(progress * seconds)));
    };
    change = Engine::Over(seconds, show).SetEase(Engine::Ease::Linear).TieTo(Object());
}

} // namespace QuonMinigames::Florist
