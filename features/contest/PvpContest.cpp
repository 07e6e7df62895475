#include "features/contest/PvpContest.h"

namespace Dodi {

void PvpContestConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("EventStartDayOfWeek", EventStartDayOfWeek)("EventStartHour", EventStartHour);
    f("EventDurationTime", EventDurationTime);
}

void PvpContestConfig::EventSettings::Describe(Base::Fields& f) {
    f("StartEventTimeInfos", StartEventTimeInfos)("NewDuelPrice", NewDuelPrice);
    f("InitialGoldBalance", InitialGoldBalance)("GoldenBalanceValue", GoldenBalanceValue);
}

void PvpContestConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f("ApplyRewardPriority", ApplyRewardPriority, {.remote = "ApplyRewardPriority"});
    f("ShowPriority", ShowPriority, {.remote = "ShowPriority"});
    f("EndLevelAnimationOrder", EndLevelAnimationOrder, {.remote = "EndLevelAnimationOrder"});
    f("UnlockTriggerData", UnlockTriggerData, {.remote = "UnlockTriggerData"});
    f("DuelConfig", DuelConfig, {.remote = "DuelConfig"});
    f("PvpEventConfig", PvpEventConfig, {.remote = "PvpEventConfig"});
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
}

} // namespace Dodi
