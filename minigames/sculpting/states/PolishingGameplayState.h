#pragma once

#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames::DigIt {

/// The player polishes the figure, one side after the other.
class PolishingGameplayState final : public DigItGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void FixedUpdate() override;
    void OnClose() override;

private:
    void StopHelping();
    void ApplyRotation();
    void CheckComplete(float progress);
    /// Where a finger is, in shares of the screen.
    float Across(const MainPanelEvent& event) const { return event.TouchPoint.x / Controller().camera->TargetSize().x; }

    std::optional<CustomRotor> rotor; // where the table turns by itself
    Modules::Sound::SoundHandle loopedSource;
    std::optional<bool> heard; // whether it is at work
    bool goesByItself = false; // the player has skipped the work before
};

} // namespace QuonMinigames::DigIt
