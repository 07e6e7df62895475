#pragma once

#include "minigames/bouquet/MinigameController.h"

namespace QuonMinigames::Florist {

/// The bouquet is bound once more, quickly, for the player to look at.
class TimelapseGameplayState final : public FloristGameplayState {
public:
    void OnUIEvent(const MainPanelEvent&) override {}

protected:
    void OnEntered() override;
    void UpdateSelf() override;

private:
    Engine::Routine Repeat();

    std::unique_ptr<FlowerFlyManager> flights;
    std::vector<std::pair<int, Engine::Ref<FlowerAsset>>> flowers; // with their places
};

/// All flowers open.
class FinalizationGameplayState final : public StateOf<MinigameController, FinalState> {
protected:
    void OnEntered() override;
    void OnClose() override;
    bool GoesBackInTheDark() const override { return true; }
};

} // namespace QuonMinigames::Florist
