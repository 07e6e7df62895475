/*
 * Checks when the scheduler makes its calls. Nothing runs by itself: a test schedules `count` or a
 * function of its own, then runs single frames of a chosen length with `CallsIn` and compares how
 * many calls each frame made. The returned tasks and connections must be kept, as they pause,
 * replace or end the calls.
 */
#include "sdk/time/Scheduler.h"

#include "engine/time/Clock.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/time/ThreadDispatcher.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Modules::General;

namespace {

struct SchedulerTest : testing::Test {
    TestApplication application;
    ServiceRoot services;
    Scheduler& scheduler = Scheduler::Instance();
    int calls = 0;
    const Scheduler::Method count = [this] { ++calls; };

    // Returns only the calls of this frame, so one counter serves several steps of a test.
    int CallsIn(double seconds) {
        const int before = calls;
        application.RunFrame(seconds);
        return calls - before;
    }
};

} // namespace

TEST_F(SchedulerTest, RepeatedCallsCatchUpAfterALongFrame) {
    EXPECT_EQ(&scheduler, &Scheduler::Instance());
    auto task = scheduler.ScheduleMethod(count, 0.5f);
    // Calls are due at 0.5 and 1.0 s. This frame makes the first, the next at 1.21 s makes up for
    // the second, and at 1.22 s none is due. The third is due at 1.5 s, which leaves 0.28 s.
    EXPECT_EQ(CallsIn(1.2), 1) << "two calls are due, but each frame must make only one";
    EXPECT_EQ(task.GetRemainingTime(), 0);
    EXPECT_EQ(CallsIn(0.01), 1);
    EXPECT_EQ(CallsIn(0.01), 0);
    EXPECT_NEAR(task.GetRemainingTime(), 0.28, 0.001);

    task.SetPaused(true);
    EXPECT_EQ(CallsIn(9), 0);
    task.SetPaused(false);
    // The 9 s of the pause don't count, so the 0.28 s left before it are over within this frame.
    EXPECT_EQ(CallsIn(0.3), 1);

    task = scheduler.ScheduleMethod(count); // every frame; replaces the old task
    for (int i = 0; i < 3; ++i) EXPECT_EQ(CallsIn(0.5), 1);
}

TEST_F(SchedulerTest, DelayedCallRunsOnceOnItsClock) {
    Base::Connections connections;
    connections += scheduler.CallMethodWithDelay(count, 1);
    connections += scheduler.CallMethodWithDelay(count, 1, SchedulerTime::Real);
    // Stops the scaled clock. The first second thus runs only the call on real time, and the other
    // waits until the scale is 1 again.
    application.clock.SetScale(0);
    EXPECT_EQ(CallsIn(1), 1);
    application.clock.SetScale(1);
    EXPECT_EQ(CallsIn(1), 1);
    EXPECT_EQ(CallsIn(5), 0);

    connections += scheduler.CallMethodWithDelay(count, 1);
    connections.Clear();
    EXPECT_EQ(CallsIn(5), 0) << "the call must end with its connection";
}

TEST_F(SchedulerTest, TasksOfAGroupArePausedTogether) {
    SchedulerTasks tasks;
    tasks += scheduler.ScheduleMethod(count);
    tasks += scheduler.CallMethodWithDelay(count, 1);
    tasks.SetPaused(true);
    EXPECT_EQ(CallsIn(5), 0);
    tasks.SetPaused(false);
    // The delayed call still needs its full second, since the 5 s passed during the pause. It runs
    // in this frame together with the call of every frame.
    EXPECT_EQ(CallsIn(1), 2);
    tasks.Clear();
    EXPECT_EQ(CallsIn(1), 0);
}

TEST_F(SchedulerTest, CallsMayThrowDisconnectAndScheduleOthers) {
    SchedulerTask other;
    auto failing = scheduler.CallMethodWithDelay([&] {
        other.Disconnect();
        other = scheduler.CallMethodWithDelay(count);
        throw std::runtime_error("not my day");
    });
    other = scheduler.CallMethodWithDelay([&] { ADD_FAILURE() << "this call was disconnected before its turn"; });
    auto last = scheduler.CallMethodWithDelay(count);
    // All three calls are due in this frame. The first disconnects the second, puts a new call in
    // its place and throws. The last must run all the same, and the new one must wait for the next
    // frame.
    EXPECT_EQ(CallsIn(0.1), 1);
    EXPECT_EQ(CallsIn(0.1), 1);
    EXPECT_EQ(CallsIn(0.1), 0);
}

TEST_F(SchedulerTest, CallsScheduledByOtherThreadsRunOnTheMainThread) {
    // Has its full size from the start, so each thread can write its own element without moving
    // the others.
    std::vector<SchedulerTask> tasks(4);
    std::thread::id calledOn;
    std::vector<std::thread> threads;
    for (auto& task : tasks)
        threads.emplace_back([&] {
            task = scheduler.CallMethodWithDelay([&] {
                ++calls;
                calledOn = std::this_thread::get_id();
            });
        });
    for (auto& thread : threads) thread.join();
    // The counter and the thread id need no lock: the threads have ended, and the calls run within
    // this frame on the test's own thread.
    EXPECT_EQ(CallsIn(0.02), 4);
    EXPECT_EQ(calledOn, std::this_thread::get_id());
    EXPECT_TRUE(ThreadDispatcher::IsMainThread());
    std::thread([] {
        ThreadDispatcher::CheckThreadAttach([] { EXPECT_FALSE(ThreadDispatcher::IsMainThread()); });
    }).join();
    EXPECT_EQ(CallsIn(0.02), 0);
}
