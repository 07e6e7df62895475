/*
 * Takes the player through one merge event at a time: resumes or starts it, adds energy for won
 * levels, ends it on time and pays what is left. The save keeps a record for each event, and
 * `event` joins the record in use with its config; the board, button, pass and offer depend on it.
 * Each visit home resumes a saved event before looking for a new one, and Show then pays, gives a
 * gift or invites. Between visits, Update follows energy and the end date. An event closes in two
 * steps: IsCompleted when its time is up, then IsActive turns false when the rewards are paid.
 */
#include "features/merge/MergeFeatureController.h"

#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/common/AlikeRewards.h"
#include "features/merge/MergeEventScreen.h"
#include "features/merge/MergePushNotifications.h"
#include "features/merge/MergeStartWindow.h"
#include "merge/window/Skins.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/DodiMetaGame.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

MergeFeatureController::MergeFeatureController(MainManager& game, const MergeFeatureConfig& config)
    : EventFeature("MergeFeatureController", game, config),
      board(game.states.AddSwitcher<MergeStateSwitcher>(GameState::Merge, game, *this)) {
    // The button gets pointers into the config, not copies, so the config has to outlive it.
    button.WidgetConfig = &config.Data.MetaWidgetConfig;
    button.UnlockTrigger = &config.UnlockTriggerData;
    // The player may come from the board, with new rewards. The button must show them before the cover opens.
    gameEvents += game.states.GameStateChanged.Subscribe([this](GameState state) {
        if (state == GameState::Design && event && entrance.Object()) RefreshWidget();
    });
    // The running event belongs to the previous save and has to go first: CheckStartedEvent
    // returns at once while there is an event, and the new save would never be searched.
    const auto reloadEvent = [this] { // another save was loaded
        LeaveEvent();
        CheckStartedEvent();
    };
    gameEvents += game.storage.StorageLoaded.Subscribe([=](const std::string&) { reloadEvent(); });
    gameEvents += game.storage.StorageDeleted.Subscribe(reloadEvent);
    // Energy, coins and the board must match in each save, whatever has caused it.
    gameEvents += game.storage.Formatting.Subscribe([this] {
        if (!event) return;
        board.StoreBoard();
        MarkForSaving();
    });
}

void MergeFeatureController::Update() {
    // The event is tested first, so no turn is used up without one, and the steps below may rely
    // on it.
    if (!event || !updates.TakeTurn(game.now())) return;
    RestoreEnergy();
    board.Refresh();
    CheckFinishEvent();
    if (game.CurrentHome || board.Board()) offer.CheckState();
}

// --- on and off

bool MergeFeatureController::IsAnnounced() const {
    // False as soon as an event runs, and also in the last half hour of an event, when
    // GetConfigForDate no longer finds it.
    return EventFeature::IsAnnounced() && !event && config.Data.GetConfigForDate(game.now());
}

// An existing event is enough to stay active, even a completed one, because its rewards may still
// have to be paid.
bool MergeFeatureController::IsNeedToBeActive() const { return IsEnabled() && (event || IsAnnounced() || MayRun()); }

void MergeFeatureController::Begin() {
    if (config.PreStartSpriteAtlasRef) Assets.AddSpriteAtlasRefs({&config.PreStartSpriteAtlasRef, 1});
}

void MergeFeatureController::End() {
    // The hint's routine may still be waiting for the player to be free at home, and would later
    // show a message on the button that is hidden below.
    energyHint.Stop();
    EventFeature::End();
    game.ui.HideActiveFrame("MergeStartWindow");
    entrance.Show(EventButton::Look::Hidden);
    offer.Close();
}

// --- events

