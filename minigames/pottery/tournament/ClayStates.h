#pragma once

#include "minigames/pottery/states/SculptingGameplayState.h"

namespace QuonMinigames::PotterPvP {

using Potter::StateType;

/// Step in which the player chooses a clay, which a plain pot on the wheel shows meanwhile. A vase that has been begun
/// already gets the new clay, too.
class ClaySelectionGameplayState final : public Potter::GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void OnClose() override;
};

/// Shaping step in which the player can also choose another clay.
class SculptingClaySelectionGameplayState final : public Potter::SculptingGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
};

} // namespace QuonMinigames::PotterPvP
