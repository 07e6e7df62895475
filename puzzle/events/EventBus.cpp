/*
 * Passes fired events from the stream to the handlers subscribed to their type key. Tick first
 * sweeps out ended subscribers and then processes the stream, which calls Deliver for each event.
 * A subscription that ends during delivery is only marked, so Deliver can go on walking its list.
 */
#include "puzzle/events/EventBus.h"

#include "puzzle/diagnostics/Debug.h"

#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <vector>

namespace Puzzle {

class EventBus::Subscribers final : public Base::SignalHandlers {
public:
    using Handler = std::function<void(const void*)>;

    std::uint64_t Add(Base::TypeKey type, Handler handler) {
        // Ids start at 1 and are unique across all types, so Remove and Has can search by id
        // alone.
        byType[type].push_back(std::make_unique<Subscriber>(++lastId, std::move(handler)));
        return lastId;
    }

    bool HasSubscribers(Base::TypeKey type) const {
        const auto found = byType.find(type);
        return found != byType.end() && !found->second.empty();
    }

    void Deliver(Base::TypeKey type, const void* event) {
        const auto found = byType.find(type);
        if (found == byType.end()) return;
        const List& list = found->second;
        // The count is taken first, so a handler subscribed during delivery does not get this
        // event. Adding may move the pointers in the list, but not the Subscriber objects they
        // own, so `subscriber` stays valid.
        for (std::size_t i = 0, count = list.size(); i < count; ++i) {
            const Subscriber& subscriber = *list[i];
            if (subscriber.hasEnded) continue;
            try {
                subscriber.handler(event);
            } catch (const std::exception& error) {
                Debug::Exception(error);
            }
        }
    }

    /// Removes ended subscribers. The last subscriber takes the place of a removed one.
    void Sweep() {
        if (ended.empty()) return;
        // Taken out first, because destroying a handler may call Remove, which appends to `ended`;
        // such entries wait for the next Sweep.
        for (const auto& [type, id] : std::exchange(ended, {})) {
            List& list = byType[type];
            // With subscribers 1, 2, 3 and 1 ended, the list becomes 3, 2, so calls need not
            // follow the order of subscription.
            std::swap(*Find(list, id), list.back());
            // Destroyed only at the end of the loop body, when the list no longer holds the
            // emptied pointer, which Find would dereference.
            const auto removed = std::move(list.back()); // destroying its handler may end further connections
            list.pop_back();
        }
    }

private:
    struct Subscriber {
        std::uint64_t id;
        Handler handler;
        bool hasEnded = false;
    };
    using List = std::vector<std::unique_ptr<Subscriber>>;

    static List::iterator Find(List& list, std::uint64_t id) {
        return std::find_if(list.begin(), list.end(), [&](const auto& subscriber) { return subscriber->id == id; });
    }

    void Remove(std::uint64_t id) override {
        for (auto& [type, list] : byType)
            if (const auto found = Find(list, id); found != list.end()) {
                (*found)->hasEnded = true; // not called again: what the handler refers to may be gone
                ended.emplace_back(type, id);
            }
    }

    bool Has(std::uint64_t id) const override {
        return std::any_of(byType.begin(), byType.end(), [&](const auto& entry) {
            return std::any_of(entry.second.begin(), entry.second.end(),
                               [&](const auto& subscriber) { return subscriber->id == id && !subscriber->hasEnded; });
        });
    }

    std::unordered_map<Base::TypeKey, List> byType;
    std::vector<std::pair<Base::TypeKey, std::uint64_t>> ended;
    std::uint64_t lastId = 0;
};

EventBus::EventBus()
    : subscribers(std::make_shared<Subscribers>()),
      events([this](const Fired& fired) { subscribers->Deliver(fired.type, fired.event.get()); }) {}

// Can be const because the constness of the bus does not extend to what `subscribers` points to.
Base::Connection EventBus::Add(Base::TypeKey type, std::function<void(const void*)> handler) const {
    return {subscribers, subscribers->Add(type, std::move(handler))};
}

bool EventBus::HasSubscribers(Base::TypeKey type) const { return subscribers->HasSubscribers(type); }

void EventBus::Tick() {
    subscribers->Sweep();
    events.Process();
}

} // namespace Puzzle
