/*
 * Runs a cup in which weekly periods decide when a player may join, while the play time is the
 * player's own. EnterMeta moves from Rest to PreStarted when a period is open, StartPlaying begins
 * the personal time, and Update ends an invitation that nobody accepted and reports the end of the
 * period. The save links these steps: StartTime and EndTime first describe the period and later
 * the player's own time, while FinishTime keeps the end of the period. LevelPlayed turns tickets
 * into points, and the remaining methods derive panels, reminders and reports from the same state.
 */
#include "features/tickets/TicketsTournament.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "app/notifications/PushNotifications.h"
#include "meta/MainManager.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

// The constructor hands this to CupFeature, so the shared cup code works with the names and
// switches of this event.
static constexpr CupKind TicketsKind{
    .name = "Tickets",
    .startWindow = "TicketsStartWindow",
    .leaderboardWindow = "TicketsLeaderBoardWindow",
    .startRewardWindow = "TicketsStartRewardWindow",
    .rewardWindow = "TicketsRewardWindow",
    .texts = "tickets",
    .tableCompleted = "kingscup.leaderboardwindow_completed",
    .missingTable = "Leaderboard {0} is NULL!",
    .startReason = "vantorre",
    .completeReason = "vantorre_completed",
    .states = {CupState::Rest, CupState::PreStarted, CupState::InProgress, CupState::Completed},
    .allStartAtZero = true,
    .endsAnywhere = true,
    .canPlayFromTable = true,
    .showsBadgeAtOnce = false,
    .showsTableOffline = true,
    .showsPlaceOffline = true,
};

void TicketsTournamentEventConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("EventStartDayOfWeek", EventStartDayOfWeek, AWeekday)("EventStartHour", EventStartHour, AnHour);
    f("EventStartWholeDuration", EventStartWholeDuration, AnEventsLength);
    FIELDS(f, StartEventMinimunTimeLeft);
}

void TicketsTournamentEventConfig::Describe(Base::Fields& f) {
    CupConfig::Describe(f);
    REMOTE_FIELDS(f, StartEventTimeInfos);
    // Several names in the config differ from the members they fill: "CompleteEventRewardInfos",
    // for example, goes to RewardsByPlace. Renaming a member is harmless, changing a string is
    // not.
    f.Remote("StartEventPlayDurationTime", StartEventPlayDurationTime, AnEventsLength)
        .Remote("StartEventRewardInfo", StartReward)
        .Remote("CompleteEventRewardInfos", RewardsByPlace, {.atLeast = 1})
        .Remote("ticketsTournamentItemToShield", ItemToShield);
    REMOTE_FIELDS(f, BriefingConfig);
    f.Remote("PlayersCount", PlayersCount, {.atLeast = 1});
}

void TicketsTournamentStorage::Describe(Base::Fields& f) {
    f("EndTime", EndTime)("FinishTime", FinishTime)("StartTime", StartTime)("LastDates", LastDates);
    f("StateType", StateType)("IsFinishSent", IsFinishSent)("TicketsTournamentEventId", EventId)("Wins", Wins);
    f("LeaderboardId", LeaderboardId);
}

TicketsTournamentEventController::TicketsTournamentEventController(MainManager& game, LeaderboardsManager& leaderboards,
                                                                   const TicketsTournamentEventConfig& config)
    : CupFeature("TicketsTournamentEventController", game, leaderboards, config, TicketsKind) {}

// --- time of the event

std::vector<FeatureStartEventTimeInfo> TicketsTournamentEventController::Times() const {
    std::vector<FeatureStartEventTimeInfo> times;
    // The durations in the config are minutes, as is StartEventPlayDurationTime, which
    // StartPlaying adds to the current time.
    for (auto& time : config.StartEventTimeInfos)
        times.push_back({.EventStartDayOfWeek = time.EventStartDayOfWeek,
                         .EventStartHour = time.EventStartHour,
                         .EventDurationMinutes = time.EventStartWholeDuration,
                         .StartEventMinimumMinutesLeft = time.StartEventMinimunTimeLeft,
                         .WeekStartInfo = {}});
    return times;
}

