#pragma once

#include "base/Math.h"
#include "engine/motion/Tween.h"

#include <vector>

namespace Engine {

// The common movements of scene objects. The start is read when the tween first moves.

Tween MoveTo(SceneObject& object, Base::Vector3 position, float seconds);
Tween MoveLocalTo(SceneObject& object, Base::Vector3 position, float seconds);
/// Adds its own share at each step, so that several may act on one object.
Tween MoveLocalBy(SceneObject& object, Base::Vector3 way, float seconds);
Tween ScaleTo(SceneObject& object, Base::Vector3 scale, float seconds);
/// The shortest way round.
Tween TurnLocalTo(SceneObject& object, Base::Quaternion rotation, float seconds);

/// It was not there before: it grows out of nothing, a little too large at first.
Tween PopIn(SceneObject& object, float seconds = 0.3f, float size = 1);
/// Draws the eye to something that has changed.
void Pulse(SceneObject& object, float strength = 0.2f, float seconds = 0.3f, int vibrato = 4);

/// Only one axis: 0 is x, 1 is y, 2 is z.
Tween MoveLocalAxisTo(SceneObject& object, int axis, float value, float seconds);
Tween ScaleAxisTo(SceneObject& object, int axis, float value, float seconds);

/// Along a smooth line through points in the world, from where the object is, at even speed.
Tween MoveAlong(SceneObject& object, std::vector<Base::Vector3> points, float seconds);

/// Swings out and back with less and less strength; it ends where it began.
Tween PunchScale(SceneObject& object, Base::Vector3 strength, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchPosition(SceneObject& object, Base::Vector3 strength, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchRotation(SceneObject& object, Base::Vector3 degrees, float seconds, int vibrato = 10, float elasticity = 1);

/// Jumps about at random and returns to where it began.
Tween ShakePosition(SceneObject& object, Base::Vector3 strength, float seconds, int vibrato = 10, bool fadeOut = true);

/// How far out a punch is at `share` of its time; 1 is full strength.
float PunchAt(float share, float seconds, int vibrato, float elasticity);

} // namespace Engine
