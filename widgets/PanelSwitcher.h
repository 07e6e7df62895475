#pragma once

#include "base/Function.h"
#include "engine/scene/Component.h"

namespace Dodi {

/// A page of a frame, with a way to come and to go. The callbacks are told at the end of it.
class Panel : public Engine::Component {
public:
    virtual void PlayShowAnimation(std::function<void()> callback) = 0;
    virtual void PlayHideAnimation(std::function<void()> callback) = 0;
    void SetVisible(bool isVisible, std::function<void()> callback) {
        isVisible ? PlayShowAnimation(std::move(callback)) : PlayHideAnimation(std::move(callback));
    }
    void SetActive(bool isActive);
};

/// Grows out of nothing, and is gone at once.
class PopInPanel final : public Panel {
public:
    void PlayShowAnimation(std::function<void()> callback) override;
    void PlayHideAnimation(std::function<void()> callback) override { callback(); }
};

/// Shows one of several panels at a time.
class PanelSwitcher {
public:
    /// Lets the present panel go, and then the next one come; none only lets go. The panel may be destroyed when it
    /// goes again.
    void SwitchPanel(Panel* targetPanel, bool needDestroyWhenSwitch = false, std::function<void()> callback = {});
    /// The present panel is away at once.
    void ForceSwitchPanel(Panel* panel);

    bool IsSwitching() const { return isSwitching; }

private:
    void Show(Panel* panel, std::function<void()> callback);

    Engine::Ref<Panel> currentPanel;
    bool isCurrentDestroyed = false, isSwitching = false;
};

} // namespace Dodi
