/*
 * Swaps panels through a chain of callbacks: when the old panel's hide animation ends, it is
 * deactivated, then the next one is shown, and the end of its animation completes the switch.
 */
#include "widgets/PanelSwitcher.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace Dodi {

using Engine::Ref;

void Panel::SetActive(bool isActive) { Object().SetActive(isActive); }

void PanelSwitcher::SwitchPanel(Panel* targetPanel, bool needDestroyWhenSwitch, std::function<void()> callback) {
    const Ref<Panel> old = std::exchange(currentPanel, {});
    // The stored flag belongs to the panel about to be shown; the exchange yields the one set for
    // the old panel.
    const bool destroysOld = std::exchange(destroysCurrentOnSwitch, needDestroyWhenSwitch);
    // Panels may call their callback without testing it, so an empty one is wrapped.
    const auto finish = [callback = std::move(callback)] {
        if (callback) callback();
    };
    // Keeps `this`, so the switcher must outlive the hide animation.
    const auto showNext = [this, next = Ref<Panel>(targetPanel), finish] {
        if (next)
            Show(next.Get(), finish);
        else
            finish();
    };
    if (!old) return showNext();
    old->PlayHideAnimation([old, destroysOld, showNext] {
        old->SetActive(false);
        if (destroysOld) old->Object().Destroy();
        showNext();
    });
}

void PanelSwitcher::ForceSwitchPanel(Panel* panel) {
    if (currentPanel) currentPanel->SetActive(false);
    currentPanel = {};
    if (panel) Show(panel, [] {});
}

void PopInPanel::PlayShowAnimation(std::function<void()> callback) {
    Engine::PopIn(Object(), 0.2f).SetEase(Engine::Ease::OutQuad).OnComplete(std::move(callback)).TieTo(Object());
}

void PanelSwitcher::Show(Panel* panel, std::function<void()> callback) {
    // Set before the animation starts, because its callback may already switch again.
    currentPanel = panel;
    panel->SetActive(true);
    panel->PlayShowAnimation(std::move(callback));
}

} // namespace Dodi
