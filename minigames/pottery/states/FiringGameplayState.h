#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// The piece glows in the kiln, comes out hard, and the run goes on by itself.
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
