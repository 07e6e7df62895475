#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// The finished piece is shown from all sides and praised; then the run is complete.
class FinalGameplayState final : public GameplayState {
public:
    StateType Type() const override { return StateType::Final; }
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void OnWorking() override;

private:
    void CompleteGame();

    bool isComplete = false;
};

} // namespace QuonMinigames::Potter
