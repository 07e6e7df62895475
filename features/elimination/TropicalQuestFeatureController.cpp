/*
 * Turns the state of the elimination event into screens, a button and reminders.
 * CompetitionController decides about stages, time and results; the code here passes it the
 * finished levels and chooses what to show from save.CurrentState. Both work on the same save by
 * reference, so a change made by one is seen by the other at once. The competition object first
 * appears in EnterMeta(), and until then the methods have to cope without it. Sequences of windows
 * run as coroutines in `playing`: each waits for one window after the other, and then reports
 * through a completion so that the game can go on.
 */
#include "features/elimination/TropicalQuestFeatureController.h"

#include "app/economy/Currencies.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/common/CupStartWindow.h"
#include "features/common/InstructionWindow.h"
#include "features/profile/ChooseAvatarController.h"
#include "match3/session/BrixMetaGame.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/UnseenCoins.h"
#include "sdk/device/Culture.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <limits>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;
using enum EventState;

static constexpr const char* IslandsName = "TropicalQuestEventScreen";

// The button keeps pointers into config, so config has to outlive this controller. CanUnlock is
// asked later, whenever the button needs it, and so follows the clock and the save.
TropicalQuestFeatureController::TropicalQuestFeatureController(MainManager& game,
                                                               const TropicalQuestFeatureConfig& config)
    : EventFeature("TropicalQuestFeatureController", game, config) {
    button.UnlockTrigger = &config.UnlockTriggerData;
    button.WidgetConfig = &config.Data.MetaWidgetConfig;
    button.CanUnlock = [this] { return CanStartEvent(); };
}

// --- time of the event

/// Returns true if the player can take part. A treasure that was won can always be taken, even if the config has
/// changed.
bool TropicalQuestFeatureController::CanStartEvent() const {
    // Without stages there is no level to win, so an empty list keeps the event closed whatever
    // the date is.
    const bool isOpen = !config.Data.OpponentsStages.empty() && game.now() >= config.Data.StartDate;
    return (isOpen && MayRun()) || save.CurrentState == Won || save.CurrentState == GivingRewards;
}

/// Also returns true before the event's first day, if the player has already reached its level.
bool TropicalQuestFeatureController::IsAnnounced() const {
    // The last condition keeps the locked button from players who are below the level. An Id of 0
    // is the value of a fresh save.
    return !CanStartEvent() && save.Id == 0 && HasReached(config.UnlockTriggerData);
}

bool TropicalQuestFeatureController::IsNeedToBeActive() const {
    return IsAnnounced() || CanStartEvent() || CheatActivated();
}

std::vector<RunningEvent> TropicalQuestFeatureController::RunningEvents() {
    // Allows at least one day: 10 active hours still give 1440 minutes, while 48 give 2880.
    return {{save.EndDate, {.LongestMinutes = 60 * std::max(config.Data.ActiveHours, 24)}}};
}

void TropicalQuestFeatureController::End() {
    // A routine that is stopped inside GiveRewards() does not reach its own reset of
    // isGivingRewards, so the flag is cleared here. Otherwise RefreshWidget() would keep the
    // button hidden.
    playing.Stop();
    isGivingRewards = false;
    EventFeature::End();
}

std::vector<std::string> TropicalQuestFeatureController::Windows() const {
    // These are the windows that the methods below open by name. A renamed window has to be
    // changed in both places.
    return {"TropicalQuestCooldownWindow",        IslandsName,
            "TropicalQuestFinishRewardWindow",    "TropicalQuestInstructionsWindow",
            "TropicalQuestSearchOpponentsWindow", "TropicalQuestStartWindow"};
}

bool TropicalQuestFeatureController::IsPlaying() const {
    // The saved state alone is not enough: after a restart it can be ActiveCompetition while the
    // competition object does not exist yet.
    return competition &&
           (save.CurrentState == ActiveCompetition || save.CurrentState == Won || save.CurrentState == Lost);
}

