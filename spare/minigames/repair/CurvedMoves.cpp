/*
 * Turns or moves objects step by step along curves. CurvedRotor measures the remaining angle anew
 * in each step and lets its curve choose how much of it to turn. CurvedInterpolator keeps one
 * progress value between 0 and 1: ChangeDiraction() only sets where it heads, and Refresh()
 * advances it and then writes the whole pose.
 */
#include "spare/minigames/repair/CurvedMoves.h"

#include "base/Numbers.h"

#include <cmath>

namespace Minigames::Screws {

using Base::Quaternion;
using Base::Vector3;

// --- CurvedRotor

void CurvedRotor::Update() {
    if (!rotatedTransform) return;
    const float seconds = Engine::App().clock.Delta();
    adaptiveDynamicsUpdater.UpdateSelf(seconds, MinigameDynamicsSettings::Step(), [this] {
        const Quaternion from = rotatedTransform->Rotation(), to = Object().Rotation();
        const float dot = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
        // The dot product of two unit quaternions is the cosine of half the angle between them. A
        // quaternion and its negative are the same rotation, hence the absolute value.
        const float cosHalfAngle = std::abs(dot);
        // Rounding can lift the cosine above 1, where acos gives NaN, so angles below about 0.16
        // degrees count as 0. A cosine of 0.7071 gives 90 degrees.
        const float degrees = cosHalfAngle > 0.999999f ? 0 : 2 * std::acos(cosHalfAngle) * Base::RadiansToDegrees;
        const float fraction = lerpCurve.At(degrees), fromWeight = 1 - fraction;
        const float toWeight = dot < 0 ? -fraction : fraction; // turns in the shorter direction
        // A weighted sum of two different unit quaternions is shorter than 1, so it must be
        // normalized to be a rotation.
        rotatedTransform->SetRotation(
            Quaternion{from.x * fromWeight + to.x * toWeight, from.y * fromWeight + to.y * toWeight,
                       from.z * fromWeight + to.z * toWeight, from.w * fromWeight + to.w * toWeight}
                .Normalized());
    });
}

// --- CurvedInterpolator

void CurvedInterpolator::Config::Describe(Base::Fields& f) {
    FIELDS(f, xMovement, yMovement, zMovement, xOffset, yOffset, zOffset, xScale, yScale, zScale, xScaleOffset,
           yScaleOffset, zScaleOffset, rotation, durationForward, durationBackward, lerpFactor);
}

CurvedInterpolator::CurvedInterpolator(Config config, Engine::SceneObject& object, const Engine::SceneObject& to,
                                       const Engine::SceneObject* from)
    : config(std::move(config)), object(&object), to(&to), from(from), start(PoseOf(object)) {}

void CurvedInterpolator::ChangeDiraction(bool newIsForward) {
    isForward = newIsForward;
    // Only at step 0 is the object still at its start. Turning forward again halfway keeps the old
    // start, or the path would jump.
    if (isForward && step == 0 && object) start = PoseOf(*object);
}

void CurvedInterpolator::Reset() {
    // Facing backward keeps the step at 0, so the next Refresh() writes the start pose instead of
    // moving on.
    isForward = false;
    step = stepSmoothed = 0;
    if (object) object->SetLocalScale(start.scale);
}

void CurvedInterpolator::Refresh(float deltaTime) {
    // With a durationForward of 2, a frame of 0.5 seconds adds 0.25. The clamp ends at exactly 0
    // or 1, which the comparison in IsDone() relies on.
    step =
        Base::Clamp01(step + (isForward ? deltaTime / config.durationForward : -deltaTime / config.durationBackward));
    // Follows by calls, not by time: with a factor of 0.2 and a step of 1, it goes from 0 to 0.2
    // and then 0.36.
    stepSmoothed = Base::Mix(stepSmoothed, step, Base::Clamp01(config.lerpFactor));
    if (!object || !to) return;
    if (from) start = PoseOf(*from);
    const auto mix = [this](float a, float b, const Base::Curve& progress, const Base::Curve& offset) {
        // An offset curve with fewer than two keys adds nothing. From 2 to 6, a progress of 0.5
        // and an offset of 0.3 give 4.3.
        return Base::Mix(a, b, Base::Clamp01(progress.At(step))) + (offset.Keys().size() > 1 ? offset.At(step) : 0);
    };
    const Pose end = PoseOf(*to);
    object->SetPosition({mix(start.position.x, end.position.x, config.xMovement, config.xOffset),
                         mix(start.position.y, end.position.y, config.yMovement, config.yOffset),
                         mix(start.position.z, end.position.z, config.zMovement, config.zOffset)});
    object->SetLocalScale({mix(start.scale.x, end.scale.x, config.xScale, config.xScaleOffset),
                           mix(start.scale.y, end.scale.y, config.yScale, config.yScaleOffset),
                           mix(start.scale.z, end.scale.z, config.zScale, config.zScaleOffset)});
    const float rotationProgress = config.rotation.At(step); // without `from`, the curve may lead beyond the end
    object->SetRotation(
        Base::Slerp(start.rotation, end.rotation, from ? Base::Clamp01(rotationProgress) : rotationProgress));
}

} // namespace Minigames::Screws
