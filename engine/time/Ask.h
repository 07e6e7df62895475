#pragma once

#include "engine/time/OptionalBool.h"
#include "engine/time/Routine.h"

#include <limits>
#include <optional>
#include <tuple>

namespace Engine {

/// Lets a routine wait for the answer of a function that takes a callback:
///
///     co_await Ask<>([&](auto done) { tabs.AddTab(name, done); });
///     const std::optional<int> count = co_await Ask<int>([&](auto done) { store.CountItems(done); });
///     const bool isBought = (co_await Ask<bool>([&](auto done) { store.Buy(item, done); })).value_or(false);
///
/// The result is empty (false, for a callback without arguments) if there was no answer after `timeout` seconds of
/// real time, or if the callback was dropped uncalled. A later call has no effect.
template <class... Answer>
class Ask final : public RoutineWait {
    using Received = std::optional<std::tuple<Answer...>>;

public:
    using Question = std::function<void(std::function<void(Answer...)> callback)>;

    explicit Ask(Question ask, double timeout = std::numeric_limits<double>::infinity())
        : ask(std::move(ask)), timeout(timeout) {}

    bool Begin(const Clock& clock) override {
        timeout.Begin(clock);
        ask([received = received](Answer... answer) {
            if (!*received) received->emplace(std::move(answer)...);
        });
        return IsOver(clock);
    }
    bool IsOver(const Clock& clock) override { return *received || received.use_count() == 1 || timeout.IsOver(clock); }

    auto await_resume() const {
        if constexpr (sizeof...(Answer) == 0) {
            return received->has_value();
        } else if constexpr (sizeof...(Answer) == 1) {
            using Result = Optional<std::tuple_element_t<0, std::tuple<Answer...>>>;
            return *received ? Result(std::get<0>(std::move(**received))) : Result(std::nullopt);
        } else {
            return std::move(*received);
        }
    }

private:
    const Question ask;
    const std::shared_ptr<Received> received = std::make_shared<Received>();
    RealSeconds timeout;
};

} // namespace Engine
