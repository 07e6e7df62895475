#pragma once

#include "minigames/bouquet/MinigameController.h"

namespace QuonMinigames::Florist {

/// Step without input that shows once more, quickly, how the bouquet was bound.
class TimelapseGameplayState final : public FloristGameplayState {
public:
    void OnUIEvent(const MainPanelEvent&) override {}

protected:
    void OnEntered() override;
    void UpdateSelf() override;

private:
    Engine::Routine PlayTimelapse();

    std::unique_ptr<FlowerFlyManager> flights;
    std::vector<std::pair<int, Engine::Ref<FlowerAsset>>> flowers; // with the index of their slots
};

/// Finale: all flowers open.
class FinalizationGameplayState final : public StateOf<MinigameController, FinalState> {
protected:
    void OnEntered() override;
    void OnClose() override;
    bool GoesBackUnderCover() const override { return true; }
};

} // namespace QuonMinigames::Florist
