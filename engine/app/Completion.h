#pragma once

#include "base/Function.h"
#include "engine/app/Log.h"

#include <memory>
#include <tuple>
#include <utility>

namespace Engine {

/// False when the game ends: nobody waits any more. Else it complains.
bool IsDroppedAnswerMissed();

/// An answer that is owed exactly once: to a purchase, a load, a start. Whoever owes it calls it, now or later. Dropped
/// uncalled, it complains and gives the answer that was agreed on for that case.
template <class... Answer>
class [[nodiscard]] Completion {
public:
    Completion() = default;
    explicit Completion(std::function<void(Answer...)> receive, Answer... otherwise)
        : receive(std::move(receive)), otherwise(std::move(otherwise)...) {}
    Completion(Completion&& other) noexcept
        : receive(std::exchange(other.receive, nullptr)), otherwise(std::move(other.otherwise)) {}
    Completion& operator=(Completion&& other) noexcept {
        Completion old(std::move(*this));
        receive = std::exchange(other.receive, nullptr);
        otherwise = std::move(other.otherwise);
        return *this;
    }
    ~Completion() {
        if (!receive || !IsDroppedAnswerMissed()) return;
        Guarded("an answer that was owed", [this] { std::apply(*this, std::move(otherwise)); });
    }

    /// Still owed.
    explicit operator bool() const { return receive != nullptr; }

    /// The first call counts.
    void operator()(Answer... answer) {
        if (const auto receiver = std::exchange(receive, nullptr)) receiver(std::move(answer)...);
    }

    /// For callbacks, which have to be copied.
    std::function<void(Answer...)> Shared() && {
        return
            [one = std::make_shared<Completion>(std::move(*this))](Answer... answer) { (*one)(std::move(answer)...); };
    }

private:
    std::function<void(Answer...)> receive;
    std::tuple<Answer...> otherwise;
};

/// What so many others have to call before this is called, once.
inline auto AfterAll(std::size_t count, std::function<void()> call) {
    return [count = std::make_shared<std::size_t>(count), call = std::move(call)] {
        if (--*count == 0 && call) call();
    };
}

} // namespace Engine
