#include "features/races/RaceController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/common/CupStartWindow.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/races/RaceScreen.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>
#include <limits>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

RaceController::RaceController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                               const EventControllerConfig& config, const RaceEventRules& rules, Kind kind)
    : EventFeature(className, game, config), leaderboards(leaderboards), rules(rules), kind(std::move(kind)) {}

// --- when it is

EventWindow RaceController::CurrentWindow() const {
    return OrAnyTime(GetStartEventTimeInfo(rules.StartEventConfigs, game.now()));
}

bool RaceController::IsWindowOpen(const TriggerData& trigger) const {
    if (CheatActivated()) return true;
    if (!HasReached(trigger) || !CurrentWindow().CanBeStarted(game.now())) return false;
    return std::ranges::none_of(Manager().GetFeatures<RaceController>(),
                                [this](auto* other) { return other != this && other->IsInProgressState(); });
}

bool RaceController::IsAnnounced() const {
    return !Event() && CanBeAnnounced() && !IsEventCanBeStarted() && IsWindowOpen(config.UnlockTriggerData);
}

bool RaceController::IsNeedToBeActive() const {
    return Event() || IsEventCanBeStarted() || IsAnnounced() || CheatActivated();
}

bool RaceController::HasTimeForRace() const {
    return Event() && Event()->EndTime - game.now() >= TimeSpan::FromMinutes(rules.MinLeftMinutesForRace);
}

bool RaceController::HasRunOut() const {
    const bool isHeld = kind.canBeHeldOpen && CheatActivated();
    return Event() && !ActualRace() && !HasTimeForRace() && !isHeld;
}

void RaceController::Update() {
    if (!updates.IsDue(game.now())) return;
    if (awaitsReEnteringMeta || !IsSettledAtHome(game)) return;
    RefreshEvent();
    if (HasRunOut()) DisposeEvent();
    RefreshWidget();
}

std::vector<RunningEvent> RaceController::RunningEvents() {
    std::vector<RunningEvent> all;
    if (Event()) all.push_back({Event()->EndTime, CurrentWindow()});
    if (RaceRecord* race = Event() ? OpenRecord() : nullptr) all.push_back({race->EndTime, CurrentWindow()});
    return all;
}

void RaceController::RefreshEvent() {
    if (Event() || !IsEventCanBeStarted()) return;
    AddEvent().EndTime = CurrentWindow().End();
    hasNotifications = true;
    MarkForSaving();
    Tell("start");
    Engine::Log::Message(Base::Format("[{0}] Start new {0} {1}", kind.id, Event()->EventId));
}

void RaceController::DisposeEvent() {
    if (!Event()) return;
    Tell("finish");
    Engine::Log::Message(Base::Format("[{0}] Event Disposed {1}", kind.id, Event()->EventId));
    CloseEvent();
    MarkForSaving();
    awaitsReEnteringMeta = true;
    RefreshWidget();
}

// --- races

std::optional<Race> RaceController::ActualRace() const {
    RaceRecord* record = OpenRecord();
    if (!record || !leaderboards.GetLeaderboardInstance(record->LeaderboardInstanceId)) return std::nullopt;
    return std::optional<Race>(std::in_place, leaderboards, *record, RulesOf(record), game.now());
}

void RaceController::Resume() {
    refreshes.Disconnect();
    RaceRecord* record = OpenRecord();
    auto* table = record ? Race(leaderboards, *record, RulesOf(record), game.now()).Open() : nullptr;
    if (!table) return;
    refreshes = table->Refreshed.Subscribe([this] {
        auto running = ActualRace();
        if (!running) return;
        running->CheckAndFreezeBots();
        MarkForSaving();
    });
}

bool RaceController::StartNewRace() {
    if (ActualRace()) Engine::Log::Error("Race already exist");
    if (!HasTimeForRace() || ActualRace() || !leaderboards.Knows(RulesOf(nullptr).leaderboardId)) return false;
    if (RaceRecord* old = OpenRecord()) old->IsClosed = true; // neither the save nor the config knows its table
    RaceRecord& record = AddRecord();
    record.StartTime = game.now();
    record.EndTime = Event()->EndTime;
    RaceController::Resume();
    MarkForSaving();
    const auto race = ActualRace();
    if (race) Tell("tournament_start", &*race);
    return race.has_value();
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
    if (RaceRecord* race = OpenRecord()) race->EndTime = end;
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
    CloseRace();
    DisposeEvent();
    ClearSaves_ByCheats();
    MarkForSaving();
    RefreshWidget();
}

