#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// The whole piece is seen, from the side that the player has painted, with a glint on its rim or the light of its
/// lamp.
class FinalGameplayState final : public StateOf<MinigameController, FinalState> {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;

private:
    void ShowHatch();

    float usualFov = 0; // of the camera
};

} // namespace QuonMinigames::Potter
