#pragma once

#include "base/Function.h"
#include "engine/app/Log.h"

#include <memory>
#include <tuple>
#include <utility>

namespace Engine {

/// Called when a Completion is dropped uncalled. Returns false if the game is ending or an AllowDroppedCompletions
/// exists; otherwise logs an error and returns true.
bool ReportDroppedCompletion();

/// Callback that must be called exactly once, for example with the result of a purchase or a load. It may be called at
/// once or later, and copied: all copies share the one call. If the last copy is dropped uncalled, an error is logged,
/// and the callback is called with `defaultArgs`. Neither happens while the game is ending or an
/// AllowDroppedCompletions exists.
template <class... Args>
class [[nodiscard]] Completion {
public:
    Completion() = default;
    explicit Completion(std::function<void(Args...)> callback, Args... defaultArgs)
        : pending(std::make_shared<PendingCall>(std::move(callback), std::tuple(std::move(defaultArgs)...))) {}

    /// True if it has a callback that has not been called yet.
    explicit operator bool() const { return pending && pending->callback; }

    /// Only the first call has an effect.
    void operator()(Args... args) const {
        if (!*this) return;
        const auto callback = std::exchange(pending->callback, nullptr);
        callback(std::move(args)...);
    }

private:
    struct PendingCall {
        PendingCall(std::function<void(Args...)> callback, std::tuple<Args...> defaultArgs)
            : callback(std::move(callback)), defaultArgs(std::move(defaultArgs)) {}
        PendingCall(const PendingCall&) = delete;
        ~PendingCall() {
            if (!callback || !ReportDroppedCompletion()) return;
            Guarded("the receiver of a Completion that was never called",
                    [this] { std::apply(callback, std::move(defaultArgs)); });
        }
        std::function<void(Args...)> callback;
        std::tuple<Args...> defaultArgs;
    };
    std::shared_ptr<PendingCall> pending;
};

/// Returns a function that calls `call` when it has itself been called `count` times. With a `count` of 0, `call` is
/// never called.
inline auto AfterAll(std::size_t count, std::function<void()> call) {
    return [count = std::make_shared<std::size_t>(count), call = std::move(call)] {
        if (--*count == 0 && call) call();
    };
}

} // namespace Engine
