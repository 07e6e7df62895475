#include "features/pinata/Pinata.h"

namespace Dodi {

void PinataConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday)("EventStartHour", EventStartHour, AnHour);
    FIELDS(f, EventStartDuration, StartEventMinimunTimeLeft);
}

void PinataConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    f.Remote("StartEventTimeInfos", StartEventTimeInfos);
    f.Remote("PinataInfos", PinataInfos, {.atLeast = 1});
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
    f("EndTime", EndTime)("StartTime", StartTime)("StateType", StateType);
    f("CandiesProgress", CandiesProgress, {.atLeast = 0})("PinataProgress", PinataProgress, {.atLeast = 0});
    f("LastScore", LastScore)("LastMainWindowScoreScore", LastMainWindowScoreScore);
    f("LastDates", LastDates)("PinataId", PinataId)("IsPinataWidgetShown", IsPinataWidgetShown);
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
