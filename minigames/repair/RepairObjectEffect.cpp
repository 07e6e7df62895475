#include "minigames/repair/RepairObjectEffect.h"

namespace Minigames::Screws {

void LoftStairsEffectContainer::Created() {
    instrumentTransform = Object().Parent();
    startPos = Object().LocalPosition();
    startRot = Object().LocalRotation();
    isPlaying = true;
    Stop();
}

void LoftStairsEffectContainer::Play() {
    if (std::exchange(isPlaying, true)) return;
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
    constexpr float busy = 0.8f;
    if (currentEffect) value >= busy ? currentEffect->Play() : currentEffect->Stop();
}

void LoftStairsRepairObjectEffect::Leave() {
    constexpr float fast = 30; // the rest of the trail disappears soon
    if (!currentEffect) return;
    currentEffect->Stop();
    currentEffect->SetTrailSpeed(fast);
    currentEffect = nullptr;
}

void LoftStairsRepairObjectEffect::OnFlyStarted() {
    Leave();
    const Engine::Ref<LoftStairsEffectContainer> turns[] = {firstPointEffect, secondPointEffect, firstPointEffect};
    const int turn = count++;
    if (turn >= static_cast<int>(std::size(turns))) return;
    currentEffect = turns[turn];
    if (currentEffect) currentEffect->SetTrailSpeed(1);
}

} // namespace Minigames::Screws
