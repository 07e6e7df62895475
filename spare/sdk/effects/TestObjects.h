#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/SceneObject.h"

// Components for test scenes of developers.
namespace Dodi::Test {

/// Moves its object with the finger.
class DragObject final : public Engine::Component, public Engine::DragHandler {
public:
    void OnDrag(Engine::PointerEvent& event) override;
    void Describe(Base::Fields&) override {}
};

/// Rotates its object all the time.
class RotateObject final : public Engine::Component {
public:
    Base::Vector3 direction{1, 1, 1};
    float speed = 64; // degrees a second
    void Describe(Base::Fields& f) override { FIELDS(f, direction, speed); }

protected:
    void LateUpdate() override;
};

} // namespace Dodi::Test
