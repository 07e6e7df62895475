/*
 * Polls the animator after the updates of each frame and reports changes of state to listeners.
 * LateUpdate() compares against the stored flag, while IsSignalActive() asks the animator
 * directly.
 */
#include "spare/match3/view/pieces/StateMachineSignals.h"

#include "engine/motion/Animator.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void StateMachineSignalCatcher::Describe(Base::Fields& f) { FIELDS(f, animator, signals); }

bool StateMachineSignalCatcher::IsActive(const StateMachineSignal& signal) const {
    // Without a live animator a signal counts as inactive, so LateUpdate() still reports the end
    // of an active one.
    return animator && animator->IsLive() && animator->Current(signal.layer).name == signal.state;
}

bool StateMachineSignalCatcher::IsSignalActive(std::string_view signalId) const {
    // If an id is listed twice, the first entry decides.
    const auto signal = std::ranges::find(signals, signalId, &StateMachineSignal::signalId);
    return signal != signals.end() && IsActive(*signal);
}

void StateMachineSignalCatcher::LateUpdate() {
    for (StateMachineSignal& signal : signals) {
        const bool isActive = IsActive(signal);
        if (std::exchange(signal.IsActive, isActive) != isActive) SignalActivated.Raise(signal.signalId, isActive);
    }
}

} // namespace Puzzle::Match3
