#pragma once

#include "engine/time/RoutineOf.h"

#include <stop_token>

namespace Engine {
struct WebAnswer;
}

namespace Http {

/// Asynchronous HTTP exchange: a request, or a request with retries or other policies around it. Failures are returned
/// as answers, too. Await it in a routine, and keep it until it has ended; if the routine is stopped, the exchange is
/// cancelled.
using HttpOperation = std::function<Engine::RoutineOf<Engine::WebAnswer>()>;

/// Runs an operation outside of a routine. `handler` is not called if the returned routine is stopped.
Engine::RoutineHandle SendAsync(HttpOperation operation,
                                std::function<void(const Engine::WebAnswer&)> handler = nullptr);

/// Repeats the operation while the server answers with a status of 400 or more. `delay` is the pause in milliseconds;
/// `maxAttempts` = 0 means no limit.
HttpOperation AddUniformRepeater(HttpOperation operation, int maxAttempts = 2, int delay = 1000);
/// Like AddUniformRepeater(), but the n-th pause is n times `baseDelay`, and at most `maxDelay` (0 = no limit).
HttpOperation AddIncrementalRepeater(HttpOperation operation, int maxAttempts = 3, int baseDelay = 1000,
                                     int maxDelay = 0);

/// Waits until the device is online before the operation begins.
HttpOperation AddInternetReachabilityWaiter(HttpOperation operation);

/// Routines for waiting.
class TaskExtensions {
public:
    static Engine::Routine DelayWithoutException(int milliseconds, std::stop_token cancellation);
    static Engine::Routine WaitForInternetReachableAsync();
};

} // namespace Http
