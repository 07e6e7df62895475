/*
 * Runs the fire around a piece for the lifetime of an object. The constructor shows kiln and
 * flames and takes the rotation away from player and rotor; Update() then turns the table itself
 * and sets flames and glow from curves over the burning time. The destructor puts out the fire and
 * the glow, and hands the table back to the rotor.
 */
#include "minigames/pottery/Furnace.h"

#include "engine/drawing/Material.h"
#include "minigames/pottery/MinigameController.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void FurnaceSettings::Describe(Base::Fields& f) {
    FIELDS(f, heatingColorCurve, startingColdHeatingColor, defaultHeatingColor, forcedHeatingColor, rotationCurve,
           particlesEmissionCurve, stateTimeCurve);
}

Base::Color FurnaceSettings::GlowAt(float heat) const {
    // The default colour is the middle of the scale: a heat of -0.5 is halfway to the cold colour,
    // 0.5 halfway to the forced one.
    return Base::Mix(defaultHeatingColor, heat < 0 ? startingColdHeatingColor : forcedHeatingColor,
                     std::min(std::abs(heat), 1.0f));
}

static void ShowKiln(Workshop& workshop, bool value) {
    if (workshop.kiln) workshop.kiln->color.a = value ? 1 : 0;
}

Furnace::Furnace(MinigameController& controller, const FurnaceSettings& settings)
    : controller(&controller), settings(settings),
      fireRate(controller.workshop.fire ? controller.workshop.fire->rate : 0) {
    ShowKiln(controller.workshop, true);
    if (controller.workshop.fire) controller.workshop.fire->Play();
    controller.AllowUserRotation = controller.IsRotorActive = false;
}

Furnace::~Furnace() {
    if (!controller) return; // the whole craft is being destroyed
    Workshop& workshop = controller->workshop;
    ShowKiln(workshop, false);
    if (workshop.fire) {
        workshop.fire->StopAndClear();
        // Update() overwrites the rate, so the next furnace would otherwise take the last value as
        // its full rate.
        workshop.fire->rate = fireRate;
    }
    if (workshop.pot) workshop.pot->SetGlow(Base::Color::Clear);
    if (workshop.wheel) workshop.wheel->OwnMaterial().SetColor("_EmissionColor", Base::Color::Clear);
    controller->IsRotorActive = true;
}

void Furnace::Update(float seconds) {
    burningTime += seconds;
    const auto currentValue = [this](const Base::Curve& curve) {
        const float first = curve ? curve.Keys().front().time : 0;
        // Starts at the first key and stops at 0. With a first key at -120, half a second reads
        // the curve at -90, and everything after two seconds at 0.
        return curve.At(std::min(first + burningTime * 60, 0.0f));
    };
    Workshop& workshop = controller->workshop;
    controller->Table.SetAngle(controller->Table.Angle() + currentValue(settings.rotationCurve) * seconds);
    if (workshop.fire) workshop.fire->rate = fireRate * std::max(currentValue(settings.particlesEmissionCurve), 0.0f);
    const Base::Color glow = settings.GlowAt(currentValue(settings.heatingColorCurve));
    // Fire and kiln are optional, but pot and wheel must exist here.
    workshop.pot->SetGlow(glow);
    // On the bright wheel, the glow has to replace the colour instead of being added.
    const float strength = std::min(std::max({glow.r, glow.g, glow.b}), 1.0f);
    workshop.wheel->OwnMaterial().SetColor("_EmissionColor", glow.WithAlpha(strength));
}

} // namespace QuonMinigames::Potter
