#pragma once

#include "minigames/pottery/PotModificator.h"
#include "minigames/pottery/states/BlankChangingGameplayState.h"

namespace QuonMinigames::Potter {

/// Step in which the player shapes clay with their hands.
class SculptingGameplayState : public BlankChangingGameplayState {
protected:
    /// Touches don't count before the clay is visible.
    bool ReceivesEarly(MainPanelEvent::TypeOfEvent type) const override {
        return GameplayStateBase::ReceivesEarly(type);
    }
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    void OnShaping(const MainPanelEvent& event) override;
    void EndShaping() override;

private:
    void ShowHands(HandsView::State state) const;

    std::unique_ptr<PotModificator> modificator;
    Modules::Sound::SoundHandle claySound;
    Base::Vector2 dragStart;
    bool isDragging = false;
};

} // namespace QuonMinigames::Potter
