#pragma once

#include "sdk/services/EventAggregator.h"

namespace Modules::General {

/// The events of the running application, from anywhere:
/// `connections += EventDispatcher::Subscribe<ChangeSoundStateEvent>([this](auto& event) { ... });`
class EventDispatcher {
public:
    template <class Event>
    static void Dispatch(const Event& event) {
        Aggregator().PublishEvent(event);
    }
    template <class Event>
    static Base::Connection Subscribe(std::function<void(const Event&)> handler) {
        return Aggregator().AddSubscriber<Event>(std::move(handler));
    }

private:
    static EventAggregator& Aggregator();
};

} // namespace Modules::General
