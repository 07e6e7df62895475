#include "match3/view/animation/TransformAnimations.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Curve;
using Base::Vector2;
using Base::Vector3;

namespace {

float ShareOf(Time time, DeltaTime duration) {
    return duration > DeltaTime::Zero
               ? static_cast<float>(time.Milliseconds) / static_cast<float>(duration.Milliseconds())
               : 1;
}

Vector3 At(const Curve (&curves)[3], float share, float otherwise) {
    const auto value = [&](const Curve& curve) { return curve ? curve.At(share) : otherwise; };
    return {value(curves[0]), value(curves[1]), value(curves[2])};
}

} // namespace

TransformPose TransformCurves::At(float share) const {
    TransformPose pose{Match3::At(offset, share, 0), Match3::At(rotation, share, 0), Match3::At(scale, share, 1)};
    if (unifyScaleByX) pose.scale = {pose.scale.x, pose.scale.x, pose.scale.x};
    return pose;
}

void TransformCurves::Describe(Base::Fields& f) {
    f("offsetX", offset[0])("offsetY", offset[1])("offsetZ", offset[2])("unifyScaleByX", unifyScaleByX);
    f("scaleX", scale[0])("scaleY", scale[1])("scaleZ", scale[2]);
    f("rotationX", rotation[0])("rotationY", rotation[1])("rotationZ", rotation[2]);
}

TransformPose CurveBasedTransformAnimation::GetTransform(Time time) { return curves.At(ShareOf(time, Duration())); }

void CurveBasedTransformAnimation::Describe(Base::Fields& f) {
    FIELDS(f, durationMilliseconds, exitDurationMilliseconds);
    curves.Describe(f);
}

TransformPose FromToPointTransformAnimation::GetTransform(Time time) {
    TransformPose pose = curves.At(ShareOf(time, duration));
    pose.translate = from + pose.translate * way;
    if (curves.unifyScaleByX) pose.scale += Vector3::One * addedScale;
    return pose;
}

TransformPose MoveVectorTransformAnimation::GetTransform(Time time) {
    return {Base::Mix(from, to, std::clamp(ShareOf(time, duration), 0.0f, 1.0f))};
}

TransformPose MergeTransformAnimation::GetTransform(Time time) {
    const float share = std::clamp(ShareOf(time, DeltaTime(settings.length)), 0.0f, 1.0f);
    TransformPose pose{way * share};
    if (Dot(way, way) < 1e-10f) return pose;
    pose.rotate.z = std::atan2(way.y, way.x) * Base::RadiansToDegrees;
    pose.scale = {settings.scaleAlong.At(share), settings.scaleAcross.At(share), 1};
    return pose;
}

TransformPose RepeatedAnimation::GetTransform(Time time) {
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
    if (time < Time::Zero + followTime && mirrored->TryGetTransform(pose, layer)) return last = pose;
    const float back = std::clamp(ShareOf(time - followTime, backTime), 0.0f, 1.0f);
    return {last.translate * (1 - back), last.rotate * (1 - back), Base::Mix(last.scale, Vector3::One, back)};
}

} // namespace Puzzle::Match3
