#pragma once

#include "base/EnumNames.h"
#include "engine/ui/Canvas.h"

#include <functional>

namespace Engine {
class Button;
}

namespace Dodi {

class UiManager;

enum class FrameSoundTypes : std::int32_t { None = 0, Popup = 1, Custom = 100 };
ENUM_NAMES(FrameSoundTypes, None, Popup, Custom);

/// How a frame is hidden. None: as the UiConfig says. Canvas: it goes on, but isn't drawn. GameObject: it is inactive.
/// Destroy: it is unloaded, and loaded again when it is needed.
enum class DisableTypes { None, Canvas, GameObject, Destroy };
ENUM_NAMES(DisableTypes, None, Canvas, GameObject, Destroy);

/// Interface of components that react when their frame is shown or hidden.
class IActiveChangeHandler {
public:
    virtual void ActiveChangeHandle(bool isActive) = 0;

protected:
    ~IActiveChangeHandler() = default;
};

/// Screen, window or popup: anything that a frame manager shows by its name.
class BaseFrame : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester>;

    /// How a frame is shown. New: after a request. Back: again, after another frame has taken its place. Silent:
    /// without sound, and without calls of OnShow() and OnHide().
    enum class Entrance { New, Back, Silent };

    const std::string& Type() const { return type; }
    /// Returns true while the frame is shown.
    bool IsActive() const;

    Base::Signal<> OnHidden;

    /// Returns what the back button and the close button do: by default they hide the frame. Null for frames without a
    /// close button: another frame may handle the back button.
    virtual std::function<void()> OnCloseRequestedByBackButton();

    void Describe(Base::Fields& f) override;

protected:
    /// Called once, before the frame is shown for the first time.
    virtual void OnInitialize() {}
    virtual void OnShow() {}
    virtual void OnHide() {}

    UiManager& Ui() const { return *ui; }

    /// Calls OnCloseRequestedByBackButton(), unless a derived class subscribes to the button in OnInitialize().
    Engine::Ref<Engine::Button> closeButton;

private:
    friend class FrameLayer;

    void Initialize(UiManager& manager, std::string name);
    void SetShown(bool isShown, DisableTypes disableType, Entrance entrance = Entrance::New);
    void PlayEntranceSound() const;

    FrameSoundTypes soundType = FrameSoundTypes::None;
    std::string customSoundName;

    std::string type;
    UiManager* ui = nullptr;
};

/// Takes all touches, so that nothing below it can be used.
class BlockInputWindow final : public BaseFrame {
public:
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
};

} // namespace Dodi