/// An event that is missing in the config waits until the config has it again. Others can run meanwhile.
void MergeFeatureController::CheckStartedEvent() {
    if (event) return;
    // Possible here because `event` is empty after the check above, so no running event refers to
    // a record that is removed or moved.
    save.RemoveCompletedSaves(game.now(), config.Data.KeepOldSavesDays); // invalidates references to records
    const auto& configs = config.Data.EventsConfigs;
    for (MergeEventSave& record : save.Events) {
        // Inactive records are those already paid out. A completed event that still owes its
        // rewards is active, so it is resumed here and can be paid at home.
        if (!record.IsActive) continue;
        const auto eventConfig = std::ranges::find(configs, record.ConfigId, &EventConfig::Id);
        if (eventConfig != configs.end()) {
            Run(*eventConfig, record);
            return Engine::Log::Message("[Merge]: Continue Merge Event: " + eventConfig->Id);
        }
        Engine::Log::Warning("[Merge]: Event config not found: " + record.ConfigId);
    }
}

// The record has to be an element of save.Events, never a local copy: progress is written to it
// through event->Save, and only the list is stored. Callers make sure that no event runs before
// they come here.
void MergeFeatureController::Run(const EventConfig& eventConfig, MergeEventSave& record) {
    event.emplace(eventConfig, record, game.consumables);
    entrance.Forget();
    reports.Follow(*event);
}

void MergeFeatureController::CheckStartingEvent() {
    const EventConfig* const eventConfig = config.Data.GetConfigForDate(game.now());
    if (event || !eventConfig || !MayRun()) return;
    // CheckStartedEvent, which EnterMeta calls first, has already resumed an active record of a
    // known event. A record found here is therefore a closed one, and it is opened again only if
    // its time isn't over.
    if (MergeEventSave* const record = Base::FindBy(save.Events, eventConfig->Id, &MergeEventSave::ConfigId)) {
        if (record->IsOver(game.now())) return; // each event is played only once
        record->Reopen(*eventConfig, game.now());
        // Done before Run, so that the event starts with the rewards that were waiting for a
        // board.
        save.MoveUndeliveredTo(*record);
        Run(*eventConfig, *record);
        pass.ApplyProfileBonuses();
        return MarkForSaving();
    }
    // If the initial board can't be read, nothing is started or saved, and the next visit home
    // tries again.
    if (auto startBoard = MergeGame::BoardSerializer::ReadStartBoard(eventConfig->Board))
        BeginEvent(*eventConfig, *std::move(startBoard));
}

// Fills a new record completely before it joins the list, then starts the event from the stored
// element. Reports and waiting purchases come last, as they need the running event.
void MergeFeatureController::BeginEvent(const EventConfig& eventConfig, MergeGame::MergeSaveData startBoard) {
    MergeEventSave record(eventConfig, std::move(startBoard), game.now());
    save.MoveUndeliveredTo(record);
    // Numbers the passes in sequence: if the last record has 4, this one gets 5. It has to happen
    // before the record is added, or back() would be the record itself. The first event keeps the
    // default number.
    if (!save.Events.empty()) record.BattlePass.InstanceId = save.Events.back().BattlePass.InstanceId + 1;
    record.IsStartEventSent = true;
    // `record` has been moved from after this line, so everything below goes through `event`.
    Run(eventConfig, save.Events.emplace_back(std::move(record)));
    pass.RemoveProfileBonuses(); // of an earlier event
    event->ResetStatistics();
    MarkForSaving();
    Engine::Log::Message("[Merge]: Started Merge Event: " + eventConfig.Id);
    reports.ReportStart();
    game.shop.purchases.DeliverIfAllowed(); // purchases that have waited for an event
}

// Reads the save and not `event`, so it also answers before an event has been resumed. Records
// whose config is missing are left out, because their longest run can't be told.
std::vector<RunningEvent> MergeFeatureController::RunningEvents() {
    std::vector<RunningEvent> running;
    for (MergeEventSave& record : save.Events)
        if (const auto* eventConfig = Base::FindBy(config.Data.EventsConfigs, record.ConfigId, &EventConfig::Id);
            eventConfig && record.IsActive && !record.IsCompleted)
            running.push_back({record.EndDate, eventConfig->LongestRun()});
    return running;
}

