#pragma once

#include "sdk/services/EventAggregator.h"

namespace Modules::General {

/// The events of the running application, from anywhere:
/// `connections += EventDispatcher::Subscribe<ChangeSoundStateEvent>([this](auto& event) { ... });`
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
