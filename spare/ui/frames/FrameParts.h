#pragma once

#include "ui/frames/BaseFrame.h"

namespace Engine {
class Skeleton;
}

/// For frames whose parts rest, or begin anew, while they are put away.
namespace Dodi {

/// These work only while the frame is shown: {"components": [{"object": "Rays", "component": "Animator"}]}.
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

/// What moves goes back to its first pose when it is put away, so that it doesn't come back in the middle of something.
class AnimatedSkeletonReseter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Disabled() override;

private:
    Engine::Ref<Engine::Skeleton> Graphic;
};

} // namespace Dodi
