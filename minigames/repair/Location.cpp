/*
 * Gives a room its light and lets its lamp hang from a swinging weight. The light goes into values
 * shared by all shaders, so it affects more than the room and is replaced when the room is
 * disabled. The lamp follows the pendulum in LateUpdate.
 */
#include "minigames/repair/Location.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"

namespace Minigames::Screws {

void Location::Describe(Base::Fields& f) { FIELDS(f, repairObjectTransform, lamp, useVfx, vfx, vfxRoot, light); }

void Location::Light::Apply(float intensity) const {
    Engine::ShaderValues& shaderValues = Engine::App().drawing.forAllShaders;
    // Intensity dims or brightens the lamp alone. Alpha is set back to 1, as the multiplication
    // may change it.
    shaderValues.SetColor("_LightColor", (lamp * intensity).WithAlpha(1));
    shaderValues.SetColor("_SkyColor", sky);
    shaderValues.SetColor("_GroundColor", ground);
    shaderValues.SetColor("_FogColor", fogColor);
    shaderValues.SetVector("_FogRange", {fogStartDistance, fogEndDistance});
}

void Location::SwitchLightOn(float intensity) const { light.Apply(intensity); }

void Location::Created() {
    // LateUpdate relies on this check: a lamp that is kept has a target.
    if (lamp && !lamp->Target()) {
        Engine::Log::Error("The lamp of " + Object().Name() + " hangs from nothing");
        lamp = nullptr;
    }
    if (!lamp) return;
    lamp->Object().SetPosition(lamp->Target()->Position() - Base::Vector3::Up); // resting place
    lamp->InitSelf();
}

void Location::LateUpdate() {
    if (!lamp) return;
    Engine::SceneObject& hangingLamp = *lamp->Target();
    const auto toParentSpace = [&hangingLamp](Base::Vector3 direction) {
        return hangingLamp.Parent()->WorldToLocalDirection(direction);
    };
    // Both directions are converted to the space of the parent, because the rotation that is set
    // is relative to it.
    hangingLamp.SetLocalRotation(
        Base::Turn(toParentSpace(Base::Vector3::Up), toParentSpace(lamp->GetToPivotDirection())));
}

void Location::Disabled() { Light().Apply(1); } // the default light

} // namespace Minigames::Screws
