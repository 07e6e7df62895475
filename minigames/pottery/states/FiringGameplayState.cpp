#include "minigames/pottery/states/FiringGameplayState.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace QuonMinigames::Potter {

void FiringGameplayState::OnEntered() {
    kiln.emplace(Controller(), Controller().Config().furnace);
    kiln->SetBurning(true);
}

void FiringGameplayState::UpdateSelf() {
    const float duration = Controller().Settings().heatingDuration, seconds = Engine::App().clock.Delta();
    const auto done = [&] { return duration > 0 ? firedFor / duration : 1; };
    if (CurrentStage() == Stage::Working) firedFor += seconds * Controller().Config().furnace.stateTimeCurve.At(done());
    const float share = done();
    kiln->Update(share, seconds);
    constexpr float hottest = 0.5f, fireEnds = 0.7f;
    if (!isFired && share >= hottest) {
        isFired = true;
        ThePiece().ShowSurface();
    }
    if (share >= fireEnds) kiln->SetBurning(false);
    if (share >= 1) Controller().EnterNextState();
}

void FiringGameplayState::OnClose() { kiln.reset(); }

} // namespace QuonMinigames::Potter
