/*
 * Switches canvases and cameras off while nothing below them is shown. A frame reports to its
 * UIFrameRoot, which enables its canvas while any child is shown and passes changes on to a
 * UIFrameRootsListener, which does the same for its camera.
 */
#include "ui/frames/FrameRoots.h"

#include "engine/scene/SceneObject.h"

namespace Dodi {

namespace {

using Children = std::vector<Engine::Ref<Engine::Component>>;

void UpdateEnabledChildren(Children& enabled, Engine::Component& child, bool isEnabled) {
    // Dropping the child before adding it keeps repeated reports from counting twice, and entries
    // of destroyed children go too.
    std::erase_if(enabled, [&](auto& entry) { return !entry || entry == &child; });
    if (isEnabled) enabled.push_back(&child);
}

} // namespace

void UIFrameRootsListener::OnChildFrameRootStateChanged(Engine::Component& childFrameRoot, bool childEnabling) {
    UpdateEnabledChildren(enabledChildren, childFrameRoot, childEnabling);
    RefreshOwnState();
}

void UIFrameRootsListener::RefreshOwnState() {
    if (OwnCamera) OwnCamera->SetEnabled(!enabledChildren.empty());
}

UIFrameRoot* UIFrameRoot::Above(const Engine::Component& frame) {
    const auto* const parent = frame.Object().Parent();
    auto* const root = parent ? parent->GetAbove<UIFrameRoot>() : nullptr;
    // A root counts only if no other canvas lies between it and the frame's parent.
    return root && parent->GetAbove<Engine::Canvas>() == root->Object().Get<Engine::Canvas>() ? root : nullptr;
}

void UIFrameRoot::OnChildUiItemStateChanged(Engine::Component& child, bool childEnabling) {
    UpdateEnabledChildren(enabledChildren, child, childEnabling);
    RefreshOwnState();
}

void UIFrameRoot::RefreshOwnState() {
    auto& canvas = *Object().Get<Engine::Canvas>();
    const bool isNeeded = !enabledChildren.empty();
    // The listener hears only of real changes: a second shown frame alters nothing.
    if (canvas.IsEnabled() == isNeeded) return;
    canvas.SetEnabled(isNeeded);
    if (auto* const listener = Object().GetAbove<UIFrameRootsListener>())
        listener->OnChildFrameRootStateChanged(*this, isNeeded);
}

} // namespace Dodi
