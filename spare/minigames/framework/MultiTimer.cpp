/*
 * Advances the timer and calls the actions whose time has come, each of them once.
 */
#include "spare/minigames/framework/MultiTimer.h"

#include <algorithm>
#include <iterator>

namespace QuonMinigames {

void MultiTimer::UpdateSelf(float deltaTime) {
    lifetime += deltaTime;
    const auto isLater = [this](const Action& action) { return action.first > lifetime; };
    const auto dueRange = std::ranges::stable_partition(actions, isLater);
    // Due actions move into a local list and leave the member first, because a call may destroy
    // the timer.
    const std::vector<Action> due(std::make_move_iterator(dueRange.begin()), std::make_move_iterator(dueRange.end()));
    actions.erase(dueRange.begin(), dueRange.end());
    for (auto& [time, action] : due)
        if (action) action(); // may destroy the timer
}

} // namespace QuonMinigames
