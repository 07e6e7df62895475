#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// Finale: shows the whole piece, with a glint on its rim or the light of its lamp.
class FinalGameplayState final : public StateOf<MinigameController, FinalState> {
protected:
    void OnEntered() override;
    void OnClose() override;

private:
    void Glint();

    float usualFov = 0; // field of view before the finale
};

} // namespace QuonMinigames::Potter
