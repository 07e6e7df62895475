#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// Step in which clay is fired in the kiln. Ends by itself.
class FiringGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent&) override {}

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    std::optional<Furnace> kiln;
    float firedFor = 0;
};

} // namespace QuonMinigames::Potter
