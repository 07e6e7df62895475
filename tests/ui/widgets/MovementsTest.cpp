/*
 * Checks animations, panels, vibration and text effects by running an app frame by frame and
 * reading the resulting alpha, scale, letter poses and haptics. Private fields are filled by name
 * through Set(); a list must be resized first, because its elements cannot be found before they
 * exist. Wait() runs whole frames of 0.05 seconds, so times are rounded up to the next frame. The
 * text tests share one label, and several run a frame after changing it so that the effect can
 * follow.
 */
#include "tests/ui/widgets/Movements.h"

#include "engine/content/JsonFields.h"
#include "engine/motion/Skeleton.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/TextShapes.h"
#include "ui/widgets/VibrationSequence.h"
#include "widgets/PanelSwitcher.h"
#include "widgets/ScreenTitle.h"

#include <gmock/gmock.h>

namespace Dodi {
namespace {

using namespace Engine;
using testing::ElementsAre;

TEST_F(Movements, EndOfAnAnimationIsReportedOnce) {
    AnimationBehaviourBase& fade = AddFade("panel");
    const auto& group = *fade.Object().Get<CanvasGroup>();
    int calls = 0;
    fade.Play([&] { ++calls; });
    // Runs 12 of the 20 frames of the fade, so a steady fade has come down to about 0.4; the
    // tolerance allows 0.35 to 0.55.
    Wait(0.6);
    EXPECT_NEAR(group.Alpha(), 0.45f, 0.1f);
    // With `true`, rewinding also reports the end, so the callback runs now although the fade was
    // only half done. The next Play() gets no callback, so `calls` stays 1 until the third one has
    // run to its end.
    fade.Rewind(true);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_EQ(calls, 1);
    fade.Object().Get<CanvasGroup>()->SetAlpha(0.8f);
    fade.Play();
    Wait(0.6);
    fade.Rewind();
    EXPECT_EQ(group.Alpha(), 0.8f) << "Rewind() must restore the value from the last Play()";
    fade.Play([&] { ++calls; });
    Wait(1.2);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_EQ(calls, 2);
    fade.Play([&] { ++calls; });
    // Stop() drops the callback, so even Rewind(true), which reported the end above, has nothing
    // left to call.
    fade.Stop();
    fade.Rewind(true);
    EXPECT_EQ(calls, 2) << "the callback must not be called after Stop()";
}

TEST_F(Movements, ObjectsAnimateWhenShownAndHidden) {
    auto& object = root.AddChild("thing");
    AnimationBehaviourBase &appear = AddFade("come"), &idle = AddFade("stay"), &disappear = AddFade("go");
    auto& controller = object.Add<UI_TweenController>();
    for (const auto& [list, tween] :
         {std::pair("ShowTweens", &appear), {"IdleTweens", &idle}, {"HideTweens", &disappear}}) {
        const Base::FoundField tweens = Base::FindField(static_cast<Component&>(controller), list);
        ASSERT_TRUE(static_cast<const Base::ListType&>(*tweens.type).Resize(tweens.field, 1));
        // Set() writes through a T* without comparing types, so the value must have exactly the
        // type of the field. Hence the explicit Ref of the base class here and 1.0f below: a
        // double would write eight bytes into a float.
        Set(controller, (std::string(list) + ".0.tween").c_str(), Ref<AnimationBehaviourBase>(tween));
    }
    Set(controller, "globalDelayFromStart", 1.0f);
    Set(controller, "destroyObjectOnEndAnimations", true);
    const auto alpha = [](const AnimationBehaviourBase& animation) {
        return animation.Object().Get<CanvasGroup>()->Alpha();
    };
    Wait(0.6);
    EXPECT_LT(alpha(appear), 0.6f);
    // The show animation is already running while the idle one still waits. After 0.6 + 1.6 = 2.2
    // seconds there has been time for one second of waiting and one of fading.
    EXPECT_EQ(alpha(idle), 1);
    Wait(1.6);
    EXPECT_EQ(alpha(idle), 0);
    // The Ref becomes false when its object is destroyed, so it can be asked when `object` may no
    // longer be used. Hiding takes a second: the object must exist at 0.5 and be gone at 1.2.
    const Ref<SceneObject> reference(&object);
    controller.PlayHideTweens();
    Wait(0.5);
    EXPECT_TRUE(reference);
    Wait(0.7);
    EXPECT_FALSE(reference);
}

TEST_F(Movements, FrameAppearsWithAnOvershoot) {
    auto &frame = root.AddChild("frame").Add<CanvasGroup>(), &panel = root.AddChild("panel").Add<CanvasGroup>();
    const auto size = [](const Component& part) { return part.Object().LocalScale().x; };
    // The second round begins after 0.3 seconds, while the panel is still small. Its size must be
    // 1 right after the call: a new animation starts from the normal size, not from where the last
    // one was interrupted, or repeated calls could leave the panel shrunken.
    for (int time = 0; time < 2; ++time) {
        FrameAnimationTweener::PlayAppearAnimation(frame, &panel.Object(), 2, 1.4f, 0.8f);
        EXPECT_EQ(size(panel), 1);
        Wait(0.1);
        EXPECT_NEAR(size(panel), 1.4f, 0.05f);
        Wait(0.2);
        EXPECT_LT(size(panel), 0.9f) << "the panel must still be moving when the next animation begins";
    }
    Wait(0.6);
    EXPECT_EQ(size(panel), 1);
    // Without a panel, the frame itself changes its size.
    FrameAnimationTweener::PlayAppearAnimation(frame);
    Wait(0.1);
    EXPECT_NE(size(frame), 1);
}

TEST_F(Movements, QueuedAnimationsFollowEachOther) {
    auto& skeleton = root.AddChild("lamp").Add<Skeleton>();
    ASSERT_TRUE(FromJsonText(
        R"({"clips": {"flash": {"length": 0.4}, "glow": {"length": 0.2}, "fade": {"length": 0.3}}})", skeleton));
    std::string started;
    const auto connection = skeleton.AnimationStarted.Subscribe([&](auto& entry) { started += entry.animation + ' '; });
    // "flash" lasts until 0.4, then "glow" starts, and "fade" is due at 1.4. By 1.2 the loop of
    // 0.2 seconds has gone round about four times but is reported once: a repetition is not a new
    // start.
    skeleton.Queue("flash");
    skeleton.Queue("glow", 0, true);
    skeleton.Queue("fade", 0, false, 1); // "glow" is a loop, so "fade" follows it after one second
    skeleton.Queue("unknown");
    EXPECT_EQ(started, "flash ") << "without a running animation, the first one must start at once";
    EXPECT_TRUE(skeleton.IsQueued("fade"));
    Wait(1.2);
    EXPECT_EQ(started, "flash glow ");
    Wait(0.3);
    EXPECT_EQ(started, "flash glow fade ");
    // At 1.5 seconds "fade" is still running until 1.7, so "glow" has to wait and Play() can
    // remove it before it starts.
    skeleton.Queue("glow");
    skeleton.Play("flash");
    Wait(1);
    EXPECT_EQ(started, "flash glow fade flash ") << "Play() must clear the queue";
}

struct TestPanel final : Panel {
    // The callbacks are stored, not called, so the test decides when an animation ends and can
    // look at the state in between. Before the switcher has started the animation they are empty,
    // and calling one would throw std::bad_function_call.
    std::function<void()> shown, hidden;
    void PlayShowAnimation(std::function<void()> callback) override { shown = std::move(callback); }
    void PlayHideAnimation(std::function<void()> callback) override { hidden = std::move(callback); }
};

TEST_F(Movements, PanelsTakeTurns) {
    auto &page = root.AddChild("page").Add<TestPanel>(), &bubble = root.AddChild("bubble").Add<TestPanel>();
    bubble.Object().SetActive(false);
    PanelSwitcher switcher;
    switcher.ForceSwitchPanel(&page);
    bool isDone = false;
    // The bubble is switched on when the page reports that it is hidden, and isDone waits for the
    // end of the bubble's own animation. The `true` belongs to the bubble: it is destroyed after
    // it has been hidden, while the page is only switched off.
    switcher.SwitchPanel(&bubble, true, [&] { isDone = true; });
    EXPECT_FALSE(bubble.Object().IsActive()) << "the next panel must wait until the page has disappeared";
    page.hidden();
    EXPECT_TRUE(!page.Object().IsActive() && bubble.Object().IsActive() && !isDone);
    bubble.shown();
    EXPECT_TRUE(isDone);
    switcher.SwitchPanel(nullptr);
    bubble.hidden();
    EXPECT_TRUE(bubble.IsDestroyed());
    EXPECT_FALSE(page.IsDestroyed());
}

TEST_F(Movements, PartsOfAWindowAppearOneAfterAnother) {
    auto& window = root.AddChild("window").Add<SimpleWindowAnimation>();
    const Base::FoundField list = Base::FindField(static_cast<Component&>(window), "animatedElements");
    ASSERT_TRUE(static_cast<const Base::ListType&>(*list.type).Resize(list.field, 2));
    SceneObject &first = root.AddChild("first"), &second = root.AddChild("second");
    Set(window, "animatedElements.0", Ref<SceneObject>(&first));
    Set(window, "animatedElements.1", Ref<SceneObject>(&second));
    // Play() must shrink the parts at once, or they would be seen at full size before their turn.
    // At 0.6 seconds the first is complete and the second has not begun.
    window.Play();
    EXPECT_EQ(first.LocalScale().x, 0);
    Wait(0.6);
    EXPECT_EQ(first.LocalScale().x, 1);
    EXPECT_EQ(second.LocalScale().x, 0);
    Wait(0.4);
    EXPECT_EQ(second.LocalScale().x, 1);
}

TEST_F(Movements, VibratesInAPattern) {
    VibrationSequenceConfig config;
    config.DelayBeforeStart = 200;
    // Plays Light twice, then Heavy once. The delay of 200 is in milliseconds, so nothing may be
    // heard at 0.15 seconds, but all three by 0.75.
    config.VibrationSequence = {{Haptic::Light, 2, 100}, {Haptic::Heavy, 1, 100}};
    StartVibrationSequence(&config);
    Wait(0.15);
    EXPECT_TRUE(app.haptics.Played().empty());
    Wait(0.6);
    EXPECT_THAT(app.haptics.Played(), ElementsAre(Haptic::Light, Haptic::Light, Haptic::Heavy));
    // Killed during its delay, the sequence plays nothing and the count stays 3.
    StartVibrationSequence(&config).Kill();
    Wait(1);
    EXPECT_EQ(app.haptics.Played().size(), 3u);

    auto& sequence = root.Add<VibrationSequence>();
    Set(sequence, "config", std::make_shared<VibrationSequenceConfig>(config));
    sequence.ActiveChangeHandle(true);
    // Long enough for the delay of 0.2 seconds and one vibration, which makes 3 + 1 = 4. Without
    // the stop, the other two would follow and make 6.
    Wait(0.25);
    sequence.ActiveChangeHandle(false);
    Wait(1);
    EXPECT_EQ(app.haptics.Played().size(), 4u) << "the vibration must stop when its frame is hidden";
}

// --- texts

struct Texts : Movements {
    Text& text = AddChild<Text>(root, "Text", {4000, 200});
    std::size_t Count() { return text.Letters().size(); }
};

TEST_F(Texts, CanBeBentToACircle) {
    text.SetText("Hello, world");
    text.Object().Add<CircleCurvedText>();
    const TextLetter last = text.Letters().back();
    const LetterPose left = text.PoseOf(0), right = text.PoseOf(Count() - 1);
    const float distance = last.bounds.Center().x;
    // The angle in radians is the distance along the arc divided by the radius. A letter 236.5 to
    // the right would be turned by -0.1 radians, about -5.7 degrees; letters left of the middle
    // turn the other way.
    EXPECT_NEAR(right.rotation, -distance / 2365 * Base::RadiansToDegrees, 0.001f);
    EXPECT_GT(left.rotation, 0);
    text.SetText("i");
    app.RunFrame(0.1);
    EXPECT_NEAR(text.PoseOf(0).rotation, 0, 0.2f) << "the curve must be computed again for the new text";
}

TEST_F(Texts, OnACircleAppearLetterByLetterWithTheirFrame) {
    auto& curved = text.Object().Add<CircleCurvedText>();
    Set(curved, "appearsWithFrame", true);
    curved.ActiveChangeHandle(true);
    text.SetText("Win"); // in the game, too, the text is set after the frame has become active
    // Runs 6 frames, or 0.3 seconds, as 5 would end at 0.25. By then the first letter is complete
    // and the third has not begun.
    Wait(0.27);
    EXPECT_EQ(text.PoseOf(0).alpha, 1);
    EXPECT_EQ(text.PoseOf(2).alpha, 0);
    Wait(0.4);
    EXPECT_EQ(text.PoseOf(2).alpha, 1);
    EXPECT_NEAR(text.PoseOf(2).scale.x, 1, 0.001f);
    EXPECT_LT(text.PoseOf(2).rotation, 0) << "the letters must stay on their curve";
}

TEST_F(Texts, SwingAlikeWithAnyAlignment) {
    text.SetText("Hello, world");
    text.Object().Add<WarpText>();
    const float inTheMiddle = text.PoseOf(2).rotation;
    EXPECT_GT(std::abs(inTheMiddle), 1);
    TextStyle style = text.Style();
    // In a box 4000 wide this moves the letters far to the left, so a swing that depended on their
    // position in the box would change.
    style.align = TextAlign::Left;
    text.SetStyle(style);
    app.RunFrame(0.1);
    EXPECT_NEAR(text.PoseOf(2).rotation, inTheMiddle, 0.1f);
}

TEST_F(Texts, ChangeTheirSizeInSteps) {
    text.SetText("Play");
    text.Rectangle().SetSize({4000, 200});
    auto& clamper = text.Object().Add<TextAutoSizeClamper>();
    EXPECT_EQ(text.Style().size, 50);
    text.Rectangle().SetSize({1000, 45});
    app.RunFrame(0.1);
    const float smaller = text.Style().size;
    EXPECT_LT(smaller, 50);
    EXPECT_EQ(std::fmod(smaller, 5), 0);
    // Sizes are multiples of 5, but not simply cut down: 18 becomes 20, not 15.
    EXPECT_EQ(clamper.ClampFontSize(37.3f), 35);
    EXPECT_EQ(clamper.ClampFontSize(18), 20);
}

TEST_F(Texts, ResizeTheirBackground) {
    auto& plate = AddChild<Image>(root, "Plate", {10, 50});
    auto& sizer = plate.Object().Add<TextSizer>();
    Set(sizer, "text", Ref<Text>(&text));
    Set(sizer, "controlsHeight", false);
    Set(sizer, "padding", Base::Vector2(20, 0));
    const auto widthFor = [&](const char* words) {
        text.SetText(words);
        app.RunFrame(0.1);
        EXPECT_EQ(plate.Rectangle().Height(), 50);
        return plate.Rectangle().Width();
    };
    const float narrow = widthFor("5");
    // The padding is the total for both sides, not for each. This must be checked before
    // widthFor() is called again, because that replaces the text.
    EXPECT_NEAR(narrow, text.PreferredSize().x + 20, 0.01f);
    EXPECT_EQ(text.Rectangle().Width(), narrow);
    EXPECT_GT(widthFor("5 days"), narrow);
    // The temporary string lives until the whole expression is done, so the pointer stays valid
    // during the call. With the padding of 20, the limit leaves 1000 for the text.
    EXPECT_LE(widthFor(std::string(200, 'm').c_str()), 1020) << "the plate must not become wider than its limit";
}

TEST_F(Texts, TitleAppearsLetterByLetter) {
    auto& title = text.Object().Add<ScreenTitleLocalize>();
    const Base::FoundField list = Base::FindField(static_cast<Component&>(title), "titleTexts");
    ASSERT_TRUE(static_cast<const Base::ListType&>(*list.type).Resize(list.field, 1));
    Set(title, "titleTexts.0", Ref<Text>(&text));
    Set(title, "isUsingTermInsteadText", false);
    title.Localize("Super");
    // Hides the letters without starting anything, so a whole second of waiting must not reveal
    // them.
    title.PrepareAppearAnimation();
    Wait(1);
    EXPECT_EQ(text.PoseOf(0).alpha, 0) << "the title must be hidden until PlayAppearAnimation()";
    title.PlayAppearAnimation();
    Wait(0.45);
    EXPECT_EQ(text.PoseOf(0).alpha, 1);
    EXPECT_EQ(text.PoseOf(4).alpha, 0);
    Wait(0.6);
    // The third letter is the top of the arch and stays level. To both sides the letters sink by
    // twice their angle: 3.78 degrees gives -7.56, and -3.42 gives -6.84.
    const struct {
        float offset, rotation;
    } arch[] = {{-7.56f, 3.78f}, {-1.98f, 0.99f}, {0, 0}, {-1.62f, -0.81f}, {-6.84f, -3.42f}};
    for (std::size_t i = 0; i < 5; ++i) {
        EXPECT_NEAR(text.PoseOf(i).offset.y, arch[i].offset, 0.01f) << i;
        EXPECT_NEAR(text.PoseOf(i).rotation, arch[i].rotation, 0.01f) << i;
        EXPECT_NEAR(text.PoseOf(i).scale.x, 1, 0.001f) << i;
    }
    title.PlayAppearAnimation();
    // No frame runs after Play, so the last letter can only be visible because switching off
    // completes the animation.
    text.Object().SetActive(false);
    EXPECT_EQ(text.PoseOf(4).alpha, 1) << "a title that is switched off must be complete afterwards";
}

} // namespace
} // namespace Dodi
