/*
 * Wraps HTTP operations in policies and runs them. Each Add function takes an operation and
 * returns a new one of the same type, so policies can be nested, and their order matters: a
 * repeater around the reachability waiter waits for the network before each attempt, a waiter
 * around the repeater only before the first.
 */
#include "sdk/http/HttpOperation.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Http {

using Engine::App;
using Engine::WebAnswer;

namespace {

struct Repeater {
    HttpOperation operation;
    int maxAttempts;
    int delay, growth, maxDelay; // milliseconds; pauses grow by `growth` up to `maxDelay`, if that is not 0

    Engine::RoutineOf<WebAnswer> operator()() const {
        for (int attempt = 1;; ++attempt) {
            const auto answer = co_await operation();
            // Status 0 is below 400, so an exchange without a response is not repeated. With
            // `maxAttempts` 0 the last test never holds, because counting starts at 1.
            if (!answer || answer->status < 400 || attempt == maxAttempts) co_return answer;
            // With delay and growth 1000 and maxDelay 2500, the pauses are 1000, 2000, 2500, 2500.
            int pause = delay + growth * (attempt - 1);
            if (maxDelay > 0) pause = std::min(pause, maxDelay);
            Engine::Log::Message("[BaseRepeater] Retry to perform operation in " + std::to_string(pause) +
                                 " milliseconds.");
            co_await Engine::RealSeconds(pause / 1000.0);
        }
    }
};

} // namespace

Engine::RoutineHandle SendAsync(HttpOperation operation, std::function<void(const WebAnswer&)> handler) {
    return App().scenes.routines.Start(
        [operation = std::move(operation), handler = std::move(handler)]() -> Engine::Routine {
            const auto answer = co_await operation();
            // An operation that ended without a value is reported as a default WebAnswer.
            if (handler) handler(answer.value_or(WebAnswer()));
        });
}

HttpOperation AddUniformRepeater(HttpOperation operation, int maxAttempts, int delay) {
    return Repeater{std::move(operation), maxAttempts, delay, 0, 0};
}

HttpOperation AddIncrementalRepeater(HttpOperation operation, int maxAttempts, int baseDelay, int maxDelay) {
    return Repeater{std::move(operation), maxAttempts, baseDelay, baseDelay, maxDelay};
}

HttpOperation AddInternetReachabilityWaiter(HttpOperation operation) {
    return [operation = std::move(operation)]() -> Engine::RoutineOf<WebAnswer> {
        co_await TaskExtensions::WaitForInternetReachableAsync();
        co_return co_await operation();
    };
}

// Ends normally both on time and on cancellation, so the caller must check the token to tell them
// apart.
Engine::Routine TaskExtensions::DelayWithoutException(int milliseconds, std::stop_token cancellation) {
    Engine::RealSeconds time(milliseconds / 1000.0);
    time.Begin(App().clock);
    co_await Engine::Until([&] { return cancellation.stop_requested() || time.IsOver(App().clock); });
}

Engine::Routine TaskExtensions::WaitForInternetReachableAsync() {
    co_await Engine::Until([] { return App().web.IsOnline(); });
}

} // namespace Http
