#pragma once

#include "minigames/pottery/PotModificator.h"
#include "minigames/pottery/states/BlankChangingGameplayState.h"

namespace QuonMinigames::Potter {

/// The clay turns, and the player's hands shape it.
class SculptingGameplayState : public BlankChangingGameplayState {
protected:
    /// No hand gets at the clay before it is seen.
    bool HearsEarly(MainPanelEvent::TypeOfEvent type) const override { return GameplayStateBase::HearsEarly(type); }
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    void OnShaping(const MainPanelEvent& event) override;
    void EndShaping() override;

private:
    void ShowHands(HandsView::State state) const;

    std::unique_ptr<PotModificator> hands;
    Modules::Sound::SoundHandle claySound;
    Base::Vector2 dragStart;
    bool isDragging = false;
};

} // namespace QuonMinigames::Potter
