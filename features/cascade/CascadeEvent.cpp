#include "features/cascade/CascadeEvent.h"

#include <algorithm>

namespace Dodi {

WeeklyEventConfig::Range CascadeEventConfig::When(Base::DateTime now) const {
    return WeeklyEventConfig{EventStartDayOfWeek, EventStartHour, EventDurationTime, StartEventMinimunTimeLeft}
        .GetDateTimeRange(now);
}

void CascadeEventConfig::Describe(Base::Fields& f) {
    f("EventId", EventId)("EventName", EventName)("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday);
    f("EventStartHour", EventStartHour, AnHour)("EventDurationTime", EventDurationTime, AnEventsLength);
    FIELDS(f, StartEventMinimunTimeLeft, StatisticEventObject, collectionItemIconRef,
           StartEventWindowItemCollectedLocalizationKey, steps, OutOfMoveLoseItemCollectedLocalizationKey,
           OutOfMoveLoseStepItemCollectedLocalizationKey, StartEventFrame, EventFrame, metaScreenControlPrefabRef,
           metaScreenAnnonceControlPrefabRef);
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
        *number = std::max(*number, 0); // a damaged save may have anything
}

void CascadeEventStorage::AddProgress(const std::vector<CascadeEventStep>& steps, int amount) {
    while (amount > 0 && CascadeEventCurrentStep < std::ssize(steps)) {
        const int target = steps[static_cast<std::size_t>(CascadeEventCurrentStep)].TargetCount;
        const int taken = std::clamp(target - CascadeEventCurrentStepProgress, 0, amount);
        TotalProgress += taken;
        amount -= taken;
        CascadeEventCurrentStepProgress += taken;
        if (CascadeEventCurrentStepProgress < target) break;
        ++CascadeEventCurrentStep;
        CascadeEventCurrentStepProgress = 0;
    }
}

std::vector<int> CascadeEventStorage::StepsToPay(int count) const {
    std::vector<int> open;
    for (int step = 0; step < std::min(CascadeEventCurrentStep, count); ++step)
        if (std::ranges::find(CascadeEventAppliedRewardSteps, step) == CascadeEventAppliedRewardSteps.end())
            open.push_back(step);
    return open;
}

std::vector<int> CascadeEventStorage::TakeStepsToPay(int count) {
    const std::vector<int> open = StepsToPay(count);
    CascadeEventAppliedRewardSteps.insert(CascadeEventAppliedRewardSteps.end(), open.begin(), open.end());
    return open;
}

} // namespace Dodi
