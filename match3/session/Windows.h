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

/// A window, panel or presenter of a level, whoever has made it.
class IUIWindowControl {
public:
    virtual ~IUIWindowControl() = default;

    Base::Signal<UIWindowState> ChangeState;
    virtual UIWindowState CurrentState() const = 0;

    virtual void Show() = 0;
    virtual void Destroy() = 0;
    /// The player has pressed the back button.
    virtual void AnswerBackButton() {}
    virtual Engine::SceneObject* Root() const = 0;
};

class IUIWindowFactory {
public:
    virtual ~IUIWindowFactory() = default;

    /// Null for a name that it does not know.
    virtual IUIWindowControl* Construct(std::string_view windowTypeName) = 0;

    /// Null also for a window that is no T.
    template <class T>
    T* Construct(std::string_view windowTypeName = T::Name) {
        return dynamic_cast<T*>(Construct(windowTypeName));
    }
};

} // namespace Puzzle::Match3
