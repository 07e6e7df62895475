/*
 * Keeps the current event in `event` and in the save, and lets levels, the button at home and the
 * windows act on both. Points of a won level go from CompleteMatch3 into the save and, to be shown
 * later, into `progress`. PayOpenSteps, called by Resume and handed to `progress` as a callback,
 * pays each full step once. When the time runs out, `event` stays set and only IsOver() changes,
 * so that the end can still be presented at home. The old event must be stopped before the next
 * one can start.
 */
#include "features/cascade/CascadeEventController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "features/cascade/CascadeReminders.h"
#include "features/cascade/CascadeWindows.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/windows/LossesPlate.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelRewards.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

CascadeEventController::CascadeEventController(MainManager& game, const CascadeEventControllerConfig& config)
    : EventFeature("CascadeEventController", game, config) {
    game.shop.ads.PlayerNumbers[PlacementStartReason::CascadePlays] = [this] { return save.CascadePlaysCount; };
    button.lockedTerm = "cascade.annonce.timer_text";
}

// --- activation

/// Continues the saved event. If it has ended while the game was closed, it is deleted together with rewards that were
/// not handed over.
void CascadeEventController::Resume() {
    // The save holds only the id, so the config is looked up again. If the id is unknown, `event`
    // stays empty and nothing is paid below.
    const auto* running = Base::FindBy(config.cascadeEventsConfigs, save.CascadeEventId, &CascadeEventConfig::EventId);
    event.reset();
    if (running && !running->steps.empty()) {
        // CascadeEventLogic keeps references to this config entry and to the save, so both must
        // stay in place as long as `event` is set.
        event.emplace(*running, save);
        const int count = static_cast<int>(running->steps.size());
        if (save.CascadeEventCurrentStep > count) { // the config has fewer steps than before
            // An index equal to the number of steps means that all are full. A saved step 5
            // becomes 3 if the config now has three steps.
            save.CascadeEventCurrentStep = count;
            MarkForSaving();
        }
        if (IsOver()) ForgetEvent();
    }
    // Hands over steps that were filled in an earlier session but not paid then.
    PayOpenSteps();
}

// An event that has begun keeps the feature active even if MayRun() is false by now.
bool CascadeEventController::IsNeedToBeActive() const {
    return event || CheatActivated() || (MayRun() && DueEvent()) || IsAnnounced();
}

void CascadeEventController::End() {
    playing.Stop();
    EventFeature::End();
}

// The end time itself already counts as over. The save keeps the end time of a forgotten event, so
// the result says something about a running event only if `event` is set.
bool CascadeEventController::IsOver() const { return game.now() >= save.CascadeEventEndsTime; }

std::function<std::string()> CascadeEventController::TimeLeft() const {
    return lifetime.Guard([this]() -> std::string {
        return GetTimeString(save.CascadeEventEndsTime - game.now(), {.atEnd = Engine::Translate("common.completed")});
    });
}

// --- the event

const CascadeEventConfig* CascadeEventController::DueEvent() const {
    const auto isDue = [now = game.now()](auto& candidate) {
        const auto range = candidate.When(now);
        // An event that ends at 20:00 and needs 60 minutes can be joined until just before 19:00.
        const auto lastJoinTime = range.End - TimeSpan::FromMinutes(candidate.StartEventMinimunTimeLeft);
        // Events without steps are skipped here, because RefreshWidget reads the first step of an
        // announced event without checking.
        return !candidate.steps.empty() && range.InRange && now < lastJoinTime;
    };
    // If several events are due, the first one in the config wins.
    const auto due = std::ranges::find_if(config.cascadeEventsConfigs, isDue);
    return due == config.cascadeEventsConfigs.end() ? nullptr : &*due;
}

std::vector<std::string> CascadeEventController::Windows() const {
    std::vector<std::string> windows;
    for (const auto& eventConfig : config.cascadeEventsConfigs)
        windows.insert(windows.end(), {eventConfig.StartEventFrame, eventConfig.EventFrame});
    return windows;
}

