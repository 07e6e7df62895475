#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "match3/view/animation/TransformAnimator.h"

#include <algorithm>

namespace Puzzle::Match3 {

/// Offset, scale and rotation of a pose over time, with a curve for each axis.
struct TransformCurves {
    Base::Curve offset[3], scale[3], rotation[3]; // empty curves change nothing
    /// The x curve of the scale is used for all three axes.
    bool unifyScaleByX = false;

    TransformPose At(float progress) const;
    void Describe(Base::Fields& f);
};

/// Animation that designers make from curves.
class CurveBasedTransformAnimation final : public ITransformAnimation {
public:
    TransformCurves curves;
    float durationMilliseconds = 1000, exitDurationMilliseconds = 0;

    CurveBasedTransformAnimation() = default;
    CurveBasedTransformAnimation(TransformCurves curves, DeltaTime duration)
        : curves(std::move(curves)), durationMilliseconds(static_cast<float>(duration.Milliseconds())) {}

    DeltaTime Duration() const override { return DeltaTime(Base::Truncate<int>(durationMilliseconds)); }
    DeltaTime ExitDuration() const override { return DeltaTime(Base::Truncate<int>(exitDurationMilliseconds)); }
    TransformPose GetTransform(Time time) override;
    void Describe(Base::Fields& f);
};

/// Animation from a function that returns the pose for a progress: 0 is the start, 1 the end of the duration. Endless
/// animations go on beyond 1.
template <class Pose>
class TimedTransformAnimation final : public ITransformAnimation {
public:
    TimedTransformAnimation(DeltaTime duration, Pose pose) : duration(duration), pose(std::move(pose)) {}
    DeltaTime Duration() const override { return duration; }
    TransformPose GetTransform(Time time) override {
        const int length = duration.Milliseconds();
        return pose(length > 0 ? static_cast<float>(time.Milliseconds) / static_cast<float>(length) : 1);
    }

private:
    const DeltaTime duration;
    const Pose pose;
};

template <class Pose>
std::shared_ptr<ITransformAnimation> MakeAnimation(DeltaTime duration, Pose pose) {
    return std::make_shared<TimedTransformAnimation<Pose>>(duration, std::move(pose));
}

/// Returns an animation that grows from zero to full size in 60 ms.
inline std::shared_ptr<ITransformAnimation> EmitTransformAnimation() {
    return MakeAnimation(DeltaTime(60), [](float progress) { return TransformPose{{}, {}, {progress, progress, 1}}; });
}

/// Shows the pose that its owner has set, and never ends by itself.
class ConstTransformAnimation final : public ITransformAnimation {
public:
    TransformPose pose;

    explicit ConstTransformAnimation(TransformPose pose = {}) : pose(pose) {}
    DeltaTime Duration() const override { return Forever; }
    TransformPose GetTransform(Time) override { return pose; }
};

/// Moves from one point to another. An offset of 0 in the curves is `from`, 1 is `to`. `addedScale` is added to the
/// scale of the curves if they have unifyScaleByX.
class FromToPointTransformAnimation final : public ITransformAnimation {
public:
    FromToPointTransformAnimation(TransformCurves curves, DeltaTime duration, Base::Vector3 from, Base::Vector3 to,
                                  float addedScale = 0)
        : curves(std::move(curves)), duration(duration), from(from), delta(to - from), addedScale(addedScale) {}

    DeltaTime Duration() const override { return duration; }
    TransformPose GetTransform(Time time) override;

private:
    const TransformCurves curves;
    const DeltaTime duration;
    const Base::Vector3 from, delta;
    const float addedScale;
};

/// Moves from one point to another at constant speed.
class MoveVectorTransformAnimation final : public ITransformAnimation {
public:
    MoveVectorTransformAnimation(Base::Vector3 from, Base::Vector3 to, DeltaTime duration)
        : from(from), to(to), duration(duration) {}

    DeltaTime Duration() const override { return duration; }
    TransformPose GetTransform(Time time) override;

private:
    const Base::Vector3 from, to;
    const DeltaTime duration;
};

/// Pulls a piece into another one. The piece is rotated to its direction and stretched along it. It stays there until
/// the animation is cancelled.
class MergeTransformAnimation final : public ITransformAnimation {
public:
    struct Settings {
        int length = 200; // milliseconds
        Base::Curve scaleAlong = Base::Curve::Constant(1), scaleAcross = Base::Curve::Constant(1);
        void Describe(Base::Fields& f) { FIELDS(f, length, scaleAlong, scaleAcross); }
    };

    MergeTransformAnimation(const Settings& settings, Base::Vector2 from, Base::Vector2 to)
        : settings(settings), delta(to - from) {}

    DeltaTime Duration() const override { return Forever; }
    TransformPose GetTransform(Time time) override;

private:
    const Settings settings;
    const Base::Vector2 delta;
};

/// Repeats another animation until it is cancelled.
class RepeatedAnimation final : public ITransformAnimation {
public:
    explicit RepeatedAnimation(std::shared_ptr<ITransformAnimation> inner) : inner(std::move(inner)) {}

    DeltaTime Duration() const override { return Forever; }
    DeltaTime ExitDuration() const override { return inner->ExitDuration(); }
    TransformPose GetTransform(Time time) override;

private:
    const std::shared_ptr<ITransformAnimation> inner;
};

/// Plays the movement of another animation, and either its scale or its rotation (with Parts::Translate, neither).
class RestrictLayersAnimation final : public ITransformAnimation {
public:
    enum class Parts { Translate = 0, Scale = 1, Rotate = 2 };

    RestrictLayersAnimation(std::shared_ptr<ITransformAnimation> inner, Parts allowed)
        : inner(std::move(inner)), allowed(allowed) {}

    DeltaTime Duration() const override { return inner->Duration(); }
    DeltaTime ExitDuration() const override { return inner->ExitDuration(); }
    TransformPose GetTransform(Time time) override;

private:
    const std::shared_ptr<ITransformAnimation> inner;
    const Parts allowed;
};

/// Follows a layer of another animator for a while, then returns to rest. Has a state, so each view needs an instance
/// of its own.
class SmoothMirrorAnimation final : public ITransformAnimation {
public:
    SmoothMirrorAnimation(DeltaTime followTime, DeltaTime backTime, std::shared_ptr<const TransformAnimator> mirrored,
                          int layer)
        : followTime(followTime), backTime(backTime), mirrored(std::move(mirrored)), layer(layer) {}

    DeltaTime Duration() const override { return followTime + backTime; }
    TransformPose GetTransform(Time time) override;

private:
    const DeltaTime followTime, backTime;
    const std::shared_ptr<const TransformAnimator> mirrored;
    const int layer;
    TransformPose lastPose{{}, {}, {}}; // scale 0 hides the view if nothing has played on the layer yet
};

} // namespace Puzzle::Match3
