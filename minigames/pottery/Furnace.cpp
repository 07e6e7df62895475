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
    return Base::Mix(defaultHeatingColor, heat < 0 ? startingColdHeatingColor : forcedHeatingColor,
                     std::min(std::abs(heat), 1.0f));
}

static void ShowKiln(MinigameController& workshop, bool value) {
    if (workshop.kiln) workshop.kiln->color.a = value ? 1 : 0;
}

Furnace::Furnace(MinigameController& workshop, const FurnaceSettings& settings)
    : workshop(&workshop), settings(settings), flames(workshop.fire ? workshop.fire->rate : 0) {
    ShowKiln(workshop, true);
    if (workshop.fire) workshop.fire->Play();
    workshop.AllowUserRotation = workshop.IsRotorActive = false;
}

Furnace::~Furnace() {
    if (!workshop) return; // all of it goes
    ShowKiln(*workshop, false);
    if (workshop->fire) {
        workshop->fire->StopAndClear();
        workshop->fire->rate = flames;
    }
    if (workshop->pot) workshop->pot->SetGlow(Base::Color::Clear);
    if (workshop->wheel) workshop->wheel->OwnMaterial().SetColor("_EmissionColor", Base::Color::Clear);
    workshop->IsRotorActive = true;
}

void Furnace::Update(float seconds) {
    burnsFor += seconds;
    const auto now = [this](const Base::Curve& curve) {
        const float first = curve ? curve.Keys().front().time : 0;
        return curve.At(std::min(first + burnsFor * 60, 0.0f));
    };
    workshop->Table.SetAngle(workshop->Table.Angle() + now(settings.rotationCurve) * seconds);
    if (workshop->fire) workshop->fire->rate = flames * std::max(now(settings.particlesEmissionCurve), 0.0f);
    const Base::Color glow = settings.GlowAt(now(settings.heatingColorCurve));
    workshop->pot->SetGlow(glow);
    // The wheel is bright, so the glow has to take the place of its own colour.
    const float strength = std::min(std::max({glow.r, glow.g, glow.b}), 1.0f);
    workshop->wheel->OwnMaterial().SetColor("_EmissionColor", glow.WithAlpha(strength));
}

} // namespace QuonMinigames::Potter
