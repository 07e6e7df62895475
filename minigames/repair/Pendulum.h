#pragma once

#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// A lamp that hangs from the ceiling and swings when the bench is hit.
class Pendulum final : public Engine::Component {
public:
    /// In degrees a step of physics.
    void AddImpulse(float addSpeed) { speed += addSpeed; }

    void Describe(Base::Fields& f) override { FIELDS(f, spring, inertia); }

protected:
    void FixedUpdate() override {
        speed = (speed - angle * spring) * inertia;
        angle += speed;
        Object().SetLocalEuler({0, 0, angle});
    }

private:
    float spring = 0.006f, inertia = 0.99f, angle = 0, speed = 0;
};

} // namespace Minigames::Screws