void TropicalQuestFeatureController::Update() {
    // The competition is checked first, so no turn is used up without one. Refresh() may change
    // the state, which is why the button is updated after it.
    if (!competition || !updates.TakeTurn(game.now())) return;
    competition->Refresh();
    RefreshWidget();
}

// --- for developers

auto TropicalQuestFeatureController::GetProgress() const -> Progress {
    const bool isOpen = competition && (IsPlaying() || save.CurrentState == WaitingStart);
    return {isOpen && game.now() < save.EndDate, save.CurrentStage};
}

void TropicalQuestFeatureController::AddScore_ByCheats(int score) {
    if (competition && !IsPlaying()) competition->StartChallenge();
    EventFeature::AddScore_ByCheats(score);
}

void TropicalQuestFeatureController::CompleteEvent_ByCheats() {
    if (!competition) return;
    // EndDate is also the deadline for joining, so this shortens an open invitation as well as a
    // running competition.
    save.EndDate = game.now() + Base::TimeSpan::FromSeconds(10);
    MarkForSaving();
}

std::vector<DeveloperCommand> TropicalQuestFeatureController::DeveloperCommands() {
    // CurrentStage counts won levels: with 5 stages this sets 4, and the fifth level is the next
    // to play.
    return {{"Restart", [this] { Reset_ByCheats(); }},
            {"To the last stage", [this] { SetStage_ByCheats(config.Data.StagesCount() - 1); }}};
}

void TropicalQuestFeatureController::Reset_ByCheats() {
    if (!competition) return;
    // The save is overwritten in place because the competition refers to it. The competition is
    // then built anew, so that values outside the save, such as WasWonInCurrentSession, start
    // afresh too.
    save = {};
    competition.emplace(game, config.Data, save);
    MarkForSaving();
    RefreshWidget();
}

void TropicalQuestFeatureController::SetStage_ByCheats(int stage) {
    if (!competition) return;
    competition->SetStage_ByCheats(stage);
    RefreshWidget();
}

// --- levels

void TropicalQuestFeatureController::StartMatch3() {
    // Drops a result that was not shown, so that it can't be taken for the result of the level
    // that starts now.
    lastResult.reset();
    if (competition) competition->OnMatch3Started();
}

void TropicalQuestFeatureController::CompleteMatch3(bool isWin, int) {
    if (!competition) return;
    // Has to come before OnMatch3Finished(), which may change the state. A level that was played
    // outside a running competition leaves no result to show.
    if (save.CurrentState == ActiveCompetition) lastResult = isWin;
    competition->OnMatch3Finished(isWin);
}

/// Returns true if there is a result to show after a level: of the level itself, or of a competition that has ended.
bool TropicalQuestFeatureController::HasExtraStep() const {
    // The second part also catches a competition that ended without a new level result, for
    // example because its time ran out.
    return IsPlaying() && (lastResult || save.CurrentState != ActiveCompetition);
}

int TropicalQuestFeatureController::GetPriority(AfterLevel) const {
    return HasExtraStep() ? config.Match3ExtraStepOrder : std::numeric_limits<int>::min();
}

void TropicalQuestFeatureController::CheckExtraStep(Engine::Completion<> next) {
    // The caller waits for next, so it is called on this path too. The result is cleared before
    // the screens start, which keeps the same level from being shown twice.
    if (!HasExtraStep()) return next();
    lastResult.reset();
    PlayScreens([this, next] { return ShowResult(next); });
}

Engine::Routine TropicalQuestFeatureController::ShowResult(Engine::Completion<> next) {
    if (save.CurrentState == ActiveCompetition) {
        co_await ShowIslands(Mode::WonStage);
    } else if (save.CurrentState == Lost) {
        // The state stays Lost while the islands are open, and WaitCooldown() follows only
        // afterwards. The screen and TimeLeft() therefore still see the lost competition.
        co_await ShowIslands(Mode::LostCompetition);
        competition->WaitCooldown();
    } else {
        co_await ShowTreasure();
    }
    next();
}

