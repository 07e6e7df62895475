/*
 * Checks how an animator combines, ends, cancels and shares the animations of its layers, and
 * which poses single animations give at chosen times. OnePose ignores the time it is asked for, so
 * a changed result comes from the animator and not from the animation. Tests move time by hand
 * with Update, which lets them stop at an exact point of a fade.
 */
#include "match3/view/animation/AnimationFactories.h"

#include <gtest/gtest.h>

using namespace Puzzle;
using namespace Puzzle::Match3;
using Base::Curve;
using Base::Vector3;

namespace {

struct OnePose final : ITransformAnimation {
    TransformPose pose;
    int durationMs, exitDurationMs;
    OnePose(TransformPose pose, int durationMs, int exitDurationMs = 0)
        : pose(pose), durationMs(durationMs), exitDurationMs(exitDurationMs) {}
    DeltaTime Duration() const override { return DeltaTime(durationMs); }
    DeltaTime ExitDuration() const override { return DeltaTime(exitDurationMs); }
    TransformPose GetTransform(Time) override { return pose; }
};

void ExpectNear(Vector3 a, Vector3 b) { EXPECT_NEAR((a - b).Length(), 0, 1e-4); }

} // namespace

TEST(TransformAnimator, AddsUpAnimationsOfALayer) {
    TransformAnimator animator;
    TransformPose pose;
    animator.AddAnimation("a", 2, std::make_shared<OnePose>(TransformPose{{1, 0, 0}, {0, 0, 10}, {2, 2, 1}}, 100));
    animator.AddAnimation("b", 2, std::make_shared<OnePose>(TransformPose{{0, 2, 0}, {}, {0.5f, 1, 1}}, 1000));
    // Translations add up, while scales multiply: x is 2 * 0.5 = 1 and y is 2 * 1 = 2. Layer 0 has
    // no animation, so asking for it fails.
    ASSERT_TRUE(animator.TryGetTransform(pose, 2));
    ExpectNear(pose.translate, {1, 2, 0});
    ExpectNear(pose.scale, {1, 2, 1});
    EXPECT_FALSE(animator.TryGetTransform(pose, 0));
    EXPECT_EQ(animator.GetActiveLayers(), std::vector<int>{2});

    // An animation of 100 ms is already over when exactly 100 ms have passed.
    animator.Update(DeltaTime(100));
    EXPECT_FALSE(animator.IsPlayingAnimation("a", 2));
    EXPECT_TRUE(animator.IsPlayingAnimation("b", 2));
}

TEST(TransformAnimator, CancelledAnimationsFadeOut) {
    TransformAnimator animator;
    TransformPose pose;
    const auto animation = std::make_shared<OnePose>(TransformPose{{4, 0, 0}, {}, {3, 3, 3}}, 100, 200);
    animator.AddAnimation("a", 0, animation, {.endless = true});
    // Goes far beyond the 100 ms of the animation, which is still there because it is endless.
    animator.Update(DeltaTime(500));
    animator.CancelAnimation("a", 0);
    // After 50 of the 200 ms of the exit, three quarters of the pose are left: 4 * 0.75 = 3. The
    // scale fades towards 1 and not towards 0, so it is 1 + 2 * 0.75 = 2.5.
    animator.Update(DeltaTime(50));
    EXPECT_TRUE(animator.TryGetTransform(pose, 0));
    ExpectNear(pose.translate, {3, 0, 0});
    ExpectNear(pose.scale, {2.5f, 2.5f, 2.5f});
    animator.AddAnimation("a", 0, animation); // runs again, and is still endless
    animator.Update(DeltaTime(500));
    EXPECT_TRUE(animator.IsPlayingAnimation("a", 0));
    animator.CancelAnimation("a", 0);
    animator.Update(DeltaTime(200));
    EXPECT_FALSE(animator.HasActiveLayers());
}

