#pragma once

#include "minigames/bouquet/MinigameController.h"
#include "minigames/framework/ChoosingState.h"

namespace QuonMinigames::Florist {

/// Who wants to leave here says so among the settings.
class FloristChoosingState : public StateOf<MinigameController, ChoosingState> {
protected:
    bool MayClose() const override { return false; }
};

/// The player chooses twigs to put between the flowers.
class DecorationGameplayState final : public FloristChoosingState {
protected:
    void OnEntered() override;
    int Chosen() const override { return Controller().Bouquet->CurrentIndexDecor(); }
    float Bring(int next) override;
    float GiveUp() override;
    float SecondsToLeave() const override { return 0.25f; }
    bool MayGoOn() const override { return true; } // it may stay as it is
    bool MayGoBack() const override { return true; }
    bool ShowsWayOn() const override { return false; }
};

/// The player chooses a vase. The bouquet rises, one vase leaves, and the next one comes below it. The row comes with
/// the first one.
class ChoosingVaseGameplayState final : public FloristChoosingState {
protected:
    void OnEntered() override;
    void OnWorking() override {}
    int Chosen() const override { return Controller().VaseIndex(); }
    float TakeAway(int next) override;
    float Bring(int next) override;
    float GiveUp() override;
};

} // namespace QuonMinigames::Florist