bool CascadeEventController::StartDueEvent() {
    // An event that is over but not yet stopped still blocks the next one, which is why BeginNext
    // stops it first.
    const CascadeEventConfig* due = !event && MayRun() ? DueEvent() : nullptr;
    // The end comes from the weekly range, so a player who joins late gets only the time that is
    // left.
    if (due) StartEvent(*due, due->When(game.now()).End);
    return due;
}

// TotalProgress is not reset here but in ForgetEvent. The analytics event is sent last, because it
// reads the new id and end time from the save.
void CascadeEventController::StartEvent(const CascadeEventConfig& chosen, Base::DateTime endTime) {
    event.emplace(chosen, save);
    isNew = true;
    ++save.CascadePlaysCount;
    save.CascadeEventId = chosen.EventId;
    save.CascadeEventEndsTime = endTime;
    ForgetSteps();
    MarkForSaving();
    SendAnalytics("event_start", save.CascadeEventEndsTime - game.now());
}

// Clears the steps and what is still to be shown of them. TotalProgress and
// LastPresentedStepNumber stay, so a caller that wants them at zero must reset them itself.
void CascadeEventController::ForgetSteps() {
    save.CascadeEventAppliedRewardSteps.clear();
    save.CascadeEventCurrentStep = save.CascadeEventCurrentStepProgress = 0;
    progress.Forget();
    hasEndedInLevel = false;
}

void CascadeEventController::ReportEnd(const char* reason) const {
    const TimeSpan timeLeft = save.CascadeEventEndsTime - game.now();
    // The time is sent without its sign: 90 seconds before the end and 90 seconds after it both
    // give 90.
    SendAnalytics("event_end", timeLeft < TimeSpan() ? -timeLeft : timeLeft,
                  {{"reason", reason}, {"event_currency_got", save.TotalProgress}});
}

// The report comes first, because it needs the id and the total that ForgetEvent clears.
void CascadeEventController::StopEvent(const char* reason) {
    ReportEnd(reason);
    ForgetEvent();
}

// The step counters and the end time stay in the save until the next StartEvent. Whether an event
// runs must therefore be read from `event`, not from them.
void CascadeEventController::ForgetEvent() {
    event.reset();
    save.CascadeEventId.clear();
    save.TotalProgress = 0;
    progress.Forget();
    MarkForSaving();
}

void CascadeEventController::PayOpenSteps() {
    if (!event) return; // the event may have ended in the meantime
    // The steps are marked as paid before the loop hands over the first reward, so another call
    // cannot pay them again.
    for (const int step : event->TakeStepsToPay()) {
        const auto& rewards = event->Step(step).PackRewardInfo.RewardInfos;
        game.rewards.ApplyRewards(rewards, "cascade_event_task_complete", false);
        SendAnalytics("event_gift_received", save.CascadeEventEndsTime - game.now(),
                      {{"present", RewardsJson(rewards)}});
    }
    MarkForSaving();
}

void CascadeEventController::SendAnalytics(const char* name, TimeSpan timeLeft,
                                           std::initializer_list<Engine::Json::Member> extraValues) const {
    Engine::Json json = game.analytics.CommonValues();
    json.Append("tle_name", save.CascadeEventId);
    json.Append("time_left", static_cast<std::int64_t>(timeLeft.TotalSeconds()));
    for (auto& [key, value] : extraValues) json.Append(key, value);
    game.analytics.SendEvent(name, json);
}

// --- for developers

void CascadeEventController::ForceStart() {
    EventFeature::ForceStart();
    const auto& events = config.cascadeEventsConfigs;
    if (!event && !events.empty()) Cheat_StartEvent(events.front().EventId);
}

void CascadeEventController::CompleteEvent_ByCheats() {
    // The event is not stopped here. IsOver() is true from now on, and the end is then handled in
    // the same way as a real one.
    save.CascadeEventEndsTime = game.now();
    MarkForSaving();
}