// Marks the event as over but keeps it, still active, until PayFinishRewards pays and closes it.
// The IsCompleted check makes the steps below run once for each end.
void MergeFeatureController::CheckFinishEvent() {
    if (!event || event->Save.IsCompleted) return;
    if (game.now() < event->Save.EndDate) return;
    // Nothing has been marked yet, so a later turn of Update simply tries again once the switch is
    // done.
    if (game.states.State() == GameState::Switching) return; // the way to the board can't be interrupted
    Engine::Log::Message("[Merge]: Finished Merge Event: " + event->Config.Id);
    reports.ReportEnd();
    event->Save.IsCompleted = event->Save.BattlePass.Closed = true;
    MarkForSaving();
    // Players at the board, or in a level that they started there, return home.
    if (game.states.State() == GameState::Merge) game.states.SwitchToState(GameState::Design);
    auto& levels = game.states.GetStateSwitcher<Match3StateSwitcher>();
    // A level started from the board would otherwise lead back to the board of an event that is
    // over.
    if (levels.ReturnGameState == GameState::Merge) levels.ReturnGameState = GameState::Design;
    game.ui.HideActiveFrame("MergeOfferWindow");
    RefreshWidget();
}

// Decides only which text the player reads at the end, not how a reward is paid. A new reward type
// for the board needs this prefix, or the text won't say that it is kept.
static bool IsForBoard(const RewardInfo& reward) { return reward.Type.starts_with("Merge"); }

/// Pays everything that the player has not claimed in the pass. Before that, the golden pass is offered a last time.
/// Unclaimed stages of the album are paid only if the event has no pass.
void MergeFeatureController::PayFinishRewards(std::function<void()> done) {
    entrance.Show(EventButton::Look::Hidden); // the button leads nowhere now
    const auto pay = [this, done = std::move(done)] {
        // The offer of the golden pass may stay open for a while before this runs, so the event is
        // checked again. `done` is called even if there is nothing to pay, because the caller
        // waits for it.
        if (!event || !event->Save.IsActive) return done();
        // The flag keeps the finish rewards from being paid twice for one record. Whatever
        // ClaimAll returns is added to them, so everything goes out in one payment.
        auto rewards = event->Save.IsFinishRewardClaimed ? std::vector<RewardInfo>() : event->Config.FinishRewards;
        const bool hasUnclaimed = event->Pass && event->Pass->HasUnclaimedRewards();
        std::ranges::copy(event->ClaimAll(), std::back_inserter(rewards));
        if (hasUnclaimed)
            Engine::Log::Error(Base::Format("Close BattlePass {0} with unclaimed rewards {1} | {2}g",
                                            event->Pass->Save.InstanceId, event->Pass->AvailableUnclaimedRewardAmount(),
                                            event->Pass->Save.BankGold));
        const bool hasBoardRewards = std::ranges::any_of(rewards, &IsForBoard);
        // These flags are set before the payment, and Pay marks the save, so they need no call of
        // their own.
        event->Save.IsFinishRewardClaimed = event->Save.BattlePass.Disposed = true;
        event->Save.IsActive = false;
        // Copied while the event exists, since the window opens after event.reset().
        const std::string name = event->Config.NameKey, window = event->Config.FinishWindow;
        reports.ReportPassEnd();
        board.Abandon();
        // Has to come before Pay: with the event still in place, rewards for the board could go to
        // the one that has just ended.
        event.reset();
        Pay(rewards, "merge finished"); // rewards for the board wait for the next event
        // Only for display. The payment above has used the full list, so joining alike rewards
        // here doesn't change what the player gets.
        rewards = MergeRewards(rewards);
        Engine::Log::Message(Base::Format("[Merge] Merged rewards {0}", rewards.size()));
        RewardsWindow::Open(game,
                            {.titleTerm = name,
                             .rewards = std::move(rewards),
                             .chest = "",
                             .text = Engine::Translate(hasBoardRewards ? "merge.finished.kept" : "merge.finished"),
                             .window = window},
                            [this, done] {
                                RefreshWidget();
                                done();
                            });
    };
    // A last offer makes sense only if the player has won something in the pass and doesn't own
    // the golden one yet.
    const bool couldWinMore = event->Pass && !event->Save.BattlePass.IsPremiumActive && event->Pass->HasWonAnything();
    if (!couldWinMore) return pay();
    // The answer is ignored, as the rewards are due either way. They are gathered after the offer
    // has closed, so a pass bought there still counts.
    pass.OfferPremium("MetaScreen", [pay](bool) { pay(); });
}

