#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "base/TypeKey.h"
#include "puzzle/events/EventStream.h"

#include <memory>
#include <utility>

namespace Puzzle {

/// Tells views what has happened in a game, at the end of the tick in which it happened. Any copyable struct can be an
/// event. Whoever may only listen gets a const bus.
class EventBus {
public:
    EventBus();
    EventBus(const EventBus&) = delete;

    template <class Event>
    void FireEvent(Event event) {
        events.Put({Base::TypeKey::Of<Event>(), std::make_shared<const Event>(std::move(event))});
    }

    /// Handlers get events of exactly this type.
    template <class Event>
    Base::Connection Subscribe(std::function<void(const Event&)> handler) const {
        return Add(Base::TypeKey::Of<Event>(),
                   [handler = std::move(handler)](const void* event) { handler(*static_cast<const Event*>(event)); });
    }

    /// Whether anybody would get such an event. Spare yourself the making of the costly ones.
    template <class Event>
    bool IsHeard() const {
        return IsHeard(Base::TypeKey::Of<Event>());
    }

    /// Delivers the events in the order in which they were fired. What handlers fire comes with the next tick.
    void Tick();

private:
    class Subscribers;
    struct Fired {
        Base::TypeKey type;
        std::shared_ptr<const void> event;
    };

    Base::Connection Add(Base::TypeKey type, std::function<void(const void*)> handler) const;
    bool IsHeard(Base::TypeKey type) const;

    std::shared_ptr<Subscribers> subscribers;
    EventStream<Fired> events;
};

} // namespace Puzzle