std::vector<DeveloperCommand> CascadeEventController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{{"From the first step", [this] { Cheat_ResetEvent(); }},
                                           {"Fill this step", [this] { Cheat_ClaimCurrentTaskReward(); }}};
    // Each command keeps its own copy of the id and looks up the config when it is used.
    for (auto& eventConfig : config.cascadeEventsConfigs)
        commands.push_back(
            {"Start " + eventConfig.EventId, [this, id = eventConfig.EventId] { Cheat_StartEvent(id); }});
    return commands;
}

void CascadeEventController::Cheat_StartEvent(const std::string& eventId) {
    const auto* chosen = Base::FindBy(config.cascadeEventsConfigs, eventId, &CascadeEventConfig::EventId);
    // Checked before the running event is stopped, so an unknown id or an event without steps
    // leaves that one untouched.
    if (!chosen || chosen->steps.empty()) return;
    if (event) StopEvent("new_event_started");
    // The full duration counts from now, whatever the weekly schedule says: 2880 minutes end in
    // two days.
    StartEvent(*chosen, game.now() + TimeSpan::FromMinutes(chosen->EventDurationTime));
    RefreshWidget();
}

void CascadeEventController::Cheat_ResetEvent() {
    if (!event) return;
    ForgetSteps();
    save.LastPresentedStepNumber = 0;
    ReportEnd("cheat");
    MarkForSaving();
    RefreshWidget();
}

void CascadeEventController::Cheat_ClaimCurrentTaskReward() {
    if (!IsCollecting()) return;
    const int target = event->Step(save.CascadeEventCurrentStep).TargetCount;
    // With 4 of 10 pieces collected, this adds 6, which fills the step and pays it at once.
    Cheat_AddEventObjects(target - save.CascadeEventCurrentStepProgress);
}

void CascadeEventController::Cheat_AddEventObjects(int amount) {
    if (!IsCollecting()) return;
    // Cheats skip the animation, so points that still wait for it are dropped, and the rewards are
    // paid directly below.
    progress.Forget();
    event->AddProgress(amount);
    PayOpenSteps();
    RefreshWidget();
}

// --- levels

std::optional<Match3CellObject> CascadeEventController::StatisticEventObject() const {
    return IsCollecting() ? std::optional(event->Config.StatisticEventObject) : std::nullopt;
}

// The picture of the whole pack goes before that of its first reward. The result is null if the
// pack has neither a view nor rewards.
static std::shared_ptr<Engine::Sprite> SpriteOf(const FeatureRewardPackConfig& pack) {
    if (!pack.PackRewardViewId.empty()) return App().content.Load<Engine::Sprite>(pack.PackRewardViewId);
    return pack.RewardInfos.empty() ? nullptr : FindRewardSprite(pack.RewardInfos.front());
}

std::unique_ptr<Puzzle::Match3::LevelLoss> CascadeEventController::LoseItemInfo() const {
    const int pieces = game.match3.EventObjects.Total();
    if (pieces == 0 || !IsCollecting()) return nullptr;
    // The window shows the pieces with their factor. With 5 of 10 collected, 4 pieces and factor
    // 3, the amount is 12, but the bubble is left out because 5 + 4 is below 10.
    const int points = pieces * game.levelRewards.PointsFactor(game.levels.CurrentDifficulty());
    const CascadeEventConfig& eventConfig = event->Config;
    const CascadeEventStep& step = event->Step(save.CascadeEventCurrentStep);
    // The warning about the reward of the step counts the pieces without their factor.
    const bool isFull = save.CascadeEventCurrentStepProgress + pieces >= step.TargetCount;
    const auto& pack = step.PackRewardInfo;
    // An amount is shown only for a single reward, since one text cannot stand for several.
    const bool isSingle = pack.RewardInfos.size() == 1;
    auto loss = std::make_unique<Puzzle::Match3::LevelLoss>(
        Puzzle::Match3::LevelLoss{.Icon = eventConfig.Icon(),
                                  .Amount = std::to_string(points),
                                  .Prize = isFull ? SpriteOf(pack) : nullptr,
                                  .PrizeAmount = isSingle ? AmountText(pack.RewardInfos.front()) : "",
                                  .Name = eventConfig.OutOfMoveLoseItemCollectedLocalizationKey,
                                  .Priority = 1,
                                  .View = config.cascadeOutOfMovesLoseItemsControlRef});
    if (!isFull) return loss;
    loss->Bubble = config.cascadeLoseRewardOutOfMovesBubbleRef;
    // The function is called later, when the bubble exists, and `loss` has gone to the caller by
    // then. It therefore holds copies. The copy of the loss is made before SetUpBubble is
    // assigned, so it does not contain this function.
    loss->SetUpBubble = [lossInfo = *loss, target = step.TargetCount,
                         term =
                             eventConfig.OutOfMoveLoseStepItemCollectedLocalizationKey](Engine::SceneObject& bubble) {
        if (const auto* prize = bubble.Get<Puzzle::Match3::LossPrizeBubble>()) prize->Show(lossInfo, term, target);
    };
    return loss;
}

