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

/// A finger on the screen. It is listed for one more frame after it has gone.
struct Touch {
    int id; // from 0, the lowest one that is free
    TouchPhase phase;
    Base::Vector2 position, way; // in pixels; the way since the last frame
    std::int64_t finger;         // what the device calls it
};

/// What the player does with mouse, fingers and keys. The window, a file or a test reports it; it takes effect in the
/// next frame, in order. Positions are pixels from the lower left corner of the screen.
class Input {
public:
    // --- reports

    void MoveMouse(Base::Vector2 position);
    /// 0 is the left button, 1 the right and 2 the middle one.
    void PressMouse(int button = 0);
    void ReleaseMouse(int button = 0);

    /// A finger has any number that the device gives it.
    void BeginTouch(std::int64_t finger, Base::Vector2 position);
    void MoveTouch(std::int64_t finger, Base::Vector2 position);
    void EndTouch(std::int64_t finger, Base::Vector2 position);
    /// The system has taken the finger away: nothing is clicked.
    void CancelTouch(std::int64_t finger);

    void PressKey(Key key);
    void ReleaseKey(Key key);
    /// Text that was typed, as it comes from the system's own keyboard or input method.
    void TypeText(std::string text);

    // --- state of this frame

    /// Of the mouse or the first finger.
    Base::Vector2 PointerPosition() const { return pointerPosition; }
    bool IsHeld(Key key = Key::Mouse0) const { return Has(held, key); }
    bool WentDown(Key key = Key::Mouse0) const { return Has(down, key); }
    bool WentUp(Key key = Key::Mouse0) const { return Has(up, key); }
    bool AnythingWentDown() const { return down.any(); }

    /// Whoever asks later in this frame finds nothing pressed.
    void Forget() { held.reset(), down.reset(), up.reset(); }

    /// Fingers only: a mouse is no touch.
    const std::vector<Touch>& Touches() const { return touches; }
    /// Off, a second finger does not count.
    bool multiTouch = true;
    /// All that lie on the screen now, also those that don't count.
    std::size_t FingersDown() const { return fingers.size(); }

    // --- typing

    /// Somebody takes text from now on; whoever did so before is told by its own `onEnd`.
    void BeginTyping(std::function<void()> onEnd);
    void EndTyping();
    bool IsTyping() const { return bool(endTyping); }
    /// Typing begins or ends: for the window, which shows a keyboard.
    Base::Signal<bool> TypingWanted;
    Base::Signal<const std::string&> TextTyped;
    /// Comes again and again while a key is held, at the system's own pace.
    Base::Signal<Key> KeyPressed;

    /// The input step of a frame.
    void Run();

private:
    friend class EventDispatcher;

    enum class Kind : std::uint8_t { Move, Down, Up, Cancel, KeyDown, KeyUp, Text };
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
    /// A finger that came in this frame stays for it, so that everybody can see it.
    bool IsTooEarly(const Report& report) const;
    void Take(const Report& report);
    void TakeTouch(const Report& report);
    void SetKey(int code, bool isDown);
    void TellDispatcher(Kind kind, int pointer, int button, Base::Vector2 position);

    std::vector<Report> reports;
    std::bitset<KeyCount> held, down, up;
    Base::Vector2 pointerPosition, mousePosition;
    std::vector<Touch> touches;
    std::set<std::int64_t> fingers;
    int primaryTouch = -1;
    std::function<void()> endTyping;
    std::vector<EventDispatcher*> dispatchers; // the live ones; the last one gets the events
};

} // namespace Engine
