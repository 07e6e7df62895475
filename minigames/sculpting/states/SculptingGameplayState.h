#pragma once

#include "engine/time/OwnRoutine.h"
#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames::DigIt {

/// Step in which the player breaks off the stone, piece by piece. A short touch is a blow, a longer one turns the
/// table.
class SculptingGameplayState final : public DigItGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    void KickStone(Base::Vector2 point);
    /// Shows which fraction of the current stage's pieces is gone. If this is enough, completes the stage, and after
    /// the last one the step.
    void CheckComplete(float progress);
    /// Lets many blows fall after "skip", and then completes the stage.
    Engine::Routine ForceCompleteRoutine();

    Engine::OwnRoutine skipping;
    bool isTouched = false;
    MainPanelEvent touchDown;
    float touchTime = 0;
    Modules::Sound::RandomSoundList kickSounds;
    Base::Random random{5};
};

} // namespace QuonMinigames::DigIt
