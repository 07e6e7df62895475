#include "minigames/pottery/tournament/ClayStates.h"

namespace QuonMinigames::PotterPvP {

using Type = MainPanelEvent::TypeOfEvent;

void ClaySelectionGameplayState::OnEntered() {
    ThePot().Init(Controller().Settings(), Environment().TypeOfMesh(),
                  Potter::TurningObjectParameters(Controller().Settings(), Environment().Sculpting.PotDefaultHeight));
    Panel().Group(1).SetContent(Environment().RawSelection);
    Panel().Group(1).SetSelection(0);
    Panel().ApplyPreset(MainPanel::Preset::CloseApplyContent1);
    Controller().SetClay(0);
}

void ClaySelectionGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click) Controller().SetClay(event.ButtonIndex);
    if (event.EventType == Type::ButtonApply_Click) Controller().EnterNextState();
}

void SculptingClaySelectionGameplayState::OnEntered() {
    SculptingGameplayState::OnEntered();
    Panel().Group(1).SetContent(Environment().RawSelection);
    Panel().Group(1).SetSelection(0);
    Controller().SetClay(0);
}

void SculptingClaySelectionGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click && !IsDone())
        Controller().SetClay(event.ButtonIndex);
    else
        SculptingGameplayState::OnUIEvent(event);
}

} // namespace QuonMinigames::PotterPvP
