/*
 * Runs a timed event in which the player enters one race after another; `kind` and `rules` hold
 * what differs between such events. Update() and EnterMeta() start an event when one is due,
 * StartNewRace() adds a record and Resume() opens its leaderboard, CompleteMatch3() feeds levels
 * in, and PayPrize() or CloseRace() ends the race. ActualRace() builds a fresh view of the saved
 * record on each call, so changes made through it need MarkForSaving(). A race must be closed
 * while its event still exists, because analytics and reward ids read the event.
 */
#include "features/races/RaceController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/races/RaceScreens.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

RaceController::RaceController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                               const EventControllerConfig& config, StorageItem& save, const RaceEventRules& rules,
                               Kind kind)
    : EventFeature(className, game, config, save), leaderboards(leaderboards), rules(rules), kind(std::move(kind)) {
    button.CanUnlock = [this] { return Event() || IsEventCanBeStarted(); };
}

RaceController::~RaceController() = default;

// --- time of the event

EventWindow RaceController::CurrentWindow() const {
    return OrAnyTime(GetStartEventTimeInfo(rules.StartEventConfigs, game.now()));
}

// Race events exclude each other: another RaceController in progress blocks a new one here. The
// cheat skips both this check and the time window.
bool RaceController::IsNewEventDue() const {
    if (CheatActivated()) return true;
    if (!CurrentWindow().CanBeStarted(game.now())) return false;
    return std::ranges::none_of(Manager().GetFeatures<RaceController>(),
                                [this](auto* other) { return other != this && other->IsInProgressState(); });
}

bool RaceController::IsAnnounced() const {
    return EventFeature::IsAnnounced() && !Event() && CanBeAnnounced() && IsNewEventDue();
}

bool RaceController::IsNeedToBeActive() const {
    return Event() || IsEventCanBeStarted() || IsAnnounced() || CheatActivated();
}

// The limit itself still counts: with a minimum of 30 minutes, an event with exactly 30 left takes
// another race, and one with 29 does not. False without an event, so callers may use Event() after
// a true result.
bool RaceController::HasTimeForRace() const {
    return Event() && Event()->EndTime - game.now() >= TimeSpan::FromMinutes(rules.MinLeftMinutesForRace);
}

// Also true when there is no event, as HasTimeForRace() is false then; HasRunOut() does ask for an
// event.
bool RaceController::HasEndedQuietly() const { return kind.endsQuietly && !ActualRace() && !HasTimeForRace(); }

// Can be true before the event's EndTime, once too little time is left for another race. An open
// race holds the event back, so that its result can still be shown and its prize claimed.
bool RaceController::HasRunOut() const {
    const bool isHeldOpen = kind.canBeHeldOpen && CheatActivated();
    return Event() && !ActualRace() && !HasTimeForRace() && !isHeldOpen;
}

void RaceController::End() {
    screens->Stop();
    EventFeature::End();
}

std::vector<std::string> RaceController::Windows() const { return screens->Windows(); }

void RaceController::Update() {
    if (!updates.TakeTurn(game.now())) return;
    // After DisposeEvent() nothing happens here until EnterMeta() clears the flag; otherwise
    // RefreshEvent() could start the next event on the following turn.
    if (awaitsReEnteringMeta || !IsSettledAtHome(game)) return;
    RefreshEvent();
    if (HasRunOut()) DisposeEvent();
    RefreshWidget();
}

std::vector<RunningEvent> RaceController::RunningEvents() {
    std::vector<RunningEvent> running;
    if (Event()) running.push_back({Event()->EndTime, CurrentWindow()});
    if (RaceRecord* race = Event() ? CurrentRecord() : nullptr) running.push_back({race->EndTime, CurrentWindow()});
    return running;
}

void RaceController::RefreshEvent() {
    if (Event() || !IsEventCanBeStarted()) return;
    // The event takes over the end of the window when it starts. The analytics below read Event(),
    // so they have to follow AddEvent().
    AddEvent().EndTime = CurrentWindow().End();
    screens->MarkButton();
    MarkForSaving();
    SendAnalytics("start");
    Engine::Log::Message(Base::Format("[{0}] Start new {0} {1}", kind.id, Event()->EventId));
}

