/*
 * Drives camera effects from objects in the scene, once per frame in LateUpdate(). HotAir turns
 * the state of a particle effect into a heat that rises and falls gradually, and passes it on with
 * its place to the heat waves on the camera. Dusk creates a bloom when its sprite is first
 * visible, and then scales it with the sprite's opacity.
 */
#include "minigames/framework/PosteffectSources.h"

#include "engine/app/Application.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

void HotAir::LateUpdate() {
    const auto* flame = Object().Get<Engine::ParticleEffect>();
    const bool isBurning = flame && flame->IsPlaying() && flame->IsEmitting();
    // Cold air leaves the effect alone. The step that cools it to 0 still reaches SetHeat(), which
    // turns the waves off.
    if (!isBurning && heat == 0) return;
    // With 0.8 seconds, a frame of 0.02 seconds changes the heat by 0.025. The minimum avoids a
    // division by zero.
    const float change = Engine::App().clock.Delta() / std::max(seconds, 0.01f);
    SetHeat(Base::Clamp01(heat + (isBurning ? change : -change)));
}

void HotAir::Disabled() {
    if (heat > 0) SetHeat(0);
}

void HotAir::SetHeat(float value) {
    heat = value;
    auto* waves = camera ? camera->Object().Get<PosteffectHeatWavesDistortion>() : nullptr;
    if (!waves || !waves->MaterialInstance) return;
    const Base::Vector3 worldCenter = Object().Position() + offset;
    const Base::Vector3 center = camera->WorldToViewport(worldCenter);
    const Base::Vector3 corner = camera->WorldToViewport(worldCenter + extent);
    waves->intensity = heat > 0 ? 1 : 0;
    // The place is the centre and half the size in viewport coordinates, computed anew each time
    // because the camera or the object may move.
    waves->MaterialInstance->SetVector("_Place", {center.x, center.y, corner.x - center.x, corner.y - center.y});
    waves->MaterialInstance->SetFloat("_Strength", strength * heat);
}

void Dusk::LateUpdate() {
    const auto* sprite = Object().Get<Engine::SpriteRenderer>();
    const float darkness = sprite ? sprite->color.a : 0;
    // The flag is only set once the sprite is visible and there is a camera. After that, a failed
    // creation is not repeated.
    if (darkness > 0 && camera && !std::exchange(hasBegun, true)) {
        bloomEffect = dynamic_cast<PosteffectFastMobileBloom*>(bloom.Create(*camera));
        if (bloomEffect) maxIntensity = bloomEffect->intensity;
    }
    // At an opacity of 0 the intensity is 0 too, so IsNeeded() returns false.
    if (bloomEffect) bloomEffect->intensity = maxIntensity * darkness;
}

} // namespace QuonMinigames