void CascadeEventController::Update() {
    const bool isRunning = event && !IsOver();
    const GameState state = game.states.State();
    // True only in the first update after the time has run out. The exchange stands first so that
    // `wasRunning` is stored on every call. An end at home sets the flag to false.
    if (std::exchange(wasRunning, isRunning) && event && !isRunning)
        hasEndedInLevel = state == GameState::Match3 || state == GameState::Merge;
}

void CascadeEventController::CompleteMatch3(bool isWin, int pointsFactor) {
    // Without this call, a level that finishes just after the end time could be refused, because
    // IsCollecting() needs `hasEndedInLevel` once the event is over.
    Update(); // the time may run out during the level
    // Runs before the check for a win, so the pieces of a lost level are taken too, but not added.
    const int points = game.match3.EventObjects.TakeNew(this) * pointsFactor;
    if (!isWin || !IsCollecting()) return;
    progress.AddPoints(points);
    // Steps that become full here are not paid yet. Their rewards wait until the player is at
    // home, or until Resume.
    event->AddProgress(points);
    MarkForSaving();
}

std::shared_ptr<Engine::Sprite> CascadeEventController::CollectionItemIcon() const {
    return IsCollecting() ? event->Config.Icon() : nullptr;
}

// --- at home

std::vector<RunningEvent> CascadeEventController::RunningEvents() {
    // Uses the saved id instead of `event`, so the answer does not depend on whether Resume has
    // run.
    const auto* running = Base::FindBy(config.cascadeEventsConfigs, save.CascadeEventId, &CascadeEventConfig::EventId);
    if (!running) return {};
    return {{save.CascadeEventEndsTime, {.LongestMinutes = running->EventDurationTime}}};
}

void CascadeEventController::EnterMeta(GameState) {
    StartDueEvent();
    RefreshWidget();
}

void CascadeEventController::SetButtonTemplate(const std::string& prefab) {
    const std::string& newPrefab = prefab.empty() ? config.Button.MetaWidgetConfig.Prefab : prefab;
    // RefreshWidget calls this often, so an unchanged template must leave the button as it is.
    if (button.WidgetConfig == &buttonConfig && buttonConfig.Prefab == newPrefab) return;
    // The button points to `buttonConfig`, so it is closed before that config is overwritten with
    // another template.
    if (button.WidgetConfig == &buttonConfig) button.Close();
    buttonConfig = config.Button.MetaWidgetConfig;
    buttonConfig.Prefab = newPrefab;
    button.WidgetConfig = &buttonConfig;
}

void CascadeEventController::RefreshWidget() {
    using enum EventButton::Look;
    const CascadeEventConfig* shownEvent = nullptr;
    if (event)
        shownEvent = &event->Config;
    else if (IsAnnounced())
        shownEvent = DueEvent();
    // Points that are still to be shown keep the button visible after the end, because their
    // animation plays on it.
    const bool isDone = event && !progress.HasPointsToShow() && (IsOver() || event->IsFinished());
    // The template must be chosen before Show() below brings up the button. A running event and an
    // announced one have different templates.
    if (shownEvent)
        SetButtonTemplate(event ? shownEvent->metaScreenControlPrefabRef
                                : shownEvent->metaScreenAnnonceControlPrefabRef);
    auto look = event ? Counting : Locked;
    if (!shownEvent || isDone) look = Hidden;
    if (!button.Show(look, TimeLeft())) return;
    button->SetIcon(shownEvent->Icon());
    if (event) {
        progress.Show();
    } else {
        // An event that has not been joined shows the prize and target of its first step, with an
        // empty bar.
        button->Prize().Show(shownEvent->steps.front().PackRewardInfo);
        button->Bar().Show(0, shownEvent->steps.front().TargetCount);
    }
}