void RaceController::DisposeEvent() {
    if (!Event()) return;
    // Analytics and log need the event's id, so they come before CloseEvent().
    SendAnalytics("finish");
    Engine::Log::Message(Base::Format("[{0}] Event Disposed {1}", kind.id, Event()->EventId));
    CloseEvent();
    MarkForSaving();
    awaitsReEnteringMeta = true;
    RefreshWidget();
}

// --- races

std::optional<Race> RaceController::ActualRace() const {
    RaceRecord* record = CurrentRecord();
    // A record whose leaderboard is not open counts as no race, which is the case until Resume()
    // has opened it.
    if (!record || !leaderboards.GetLeaderboardInstance(record->LeaderboardInstanceId)) return std::nullopt;
    return std::optional<Race>(std::in_place, leaderboards, *record, RulesOf(record), game.now());
}

void RaceController::Resume() {
    refreshes.Disconnect();
    RaceRecord* record = CurrentRecord();
    // Builds the Race directly, because ActualRace() gives nothing until Open() has created the
    // table.
    auto* table = record ? Race(leaderboards, *record, RulesOf(record), game.now()).Open() : nullptr;
    if (!table) return;
    MarkForSaving(); // opening the race has corrected its standings
    refreshes = table->Refreshed.Subscribe([this] {
        // Asks for the race again instead of capturing one: a Race keeps the time of its creation,
        // and the race may be closed by now.
        auto running = ActualRace();
        if (!running) return;
        running->CheckAndFreezeBots();
        MarkForSaving();
    });
}

bool RaceController::StartNewRace() {
    if (ActualRace()) Engine::Log::Error("Race already exist");
    // Everything that can refuse is checked before the records change. HasTimeForRace() also makes
    // sure that Event() exists for the end time below.
    if (!HasTimeForRace() || ActualRace() || !leaderboards.Knows(RulesOf(nullptr).leaderboardId)) return false;
    // The leaderboard of the old race is lost: neither the save nor the config has it.
    if (RaceRecord* old = CurrentRecord()) old->IsClosed = true;
    RaceRecord& record = AddRecord();
    record.StartTime = game.now();
    record.EndTime = Event()->EndTime;
    RaceController::Resume();
    MarkForSaving();
    // The new record alone is not enough: if its leaderboard could not be opened, there is no race
    // and the result is false.
    const auto race = ActualRace();
    if (race) SendAnalytics("tournament_start", &*race);
    return race.has_value();
}

std::vector<LeaderboardPlayerResultInfo> RaceController::Opponents(std::size_t count) const {
    std::vector<LeaderboardPlayerResultInfo> opponents;
    if (const auto race = ActualRace()) opponents = race->ActualRating();
    std::erase_if(opponents, [](auto& racer) { return racer.userId == LocalLeaderboard::PlayerId(); });
    while (opponents.size() < count) {
        // The number is the place in the list, so the same gap asks for the same bot next time.
        // With 2 real opponents and a count of 4, the ids end in 2 and 3.
        const std::string id = Base::Format("{0}_MockBot_{1}", kind.id, opponents.size());
        opponents.push_back(LeaderboardPlayerResultInfo::OfBot(leaderboards.Bots().GetOrCreateBot(id)));
    }
    opponents.resize(count);
    return opponents;
}

auto RaceController::GetProgress() const -> Progress {
    const auto race = ActualRace();
    return {Event() && game.now() < Event()->EndTime, race ? race->PlayerRatingInfo().score : 0};
}

void RaceController::AddScore_ByCheats(int score) {
    if (!ActualRace()) StartNewRace();
    EventFeature::AddScore_ByCheats(score);
}

void RaceController::SetEndTime_ByCheats(DateTime end) {
    if (Event()) Event()->EndTime = end;
    // The race has its own copy of the end time, so changing the event alone would leave it
    // running to the old one.
    if (RaceRecord* race = CurrentRecord()) race->EndTime = end;
    MarkForSaving();
}

void RaceController::EndRaceAtPlace_ByCheats(int place) {
    if (!ActualRace()) StartNewRace();
    if (auto race = ActualRace()) race->EndRaceAtPosition_ByCheats(place);
    MarkForSaving();
    RefreshWidget();
}