/// Returns the player's own time once they have begun. Before that, returns the current period in which they can begin,
/// unless they have used it already. Only periods of this week are checked for that, not the rest of one that has begun
/// last week.
EventWindow TicketsTournamentEventController::CurrentWindow() const {
    if (HasBegun()) return {save.StartTime, config.StartEventPlayDurationTime, 0};
    const DateTime now = game.now();
    auto times = Times();
    std::erase_if(times, [&](auto& time) {
        const DateTime start = time.GetStartTime(false, now);
        const DateTime end = start + TimeSpan::FromMinutes(time.EventDurationMinutes);
        // Both ends count, because StartPlaying stores the very start of the period. A range also
        // survives a changed config: if Monday 10:00 was used and the period now starts at 08:00
        // and lasts 2880 minutes, the stored date still lies inside and the period stays used.
        return std::ranges::any_of(save.LastDates, [=](DateTime date) { return date >= start && date <= end; });
    });
    return OrAnyTime(GetStartEventTimeInfo(times, now));
}

void TicketsTournamentEventController::EnterMeta(GameState from) {
    if (State() == CupState::Rest && CanBeStarted()) {
        SetEndTime();
        save.StartTime = CurrentWindow().Start;
        // A copy is needed because StartPlaying overwrites EndTime with the player's own end,
        // while Update still needs the end of the period for "finish_all".
        save.FinishTime = save.EndTime;
        save.IsFinishSent = false;
        SetState(CupState::PreStarted);
        SendAnalytics("start", {});
    }
    // Comes last, so that the shared code already sees PreStarted when an event has just been
    // announced.
    CupController::EnterMeta(from);
}

void TicketsTournamentEventController::Update() {
    CupController::Update();
    // The shared update above runs on every call, the checks below only when TakeTurn allows it.
    if (!periodChecks.TakeTurn(game.now())) return;
    if (State() == CupState::PreStarted && TimeLeft() <= TimeSpan()) { // the player has not joined
        CompleteCurrentEvent();
        Rest();
    }
    // A player who is still playing delays the report. If the period ends at 10:00 and they joined
    // at 9:30 for 60 minutes, it waits until they have left InProgress, after 10:30. An empty
    // FinishTime means that no period has been entered yet.
    const bool isOver =
        State() != CupState::InProgress && save.FinishTime != DateTime() && game.now() >= save.FinishTime;
    // The exchange sets the flag and returns its old value, so the report goes out once; EnterMeta
    // clears the flag for the next period.
    if (isOver && !std::exchange(save.IsFinishSent, true)) {
        SendAnalytics("finish_all", {});
        MarkForSaving();
    }
}

// --- playing

/// Pays the gift and starts the player's own time, which is never cut short by the end of the period. The period counts
/// as used from now on, so that nobody gets the gift twice by leaving.
void TicketsTournamentEventController::StartPlaying() {
    // Must run while StartTime is still the start of the period, since CurrentWindow looks for
    // that date. The search keeps a repeated call from storing it twice.
    if (std::ranges::find(save.LastDates, save.StartTime) == save.LastDates.end())
        save.LastDates.push_back(save.StartTime);
    GrantStartReward();
    save.StartTime = game.now();
    save.EndTime = save.StartTime + TimeSpan::FromMinutes(config.StartEventPlayDurationTime);
    StartEvent(0);
    SendAnalytics("tournament_start", {});
}

void TicketsTournamentEventController::Begin_ByCheats() { screens->Begin_ByCheats(); }

void TicketsTournamentEventController::LevelPlayed(bool isWin, int points) {
    if (State() != CupState::InProgress) return;
    // Tickets are taken even after a defeat, so those of a lost level don't count for the next
    // one. With 4 new tickets, 3 late ones and 2 points, a victory adds 7 * 2 = 14.
    const int tickets = game.match3.TicketsScore.TakeNew(this) + std::exchange(lateTickets, 0);
    // Cleared before points are added, so that the report of a lost level doesn't repeat an
    // earlier score.
    reportedScore = 0;
    screens->SetNewPoints(0);
    if (isWin) AddPoints(tickets * points);
    LetOthersPlay(isWin, points);
    SendAnalytics("score", {{"score", reportedScore},
                            {"position", ReportedPlace()},
                            {"factor_active", game.multiplier.MultiplierFactor()}});
}

