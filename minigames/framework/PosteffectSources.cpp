#include "minigames/framework/PosteffectSources.h"

#include "engine/app/Application.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

void HotAir::LateUpdate() {
    const auto* flame = Object().Get<Engine::ParticleEffect>();
    const bool burns = flame && flame->IsPlaying() && flame->IsEmitting();
    if (!burns && heat == 0) return;
    const float change = Engine::App().clock.Delta() / std::max(seconds, 0.01f);
    SetHeat(Base::Clamp01(heat + (burns ? change : -change)));
}

void HotAir::Disabled() {
    if (heat > 0) SetHeat(0);
}

void HotAir::SetHeat(float value) {
    heat = value;
    auto* waves = camera ? camera->Object().Get<PosteffectHeatWavesDistortion>() : nullptr;
    if (!waves || !waves->MaterialInstance) return;
    const Base::Vector3 middle = Object().Position() + offset;
    const Base::Vector3 at = camera->WorldToViewport(middle);
    const Base::Vector3 corner = camera->WorldToViewport(middle + extent);
    waves->intensity = heat > 0 ? 1 : 0;
    waves->MaterialInstance->SetVector("_Place", {at.x, at.y, corner.x - at.x, corner.y - at.y});
    waves->MaterialInstance->SetFloat("_Strength", strength * heat);
}

void Dusk::LateUpdate() {
    const auto* dark = Object().Get<Engine::SpriteRenderer>();
    const float share = dark ? dark->color.a : 0;
    if (share > 0 && camera && !std::exchange(wasDark, true)) {
        shine = dynamic_cast<PosteffectFastMobileBloom*>(bloom.Create(*camera));
        if (shine) brightest = shine->intensity;
    }
    if (shine) shine->intensity = brightest * share;
}

} // namespace QuonMinigames