void RaceController::ClearAndResetEvent_ByCheats() {
    Clear_ByCheats();
    ForceStart();
}

void RaceController::Clear_ByCheats() {
    // Before DisposeEvent(), since closing the race reports the event's id. A prize that can be
    // claimed is paid out here too.
    CloseRace();
    DisposeEvent();
    ClearSaves_ByCheats();
    MarkForSaving();
    RefreshWidget();
}

std::vector<DeveloperCommand> RaceController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{
        {"Another event", [this] { ClearAndResetEvent_ByCheats(); }},
        {"Delete all events", [this] { Clear_ByCheats(); }},
        {"Ends in a minute", [this] { SetEndTime_ByCheats(game.now() + TimeSpan::FromMinutes(1)); }}};
    // A place beyond the number of racers leaves the standings as they are. `place` is captured by
    // value, because the commands run after the loop.
    for (const int place : {1, 2, 3, 4})
        commands.push_back(
            {Base::Format("End at place {0}", place), [this, place] { EndRaceAtPlace_ByCheats(place); }});
    return commands;
}

void RaceController::CloseRace() {
    auto race = ActualRace();
    if (!race) return;
    // Sent while the leaderboard still exists, as the final score and place are read from it.
    SendAnalytics("tournament_finish", &*race);
    // After PayPrize() this is false, because RewardsClaimed is already set, so the prize is not
    // paid twice.
    if (race->CanClaim()) {
        Engine::Log::Error(Base::Format("Force claim {0}race rewards while Disposing", kind.logName));
        ClaimRewards(*race, true);
    }
    refreshes.Disconnect();
    race->Close();
    Engine::Log::Message(Base::Format("[{0}] Race {1} Disposed", kind.id, race->Record.Number));
    MarkForSaving();
    RefreshWidget();
}

void RaceController::ClaimRewards(Race& race, bool notify) {
    game.rewards.ApplyRewards(race.Prize().RewardInfos, RaceAnalyticsId(race.Record), notify);
    race.Record.RewardsClaimed = true;
}

// Must be called with a race open. The prize is copied and the place reported before CloseRace()
// deletes the leaderboard on which both depend.
FeatureRewardPackConfig RaceController::PayPrize() {
    auto race = ActualRace();
    const FeatureRewardPackConfig prize = race->Prize();
    OnPrizeClaimed(race->PlayerRatingInfo().position);
    SendAnalytics("reward", &*race);
    ClaimRewards(*race, false);
    CloseRace();
    return prize;
}

std::string RaceController::RaceAnalyticsId(const RaceRecord& race) const {
    // Race 3 of event 7 gives the kind's id followed by "_7_3".
    return Base::Format("{0}_{1}_{2}", kind.id, Event()->EventId, race.Number);
}

void RaceController::CompleteMatch3(bool isWin, int) {
    auto race = ActualRace();
    if (!race) return;
    // A lost or uncounted level passes 0 on. Saving follows in either case, since the opponents
    // may have moved.
    screens->SetStepsToShow(race->CompleteMatch3(isWin));
    MarkForSaving();
}

// Needs an event. Messages about the event itself come without a race; "reward" leaves out the
// speed level, and the score and place go out with "tournament_finish" alone.
void RaceController::SendAnalytics(const std::string& name, const Race* race) const {
    Engine::Json json = game.analytics.CommonValues();
    json.Append(kind.fieldPrefix + "_id", Event()->EventId);
    const bool isReward = name == "reward";
    if (race) AddIds(json, race->Record, isReward);
    if (race && !isReward) json.Append(kind.fieldPrefix + "_speadlvl", SpeedLevel());
    if (race && name == "tournament_finish") {
        const auto player = race->PlayerRatingInfo();
        json.Append(kind.fieldPrefix + "_finalscore", player.score);
        json.Append(kind.fieldPrefix + "_result", player.position);
    }
    game.analytics.SendEvent(kind.eventPrefix + name, json);
}

// --- at home

void RaceController::RefreshWidget() { screens->RefreshWidget(); }

void RaceController::EnterMeta(GameState) {
    awaitsReEnteringMeta = false;
    RefreshEvent();
    screens->OnEnterHome();
}

bool RaceController::HasEndLevelAnimation() const {
    return screens->HasStepsToShow() || (kind.unlocksAfterLevel && button.IsAboutToUnlock());
}

