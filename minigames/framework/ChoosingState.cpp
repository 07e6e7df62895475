/*
 * Turns the clicks of a choosing step into a chain of animations: the old object leaves, the new
 * one arrives, then a waiting press is carried out. A counter of unfinished changes tells whether
 * the step is idle, and a single slot keeps the press that has to wait. Derived classes supply the
 * animations and their durations.
 */
#include "minigames/framework/ChoosingState.h"

#include <utility>

namespace QuonMinigames {

using Type = MainPanelEvent::TypeOfEvent;

void ChoosingState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click) {
        Controller().SkipHint(); // something has been chosen, so this step needs no more hints
        Panel().ShowApply(true, PulsatesApply());
        Choose(event.ButtonIndex);
    }
    const auto leave = [this](float seconds, void (TableController::*goToStep)()) {
        Panel().UnpressAllButtons(); // a button that is held must not act in the next step
        if (seconds <= 0) return (Controller().*goToStep)();
        Panel().ShowGroup(1, false);
        ++runningChanges; // for good: this step ignores everything that the player still presses
        Engine::CallAfter(seconds, *this, [this, goToStep] { (Controller().*goToStep)(); });
    };
    if (event.EventType == Type::ButtonApply_Click)
        DoWhenIdle([this, leave] { leave(SecondsToLeave(), &TableController::NextState); });
    // AnimateBack() is evaluated before `leave` runs, so the object already starts to leave when
    // the buttons are released.
    if (event.EventType == Type::ButtonRevert_Click)
        DoWhenIdle([this, leave] { leave(AnimateBack(), &TableController::PreviousState); });
}

void ChoosingState::OnWorking() {
    Panel().Group(1).SetSelection(ChosenIndex(), true);
    Panel().ApplyPreset(MayClose(), MayGoOn(), MayGoBack(), /*skip*/ false, /*group1*/ true, /*group2*/ false,
                        /*bar*/ false);
}

void ChoosingState::DoWhenIdle(std::function<void()> action) {
    // Replaces what was waiting: if the player presses B, C and then apply while A arrives, only
    // apply is carried out.
    if (runningChanges > 0)
        pendingAction = std::move(action);
    else
        action();
}

void ChoosingState::Choose(int index) {
    // A delayed choice passes through Choose() again, so it is compared with the object that is
    // chosen by then.
    if (runningChanges > 0 && !MayOverlap()) return DoWhenIdle([this, index] { Choose(index); });
    if (index == ChosenIndex()) return;
    // Counted before the animations start, because with a duration of 0 the callbacks below run at
    // once.
    ++runningChanges;
    const auto callAfter = [this](float seconds, std::function<void()> action) {
        if (seconds <= 0) return action();
        Engine::CallAfter(seconds, *this, std::move(action));
    };
    callAfter(AnimateOut(index), [this, index, callAfter] {
        callAfter(AnimateIn(index), [this] {
            // If changes overlap, only the last one to end releases the waiting press.
            if (--runningChanges > 0) return;
            // The slot is emptied before the call, since the action may start a change and a new
            // press may then need the slot.
            if (const auto action = std::exchange(pendingAction, {})) action();
        });
    });
}

} // namespace QuonMinigames
