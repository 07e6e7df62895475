#pragma once

#include "sdk/services/EventAggregator.h"

namespace Modules::General {

/// For who handles several events with one object, which has an `OnHandleEventAsync(event)` for each:
/// `connections = AddSubscriber<Rain, Snow>(events, roof);`. Who subscribes again hears each once, as long as the
/// newest connections last. The game's own subscribe with functions.
template <class... Events, class Subscriber>
Base::Connections AddSubscriber(EventAggregator& events, Subscriber& subscriber) {
    Base::Connections connections;
    ((connections += events.AddSubscriber<Events>(
          [&subscriber](const Events& event) { return subscriber.OnHandleEventAsync(event); }, &subscriber)),
     ...);
    return connections;
}

} // namespace Modules::General
