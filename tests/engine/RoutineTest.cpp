/*
 * Checks coroutines that run as part of the frame loop: when they start, wait, continue, fail and
 * end. Most tests start routines that append words to steps, run frames of 0.1 seconds and compare
 * the text, which shows both the order and the frame of a step. A routine runs inside the call
 * that starts it up to its first real wait; what follows runs during later frames. Awaiting
 * another routine or a callback tells the caller the result, or that there is none.
 */
#include "engine/time/Routine.h"

#include "engine/scene/Scenes.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"
#include "engine/time/WaitUntil.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <type_traits>

using namespace Engine;

namespace {

struct RoutineTest : testing::Test {
    TestApplication app{"content"};
    std::string steps;
    // The initializer uses app, so app must be declared first. Owner may follow, because default
    // initializers see the whole class.
    Component& owner = app.scenes.Add("owner").Add<Owner>();

    struct Owner : Component {};

    // The name is taken by value because it is read after the waits, when a temporary argument
    // would be gone.
    Routine Count(std::string name) {
        steps += name + "0 ";
        co_await NextFrame();
        steps += name + "1 ";
        co_await Seconds(0.25);
        steps += name + "2 ";
    }
    void Frames(int count) {
        while (count-- > 0) app.RunFrame(0.1);
    }
};

} // namespace

TEST_F(RoutineTest, RunsToItsFirstWaitAndContinuesInOrder) {
    const auto a = owner.StartRoutine(Count("a"));
    owner.StartRoutine(Count("b"));
    EXPECT_EQ(steps, "a0 b0 ");
    Frames(1);
    EXPECT_EQ(steps, "a0 b0 a1 b1 ");
    // After the frame for NextFrame(), 0.25 seconds need three frames of 0.1: at 0.2 both routines
    // still wait, at 0.3 they end.
    Frames(2);
    EXPECT_TRUE(a.IsRunning());
    Frames(1);
    EXPECT_EQ(steps, "a0 b0 a1 b1 a2 b2 ");
    EXPECT_FALSE(a.IsRunning());
}

TEST_F(RoutineTest, WaitsForRoutinesAndConditions) {
    bool ready = true;
    owner.StartRoutine([&]() -> Routine {
        co_await Until([&] { return ready; }); // already true: takes no frame
        steps += "at once ";
        ready = false;
        const bool ended = co_await Count("inner");
        const auto other = owner.StartRoutine(Count("other"));
        co_await other;
        steps += ended ? "ended " : "failed ";
        co_await Until([&] { return ready; });
        steps += "ready ";
    });
    EXPECT_EQ(steps, "at once inner0 ");
    // The two counts take four frames each and run one after the other, so nine frames are enough
    // for both.
    Frames(9);
    EXPECT_EQ(steps, "at once inner0 inner1 inner2 other0 other1 other2 ended ");
    ready = true;
    Frames(1);
    EXPECT_TRUE(steps.ends_with("ready "));
}

TEST_F(RoutineTest, AskWaitsForTheCallback) {
    std::function<void(int)> answerLate;
    std::function<void()> droppedAnswer;
    owner.StartRoutine([&]() -> Routine {
        const bool isAnswered = co_await Ask<>([](auto answer) { answer(); }); // answered at once: takes no frame
        steps += isAnswered ? "at once " : "";
        const std::optional<int> first = co_await Ask<int>([&](auto answer) { answerLate = answer; });
        steps += std::to_string(first.value_or(0)) + " ";
        const auto none = co_await Ask<int>([&](auto answer) { answerLate = answer; }, 0.25);
        steps += none ? "" : "impatient ";
        if (!co_await Ask<>([&](auto answer) { droppedAnswer = answer; })) steps += "dropped ";
        const auto [number, text] = *co_await Ask<int, std::string>([](auto answer) { answer(3, "both"); });
        steps += text + std::to_string(number);
    });
    Frames(2);
    EXPECT_EQ(steps, "at once ");
    // The answer doesn't resume the routine within this call. Otherwise answerLate would already
    // hold the second callback, and the 8 would answer that one.
    answerLate(7);
    answerLate(8); // ignored: only the first answer counts
    // One frame to continue with the 7, then three until the limit of 0.25 seconds has passed.
    Frames(4);
    EXPECT_EQ(steps, "at once 7 impatient ");
    answerLate(9); // ignored: the wait has timed out
    // Once the callback is gone, no answer can come any more, so the wait ends without one.
    droppedAnswer = nullptr;
    Frames(1);
    EXPECT_EQ(steps, "at once 7 impatient dropped both3");
}

