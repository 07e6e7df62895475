#pragma once

#include "sdk/services/EventAggregator.h"

namespace Modules::General {

/// Static access to the event bus of the running application.
class EventDispatcher {
public:
    template <class Event>
    static void Dispatch(const Event& event) {
        Aggregator().PublishEventAsync(event);
    }
    template <class Event, class Handler>
    static Base::Connection Subscribe(Handler handler) {
        return Aggregator().AddSubscriber<Event>(std::move(handler));
    }

private:
    static EventAggregator& Aggregator();
};

} // namespace Modules::General