// Needs a running event, and so does CheckRestoreEnergyPopup; neither checks for one, so callers
// have to.
void MergeFeatureController::RestoreEnergy() {
    const int previousEnergy = event->Save.energy;
    event->CheckEnergyTimer(game.now());
    CheckRestoreEnergyPopup(previousEnergy);
}

void MergeFeatureController::CheckRestoreEnergyPopup(int previousEnergy) {
    const int maxEnergy = event->GetMaxEnergy();
    // Only the step across the limit counts. With a maximum of 100, going from 95 to 100 announces
    // full energy, while staying at 100 or falling from 120 to 110 does not.
    const bool isNowFull = previousEnergy < maxEnergy && event->Save.energy >= maxEnergy;
    if (isNowFull && game.CurrentHome) energyHint.Start([this] { return AnnounceFullEnergy(); });
}

/// Waits until the player has been free at home for a moment: windows cover the hint, and the next touch removes it.
Engine::Routine MergeFeatureController::AnnounceFullEnergy() {
    // A window that opens during the two seconds sends the routine back to waiting, so the hint
    // needs a pause in which the player is free at both ends.
    do {
        co_await Engine::Until([this] { return IsFreeAtHome(game); });
        co_await Engine::Seconds(2);
    } while (!IsFreeAtHome(game));
    // The wait has no limit. Meanwhile the event may have ended or the energy may have been spent,
    // so both are checked again.
    const bool canBePlayed = event && !event->Save.IsCompleted;
    if (canBePlayed && event->Save.energy >= event->GetMaxEnergy()) entrance.ShowEnergyFull();
}

// --- for developers

auto MergeFeatureController::GetProgress() const -> Progress {
    // The date is tested as well, because IsCompleted is set only at the next check and may lag
    // behind the end.
    const bool isRunning = event && !event->Save.IsCompleted && game.now() < event->Save.EndDate;
    return {isRunning, event ? event->Save.questPoints : 0};
}

void MergeFeatureController::AddScore_ByCheats(int score) {
    if (event && !event->Save.IsCompleted) event->AddQuestPoints(score, "developer");
}

void MergeFeatureController::CompleteEvent_ByCheats() {
    if (event) event->CompleteEvent_ByCheats(game.now());
    MarkForSaving();
}

std::vector<DeveloperCommand> MergeFeatureController::DeveloperCommands() {
    // `act` is a plain function pointer, so the lambdas passed to it can't capture anything;
    // commands that need the controller are written out below. The save is marked and the button
    // refreshed even without an event.
    const auto change = [this](const char* name, void (*act)(EventInstance&)) {
        return DeveloperCommand{name, [this, act] {
                                    if (event) act(*event);
                                    MarkForSaving();
                                    RefreshWidget();
                                }};
    };
    return {change("Add a card", [](auto& event) { event.ClaimCard_ByCheats(); }),
            change("Unlock a pass level",
                   [](auto& event) { event.UnlockLevel_ByCheats(event.Pass ? event.Pass->ActualLevel() : 0); }),
            {"Remove golden pass",
             [this] {
                 if (event) event->ResetPremium_ByCheats();
                 pass.RemoveProfileBonuses();
                 MarkForSaving();
             }},
            {"Prize bar +10%, without prizes",
             [this] {
                 if (auto* const screen = game.ui.FindActiveFrame<MergeEventScreen>("MergeEventScreen"))
                     screen->AddProgress_ByCheats();
             }},
            change("20 energy", [](auto& event) { event.AddEnergy(20, ExpenseType::Free, "developer"); }),
            {"Interrupt the event", [this] { Reset_ByCheats(); }},
            {"Delete all events", [this] { Clear_ByCheats(); }}};
}

void MergeFeatureController::PlayBoard_ByCheats(MergeGame::BoardData chosen, const std::string& config) {
    if (!event || game.states.State() == GameState::Merge) return;
    // Without a config, the chosen board replaces the one in the save for good. With a config, it
    // is handed over as a trial, and the saved board is not touched here.
    if (config.empty())
        event->Save.Game.State.Board = std::move(chosen);
    else
        board.trial = {std::move(chosen), config};
    MarkForSaving();
    game.states.SwitchToState(GameState::Merge);
}

