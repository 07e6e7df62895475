/*
 * Checks how signals behave when their handlers interfere with them: by subscribing,
 * disconnecting, throwing or destroying the signal while it is being raised. Handlers append to a
 * text or raise a counter, which shows who was called and in which order. The Connection objects
 * are kept in variables because the tests use them to end or query a subscription.
 */
#include "base/Signal.h"

#include "base/SharedSignal.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using Base::Connection;
using Base::Signal;

TEST(Signal, RaiseSkipsSubscribersAddedOrDisconnectedMeanwhile) {
    Signal<int> signal;
    std::string calls;
    Connection second, late;
    const auto first = signal.Subscribe([&](int n) {
        calls += "a" + std::to_string(n);
        second.Disconnect();
        // Added during the first raise, this handler is first heard in the second one. The
        // condition keeps the second raise from subscribing it again.
        if (!late.IsConnected()) late = signal.Subscribe([&](int) { calls += "late"; });
    });
    second = signal.Subscribe([&](int) { calls += "never"; });
    const auto third = signal.Subscribe([&](int) { calls += "c"; });
    const auto once = signal.SubscribeOnce([&](int) { calls += "once"; });

    signal.Raise(1);
    EXPECT_EQ(calls, "a1conce");
    calls.clear();
    signal.Raise(2);
    // "once" is gone after its first call, and `second` was disconnected before its turn came.
    EXPECT_EQ(calls, "a2clate");
}

TEST(Signal, CanBeDestroyedDuringRaise) {
    auto signal = std::make_unique<Signal<>>();
    int calls = 0;
    const auto a = signal->Subscribe([&] {
        // The signal is deleted while its own Raise() is running. The remaining handler must still
        // be called, and its connection must then know that the signal is gone.
        signal.reset();
        ++calls;
    });
    const auto b = signal->Subscribe([&] { ++calls; });
    signal->Raise();
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(b.IsConnected());
}

TEST(Signal, KeepsOneHandlerPerKey) {
    Signal<> signal;
    std::string calls;
    const int key = 0;
    const auto a = signal.SubscribeAs(&key, [&] { calls += "old"; });
    // The address of `key` identifies the subscriber, so the second handler takes the place of the
    // first.
    const auto b = signal.SubscribeAs(&key, [&] { calls += "new"; });
    signal.Raise();
    EXPECT_EQ(calls, "new");
}

TEST(Signal, GuardedRaiseGoesOnAfterAnError) {
    Signal<> signal;
    int errors = 0, calls = 0;
    const auto a = signal.Subscribe([] { throw std::runtime_error("broken handler"); });
    const auto b = signal.Subscribe([&] { ++calls; });
    EXPECT_THROW(signal.Raise(), std::runtime_error);
    // The first handler throws before the second one is reached. RaiseGuarded() below reports the
    // error to its callback and goes on.
    EXPECT_EQ(calls, 0);
    signal.RaiseGuarded([&] { ++errors; });
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(errors, 1);
}

TEST(SharedSignal, HandlerMayOwnAnotherSubscription) {
    Base::SharedSignal<> signal;
    Connection outer =
        signal.Subscribe([inner = std::make_shared<Connection>(signal.Subscribe([] {}))] { EXPECT_TRUE(inner); });
    signal.Raise();
    outer.Disconnect(); // destroys the handler, which ends the inner subscription
    EXPECT_FALSE(signal.HasHandlers());
}

TEST(Connections, KeepOnlyLiveSubscriptions) {
    Signal<> signal;
    int calls = 0;
    Base::Connections connections;
    for (int i = 0; i < 100; ++i) {
        connections += signal.Subscribe([&] { ++calls; });
        connections += signal.SubscribeOnce([&] { ++calls; });
        const int before = calls;
        signal.Raise();
        EXPECT_EQ(calls - before, i + 2); // i + 1 permanent handlers and the one that is called once
    }
    // The handlers subscribed once ended with their call, so the 100 permanent ones are left to be
    // removed.
    connections.Clear();
    EXPECT_FALSE(signal.HasHandlers());
}

TEST(Question, AsksEverySubscriber) {
    Base::Question<int> question;
    int asked = 0;
    const auto a = question.Subscribe([&](int n) {
        ++asked;
        return n > 1;
    });
    const auto b = question.Subscribe([&](int) {
        ++asked;
        return false;
    });
    EXPECT_FALSE(question.Ask(1));
    EXPECT_TRUE(question.Ask(2));
    // Two questions to two subscribers: a "yes" from the first must not keep the second from being
    // asked.
    EXPECT_EQ(asked, 4);
}
