#pragma once

#include "base/Function.h"
#include "base/Signal.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace Base {

/// Thread-safe Signal: handlers can be added, removed and called on several threads at once, also from within handlers.
/// A Raise() that began before a Connection ended may still call the handler afterwards.
template <class... Message>
class SharedSignal final : public SignalHandlers {
public:
    using Handler = std::function<void(Message...)>;

    Connection Subscribe(Handler handler) {
        const std::lock_guard guard(mutex);
        Handlers next = *handlers;
        next.emplace_back(++lastId, std::move(handler));
        Replace(std::move(next));
        return {self, lastId};
    }

    void DisconnectAll() {
        std::shared_ptr<const Handlers> former; // destroyed without the lock: a handler may own a Connection to this
        const std::lock_guard guard(mutex);
        former = Replace({});
    }

    /// Calls the handlers in the order in which they subscribed, on the calling thread.
    void Raise(Message... message) const {
        if (!HasHandlers()) return;
        for (const auto current = Current(); auto& [id, handler] : *current) handler(message...);
    }

    bool HasHandlers() const { return hasHandlers.load(std::memory_order_relaxed); }

private:
    using Handlers = std::vector<std::pair<std::uint64_t, Handler>>;

    void Remove(std::uint64_t id) override {
        std::shared_ptr<const Handlers> former; // see DisconnectAll()
        const std::lock_guard guard(mutex);
        Handlers next = *handlers;
        std::erase_if(next, [&](const auto& slot) { return slot.first == id; });
        former = Replace(std::move(next));
    }
    bool Has(std::uint64_t id) const override {
        const auto current = Current();
        return std::any_of(current->begin(), current->end(), [&](const auto& slot) { return slot.first == id; });
    }

    std::shared_ptr<const Handlers> Current() const {
        const std::lock_guard guard(mutex);
        return handlers;
    }
    /// Returns the former list.
    std::shared_ptr<const Handlers> Replace(Handlers next) {
        hasHandlers = !next.empty();
        return std::exchange(handlers, std::make_shared<const Handlers>(std::move(next)));
    }

    mutable std::mutex mutex;
    std::shared_ptr<const Handlers> handlers = std::make_shared<Handlers>(); // replaced as a whole, never changed
    std::atomic<bool> hasHandlers = false;
    std::uint64_t lastId = 0;
    std::shared_ptr<SignalHandlers> self{this, [](SignalHandlers*) {}};
};

} // namespace Base
