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

/// How a frame is put away: it goes on without being seen, it rests, or it goes and is loaded anew the next time.
enum class DisableTypes { None, Canvas, GameObject, Destroy };
ENUM_NAMES(DisableTypes, None, Canvas, GameObject, Destroy);

/// A component that is told when the frame that it is a part of comes and goes.
class IActiveChangeHandler {
public:
    virtual void ActiveChangeHandle(bool isActive) = 0;

protected:
    ~IActiveChangeHandler() = default;
};

/// A screen, a window, a popup: anything that a frame manager shows by its name.
class BaseFrame : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester>;

    /// It is new, is back from under another one, or comes and goes without anybody's notice.
    enum class Entrance { New, Back, Silent };

    const std::string& Type() const { return type; }
    /// It is shown.
    bool IsActive() const;

    Base::Signal<> OnHidden;

    /// What the back button does, and the close button with it: the window goes. None, as for frames without such a
    /// button: somebody else may answer it.
    virtual std::function<void()> OnCloseRequestedByBackButton();

    void Describe(Base::Fields& f) override;

protected:
    /// Once, before it is first shown.
    virtual void OnInitialize() {}
    virtual void OnShow() {}
    virtual void OnHide() {}

    UiManager& Ui() const { return *ui; }

    /// Frames that listen to it themselves from the beginning do with it what they want.
    Engine::Ref<Engine::Button> closeButton;

private:
    friend class FrameLayer;

    void Initialize(UiManager& manager, std::string name);
    void SetShown(bool isShown, DisableTypes way, Entrance entrance = Entrance::New);
    void PlayEntrance() const;

    FrameSoundTypes soundType = FrameSoundTypes::None;
    std::string customSoundName;

    std::string type;
    UiManager* ui = nullptr;
};

/// Takes the touches on what lies below it, and does nothing else.
class BlockInputWindow final : public BaseFrame {
public:
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
};

} // namespace Dodi
