#pragma once

#include "base/Function.h"
#include "puzzle/values/Time.h"

#include <string>
#include <string_view>
#include <vector>

namespace Puzzle {

/// Named actions that run once after a delay. Its owner tells it how time passes.
class ActionScheduler {
public:
    /// Takes the place of an action that waits under the same id.
    void AddAction(std::string_view id, DeltaTime delay, std::function<void()> action);
    void RemoveAction(std::string_view id);
    void Clear();

    bool HasActions() const;
    bool IsEmpty() const { return !HasActions(); }

    /// Runs what is due, the latest added first. Actions may add, remove and clear; what they add is first counted down
    /// at the next update.
    void Update(DeltaTime dTime) {
        if (!actions.empty()) CountDown(dTime);
    }

private:
    struct ActionData {
        std::string id;
        DeltaTime time;
        std::function<void()> action; // empty: has run or was removed
    };

    void CountDown(DeltaTime dTime);
    void Sweep();

    std::vector<ActionData> actions;
    int updates = 0; // while any runs, entries keep their places
};

} // namespace Puzzle
