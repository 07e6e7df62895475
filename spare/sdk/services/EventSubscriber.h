#pragma once

#include "sdk/services/EventAggregator.h"

namespace Modules::General {

/// Subscribes one object to several events. The object needs an overload `OnHandleEventAsync(event)` for each:
/// `connections = AddSubscriber<Rain, Snow>(events, roof);`. If the same object subscribes again, the new subscription
/// replaces the old one. The game's own code subscribes with functions instead.
template <class... Events, class Subscriber>
Base::Connections AddSubscriber(EventAggregator& events, Subscriber& subscriber) {
    Base::Connections connections;
    ((connections += events.AddSubscriber<Events>(
          [&subscriber](const Events& event) { return subscriber.OnHandleEventAsync(event); }, &subscriber)),
     ...);
    return connections;
}

} // namespace Modules::General
