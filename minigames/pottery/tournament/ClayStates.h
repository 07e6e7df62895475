#pragma once

#include "minigames/pottery/states/SculptingGameplayState.h"

namespace QuonMinigames::PotterPvP {

using Potter::StateType;

/// The player chooses the clay, and shapes it later. Meanwhile a plain pot shows it. A vase that he has begun gets it,
/// too.
class ClaySelectionGameplayState final : public Potter::GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void OnClose() override;
};

/// The player may choose another clay while he shapes it.
class SculptingClaySelectionGameplayState final : public Potter::SculptingGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
};

} // namespace QuonMinigames::PotterPvP
