/*
 * Plays clips on a small test component and checks its fields after a known number of frames. Time
 * moves only through RunFrame() or Advance(), so each expected value can be computed from the
 * curve. The events of a clip call SignalLamp::Hear, whose text records which events came and in
 * which order. The same fixture serves ClipPlayer, Animator and Skeleton.
 */
#include "engine/motion/Animator.h"

#include "engine/content/JsonFields.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct SignalLamp : Component {
    Base::Color color;
    float glow = 0;
    std::string word, heard;
    int changes = 0;
    // Lets a test run code in the middle of an animation event, for example to replace the plan.
    std::function<void()> react;

    void Hear(std::string text) {
        heard += text + " ";
        if (react) react();
    }
    void Describe(Base::Fields& f) override {
        f("color", color)("glow", glow)("word", word);
        f.Action<&SignalLamp::Hear>("Hear", this);
    }
    void FieldsChanged() override { ++changes; }
};

struct AnimatorTest : testing::Test {
    TestApplication app{"content"};
    SceneObject& object = app.scenes.Add("object");
    SignalLamp& lamp = object.Add<SignalLamp>();

    /// Makes a clip that raises `glow` from 0 to `to` in a second. It calls Hear("name<") at its start and
    /// Hear("name>") at its end.
    static std::shared_ptr<Clip> Glow(const char* name, float to, bool loop = false) {
        auto clip = std::make_shared<Clip>();
        clip->name = name;
        clip->length = 1;
        clip->loop = loop;
        // The empty first name stands for the animated object itself; other tracks name a child
        // there.
        clip->tracks = {{"", "glow", Base::Curve::Linear({0, 0}, {1, to}), {}}};
        clip->events = {{0, "Hear", std::string(name) + "<"}, {1, "Hear", std::string(name) + ">"}};
        return clip;
    }
    // Four frames of the default duration make up the second that a clip of Glow() lasts.
    void Frames(int count, double seconds = 0.25) {
        while (count-- > 0) app.RunFrame(seconds);
    }
};

} // namespace

TEST_F(AnimatorTest, ClipAnimatesFieldsByNameAndCallsActions) {
    SceneObject& child = object.AddChild("child");
    auto clip = Glow("glow", 8);
    clip->tracks.push_back({"child", "position.y", Base::Curve::Linear({0, 0}, {1, 4}), {}});
    // The tracks of x and z must be combined into one rotation. The result is compared by turning
    // a vector, because different Euler angles can describe the same rotation.
    clip->tracks.push_back({"child", "rotation.x", Base::Curve::Linear({0, 0}, {1, 170}), {}});
    clip->tracks.push_back({"child", "rotation.z", Base::Curve::Constant(10), {}});
    clip->tracks.push_back({"", "color.a", Base::Curve::Constant(0.5f), {}});
    clip->tracks.push_back({"", "word", {}, {{0, "on"}, {0.6f, "off"}}});
    // No child has this name. The track must be skipped without disturbing the others.
    clip->tracks.push_back({"nobody", "glow", Base::Curve::Constant(1), {}});
    auto& player = object.Add<ClipPlayer>();
    player.Add("glow", clip);
    EXPECT_FALSE(player.Play("other"));
    EXPECT_TRUE(player.Play("glow"));
    Frames(2);
    // Half a second has passed: glow is half of 8, and the word changes at 0.6 only.
    EXPECT_FLOAT_EQ(lamp.glow, 4);
    EXPECT_FLOAT_EQ(lamp.color.a, 0.5f);
    EXPECT_EQ(lamp.word, "on");
    EXPECT_GT(lamp.changes, 0);
    EXPECT_FLOAT_EQ(child.LocalPosition().y, 2);
    Frames(3);
    EXPECT_EQ(lamp.word, "off");
    EXPECT_EQ(lamp.heard, "glow< glow> ");
    EXPECT_FALSE(player.IsPlaying());
    const Base::Vector3 turned = Base::Quaternion::Euler({170, 0, 10}) * Base::Vector3::Up;
    EXPECT_NEAR((child.LocalRotation() * Base::Vector3::Up - turned).Length(), 0, 1e-4);
}

