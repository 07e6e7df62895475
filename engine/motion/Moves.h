#pragma once

#include "base/Math.h"
#include "engine/motion/Tween.h"

#include <vector>

namespace Engine {

// Tweens for common movements of scene objects. The start value is read when the tween first moves.

Tween MoveTo(SceneObject& object, Base::Vector3 position, float seconds);
Tween MoveLocalTo(SceneObject& object, Base::Vector3 position, float seconds);
/// Moves relative to the present position, so that several of these tweens may act on one object at a time.
Tween MoveLocalBy(SceneObject& object, Base::Vector3 offset, float seconds);
Tween ScaleTo(SceneObject& object, Base::Vector3 scale, float seconds);
/// Takes the shortest way round.
Tween TurnLocalTo(SceneObject& object, Base::Quaternion rotation, float seconds);

/// Lets an object appear: it grows from nothing to `size`, and is a little larger on the way.
Tween PopIn(SceneObject& object, float seconds = 0.3f, float size = 1);
/// Lets an object grow and shrink for a moment, to draw attention to a change. Completes all tweens that are tagged
/// with the object.
void Pulse(SceneObject& object, float strength = 0.2f, float seconds = 0.3f, int vibrato = 4);

/// Change only one axis: 0 = x, 1 = y, 2 = z.
Tween MoveLocalAxisTo(SceneObject& object, int axis, float value, float seconds);
Tween ScaleAxisTo(SceneObject& object, int axis, float value, float seconds);

/// Moves along a smooth line from the present position through points in the world. The distance between the points
/// does not change the speed.
Tween MoveAlong(SceneObject& object, std::vector<Base::Vector3> points, float seconds);

/// Let a value swing out and back with less and less strength, and end where it began. `vibrato`: swings per second,
/// which go to one side and to the opposite one by turns. `elasticity`: strength of those to the opposite side, 0 to 1.
Tween PunchScale(SceneObject& object, Base::Vector3 strength, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchPosition(SceneObject& object, Base::Vector3 strength, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchRotation(SceneObject& object, Base::Vector3 degrees, float seconds, int vibrato = 10, float elasticity = 1);

/// Moves quickly from one random place around the present position to the next, and returns to it. `vibrato`: places
/// per second.
Tween ShakePosition(SceneObject& object, Base::Vector3 strength, float seconds, int vibrato = 10, bool fadeOut = true);

/// Returns how far out a punch is at `progress`, 0 to 1, of its time; 1 = full strength.
float PunchAt(float progress, float seconds, int vibrato, float elasticity);

} // namespace Engine
