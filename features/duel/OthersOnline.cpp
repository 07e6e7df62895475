/*
 * Keeps a count that starts at a random value within the configured limits and drifts by a random
 * step whenever a countdown ends.
 */
#include "features/duel/OthersOnline.h"

#include "app/network/InternetManager.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void OthersOnline::Update() {
    untilChange -= App().clock.Delta();
    if (untilChange <= 0) ChangeCount();
}

void OthersOnline::ChangeCount() {
    constexpr int maxCount = 9'896'935;
    const int step = config.changePlayersCountValue;
    // With a step of 50, a count of 20 that draws -50 becomes 0, and the next change draws a new
    // start value.
    count = count == 0 ? App().random.Integer(config.minOnlinePlayersCount, config.maxOnlinePlayersCount)
                       : std::clamp(count + App().random.Integer(-step, step), 0, maxCount);
    untilChange = config.changeOnlineSecondsDelay;
}

std::optional<int> OthersOnline::Count() const {
    return internet.IsInternetAvailable() ? std::optional(count) : std::nullopt;
}

} // namespace Dodi
