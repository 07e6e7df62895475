/*
 * Checks that events reach only the subscribers of their type, that a subscription ends with its
 * connection, and that a publisher can wait for its handlers. EventDispatcher is used through
 * static calls while a ServiceRoot exists, whereas EventAggregator is tested as an object of its
 * own, first from several threads and then with handlers that run over many frames.
 */
#include "engine/scene/Scenes.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/ChangeSoundStateEvent.h"
#include "sdk/store/Store.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Modules;

TEST(EventDispatcher, CallsSubscribersUntilTheyDisconnect) {
    General::ServiceRoot root;
    std::string reasons;
    Base::Connections connections;
    connections += General::EventDispatcher::Subscribe<General::ChangeSoundStateEvent>(
        [&](auto& event) { reasons += event.Reason; });
    // An event of another type, which must not reach the subscriber.
    General::EventDispatcher::Dispatch(General::PrivacyFirstGdprPopupReadyToShow());
    General::EventDispatcher::Dispatch(General::ChangeSoundStateEvent{true, "ad"});
    connections.Clear();
    General::EventDispatcher::Dispatch(General::ChangeSoundStateEvent{false, "ad"});
    EXPECT_EQ(reasons, "ad");
}

TEST(EventAggregator, CanBeUsedFromAllThreads) {
    auto events = std::make_unique<General::EventAggregator>();
    int calls = 0; // without a lock: handlers run one at a time
    Base::Connection listener = events->AddSubscriber<General::PurchasesListUpdated>([&](auto&) { ++calls; });
    {
        // The threads join when this block ends, so `calls` is read only after all of them have
        // finished.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] {
                for (int time = 0; time < 100; ++time) {
                    // Lives for one pass of the loop, so subscribing and disconnecting overlap
                    // with the events of other threads.
                    const auto connection =
                        events->AddSubscriber<General::PurchasesListUpdated>([&](auto&) { ++calls; });
                    events->PublishEventAsync(General::PurchasesListUpdated());
                }
            });
    }
    // Each of the 400 events reaches at least `listener` and the thread's own handler, which makes
    // 800 calls. Handlers of other threads may add more.
    EXPECT_GE(calls, 2 * 4 * 100);
    listener.Disconnect();
    EXPECT_EQ(events->SubscribersCount(), 0u);
    listener = events->AddSubscriber<General::PurchasesListUpdated>([](auto&) {});
    events.reset();
    EXPECT_FALSE(listener.IsConnected());
}

TEST(EventAggregator, PublisherCanWaitForAllSubscribers) {
    TestApplication application;
    General::EventAggregator events;
    std::string calls;
    Base::Connections connections;
    const auto subscribe = [&](double seconds) {
        connections += events.AddSubscriber<General::PurchasesListUpdated>([&calls, seconds](auto&) {
            // Returning the started routine is what lets the publisher wait for it.
            return Engine::App().scenes.routines.Start([&calls, seconds]() -> Engine::Routine {
                co_await Engine::Seconds(seconds);
                calls += std::to_string(int(seconds));
                if (seconds > 2) throw std::runtime_error("too late");
            });
        });
    };
    const auto publish = [&] {
        application.scenes.routines.Start([&]() -> Engine::Routine {
            const bool hasSucceeded = co_await events.PublishEventAsync(General::PurchasesListUpdated());
            calls += hasSucceeded ? " done " : " failed ";
        });
        // Runs 4 seconds, longer than the slowest handler with its 3.
        for (int i = 0; i < 8; ++i) application.RunFrame(0.5);
    };
    publish();
    subscribe(2);
    subscribe(1);
    publish();
    subscribe(3);
    publish();
    // Without subscribers the wait succeeds at once. The handler of 1 second finishes before that
    // of 2, hence "12" each time, and the one that throws turns the result to failed only after
    // all have run.
    EXPECT_EQ(calls, " done 12 done 123 failed ");
}
