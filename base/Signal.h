#pragma once

#include "base/Function.h"

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Base {

/// The part of a signal that its Connections use.
class SignalHandlers {
public:
    virtual void Remove(std::uint64_t id) = 0;
    virtual bool Has(std::uint64_t id) const = 0;

protected:
    ~SignalHandlers() = default;
};

/// One subscription to a signal. Ends when this object is destroyed. May outlive the signal.
class [[nodiscard]] Connection {
public:
    Connection() = default;
    Connection(std::weak_ptr<SignalHandlers> handlers, std::uint64_t id) : handlers(std::move(handlers)), id(id) {}
    Connection(Connection&& other) noexcept : handlers(std::move(other.handlers)), id(std::exchange(other.id, 0)) {}
    Connection& operator=(Connection&& other) noexcept;
    ~Connection() { Disconnect(); }

    void Disconnect();
    bool IsConnected() const;

    /// Keeps the subscription for as long as the signal lives, without this object.
    void Release() { handlers.reset(); }

private:
    std::weak_ptr<SignalHandlers> handlers;
    std::uint64_t id = 0;
};

/// Subscriptions that end together, when this object is destroyed or cleared.
class Connections {
public:
    Connections& operator+=(Connection connection);
    void Clear() { std::exchange(list, {}); } // `list` is empty before the subscriptions end

private:
    std::vector<Connection> list;
};

/// Base class of signals: a list of handlers, called in the order in which they were added. Handlers may add and remove
/// handlers while they are called, and destroy the list. A removed handler is not called any more; a new one is called
/// from the next time on.
template <class Result, class... Args>
class HandlerList {
public:
    using Handler = std::function<Result(Args...)>;

    HandlerList() = default;
    HandlerList(HandlerList&&) noexcept = default;
    HandlerList& operator=(HandlerList&&) noexcept = default;

    Connection Subscribe(Handler handler) { return Add(std::move(handler), nullptr, false); }

    /// The handler is called only once, and is removed before that call.
    Connection SubscribeOnce(Handler handler) { return Add(std::move(handler), nullptr, true); }

    /// Replaces the handler that has the same key, if there is one.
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
    /// Calls `visit(handler)` for each handler that existed at the start and has not been removed since.
    template <class Visit>
    void ForEach(Visit&& visit) const {
        if (!state) return;
        const auto kept = state; // a handler may destroy this list
        const RunningCall call(*kept);
        for (std::size_t i = 0, count = kept->slots.size(); i < count; ++i) {
            Slot& slot = *kept->slots[i];
            if (!slot.id) continue;
            if (slot.once) kept->MarkRemoved(slot);
            visit(slot.handler);
        }
    }

private:
    struct Slot {
        std::uint64_t id; // 0: removed; the slot is deleted when no handler is running
        const void* key;
        bool once;
        Handler handler;
    };

    struct State final : SignalHandlers {
        std::vector<std::unique_ptr<Slot>> slots;
        std::uint64_t lastId = 0;
        int runningCalls = 0; // of ForEach(); meanwhile no slot is deleted
        bool hasRemoved = false;

        void MarkRemoved(Slot& slot) {
            slot.id = 0;
            hasRemoved = true;
        }

        void Remove(std::uint64_t id) override {
            RemoveIf([&](const Slot& slot) { return slot.id == id; });
        }
        template <class Test>
        void RemoveIf(Test&& test) {
            for (auto& slot : slots)
                if (test(*slot)) MarkRemoved(*slot);
            Sweep();
        }
        bool Has(std::uint64_t id) const override {
            for (auto& slot : slots)
                if (slot->id == id) return true;
            return false;
        }
        /// Deletes the removed slots, unless a handler is running.
        void Sweep() {
            if (runningCalls > 0 || !std::exchange(hasRemoved, false)) return;
            // Destroying a handler may end further subscriptions. So handlers are destroyed last, when the list is
            // consistent.
            std::vector<std::unique_ptr<Slot>> removed, remaining;
            for (auto& slot : slots) (slot->id ? remaining : removed).push_back(std::move(slot));
            slots = std::move(remaining);
        }
    };

    struct RunningCall {
        explicit RunningCall(State& state) : state(state) { ++state.runningCalls; }
        ~RunningCall() {
            if (--state.runningCalls == 0) state.Sweep();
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

/// Notification with any number of handlers. An exception of a handler leaves Raise(), and the remaining handlers are
/// not called.
template <class... Args>
class Signal : public HandlerList<void, Args...> {
public:
    void Raise(Args... args) const {
        this->ForEach([&](const auto& handler) { handler(args...); });
    }

    /// Used by the engine: if a handler throws, calls `onError()` inside of the catch block, and goes on with the other
    /// handlers.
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

/// Signal whose handlers return a bool. Ask() calls all of them, and returns true if any of them did.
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
