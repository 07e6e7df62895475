/*
 * Queues what the window or a test reports and applies it once a frame. Run() first clears the
 * marks of the last frame, then applies reports in order until one has to wait; that one and those
 * behind it stay queued. Applying a report updates the keys, touches and pointer position before
 * the dispatcher or a signal is told, so handlers already see the new state. The mouse and the
 * first finger share the pointer position and Key::Mouse0.
 */
#include "engine/input/Input.h"

#include "engine/app/Log.h"
#include "engine/input/EventDispatcher.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

// --- reports

void Input::Add(Report report) {
    // A mouse may report many positions in a frame; the last one is enough.
    if (report.kind == Kind::Move && !reports.empty()) {
        // Only neighbours in the queue merge. Move, Down, Move stays three reports, so the press
        // still happens at the position of the first move.
        Report& last = reports.back();
        if (last.kind == Kind::Move && last.isTouch == report.isTouch && last.finger == report.finger) {
            last.position = report.position;
            return;
        }
    }
    reports.push_back(std::move(report));
}

void Input::MoveMouse(Vector2 position) { Add({.kind = Kind::Move, .position = position}); }
void Input::PressMouse(int button) { Add({.kind = Kind::Down, .button = button}); }
void Input::ReleaseMouse(int button) { Add({.kind = Kind::Up, .button = button}); }

void Input::BeginTouch(std::int64_t finger, Vector2 position) {
    Add({.kind = Kind::Down, .isTouch = true, .finger = finger, .position = position});
}
void Input::MoveTouch(std::int64_t finger, Vector2 position) {
    Add({.kind = Kind::Move, .isTouch = true, .finger = finger, .position = position});
}
void Input::EndTouch(std::int64_t finger, Vector2 position) {
    Add({.kind = Kind::Up, .isTouch = true, .finger = finger, .position = position});
}
void Input::CancelTouch(std::int64_t finger) { Add({.kind = Kind::Cancel, .isTouch = true, .finger = finger}); }

void Input::PressKey(Key key) { Add({.kind = Kind::KeyDown, .button = static_cast<int>(key)}); }
void Input::RepeatKey(Key key) { Add({.kind = Kind::KeyRepeat, .button = static_cast<int>(key)}); }
void Input::ReleaseKey(Key key) { Add({.kind = Kind::KeyUp, .button = static_cast<int>(key)}); }
void Input::TypeText(std::string text) { Add({.kind = Kind::Text, .text = std::move(text)}); }

bool Input::IsTooQuickFor(double appearedAt) const {
    return !dispatchers.empty() && dispatchers.back()->IsTooQuickFor(appearedAt);
}

// --- typing

void Input::BeginTyping(std::function<void()> onEnd) {
    // The former field hears of its end before the new callback is stored, and TypingWanted goes
    // to false before it goes to true.
    EndTyping();
    endTyping = std::move(onEnd);
    TypingWanted.RaiseGuarded([] { Log::Exception("a handler that opens the keyboard"); }, true);
}

void Input::EndTyping() {
    if (!endTyping) return;
    // Emptied before the call, so a callback that calls EndTyping() itself returns at once instead
    // of recursing.
    std::exchange(endTyping, nullptr)();
    TypingWanted.RaiseGuarded([] { Log::Exception("a handler that closes the keyboard"); }, false);
}

// --- the frame

void Input::Run() {
    BeginFrame();
    // Handlers may add reports while these are applied. They land in the emptied queue, not in the
    // vector that the loop walks.
    auto arrived = std::exchange(reports, {});
    std::size_t applied = 0;
    while (applied < arrived.size() && !IsTooEarly(arrived[applied])) Apply(arrived[applied++]);
    // What had to wait goes in front of what handlers have added meanwhile, which keeps the order
    // of arrival.
    reports.insert(reports.begin(), std::make_move_iterator(arrived.begin() + static_cast<std::ptrdiff_t>(applied)),
                   std::make_move_iterator(arrived.end()));
}

bool Input::IsTooEarly(const Report& report) const {
    // The first finger sets Mouse0 too, so this also holds back touches. If Down, Up, Down of a
    // lone finger arrive together, they take three frames; with the mouse, Down and Up share the
    // first frame and the second Down follows in the next.
    if (report.kind == Kind::Down) return WentUp(Key::Mouse0) || WentUp(Key::Mouse1) || WentUp(Key::Mouse2);
    if (!report.isTouch || report.kind == Kind::Move) return false;
    return std::any_of(touches.begin(), touches.end(), [&](const Touch& touch) {
        return touch.finger == report.finger && touch.phase < TouchPhase::Resting; // has begun or moved
    });
}

void Input::BeginFrame() {
    down.reset();
    up.reset();
    // Relies on the order of TouchPhase: Ended and Cancelled come last.
    std::erase_if(touches, [](const Touch& touch) { return touch.phase >= TouchPhase::Ended; });
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Resting;
        touch.delta = {};
    }
}

