/*
 * Ties the fields of the duel event's config and save to their stored names and permitted ranges,
 * and works out two things from them. CurrentWindow turns the weekly start times into the window
 * that applies at a given moment. State derives the phase of the event from which parts of the
 * save are filled. PvpFeature compares the window with the save to decide whether another event is
 * due.
 */
#include "features/duel/PvpEvent.h"

#include "app/economy/Amounts.h"
#include "base/Text.h"

namespace Dodi {

// --- the config

void PvpDuelInfo::Describe(Base::Fields& f) {
    f("LeaderboardId", LeaderboardId)("DurationTime", DurationTime, AnEventsLength);
    f("WinScoreAmount", WinScoreAmount, APositiveAmount);
    PvpPrize::Describe(f);
}

void PvpEventInfo::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("eventStartDayOfWeek", eventStartDayOfWeek, AWeekday)("eventStartHour", eventStartHour, AnHour);
    f("eventDurationTime", eventDurationTime, AnEventsLength);
}

void PvpEventInfo::Describe(Base::Fields& f) {
    FIELDS(f, IsAutoSearchMode, StartEventTimeInfos);
    f("DuelSettings", DuelSettings, {.atLeast = 1});
    FIELDS(f, ProgressRewardsSettings);
    f("MaxLives", MaxLives, {.atLeast = 1, .atMost = 10}); // each is a shield on the screen
}

void PvpConfig::FakeOnlineSettings::Describe(Base::Fields& f) {
    constexpr Base::FieldMarks Players{.atLeast = 0, .atMost = 1'000'000'000}; // the sum of two fits into an int
    f("minOnlinePlayersCount", minOnlinePlayersCount, Players)("maxOnlinePlayersCount", maxOnlinePlayersCount, Players);
    f("changePlayersCountValue", changePlayersCountValue, Players);
    FIELDS(f, changeOnlineSecondsDelay);
}

void PvpConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    Button.Describe(f);
    REMOTE_FIELDS(f, EnableFeatureSegments, UnlockTriggerData, ShowPriority, ShowDamagePriority, LoseInfoPriority,
                  EndLevelAnimationOrder, PushNotificationsConfig, OnTopWidgetRef, LoseInfoControl, ItemToShieldRef,
                  EventInfo, FakeOnline);
}

PvpConfig::Window PvpConfig::CurrentWindow(Base::DateTime now) const {
    std::vector<FeatureStartEventTimeInfo> times;
    // The binding goes by position, so it depends on the order in which StartEventTimeInfo
    // declares its fields.
    for (auto& [day, hour, minutes] : EventInfo.StartEventTimeInfos)
        times.push_back(
            {.EventStartDayOfWeek = day, .EventStartHour = hour, .EventDurationMinutes = minutes, .WeekStartInfo = {}});
    Window window{GetStartEventTimeInfo(times, now)};
    for (int i = 0; i < std::ssize(times); ++i) {
        const auto& time = times[static_cast<std::size_t>(i)];
        // The entry is found again by its start time. There is no break, so the last of several
        // entries with the same start counts, and -1 stays if none matches. PvpFeature compares
        // this position with the saved LastDateIndex.
        if (time.GetStartTime(false, window.Start) == window.Start) window.index = i;
    }
    return window;
}

std::vector<std::string> OpponentFaces() {
    std::vector<std::string> faces;
    for (int i = 1; i <= 49; ++i) faces.push_back(Base::Format("FakeAvatar{0}", i));
    return faces;
}

// --- the save

void DuelSaveModel::Describe(Base::Fields& f) {
    f("EndTime", EndTime)("Player", Player)("Opponent", Opponent)("OpponentAvatarId", OpponentAvatarId)(
        "OpponentTotalDamage", OpponentTotalDamage)("PlayerWinnerId", PlayerWinnerId)("FinishedTime", FinishedTime);
}

void PvpSaveModel::Describe(Base::Fields& f) {
    f("IsAnnounced", IsAnnounced)("Id", Id)("EndTime", EndTime)("Duel", Duel);
    // LivesCount begins as a copy of MaxLives, so both need the same limit of 10. The upper end of
    // DuelIndex depends on the config, and Begin compares it with the number of duels.
    f("LivesCount", LivesCount, {.atLeast = 0, .atMost = 10})("DuelIndex", DuelIndex, {.atLeast = 0});
    f("DuelWinsCount", DuelWinsCount);
    // ClaimRewards uses this count as an index and checks only its upper end, so it must not be
    // negative.
    f("ClaimedProgressRewardsCount", ClaimedProgressRewardsCount, {.atLeast = 0});
    f("IsLastLose", IsLastLose)("UsedOpponentAvatarIds", UsedOpponentAvatarIds)(
        "MetaGameWinsTimesCount", MetaGameWinsTimesCount)("LeaderboardDifficultyRangeMin",
                                                          LeaderboardDifficultyRangeMin);
}

PvpState PvpStorage::State() const {
    // A duel without a winner is still active, whatever its EndTime says: only PlayerWinnerId
    // decides it.
    if (!ActivePvp) return PvpState::None;
    if (!ActivePvp->Duel) return PvpState::SearchingOpponent;
    return ActivePvp->Duel->PlayerWinnerId.empty() ? PvpState::ActiveDuel : PvpState::DuelFinished;
}

void PvpStorage::Describe(Base::Fields& f) {
    f("EventId", EventId)("ActivePvp", ActivePvp)("LastDateIndex", LastDateIndex);
    f("LastFinishPvpDate", LastFinishPvpDate)("LastOnlinePlayersCount", LastOnlinePlayersCount);
    f("IsFirstInfoWindowShown", IsFirstInfoWindowShown)("Wins", Wins);
}

} // namespace Dodi