/// Shows how the player reaches the treasure, and then hands it over in front of the islands.
Engine::Routine TropicalQuestFeatureController::ShowTreasure() {
    competition->OnReadyToClaimRewards();
    co_await ShowIslands(Mode::WonCompetition);
    co_await GiveRewards({});
    // ShowIslands() may return when the animations are finished, with the screen still open behind
    // the reward window. It is closed here, after the reward.
    game.ui.HideActiveFrame(IslandsName);
}

std::string TropicalQuestFeatureController::Match3Background() const {
    const auto& sprites = config.Data.Match3BackgroundSprites;
    // A negative stage would become a huge number in this cast and fail the size check. Stages
    // beyond the end of the list get an empty name.
    const auto stage = static_cast<std::size_t>(save.CurrentStage);
    return IsPlaying() && stage < sprites.size() ? sprites[stage] : "";
}

std::unique_ptr<Puzzle::Match3::LevelLoss> TropicalQuestFeatureController::LoseItemInfo() const {
    if (!competition || save.CurrentState != ActiveCompetition) return nullptr;
    // Amount names the level being played, not the won ones: after 2 wins out of 7 it is "3/7".
    return std::make_unique<Puzzle::Match3::LevelLoss>(
        Puzzle::Match3::LevelLoss{.Icon = App().content.Load<Engine::Sprite>("features/elimination/TropicalQuest"),
                                  .Amount = Base::Format("{0}/{1}", save.CurrentStage + 1, config.Data.StagesCount()),
                                  .Name = "tropicalquest.lose",
                                  .Priority = 2,
                                  .View = config.Data.ExitMatch3LooseItemPrefab});
}

// --- at home

void TropicalQuestFeatureController::EnterMeta(GameState) {
    // An existing competition is kept on later visits, because it holds values that are not saved.
    if (!competition && CanStartEvent()) competition.emplace(game, config.Data, save);
    // The flag is read only if a competition exists, so otherwise it stays set for a later visit.
    // It is cleared in any state, but only an active competition is lost by it.
    if (competition && std::exchange(save.Match3StartedButNotFinished, false)) {
        MarkForSaving();
        if (save.CurrentState == ActiveCompetition) {
            save.WonLastCompetition = false; // leaving a level without a result counts as a defeat
            // Goes to the cooldown without the islands that ShowResult() shows after a lost level.
            competition->WaitCooldown();
        }
    }
    // Runs after the unfinished level is settled, since it may itself end this competition or
    // start the next one.
    if (competition) competition->Refresh();
    RefreshWidget();
}

/// Returns true if the event is about to unlock, or if there is an invitation or a reward.
bool TropicalQuestFeatureController::IsNeedLockInputBeforeShowChain() const {
    return (button.IsUnlocking() && CanStartEvent()) || HasNews();
}

bool TropicalQuestFeatureController::HasNews() const {
    if (!competition) return false;
    // An invitation is news until Invite() has shown it once. A reward is news only online,
    // because GiveRewards() hands out nothing offline.
    return save.CurrentState == WaitingStart
               ? !save.StartAnnounced
               : save.CurrentState == GivingRewards && game.internet.IsInternetAvailable();
}

void TropicalQuestFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    if (!HasNews()) return done(Shown::Nothing);
    PlayScreens([this, done] { return save.CurrentState == WaitingStart ? InviteAndStart(done) : GiveRewards(done); });
}

static std::string TimeText(TimeSpan timeLeft) {
    return GetTimeString(timeLeft, {.atEnd = Engine::Translate("common.timer.finished")});
}

