#pragma once

#include "base/Signal.h"

#include <cstdint>
#include <memory>
#include <string_view>

namespace Engine {
class SceneObject;
}

namespace Puzzle::Match3 {

enum class UIWindowState : std::uint8_t { Constructed, Visible, Destroyed };

/// Interface of a window, panel or tutorial overlay in a level.
class IUIWindowControl {
public:
    virtual ~IUIWindowControl() = default;

    Base::Signal<UIWindowState> ChangeState;
    virtual UIWindowState CurrentState() const = 0;

    virtual void Show() = 0;
    virtual void Destroy() = 0;
    /// Called when the player has pressed the back button.
    virtual void HandleBackButton() {}
    virtual Engine::SceneObject* Root() const = 0;
};

class IUIWindowFactory {
public:
    virtual ~IUIWindowFactory() = default;

    /// Creates the window, or returns the one that still exists. Null for an unknown name.
    virtual IUIWindowControl* Construct(std::string_view windowTypeName) = 0;

    /// Also returns null if the window is not of class T.
    template <class T>
    T* Construct(std::string_view windowTypeName = T::Name) {
        return dynamic_cast<T*>(Construct(windowTypeName));
    }
};

} // namespace Puzzle::Match3
