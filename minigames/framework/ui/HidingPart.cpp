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
    MoveTo(value ? Vector3::One : Vector3::Zero, value ? 0.3f : 0.16f);
    movement.SetEase(value ? Engine::Ease::OutBack : Engine::Ease::InQuad);
    movement.OnComplete([this] {
        if (isPulsating) Pulsate();
    });
}

void HidingPart::SetPulsating(bool value) {
    if (isPulsating == value || !isShown) return;
    isPulsating = value;
    if (!value)
        MoveTo(Vector3::One, 0.2f);
    else if (!movement.IsPlaying()) // else when it is there
        Pulsate();
}

void HidingPart::Pulsate() {
    MoveTo(Vector3::One * 1.12f, 0.45f);
    movement.SetEase(Engine::Ease::InOutSine).SetLoops(Engine::Tween::Endless, Engine::Loop::BackAndForth);
    if (!wave) return;
    wave->Object().SetLocalScale(Vector3::One);
    wave->SetAlpha(0.8f);
    waving = Engine::NewSequence();
    waving.Append(Engine::ScaleTo(wave->Object(), Vector3::One * 1.7f, 0.9f).SetEase(Engine::Ease::OutQuad))
        .Join(Engine::Animate(*wave, &Engine::Image::Alpha, &Engine::Image::SetAlpha, 0.0f, 0.9f))
        .SetLoops(Engine::Tween::Endless);
}

void HidingPart::MoveTo(Vector3 scale, float seconds) {
    movement.Kill();
    waving.Kill();
    if (wave) wave->SetAlpha(0);
    movement = Engine::ScaleTo(Object(), scale, seconds);
}

} // namespace QuonMinigames
