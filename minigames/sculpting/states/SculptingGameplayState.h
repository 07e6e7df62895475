#pragma once

#include "engine/time/OwnRoutine.h"
#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames::DigIt {

/// The player knocks the stone off, piece by piece: a short touch is a blow, a long one turns the table.
class SculptingGameplayState final : public DigItGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    void KickStone(Base::Vector2 point);
    void CheckComplete(float progress);
    /// Many blows, one after the other. What is left of a stage then goes at once.
    Engine::Routine ForceCompleteRoutine();

    Engine::OwnRoutine skipping;
    bool isTouched = false;
    MainPanelEvent touchDown;
    float touchTime = 0;
    Modules::Sound::RandomSoundList kickSounds;
    Base::Random random{5};
};

} // namespace QuonMinigames::DigIt
