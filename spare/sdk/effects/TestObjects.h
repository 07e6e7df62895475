#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/SceneObject.h"

/// For scenes in which developers try something out.
namespace Dodi::Test {

/// Follows the finger.
class DragObject final : public Engine::Component, public Engine::DragHandler {
public:
    void OnDrag(Engine::PointerEvent& event) override;
    void Describe(Base::Fields&) override {}
};

class RotateObject final : public Engine::Component {
public:
    Base::Vector3 direction{1, 1, 1};
    float speed = 64; // degrees a second
    void Describe(Base::Fields& f) override { FIELDS(f, direction, speed); }

protected:
    void LateUpdate() override;
};

} // namespace Dodi::Test
