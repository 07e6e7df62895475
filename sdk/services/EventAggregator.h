#pragma once

#include "base/Signal.h"
#include "base/TypeKey.h"

#include <algorithm>
#include <unordered_map>

namespace Modules::General {

/// Hands events to whoever asked for their exact type, without the two knowing each other. On the main thread only.
class EventAggregator {
public:
    template <class Event>
    Base::Connection AddSubscriber(std::function<void(const Event&)> handler) {
        return subscribers[Base::TypeKey::Of<Event>()].Subscribe(
            [handler = std::move(handler)](const void* event) { handler(*static_cast<const Event*>(event)); });
    }

    /// An exception of a subscriber ends this publication and reaches the publisher.
    template <class Event>
    void PublishEvent(const Event& event) const {
        const auto found = subscribers.find(Base::TypeKey::Of<Event>());
        if (found != subscribers.end()) found->second.Raise(&event);
    }

    bool HasSubscribers() const {
        return std::ranges::any_of(subscribers, [](auto& ofType) { return ofType.second.HasHandlers(); });
    }

private:
    std::unordered_map<Base::TypeKey, Base::Signal<const void*>> subscribers;
};

} // namespace Modules::General
