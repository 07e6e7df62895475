#pragma once

#include "base/Signal.h"
#include "base/TypeKey.h"
#include "engine/time/Routine.h"

#include <algorithm>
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

/// Hands events to whoever asked for their exact type, without the two knowing each other. On the main thread only.
class EventAggregator {
public:
    /// A handler that takes its time starts a routine and returns its handle.
    template <class Event, class Handler>
    Base::Connection AddSubscriber(Handler handler) {
        return subscribers[Base::TypeKey::Of<Event>()].Subscribe(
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
        const auto found = subscribers.find(Base::TypeKey::Of<Event>());
        if (found != subscribers.end()) found->second.Raise(&event, handling);
        return handling;
    }

    bool HasSubscribers() const {
        return std::ranges::any_of(subscribers, [](auto& ofType) { return ofType.second.HasHandlers(); });
    }

private:
    std::unordered_map<Base::TypeKey, Base::Signal<const void*, EventHandling&>> subscribers;
};

} // namespace Modules::General
