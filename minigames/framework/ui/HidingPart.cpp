/*
 * Switches a part of the panel between its Show and Hide animations and lets it pulsate, with
 * optional waves behind it. SetShown() decides whether a change is allowed and ends the pulsation
 * on hiding. Update() drives the pulsation on unscaled time and eases the size back to 1
 * afterwards.
 */
#include "minigames/framework/ui/HidingPart.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

void HidingPart::Pulse::Describe(Base::Fields& f) {
    FIELDS(f, scaleCurve, sizeWave, alphaWave, pulsePeriod, speedWave);
}

void HidingPart::Describe(Base::Fields& f) {
    UIAnimator::Describe(f);
    FIELDS(f, isShown, wave, scalingObjects, pulse);
}

void HidingPart::Enabled() {
    SetImmediately(isShown ? &UIAnimationSet::Show : &UIAnimationSet::Hide);
    if (wave) wave->SetAlpha(0);
}

void HidingPart::SetShown(bool value) {
    if (isHiddenForGood || isShown == value) return;
    // Read before `isShown` changes, because IsOnScreen() depends on it. A part that is being
    // hidden was on screen, so OnShown can't be raised for it.
    const bool wasOffScreen = !IsOnScreen();
    isShown = value;
    if (!value) SetPulsating(false);
    if (!value && HasJustBegun()) return SetImmediately(&UIAnimationSet::Hide);
    Play(value ? &UIAnimationSet::Show : &UIAnimationSet::Hide);
    if (wasOffScreen) OnShown.Raise();
}

// Also cuts short a hide animation that is already running; Hide() alone would do nothing then.
void HidingPart::HideAtOnce() {
    Hide();
    SetImmediately(&UIAnimationSet::Hide);
}

void HidingPart::HideForGood() {
    // Has to come before the flag, since SetShown() ignores calls once it is set.
    Hide();
    isHiddenForGood = true;
}

void HidingPart::ForcePulsate(bool value) {
    if (isPulsating == value) return;
    isPulsating = value;
    pulseTime = 0;
    for (auto& image : waves) image->SetAlpha(0);
}

void HidingPart::Update() {
    UIAnimator::Update();
    constexpr float easing = 6; // per second
    const float seconds = Engine::App().clock.UnscaledDelta();
    // After the pulsation this goes on until the scale is exactly 1, which the jump below 0.001
    // makes sure of.
    if (!isPulsating && pulseScale == 1) return;
    if (isPulsating) pulseTime += seconds;
    const float duration = std::max(pulse.scaleCurve.Duration(), 0.01f);
    const float targetScale = isPulsating ? pulse.scaleCurve.At(std::fmod(pulseTime, duration)) : 1;
    pulseScale = std::abs(targetScale - pulseScale) < 0.001f
                     ? targetScale
                     : Base::Mix(pulseScale, targetScale, Base::Clamp01(easing * seconds));
    SetEmphasis(scalingObjects.empty() ? pulseScale : 1);
    for (auto& object : scalingObjects) object->SetLocalScale(Base::Vector3::One * pulseScale);
    if (wave && isPulsating) ShowWaves();
}

void HidingPart::ShowWaves() {
    const float period = std::max(pulse.pulsePeriod, 0.01f), speed = std::max(pulse.speedWave, 0.01f);
    const float life = std::max(pulse.sizeWave.Duration(), pulse.alphaWave.Duration()) / speed;
    if (waves.empty()) waves.push_back(wave);
    // With a life of 0.9 and a period of 0.6 seconds, one wave covers 0.6, so a copy is added; two
    // cover 1.2, which is enough.
    while (float(waves.size()) * period < life) { // a wave begins before the last one has ended
        waves.emplace_back(&Engine::Copy(*wave, wave->Object().Parent()));
        waves.back()->Object().SetSiblingIndex(wave->Object().SiblingIndex());
    }
    for (std::size_t i = 0; i < waves.size(); ++i) {
        // With a period of 0.6, at 0.8 seconds the waves are 0.2 and 0.8 old. At 0.1 the second
        // would be 0.7 old, which is longer than the pulsation has run, so it stays invisible.
        const float age = std::fmod(pulseTime, period) + float(i) * period;
        waves[i]->Object().SetLocalScale(Base::Vector3::One * pulse.sizeWave.At(age * speed));
        waves[i]->SetAlpha(age < life && age <= pulseTime ? pulse.alphaWave.At(age * speed) : 0);
    }
}

} // namespace QuonMinigames
