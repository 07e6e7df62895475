/*
 * Lists the fields of the event's config and save, picks the weekly window for the event, and
 * works out how far the collected candies reach along the pinatas. The candies are one sum for the
 * whole event, so each pinata is measured against a running total that includes all pinatas before
 * it.
 */
#include "features/pinata/Pinata.h"

#include <algorithm>
#include <iterator>

namespace Dodi {

void PinataConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday)("EventStartHour", EventStartHour, AnHour);
    f("EventStartDuration", EventStartDuration, AnEventsLength);
    FIELDS(f, StartEventMinimunTimeLeft);
}

void PinataConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, StartEventTimeInfos, pinataItemToShield);
    f.Remote("PinataInfos", PinataInfos, {.atLeast = 1});
}

std::vector<FeatureStartEventTimeInfo> PinataConfig::Times() const {
    std::vector<FeatureStartEventTimeInfo> times;
    for (auto& time : StartEventTimeInfos)
        times.push_back({.EventStartDayOfWeek = time.EventStartDayOfWeek,
                         .EventStartHour = time.EventStartHour,
                         .EventDurationMinutes = time.EventStartDuration,
                         .StartEventMinimumMinutesLeft = time.StartEventMinimunTimeLeft,
                         .WeekStartInfo = {}});
    return times;
}

// Falls back to all times once each has been used, so the result may be a window that the player
// has already had; DueWindow therefore has to check the start again.
EventWindow PinataConfig::CurrentWindow(Base::DateTime now, const std::vector<Base::DateTime>& usedStarts) const {
    const auto times = Times();
    const auto isUnused = [&](auto& time) {
        return std::ranges::find(usedStarts, time.GetStartTime(false, now)) == usedStarts.end();
    };
    std::vector<FeatureStartEventTimeInfo> unusedTimes;
    std::ranges::copy_if(times, std::back_inserter(unusedTimes), isUnused);
    return GetStartEventTimeInfo(unusedTimes.empty() ? times : unusedTimes, now);
}

void PinataStorage::Describe(Base::Fields& f) {
    f("EndTime", EndTime)("StartTime", StartTime)("StateType", StateType);
    f("CandiesProgress", CandiesProgress, {.atLeast = 0})("PinataProgress", PinataProgress, {.atLeast = 0});
    f("PinataVisualProgress", PinataVisualProgress, {.atLeast = 0})("IsPinataFinished", IsPinataFinished);
    f("IsNeededToBeClosed", IsNeededToBeClosed);
    f("LastScore", LastScore)("LastMainWindowScoreScore", LastMainWindowScoreScore);
    f("LastDates", LastDates)("PinataId", PinataId)("IsPinataWidgetShown", IsPinataWidgetShown);
}

// Keeps LastDates, without which a finished event could begin again in the same window.
void PinataStorage::ClearProgress() {
    CandiesProgress = PinataProgress = PinataVisualProgress = LastScore = LastMainWindowScoreScore = 0;
    IsPinataFinished = IsNeededToBeClosed = IsPinataWidgetShown = false;
}

// With pinatas of 10, 20 and 30 candies, index 1 gives 30. Index -1 gives 0, which Earned needs
// for the first pinata; the index must stay below Count().
int PinataChain::Threshold(int pinata) const {
    int sum = 0;
    for (int i = 0; i <= pinata; ++i) sum += pinatas[static_cast<std::size_t>(i)].Candies;
    return sum;
}

// With pinatas of 10, 20 and 30 candies, 35 candies reach 10 and 30 but not 60, so 2 are full. The
// count is tested first to keep Threshold in range.
int PinataChain::FullWith(int candyCount) const {
    int full = 0;
    while (full < Count() && candyCount >= Threshold(full)) ++full;
    return full;
}

// The result would be negative if more pinatas are broken than the reduced candies fill, hence the
// lower limit of 0.
int PinataChain::CountToBreak(int lastCandies) const { return std::max(FullWith(candies - lastCandies) - broken, 0); }

} // namespace Dodi
