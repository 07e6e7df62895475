#pragma once

#include "minigames/bouquet/MinigameController.h"
#include "minigames/framework/ChoosingState.h"

namespace QuonMinigames::Florist {

/// Base of the choices of twigs and of a vase. They have no close button; the player can leave from the settings.
class FloristChoosingState : public StateOf<MinigameController, ChoosingState> {
protected:
    bool MayClose() const override { return false; }
};

/// Step in which the player chooses twigs between the flowers.
class DecorationGameplayState final : public FloristChoosingState {
protected:
    void OnEntered() override;
    int ChosenIndex() const override { return Controller().Bouquet->CurrentIndexDecor(); }
    float AnimateIn(int next) override;
    float AnimateBack() override;
    float SecondsToLeave() const override { return 0.25f; }
    bool MayGoOn() const override { return true; } // twigs are optional
    bool MayGoBack() const override { return true; }
    bool PulsatesApply() const override { return false; }
};

/// Step in which the player chooses a vase. It begins with the first vase. For another one the bouquet rises, and the
/// vase below it is replaced.
class ChoosingVaseGameplayState final : public FloristChoosingState {
protected:
    void OnEntered() override;
    void OnWorking() override {} // OnEntered() has shown the row already
    int ChosenIndex() const override { return Controller().VaseIndex(); }
    float AnimateOut(int next) override;
    float AnimateIn(int next) override;
    float AnimateBack() override;
};

} // namespace QuonMinigames::Florist
