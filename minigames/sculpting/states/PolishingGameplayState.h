#pragma once

#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames::DigIt {

/// Step in which the player polishes the figure, one side after the other.
class PolishingGameplayState final : public DigItGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void FixedUpdate() override;
    void OnClose() override;

private:
    void HideSkipAndTutorial();
    void ApplyRotation();
    /// Shows how much of the current side is polished (0 to 1). If this is enough, completes the side, and after the
    /// last one the step.
    void CheckComplete(float progress);
    /// Returns the x of a touch, as a fraction of the screen's width.
    float HorizontalPosition(const MainPanelEvent& event) const {
        return event.TouchPoint.x / Controller().camera->TargetSize().x;
    }

    std::optional<CustomRotor> rotor; // none = the table behaves as the stage says
    Modules::Sound::SoundHandle loopedSource;
    std::optional<bool> isWorkSoundPlaying; // false = the sound of the waiting tool; none = no sound yet
    bool isAutomatic = false;               // the player has pressed "skip" in an earlier step
};

} // namespace QuonMinigames::DigIt
