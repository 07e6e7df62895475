#include "minigames/framework/ui/HidingPart.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames {

using Base::Vector3;

void HidingPart::Enabled() { Object().SetLocalScale(isShown ? Vector3::One : Vector3::Zero); }

void HidingPart::SetShown(bool value) {
    if (isShown == value) return;
    isShown = value;
    isPulsating = false;
    movement.Kill();
    movement = Engine::ScaleTo(Object(), value ? Vector3::One : Vector3::Zero, value ? 0.3f : 0.16f);
    movement.SetEase(value ? Engine::Ease::OutBack : Engine::Ease::InQuad);
}

void HidingPart::SetPulsating(bool value) {
    if (isPulsating == value || !isShown) return;
    isPulsating = value;
    movement.Kill();
    movement = Engine::ScaleTo(Object(), value ? Vector3::One * 1.12f : Vector3::One, 0.45f);
    movement.SetEase(Engine::Ease::InOutSine);
    if (value) movement.SetLoops(Engine::Tween::Endless, Engine::Loop::BackAndForth);
}

} // namespace QuonMinigames
