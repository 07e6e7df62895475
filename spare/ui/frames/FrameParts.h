#pragma once

#include "ui/frames/BaseFrame.h"

namespace Engine {
class Skeleton;
}

// Components for frames with parts that stop or reset while the frame is hidden.
namespace Dodi {

/// Enables the listed components while the frame is shown, and disables them while it is hidden:
/// {"components": [{"object": "Rays", "component": "Animator"}]}.
class ComponentEnableActiveChangeHandler final : public Engine::Component, public IActiveChangeHandler {
public:
    void ActiveChangeHandle(bool isActive) override;
    void Describe(Base::Fields& f) override { FIELDS(f, components); }

private:
    struct Part {
        Engine::Ref<Engine::SceneObject> object;
        std::string component;
        void Describe(Base::Fields& f) { FIELDS(f, object, component); }
    };
    std::vector<Part> components;
};

/// Resets a skeleton to its first pose when the object is hidden, so that it does not reappear in the middle of an
/// animation.
class AnimatedSkeletonReseter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Disabled() override;

private:
    Engine::Ref<Engine::Skeleton> Graphic;
};

} // namespace Dodi
