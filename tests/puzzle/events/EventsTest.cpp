/*
 * Tests the classes that put work off until a later call: EventBus until Tick, the streams until
 * Process, and ActionScheduler until Update has covered the delay. What a handler or action adds
 * to the bus, the scheduler or the event stream during such a call waits for the next one.
 * Failures differ: the bus reports them through Debug::OnException and goes on, while the streams
 * throw to their caller and continue at the next Process.
 */
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/events/ActionScheduler.h"
#include "puzzle/events/EventBus.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using namespace Puzzle;

namespace {

struct Tapped {
    int cell;
};
// Derives from Tapped to show that a handler of the base type isn't called for it.
struct TappedTwice : Tapped {};

} // namespace

TEST(EventBus, DeliversEventsOfTheExactTypeAtTheEndOfTheTick) {
    EventBus bus;
    std::string handled;
    EXPECT_FALSE(bus.HasSubscribers<Tapped>());
    const auto tapped =
        bus.Subscribe<Tapped>([&](const Tapped& e) { handled += "tap" + std::to_string(e.cell) + " "; });
    const auto twice = bus.Subscribe<TappedTwice>([&](const TappedTwice& e) {
        handled += "twice" + std::to_string(e.cell) + " ";
        // This event is fired while the bus is handling others, so it is delivered in the next
        // tick.
        bus.FireEvent(Tapped{9});
    });
    EXPECT_TRUE(bus.HasSubscribers<Tapped>());
    bus.FireEvent(Tapped{1});
    bus.FireEvent(TappedTwice{{2}});
    bus.FireEvent(Tapped{3});
    EXPECT_EQ(handled, "");
    bus.Tick();
    EXPECT_EQ(handled, "tap1 twice2 tap3 ");
    handled.clear();
    bus.Tick();
    EXPECT_EQ(handled, "tap9 ");
}

TEST(EventBus, HandlersMayFailOrUnsubscribe) {
    EventBus bus;
    std::string handled, log;
    const auto logging = Debug::OnException.Subscribe([&](const std::exception& e) { log += e.what(); });
    Base::Connection second;
    const auto listen = [&](char name) {
        // The name is captured by value, because the parameter is gone by the time the handler
        // runs.
        return bus.Subscribe<Tapped>([&handled, name](const Tapped&) { handled += name; });
    };
    auto first = bus.Subscribe<Tapped>([&](const Tapped&) {
        // The connection is captured by reference and assigned further below. Handler 2 is cut off
        // before its turn in the same tick, so it never runs.
        second.Disconnect();
        throw std::runtime_error("broken handler");
    });
    second = listen('2');
    const auto third = listen('3'), fourth = listen('4');
    bus.FireEvent(Tapped{});
    bus.Tick();
    EXPECT_EQ(handled, "34");
    EXPECT_EQ(log, "broken handler");

    // The last handlers take the places of removed ones, which changes the order of calls.
    handled.clear();
    first.Disconnect();
    const auto fifth = listen('5');
    bus.FireEvent(Tapped{});
    bus.Tick();
    // Callers can't rely on the order of subscription: handler 5 came last but runs before 3.
    EXPECT_EQ(handled, "453");
}

TEST(ActionScheduler, RunsDueActionsLatestFirst) {
    ActionScheduler scheduler;
    std::string runs;
    const auto add = [&](const char* id, int delay) {
        scheduler.AddAction(id, DeltaTime(delay), [&runs, id] { runs += id; });
    };
    add("A", 100);
    add("B", 50);
    add("C", 100);
    scheduler.Update(DeltaTime(60));
    EXPECT_EQ(runs, "B");
    // A and C have 40 left after the first update. Adding A again replaces the waiting one and
    // makes it the newest, so at 100 it runs once, and before C.
    add("A", 40);
    scheduler.Update(DeltaTime(40));
    EXPECT_EQ(runs, "BAC");
    EXPECT_TRUE(scheduler.IsEmpty());
}

TEST(ActionScheduler, ActionsMayAddAndRemoveOthers) {
    ActionScheduler scheduler;
    int runs = 0;
    // Was added first and so would run last, but "again" removes it before its turn. A single run
    // of it would add 100.
    scheduler.AddAction("never", DeltaTime(0), [&] { runs += 100; });
    std::function<void()> again = [&] {
        ++runs;
        scheduler.RemoveAction("never");
        scheduler.AddAction("again", DeltaTime(0), again);
    };
    scheduler.AddAction("again", DeltaTime(0), again);
    // Even a long update runs the action once. If an action added with no delay ran in the same
    // update, this one would never let it end.
    scheduler.Update(DeltaTime(1000));
    EXPECT_EQ(runs, 1);
    scheduler.Update(DeltaTime(0));
    EXPECT_EQ(runs, 2);
}

TEST(ActionStream, ContinuesAfterAFailedAction) {
    ActionStream stream;
    std::string runs;
    stream.Put([&] { runs += "a"; });
    stream.Put([&] {
        // Is put behind b and c, which are already waiting, and is kept although the action around
        // it fails.
        stream.Put([&] { runs += "d"; });
        throw std::runtime_error("broken action");
    });
    for (const char* run : {"b", "c"}) stream.Put([&runs, run] { runs += run; });
    EXPECT_THROW(stream.Process(), std::runtime_error);
    stream.Process();
    EXPECT_EQ(runs, "abcd");
}

TEST(EventStream, HandlesEventsInBatches) {
    std::string handled;
    // The handler needs the stream, which doesn't exist yet when the lambda is written, so it goes
    // through a pointer that is set afterwards.
    DistinctEventStream<int>* self = nullptr;
    DistinctEventStream<int> stream([&](int event) {
        handled += std::to_string(event);
        self->Put(event + 1);
        if (event == 2) throw std::runtime_error("broken handler");
    });
    self = &stream;
    // Equal events that wait together are handled once, so the first batch is a single 1. It puts
    // in 2 for the next batch.
    for (int event : {1, 1, 1}) stream.Put(event);
    stream.Process();
    EXPECT_EQ(handled, "1");
    EXPECT_THROW(stream.Process(), std::runtime_error);
    stream.Process();
    stream.Process();
    EXPECT_EQ(handled, "1234") << "an event whose handler has failed must not be handled again";
}