// --- interrupted events

void MergeFeatureController::LeaveEvent() {
    game.ui.HideActiveFrame("MergeEventScreen");
    board.Abandon(); // before the screen of the pass, which updates the board when it closes
    pass.Screen.CloseScreen();
    // Comes last, because closing the board and the screens may still need the event.
    event.reset();
}

void MergeFeatureController::Reset_ByCheats() {
    LeaveEvent();
    RefreshWidget();
}

void MergeFeatureController::Clear_ByCheats() {
    // The event has to be left before its record is deleted, or event->Save would refer to an
    // element that no longer exists.
    Reset_ByCheats();
    save.Events.clear();
    MarkForSaving();
}

// --- at home

std::function<std::string()> MergeFeatureController::TimeUntil(DateTime end, bool forceShowSeconds) const {
    return lifetime.Guard([=, this]() -> std::string {
        const std::string remaining = GetTimeString(end - game.now(), {.forceShowSeconds = forceShowSeconds});
        return remaining.empty() ? Engine::Translate("merge.widget.completed") : remaining;
    });
}

// A saved event is resumed before a new one may start, because CheckStartingEvent does nothing
// while there is an event. The end is checked before the button is refreshed, so an event that ran
// out while the player was away is shown as completed at once.
void MergeFeatureController::EnterMeta(GameState) {
    const bool hadEvent = event.has_value();
    CheckStartedEvent();
    // True only if this visit has resumed the event from the save, not if it was already running
    // or has just begun.
    const bool isContinued = event && !hadEvent;
    CheckStartingEvent();
    if (event) {
        MergeGame::MergeSkinChangeRouter::SetCurrentSkin(event->Config.MergeSkinType);
        CheckFinishEvent();
        RefreshWidget();
        const int previousEnergy = event->Save.EnergyBeforeExit; // 0 if energy has never been restored
        // Covers energy that has filled up since the last session: the amount from that time is
        // compared with the present one. RestoreEnergy below compares only the amounts before and
        // after its own step.
        if (isContinued && previousEnergy > 0) CheckRestoreEnergyPopup(previousEnergy);
        RestoreEnergy();
    } else {
        RefreshWidget();
    }
    offer.CheckState();
    Preload();
}

void MergeFeatureController::Preload() {
    if (!CheatActivated() && !HasReached(config.ResourcesPreloadTriggerData)) return;
    // The running event comes first; before one starts, the packages of the next one are fetched,
    // so that they are ready when it begins.
    if (const auto* next = event ? &event->Config : config.Data.GetConfigForDate(game.now()))
        packages.StartPreloading(*next);
}

void MergeFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    if (event) {
        const int unclaimed = UnclaimedRewards();
        const DateTime end = event->Save.EndDate;
        // Completed wins over everything else. Otherwise, one unclaimed reward is enough to show
        // Claim in place of the countdown.
        entrance.Show(event->Save.IsCompleted ? Completed
                      : unclaimed > 0         ? Claim
                                              : Counting,
                      end, TimeUntil(end), unclaimed);
    } else {
        entrance.Show(IsAnnounced() ? Locked : Hidden);
    }
    if (const EventConfig* presented = PresentedEvent()) entrance.SetEmblem(presented->Emblem);
}

/// Returns the running event, or the one that the player can soon unlock. Null if there is none.
const EventConfig* MergeFeatureController::PresentedEvent() const {
    return event ? &event->Config : config.Data.GetConfigForDate(game.now());
}

// Three cases: the feature is ready and has no event, so the unlocking goes on; the button is in
// the middle of unlocking but the feature isn't ready or an event exists, so it is closed; or
// nothing needs to change. `done` is called in each case, without waiting for an animation.
void MergeFeatureController::Unlock(const std::function<void()>& done) {
    if (IsEnabledAndDownloaded() && !event)
        UnlockFeature();
    else if (button.IsUnlocking())
        button.Close();
    RefreshWidget(); // hides the lock if the home screen has no button
    done();
}