TEST_F(AnimatorTest, ChangesStatesByItsPlan) {
    auto plan = std::make_shared<AnimatorPlan>();
    plan->parameters = {{"open", AnimatorPlan::Kind::Trigger}, {"level", AnimatorPlan::Kind::Whole}};
    // Idle loops until the trigger "open" is set. Open plays at double speed and goes back to Idle
    // without a condition, once its clip has been played through.
    plan->layers = {{.states = {{"Idle", Glow("idle", 1, true), 1, {{"Open", {{"open"}}}}},
                                {"Open", Glow("open", 10), 2, {{"Idle", {}, 1}}}}}};
    auto& animator = object.Add<Animator>();
    animator.SetPlan(plan);
    Frames(5);
    EXPECT_EQ(animator.Current().name, "Idle");
    // `played` counts clip lengths and is not reset by the loop: five frames of 0.25 seconds give
    // 1.25.
    EXPECT_FLOAT_EQ(animator.Current().played, 1.25f);
    animator.SetTrigger("open");
    animator.SetBool("open", false); // ignored: "open" is a trigger
    // A step of zero time is enough to change the state. The change uses up the trigger, so it
    // reads 0 afterwards.
    animator.Advance(0);
    EXPECT_EQ(animator.Current().name, "Open");
    EXPECT_EQ(animator.Parameter("open"), 0);
    lamp.heard.clear();
    // At double speed, half a second covers the whole clip. Its start event came with Advance(0),
    // before the text was cleared.
    Frames(2);
    EXPECT_FLOAT_EQ(lamp.glow, 10);
    EXPECT_EQ(lamp.heard, "open> ");
    Frames(1);
    EXPECT_EQ(animator.Current().name, "Idle");

    EXPECT_TRUE(animator.FadeTo("Base Layer.Open", 1));
    EXPECT_FALSE(animator.Play("Nowhere"));
    Frames(2);
    EXPECT_GT(lamp.glow, 1);
    EXPECT_LT(lamp.glow, 10);
    // Rebind() gives the animated fields back the values they had before the animation.
    animator.Rebind();
    EXPECT_FLOAT_EQ(lamp.glow, 0);
}

TEST_F(AnimatorTest, EventMayReplaceThePlanDuringAFade) {
    const auto plan = std::make_shared<AnimatorPlan>(), largerPlan = std::make_shared<AnimatorPlan>();
    plan->layers = {{.states = {{"Old", Glow("old", 1)}, {"New"}}, .weight = 0.5f}};
    largerPlan->layers.resize(5, {.states = {{"Other"}}});
    const auto steady = std::make_shared<Clip>();
    steady->tracks = {{"", "glow", Base::Curve::Constant(8), {}}};
    largerPlan->layers[0].states[0].clip = steady;
    auto& animator = object.Add<Animator>();
    animator.SetPlan(plan);
    Frames(1);
    animator.FadeTo("New", 9);
    // The end event of "old" arrives while the animator is advancing a fade. The new plan has five
    // layers instead of one, so nothing may go on using the layers of the former plan.
    lamp.react = [&] { animator.SetPlan(largerPlan); };
    Frames(3);
    EXPECT_EQ(lamp.heard, "old< old> ");
    EXPECT_EQ(lamp.glow, 8) << "the weight of the former plan must not count any more";
    EXPECT_EQ(animator.Current(4).name, "Other");
}

TEST_F(AnimatorTest, NewLifeInAPoolEndsTheAnimationOfASkeleton) {
    auto& skeleton = object.Add<Skeleton>();
    ASSERT_TRUE(
        FromJsonText(R"({"clips": {"glow": {"length": 1, "tracks": [{"field": "glow", "curve": 5}]}}})", skeleton));
    skeleton.Play("glow");
    // The first values are applied by Play() itself, without waiting for a frame.
    EXPECT_EQ(lamp.glow, 5);
    object.BeginNewLifeOfTree();
    EXPECT_EQ(lamp.glow, 0);
    EXPECT_EQ(skeleton.Current().animation, "");
}

TEST_F(AnimatorTest, StandInPlaysAnyClipName) {
    auto& animator = object.Add<Animator>();
    animator.AddStandInClip("Close", 1, "Hear");
    EXPECT_TRUE(animator.Play("Anything"));
    Frames(2);
    EXPECT_EQ(animator.Current().name, "Anything");
    EXPECT_GE(animator.Current().played, 1);
    EXPECT_TRUE(animator.Play("Close"));
    Frames(4);
    // A single space means that Hear was called once with an empty text: by "Close", but not by
    // "Anything".
    EXPECT_EQ(lamp.heard, " ");
}
