/*
 * Ties the contest's config and save to their field names, with limits for some of the numbers,
 * and turns the weekly start times into the form that the shared event code takes.
 */
#include "features/contest/PvpContest.h"

namespace Dodi {

void PvpContestConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday)("EventStartHour", EventStartHour, AnHour);
    f("EventDurationTime", EventDurationTime, AnEventsLength);
}

void PvpContestConfig::EventSettings::Describe(Base::Fields& f) {
    // Within this limit the winner's double price is at most 200'000'000, which fits into 32 bits.
    constexpr Base::FieldMarks Coins{.atLeast = 0, .atMost = 100'000'000};
    f("StartEventTimeInfos", StartEventTimeInfos)("NewDuelPrice", NewDuelPrice, Coins);
    f("InitialGoldBalance", InitialGoldBalance, Coins)("GoldenBalanceValue", GoldenBalanceValue, Coins);
}

void PvpContestConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, OnTopWidgetRef, ItemToShieldRef, FtueArrowRef, CollectionItemIconRef, DuelConfig, PvpEventConfig);
}

std::vector<FeatureStartEventTimeInfo> PvpContestConfig::Times() const {
    std::vector<FeatureStartEventTimeInfo> times;
    // The binding follows the order in which StartEventTimeInfo declares its members: day, hour,
    // minutes. Reordering them there would silently swap values here.
    for (auto& [day, hour, minutes] : PvpEventConfig.StartEventTimeInfos)
        times.push_back(
            {.EventStartDayOfWeek = day, .EventStartHour = hour, .EventDurationMinutes = minutes, .WeekStartInfo = {}});
    return times;
}

void PvpFeatureState::Describe(Base::Fields& f) {
    f("PvpEventState", Event)("DuelResults", Results)("LastEventId", LastEventId)("LastDuelId", LastDuelId);
    f("CompletedDuelsCount", CompletedDuelsCount)("WonMatchesCount", WonMatchesCount);
    // The balance may be negative: a bet of 100 at a balance of 0 leaves -100.
    f("GoldBalance", GoldBalance, {.atLeast = -1'000'000'000, .atMost = 1'000'000'000});
    f("IsTutorialPassed", IsTutorialPassed);
}

} // namespace Dodi
