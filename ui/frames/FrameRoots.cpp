#include "ui/frames/FrameRoots.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"

namespace Dodi {

namespace {

using Children = std::vector<Engine::Ref<Engine::Component>>;

void Note(Children& enabled, Engine::Component& child, bool isEnabled) {
    std::erase_if(enabled, [&](auto& other) { return !other || other == &child; });
    if (isEnabled) enabled.push_back(&child);
}

} // namespace

void UIFrameRootsListener::OnChildFrameRootStateChanged(Engine::Component& childFrameRoot, bool childEnabling) {
    Note(enabledChildren, childFrameRoot, childEnabling);
    RefreshOwnState();
}

void UIFrameRootsListener::RefreshOwnState() {
    if (OwnCamera) OwnCamera->SetEnabled(!enabledChildren.empty());
}

UIFrameRoot* UIFrameRoot::Above(const Engine::Component& frame) {
    const auto* const parent = frame.Object().Parent();
    auto* const root = parent ? parent->GetAbove<UIFrameRoot>() : nullptr;
    return root && parent->GetAbove<Engine::Canvas>() == root->Object().Get<Engine::Canvas>() ? root : nullptr;
}

void UIFrameRoot::OnChildUiItemStateChanged(Engine::Component& child, bool childEnabling) {
    Note(enabledChildren, child, childEnabling);
    RefreshOwnState();
}

void UIFrameRoot::RefreshOwnState() {
    auto& canvas = *Object().Get<Engine::Canvas>();
    const bool isNeeded = !enabledChildren.empty();
    if (canvas.IsEnabled() == isNeeded) return;
    canvas.SetEnabled(isNeeded);
    if (auto* const listener = Object().GetAbove<UIFrameRootsListener>())
        listener->OnChildFrameRootStateChanged(*this, isNeeded);
}

void ComponentEnableActiveChangeHandler::ActiveChangeHandle(bool isActive) {
    for (const auto& [object, name] : components) {
        const auto* const wanted = Engine::App().content.components.Find(name);
        Engine::Component* found = nullptr;
        if (object && wanted)
            for (auto& component : object->AllComponents())
                if (&component->Class() == wanted) found = component.get();
        if (found)
            found->SetEnabled(isActive);
        else
            Engine::Log::Error("UnassignedReference in " + Object().Name());
    }
}

} // namespace Dodi
