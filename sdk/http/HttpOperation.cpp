#include "sdk/http/HttpOperation.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace Http {

using Engine::App;
using Engine::WebAnswer;

namespace {

struct Repeater {
    HttpOperation operation;
    int maxAttempts, delay, growth, maxDelay;

    Engine::Routine operator()(WebAnswer& answer) const {
        for (int attempt = 1;; ++attempt) {
            co_await operation(answer);
            if (answer.status < 400 || attempt == maxAttempts) co_return;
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
            WebAnswer answer;
            co_await operation(answer);
            if (handler) handler(answer);
        });
}

HttpOperation AddUniformRepeater(HttpOperation operation, int maxAttempts, int delay) {
    return Repeater{std::move(operation), maxAttempts, delay, 0, 0};
}

HttpOperation AddIncrementalRepeater(HttpOperation operation, int maxAttempts, int baseDelay, int maxDelay) {
    return Repeater{std::move(operation), maxAttempts, baseDelay, baseDelay, maxDelay};
}

HttpOperation AddInternetReachabilityWaiter(HttpOperation operation) {
    return [operation = std::move(operation)](WebAnswer& answer) -> Engine::Routine {
        co_await Engine::Until([] { return App().web.IsOnline(); });
        co_await operation(answer);
    };
}

} // namespace Http