/// Keeps the tickets of the celebration for the next level.
void TicketsTournamentEventController::AwardMatch3(bool, int) { lateTickets = game.match3.TicketsScore.TakeNew(this); }

void TicketsTournamentEventController::Reset_ByCheats() {
    // Without the used dates, the current period can be joined again. The empty FinishTime also
    // keeps Update from reporting the end of a period that was reset.
    save.LastDates.clear();
    save.StartTime = save.EndTime = save.FinishTime = {};
    save.EventId = 0;
    CupController::Reset_ByCheats();
}

// --- below the windows of levels

int TicketsTournamentEventController::BottomContentPriority(LevelWindow window) const {
    const auto& priorities = config.BriefingConfig;
    const bool isBriefing = window == LevelWindow::Briefing;
    // A running event has a panel in both windows; in the other states only the briefing can have
    // one, and -1 is returned where there is nothing to show.
    if (State() == CupState::InProgress)
        return isBriefing ? priorities.PriorityRatingBriefing : priorities.PriorityRatingVictory;
    if (!isBriefing || State() == CupState::Rest) return -1;
    if (State() == CupState::PreStarted) return priorities.PriorityBase;
    // Of the states in TicketsKind only Completed is left here. A prize to collect gives the low
    // priority 0, and without one there is no reason for a panel.
    return HasPrize(PlayerPlace()) ? 0 : -1;
}

void TicketsTournamentEventController::SetupBottomContent(LevelWindow window, Engine::SceneObject& place) {
    screens->ShowPanel(window, place);
}

// --- reminders

void TicketsTournamentEventController::RegisterPushNotifications() {
    const DateTime now = game.now();
    const DateTime nextStart = GetNextStartTime(Times(), now);
    Remind("vintorre.pushnotification.event_started", nextStart,
           GetStartEventTimeInfo(Times(), nextStart).LastStart()); // the night may move a reminder by half a day
    // Here EndTime is the player's own end: for 20:00 the reminder is set to 19:45, with 20:00 as
    // its limit.
    if (State() == CupState::InProgress)
        Remind("vintorre.pushnotification.fast", save.EndTime - TimeSpan::FromMinutes(15), save.EndTime);
    if (State() == CupState::Completed && HasPrize(PlayerPlace()))
        Remind("vintorre.pushnotification.event_end", now + TimeSpan::FromHours(1));
}

// --- analytics

/// Translates the names of reports and fields to those that the back end knows.
void TicketsTournamentEventController::SendAnalytics(const char* event,
                                                     std::initializer_list<Engine::Json::Member> values) const {
    // The comparisons below need a string_view; `==` on a const char* would compare addresses
    // instead of text.
    const std::string_view name = event;
    const bool isIdIncremented = name == "finish_all"; // EventId has already gone up by then
    Engine::Json json = game.analytics.CommonValues();
    // The bool counts as 0 or 1: with EventId at 5, "finish_all" reports 4 and other events report
    // 5.
    json.Append("vantorre_id", save.EventId - isIdIncremented);
    if (name == "finish" || name == "tournament_start")
        json.Append("cup_speadlvl", game.progress.GetAverageLevelsPerDay());
    // "score" becomes "vantorre_score" and "position" becomes "vantorre_result", while
    // "factor_active" keeps its name.
    for (auto& [key, value] : values)
        json.Append(key == "factor_active" ? key : key == "position" ? "vantorre_result" : "vantorre_" + key, value);
    // "finish" belongs to the player's own time and pairs with "tournament_start", so it gets the
    // longer name. "finish_all" closes the period and pairs with "start".
    game.analytics.SendEvent(name == "finish"       ? "event_vantorre_tournament_finish"
                             : name == "finish_all" ? "event_vantorre_finish"
                                                    : "event_vantorre_" + std::string(name),
                             json);
}

} // namespace Dodi