std::vector<DeveloperCommand> RaceController::DeveloperCommands() {
    std::vector<DeveloperCommand> all{
        {"Another event", [this] { ClearAndResetEvent_ByCheats(); }},
        {"Forget all events", [this] { Clear_ByCheats(); }},
        {"Ends in a minute", [this] { SetEndTime_ByCheats(game.now() + TimeSpan::FromMinutes(1)); }}};
    for (const int place : {1, 2, 3, 4})
        all.push_back({Base::Format("End at place {0}", place), [this, place] { EndRaceAtPlace_ByCheats(place); }});
    return all;
}

void RaceController::CloseRace() {
    auto race = ActualRace();
    if (!race) return;
    Tell("tournament_finish", &*race);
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

void RaceController::CompleteMatch3(bool isWin, int) {
    auto race = ActualRace();
    if (!race) return;
    scoreChanges = race->CompleteMatch3(isWin);
    MarkForSaving();
}

void RaceController::Tell(const std::string& event, const Race* race) const {
    Engine::Json values = game.analytics.Begin();
    values.Append(kind.values + "_id", Event()->EventId);
    const bool isReward = event == "reward";
    if (race) AddIds(values, race->Record, isReward);
    if (race && !isReward) values.Append(kind.values + "_speadlvl", SpeedLevel());
    if (race && event == "tournament_finish") {
        const auto player = race->PlayerRatingInfo();
        values.Append(kind.values + "_finalscore", player.score);
        values.Append(kind.values + "_result", player.position);
    }
    game.analytics.SendEvent(kind.event + event, values);
}

// --- at home

/// As things stand now: what a level has decided the button says when the player has seen it arrive there.
std::function<std::string()> RaceController::TimeText() const {
    const auto say = [](const std::string& text) { return [text] { return text; }; };
    if (!Event()) return say(Base::Format(Engine::Translate("eventsannouncer.level"), FirstLevel()));
    const auto race = ActualRace();
    if (race && IsCalling(*race)) return say(Engine::Translate("event.open"));
    return race && race->IsOver() ? say(Engine::Translate(kind.completed)) : EventTimeText();
}

/// Races come and go meanwhile.
std::function<std::string()> RaceController::EventTimeText() const {
    return lifetime.Guard([this]() -> std::string {
        return Event() ? GetTimeString(Event()->EndTime - game.now(), {.atEnd = Engine::Translate(kind.completed)})
                       : Engine::Translate(kind.completed);
    });
}

bool RaceController::IsCalling(const Race& race) const {
    return kind.callsToPrize && race.CanClaim() && race.TimeLeft() > TimeSpan();
}

void RaceController::EnterMeta(GameState) {
    awaitsReEnteringMeta = false;
    scoreChanges = 0; // they have arrived, or there was nobody to take them
    RefreshEvent();
    RefreshWidget();
}

void RaceController::RefreshWidget() {
    using enum EventButton::Look;
    const auto race = ActualRace();
    if (race && scoreChanges > 0 && button) return; // the rest follows when he sees them arrive
    const bool isGone = !race && !HasTimeForRace() && kind.endsQuietly;
    const auto look = !Event()                   ? (IsAnnounced() ? Locked : Hidden)
                      : isGone                   ? Hidden
                      : !race || !race->IsOver() ? Counting
                      : IsCalling(*race)         ? Claim
                                                 : Completed;
    const bool isPlaceGone = race && !kind.keepsPlace && race->TimeLeft() <= TimeSpan();
    hasNotifications |= race && (kind.callsOnlyAtEnd ? race->IsOver() : race->HasNews());
    if (!button.Show(look, TimeText(), hasNotifications && !isPlaceGone ? 1 : 0)) return;
    button->SetIcon(App().content.Load<Engine::Sprite>(Picture()));
    if (auto* label = button->Object().GetBelow<CupPlace>(Engine::Inactive::Too))
        label->Show(race && !isPlaceGone ? race->PlayerRatingInfo().position : 0);
    if (auto* back = button->Object().GetBelow<VariantsSelector>(Engine::Inactive::Too)) // the last one is for the end
        back->SelectVariant(look == Completed ? back->VariantsAmount() - 1 : Look());
}

void RaceController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (!HasScoreToShow()) return button.WaitLocked(std::move(done));
    button.Play([this] { return PlaySteps(); }, std::move(done));
}

