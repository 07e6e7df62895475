#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// The player dips the piece into one glaze after the other, until one pleases.
class PaintingGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    void RevertProgress() override {} // one glaze takes the place of the other

protected:
    bool BeginsAnew() const override { return !Environment().isTournament; }
    void OnEntered() override;
    void OnWorking() override;
    void OnClose() override;

private:
    void SetCurrentMaterial(int index);
    /// With these flowers; none: the second ones of the row.
    void StartDecorState(std::optional<int> chosen = {});

    bool isPaintingFinished = false; // something for the vase is being chosen
};

} // namespace QuonMinigames::Potter
