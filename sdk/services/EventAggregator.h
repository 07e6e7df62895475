#pragma once

#include "base/Signal.h"
#include "base/TypeKey.h"
#include "engine/time/Routine.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <mutex>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace Modules::General {

/// What the subscribers of an event still do about it. A routine can await their end, and learns whether all went well;
/// who doesn't care drops it.
class EventHandling final : public Engine::RoutineWait {
public:
    bool Begin(const Engine::Clock& clock) override { return IsOver(clock); }
    bool IsOver(const Engine::Clock&) override { return std::ranges::none_of(work, &Engine::RoutineHandle::IsRunning); }
    bool await_resume() const { return std::ranges::none_of(work, &Engine::RoutineHandle::HasFailed); }

private:
    friend class EventAggregator;
    std::vector<Engine::RoutineHandle> work;
};

/// Hands events to whoever asked for their exact type, without the two knowing each other. On any thread: a subscriber
/// is called on the publisher's, while no other one changes or publishes anything. Only those on the main thread may
/// start a routine.
class EventAggregator {
public:
    /// A handler that takes its time starts a routine and returns its handle. One of the same subscriber, where he is
    /// named, takes the place of the first. An empty function hears nothing.
    template <class Event, class Handler>
    Base::Connection AddSubscriber(Handler handler, const void* subscriber = nullptr) {
        if constexpr (requires { handler.operator bool(); })
            if (!handler) return {};
        return subscribers->Add(
            Base::TypeKey::Of<Event>(), subscriber,
            [handler = std::move(handler)](const void* data, EventHandling& handling) {
                const Event& event = *static_cast<const Event*>(data);
                if constexpr (std::is_same_v<std::invoke_result_t<const Handler&, const Event&>, Engine::RoutineHandle>)
                    handling.work.push_back(handler(event));
                else
                    handler(event);
            });
    }

    /// An exception of a subscriber ends this publication and reaches the publisher.
    template <class Event>
    EventHandling PublishEventAsync(const Event& event) const {
        EventHandling handling;
        const auto kept = subscribers; // they may destroy this
        kept->Publish(Base::TypeKey::Of<Event>(), &event, handling);
        return handling;
    }

    std::size_t SubscribersCount() const { return subscribers->Count(); }

private:
    /// A subscription may end on another thread, and later than the aggregator.
    class Subscribers final : public Base::SignalHandlers, public std::enable_shared_from_this<Subscribers> {
    public:
        using Signal = Base::Signal<const void*, EventHandling&>;

        Base::Connection Add(Base::TypeKey event, const void* subscriber, Signal::Handler handler) {
            const std::lock_guard guard(mutex);
            Signal& signal = signals[event];
            auto subscription =
                subscriber ? signal.SubscribeAs(subscriber, std::move(handler)) : signal.Subscribe(std::move(handler));
            if (subscriber) std::erase_if(subscriptions, [](auto& entry) { return !entry.second.IsConnected(); });
            subscriptions[++lastId] = std::move(subscription);
            return {weak_from_this(), lastId};
        }
        void Publish(Base::TypeKey event, const void* data, EventHandling& handling) const {
            const std::lock_guard guard(mutex);
            if (const auto found = signals.find(event); found != signals.end()) found->second.Raise(data, handling);
        }
        std::size_t Count() const {
            const std::lock_guard guard(mutex);
            return subscriptions.size();
        }
        void Remove(std::uint64_t id) override {
            const std::lock_guard guard(mutex);
            const auto ended = subscriptions.extract(id); // its handler may end others
        }
        bool Has(std::uint64_t id) const override {
            const std::lock_guard guard(mutex);
            return subscriptions.contains(id);
        }

    private:
        mutable std::recursive_mutex mutex; // subscribers may publish, come and go
        std::unordered_map<Base::TypeKey, Signal> signals;
        std::unordered_map<std::uint64_t, Base::Connection> subscriptions;
        std::uint64_t lastId = 0;
    };
    const std::shared_ptr<Subscribers> subscribers = std::make_shared<Subscribers>();
};

} // namespace Modules::General