// Steps in the race go before the unlocking of the button. The second branch relies on
// HasEndLevelAnimation() having been asked first.
void RaceController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (screens->HasStepsToShow())
        screens->PlaySteps(std::move(done));
    else
        button.WaitLocked(std::move(done));
}

int RaceController::GetPriority() const {
    const auto race = ActualRace();
    return race && race->CanClaim() ? config.ApplyRewardPriority : config.ShowPriority;
}

bool RaceController::IsNeedLockInputBeforeShowChain() const {
    if (!Event()) return false;
    const auto race = ActualRace();
    // Mirrors the conditions under which Show() has something to open, so the two have to change
    // together: a finished race, a start window not yet shown, or no time for another race.
    return race ? race->IsOver() : !Event()->StartWindowShown || (!HasTimeForRace() && !kind.endsQuietly);
}

void RaceController::Show(GameState, Engine::Completion<Shown> done) {
    const auto race = ActualRace();
    if (kind.endsQuietly && HasRunOut()) DisposeEvent();
    // The exchange runs only with an event and no race, and returns the old value: the first visit
    // gives true and marks the window as shown, the next gives false.
    const bool isNew = Event() && !race && !std::exchange(Event()->StartWindowShown, true);
    const bool hasNews = race ? race->IsOver() : isNew || (Event() && !HasTimeForRace());
    if (isNew) MarkForSaving();
    // A finished race that cannot be shown offline stays open, so a later visit can present it.
    if (race && hasNews && !CanBeOpened()) {
        if (const MetaScreen* screen = HomeScreen(game)) screen->ShowNoInternetText();
        return done(Shown::Nothing);
    }
    if (hasNews)
        Open(std::move(done));
    else
        done(Shown::Nothing);
}

void RaceController::Open(Engine::Completion<Shown> done) { screens->Open(std::move(done)); }

bool RaceController::CanBeOpened() const {
    const auto race = ActualRace();
    // Offline, a race that is still running can be opened, a finished one only if the kind allows
    // it, and without a race there is nothing to open.
    return game.internet.IsInternetAvailable() || (race && (kind.showsEndOffline || !race->IsOver()));
}

// --- below the windows of a level

int RaceController::BottomContentPriority(LevelWindow window) const {
    const auto& priorities = rules.BriefingConfig;
    const bool isBriefing = window == LevelWindow::Briefing;
    const auto race = ActualRace();
    if (!Event()) return -1;
    // Asked before IsOver(), because a race with a prize to claim is over too and would get the
    // base priority or -1.
    if (race && race->CanClaim()) return priorities.PriorityRewards;
    if (!race || race->IsOver()) return isBriefing ? priorities.PriorityBase : -1;
    return isBriefing ? priorities.PriorityRatingBriefing : priorities.PriorityRatingVictory;
}

void RaceController::SetupBottomContent(LevelWindow window, Engine::SceneObject& place) {
    screens->ShowPanel(window, place);
}

// --- reminders

void RaceController::RegisterPushNotifications() {
    if (!MayRun()) return;
    const DateTime now = game.now();
    const auto schedule = [this](const char* suffix, DateTime time) { Remind(kind.reminderPrefix + suffix, time); };
    const DateTime nextStart = GetNextStartTime(rules.StartEventConfigs, now);
    const auto weekOf = FeatureStartEventTimeInfo::GetIso8601WeekOfYear;
    // Compares ISO weeks, which begin on Monday: on a Sunday, a start on the next day already
    // belongs to next week and is announced only if the kind wants that.
    if (kind.remindsOfNextWeek || weekOf(nextStart) == weekOf(now)) schedule("event_started", nextStart);
    const auto race = ActualRace();
    if (!race) return;
    if (race->HasPlayerWon())
        schedule("event_end", kind.remindsOfPrizeAtOnce ? now + TimeSpan::FromSeconds(10) : race->Record.EndTime);
    const DateTime end = race->Record.EndTime;
    // Set for one hour before the end, whether or not the player has won: a race that ends at
    // 18:00 gives 17:00.
    Remind(kind.reminderPrefix + std::string("fast"), end - TimeSpan::FromHours(1), end);
}

} // namespace Dodi
