/*
 * Drives countdowns and their displays with simulated time, so that nothing depends on the real
 * clock. TimerLogic holds the countdown and raises the events, an updater or Timer feeds it the
 * current date, and Timer turns the remaining or elapsed time into text. The Clock fixture serves
 * as the source of dates for both. SimpleTimer and AnimatedTimer are tested apart from it, as they
 * advance by frame time.
 */
#include "spare/ui/widgets/Timers.h"

#include "app/time/TimeChecker.h"
#include "engine/content/JsonFields.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "tests/TestApplication.h"

namespace Dodi {
namespace {

using Base::DateTime;
using Base::TimeSpan;

TEST(TimerLogic, ElapsesOnce) {
    TestApplication app;
    TimerLogic logic;
    std::string events;
    const auto updates = logic.Updated.Subscribe([&] { events += 'u'; });
    const auto ends = logic.Elapsed.Subscribe([&] { events += 'e'; });
    const DateTime start(2026, 5, 1);
    // Nothing happens before Initialize(), so this update raises no event.
    logic.CustomUpdate(start);
    logic.Initialize(start, TimeSpan::FromSeconds(10));
    for (const int second : {4, 9, 10, 11}) logic.CustomUpdate(start + TimeSpan::FromSeconds(second));
    // Updates at 4, 9 and 10 seconds, with the end following the update at 10. The call at 11
    // seconds adds nothing.
    EXPECT_EQ(events, "uuue");
    EXPECT_EQ(logic.LeftTime(), TimeSpan());
}

TEST(SimpleTimer, CatchesUpAfterALongFrameIfAllowed) {
    // A series of 1 allows one tick per update, while 0 sets no such limit: 2 seconds hold four
    // intervals of 0.5.
    for (const auto& [series, expected] : {std::pair(1, 1), std::pair(0, 4)}) {
        int ticks = 0;
        SimpleTimer timer(
            0.5f, [&](SimpleTimer&) { ++ticks; }, series, false);
        timer.UpdateSelf(2);
        EXPECT_EQ(ticks, 0) << "the timer does not tick before Run()";
        timer.Run();
        // Only ticks from UpdateSelf() are to be counted, not one that Run() itself might cause.
        ticks = 0;
        timer.UpdateSelf(2);
        EXPECT_EQ(ticks, expected);
        timer.UpdateSelf(0.4f);
        EXPECT_EQ(ticks, expected) << "no time is left over from the long frame";
    }
}

// Acts as the time checker too, so the date changes only when a test moves `now`. Members are
// constructed in the order of their declaration, so the application exists before the scene
// objects and is destroyed after them.
struct Clock : testing::Test, ITimeChecker {
    TestApplication app{"content"};
    DateTime now{2026, 5, 1};
    Engine::SceneObject& object = Engine::AddCanvas("Canvas", nullptr, {1000, 2000}).Object().AddChild("Timer");
    Engine::Text& text = object.AddChild("Text").Add<Engine::Text>();
    Timer& timer = object.Add<Timer>();
    const std::shared_ptr<TimerLogic> logic = std::make_shared<TimerLogic>();

    Clock() {
        app.languages.Switch("English");
        SetReference("timerText", text);
        logic->Initialize(now, TimeSpan::FromSeconds(70));
    }
    DateTime CheckedDateUtc() const override { return now; }
    DateTime RealServerTime() const override { return now; }

