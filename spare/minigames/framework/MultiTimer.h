#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace QuonMinigames {

/// Calls each of its actions at a certain time. Its owner passes the elapsed time, and so can slow it down or stop it.
/// For actions that follow the game's clock use `Engine::CallAfter`.
class MultiTimer {
public:
    using Action = std::pair<float, std::function<void()>>; // seconds, and what to call

    explicit MultiTimer(std::vector<Action> actions) : actions(std::move(actions)) {}
    /// If several actions are due, they are called in the order of the list.
    void UpdateSelf(float deltaTime);

private:
    std::vector<Action> actions;
    float lifetime = 0; // seconds since the timer was created
};

} // namespace QuonMinigames
