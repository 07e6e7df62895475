#pragma once

#include "engine/time/RoutineOf.h"

#include <stop_token>

namespace Engine {
struct WebAnswer;
}

namespace Http {

/// Something that is sent and brings an answer: a request, or a request with a policy around it. Errors are answers,
/// too. A routine can await it and keeps it until then; if the routine is stopped, the exchange is broken off.
using HttpOperation = std::function<Engine::RoutineOf<Engine::WebAnswer>()>;

/// For those who are no routine. Whoever stops what comes back gets no answer.
Engine::RoutineHandle SendAsync(HttpOperation operation,
                                std::function<void(const Engine::WebAnswer&)> handler = nullptr);

// Sent again, after a pause in milliseconds, while the server answers with a status of 400 or more. 0 attempts are any
// number of them.
HttpOperation AddUniformRepeater(HttpOperation operation, int maxAttempts = 2, int delay = 1000);
/// Each pause is longer by the first one, up to `maxDelay`, if there is one.
HttpOperation AddIncrementalRepeater(HttpOperation operation, int maxAttempts = 3, int baseDelay = 1000,
                                     int maxDelay = 0);

/// Sent when the device has a network.
HttpOperation AddInternetReachabilityWaiter(HttpOperation operation);

/// Waits for routines, which somebody else may cut short.
class TaskExtensions {
public:
    static Engine::Routine DelayWithoutException(int milliseconds, std::stop_token cancellation);
    static Engine::Routine WaitForInternetReachableAsync();
};

} // namespace Http
