#pragma once

#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "ui/frames/BaseFrame.h"

#include <vector>

namespace Dodi {

/// Switches its camera off while none of the frame roots below it has anything to show.
class UIFrameRootsListener final : public Engine::Component {
public:
    Engine::Ref<Engine::Camera> OwnCamera;

    void OnChildFrameRootStateChanged(Engine::Component& childFrameRoot, bool childEnabling);
    void RefreshOwnState();

    void Describe(Base::Fields& f) override { FIELDS(f, OwnCamera); }

protected:
    void Created() override { RefreshOwnState(); }

private:
    std::vector<Engine::Ref<Engine::Component>> enabledChildren;
};

/// Switches its canvas off while none of the frames on it is shown. Frames report their state by themselves.
class UIFrameRoot final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas>;

    /// Returns the root on the nearest canvas above a frame. Null if that canvas has none.
    static UIFrameRoot* Above(const Engine::Component& frame);

    void OnChildUiItemStateChanged(Engine::Component& child, bool childEnabling);
    void RefreshOwnState();

protected:
    void Created() override { RefreshOwnState(); }

private:
    std::vector<Engine::Ref<Engine::Component>> enabledChildren;
};

/// Deactivates its content while its canvas is switched off, such as that of a tab that the player has left.
class CanvasContentChecker final : public Engine::Component, public IActiveChangeHandler {
public:
    using Needs = Engine::Components<Engine::Canvas>;

    void ActiveChangeHandle(bool isActive) override {
        if (content && IsEnabled()) content->SetActive(isActive);
    }

    void Describe(Base::Fields& f) override { FIELDS(f, content); }

protected:
    void Update() override {
        if (content) content->SetActive(Object().Get<Engine::Canvas>()->IsEnabled());
    }

private:
    Engine::Ref<Engine::SceneObject> content;
};

} // namespace Dodi
