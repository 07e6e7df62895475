#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// Step in which the player chooses a glaze, and then flowers if the environment has `needDecors`.
class PaintingGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    void RevertProgress() override {} // another glaze replaces the present one

protected:
    bool BackBeginsAnew() const override { return !Environment().isTournament; }
    void OnEntered() override;
    void OnWorking() override;
    void OnClose() override;

private:
    void SetCurrentMaterial(int index);
    /// Starts the choice of flowers, with these ones selected; none = the second in the row.
    void StartDecorState(std::optional<int> chosen = {});

    bool isPaintingFinished = false; // the player is choosing flowers
};

} // namespace QuonMinigames::Potter
