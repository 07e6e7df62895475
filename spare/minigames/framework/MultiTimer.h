#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace QuonMinigames {

/// For shows that are slowed down or stopped by hand: calls each of its actions when its time has come, by the seconds
/// that its owner tells it. What goes with the game's clock says `Engine::CallAfter`.
class MultiTimer {
public:
    using Action = std::pair<float, std::function<void()>>;

    explicit MultiTimer(std::vector<Action> actions) : actions(std::move(actions)) {}
    /// Of several that are due, the first in the list comes first.
    void UpdateSelf(float deltaTime);

private:
    std::vector<Action> actions;
    float lifetime = 0;
};

} // namespace QuonMinigames
