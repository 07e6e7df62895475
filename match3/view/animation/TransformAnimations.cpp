/*
 * Computes the poses of animations from the elapsed time. Curve and point-to-point animations turn
 * the time into a progress and evaluate it, while the wrappers change the time or the pose of an
 * inner animation. SmoothMirrorAnimation remembers its last pose, so its result depends on earlier
 * calls.
 */
#include "match3/view/animation/TransformAnimations.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Curve;
using Base::Vector2;
using Base::Vector3;

namespace {

// The result is not clamped: 1500 ms of 1000 give 1.5, so callers that must stop at the end clamp
// it. A duration of zero gives 1, the end.
float ProgressOf(Time time, DeltaTime duration) {
    return duration > DeltaTime::Zero
               ? static_cast<float>(time.Milliseconds) / static_cast<float>(duration.Milliseconds())
               : 1;
}

Vector3 At(const Curve (&curves)[3], float progress, float defaultValue) {
    const auto value = [&](const Curve& curve) { return curve ? curve.At(progress) : defaultValue; };
    return {value(curves[0]), value(curves[1]), value(curves[2])};
}

} // namespace

TransformPose TransformCurves::At(float progress) const {
    TransformPose pose{Match3::At(offset, progress, 0), Match3::At(rotation, progress, 0),
                       Match3::At(scale, progress, 1)};
    if (unifyScaleByX) pose.scale = {pose.scale.x, pose.scale.x, pose.scale.x};
    return pose;
}

void TransformCurves::Describe(Base::Fields& f) {
    f("offsetX", offset[0])("offsetY", offset[1])("offsetZ", offset[2])("unifyScaleByX", unifyScaleByX);
    f("scaleX", scale[0])("scaleY", scale[1])("scaleZ", scale[2]);
    f("rotationX", rotation[0])("rotationY", rotation[1])("rotationZ", rotation[2]);
}

TransformPose CurveBasedTransformAnimation::GetTransform(Time time) { return curves.At(ProgressOf(time, Duration())); }

void CurveBasedTransformAnimation::Describe(Base::Fields& f) {
    FIELDS(f, durationMilliseconds, exitDurationMilliseconds);
    curves.Describe(f);
}

TransformPose FromToPointTransformAnimation::GetTransform(Time time) {
    TransformPose pose = curves.At(ProgressOf(time, duration));
    // The curves give a fraction of the way: from 2 to 6, an offset of 0.25 gives 3. An axis
    // without an offset curve stays at `from`.
    pose.translate = from + pose.translate * delta;
    if (curves.unifyScaleByX) pose.scale += Vector3::One * addedScale;
    return pose;
}

TransformPose MoveVectorTransformAnimation::GetTransform(Time time) {
    return {Base::Mix(from, to, std::clamp(ProgressOf(time, duration), 0.0f, 1.0f))};
}

TransformPose MergeTransformAnimation::GetTransform(Time time) {
    const float progress = std::clamp(ProgressOf(time, DeltaTime(settings.length)), 0.0f, 1.0f);
    TransformPose pose{delta * progress};
    if (Dot(delta, delta) < 1e-10f) return pose;
    // Turns the x axis towards the target, so that scaleAlong acts in that direction. A delta of
    // (0, 1) gives 90 degrees.
    pose.rotate.z = std::atan2(delta.y, delta.x) * Base::RadiansToDegrees;
    pose.scale = {settings.scaleAlong.At(progress), settings.scaleAcross.At(progress), 1};
    return pose;
}

TransformPose RepeatedAnimation::GetTransform(Time time) {
    // With an inner duration of 400, 1000 ms become 200. The minimum of 1 prevents a modulo by
    // zero.
    return inner->GetTransform(Time(time.Milliseconds % std::max(inner->Duration().Milliseconds(), 1)));
}

TransformPose RestrictLayersAnimation::GetTransform(Time time) {
    TransformPose pose = inner->GetTransform(time);
    const int bits = static_cast<int>(allowed);
    if (!(bits & static_cast<int>(Parts::Rotate))) pose.rotate = {};
    if (!(bits & static_cast<int>(Parts::Scale))) pose.scale = Vector3::One;
    return pose;
}

TransformPose SmoothMirrorAnimation::GetTransform(Time time) {
    TransformPose pose;
    if (time < Time::Zero + followTime && mirrored->TryGetTransform(pose, layer)) return lastPose = pose;
    // If the layer gives no pose during followTime, the difference is negative and clamps to 0,
    // which holds lastPose.
    const float progress = std::clamp(ProgressOf(time - followTime, backTime), 0.0f, 1.0f);
    return {lastPose.translate * (1 - progress), lastPose.rotate * (1 - progress),
            Base::Mix(lastPose.scale, Vector3::One, progress)};
}

} // namespace Puzzle::Match3
