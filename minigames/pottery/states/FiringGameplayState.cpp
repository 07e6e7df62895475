/*
 * Runs the kiln and adds up the firing time, scaled by the first value of the furnace's time
 * curve, until it exceeds `heatingDuration`.
 */
#include "minigames/pottery/states/FiringGameplayState.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace QuonMinigames::Potter {

void FiringGameplayState::OnEntered() {
    ThePiece().ShowSurface();
    kiln.emplace(Controller(), Controller().Config().furnace);
}

void FiringGameplayState::UpdateSelf() {
    const float duration = Controller().Settings().heatingDuration, seconds = Engine::App().clock.Delta();
    if (StateTime() > settings.startingDelay) // not while the cover opens
        firedFor += seconds * Controller().Config().furnace.stateTimeCurve.At(0);
    kiln->Update(seconds);
    // The time stays above the duration afterwards, so the stage test confines the change of state
    // to the working stage.
    if (firedFor <= duration || CurrentStage() != Stage::Working) return;
    MoveToNextState();
}

void FiringGameplayState::OnClose() { kiln.reset(); }

} // namespace QuonMinigames::Potter
