#include "minigames/pottery/states/FiringGameplayState.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace QuonMinigames::Potter {

void FiringGameplayState::OnEntered() {
    Controller().AllowUserRotation = false;
    Controller().fire->Play();
}

void FiringGameplayState::UpdateSelf() {
    const float duration = Controller().Settings().heatingDuration;
    if (CurrentStage() == Stage::Working) firedFor += Engine::App().clock.Delta();
    const float share = duration > 0 ? firedFor / duration : 1;

    // It gets hot, stays so for a while and cools down.
    static const Base::Curve heat({{0, 0, 0, 0}, {0.4f, 1, 0, 0}, {0.65f, 1, 0, 0}, {1, 0, 0, 0}});
    const float glow = heat.At(share);
    const float flicker = 1 + 0.06f * std::sin(firedFor * 23) + 0.04f * std::sin(firedFor * 41);
    ThePot().SetGlow({0.85f * glow * flicker, 0.27f * glow * glow * flicker, 0.04f * glow * glow, 0});
    if (!isFired && share >= 0.5f) {
        isFired = true;
        ThePot().SetMaterial(Controller().Surface());
    }
    if (share >= 0.7f) Controller().fire->Stop();
    if (share >= 1) Controller().EnterNextState();
}

void FiringGameplayState::OnClose() {
    ThePot().SetGlow(Base::Color::Clear);
    ThePot().SetMaterial(Controller().Surface());
    Controller().fire->Stop();
}

} // namespace QuonMinigames::Potter
