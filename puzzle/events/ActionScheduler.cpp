/*
 * Empties an action's function when it is run, removed or replaced, and leaves erasing the entry
 * to Sweep, which waits until no update is running, so that the indices in CountDown stay valid.
 */
#include "puzzle/events/ActionScheduler.h"

#include <algorithm>
#include <utility>

namespace Puzzle {

void ActionScheduler::AddAction(std::string_view id, DeltaTime delay, std::function<void()> action) {
    RemoveAction(id);
    actions.push_back({std::string(id), delay, std::move(action)});
}

void ActionScheduler::RemoveAction(std::string_view id) {
    for (auto& entry : actions)
        if (entry.id == id) entry.action = nullptr;
    Sweep();
}

void ActionScheduler::Clear() {
    for (auto& entry : actions) entry.action = nullptr;
    Sweep();
}

bool ActionScheduler::HasActions() const {
    return std::any_of(actions.begin(), actions.end(), [](const ActionData& entry) { return bool(entry.action); });
}

void ActionScheduler::CountDown(DeltaTime dTime) {
    struct UpdateScope {
        ActionScheduler& scheduler;
        explicit UpdateScope(ActionScheduler& scheduler) : scheduler(scheduler) { ++scheduler.runningUpdates; }
        // Runs also when an action throws, so the count cannot stay raised and block Sweep.
        ~UpdateScope() {
            --scheduler.runningUpdates;
            scheduler.Sweep();
        }
    };
    const UpdateScope scope(*this);
    // With 3 entries this visits 2, 1 and 0; an entry that an action appends at 3 is not reached.
    for (std::size_t i = actions.size(); i-- > 0;) {
        if (!actions[i].action) continue;
        actions[i].remainingTime -= dTime;
        // Emptied before the call, so the action may add its own id again and a nested update does
        // not run it twice.
        if (actions[i].remainingTime <= DeltaTime::Zero) std::exchange(actions[i].action, nullptr)();
    }
}

void ActionScheduler::Sweep() {
    if (runningUpdates == 0) std::erase_if(actions, [](const ActionData& entry) { return !entry.action; });
}

} // namespace Puzzle
