#pragma once

#include "base/Function.h"
#include "puzzle/values/Time.h"

#include <string>
#include <string_view>
#include <vector>

namespace Puzzle {

/// Runs named actions once, each after its delay. The owner must call Update().
class ActionScheduler {
public:
    /// Replaces a waiting action with the same id.
    void AddAction(std::string_view id, DeltaTime delay, std::function<void()> action);
    void RemoveAction(std::string_view id);
    void Clear();

    bool HasActions() const;
    bool IsEmpty() const { return !HasActions(); }

    /// Counts down all delays and runs the actions that are due, the latest added first. Actions may add and remove
    /// actions; added ones are first counted down at the next update.
    void Update(DeltaTime dTime) {
        if (!actions.empty()) CountDown(dTime);
    }

private:
    struct ActionData {
        std::string id;
        DeltaTime remainingTime;
        std::function<void()> action; // empty: has run or was removed
    };

    void CountDown(DeltaTime dTime);
    void Sweep();

    std::vector<ActionData> actions;
    int runningUpdates = 0; // entries keep their places until all updates have ended
};

} // namespace Puzzle