TEST_F(RoutineTest, AnswerNoDiffersFromYesAndFromNoAnswer) {
    using Answer = decltype(Ask<bool>(nullptr).await_resume());
    static_assert(!std::is_constructible_v<bool, Answer>, "as a condition, \"no\" would count as \"yes\"");
    static_assert(std::is_same_v<Answer, decltype(std::declval<RoutineOf<bool>>().await_resume())>);
    const auto describe = [](OptionalBool answer) {
        // An empty answer equals neither value, so it passes both comparisons; value_or(true) then
        // confirms that it is empty and not a false that they missed.
        return answer == true ? "yes " : answer == false ? "no " : answer.value_or(true) ? "none " : "wrong ";
    };
    owner.StartRoutine([&]() -> Routine {
        steps += describe(co_await Ask<bool>([](auto answer) { answer(true); }));
        steps += describe(co_await Ask<bool>([](auto answer) { answer(false); }));
        // The callback is discarded without a call, which counts as no answer and takes no frame.
        steps += describe(co_await Ask<bool>([](auto&&) {}));
    });
    EXPECT_EQ(steps, "yes no none ");
}

TEST_F(RoutineTest, ReturnsAResult) {
    const auto find = [](int number) -> RoutineOf<std::string> {
        if (number < 0) throw std::runtime_error("no such number");
        if (number > 0) co_await NextFrame();
        co_return std::to_string(number);
    };
    const auto running = owner.StartRoutine([&]() -> Routine {
        steps += (co_await find(0)).value_or("none") + " ";
        steps += (co_await find(1)).value_or("none") + " ";
        // The exception doesn't reach the caller, which gets an empty result and goes on.
        steps += (co_await find(-1)).value_or("none") + " ";
        co_await find(2); // the owner is destroyed while this waits
    });
    EXPECT_EQ(steps, "0 ");
    Frames(1);
    EXPECT_EQ(steps, "0 1 none ");
    owner.Object().Destroy();
    Frames(1);
    EXPECT_FALSE(running.IsRunning());
}

TEST_F(RoutineTest, EndsWhenItsObjectIsDeactivatedOrDestroyed) {
    struct Guard {
        std::string& steps;
        ~Guard() { steps += "released "; }
    };
    const auto start = [&] {
        owner.StartRoutine([&]() -> Routine {
            // The guard is destroyed together with the coroutine's variables, so "released" marks
            // the moment at which the routine is freed.
            const Guard guard{steps};
            co_await NextFrame();
            steps += "never ";
        });
    };
    start();
    owner.SetEnabled(false); // doesn't end the routine; an inactive object does
    owner.Object().SetActive(false);
    EXPECT_EQ(steps, "released ");
    start(); // ignored: the object is inactive
    owner.Object().SetActive(true);
    start();
    owner.Object().Destroy();
    // Destroy() only marks the object; the second routine is released when RemoveDestroyed() runs.
    EXPECT_EQ(steps, "released ");
    app.scenes.RemoveDestroyed();
    EXPECT_EQ(steps, "released released ");
}

TEST_F(RoutineTest, DoesNotContinueAfterItsObjectIsDestroyed) {
    for (int i = 0; i < 2; ++i)
        owner.StartRoutine([this, i]() -> Routine {
            if (i == 0)
                co_await NextFrame();
            else
                co_await EndOfFrame();
            steps += "never ";
        });
    owner.Object().Destroy(); // the object exists until the end of the frame, but references to it are empty at once
    Frames(1);
    EXPECT_EQ(steps, "");
}

