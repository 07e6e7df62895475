#pragma once

#include "base/Math.h"
#include "base/Signal.h"
#include "engine/input/Keys.h"

#include <bitset>
#include <set>
#include <string>
#include <vector>

namespace Engine {

class EventDispatcher;

enum class TouchPhase : std::uint8_t { Began, Moved, Resting, Ended, Cancelled };

/// Finger on the screen. After it was lifted, it stays in the list for the rest of that frame.
struct Touch {
    int id; // from 0, the lowest free number
    TouchPhase phase;
    Base::Vector2 position, delta; // pixels; `delta` is the movement since the last frame
    std::int64_t finger;           // number that the device gives it
};

/// State of mouse, fingers and keys. The window or a test reports what the player does; reports take effect in the next
/// frame, in their order. Positions are pixels from the lower left corner of the screen.
class Input {
public:
    // --- reports

    void MoveMouse(Base::Vector2 position);
    /// 0 is the left button, 1 the right and 2 the middle one.
    void PressMouse(int button = 0);
    void ReleaseMouse(int button = 0);

    /// `finger` is any number that the device uses for it.
    void BeginTouch(std::int64_t finger, Base::Vector2 position);
    void MoveTouch(std::int64_t finger, Base::Vector2 position);
    void EndTouch(std::int64_t finger, Base::Vector2 position);
    /// The system has taken over the touch, so it must not become a click. For windows that report this; SDL 2 does
    /// not.
    void CancelTouch(std::int64_t finger);

    void PressKey(Key key);
    /// The system repeats a key that is held. This only raises KeyPressed.
    void RepeatKey(Key key);
    void ReleaseKey(Key key);
    /// Text from the system's keyboard or input method.
    void TypeText(std::string text);

    // --- state of this frame

    /// Position of the mouse or of the first finger.
    Base::Vector2 PointerPosition() const { return pointerPosition; }
    /// Where the left mouse button or the first finger went down. It may have moved on in the same frame.
    Base::Vector2 PressPosition() const { return pressPosition; }
    bool IsHeld(Key key = Key::Mouse0) const { return Has(held, key); }
    bool WentDown(Key key = Key::Mouse0) const { return Has(down, key); }
    bool WentUp(Key key = Key::Mouse0) const { return Has(up, key); }
    bool AnythingWentDown() const { return down.any(); }
    /// True if the last press of a finger or the mouse only continues a series of quick taps at one place that began
    /// before `appearedAt` (by Clock::SteadyNow()). Players don't look between such taps, so the press is not meant for
    /// what has appeared then. False a second later, whether or not the taps go on.
    bool IsTooQuickFor(double appearedAt) const;

    /// Forgets what is pressed: no key or button counts as held, down or up until it is pressed again.
    void Forget() {
        held.reset();
        down.reset();
        up.reset();
    }

    /// Only fingers; the mouse is not listed.
    const std::vector<Touch>& Touches() const { return touches; }
    /// If false, further fingers are ignored while one is on the screen.
    bool multiTouch = true;
    /// Number of all fingers on the screen, including those that are ignored.
    std::size_t FingersDown() const { return fingers.size(); }

    // --- typing

    /// Called by a text field that wants typed text from now on. `onEnd` is called when typing ends, also because
    /// another field begins.
    void BeginTyping(std::function<void()> onEnd);
    void EndTyping();
    bool IsTyping() const { return bool(endTyping); }
    /// Raised when typing begins or ends. The window shows or hides the on-screen keyboard then.
    Base::Signal<bool> TypingWanted;
    Base::Signal<const std::string&> TextTyped;
    /// Raised when a key is pressed, and repeatedly while it is held.
    Base::Signal<Key> KeyPressed;

    /// Called once a frame.
    void Run();

private:
    friend class EventDispatcher;

    enum class Kind : std::uint8_t { Move, Down, Up, Cancel, KeyDown, KeyRepeat, KeyUp, Text };
    struct Report {
        Kind kind;
        bool isTouch = false;
        int button = 0; // or the key
        std::int64_t finger = 0;
        Base::Vector2 position;
        std::string text;
    };

    static bool Has(const std::bitset<KeyCount>& keys, Key key) {
        const auto code = static_cast<std::size_t>(key);
        return code < KeyCount && keys[code];
    }
    void Add(Report report);
    void BeginFrame();
    /// True for reports that have to wait for the next frame:
    /// - the end of a touch that began or moved in this frame, so that all code notices the touch and where it went;
    /// - a press after a click, since buttons that the click has created get their places at the end of the frame.
    bool IsTooEarly(const Report& report) const;
    void Apply(const Report& report);
    void ApplyTouch(const Report& report);
    void SetKey(int code, bool isDown);
    void NotifyDispatcher(Kind kind, int pointer, int button, Base::Vector2 position);

    std::vector<Report> reports;
    std::bitset<KeyCount> held, down, up;
    Base::Vector2 pointerPosition, mousePosition;
    Base::Vector2 pressPosition; // of the left mouse button or the first finger
    std::vector<Touch> touches;
    std::set<std::int64_t> fingers;
    int primaryTouch = -1;
    std::function<void()> endTyping;
    std::vector<EventDispatcher*> dispatchers; // the live ones; only the last one gets events
};

} // namespace Engine
