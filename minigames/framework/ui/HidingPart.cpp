#include "minigames/framework/ui/HidingPart.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

namespace QuonMinigames {

using Base::Vector3;

void HidingPart::Describe(Base::Fields& f) {
    f("isShown", isShown)("wave", wave)("showing", showing)("hiding", hiding)("hidingOffset", hidingOffset);
}

float HidingPart::AnimationPreset::ShareFor(float size, float near) const {
    constexpr int steps = 24;
    if (std::abs(scale.At(near) - size) < 0.01f) return near;
    int step = 0;
    while (step < steps && scale.At(float(step) / steps) < size) ++step;
    return float(step) / steps;
}

void HidingPart::Enabled() { Place(showing, isShown ? 1 : 0); }

void HidingPart::Place(const AnimationPreset& preset, float newShare) {
    share = newShare;
    Object().SetLocalScale(Vector3::One * preset.scale.At(share));
    auto* rectangle = Object().Rectangle();
    if (!rectangle || hidingOffset == Base::Vector2()) return;
    // Others may move its place meanwhile.
    const float offset = 1 - preset.position.At(share);
    rectangle->SetAnchoredPosition(rectangle->AnchoredPosition() + hidingOffset * (offset - offsetNow));
    offsetNow = offset;
}

void HidingPart::SetShown(bool value) {
    if (isShown == value) return;
    isShown = value;
    isPulsating = false;
    StopWaving();
    const AnimationPreset& preset = value ? showing : hiding;
    movement.Kill();
    share = preset.ShareFor(Object().LocalScale().x, share);
    movement = Engine::Animate(
        *this, [](const HidingPart& part) { return part.share; },
        [&preset](HidingPart& part, float next) { part.Place(preset, next); }, value ? 1.0f : 0.0f,
        preset.FullDuration * (value ? 1 - share : share));
    movement.SetEase(Engine::Ease::Linear).OnComplete([this] {
        if (isPulsating) Pulsate();
    });
}

void HidingPart::SetPulsating(bool value) {
    if (isPulsating == value || !isShown) return;
    isPulsating = value;
    if (!value) {
        StopWaving();
        movement.Kill();
        movement = Engine::ScaleTo(Object(), Vector3::One, 0.2f);
    } else if (!movement.IsPlaying()) { // else when it is there
        Pulsate();
    }
}

void HidingPart::Pulsate() {
    movement = Engine::ScaleTo(Object(), Vector3::One * 1.12f, 0.45f);
    movement.SetEase(Engine::Ease::InOutSine).SetLoops(Engine::Tween::Endless, Engine::Loop::BackAndForth);
    if (!wave) return;
    wave->Object().SetLocalScale(Vector3::One);
    wave->SetAlpha(0.8f);
    waving = Engine::NewSequence();
    waving.Append(Engine::ScaleTo(wave->Object(), Vector3::One * 1.7f, 0.9f).SetEase(Engine::Ease::OutQuad))
        .Join(Engine::Animate(*wave, &Engine::Image::Alpha, &Engine::Image::SetAlpha, 0.0f, 0.9f))
        .SetLoops(Engine::Tween::Endless);
}

void HidingPart::StopWaving() {
    waving.Kill();
    if (wave) wave->SetAlpha(0);
}

} // namespace QuonMinigames