Engine::Routine RaceController::PlaySteps() {
    const int steps = std::exchange(scoreChanges, 0);
    const auto land = [this] {
        if (!kind.showsPlaceAtRest) RefreshWidget();
    };
    co_await button->Receive(App().content.Load<Engine::Sprite>(StepPicture()), steps, false, lifetime.Guard(land));
    RefreshWidget();
    ShowLevelsLeft();
}

/// When it is not far any more, and he can't fall back.
void RaceController::ShowLevelsLeft() const {
    const auto race = ActualRace();
    auto* tooltip = button->Object().Get<MomentaryTooltip>();
    if (tooltip && race && !race->IsOver()) tooltip->Show(race->Rules.goal - race->PlayerRatingInfo().score);
}

int RaceController::GetPriority() const {
    const auto race = ActualRace();
    return race && race->CanClaim() ? config.ApplyRewardPriority : config.ShowPriority;
}

bool RaceController::IsNeedLockInputBeforeShowChain() const {
    if (!Event()) return false;
    const auto race = ActualRace();
    return race ? race->IsOver() : !Event()->StartWindowShown || (!HasTimeForRace() && !kind.endsQuietly);
}

void RaceController::Show(GameState, Engine::Completion<Shown> done) {
    const auto race = ActualRace();
    if (kind.endsQuietly && HasRunOut()) DisposeEvent();
    const bool isNew = Event() && !race && !std::exchange(Event()->StartWindowShown, true);
    const bool hasNews = race ? race->IsOver() : isNew || (Event() && !HasTimeForRace());
    if (isNew) MarkForSaving();
    if (race && hasNews && !IsWithinReach()) {
        if (const MetaScreen* screen = game.CurrentHome->Screen()) screen->ShowNoInternetText();
        return done(Shown::Nothing);
    }
    hasNews ? Open(std::move(done)) : done(Shown::Nothing);
}

/// A race that goes on can be looked at without a network.
bool RaceController::IsWithinReach() const {
    const auto race = ActualRace();
    return game.internet.IsInternetAvailable() || (race && (kind.showsEndOffline || !race->IsOver()));
}

void RaceController::Open(Engine::Completion<Shown> done) {
    playing.Start([this, done] { return PlayOn(done); });
}

/// An invitation, a race, its prize and the next invitation, for as long as the player likes and there is time.
Engine::Routine RaceController::PlayOn(Engine::Completion<Shown> done) {
    const bool isEvent = Event(); // else it is only announced
    const auto hasRunOut = [=, this] { return isEvent && !ActualRace() && !HasTimeForRace(); };
    int place = 0;
    for (;;) {
        if (!ActualRace()) {
            const bool isAccepted = !hasRunOut() && co_await Invite(place);
            if (hasRunOut()) { // perhaps behind that window
                DisposeEvent();
                co_await SayGoodbye();
                break;
            }
            if (!isAccepted) break;
            if (!Event() && (kind.invitesOffline || game.internet.IsInternetAvailable()))
                co_return LeaveForLevel(game, done); // towards the level from which it runs
        }
        if (!IsWithinReach()) {
            ShowNoInternetText(game);
            break;
        }
        if (!ActualRace() && kind.beginsAtOnce && !StartNewRace()) break;
        if (TakeFirstInfo()) {
            game.ui.Windows->Hide();
            co_await Engine::Ask<>([this](auto answer) { ShowInfoWindow(answer); });
        }
        if (!co_await ChooseAvatarController::CheckPlayerAvatar(game.ui)) break;
        if (!ActualRace() && !StartNewRace()) break;
        const auto chest = co_await ShowRace();
        if (!chest) break;
        const auto race = ActualRace();
        const bool isWithinReach = !*chest || game.internet.IsInternetAvailable();
        if (!*chest || !isWithinReach) game.ui.Windows->Hide();
        if (!isWithinReach) {
            ShowNoInternetText(game);
            break;
        }
        if (!race || !race->IsOver() || (race->CanClaim() && !*chest)) break;
        place = *chest ? race->PlayerRatingInfo().position : 0;
        if (!*chest) {
            CloseRace();
            continue;
        }
        const auto isTaken = std::make_shared<bool>(false);
        RewardsWindow::Open(game, PayPrize(*chest), lifetime.Guard([this, isTaken] {
            *isTaken = true;
            HasTakenPrize();
        }));
        co_await Engine::Seconds(0.8); // until it covers the race
        game.ui.Windows->Hide();
        co_await Engine::Until([isTaken] { return *isTaken; });
    }
    done(Shown::Something);
}

