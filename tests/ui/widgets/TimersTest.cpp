/*
 * Checks countdowns from their text format up to the components that display them. TimerLogic is
 * fed with points in time and raises events, and Timer writes what is left of it into a text.
 * AnimatedTimer plays clips while it comes, stays and goes, and SimpleTimer counts ticks from the
 * lengths of frames. Time is simulated throughout, so the tests do not wait for a real clock.
 */
#include "ui/widgets/Timers.h"

#include "app/time/TimeChecker.h"
#include "engine/content/JsonFields.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "tests/sdk/TestApplication.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace Dodi {
namespace {

using Base::DateTime;
using Base::TimeSpan;

// Adds the parts up without limits, so a caller may pass 90 minutes or negate the result.
TimeSpan Span(int days, int hours, int minutes, int seconds) {
    return TimeSpan::FromDays(days) + TimeSpan::FromHours(hours) + TimeSpan::FromMinutes(minutes) +
           TimeSpan::FromSeconds(seconds);
}

TEST(TimeStrings, ShowTheLargestParts) {
    TestApplication app("content");
    app.languages.Switch("English");
    const struct {
        TimeSpan span;
        const char *usual, *withSeconds, *plain;
    } cases[] = {
        {Span(2, 5, 30, 10), "2d 05h ", "2d 05h ", "2:05"},
        {Span(1, 0, 0, 0), "1d 00h ", "1d 00h ", "1:00"},
        {Span(0, 5, 3, 10), "5h 03m ", "5h 03m 10s ", "5:03"},
        {Span(0, 0, 1, 0), "1m 00s ", "1m 00s ", "1:00"},
        {Span(0, 0, 0, 59), "0m 59s ", "0m 59s ", "0:59"},
        {TimeSpan(), "", "", ""},
        {-Span(0, 0, 3, 0), "", "", ""},
    };
    // Each span goes through the three styles. For 5:03:10 they give hours and minutes, the same
    // with seconds, and "5:03" without letters or the space at the end.
    for (const auto& test : cases) {
        SCOPED_TRACE(test.span.ToText());
        EXPECT_EQ(GetTimeString(test.span), test.usual);
        EXPECT_EQ(GetTimeString(test.span, {.forceShowSeconds = true}), test.withSeconds);
        EXPECT_EQ(GetTimeString(test.span, {.useLocalizedSuffixes = false}), test.plain);
    }
    // Forcing the hours makes them the first of the two units, so the 5 seconds of 2:05 drop out.
    EXPECT_EQ(GetTimeString(Span(0, 0, 2, 5), {.forceShowHours = true}), "0h 02m ");
    EXPECT_EQ(FormatHoursOnly(Span(1, 12, 50, 0)), "36h");
    EXPECT_EQ(FormatMinutesOnly(Span(0, 1, 30, 0)), "90m");
    app.languages.Switch("Russian");
    EXPECT_EQ(GetTimeString(Span(0, 5, 3, 10)), "5ч 03м ");
}

TEST(ShortFormat, HasOneDigitBehindThePoint) {
    // The first two cases enclose the limit: 9,999 is written in full and 10,000 is shortened.
    const std::pair<int, const char*> cases[] = {{9'999, "9999"},    {10'000, "10K"},   {12'345, "12.3K"},
                                                 {999'999, "1000K"}, {1'000'000, "1M"}, {2'147'483'647, "2.1B"},
                                                 {-20'000, "-20000"}};
    for (const auto& [number, text] : cases) EXPECT_EQ(ShortFormat(number), text);
}

TEST(TimerLogic, ElapsesOnce) {
    TimerLogic logic;
    // Collects the events as letters, so that one comparison checks both their number and their
    // order.
    std::string story;
    const auto updates = logic.Updated.Subscribe([&] { story += 'u'; });
    const auto ends = logic.Elapsed.Subscribe([&] { story += 'e'; });
    const DateTime start(2026, 5, 1);
    // A call before Initialize() must be harmless and leave no letter in the story.
    logic.CustomUpdate(start);
    logic.Initialize(start, TimeSpan::FromSeconds(10));
    // The calls go on past the end at 10 seconds, yet 'e' must appear once and no 'u' may follow
    // it.
    for (const int second : {4, 9, 10, 11}) logic.CustomUpdate(start + TimeSpan::FromSeconds(second));
    EXPECT_EQ(story, "uuue");
    EXPECT_EQ(logic.LeftTime(), TimeSpan());
}

// A clock that stands still until a test changes `now`. Both questions get the same answer.
struct TestTime final : ITimeChecker {
    DateTime now{2026, 5, 1};
    DateTime CheckedDateUtc() const override { return now; }
    DateTime RealServerTime() const override { return now; }
};

TEST(Timer, WritesWhatIsLeftOnceASecond) {
    TestApplication app("content");
    app.languages.Switch("English");
    TestTime time;
    auto logic = std::make_shared<TimerLogic>();
    logic->Initialize(time.now, TimeSpan::FromSeconds(70));
    auto& object = app.scenes.Add("timer");
    auto& text = object.AddChild("Text").Add<Engine::Text>();
    auto& timer = object.Add<Timer>();
    // The field is found by name and cast without a check of its type, so the cast must name
    // exactly the type that the field has.
    if (auto field = Base::FindField(static_cast<Engine::Component&>(timer), "timerText"))
        *static_cast<Engine::Ref<Engine::Text>*>(field.field) = &text;
    timer.Initialize(time, logic);
    // Moves the clock and runs a frame of the same length: the clock decides what is left, and the
    // frame lets the timer write it. 70 - 15 gives 55 seconds, and another 60 go past the end,
    // where the text is empty.
    const auto after = [&](int seconds) {
        time.now += TimeSpan::FromSeconds(seconds);
        app.RunFrame(seconds);
        return text.GetText();
    };
    app.RunFrame(0.1);
    EXPECT_EQ(text.GetText(), "1m 10s ");
    EXPECT_EQ(after(15), "0m 55s ");
    EXPECT_EQ(after(60), "") << "nothing is left";
    EXPECT_TRUE(logic->IsOver());
}

TEST(AnimatedTimer, ComesStaysAndGoesByClips) {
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
    std::string story;
    const auto plays = skeleton.AnimationStarted.Subscribe([&](auto& entry) { story += entry.animation + ' '; });
    const auto wait = [&](double seconds) {
        // Adding 0.1 ten times gives slightly less than 1, so wait(1) runs eleven frames.
        for (double time = 0; time < seconds; time += 0.1) app.RunFrame(0.1);
    };
    timer.ShowTimer();
    wait(0.3);
    EXPECT_EQ(story, "come ");
    // "come" ends after 0.5 seconds. "stay" lasts 0.2 and is repeated many times in this wait, but
    // its start must be reported once.
    wait(1);
    EXPECT_EQ(story, "come stay ");
    EXPECT_FALSE(skeleton.Current().isComplete) << "as long as it is there";
    timer.HideTimer();
    wait(1);
    EXPECT_EQ(story, "come stay go ");
}

TEST(SimpleTimer, MakesUpForALongFrameOnlyWhenItMay) {
    // The third argument limits the ticks of one update, and 0 means no limit: 2 seconds at 0.5
    // give 1 tick or 4.
    for (const auto& [series, expected] : {std::pair(1, 1), std::pair(0, 4)}) {
        int ticks = 0;
        SimpleTimer timer(
            0.5f, [&](SimpleTimer&) { ++ticks; }, series, false);
        timer.UpdateSelf(2);
        EXPECT_EQ(ticks, 0) << "it does not run yet";
        timer.Run();
        ticks = 0;
        timer.UpdateSelf(2);
        EXPECT_EQ(ticks, expected);
        // With a limit of 1 the surplus of the long frame is dropped. Had 0.1 seconds or more been
        // kept, these 0.4 would reach the next tick.
        timer.UpdateSelf(0.4f);
        EXPECT_EQ(ticks, expected) << "nothing was left over";
    }
}

} // namespace
} // namespace Dodi