std::optional<std::string> TropicalQuestFeatureController::StateText() const {
    if (!competition) return std::nullopt;
    if (save.CurrentState == WaitingStart || save.CurrentState == ActiveCompetition)
        return TimeText(competition->ActiveTimeLeft());
    // A lost level shows the time until the next try. A timeout shows the text for a completed
    // event, and so does a treasure, but the latter only in the session in which it was won.
    if (save.CurrentState == Cooldown) {
        const Ending ending = competition->LastEnding();
        if (ending == Ending::LostLevel) return TimeText(competition->LooseCooldownTimeLeft());
        if (ending == Ending::Treasure && !competition->WasWonInCurrentSession) return std::nullopt;
    } else if (save.CurrentState != GivingRewards) {
        return std::nullopt;
    }
    return Engine::Translate("merge.widget.completed");
}

void TropicalQuestFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    const auto text = StateText();
    // Hidden is the look of the button here: the using-declaration in this function covers the
    // state of the same name. The order matters: isGivingRewards is checked before Claim, so the
    // button stays away while the reward window is open.
    const auto look = !competition                         ? (IsAnnounced() ? Locked : Hidden)
                      : !text || isGivingRewards           ? Hidden
                      : save.CurrentState == GivingRewards ? Claim
                                                           : Counting;
    // The text is fixed at this call. The countdown moves because Update() comes back here
    // regularly.
    button.Show(
        look, [text] { return text.value_or(""); }, save.HasNotify ? 1 : 0);
}

void TropicalQuestFeatureController::ButtonPressed() {
    if (competition && save.CurrentState != WaitingStart) return PlayScreens([this] { return ShowState(); });
    RemoveBadge(); // the player has noticed the event
    PlayScreens([this] { return InviteAndStart({}); });
}

Engine::Routine TropicalQuestFeatureController::ShowState() {
    const bool isWon = save.CurrentState == Won || save.CurrentState == GivingRewards;
    // Returns before RemoveBadge(), so the badge still points to the treasure when the player is
    // online again.
    if (isWon && !game.internet.IsInternetAvailable()) co_return ShowNoInternetText(game);
    RemoveBadge();
    if (save.CurrentState == ActiveCompetition) {
        co_await ShowIslands(Mode::Info);
    } else if (save.CurrentState == Lost) {
        co_await ShowIslands(Mode::LostCompetition);
        competition->WaitCooldown();
    } else if (save.CurrentState == Won) { // the player hasn't seen the victory yet
        co_await ShowTreasure();
    } else if (isWon) {
        co_await GiveRewards({});
    } else if (save.CurrentState == Cooldown) {
        const Ending ending = competition->LastEnding();
        // Only a lost level has a cooldown to count down. The other two endings show the islands
        // as they were left.
        if (ending == Ending::LostLevel)
            ShowCooldownWindow();
        else
            co_await ShowIslands(ending == Ending::Treasure ? Mode::AfterWonCompetition : Mode::AfterLoseCompetition);
    }
}

void TropicalQuestFeatureController::RemoveBadge() {
    if (std::exchange(save.HasNotify, false)) MarkForSaving();
}

// --- windows

/// Returns a timer for the present state. It stays the same if the state changes while a window is open.
std::function<std::string()> TropicalQuestFeatureController::TimeLeft() const {
    if (!competition) return [] { return std::string(); };
    const bool isCooling = save.CurrentState == Cooldown;
    // A fixed end is stored instead of the time left: with 20 minutes left at 12:00 it is 12:20,
    // and at 12:05 the text says 15 minutes.
    const auto endTime =
        game.now() + (isCooling ? competition->LooseCooldownTimeLeft() : competition->ActiveTimeLeft());
    return lifetime.Guard([this, endTime] { return TimeText(endTime - game.now()); });
}

void TropicalQuestFeatureController::Fill(CupStartWindow& window, const std::string& text) const {
    const FeatureRewardPackConfig treasure{"", {RewardInfo::HardCurrency(config.Data.FinalCashReward)}};
    // The list of rewards points to the local treasure, so it is valid only during this call. The
    // level is passed only while there is no competition, when the player still has to reach it.
    window.Show(TimeLeft(), competition ? 0 : config.StartEventTriggerData.Match3LevelIndex, {&treasure, 1}, text);
}

