#include "features/pinata/Pinata.h"

namespace Dodi {

void PinataConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("EventStartDayOfWeek", EventStartDayOfWeek)("EventStartHour", EventStartHour);
    f("EventStartDuration", EventStartDuration)("StartEventMinimunTimeLeft", StartEventMinimunTimeLeft);
}

void PinataConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f("ApplyRewardPriority", ApplyRewardPriority, {.remote = "ApplyRewardPriority"});
    f("ShowPriority", ShowPriority, {.remote = "ShowPriority"});
    f("EndLevelAnimationOrder", EndLevelAnimationOrder, {.remote = "EndLevelAnimationOrder"});
    f("UnlockTriggerData", UnlockTriggerData, {.remote = "UnlockTriggerData"});
    f("StartEventTimeInfos", StartEventTimeInfos, {.remote = "StartEventTimeInfos"});
    f("PinataInfos", PinataInfos, {.remote = "PinataInfos"});
}

EventWindow PinataConfig::CurrentWindow(Base::DateTime now) const {
    std::vector<FeatureStartEventTimeInfo> times;
    for (auto& time : StartEventTimeInfos)
        times.push_back({.EventStartDayOfWeek = time.EventStartDayOfWeek,
                         .EventStartHour = time.EventStartHour,
                         .EventDurationMinutes = time.EventStartDuration,
                         .StartEventMinimumMinutesLeft = time.StartEventMinimunTimeLeft,
                         .WeekStartInfo = {}});
    return GetStartEventTimeInfo(times, now);
}

void PinataStorage::Describe(Base::Fields& f) {
    f("EndTime", EndTime)("StartTime", StartTime)("StateType", StateType)("CandiesProgress", CandiesProgress);
    f("PinataProgress", PinataProgress)("LastScore", LastScore)("LastMainWindowScoreScore", LastMainWindowScoreScore);
    f("LastDates", LastDates)("PinataId", PinataId);
}

int PinataChain::Threshold(int pinata) const {
    int candiesFor = 0;
    for (int i = 0; i <= pinata; ++i) candiesFor += pinatas[static_cast<std::size_t>(i)].Candies;
    return candiesFor;
}

int PinataChain::ToBreak() const {
    int full = 0;
    for (int i = broken; i < Count() && candies >= Threshold(i); ++i) ++full;
    return full;
}

} // namespace Dodi