TEST_F(RoutineTest, ErrorEndsItAndItsCallerContinues) {
    const auto broken = []() -> Routine {
        co_await NextFrame();
        throw std::runtime_error("broken routine");
    };
    const auto handle = owner.StartRoutine(broken);
    owner.StartRoutine([&]() -> Routine {
        // Awaiting a handle also continues after a failure, which the handle then reports.
        // Awaiting the routine directly returns false instead.
        co_await handle;
        steps += handle.HasFailed() ? "failed " : "";
        if (!co_await broken()) steps += "inner failed ";
    });
    Frames(3);
    EXPECT_EQ(steps, "failed inner failed ");
}

TEST_F(RoutineTest, CanStopItselfAtItsNextWait) {
    RoutineHandle self;
    // The first wait is needed: the routine starts running inside Start(), before self has been
    // assigned.
    self = app.scenes.routines.Start([&]() -> Routine {
        co_await EndOfFrame();
        self.Stop();
        steps += "on ";
        co_await EndOfFrame();
        steps += "never ";
    });
    Frames(3);
    EXPECT_EQ(steps, "on ");
    EXPECT_FALSE(self.IsRunning());
}

TEST_F(RoutineTest, OwnRoutineEndsWithItsOwnerOrTheNextStart) {
    const auto routine = std::make_unique<OwnRoutine>();
    routine->Start([this] { return Count("a"); });
    // Ends the first routine, so its "a1" doesn't appear.
    routine->Start([this] { return Count("b"); });
    Frames(1);
    EXPECT_EQ(steps, "a0 b0 b1 ");
    // The temporary OwnRoutine is destroyed at the end of this statement, so this routine gets no
    // further than "c0".
    std::make_unique<OwnRoutine>()->Start([this] { return Count("c"); });
    Frames(5);
    EXPECT_EQ(steps, "a0 b0 b1 c0 b2 ");
    EXPECT_FALSE(routine->IsRunning());
}

TEST_F(RoutineTest, StoppedClockDelaysScaledWaitsOnly) {
    app.clock.SetScale(0);
    owner.StartRoutine([&]() -> Routine {
        co_await RealSeconds(0.2);
        steps += "real ";
        co_await Seconds(0.1);
        steps += "scaled ";
    });
    Frames(10);
    EXPECT_EQ(steps, "real ");
}

TEST_F(RoutineTest, PausedTimeDoesNotCountForWaits) {
    owner.StartRoutine(Count("a"));
    app.Pause();
    const double resumedAt = app.clock.RealSinceStart();
    app.Resume();
    app.RunFrame();
    // No frame ran before the pause, so the unscaled time is that of the last frame, which may not
    // be longer than the time since Resume().
    EXPECT_LE(app.clock.UnscaledNow(), app.clock.RealSinceStart() - resumedAt)
        << "the pause must not count as time of a frame";
    Frames(2);
    EXPECT_EQ(steps, "a0 a1 ");
    Frames(1);
    EXPECT_EQ(steps, "a0 a1 a2 ");
}

TEST_F(RoutineTest, WaitsCanTimeOut) {
    bool isOpen = false;
    int asked = 0;
    owner.StartRoutine([&]() -> Routine {
        const auto isDoorOpen = [&] {
            ++asked;
            return isOpen;
        };
        // Milliseconds between two checks, and until it gives up.
        steps += co_await WaitUntil(isDoorOpen, 250, 450) ? "in " : "late ";
        steps += co_await WaitUntil(isDoorOpen) ? "in " : "late ";
        // The door is still open, and a limit of 0 means giving up at once, not waiting without a
        // limit.
        steps += co_await WaitWhile(isDoorOpen, 25, 0) ? "out " : "late ";
    });
    Frames(6);
    EXPECT_EQ(steps, "late ");
    // A check in each frame would ask more than five times. With 250 ms between checks, the first
    // wait asks at 0 and 0.3 seconds and gives up at 0.5, where the second wait begins.
    EXPECT_LE(asked, 5);
    isOpen = true;
    Frames(2);
    EXPECT_EQ(steps, "late in late ");
}
