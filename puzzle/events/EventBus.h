#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "base/TypeKey.h"
#include "puzzle/events/EventStream.h"

#include <memory>
#include <utility>

namespace Puzzle {

/// Delivers events of a game to views and rules, at the end of the tick in which they were fired. Any copyable struct
/// can be an event. A const bus only allows subscribing.
class EventBus {
public:
    EventBus();
    EventBus(const EventBus&) = delete;

    template <class Event>
    void FireEvent(Event event) {
        events.Put({Base::TypeKey::Of<Event>(), std::make_shared<const Event>(std::move(event))});
    }

    /// Subscribes to events of exactly this type.
    template <class Event>
    Base::Connection Subscribe(std::function<void(const Event&)> handler) const {
        return Add(Base::TypeKey::Of<Event>(),
                   [handler = std::move(handler)](const void* event) { handler(*static_cast<const Event*>(event)); });
    }

    /// True if anything has subscribed to this type of event. Check it before building an expensive event.
    template <class Event>
    bool HasSubscribers() const {
        return HasSubscribers(Base::TypeKey::Of<Event>());
    }

    /// Delivers the events in the order in which they were fired. Events that handlers fire follow in the next tick.
    void Tick();

private:
    class Subscribers;
    struct Fired {
        Base::TypeKey type;
        std::shared_ptr<const void> event;
    };

    Base::Connection Add(Base::TypeKey type, std::function<void(const void*)> handler) const;
    bool HasSubscribers(Base::TypeKey type) const;

    std::shared_ptr<Subscribers> subscribers;
    EventStream<Fired> events;
};

} // namespace Puzzle