void TropicalQuestFeatureController::PlayScreens(std::function<Engine::Routine()> screens) {
    // The callers pass plain lambdas that call member coroutines. Those take their parameters by
    // value, so they don't depend on the captures of the lambda after a window was awaited. New
    // screens should do the same.
    playing.Start(std::move(screens));
}

Engine::Routine TropicalQuestFeatureController::InviteAndStart(Engine::Completion<Shown> done) {
    if (co_await Invite()) {
        if (!game.internet.IsInternetAvailable()) {
            ShowNoInternetText(game);
        } else if (!competition) {
            // LeaveForLevel() takes over done, so this path must not reach the call at the end,
            // which would report twice.
            co_return LeaveForLevel(game, done); // lets the player reach the level that unlocks the event
        } else if (competition->ActiveTimeLeft() <= TimeSpan()) {
            game.ui.Windows->Hide(); // the time ran out while the invitation was open
        } else if (co_await ChooseAvatarController::CheckPlayerAvatar(game.ui) && competition) {
            // Comes before both screens, because they read the save and the competition that has
            // just started.
            competition->StartChallenge();
            co_await ShowOpponents();
            co_await ShowIslands(Mode::Info);
        }
    }
    // Also reached when the player declines, since the invitation itself was shown.
    done(Shown::Something);
}

Engine::Ask<> TropicalQuestFeatureController::Invite() {
    return AskWindow<CupStartWindow>("TropicalQuestStartWindow", [this](CupStartWindow& window, auto accept) {
        Fill(window, Base::Format(Engine::Translate("tropicalquest.startevent.grandprize"),
                                  NumbersExtensions::ToStringSeparateThousands(config.Data.FinalCashReward),
                                  config.Data.StagesCount()));
        // Set when the window opens, not when the player accepts. A declined invitation doesn't
        // come up by itself again, but the button still opens it.
        save.StartAnnounced = true;
        MarkForSaving();
        RefreshWidget();
        return window.PlayPressed.Subscribe(accept);
    });
}

Engine::Ask<> TropicalQuestFeatureController::ShowOpponents() {
    return Engine::Ask<>([this](auto onClosed) {
        const auto fill = [this](TropicalQuestPlayersWindow* window) {
            // The list holds just the visible opponents, while the number stands for all who
            // start. Nothing can be taken here, so take is empty.
            if (window)
                window->Show({.opponents = save.Opponents,
                              .text = Engine::Translate("tropicalquest.search"),
                              .number = config.Data.InitialOpponentsCount,
                              .numberFormat = "{0}/{1}",
                              .take = {}});
        };
        game.ui.Windows->Show<TropicalQuestPlayersWindow>("TropicalQuestSearchOpponentsWindow",
                                                          ShowingQueueType::ReplaceServed, fill, onClosed);
    });
}

Engine::Ask<> TropicalQuestFeatureController::ShowIslands(Mode mode) {
    return AskWindow<TropicalQuestEventScreen>(IslandsName, [this, mode](auto& screen, auto onFinished) {
        // Needs a competition. The callers see to that through HasExtraStep(), ButtonPressed() or
        // their own check.
        screen.Setup(mode, *competition, TimeLeft());
        if (mode == Mode::LostCompetition) game.ui.SoundManager().Play("tropical_quest_lose");
        // Only after Setup(): from now on the next competition may start, which overwrites what the screen has shown.
        if (mode == Mode::LostCompetition || mode == Mode::AfterLoseCompetition) competition->SetCheckedLoseState();
        Base::Connections events;
        events += screen.AllAnimationsFinished.Subscribe(onFinished);
        events += screen.InfoPressed.Subscribe([this] {
            const std::string prize = NumbersExtensions::ToStringSeparateThousands(config.Data.FinalCashReward);
            InstructionWindow::Open(game.ui, "TropicalQuestInstructionsWindow", {.values = {{"PRIZE", prize}}});
        });
        return events;
    });
}

