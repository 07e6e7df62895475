/*
 * Translates pointer events into cells of the board and offers the resulting gestures to the
 * handlers in `Broker`. A press is offered as a touch, a click as a tap or long tap, and a
 * movement as a drag that may also become a swipe. `inDrag` ties these together: it is set when a
 * drag begins, limits the drag to one swipe and suppresses clicks until it is cleared. Init() must
 * come before the first pointer event, because the conversion uses the camera without a check.
 */
#include "match3/screen/touch/GameplaySessionUserInput.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Collider2D.h"
#include "engine/input/Input.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "puzzle/board/Board.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector2;
using Engine::Key;
using Engine::PointerEvent;

namespace {

void AddHeldKeys(HeldKeys& keys) {
    for (int key = 0; key < Engine::KeyCount; ++key)
        if (Engine::App().input.IsHeld(static_cast<Key>(key))) keys.push_back(static_cast<Key>(key));
}

CellPosition ToCell(Vector2 point) {
    // Rounding down must come before the conversion: -0.3 becomes -1, outside the board, while
    // cutting off the fraction would give cell 0.
    return {Base::Truncate<int>(std::floor(point.x)), Base::Truncate<int>(std::floor(point.y))};
}

} // namespace

void GameplaySessionUserInput::Describe(Base::Fields& f) { FIELDS(f, touchCatcherOffset, longTapThreshold, detectors); }

void GameplaySessionUserInput::Init(const Engine::Camera& newCamera, const Board& newBoard) {
    camera = &newCamera;
    board = &newBoard;
    inDrag = false;
    const auto width = static_cast<float>(board->Width()), height = static_cast<float>(board->Height());
    auto& catcher = Object().GetOrAdd<Engine::BoxCollider2D>();
    // Cell centres lie on whole numbers in the object's space. A board 9 cells wide reaches from
    // -0.5 to 8.5, so its middle is (9 - 1) / 2 = 4. With an offset of 20 the catcher is 29 wide,
    // 10 more on each side.
    catcher.offset = {(width - 1) / 2, (height - 1) / 2};
    catcher.size = {width + touchCatcherOffset, height + touchCatcherOffset};
}

void GameplaySessionUserInput::Release() {
    Broker = {};
    // From now on CellAt() returns Invalid. The camera stays set, so that later events of a finger
    // that is still down can be converted.
    board = nullptr;
}

Vector2 GameplaySessionUserInput::PointAt(Vector2 screenPoint) const {
    const Base::Vector3 point = Object().WorldToLocal(camera->ScreenToWorld(Base::Vector3(screenPoint)));
    // Moves the origin from the centre of the first cell to its corner, so that rounding down
    // yields the cell.
    return {point.x + 0.5f, point.y + 0.5f};
}

CellPosition GameplaySessionUserInput::CellAt(Vector2 screenPoint) const {
    const CellPosition cell = ToCell(PointAt(screenPoint));
    return board && board->IsCorrectCellPosition(cell) ? cell : CellPosition::Invalid;
}

HeldKeys GameplaySessionUserInput::KeysOf(const PointerEvent& event) {
    HeldKeys keys;
    // The event's own button is added explicitly because it may already be up at a click. While it
    // is held, it can appear twice in the list.
    if (event.button >= 0 && event.button < 3)
        keys.push_back(static_cast<Key>(static_cast<int>(Key::Mouse0) + event.button));
    AddHeldKeys(keys);
    return keys;
}

void GameplaySessionUserInput::OnPointerDown(PointerEvent& event) {
    if (!inDrag) Broker.Touch.Offer(CellAt(event.position), KeysOf(event));
}

void GameplaySessionUserInput::OnClick(PointerEvent& event) {
    const CellPosition cell = CellAt(event.position);
    // A click counts only if it ends in the cell where it began, and not during a drag that has
    // not become a swipe.
    if (inDrag || cell != CellAt(event.pressPosition)) return;
    const double heldSeconds = Engine::App().clock.RealSinceStart() - event.pressTime;
    const bool isLong = heldSeconds > static_cast<double>(longTapThreshold);
    const auto offer = [this, isLong, cell, keys = KeysOf(event)] {
        (isLong ? Broker.LongTap : Broker.Tap).Offer(cell, keys);
    };
    // The rules carry out only the last gesture of a frame, and that must not be the tap at the end of a swipe.
    if (swipedInFrame == Engine::App().clock.FrameNumber())
        Engine::CallAfter(0, *this, offer);
    else
        offer();
}

bool GameplaySessionUserInput::IsDrag(const PointerEvent& event) const {
    const float length = (PointAt(event.position) - PointAt(event.pressPosition)).Length();
    // The smallest threshold decides: with detectors at 0.15 and 0.4, a movement of 0.2 cells
    // already begins a drag.
    return std::ranges::any_of(detectors, [=](const SwipeDetector& detector) { return length > detector.minDrag; });
}

void GameplaySessionUserInput::OnDrag(PointerEvent& event) {
    // Offered for each movement, before the search for a swipe and also after one has been found.
    Broker.Drag.Offer(CellAt(event.position), KeysOf(event));
    const Vector2 start = PointAt(event.pressPosition), delta = PointAt(event.position) - start;
    const double seconds = Engine::App().clock.RealSinceStart() - event.pressTime;
    for (const SwipeDetector& detector : detectors) {
        // Detectors are tried in their order. The first match clears `inDrag`, so the rest of the
        // loop and later movements of this drag find nothing.
        const auto step = inDrag ? detector.Detect(start, delta, seconds) : std::nullopt;
        if (!step) continue;
        inDrag = false;
        swipedInFrame = Engine::App().clock.FrameNumber();
        // Unlike CellAt(), this keeps cells outside the board: a start at (-0.4, 2.5) gives (-1,
        // 2), and a step to the right leads to (0, 2).
        const CellPosition from = ToCell(start);
        const Vector2 center(static_cast<float>(from.X) + 0.5f, static_cast<float>(from.Y) + 0.5f);
        // The third argument tells where in the cell the finger went down: a start at (2.7, 3.5)
        // has the centre (2.5, 3.5) and the offset (0.2, 0).
        Broker.Swipe.Offer(from, from + *step, start - center, KeysOf(event));
    }
}

void GameplaySessionUserInput::Update() {
    const Engine::Input& input = Engine::App().input;
    // Keys typed into a text field are not offered. Otherwise the handlers get everything that is
    // held, not just the key that went down.
    if (!input.AnythingWentDown() || input.IsTyping()) return;
    HeldKeys keys;
    AddHeldKeys(keys);
    Broker.KeyPressed.Offer(keys);
}

} // namespace Puzzle::Match3
