/*
 * Checks how the dynamite view chooses its animations and how points in a ring are calculated. The
 * view is watched through a fake animator that only remembers the last clip it was asked for, so
 * the test itself decides when an animation ends.
 */
#include "spare/match3/view/elements/DynamiteView.h"

#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct FakeAnimator final : IMeshAnimator {
    std::string clip;
    void LaunchAnimation(AnimationMode, const MeshAnimation& animation) override { clip = animation.clipName; }
    // A clip counts as playing until another one is launched or the test clears it, since no time
    // passes here.
    bool IsPlaying(int, std::string_view name) const override { return clip == name; }
    bool HasStarted(int, std::string_view name) const override { return clip == name; }
    bool HasEvent(std::string_view) const override { return false; }
    DeltaTime Length(std::string_view) const override { return DeltaTime(1000); }
    void CleanState() override {}
};

TEST(DynamiteView, IgnoresTouchesAfterAHit) {
    TestApplication app{"content"};
    auto& stick = app.scenes.Add("stick");
    // The animator is added before the view is built, because the view starts its idle clip in the
    // constructor.
    auto& animator = stick.Add<FakeAnimator>();
    DynamiteView view(stick, 2);
    EXPECT_EQ(animator.clip, "idle");
    view.Tap({"tap1"});
    EXPECT_EQ(animator.clip, "tap1");
    view.Damage();
    view.Tap({"tap1"});
    // The tap after the hit must not replace the damage clip.
    EXPECT_EQ(animator.clip, "damage");
    // An empty name makes the next check clear: neither the end of the damage clip nor another tap
    // may launch anything.
    animator.clip = "";
    animator.OnAnimationFinished.Raise(0, "damage");
    view.Tap({"tap1"});
    EXPECT_EQ(animator.clip, "");
    view.Activate();
    EXPECT_TRUE(view.Activated());
    EXPECT_FALSE(stick.IsActive());
}

TEST(DynamiteView, PointsInARingLieBetweenTwoRadii) {
    TestApplication app{"content"};
    EXPECT_EQ(GetPointInRingByAngle(2, 1, 0), Base::Vector2(2, 0))
        << "the inner radius counts if the outer one is smaller";
    for (int i = 0; i < 50; ++i) {
        // The function writes the angle it has chosen here. It starts outside the allowed range,
        // so an angle that is never written fails the checks below.
        float angle = -1;
        const Base::Vector2 point = GetRandomPointInRing(angle, 1, 3);
        // The bounds leave a little room for rounding in the float length.
        EXPECT_GE(point.Length(), 0.999f);
        EXPECT_LE(point.Length(), 3.001f);
        // Angles are picked in whole degrees: converted back, they must be close to an integer.
        EXPECT_NEAR(std::remainder(angle * Base::RadiansToDegrees, 1), 0, 1e-3);
        EXPECT_GE(angle, 0);
        EXPECT_LT(angle, 2 * Base::Pi);
    }
}

} // namespace
