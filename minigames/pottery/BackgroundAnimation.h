#pragma once

#include "base/Curve.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

namespace QuonMinigames::Potter {

/// Turns what is seen behind the piece from where it is to where it belongs.
class BackgroundAnimation final : public Engine::Component {
public:
    void Turn();
    /// Another corner of the place, at once: as far away as the picture still fills the screen.
    void ShowCorner(const Engine::Camera& camera);

    void Describe(Base::Fields& f) override {
        FIELDS(f, turnTime, turnCurve, targetRot, targetPos, cornerPos, cornerAngle);
    }

private:
    Engine::Routine Turning();

    float turnTime = 1; // seconds
    /// The share of the way by that of the time.
    Base::Curve turnCurve = Base::Curve::EaseInOut({0, 0}, {1, 1});
    Base::Vector3 targetRot, targetPos; // in the world
    /// Where the corner is, seen from the target: to the side, up and away from the camera. It has to be a little
    /// nearer than the target when it is turned, or the edges of the picture show.
    Base::Vector3 cornerPos;
    float cornerAngle = 0; // degrees
};

/// Hangs on the wall behind the piece, by its own position, and swings when it is pushed.
class BackgroundMovableDecor final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SpriteRenderer>;

    /// One push, in the world. Only what goes sideways moves it.
    void ApplyForce(Base::Vector3 force);
    /// A finger there pushes it aside, if it is on it.
    void Touch(const Engine::Ray& ray);

    void Describe(Base::Fields& f) override { FIELDS(f, gravity); }

protected:
    void FixedUpdate() override;

private:
    float gravity = 55;         // draws it down, in degrees a second squared for each degree
    float angle = 0, speed = 0; // degrees, and a second
};

} // namespace QuonMinigames::Potter
