#pragma once

#include "base/Math.h"
#include "base/Signal.h"

#include <map>
#include <string>

namespace Engine {
class SceneObject;
}

namespace Dodi {

enum class SwipeType { None, Up, Down, Left, Right };
enum class DragType { None, Horizontal, Vertical };

/// The gestures of the player, as far as nobody has locked them. A lock has the name of the one who sets it.
class InputManager {
public:
    enum class LockLevel { LockSwipes, LockAllInput };

    explicit InputManager(Engine::SceneObject& blocker);

    /// A touch, or the back button, while something is locked.
    Base::Signal<> OnSkipTap;
    Base::Signal<> OnTap, OnBackButtonPressed;
    Base::Signal<Dodi::SwipeType> OnSwipe;

    /// The last one, until he taps or drags.
    Dodi::SwipeType SwipeType = Dodi::SwipeType::None;
    /// Where the player drags, and how far in this frame, in shares of the screen.
    Dodi::DragType DragType = Dodi::DragType::None;
    Base::Vector2 DragVector;
    bool IsHoldingDown() const { return hasTapStarted; }

    void Lock(const std::string& lockerId, LockLevel lockLevel);
    void RemoveLocker(const std::string& lockerId);
    bool IsLockSwipes() const { return !lockers.empty(); }
    bool IsLockAllInput() const;

    /// Each frame.
    void Update();

private:
    void Rest();
    void Release();
    /// From the point where the finger came down.
    Base::Vector2 Way(Base::Vector2 from) const;

    Engine::SceneObject& blocker; // lies over everything
    std::map<std::string, LockLevel> lockers;
    bool hasTapStarted = false;
    float tapTimer = 0;
    Base::Vector2 start, last;
};

} // namespace Dodi