    // Sets a reference field of the timer by name. T must be exactly the type that the field
    // refers to, because the cast from the untyped pointer is not checked.
    template <class T>
    void SetReference(const char* field, T& to) {
        const auto found = Base::FindField(static_cast<Engine::Component&>(timer), field);
        ASSERT_TRUE(found) << field;
        *static_cast<Engine::Ref<T>*>(found.field) = &to;
    }
    // Moves the date first and then runs one frame, which is 0.1 seconds longer so that even
    // After(0) lets time pass.
    std::string After(int seconds) {
        now += TimeSpan::FromSeconds(seconds);
        app.RunFrame(seconds + 0.1);
        return text.GetText();
    }
};

TEST_F(Clock, IsUpdatedAtItsOwnRate) {
    PvpTimerUpdater updater(*logic, *this, TimeSpan::FromSeconds(10));
    int updates = 0;
    const auto counting = logic->Updated.Subscribe([&] { ++updates; });
    for (int second = 0; second < 100; ++second, now += TimeSpan::FromSeconds(1)) {
        // Skips the calls from 21 to 49 seconds. The update that was due meanwhile follows at 50,
        // as soon as the pause ends.
        updater.isPaused = second > 20 && second < 50;
        updater.CustomUpdate();
    }
    EXPECT_EQ(updates, 6) << "at 0, 10, 20, 50, 60 and 70 seconds, where the countdown ends";
    EXPECT_TRUE(logic->IsOver());
}

TEST_F(Clock, ShowsTheRemainingTimeOncePerSecond) {
    timer.Initialize(*this, logic);
    EXPECT_EQ(After(0), "1m 10s ");
    EXPECT_EQ(After(15), "0m 55s ");
    EXPECT_EQ(timer.LeftTime(), TimeSpan::FromSeconds(55));
    // 15 + 60 = 75 seconds exceed the 70 of the countdown, and the text is cleared.
    EXPECT_EQ(After(60), "") << "the countdown is over";
    EXPECT_TRUE(logic->IsOver());
}

TEST_F(Clock, CanCountUpAndResizeItsBackground) {
    auto& plate = object.GetOrAdd<Engine::RectTransform>();
    SetReference("rootTransform", plate);
    ASSERT_TRUE(Engine::FromJsonText(R"({"isNeedRecalculateSize": true})", timer));
    timer.Initialize(*this, logic, TimerCountingType::Up);
    // The date moves to 5, 65 and 125 seconds after the start. Counting up stops at the full
    // duration of 70 seconds, so the last text is "1m 10s ".
    for (const auto& [seconds, shown] : {std::pair(5, "0m 05s "), {60, "1m 05s "}, {60, "1m 10s "}}) {
        EXPECT_EQ(After(seconds), shown);
        EXPECT_EQ(plate.Size(), text.PreferredSize());
    }
    EXPECT_GT(plate.Width(), 30);
}

TEST(AnimatedTimer, AppearsAndDisappearsByClips) {
    TestApplication app;
    auto& object = app.scenes.Add("timer");
    auto& skeleton = object.Add<Engine::Skeleton>();
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"clips": {"come": {"length": 0.5}, "stay": {"length": 0.2}, "go": {"length": 0.3}}})", skeleton));
    auto& timer = object.Add<AnimatedTimer>();
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"appearAnimation": "come", "idleAnimation": "stay", "disappearAnimation": "go"})", timer));
    *static_cast<Engine::Ref<Engine::Skeleton>*>(
        Base::FindField(static_cast<Engine::Component&>(timer), "skeletonGraphic").field) = &skeleton;
    std::string events;
    const auto plays = skeleton.AnimationStarted.Subscribe([&](auto& entry) { events += entry.animation + ' '; });
    const auto wait = [&](double seconds) {
        for (double time = 0; time < seconds; time += 0.1) app.RunFrame(0.1);
    };
    timer.ShowTimer();
    wait(0.3);
    EXPECT_EQ(events, "come ");
    // The first clip ends after 0.5 seconds. The idle clip of 0.2 then repeats several times by
    // 1.3 seconds, yet its start is announced once.
    wait(1);
    EXPECT_EQ(events, "come stay ");
    EXPECT_FALSE(skeleton.Current().isComplete) << "the idle animation repeats until the timer is hidden";
    timer.HideTimer();
    wait(1);
    EXPECT_EQ(events, "come stay go ");
}

} // namespace
} // namespace Dodi
