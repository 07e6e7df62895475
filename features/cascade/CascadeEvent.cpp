/*
 * Holds the rules of cascade events that need no screen: the weekly time range, the mapping of
 * config and save to named fields, and the arithmetic of steps. AddProgress only moves the current
 * step and its counter. Which steps are owed follows from comparing the steps below the current
 * one with the list of paid indexes, so payment can happen later than filling.
 */
#include "features/cascade/CascadeEvent.h"

#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

#include <algorithm>

namespace Dodi {

WeeklyEventConfig::Range CascadeEventConfig::When(Base::DateTime now) const {
    return WeeklyEventConfig{EventStartDayOfWeek, EventStartHour, EventDurationTime, StartEventMinimunTimeLeft}
        .GetDateTimeRange(now);
}

std::shared_ptr<Engine::Sprite> CascadeEventConfig::Icon() const {
    if (auto icon = Engine::App().content.Load<Engine::Sprite>(collectionItemIconRef.Address())) return icon;
    Engine::Log::Error("There is no picture '" + collectionItemIconRef.Address() + "' for the event " + EventId);
    return std::make_shared<Engine::Sprite>();
}

void CascadeEventConfig::Describe(Base::Fields& f) {
    f("EventId", EventId)("EventName", EventName)("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday);
    f("EventStartHour", EventStartHour, AnHour)("EventDurationTime", EventDurationTime, AnEventsLength);
    FIELDS(f, StartEventMinimunTimeLeft, StatisticEventObject, collectionItemIconRef,
           StartEventWindowItemCollectedLocalizationKey, steps, OutOfMoveLoseItemCollectedLocalizationKey,
           OutOfMoveLoseStepItemCollectedLocalizationKey, EventWindowTooltipItemCollectedLocalizationKey,
           StartEventFrame, EventFrame, metaScreenControlPrefabRef, metaScreenAnnonceControlPrefabRef);
}

void CascadeEventControllerConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, cascadeEventsConfigs, cascadeLoseRewardOutOfMovesBubbleRef, cascadeOutOfMovesLoseItemsControlRef);
}

void CascadeEventStorage::Describe(Base::Fields& f) {
    f("CascadePlaysCount", CascadePlaysCount)("CascadeEventId", CascadeEventId);
    f("CascadeEventEndsTime", CascadeEventEndsTime)("CascadeEventAppliedRewardSteps", CascadeEventAppliedRewardSteps);
    f("CascadeEventCurrentStep", CascadeEventCurrentStep);
    f("CascadeEventCurrentStepProgress", CascadeEventCurrentStepProgress)("TotalProgress", TotalProgress);
    f("LastPresentedStepNumber", LastPresentedStepNumber);
    for (auto* number : {&CascadeEventCurrentStep, &CascadeEventCurrentStepProgress, &LastPresentedStepNumber})
        *number = std::max(*number, 0); // a damaged save may have negative numbers
}

// One amount can fill several steps. With targets 5 and 10 and 3 pieces in the first step, 9 more
// put 2 into that step and 7 into the next.
void CascadeEventLogic::AddProgress(int amount) {
    int& progress = Save.CascadeEventCurrentStepProgress;
    while (amount > 0 && !IsFull()) {
        const int target = Step(Save.CascadeEventCurrentStep).TargetCount;
        // The lower bound matters if a saved counter is above the target, such as 7 of 5: nothing
        // is taken, the step counts as full, and the amount goes on to the next one.
        const int taken = std::clamp(target - progress, 0, amount);
        Save.TotalProgress += taken;
        amount -= taken;
        progress += taken;
        if (progress < target) break;
        ++Save.CascadeEventCurrentStep;
        progress = 0;
    }
}

std::vector<int> CascadeEventLogic::StepsToPay() const {
    const auto& paid = Save.CascadeEventAppliedRewardSteps;
    std::vector<int> unpaid;
    for (int step = 0; step < Save.CascadeEventCurrentStep && HasStep(step); ++step)
        if (!Base::Contains(paid, step)) unpaid.push_back(step);
    return unpaid;
}

// Marks the steps before the caller hands over the rewards, so a second call returns nothing. The
// caller has to pay them and mark the save for writing.
std::vector<int> CascadeEventLogic::TakeStepsToPay() {
    const std::vector<int> unpaid = StepsToPay();
    auto& paid = Save.CascadeEventAppliedRewardSteps;
    paid.insert(paid.end(), unpaid.begin(), unpaid.end());
    return unpaid;
}

} // namespace Dodi
