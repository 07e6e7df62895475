#pragma once

#include "base/Math.h"
#include "base/Signal.h"
#include "engine/scene/Ref.h"

#include <map>
#include <string>

namespace Engine {
class SceneObject;
}

namespace Dodi {

class UiManager;

enum class SwipeType { None, Up, Down, Left, Right };
enum class DragType { None, Horizontal, Vertical };

/// Gestures of the player, while the input isn't locked. A lock has the name of its owner.
class InputManager {
public:
    enum class LockLevel { LockSwipes, LockAllInput };

    explicit InputManager(Engine::SceneObject& blocker);

    /// Raised for a touch, or for the back button, while the input is locked.
    Base::Signal<> OnSkipTap;
    Base::Signal<> OnTap, OnBackButtonPressed;
    Base::Signal<Dodi::SwipeType> OnSwipe;

    /// Last swipe, until the next tap or drag.
    Dodi::SwipeType SwipeType = Dodi::SwipeType::None;
    /// Direction of the present drag, and its length in this frame, as fractions of the screen.
    Dodi::DragType DragType = Dodi::DragType::None;
    Base::Vector2 DragVector;
    bool IsHoldingDown() const { return hasTapStarted; }

    /// Use an InputLock instead, which also ends if something fails.
    void Lock(const std::string& lockerId, LockLevel lockLevel);
    void RemoveLocker(const std::string& lockerId);
    /// Returns true while there is any lock. Gestures are ignored then, but buttons work unless all input is locked.
    bool IsLockSwipes() const { return !lockers.empty(); }
    bool IsLockAllInput() const;

    /// Must be called each frame.
    void Update();

private:
    void ResetGesture();
    void FinishGesture();
    /// Returns the offset from a point to the finger, as fractions of the screen.
    Base::Vector2 OffsetToPointer(Base::Vector2 from) const;

    Engine::SceneObject& blocker; // above everything; takes all touches while it is active
    std::map<std::string, LockLevel> lockers;
    bool hasTapStarted = false;
    float tapTimer = 0; // seconds since the touch began
    Base::Vector2 startPoint, lastPoint;
};

/// Locks the input while it exists. Locks with the same name are one lock, which ends with the first of them.
class InputLock {
public:
    InputLock(const UiManager& ui, std::string lockerId, InputManager::LockLevel level);
    InputLock(const InputLock&) = delete;
    ~InputLock();

private:
    const Engine::Ref<const UiManager> ui;
    const std::string lockerId;
};

} // namespace Dodi
