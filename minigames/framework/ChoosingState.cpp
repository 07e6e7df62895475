#include "minigames/framework/ChoosingState.h"

#include <utility>

namespace QuonMinigames {

using Type = MainPanelEvent::TypeOfEvent;

void ChoosingState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click) {
        Controller().EndHint(); // something has been chosen, so this step needs no more hints
        Panel().ShowApply(true, ShowsWayOn());
        Choose(event.ButtonIndex);
    }
    const auto leave = [this](float seconds, void (TableController::*where)()) {
        if (seconds <= 0) return (Controller().*where)();
        Panel().ShowGroup(1, false);
        ++changes;
        Engine::CallAfter(seconds, *this, [this, where] { (Controller().*where)(); });
    };
    if (event.EventType == Type::ButtonApply_Click)
        WhenDone([this, leave] { leave(SecondsToLeave(), &TableController::NextState); });
    if (event.EventType == Type::ButtonRevert_Click)
        WhenDone([this, leave] { leave(GiveUp(), &TableController::PreviousState); });
}

void ChoosingState::OnWorking() {
    Panel().Group(1).SetSelection(Chosen(), true);
    Panel().ApplyPreset(MayClose(), MayGoOn(), MayGoBack(), false, true, false, false);
}

void ChoosingState::WhenDone(std::function<void()> act) {
    if (changes > 0)
        afterwards = std::move(act);
    else
        act();
}

void ChoosingState::Choose(int index) {
    if (changes > 0 && !MayOverlap()) return WhenDone([this, index] { Choose(index); });
    if (index == Chosen()) return;
    ++changes;
    const auto after = [this](float seconds, std::function<void()> act) {
        if (seconds <= 0) return act();
        Engine::CallAfter(seconds, *this, std::move(act));
    };
    after(TakeAway(index), [this, index, after] {
        after(Bring(index), [this] {
            if (--changes > 0) return;
            if (const auto act = std::exchange(afterwards, {})) act();
        });
    });
}

} // namespace QuonMinigames
