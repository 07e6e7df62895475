#include "minigames/pottery/states/WoodBurningGameplayState.h"

#include "engine/app/Application.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"

namespace QuonMinigames::Potter {

void WoodBurningGameplayState::OnEntered() {
    if (Environment().WoodBurning) burner = {Environment().WoodBurning->Burner};
    BrushesGameplayState::OnEntered();
    Controller().IsRotorActive = true;
    Controller().AllowUserRotation = false;
}

void WoodBurningGameplayState::UpdateSelf() {
    BrushesGameplayState::UpdateSelf();
    Engine::App().haptics.SetEndless(IsDrawing());
    if (!IsDrawing() || !Environment().WoodBurning) return;
    constexpr float checkSeconds = 0.25f;
    sinceCheck += Engine::App().clock.Delta();
    if (sinceCheck < checkSeconds) return;
    sinceCheck = 0;
    const float top = CylinderConstructorVariant::UVYTopPointOfOuterCylinder;
    if (Controller().Paint().Coverage(Info().uvStart, top) <= Environment().WoodBurning->DrawToComplete) return;
    EndStroke();
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().EnterNextState();
}

void WoodBurningGameplayState::OnClose() {
    BrushesGameplayState::OnClose();
    Engine::App().haptics.SetEndless(false);
}

} // namespace QuonMinigames::Potter