void CascadeEventController::PlayEndLevelAnimation(Engine::Completion<> done) {
    RefreshWidget(); // the button disappears if the event has ended before this level
    // `done` has to be called on this path too, since the caller waits for it. Otherwise it is
    // handed to the button together with the animation.
    if (!HasEndLevelAnimation() || !button) return done();
    button.Play([this] { return PlayProgress(); }, std::move(done));
}

Engine::Routine CascadeEventController::PlayProgress() {
    hasEndedInLevel = false; // the animation shows the end of the event
    co_await progress.Play();
    // Once the points have been shown, this hides the button if the event is over or finished.
    RefreshWidget();
}

int CascadeEventController::GetPriority() const {
    return HasUnpaidRewards() ? config.ApplyRewardPriority : config.ShowPriority;
}

/// Returns true if Show() has something to present. An event that has ended at home is no news by itself, only the next
/// one is.
bool CascadeEventController::HasNews() const {
    if (!event) return false;
    return HasUnpaidRewards() || (IsOver() ? hasEndedInLevel || DueEvent() : isNew);
}

void CascadeEventController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("Start {0} {1}", FeatureName(), GetPriority()));
    // Unpaid rewards are presented by the animation on the button, without a window. If there is
    // no button, the windows below take their turn.
    if (HasUnpaidRewards() && button)
        return button.Play([this] { return PlayProgress(); },
                           Engine::Completion<>([done = std::move(done)] { done(Shown::Something); }));
    if (!HasNews()) return done(Shown::Nothing);
    playing.Start([this, done] { return PresentNews(done); });
}

bool CascadeEventController::TryInvokeDeepLink(std::string_view link) {
    if (!MayRun() || link != config.Button.MetaWidgetConfig.Link) return false;
    // The link may arrive before EnterMeta has started a due event. It counts as handled even if
    // Open() finds nothing to show.
    if (StartDueEvent()) RefreshWidget();
    Open();
    return true;
}

/// Opens one window: the steps of an event that has ended during a level, or else the start window. After the steps,
/// the next event waits for the next visit at home.
Engine::Routine CascadeEventController::PresentNews(Engine::Completion<Shown> done) {
    // Cleared before the wait, so the end is presented once. ShowSteps(true) also stops the event.
    if (std::exchange(hasEndedInLevel, false)) {
        co_await ShowSteps(true);
        co_return done(Shown::Something);
    }
    // BeginNext() runs only if the current event is over. It sets `isNew` through StartEvent, so
    // the flag must be cleared after this line, or the show chain would present the new event
    // again.
    const bool isRunning = !IsOver() || BeginNext();
    isNew = false;
    // No answer counts as no. LeaveForLevel receives `done`, so it is not called here in that
    // case.
    if (isRunning && (co_await ShowStart()).value_or(false))
        LeaveForLevel(game, done);
    else
        done(Shown::Something);
}

void CascadeEventController::Open() {
    playing.Start([this] { return ShowEvent(); });
}

/// Shows the steps, or the start window if no step is full yet. If the event is over, the next one begins and shows its
/// start window; the show chain still presents it later.
Engine::Routine CascadeEventController::ShowEvent() {
    Engine::Completion<Shown> noTurn; // the player has pressed the button
    if (event && save.CascadeEventCurrentStep > 0) {
        const bool wantsToPlay = (co_await ShowSteps()).value_or(false);
        // `event` is checked again, because it may have been stopped while the window was open.
        // The next event begins even if the player leaves for a level.
        const bool hasNext = event && IsOver() && BeginNext();
        if (wantsToPlay) co_return LeaveForLevel(game, noTurn);
        // The start window is left out if another window is already being served.
        if (!hasNext || game.ui.Windows->Served()) co_return;
    } else if (event && IsOver() && !BeginNext()) {
        co_return;
    }
    if ((co_await ShowStart()).value_or(false)) LeaveForLevel(game, noTurn);
}