void MergeFeatureController::UnlockFeature() {
    if (!config.Data.GetConfigForDate(game.now())) return;
    // The animation plays only if the button is already unlocking; otherwise it keeps its lock.
    // Nobody waits for the end, hence the empty completion.
    if (button.IsUnlocking()) return button.PlayUnlockAnimation(Engine::Completion<>([] {}));
    button.StayLocked();
}

// Zero until the tutorial on the board is completed, so the button doesn't point to rewards too
// early. Also zero after the end, when PayFinishRewards takes care of everything at once.
int MergeFeatureController::UnclaimedRewards() const {
    return event && !event->Save.IsCompleted && board.HasCompletedTutorial() ? event->AvailableUnclaimedRewardAmount()
                                                                             : 0;
}

void MergeFeatureController::ButtonPressed() {
    if (event) return OpenBoardOrPay();
    // Without an event there is no board to open yet, so a player who accepts is sent to a level
    // instead.
    ShowStartWindow([this](bool isAccepted) {
        if (isAccepted) StartLevel(game);
    });
}

/// Leads to the board, or pays the rewards if the event is over.
void MergeFeatureController::OpenBoardOrPay() {
    if (event->Save.IsCompleted)
        PayFinishRewards([] {});
    else
        game.states.SwitchToState(GameState::Merge);
}

void MergeFeatureController::ShowStartWindow(std::function<void(bool isAccepted)> done) {
    const EventConfig* const presented = PresentedEvent();
    // `done` has to be answered even without a window, or the caller would wait forever.
    if (!presented) return done(false);
    MergeStartWindow::Content content{.eventName = presented->NameKey,
                                      .emblem = presented->Emblem,
                                      .place = presented->InvitationPlace,
                                      .timeLeft = {},
                                      .level = config.StartEventTriggerData.Match3LevelIndex,
                                      .answer = std::move(done)};
    // Only a running event has a record with an end date. The time stored here starts the cooldown
    // that Show checks before the next invitation.
    if (event) {
        content.timeLeft = TimeUntil(event->Save.EndDate, true);
        event->Save.EventStartWindowDisplayDateTime = game.now();
        MarkForSaving();
    }
    reports.ReportEvent("event_merge_show_start");
    MergeStartWindow::Open(game.ui, std::move(content));
}

/// Pays the player after the end of the event. Shows a new event's button, and invites players who have been away, with
/// a gift if the config has one.
void MergeFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    // Tries the steps in a fixed order and takes at most one per visit: pointing at the button,
    // paying a finished event, a gift, an invitation. Each step passes `done` on, because the
    // chain of windows at home continues only after it is called.
    if (!event) return done(Shown::Nothing);
    MergeEventSave& record = event->Save;
    if (!record.StartMetaTutorialShown && entrance.Object()) {
        const std::string term = record.IsCompleted ? "merge.finished.tutorial" : event->Config.NameKey + ".tutorial";
        return entrance.PointAtButton(term, [this, done](bool isTouched) {
            // The tutorial is marked as shown only after a touch, so a player who ignores it sees
            // it again at the next visit. The event is checked again, since the answer may come
            // much later.
            done(isTouched ? Shown::EndsTheChain : Shown::Nothing);
            if (!isTouched || !event) return;
            event->Save.StartMetaTutorialShown = true;
            MarkForSaving();
            OpenBoardOrPay();
        });
    }
    if (record.IsCompleted) return PayFinishRewards([done] { done(Shown::Something); });
    const auto accept = [this, done](bool isAccepted) {
        done(isAccepted ? Shown::EndsTheChain : Shown::Something);
        // The event may have ended while the window was open, and then the board must not be
        // opened.
        if (isAccepted && event && !event->Save.IsCompleted) game.states.SwitchToState(GameState::Merge);
    };
    const int daysAway = (game.now() - record.LastPlayDate).Days(); // a huge number for players who have never played
    const bool isWorthwhile = config.Data.GetConfigForDate(game.now()); // false in the last minutes of an event
    // Shown at each visit home until the player opens the board.
    auto& gifts = record.NonClaimedBackToGameRewards;
    // Gifts already in the record are kept and not chosen again. A player who earned one after 7
    // days away still sees the same one a day later, even if 1 day away would give nothing.
    if (gifts.empty() && isWorthwhile) gifts = event->Config.BackToGame.For(daysAway);
    if (!gifts.empty()) {
        // A gift counts as an invitation too, so the cooldown starts here as well.
        record.EventStartWindowDisplayDateTime = game.now();
        MarkForSaving();
        // The window only shows the gifts and doesn't pay them; they stay in the record. Closing
        // it counts as acceptance and leads to the board.
        return RewardsWindow::Open(game,
                                   {.titleTerm = "merge.backtogame",
                                    .rewards = gifts,
                                    .hasMore = true,
                                    .isPaidLater = true,
                                    .text = Engine::Translate("merge.backtogame.text"),
                                    .window = event->Config.BackToGameWindow},
                                   [accept] { accept(true); });
    }
    // With 2 days and a cooldown of 60 minutes, a player away for 2 days is invited if the last
    // window was shown 60 or more minutes ago, but not after 59.
    const bool isInvited = isWorthwhile && daysAway >= event->Config.MinDayOffForShowingStartEventWindow &&
                           (game.now() - record.EventStartWindowDisplayDateTime).TotalMinutes() >=
                               event->Config.ShowingStartEventWindowCooldownMinutes;
    if (isInvited)
        ShowStartWindow(accept);
    else
        done(Shown::Nothing);
}

