/*
 * Offers the clays of a tournament, either as a step of its own with a sample pot or during
 * shaping. Both steps share two helpers: one fills the button group on entering and applies a clay
 * at once, the other reacts to clicks. The clay is stored in the piece, so a choice carries over
 * between the steps.
 */
#include "minigames/pottery/tournament/ClayStates.h"

#include <algorithm>

namespace QuonMinigames::PotterPvP {

using Type = MainPanelEvent::TypeOfEvent;

/// Shows the clays, with the current one or else the first one selected.
static void Offer(Potter::MinigameController& controller) {
    // A negative number means that no clay is set yet, and becomes the first one.
    const int clay = std::max(controller.piece->Clay(), 0);
    ButtonGroup& group = controller.GetMinigame().Panel().Group(1);
    group.SetContent(controller.Environment().RawSelection);
    group.SetSelection(clay, true);
    controller.piece->SetClay(clay);
    // An empty list, or a clay beyond its end, has no id to report.
    if (std::size_t(clay) < controller.Environment().RawSelection.size()) controller.Applied(group.IdOf(clay));
}

/// Changes the clay. Ignores events without an available clay.
static void Choose(Potter::MinigameController& controller, const MainPanelEvent& event) {
    // A click on the current clay is dropped too, so it is not reported twice.
    if (event.ButtonIndex < 0 || event.ButtonIndex == controller.piece->Clay()) return;
    controller.piece->SetClay(event.ButtonIndex);
    if (!event.ItemId.empty()) controller.Applied(event.ItemId);
}

void ClaySelectionGameplayState::OnEntered() {
    ThePiece().ShowSample({Controller().Settings(), Environment().Sculpting.PotDefaultHeight});
    Offer(Controller());
    Panel().ApplyPreset(MainPanel::Preset::CloseApplyContent1);
}

void ClaySelectionGameplayState::OnClose() {
    if (TheMinigame().IsGoingToClose()) return; // the plain pot stays until the minigame is closed
    ThePiece().HideSample();
}

void ClaySelectionGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click) Choose(Controller(), event);
    if (event.EventType == Type::ButtonApply_Click) Controller().EnterNextState();
}

void SculptingClaySelectionGameplayState::OnEntered() {
    SculptingGameplayState::OnEntered();
    Panel().ShowBack(false);
    Offer(Controller());
}

void SculptingClaySelectionGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonRevert_Click) return; // nothing to go back to
    // Once shaping is done, clicks on the group go to the base class and no longer change the
    // clay.
    if (event.EventType == Type::ButtonGroup_Click && !IsDone())
        Choose(Controller(), event);
    else
        SculptingGameplayState::OnUIEvent(event);
}

} // namespace QuonMinigames::PotterPvP
