#pragma once

#include "base/Curve.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

namespace QuonMinigames::Potter {

/// Background picture of the workshop. Can show another corner of the room, and turn back from there.
class BackgroundAnimation final : public Engine::Component {
public:
    /// Moves and turns the picture to `targetPos` and `targetRot`.
    void Turn();
    /// Shows the other corner of the room at once, as far towards `cornerPos` as the picture still fills the screen.
    void ShowCorner(const Engine::Camera& camera);

    void Describe(Base::Fields& f) override {
        FIELDS(f, turnTime, turnCurve, targetRot, targetPos, cornerPos, cornerAngle);
    }

private:
    Engine::Routine Turning();

    float turnTime = 1; // seconds
    /// Progress over the fraction of the time.
    Base::Curve turnCurve = Base::Curve::EaseInOut({0, 0}, {1, 1});
    Base::Vector3 targetRot, targetPos; // in the world
    /// Position of the other corner, relative to the target: x to the side, y up, z away from the camera. If the
    /// picture is turned there, z should be a little below 0, or the edges of the picture become visible.
    Base::Vector3 cornerPos;
    float cornerAngle = 0; // degrees
};

/// Decoration on the wall behind the piece. Hangs from the position of its object, and swings when it is pushed.
class BackgroundMovableDecor final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SpriteRenderer>;

    /// Pushes the decoration once. `force` is in the world; only its sideways part counts.
    void ApplyForce(Base::Vector3 force);
    /// Pushes the decoration aside if the ray from a finger hits it.
    void Touch(const Engine::Ray& ray);

    void Describe(Base::Fields& f) override { FIELDS(f, gravity); }

protected:
    void FixedUpdate() override;

private:
    float gravity = 55;         // pull back to the middle: degrees per second squared, for each degree
    float angle = 0, speed = 0; // degrees; degrees per second
};

} // namespace QuonMinigames::Potter