// Needs a current event, whose end is reported. The button is refreshed even without a successor,
// so that it does not keep showing the old event.
bool CascadeEventController::BeginNext() {
    StopEvent("no_time_left");
    const bool hasNext = StartDueEvent();
    RefreshWidget();
    return hasNext;
}

// Turns the two callbacks of the window into one answer: true for play, false for closing.
Engine::Ask<bool> CascadeEventController::ShowStart() {
    return Engine::Ask<bool>([this](auto respond) {
        OpenStartWindow(
            ShowingQueueType::ReplaceServed, [respond] { respond(true); }, [respond] { respond(false); });
    });
}

Engine::Ask<bool> CascadeEventController::ShowSteps(bool endsNow) {
    return Engine::Ask<bool>([this, endsNow](auto respond) {
        const auto fill = [this, endsNow, respond](CascadeEventWindow* window) {
            // The window may be filled later than it was requested, and the event may be gone by
            // then.
            if (!window || !event) return;
            window->OnInfo = [this, respond] {
                // The start window opens outside the queue. Its play button answers for the steps
                // window, while closing it gives no answer.
                OpenStartWindow(ShowingQueueType::OutOfQueue, [respond] { respond(true); }, {});
            };
            window->Show(event->Config, save, TimeLeft(), lifetime.Guard([this] { return !event || IsOver(); }));
            // Stored after Show(), so the window is still filled with the number of steps from the
            // last visit.
            save.LastPresentedStepNumber = save.CascadeEventCurrentStep;
            MarkForSaving();
            if (!endsNow) return;
            // Must come after the window is filled, because it empties `event`. The guarded
            // function above then returns true.
            StopEvent("no_time_left");
            RefreshWidget();
        };
        game.ui.Windows->Show<CascadeEventWindow>(event->Config.EventFrame, ShowingQueueType::ReplaceServed, fill,
                                                  [respond] { respond(false); });
    });
}

/// Also shows an event that the player can't join yet, as locked.
void CascadeEventController::OpenStartWindow(ShowingQueueType queueType, std::function<void()> onPlay,
                                             std::function<void()> onClosed) {
    const CascadeEventConfig* const shownEvent = event ? &event->Config : DueEvent();
    // The question must be answered even if no window opens, or the routine behind ShowStart()
    // would keep waiting. The steps window passes no callback, hence the check.
    if (!shownEvent) return onClosed ? onClosed() : void();
    const auto fill = [this, onPlay = std::move(onPlay)](CascadeEventStartWindow* window) {
        // Chosen again, because an event may have started or ended between the request and this
        // call.
        const CascadeEventConfig* shownEvent = event ? &event->Config : DueEvent();
        if (!window || !shownEvent) return;
        if (event) {
            SendAnalytics("event_popup_open", save.CascadeEventEndsTime - game.now());
            window->Show(event->Config, save.CascadeEventCurrentStep, save.CascadeEventCurrentStepProgress, TimeLeft());
        } else {
            window->ShowLocked(*shownEvent, config.StartEventTriggerData.Match3LevelIndex);
        }
        window->OnPlay = onPlay;
    };
    game.ui.Windows->Show<CascadeEventStartWindow>(shownEvent->StartEventFrame, queueType, fill, std::move(onClosed));
}

void CascadeEventController::RegisterPushNotifications() {
    // A finished event is passed on as null, like no event at all.
    const bool isRunning = event && !event->IsFinished();
    if (MayRun())
        RegisterCascadeReminders(game, config, isRunning ? &event->Config : nullptr, save.CascadeEventEndsTime);
}

} // namespace Dodi
