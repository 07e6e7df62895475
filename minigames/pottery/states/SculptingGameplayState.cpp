/*
 * Turns touches into changes of the clay's shape, by way of a PotModificator that OnEntered()
 * creates and the other methods use without a check. Touch events reach it through OnShaping(),
 * while UpdateSelf() hands it the contour and the elapsed time. `isDragging` links the two: only a
 * moving finger can complete the outline. The sound starts with the touch and the vibration with
 * the movement, and EndShaping() stops both.
 */
#include "minigames/pottery/states/SculptingGameplayState.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void SculptingGameplayState::OnEntered() {
    BlankChangingGameplayState::OnEntered();
    Controller().AllowUserRotation = false;
    modificator = std::make_unique<PotModificator>(ThePot(), *Controller().camera, Controller().Settings(),
                                                   Environment().Sculpting);
    modificator->minContour = WantedContour();
    modificator->statistics = &Statistics;
}

void SculptingGameplayState::OnShaping(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::TouchDown:
        modificator->OnUserTouchDown(event.TouchPoint);
        if (modificator->IsValidTouch()) TheMinigame().Analytics().SendEvent("pottery_modified");
        claySound = TheMinigame().Services().Play(Environment().Sculpting.sculptingLoopSound, true);
        break;
    case Type::TouchMove:
        ShowContourAgain();
        modificator->OnUserTouchMove(event.TouchPoint);
        isDragging = true;
        Dodi::SetPermanentVibration(true, "Light");
        break;
    case Type::TouchMoveBegin: dragStart = event.TouchPoint; break;
    case Type::TouchMoveEnd:
        // Points from the end back to the start: a drag from x = 300 to x = 260 gives +40.
        Statistics.lastMoveDelta = dragStart - event.TouchPoint;
        isDragging = false;
        Dodi::SetPermanentVibration(false);
        break;
    case Type::TouchUp: EndShaping(); break;
    default: break;
    }
}

void SculptingGameplayState::EndShaping() {
    modificator->OnUserTouchUp();
    // Cleared here too, so that the end of shaping doesn't depend on a TouchMoveEnd having come
    // first.
    isDragging = false;
    Dodi::SetPermanentVibration(false);
    TheMinigame().Services().Stop(claySound);
}

void SculptingGameplayState::ShowHands(HandsView::State state) const {
    if (TheWorkshop().hands && Environment().Sculpting.needHandsView)
        TheWorkshop().hands->SetState(state, modificator->TouchHeight(), modificator->TouchRadius());
}

void SculptingGameplayState::OnClose() {
    ShowHands(HandsView::State::Disabled);
    BlankChangingGameplayState::OnClose();
}

void SculptingGameplayState::UpdateSelf() {
    BlankChangingGameplayState::UpdateSelf();
    // Set before the modificator's own update, so that it works with the contour of this frame.
    modificator->contour = ShownContour();
    modificator->UpdateSelf(Engine::App().clock.Delta());
    ShowHands(modificator->IsValidTouch() ? HandsView::State::Squeezes : HandsView::State::Disabled);
    // The modificator and the hands are updated even when the step is done or resetting; only the
    // tutorial and the check of the outline stop.
    if (IsDone() || IsResetting()) return;
    if (IsContourAvailable()) {
        const HandMovement movement = modificator->MovementTo(*WantedContour());
        const auto& camera = *Controller().camera;
        Panel().LeadTutorialWidget("Drag", camera.WorldToScreen(movement.from).XY(),
                                   camera.WorldToScreen(movement.to).XY());
    }
    if (isDragging && HasReachedOutline()) CompleteContour();
}

} // namespace QuonMinigames::Potter