TEST(TransformAnimator, AnimationsCanBeShared) {
    TransformAnimator leader, follower;
    leader.AddAnimation("a", 1, std::make_shared<OnePose>(TransformPose{{1, 0, 0}}, 100));
    follower.Attach(leader);
    // If the follower moved the shared animation on, these 1000 ms would end it, as it lasts 100.
    follower.Update(DeltaTime(1000));
    EXPECT_TRUE(leader.IsPlayingAnimation("a", 1));
    EXPECT_TRUE(follower.IsPlayingAnimation("a", 1));
    follower.Detach();
    EXPECT_FALSE(follower.HasActiveLayers());
    follower.CopyFrom(leader);
    // A copy still shares the running animation, so cancelling it here ends it for the leader too.
    // It has no exit duration and stops without another Update.
    follower.CancelAnimation("a", 1);
    EXPECT_FALSE(leader.IsPlayingAnimation("a", 1));
}

TEST(TransformAnimations, AreCreatedByFactories) {
    ExpectNear(
        FromToPointTransformAnimationFactory().Construct({1, 1, 0}, {3, 5, 0})->GetTransform(Time(500)).translate,
        {1, 1, 0}); // stays at its beginning until it gets a path
    const Curve punch = PunchTransformAnimationFactory::Probe(0.08f, 0.4f, 9, 1);
    // Packs three samples into one vector to compare them at once. The curve peaks after a sixth
    // of its length, swings back to two thirds of that on the other side at half time, and ends at
    // 0.
    ExpectNear({punch.At(0.4f / 6), punch.At(0.2f), punch.At(0.4f)}, {0.08f, -0.08f * 2 / 3, 0});
}

TEST(TransformAnimations, ReturnTheConfiguredPoses) {
    const MergeTransformAnimation::Settings settings{100, Curve::Constant(1.5f), Curve::Constant(0.5f)};
    // Half the time is half the way up. Turning by 90 degrees points the x axis at the target, so
    // the first curve stretches along the path and the second squeezes across it.
    const auto up = MergeTransformAnimation(settings, {0, 0}, {0, 1}).GetTransform(Time(50));
    ExpectNear(up.translate, {0, 0.5f, 0});
    ExpectNear(up.rotate, {0, 0, 90});
    ExpectNear(up.scale, {1.5f, 0.5f, 1});
    // Equal ends have no direction to stretch along, so the scale stays neutral.
    ExpectNear(MergeTransformAnimation(settings, {1, 1}, {1, 1}).GetTransform(Time(50)).scale, Vector3::One);

    TransformCurves straight;
    for (Curve& curve : straight.offset) curve = Curve::Linear();
    FromToPointTransformAnimation fly(straight, DeltaTime(200), {1, 1, 0}, {3, 5, 0});
    // Half way on each axis: (1 + 3) / 2 = 2 and (1 + 5) / 2 = 3.
    ExpectNear(fly.GetTransform(Time(100)).translate, {2, 3, 0});

    const auto inner = std::make_shared<OnePose>(TransformPose{{1, 0, 0}, {0, 0, 5}, {2, 2, 2}}, 10);
    const auto turned = RestrictLayersAnimation(inner, RestrictLayersAnimation::Parts::Rotate).GetTransform({});
    ExpectNear(turned.rotate, {0, 0, 5});
    // A part that is left out takes its neutral value, which is 1 for a scale.
    ExpectNear(turned.scale, Vector3::One);

    const auto mirrored = std::make_shared<TransformAnimator>();
    mirrored->AddAnimation("a", 0, std::make_shared<OnePose>(TransformPose{{2, 0, 0}, {}, {3, 3, 3}}, 1000));
    // Follows the layer fully for 200 ms and fades over the next 800. At 600 ms half of the fade
    // is done, so 2 becomes 1.
    SmoothMirrorAnimation mirror(DeltaTime(200), DeltaTime(800), mirrored, 0);
    ExpectNear(mirror.GetTransform(Time(100)).translate, {2, 0, 0});
    ExpectNear(mirror.GetTransform(Time(600)).translate, {1, 0, 0});
    ExpectNear(mirror.GetTransform(Time(1000)).scale, Vector3::One);
}