Engine::Ask<bool> RaceController::SayGoodbye() {
    return Engine::Ask<bool>([this](auto answer) { NoticeWindow::Open(game.ui, kind.endWindow, {"", {}, answer}); });
}

// --- the window that invites

/// Some of those who take part, and the player.
void RaceController::ShowRacers(BaseFrame& frame) const {
    const auto views = frame.Object().GetAllBelow<LeaderboardPlayerInfoControl>(Engine::Inactive::Too);
    const std::string player = LocalLeaderboard::PlayerId();
    const auto race = ActualRace();
    std::vector<LeaderboardPlayerResultInfo> racers;
    if (race) racers = race->ActualRating();
    std::erase_if(racers, [&](auto& racer) { return racer.userId == player; });
    while (racers.size() + 1 < views.size()) {
        const std::string id = Base::Format("{0}_MockBot_{1}", kind.id, racers.size());
        racers.push_back(LeaderboardPlayerResultInfo::OfBot(leaderboards.Bots().GetOrCreateBot(id)));
    }
    racers.resize(views.empty() ? 0 : views.size() - 1);
    racers.push_back(LeaderboardPlayerResultInfo::OfPlayer());
    racers.back().userName = ChooseAvatarController::PlayerName();
    for (std::size_t i = 0; i < views.size(); ++i) views[i]->Fill(racers[i]);
}

Engine::Ask<bool> RaceController::Invite(int previousPlace) {
    return AskWindow<CupStartWindow, bool>(kind.startWindow, [=, this](CupStartWindow& window, auto answer) {
        const bool isLocked = !Event();
        window.Show(TimeText(), isLocked ? FirstLevel() : 0, RulesOf(nullptr).prizes, StartText(previousPlace));
        VariantsSelector::SelectBelow(window.Object(), Look());
        ShowRacers(window);
        hasNotifications = false;
        RefreshWidget();
        return window.PlayPressed.Subscribe([answer] { answer(true); });
    });
}

// --- the race

Engine::Ask<Engine::Ref<Engine::SceneObject>> RaceController::ShowRace() {
    using Chest = Engine::Ref<Engine::SceneObject>;
    return AskWindow<RaceScreen, Chest>(kind.raceScreen, [this](RaceScreen& screen, auto answer) {
        Base::Connections events;
        if (!ActualRace()) { // it may have gone while another window lay over it
            answer(Chest());
            return events;
        }
        FillRaceScreen(screen);
        events += screen.Presented.Subscribe([this, rating = ActualRace()->ActualRating()] { HasSeenRace(rating); });
        events += screen.ClosePressed.Subscribe([answer] { answer(Chest()); });
        events += screen.InfoPressed.Subscribe([this] { ShowInfoWindow({}); });
        events += screen.ClaimPressed.Subscribe([answer](Engine::SceneObject& chest) { answer(&chest); });
        return events;
    });
}

/// As the texts call it.
std::string RaceController::ResultOf(const Race& race) const {
    if (!race.IsOver()) return RunningTerm();
    const bool isTooLate = kind.isTooLateForAll && race.TimeLeft() <= TimeSpan();
    return isTooLate ? "timeover" : race.HasPlayerWon() ? "won" : race.IsDecided() ? "lost" : "timeover";
}

void RaceController::FillRaceScreen(RaceScreen& screen) {
    auto race = ActualRace();
    race->CheckAndFreezeBots();
    MarkForSaving();
    RacePage page{race->Record.LastPresentedRating,
                  race->ActualRating(),
                  race->Rules.prizes,
                  race->Rules.goal,
                  race->IsOver(),
                  race->HasPlayerWon() && !race->Record.RewardsClaimed, // who is offline hears why he can't take it
                  RaceTitle(&race->Record),
                  "",
                  EventTimeText(),
                  lifetime.Guard([this] { return game.internet.IsInternetAvailable(); })};
    for (auto* rating : {&page.before, &page.now}) {
        if (std::ssize(*rating) != race->Rules.racers)
            Engine::Log::Error(kind.logMessage + "Rating capacity != config");
        for (auto& racer : *rating)
            if (kind.hasLowestLevel) racer.lowestLevel = config.UnlockTriggerData.Match3LevelIndex;
    }
    page.text = Base::Format(Engine::Translate(kind.texts + ".race." + ResultOf(*race)), page.goal);
    screen.Show(page);
    VariantsSelector::SelectBelow(screen.Object(), Look());
}

