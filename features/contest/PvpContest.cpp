#include "features/contest/PvpContest.h"

namespace Dodi {

void PvpContestConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday)("EventStartHour", EventStartHour, AnHour);
    f("EventDurationTime", EventDurationTime, AnEventsLength);
}

void PvpContestConfig::EventSettings::Describe(Base::Fields& f) {
    FIELDS(f, StartEventTimeInfos, NewDuelPrice, InitialGoldBalance, GoldenBalanceValue);
}

void PvpContestConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, OnTopWidgetRef, ItemToShieldRef, CollectionItemIconRef, DuelConfig, PvpEventConfig);
}

std::vector<FeatureStartEventTimeInfo> PvpContestConfig::Times() const {
    std::vector<FeatureStartEventTimeInfo> times;
    for (auto& [day, hour, minutes] : PvpEventConfig.StartEventTimeInfos)
        times.push_back(
            {.EventStartDayOfWeek = day, .EventStartHour = hour, .EventDurationMinutes = minutes, .WeekStartInfo = {}});
    return times;
}

void PvpFeatureState::Describe(Base::Fields& f) {
    f("PvpEventState", Event)("DuelResults", Results)("LastEventId", LastEventId)("LastDuelId", LastDuelId);
    f("CompletedDuelsCount", CompletedDuelsCount)("WonMatchesCount", WonMatchesCount)("GoldBalance", GoldBalance);
    f("IsTutorialPassed", IsTutorialPassed);
}

} // namespace Dodi
