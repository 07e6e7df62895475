#include "minigames/repair/Location.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"

namespace Minigames::Screws {

void Location::Describe(Base::Fields& f) { FIELDS(f, repairObjectTransform, lamp, useVfx, vfx, vfxRoot, light); }

void Location::Light::Apply(float intensity) const {
    Engine::ShaderValues& all = Engine::App().drawing.forAllShaders;
    all.SetColor("_LightColor", (lamp * intensity).WithAlpha(1));
    all.SetColor("_SkyColor", sky);
    all.SetColor("_GroundColor", ground);
    all.SetColor("_FogColor", fogColor);
    all.SetVector("_FogRange", {fogStartDistance, fogEndDistance});
}

void Location::SwitchLightOn(float intensity) const { light.Apply(intensity); }

void Location::Created() {
    if (!lamp) return;
    lamp->Object().SetPosition(lamp->Target()->Position() - Base::Vector3::Up); // resting place
    lamp->InitSelf();
}

void Location::LateUpdate() {
    if (!lamp) return;
    Engine::SceneObject& whole = *lamp->Target();
    const auto seen = [&whole](Base::Vector3 way) { return whole.Parent()->WorldToLocalDirection(way); };
    whole.SetLocalRotation(Base::Turn(seen(Base::Vector3::Up), seen(lamp->GetToPivotDirection())));
}

void Location::Disabled() { Light().Apply(1); }

} // namespace Minigames::Screws
