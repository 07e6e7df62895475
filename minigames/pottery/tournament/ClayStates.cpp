#include "minigames/pottery/tournament/ClayStates.h"

namespace QuonMinigames::PotterPvP {

using Type = MainPanelEvent::TypeOfEvent;

/// Nothing changes where there is none that the player may have.
static void Choose(Potter::MinigameController& controller, int clay) {
    if (clay < 0) return;
    controller.SetClay(clay);
    controller.Applied(controller.Environment().RawSelection.at(std::size_t(clay)).id);
}

void ClaySelectionGameplayState::OnEntered() {
    ThePot().Init(Controller().Settings(), Environment().TypeOfMesh(),
                  Potter::TurningObjectParameters(Controller().Settings(), Environment().Sculpting.PotDefaultHeight));
    Panel().Group(1).SetContent(Environment().RawSelection);
    Panel().Group(1).SetSelection(0);
    Panel().ApplyPreset(MainPanel::Preset::CloseApplyContent1);
    Controller().SetClay(0);
}

void ClaySelectionGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click) Choose(Controller(), event.ButtonIndex);
    if (event.EventType == Type::ButtonApply_Click) Controller().EnterNextState();
}

void SculptingClaySelectionGameplayState::OnEntered() {
    SculptingGameplayState::OnEntered();
    Panel().ShowBack(false);
    Panel().Group(1).SetContent(Environment().RawSelection);
    Panel().Group(1).SetSelection(0);
    Controller().SetClay(0);
}

void SculptingClaySelectionGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonRevert_Click) return; // there is only new clay
    if (event.EventType == Type::ButtonGroup_Click && !IsDone())
        Choose(Controller(), event.ButtonIndex);
    else
        SculptingGameplayState::OnUIEvent(event);
}

} // namespace QuonMinigames::PotterPvP
