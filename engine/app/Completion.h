#pragma once

#include "base/Function.h"
#include "engine/app/Log.h"

#include <memory>
#include <tuple>
#include <utility>

namespace Engine {

/// Called when a Completion is dropped uncalled. Returns false if the game is ending or a NobodyWaits exists; otherwise
/// logs an error and returns true.
bool IsDroppedAnswerMissed();

/// Callback that must be called exactly once, for example with the result of a purchase or a load. It may be called at
/// once or later, and copied: all copies share the one call. If the last copy is dropped uncalled, an error is logged,
/// and `receive` is called with the default answer, `otherwise`. Neither happens while the game is ending or a
/// NobodyWaits exists.
template <class... Answer>
class [[nodiscard]] Completion {
public:
    Completion() = default;
    explicit Completion(std::function<void(Answer...)> receive, Answer... otherwise)
        : owed(std::make_shared<Owed>(std::move(receive), std::tuple(std::move(otherwise)...))) {}

    /// True if it has a callback that has not been called yet.
    explicit operator bool() const { return owed && owed->receive; }

    /// Only the first call has an effect.
    void operator()(Answer... answer) const {
        if (!*this) return;
        const auto receiver = std::exchange(owed->receive, nullptr);
        receiver(std::move(answer)...);
    }

private:
    struct Owed {
        Owed(std::function<void(Answer...)> receive, std::tuple<Answer...> otherwise)
            : receive(std::move(receive)), otherwise(std::move(otherwise)) {}
        Owed(const Owed&) = delete;
        ~Owed() {
            if (!receive || !IsDroppedAnswerMissed()) return;
            Guarded("the receiver of a Completion that was never called",
                    [this] { std::apply(receive, std::move(otherwise)); });
        }
        std::function<void(Answer...)> receive;
        std::tuple<Answer...> otherwise;
    };
    std::shared_ptr<Owed> owed;
};

/// Returns a function that calls `call` when it has itself been called `count` times. With a `count` of 0, `call` is
/// never called.
inline auto AfterAll(std::size_t count, std::function<void()> call) {
    return [count = std::make_shared<std::size_t>(count), call = std::move(call)] {
        if (--*count == 0 && call) call();
    };
}

} // namespace Engine
