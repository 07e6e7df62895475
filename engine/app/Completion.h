#pragma once

#include "base/Function.h"
#include "engine/app/Log.h"

#include <memory>
#include <tuple>
#include <utility>

namespace Engine {

/// False when the game ends: nobody waits any more. Else it complains.
bool IsDroppedAnswerMissed();

/// An answer that is owed exactly once: to a purchase, a load, a start. Whoever owes it calls it, now or later, and may
/// hand out copies: all owe the same one. When the last is dropped uncalled, it complains and gives the answer that was
/// agreed on for that case.
template <class... Answer>
class [[nodiscard]] Completion {
public:
    Completion() = default;
    explicit Completion(std::function<void(Answer...)> receive, Answer... otherwise)
        : owed(std::make_shared<Owed>(std::move(receive), std::tuple(std::move(otherwise)...))) {}

    /// Still owed.
    explicit operator bool() const { return owed && owed->receive; }

    /// The first call counts.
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
            Guarded("an answer that was owed", [this] { std::apply(receive, std::move(otherwise)); });
        }
        std::function<void(Answer...)> receive;
        std::tuple<Answer...> otherwise;
    };
    std::shared_ptr<Owed> owed;
};

/// What so many others have to call before this is called, once.
inline auto AfterAll(std::size_t count, std::function<void()> call) {
    return [count = std::make_shared<std::size_t>(count), call = std::move(call)] {
        if (--*count == 0 && call) call();
    };
}

} // namespace Engine