// --- levels bring energy

void MergeFeatureController::CompleteMatch3(bool isWin, int) {
    if (!isWin || !event || event->Save.IsCompleted) return;
    const int difficulty = game.match3.WonDifficulty();
    // If the difficulty is worth 5 energy and the multiplier is 2, the player gets 10.
    const int won = event->EnergyForMatch3(difficulty) * game.multiplier.MultiplierFactor();
    // Set even when the win brings nothing, so the button doesn't keep the amount of an earlier
    // level and animate it again.
    entrance.SetEnergy(won);
    if (won <= 0) return;
    // The timer is brought up to date before the win is added. The check for full energy thus sees
    // only what time has restored, and energy from a level doesn't trigger the hint.
    RestoreEnergy();
    event->AddEnergy(won, ExpenseType::Free, "Match3");
    board.Receive({.Items = {}, .Energy = won});
    Engine::Log::Message(Base::Format("[Merge]: Add {0} energy for level difficulty {1}", won, difficulty));
}

std::shared_ptr<Engine::Sprite> MergeFeatureController::CollectionItemIcon() const {
    return event ? App().content.Load<Engine::Sprite>(config.Data.FlyingChipPrefab) : nullptr;
}

bool MergeFeatureController::HasEndLevelAnimation() const {
    const bool isRunning = event && !event->Save.IsCompleted;
    // PlayEndLevelAnimation uses the same test, so the two can't disagree about whether there is
    // something to wait for.
    return button.IsUnlocking() || (isRunning && entrance.HasEnergy());
}

void MergeFeatureController::PlayEndLevelAnimation(Engine::Completion<> done) {
    constexpr float AnnouncementSeconds = 1;
    if (!HasEndLevelAnimation()) return done();
    // The button's unlocking is not started here; this only leaves a second for it before the
    // chain goes on. The cast drops the result of CallAfter, as this method returns nothing.
    if (button.IsUnlocking()) return void(Engine::CallAfter(AnnouncementSeconds, game.ui, [done] { done(); }));
    entrance.ReceiveEnergy(CollectionItemIcon(), UnclaimedRewards(), done);
}

// --- rewards

void MergeFeatureController::Pay(const std::vector<RewardInfo>& rewards, const std::string& reason) {
    game.rewards.ApplyRewards(rewards, reason, false);
    MarkForSaving();
}

// --- reminders

void MergeFeatureController::RegisterPushNotifications() {
    if (!event)
        return Engine::Log::Warning(
            "[MergePushNotifications]: PushNotifications are not registered, currentEvent is null");
    // Brings the energy up to the present first, so that the reminders start from the current
    // amount.
    RestoreEnergy();
    RegisterMergePushNotifications(game, *event);
}

} // namespace Dodi