void RaceController::HasSeenRace(const std::vector<LeaderboardPlayerResultInfo>& rating) {
    if (auto race = ActualRace()) race->Record.LastPresentedRating = rating;
    hasNotifications = false;
    MarkForSaving();
    RefreshWidget();
}

void RaceController::ClaimRewards(Race& race, bool notify) {
    game.rewards.ApplyRewards(race.Prize().RewardInfos, RaceAnalyticsId(race.Record), notify);
    race.Record.RewardsClaimed = true;
}

PaidRewards RaceController::PayPrize(Engine::Ref<Engine::SceneObject> chest) {
    auto race = ActualRace();
    const int place = race->PlayerRatingInfo().position;
    const FeatureRewardPackConfig prize = race->Prize();
    HasWon(place);
    Tell("reward", &*race);
    ClaimRewards(*race, false);
    CloseRace();
    return {.titleTerm = kind.texts + ".reward",
            .rewards = prize.RewardInfos,
            .chest = prize.PackRewardViewId,
            .text = PlaceText(place),
            .source = chest,
            .window = kind.rewardsWindow};
}

std::string RaceController::RaceAnalyticsId(const RaceRecord& race) const {
    return Base::Format("{0}_{1}_{2}", kind.id, Event()->EventId, race.Number);
}

// --- below the windows of a level

int RaceController::BottomContentPriority(LevelWindow window) const {
    const auto& priorities = rules.BriefingConfig;
    const bool isBriefing = window == LevelWindow::Briefing;
    const auto race = ActualRace();
    if (!Event()) return -1;
    if (race && race->CanClaim()) return priorities.PriorityRewards;
    if (!race || race->IsOver()) return isBriefing ? priorities.PriorityBase : -1;
    return isBriefing ? priorities.PriorityRatingBriefing : priorities.PriorityRatingVictory;
}

void RaceController::SetupBottomContent(LevelWindow window, Engine::SceneObject& place) {
    const auto tell = [this, window](auto& content) { FillPanel(window, content); };
    const auto leadOn = [this] {
        game.ui.Windows->Hide();
        Open();
    };
    panelEvents = StandingsPanel::Add(window, place, Picture(), rules.BriefingConfig.LookOr(kind.panel), tell, leadOn);
}

/// Everybody, and who is there already.
void RaceController::FillPanel(LevelWindow window, StandingsPanel::Content& content) const {
    const auto race = ActualRace();
    content.variant = Look();
    content.leadsOn = race.has_value(); // an invitation is only accepted with its button
    content.time = race && !race->CanClaim() ? EventTimeText()() : TimeText()();
    content.title = RaceTitle(race ? &race->Record : nullptr);
    if (race && race->CanClaim()) {
        content.invitation = PlaceText(race->PlayerRatingInfo().position);
        content.chest = race->Prize().PackRewardViewId;
        content.button = window == LevelWindow::Briefing ? "m3_get" : "";
    } else if (race) {
        content.players = race->ActualRating();
        content.goal = race->Rules.goal;
        if (kind.showsLastFirst) std::ranges::reverse(content.players);
    } else {
        content.invitation = Engine::Translate(kind.texts + ".invitation");
        content.button = "Play";
    }
}

// --- while the player is away

void RaceController::RegisterPushNotifications() {
    if (!MayRun()) return;
    const DateTime now = game.now();
    const auto remind = [this](const char* what, DateTime time) { Remind(kind.notifications + what, time); };
    const DateTime next = GetNextStartTime(rules.StartEventConfigs, now);
    const auto weekOf = FeatureStartEventTimeInfo::GetIso8601WeekOfYear;
    if (kind.remindsOfNextWeek || weekOf(next) == weekOf(now)) remind("event_started", next);
    const auto race = ActualRace();
    if (!race) return;
    if (race->HasPlayerWon())
        remind("event_end", kind.remindsOfPrizeAtOnce ? now + TimeSpan::FromSeconds(10) : race->Record.EndTime);
    const DateTime end = race->Record.EndTime;
    Remind(kind.notifications + std::string("fast"), end - TimeSpan::FromHours(1), end);
}

} // namespace Dodi
