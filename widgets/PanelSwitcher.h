#pragma once

#include "base/Function.h"
#include "engine/scene/Component.h"

namespace Dodi {

/// Page of a window, with animations for showing and hiding. They call `callback` when they end.
class Panel : public Engine::Component {
public:
    virtual void PlayShowAnimation(std::function<void()> callback) = 0;
    virtual void PlayHideAnimation(std::function<void()> callback) = 0;
    void SetVisible(bool isVisible, std::function<void()> callback) {
        if (isVisible)
            PlayShowAnimation(std::move(callback));
        else
            PlayHideAnimation(std::move(callback));
    }
    void SetActive(bool isActive);
};

/// Panel that pops in, and disappears without an animation.
class PopInPanel final : public Panel {
public:
    void PlayShowAnimation(std::function<void()> callback) override;
    void PlayHideAnimation(std::function<void()> callback) override { callback(); }
};

/// Shows one of several panels at a time.
class PanelSwitcher {
public:
    /// Hides the current panel, then shows `targetPanel` (null: none), then calls `callback`. If
    /// `needDestroyWhenSwitch` is set, the new panel is destroyed when another one replaces it.
    void SwitchPanel(Panel* targetPanel, bool needDestroyWhenSwitch = false, std::function<void()> callback = {});
    /// Hides the current panel without an animation, and shows `panel`, which may be null.
    void ForceSwitchPanel(Panel* panel);

private:
    void Show(Panel* panel, std::function<void()> callback);

    Engine::Ref<Panel> currentPanel;
    bool destroysCurrentOnSwitch = false;
};

} // namespace Dodi
