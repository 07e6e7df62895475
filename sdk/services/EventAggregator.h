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

/// Routines that the subscribers of an event have started. A routine can await their end with `co_await`, which returns
/// false if one of them has failed. Can be ignored.
class EventHandling final : public Engine::RoutineWait {
public:
    bool Begin(const Engine::Clock& clock) override { return IsOver(clock); }
    bool IsOver(const Engine::Clock&) override { return std::ranges::none_of(work, &Engine::RoutineHandle::IsRunning); }
    bool await_resume() const { return std::ranges::none_of(work, &Engine::RoutineHandle::HasFailed); }

private:
    friend class EventAggregator;
    std::vector<Engine::RoutineHandle> work;
};

/// Event bus: passes events to all handlers that have subscribed to exactly this type. Thread-safe: handlers run on the
/// thread of the publisher, and only one thread at a time publishes or subscribes. Only handlers on the main thread may
/// start a routine.
class EventAggregator {
public:
    /// Handlers that take longer start a routine and return its RoutineHandle (see EventHandling). If `subscriber` is
    /// given, its earlier handler of this event is replaced. An empty std::function is ignored.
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

    /// Calls all handlers. If one throws, the others are not called, and the exception reaches the caller.
    template <class Event>
    EventHandling PublishEventAsync(const Event& event) const {
        EventHandling handling;
        const auto kept = subscribers; // a handler may destroy this object
        kept->Publish(Base::TypeKey::Of<Event>(), &event, handling);
        return handling;
    }

    std::size_t SubscribersCount() const { return subscribers->Count(); }

private:
    /// Shared with the connections, which may end on other threads, and after the aggregator.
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
            const auto ended = subscriptions.extract(id); // destroyed last: the handler may own other connections
        }
        bool Has(std::uint64_t id) const override {
            const std::lock_guard guard(mutex);
            return subscriptions.contains(id);
        }

    private:
        mutable std::recursive_mutex mutex; // recursive: handlers may publish and subscribe
        std::unordered_map<Base::TypeKey, Signal> signals;
        std::unordered_map<std::uint64_t, Base::Connection> subscriptions;
        std::uint64_t lastId = 0;
    };
    const std::shared_ptr<Subscribers> subscribers = std::make_shared<Subscribers>();
};

} // namespace Modules::General
