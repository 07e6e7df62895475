#pragma once

#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "ui/frames/BaseFrame.h"

#include <vector>

namespace Dodi {

/// Above several roots of frames: its camera draws only while one of them has something to show.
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

/// On a canvas that only holds frames: it is switched off while none of them is shown. The frames tell it by
/// themselves.
class UIFrameRoot final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas>;

    /// Whose canvas is the next one above a frame, or none.
    static UIFrameRoot* Above(const Engine::Component& frame);

    void OnChildUiItemStateChanged(Engine::Component& child, bool childEnabling);
    void RefreshOwnState();

protected:
    void Created() override { RefreshOwnState(); }

private:
    std::vector<Engine::Ref<Engine::Component>> enabledChildren;
};

/// Its content rests while its canvas is switched off, as that of a tab that the player has left.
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