void TropicalQuestFeatureController::ShowCooldownWindow() {
    const auto fill = [this](auto& window) {
        // No competition can be started during the cooldown, so the play button only closes the
        // window.
        Fill(window);
        return window.PlayPressed.Subscribe([this] { game.ui.Windows->Hide(); });
    };
    ShowWindow<CupStartWindow>("TropicalQuestCooldownWindow", ShowingQueueType::ReplaceServed, fill);
}

/// Hands over the player's share of the treasure. Offline the treasure stays for the next time. The button is hidden
/// meanwhile.
Engine::Routine TropicalQuestFeatureController::GiveRewards(Engine::Completion<Shown> done) {
    // Called by the window's take, or directly if there is no window. The flag is cleared first,
    // so that RefreshWidget() can show the button for the new state.
    const auto pay = [this] {
        isGivingRewards = false;
        competition->GiveFinalRewards();
        RefreshWidget();
    };
    const auto fill = [this, pay](TropicalQuestPlayersWindow* window) {
        // Without a window the player still gets the reward.
        if (!window) return pay();
        Engine::Log::Message("[Tropical quest] Rewards window shown");
        auto opponents = save.Opponents;
        // The saved list may be longer than the number of opponents left: 12 saved and 3 left give
        // 3. The smaller value is taken, so resize() adds no blank opponents.
        opponents.resize(std::min(opponents.size(), static_cast<std::size_t>(save.CurrentOpponentsCount)));
        const std::string text = Engine::Translate("tropicalquest.rewardswindow.youshare");
        // With a treasure of 10000 and 3 opponents left, number is 10000 / 4 = 2500. The coins are
        // read before pay() adds the reward, so the counter starts from the old balance, less the
        // coins still unseen.
        window->Show({.opponents = std::move(opponents),
                      .text = Base::Format(text, save.CurrentOpponentsCount),
                      .number = competition->GetFinalCashReward(),
                      .coins = game.currencies.GetHardCurrency() - UnseenCoins(game),
                      .take = pay});
    };
    isGivingRewards = game.internet.IsInternetAvailable();
    RefreshWidget();
    if (isGivingRewards)
        co_await Engine::Ask<>([this, fill](auto onClosed) {
            game.ui.Popups->Show<TropicalQuestPlayersWindow>("TropicalQuestFinishRewardWindow",
                                                             ShowingQueueType::ReplaceServed, fill, onClosed);
        });
    // Needed if the window was closed without pay(); the state is then still GivingRewards, and
    // the button can offer the reward again.
    isGivingRewards = false;
    game.currencies.NotifyCurrenciesUpdated(); // the window has its own counter of coins
    // Reported offline too, so that the caller doesn't wait forever.
    done(Shown::Something);
}

// --- reminders

void TropicalQuestFeatureController::RegisterPushNotifications() {
    if (!competition) return;
    const Base::DateTime now = game.now();
    // Without a third argument the reminder has no latest time.
    const auto schedule = [this](const char* key, Base::DateTime time,
                                 Base::DateTime tooLate = Base::DateTime::Latest) {
        Remind(std::string("lavaquest.pushnotification.") + key, time, tooLate);
    };
    if (save.CurrentState == ActiveCompetition) {
        // For an end at 18:00 this is due at 17:45, and is pointless from 18:00 on.
        schedule("fast", save.EndDate - TimeSpan::FromMinutes(15), save.EndDate);
        schedule("event_end", save.EndDate);
    } else if (save.CurrentState == Cooldown) {
        const bool isWon = competition->LastEnding() == Ending::Treasure;
        // After a treasure the next start is a date from the competition; after a defeat it is
        // counted from now by the remaining cooldown.
        schedule("event_started", isWon ? competition->GetNextStartDate() : now + competition->LooseCooldownTimeLeft());
    } else {
        schedule("event_started", save.EndDate);
    }
}

} // namespace Dodi