void Input::SetKey(int code, bool isDown) {
    if (code < 0 || code >= KeyCount) return;
    const auto index = static_cast<std::size_t>(code);
    // Only a real change leaves a mark. After Forget(), the release of a key that is still pressed
    // therefore does not count as going up. A press and release within one frame set both `down`
    // and `up`.
    if (held[index] == isDown) return;
    held[index] = isDown;
    (isDown ? down : up)[index] = true;
    // Callers must set pointerPosition before they call this.
    if (isDown && code == static_cast<int>(Key::Mouse0)) pressPosition = pointerPosition;
}

void Input::Apply(const Report& report) {
    if (report.isTouch) return ApplyTouch(report);
    // Buttons 0, 1 and 2 become pointers -1, -2 and -3, which cannot collide with the ids of
    // touches. For reports of keys, `button` is a key code and neither number is used.
    const int mouse = PointerEvent::Mouse - report.button;
    const int mouseKey = static_cast<int>(Key::Mouse0) + report.button;
    switch (report.kind) {
    case Kind::Move:
        pointerPosition = mousePosition = report.position;
        NotifyDispatcher(Kind::Move, mouse, 0, mousePosition);
        break;
    case Kind::Down:
    case Kind::Up:
        // Reports of mouse buttons carry no position, and a finger may have moved the shared
        // pointer since the mouse last did.
        pointerPosition = mousePosition;
        SetKey(mouseKey, report.kind == Kind::Down);
        NotifyDispatcher(report.kind, mouse, report.button, mousePosition);
        break;
    case Kind::KeyDown: SetKey(report.button, true); [[fallthrough]];
    case Kind::KeyRepeat:
        KeyPressed.RaiseGuarded([] { Log::Exception("a handler of keys"); }, static_cast<Key>(report.button));
        break;
    case Kind::KeyUp: SetKey(report.button, false); break;
    case Kind::Text: TextTyped.RaiseGuarded([] { Log::Exception("a handler of typed text"); }, report.text); break;
    case Kind::Cancel: break;
    }
}

void Input::ApplyTouch(const Report& report) {
    // Counted before any return below, so that ignored fingers are included.
    if (report.kind == Kind::Down)
        fingers.insert(report.finger);
    else if (report.kind != Kind::Move)
        fingers.erase(report.finger);
    const auto isDown = [](const Touch& touch) { return touch.phase < TouchPhase::Ended; };
    // Skips touches that ended in this frame: they are still listed, and the same finger may be
    // down again.
    auto touch = std::find_if(touches.begin(), touches.end(),
                              [&](const Touch& t) { return isDown(t) && t.finger == report.finger; });
    if (report.kind == Kind::Down) {
        if (touch != touches.end()) return;
        if (!multiTouch && std::any_of(touches.begin(), touches.end(), isDown)) return;
        // Finds the lowest free number: with 0 and 2 on the screen, the next is 1.
        int id = 0;
        const auto isTaken = [&](const Touch& t) { return isDown(t) && t.id == id; };
        while (std::any_of(touches.begin(), touches.end(), isTaken)) ++id;
        touches.push_back(
            {.id = id, .phase = TouchPhase::Began, .position = report.position, .delta = {}, .finger = report.finger});
        // push_back() may have moved the list, so the old iterator must not be used.
        touch = touches.end() - 1;
        // When the primary finger lifts, the others do not take its place. The next finger that
        // goes down does.
        if (primaryTouch < 0) primaryTouch = id;
    }
    // The finger was ignored when it went down, or is unknown.
    if (touch == touches.end()) return;

    const int id = touch->id;
    // A cancel carries no position, so the touch stays where it was.
    const Vector2 position = report.kind == Kind::Cancel ? touch->position : report.position;
    // Adds up over the frame: moves from 10 to 15 and then to 22 give 12.
    touch->delta += position - touch->position;
    touch->position = position;
    if (report.kind == Kind::Up) touch->phase = TouchPhase::Ended;
    if (report.kind == Kind::Cancel) touch->phase = TouchPhase::Cancelled;
    // A touch that began in this frame stays Began even if it moves.
    if (report.kind == Kind::Move && touch->phase == TouchPhase::Resting) touch->phase = TouchPhase::Moved;

    if (id == primaryTouch) {
        pointerPosition = position;
        if (report.kind != Kind::Move) SetKey(static_cast<int>(Key::Mouse0), report.kind == Kind::Down);
        if (!isDown(*touch)) primaryTouch = -1;
    }
    NotifyDispatcher(report.kind, id, 0, position);
}

void Input::NotifyDispatcher(Kind kind, int pointer, int button, Vector2 position) {
    if (dispatchers.empty()) return;
    EventDispatcher& dispatcher = *dispatchers.back();
    switch (kind) {
    case Kind::Move: dispatcher.PointerMoved(pointer, position); break;
    case Kind::Down: dispatcher.PointerPressed(pointer, button, position); break;
    case Kind::Up: dispatcher.PointerReleased(pointer, position); break;
    default: dispatcher.PointerCancelled(pointer);
    }
}

} // namespace Engine
