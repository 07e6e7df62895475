/*
 * Turns pointer events into calls of the board's control, in board coordinates. A touch first only
 * marks the item; the control hears of it when the touch becomes a drag or ends as a click. One
 * pointer at a time can drag, and it keeps the board until it is released or the component is
 * disabled. Ended drags and clicks also go to the double tap detector. Begin() must come before
 * any touch can have an effect, and End() turns handling off again.
 */
#include "merge/board/UserControl.h"

#include "engine/app/Application.h"
#include "engine/input/ScreenPoint.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"

namespace MergeGame {

using Base::Vector2;

bool DoubleClickHandler::OnPointerUp(const Engine::PointerEvent& event, double now) {
    constexpr double MaxClickTime = 0.2, MaxTimeBetweenClicks = 0.2;
    const float tenthOfAnInch = Engine::App().screen.DotsPerInch() / 10;
    const auto areClose = [=](Vector2 a, Vector2 b) { return (a - b).Length() <= tenthOfAnInch; };
    const bool isNext =
        count > 0 && clickTime - releaseTime <= MaxTimeBetweenClicks && areClose(releasePosition, event.pressPosition);
    const bool isQuick = now - clickTime <= MaxClickTime && areClose(event.pressPosition, event.position);
    count = isQuick ? (isNext ? count : 0) + 1 : 0;
    releaseTime = now;
    releasePosition = event.position;
    return count > 0 && count % 2 == 0;
}

void UserControl::Begin(Engine::Camera& newCamera, BoardLogic& newBoard, MergeControlLogic& newControl,
                        TutorialHighlightLogic& newHints) {
    camera = &newCamera;
    board = &newBoard;
    control = &newControl;
    hints = &newHints;
}

void UserControl::End() {
    board = nullptr;
    control = nullptr;
    hints = nullptr;
    draggingPointer.reset();
}

Vector2 UserControl::ToBoardPoint(Vector2 screenPoint) const {
    const auto point = Engine::FindOnPlane(Object(), screenPoint, camera.Get());
    return point ? point->local : Vector2();
}

/// False for further fingers, which are ignored.
static bool IsFirst(const Engine::PointerEvent& event) {
    return event.pointer == Engine::PointerEvent::Mouse || event.pointer == 0;
}

// During a drag, only its own pointer counts, even if isTouchable has become false meanwhile, so a
// drag that has begun can also end.
bool UserControl::ShouldHandle(const Engine::PointerEvent& event) const {
    if (!control || !IsFirst(event)) return false;
    return draggingPointer ? draggingPointer == event.pointer : isTouchable;
}

static Vector2 ToScreenFraction(Vector2 pixel) {
    const Vector2 screen = Engine::App().screen.Size();
    return {pixel.x / screen.x, pixel.y / screen.y};
}

void UserControl::OnPointerDown(Engine::PointerEvent& event) {
    if (!ShouldHandle(event)) return;
    // Both positions are set, so that the next LateUpdate() finds no movement left over from an
    // earlier touch.
    dragPosition = previousDragPosition = ToScreenFraction(event.position);
    doubleClicks.OnPointerDown(Engine::App().clock.Now());
    const CellLogic* const cell = board->CellAt(ToBoardPoint(event.position));
    if (!cell || !cell->ChildObject) return;
    hints->SelectObject();
    Pressed.Raise(*cell);
}

void UserControl::OnPointerUp(Engine::PointerEvent& event) {
    // Skips ShouldHandle(), so that the mark is also removed when touches are not allowed at the
    // moment.
    if (hints && IsFirst(event)) hints->UnelectObject();
}

/// Ends a drag, as there are no more pointer events.
void UserControl::Disabled() {
    if (!control || IsDestroyed()) return;
    hints->UnelectObject();
    // Drops the item where the finger was last, with no speed.
    if (std::exchange(draggingPointer, {})) control->OnPointerUp(control->Finger(), 0);
}

void UserControl::OnBeginDrag(Engine::PointerEvent& event) {
    if (!ShouldHandle(event)) return;
    draggingPointer = event.pointer;
    dragPosition = ToScreenFraction(event.position);
    control->OnPointerDown(ToBoardPoint(event.pressPosition)); // a quick finger has left the item already
}

void UserControl::OnDrag(Engine::PointerEvent& event) {
    if (!ShouldHandle(event) || !draggingPointer) return;
    dragPosition = ToScreenFraction(event.position);
    control->OnDrag(ToBoardPoint(event.position));
}

void UserControl::OnEndDrag(Engine::PointerEvent& event) {
    if (!ShouldHandle(event) || !std::exchange(draggingPointer, {})) return;
    // The second value is how far the finger moved within a frame, as a fraction of the screen, so
    // it doesn't depend on the resolution.
    control->OnPointerUp(ToBoardPoint(event.position), dragDelta.Length());
    EndTouch(event);
}

void UserControl::OnClick(Engine::PointerEvent& event) {
    // A touch that has become a drag is finished by OnEndDrag() and must not count as a tap as
    // well.
    if (!ShouldHandle(event) || event.isDragging) return;
    constexpr double ClickSeconds = 0.4;
    const Vector2 point = ToBoardPoint(event.position);
    if (Engine::App().clock.RealSinceStart() - event.pressTime > ClickSeconds)
        control->OnPointerUp(point, 0); // ends the touch without a tap
    else
        control->OnClick(point);
    EndTouch(event);
}

void UserControl::EndTouch(const Engine::PointerEvent& event) {
    const bool isDouble = doubleClicks.OnPointerUp(event, Engine::App().clock.Now());
    // Handling the touch may have led to End(), so `board` is checked again. The detector is still
    // told of each touch, to keep its count right.
    const CellLogic* const cell = isDouble && board ? board->CellAt(ToBoardPoint(event.position)) : nullptr;
    if (cell) DoubleClicked.Raise(*cell);
}

} // namespace MergeGame
