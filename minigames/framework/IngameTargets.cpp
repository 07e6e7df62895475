/*
 * Checks measured values against the targets of a minigame, one group at a time. ActivateTargets()
 * chooses the group and the function that measures, and Refresh() compares the values and stores
 * one result for the group. Results of earlier groups stay in the map, so the whole minigame can
 * be judged at its end.
 */
#include "minigames/framework/IngameTargets.h"

#include <algorithm>

namespace QuonMinigames {

using ResultType = IngameTargetResult::ResultType;

void IngameTarget::Describe(Base::Fields& f) {
    FIELDS(f, id, targetID, source, function, comparing, comparingValueB, isNumeric, localizationKeySingle,
           localizationKeyDouble, localizationKeyMultiple);
}

bool IngameTarget::IsReached(float value, float wanted) const {
    switch (function) {
    case Function::BelowThan: return value < wanted;
    // Compares floats exactly: 2.999 doesn't reach a wanted 3.
    case Function::EqualsTo: return value == wanted;
    case Function::AboveThan: return value > wanted;
    case Function::BelowOrEquals: return value <= wanted;
    case Function::AboveOrEquals: return value >= wanted;
    case Function::NotEquals: return value != wanted;
    }
    return false;
}

const std::string& IngameTarget::TextKey() const {
    // Static, because the method returns a reference that must outlive the call.
    static const std::string missingKey = "HAS NO LOCALIZATION KEY: ";
    const float n = comparing;
    const std::string& key = !isNumeric || n == 1 ? localizationKeySingle
                             : n >= 2 && n <= 4   ? localizationKeyDouble
                                                  : localizationKeyMultiple;
    return key.empty() ? missingKey : key;
}

ResultType IngameTargetResult::Of(TargetID id) const {
    const auto found = Map.find(id);
    return found == Map.end() ? ResultType::NotRequired : found->second;
}

bool IngameTargetResult::IsAllTasksCompleted() const {
    // Also true for an empty map, so a minigame without targets counts as completed.
    return std::ranges::none_of(Map, [](const auto& entry) { return entry.second == ResultType::Incomplete; });
}

void IngameTargetResult::CompleteAllIncompleted() {
    for (auto& [id, type] : Map) type = ResultType::Complete;
}

// `hasTargets` is computed from the member `targets`, which must stay declared before it: the
// parameter has been moved from by then.
IngameTargetController::IngameTargetController(std::vector<IngameTarget> newTargets, bool areEnabled)
    : targets(std::move(newTargets)), hasTargets(!targets.empty()) {
    for (const IngameTarget& target : targets) result.Map[target.targetID] = ResultType::Incomplete;
    // Must follow the loop, as only groups that are already in the map are set to complete.
    if (!areEnabled) DisableAndCompleteAll();
}

const IngameTarget* IngameTargetController::Shown() const {
    const auto found = std::ranges::find(targets, active, &IngameTarget::targetID);
    return active == TargetID::Unknown || found == targets.end() ? nullptr : &*found;
}

void IngameTargetController::ActivateTargets(TargetID id, Measure newMeasure) {
    if (!hasTargets) return;
    active = id;
    measure = std::move(newMeasure);
    // Without a measure Refresh() returns early, and the flag would keep the value of the previous
    // phase.
    isShownReached = false;
    OnActivated.Raise(Shown());
    Refresh();
}

void IngameTargetController::Refresh() {
    if (!hasTargets || !measure || !TargetExists(active)) return;
    bool areReached = true;
    for (const IngameTarget& target : targets) {
        if (target.targetID != active) continue;
        const std::string& otherSource = target.comparingValueB;
        const bool isReached =
            target.IsReached(measure(target.source), otherSource.empty() ? target.comparing : measure(otherSource));
        // Only the first target of the group decides this flag, while the result of the group
        // needs all of them.
        if (&target == Shown()) isShownReached = isReached;
        areReached &= isReached;
    }
    // Written anew each time, so a completed group becomes incomplete again if a value falls back.
    result.Map[active] = areReached ? ResultType::Complete : ResultType::Incomplete;
}

// With `hasTargets` false, ActivateTargets() and Refresh() return at once, so the completed
// results can't be overwritten any more.
void IngameTargetController::DisableAndCompleteAll() {
    hasTargets = false;
    active = TargetID::Unknown;
    result.CompleteAllIncompleted();
}

} // namespace QuonMinigames
