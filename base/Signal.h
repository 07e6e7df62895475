#pragma once

#include "base/Function.h"

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Base {

/// What a Connection knows of the signal it belongs to.
class SignalHandlers {
public:
    virtual void Remove(std::uint64_t id) = 0;
    virtual bool Has(std::uint64_t id) const = 0;

protected:
    ~SignalHandlers() = default;
};

/// One subscription. It ends when this object is destroyed, and does nothing when the signal is gone first.
class [[nodiscard]] Connection {
public:
    Connection() = default;
    Connection(std::weak_ptr<SignalHandlers> handlers, std::uint64_t id) : handlers(std::move(handlers)), id(id) {}
    Connection(Connection&& other) noexcept : handlers(std::move(other.handlers)), id(std::exchange(other.id, 0)) {}
    Connection& operator=(Connection&& other) noexcept;
    ~Connection() { Disconnect(); }

    void Disconnect();
    bool IsConnected() const;

    /// Leaves the subscription in place for as long as the signal lives.
    void Release() { handlers.reset(); }

private:
    std::weak_ptr<SignalHandlers> handlers;
    std::uint64_t id = 0;
};

/// All the subscriptions of one holder.
class Connections {
public:
    Connections& operator+=(Connection connection);
    void Clear() { std::exchange(list, {}); }

private:
    std::vector<Connection> list;
};

/// The handlers of a notification, in the order in which they were added. While they are being called, handlers may
/// come, go and destroy the whole list: one that went is not called any more, one that came waits for the next time.
template <class Answer, class... Args>
class HandlerList {
public:
    using Handler = std::function<Answer(Args...)>;

    HandlerList() = default;
    HandlerList(HandlerList&&) noexcept = default;
    HandlerList& operator=(HandlerList&&) noexcept = default;

    Connection Subscribe(Handler handler) { return Add(std::move(handler), nullptr, false); }

    /// Called the next time only.
    Connection SubscribeOnce(Handler handler) { return Add(std::move(handler), nullptr, true); }

    /// A second handler under the same key takes the place of the first.
    Connection SubscribeAs(const void* key, Handler handler) {
        if (state) state->RemoveIf([&](const Slot& slot) { return slot.key == key; });
        return Add(std::move(handler), key, false);
    }

    void DisconnectAll() {
        if (state) state->RemoveIf([](const Slot&) { return true; });
    }

    bool HasHandlers() const {
        if (state)
            for (auto& slot : state->slots)
                if (slot->id) return true;
        return false;
    }

protected:
    /// Calls `visit(handler)` for each handler that was there at the start and still is.
    template <class Visit>
    void ForEach(Visit&& visit) const {
        if (!state) return;
        const auto kept = state;
        const Raising raising(*kept);
        for (std::size_t i = 0, count = kept->slots.size(); i < count; ++i) {
            Slot& slot = *kept->slots[i];
            if (!slot.id) continue;
            if (slot.once) kept->End(slot);
            visit(slot.handler);
        }
    }

private:
    struct Slot {
        std::uint64_t id; // 0: has ended, and goes when nobody is being called
        const void* key;
        bool once;
        Handler handler;
    };

    struct State final : SignalHandlers {
        std::vector<std::unique_ptr<Slot>> slots;
        std::uint64_t lastId = 0;
        int raising = 0;
        bool hasEnded = false;

        void End(Slot& slot) {
            slot.id = 0;
            hasEnded = true;
        }

        void Remove(std::uint64_t id) override {
            RemoveIf([&](const Slot& slot) { return slot.id == id; });
        }
        template <class Test>
        void RemoveIf(Test&& test) {
            for (auto& slot : slots)
                if (test(*slot)) End(*slot);
            Sweep();
        }
        bool Has(std::uint64_t id) const override {
            for (auto& slot : slots)
                if (slot->id == id) return true;
            return false;
        }
        void Sweep() {
            if (raising || !std::exchange(hasEnded, false)) return;
            // What a handler holds may end further subscriptions, so it is destroyed after the list is whole again.
            std::vector<std::unique_ptr<Slot>> ended, living;
            for (auto& slot : slots) (slot->id ? living : ended).push_back(std::move(slot));
            slots = std::move(living);
        }
    };

    struct Raising {
        explicit Raising(State& state) : state(state) { ++state.raising; }
        ~Raising() {
            if (--state.raising == 0) state.Sweep();
        }
        State& state;
    };

    Connection Add(Handler handler, const void* key, bool once) {
        if (!state) state = std::make_shared<State>();
        state->slots.push_back(std::make_unique<Slot>(Slot{++state->lastId, key, once, std::move(handler)}));
        return {state, state->lastId};
    }

    std::shared_ptr<State> state;
};

/// A notification. An exception of a handler ends the raise and reaches the one who raised it.
template <class... Args>
class Signal : public HandlerList<void, Args...> {
public:
    void Raise(Args... args) const {
        this->ForEach([&](const auto& handler) { handler(args...); });
    }

    /// For what the engine raises: an exception goes to `onError()`, called inside its catch block, and the other
    /// handlers are still called.
    template <class OnError>
    void RaiseGuarded(OnError&& onError, Args... args) const {
        this->ForEach([&](const auto& handler) {
            try {
                handler(args...);
            } catch (...) {
                onError();
            }
        });
    }
};

/// A notification that is also a question: every handler is asked, and one yes is enough.
template <class... Args>
class Question : public HandlerList<bool, Args...> {
public:
    bool Ask(Args... args) const {
        bool answer = false;
        this->ForEach([&](const auto& handler) { answer = handler(args...) || answer; });
        return answer;
    }
};

} // namespace Base
