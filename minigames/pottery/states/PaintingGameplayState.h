#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// The player dips the piece into one glaze after the other, until one pleases.
class PaintingGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;

private:
    void SetCurrentMaterial(int index);
    void StartDecorState();
    void ReturnToPainting();
    void CreateDecor(int index);

    bool isPaintingFinished = false; // something for the vase is being chosen
};

} // namespace QuonMinigames::Potter
