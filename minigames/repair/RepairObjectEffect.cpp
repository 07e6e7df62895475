/*
 * Lets effects follow the player's work, one container at a time. OnFlyStarted() picks the
 * container for the arriving part, and SetWork() turns it on and off. While it plays, a container
 * hangs on the parent it was created under; once stopped, it moves to `stoppedTransform` and keeps
 * its place in the world.
 */
#include "minigames/repair/RepairObjectEffect.h"

namespace Minigames::Screws {

void LoftStairsEffectContainer::Created() {
    instrumentTransform = Object().Parent();
    startPos = Object().LocalPosition();
    startRot = Object().LocalRotation();
    isPlaying = true; // else Stop() would do nothing
    Stop();
}

void LoftStairsEffectContainer::Play() {
    if (std::exchange(isPlaying, true)) return;
    // The pose saved in Created() brings it back to its first parent, as Stop() has left it
    // elsewhere.
    Object().SetParent(instrumentTransform.Get(), Engine::Keep::Local);
    Object().SetLocalPosition(startPos);
    Object().SetLocalRotation(startRot);
    for (auto& effect : effectsToDisable) {
        effect->Object().SetActive(true);
        effect->Play();
    }
    for (auto& effect : effectsToStopLooping) {
        effect->loop = true;
        effect->Play();
    }
}

void LoftStairsEffectContainer::Stop() {
    if (!std::exchange(isPlaying, false)) return;
    Object().SetParent(stoppedTransform.Get(), Engine::Keep::World);
    for (auto& effect : effectsToDisable) effect->Object().SetActive(false);
    for (auto& effect : effectsToStopLooping) effect->loop = false;
}

void LoftStairsRepairObjectEffect::SetWork(float value) {
    constexpr float minWork = 0.8f;
    if (currentEffect) {
        // Repeated calls do no harm, as Play() and Stop() return early if nothing changes.
        if (value >= minWork)
            currentEffect->Play();
        else
            currentEffect->Stop();
    }
}

void LoftStairsRepairObjectEffect::ReleaseCurrentEffect() {
    constexpr float trailSpeed = 30; // the rest of the trail disappears soon
    if (!currentEffect) return;
    currentEffect->Stop();
    currentEffect->SetTrailSpeed(trailSpeed);
    currentEffect = nullptr;
}

void LoftStairsRepairObjectEffect::OnFlyStarted() {
    ReleaseCurrentEffect();
    // The third part uses the first container again, hence SetTrailSpeed(1) below, which undoes
    // the 30 from its release. From the fourth part on there is no effect.
    const Engine::Ref<LoftStairsEffectContainer> effects[] = {firstPointEffect, secondPointEffect, firstPointEffect};
    const int part = partCount++;
    if (part >= static_cast<int>(std::size(effects))) return;
    currentEffect = effects[part];
    if (currentEffect) currentEffect->SetTrailSpeed(1);
}

} // namespace Minigames::Screws
