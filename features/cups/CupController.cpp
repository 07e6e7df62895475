#include "features/cups/CupController.h"

#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "features/cups/CupStartWindow.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Match3Progress.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

void CupConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    f.Remote("LeaderboardId", LeaderboardId);
}

CupController::CupController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                             const CupConfig& config, CupSave& save, const Names& names)
    : EventFeature(className, game, config), leaderboards(leaderboards), save(save), names(names) {
    if (save.StateType < 0 || save.StateType > 3) save.StateType = 0;
}

// --- when it is

TimeSpan CupController::TimeLeft() const {
    return (State() == CupState::Rest ? CurrentWindow().End() : save.EndTime) - game.now();
}

EventWindow CupController::CurrentWindow() const { return OrAnyTime(GetStartEventTimeInfo(config.Times, game.now())); }

bool CupController::IsWindowOpen(const TriggerData& trigger) const {
    if (CheatActivated()) return true;
    const auto& all = Manager().Features();
    const bool isOtherRunning = std::ranges::any_of(all, [this](auto& feature) {
        const auto* other = dynamic_cast<const CupController*>(feature.get());
        return other && other != this && other->names.isAlone && other->IsStateInProgress();
    });
    return !(names.isAlone && isOtherRunning) && game.progress.CurrentMatch3LevelIndex() >= trigger.Match3LevelIndex &&
           CurrentWindow().CanBeStarted(game.now());
}

/// Only before the first one.
bool CupController::IsAnnounced() const {
    return State() == CupState::Rest && save.EventId == 0 && !CanBeStarted() && IsWindowOpen(config.UnlockTriggerData);
}

bool CupController::IsNeedToBeActive() const {
    return State() != CupState::Rest || CanBeStarted() || IsAnnounced() || CheatActivated();
}

void CupController::SetState(CupState state) {
    save.StateType = static_cast<std::int32_t>(std::ranges::find(names.states, state) - names.states.begin());
    MarkForSaving();
}

void CupController::SetEndTime() {
    save.EndTime = CurrentWindow().End();
    MarkForSaving();
}

bool CupController::IsItsTime() const {
    const EventWindow window = CurrentWindow();
    return window.Start <= game.now() && game.now() < window.End();
}

void CupController::CheckEndTime() {
    const bool isSet = State() == CupState::PreStarted || State() == CupState::InProgress;
    if (isSet && CurrentWindow().EndIfFromFuture(save.EndTime, game.now())) MarkForSaving();
}

void CupController::Resume() {
    CheckEndTime();
    ResumeCup();
    if (State() == CupState::InProgress || State() == CupState::Completed) InitLeaderboard();
    if (State() == CupState::InProgress && TimeLeft() <= TimeSpan()) CompleteCurrentEvent();
}

void CupController::Update() {
    if (!updates.IsDue(game.now())) return;
    CheckEndTime();
    const bool canEnd = names.endsInLevel || game.states.State() != GameState::Match3;
    if (State() == CupState::InProgress && TimeLeft() <= TimeSpan() && canEnd) CompleteCurrentEvent();
    const bool wasOnline = std::exchange(isOnline, game.internet.IsInternetAvailable());
    if (wasOnline && !isOnline) CloseWindows();
    const bool isMissed = State() == CupState::Rest && button && !CanBeStarted() && !IsAnnounced();
    if (wasOnline != isOnline || isMissed) RefreshWidget();
}

/// Without internet nobody knows how the others do.
void CupController::CloseWindows() const {
    bool isSeen = false;
    for (const char* name : {names.startWindow, names.leaderboardWindow}) {
        const BaseFrame* window = game.ui.FindActiveFrame(name);
        isSeen |= window != nullptr;
        if (window) game.ui.HideActiveFrame(*window);
    }
    if (isSeen) ShowNoInternetText(game);
}

// --- the competition

LocalLeaderboard* CupController::Leaderboard() const {
    return leaderboards.GetLeaderboardInstance(config.LeaderboardId);
}

int CupController::PlayerPlace() const { return Leaderboard() ? Leaderboard()->GetPlayer().position : 0; }

int CupController::ToldPlace() const { return Leaderboard() ? PlayerPlace() : -1; }

int CupController::PreviousPlace() { return std::exchange(seenPlace, PlayerPlace()); }

int CupController::Difficulty() const { return leaderboards.LevelDifficulty(); }

void CupController::InitLeaderboard() {
    const EventWindow window = CurrentWindow(); // perhaps the next one already, when he has been away for long
    const Base::DateTime start =
        window.Start < save.EndTime ? window.Start : save.EndTime - TimeSpan::FromMinutes(window.DurationMinutes);
    auto* table =
        leaderboards.InitializeLeaderboard(config.LeaderboardId, {start, save.EndTime}, State() != CupState::Completed);
    refreshes.Clear();
    if (table)
        refreshes += table->Refreshed.Subscribe([this] {
            ArrangePlaces(false);
            auto* window = dynamic_cast<LeaderboardWindow*>(game.ui.FindActiveFrame(names.leaderboardWindow));
            if (window && State() == CupState::InProgress) window->Refresh(Page());
        });
    ArrangePlaces(true);
}

void CupController::GrantStartReward() const {
    const auto& rewards = config.StartReward.RewardInfos;
    if (!rewards.empty()) game.rewards.ApplyReward(rewards.front(), names.startReason, false);
}

void CupController::StartEvent(int score) {
    SetState(CupState::InProgress);
    InitLeaderboard();
    if (auto* table = Leaderboard()) {
        table->SetDifficulty(Difficulty(), 0);
        table->SubmitPlayerScore(score);
        table->RefreshLeaderboard(true);
    }
    MarkForSaving();
}

void CupController::CompleteMatch3(bool isWin, int levelDifficulty) {
    if (State() != CupState::Rest || (CanBeStarted() && CountsFirstLevel()))
        LevelPlayed(isWin, levelDifficulty * game.multiplier.MultiplierFactor());
}

std::shared_ptr<Engine::Sprite> CupController::CollectionItemIcon() const {
    return State() == CupState::InProgress ? App().content.Load<Engine::Sprite>(names.points) : nullptr;
}

void CupController::AddLevel(bool isWin, int points, int factor) {
    auto* table = Leaderboard();
    if (!table) return;
    lastScore = isWin ? points : 0;
    if (isWin) table->SubmitPlayerScore(points);
    table->RefreshLeaderboard(isWin, factor);
}

void CupController::CompleteCurrentEvent() {
    if (State() == CupState::Completed) return;
    if (auto* table = Leaderboard()) {
        table->Update(); // what was due until the end
        table->SetRunning(false);
    }
    SetState(CupState::Completed);
    ArrangePlaces(true);
    const auto* table = Leaderboard();
    Tell("finish", {{"position", ToldPlace()}, {"finalscore", table ? table->GetPlayer().score : -1}});
    ++save.EventId;
    MarkForSaving();
    RefreshWidget();
    if (auto* window = dynamic_cast<LeaderboardWindow*>(game.ui.FindActiveFrame(names.leaderboardWindow)))
        FillLeaderboard(*window, 0);
}

void CupController::Rest() {
    leaderboards.DisposeLeaderboard(config.LeaderboardId);
    refreshes.Clear();
    lastScore = seenPlace = 0;
    IsReset();
    SetState(CupState::Rest);
    game.storage.Flush();
    RefreshWidget();
}

// --- at home

std::function<std::string()> CupController::TimeText(bool hasSeconds) const {
    return lifetime.Guard([this, hasSeconds]() -> std::string {
        return GetTimeString(State() == CupState::Completed ? TimeSpan() : TimeLeft(),
                             {.forceShowSeconds = hasSeconds, .atEnd = Engine::Translate(names.completed)});
    });
}

void CupController::EnterMeta(GameState) {
    if (State() == CupState::Rest && CanBeStarted()) {
        SetEndTime();
        HasOpened();
    }
    RefreshWidget();
}

void CupController::RefreshWidget() {
    using enum EventButton::Look;
    const auto look = State() == CupState::Completed ? Claim : IsAnnounced() ? Locked : HasWidget() ? Counting : Hidden;
    const bool isNew = IsOffered() && (names.isAlone || State() == CupState::PreStarted);
    if (!button.Show(look, TimeText(names.needsInternet), isNew ? 1 : 0)) return;
    const int place = lastScore == 0 && game.internet.IsInternetAvailable() ? PlayerPlace() : 0;
    if (auto* label = button->Object().GetBelow<CupPlace>(Engine::Inactive::Too);
        label && (place > 0 || lastScore == 0))
        label->Show(place);
}

void CupController::ButtonPressed() {
    const bool isRunning = State() == CupState::InProgress, isOnline = game.internet.IsInternetAvailable();
    const bool hasTable = isRunning || State() == CupState::Completed;
    if (button && (!hasTable || isOnline)) button->SetBadge(0); // he has seen it
    if (!hasTable) return ShowStartWindow();
    if (!isRunning || !isOnline) return ShowLeaderboardWindow();
    ChooseAvatarController::CheckPlayerAvatar(game.ui, [this] { ShowLeaderboardWindow(); });
}

int CupController::GetPriority() const {
    return State() == CupState::Completed ? config.ApplyRewardPriority : config.ShowPriority;
}

bool CupController::IsNeedLockInputBeforeShowChain() const {
    if (IsOffered()) return game.internet.IsInternetAvailable() && IsInvitationDue();
    return game.internet.IsInternetAvailable() && (State() == CupState::Completed || IsStartRewardDue());
}

void CupController::Show(GameState, Engine::Completion<Shown> done) {
    turn = std::move(done);
    if (IsOffered() && game.internet.IsInternetAvailable() && TakeAnnouncement()) return ShowStartWindow();
    if (State() == CupState::Completed && game.internet.IsInternetAvailable()) return ShowLeaderboardWindow();
    const bool hasBegun = State() == CupState::PreStarted || State() == CupState::InProgress;
    if (hasBegun && game.internet.IsInternetAvailable() && TakeStartReward()) return ShowStartReward();
    turn(Shown::Nothing);
}

void CupController::ShowStartWindow(bool isOver) {
    if (names.needsInternet && !game.internet.IsInternetAvailable()) {
        turn(Shown::Something);
        return ShowNoInternetText(game);
    }
    const auto way = isOver ? ShowingQueueType::OutOfQueue : ShowingQueueType::ReplaceServed;
    const auto fill = [this](CupStartWindow* window) {
        if (!window) return turn(Shown::Nothing);
        const int level = IsAnnounced() ? config.StartEventTriggerData.Match3LevelIndex : 0;
        window->Show(TimeText(), level, config.RewardsByPlace);
        startWindowEvents.Clear();
        startWindowEvents += window->PlayPressed.Subscribe([this] {
            if (!game.internet.IsInternetAvailable()) {
                turn(Shown::Something);
                return ShowNoInternetText(game);
            }
            startEnd = nullptr; // the turn ends with what comes now
            game.ui.Windows->ClearQueue();
            game.ui.Windows->Hide();
            PlayPressed();
        });
        startEnd = [this] { turn(Shown::Something); };
    };
    game.ui.Windows->Show<CupStartWindow>(names.startWindow, way, fill, startEnd.Closed());
}

void CupController::PlayPressed() { LeaveForLevel(game, turn); }

void CupController::ShowStartReward() {
    const auto& rewards = config.StartReward.RewardInfos;
    RewardsWindow::Open(game,
                        {.titleTerm = std::string(names.texts) + ".start_reward",
                         .rewards = rewards.empty() ? rewards : std::vector{rewards.front()},
                         .chest = config.StartReward.PackRewardViewId,
                         .text = Engine::Translate(std::string(names.texts) + ".start_reward.more"),
                         .window = names.startRewardWindow},
                        [this] {
                            RefreshWidget();
                            names.playsOn ? CupController::PlayPressed() : turn(Shown::Something);
                        });
}

void CupController::ShowLeaderboardWindow(std::function<void()> onHidden, int newPoints) {
    const auto end = [this, onHidden = std::move(onHidden)](Shown shown) {
        turn(shown);
        if (onHidden) onHidden();
    };
    if (!game.internet.IsInternetAvailable()) {
        end(Shown::Nothing);
        return ShowNoInternetText(game);
    }
    ArrangePlaces(true);
    // It is filled again when it comes back from below a profile, but the player has climbed already.
    const auto climb = std::make_shared<std::pair<int, int>>(PreviousPlace(), newPoints);
    game.ui.Windows->Show<LeaderboardWindow>(
        names.leaderboardWindow, ShowingQueueType::ReplaceServed,
        [this, end, climb](auto* window) {
            if (!window) return end(Shown::Nothing);
            tableEnd = [end] { end(Shown::Something); };
            if (!game.internet.IsInternetAvailable()) return CloseWindows(); // it had to wait for its turn
            const auto [from, points] = std::exchange(*climb, {});
            FillLeaderboard(*window, from, points);
            windowEvents.Clear();
            windowEvents += window->InfoPressed.Subscribe([this] { ShowInfo(); });
            windowEvents += window->ClaimPressed.Subscribe([this, window] { Claim(window->PrizePlace()); });
            windowEvents += window->PlayPressed.Subscribe([this] { CupController::PlayPressed(); });
        },
        tableEnd.Closed());
}

LeaderboardPage CupController::Page() const {
    const auto* table = Leaderboard();
    auto players = table ? table->GetLeaderboard(0, 100) : std::vector<LeaderboardPlayerResultInfo>();
    for (auto& player : players) player.lowestLevel = LowestLevel();
    return {.players = std::move(players),
            .prizes = config.RewardsByPlace,
            .firstPrizeText = FirstPrizeText(),
            .timeLeft = TimeText(),
            .isOver = State() == CupState::Completed,
            .canPlay = names.canPlayFromTable};
}

void CupController::FillLeaderboard(LeaderboardWindow& window, int previousPlace, int newPoints) {
    LeaderboardPage page = Page();
    page.previousPlace = previousPlace;
    page.newPoints = newPoints;
    if (page.players.empty()) return Engine::Log::Error("Invalid leaderboard " + config.LeaderboardId);
    window.Show(page);
}

void CupController::Claim(Base::Vector3 chest) {
    if (State() != CupState::Completed) return;
    windowEvents.Clear();
    if (!game.internet.IsInternetAvailable()) {
        return ShowNoInternetText(game);
    }
    tableEnd = nullptr; // the turn ends with the last reward
    ArrangePlaces(true);
    const int place = FinalPlace();
    FeatureRewardPackConfig prize;
    if (place > 0 && place <= std::ssize(config.RewardsByPlace))
        prize = config.RewardsByPlace[static_cast<std::size_t>(place - 1)];
    game.rewards.ApplyRewards(prize.RewardInfos, names.completeReason, false);
    HasWon(place);
    Rest();
    const auto leave = [this] {
        if (const BaseFrame* window = game.ui.FindActiveFrame(names.leaderboardWindow))
            game.ui.HideActiveFrame(*window);
    };
    RewardsWindow::Open(game,
                        {.titleTerm = std::string(names.texts) + ".reward",
                         .rewards = prize.RewardInfos,
                         .chest = prize.PackRewardViewId,
                         .text = Base::Format(Engine::Translate("leaderboard.place"), place),
                         .from = chest,
                         .window = names.rewardWindow,
                         .landed = leave},
                        [this, leave] {
                            leave();
                            turn(Shown::Something);
                        });
}

// --- what a level has brought

void CupController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (lastScore == 0 || !button || State() != CupState::InProgress) return done();
    button.Play([this] { return PlayPoints(); }, std::move(done));
}

Engine::Routine CupController::PlayPoints() {
    const int points = std::exchange(lastScore, 0);
    co_await button->Receive(CollectionItemIcon(), points, game.multiplier.MultiplierFactor() > 1);
    RefreshWidget();
}

// --- while the player is away

void CupController::RegisterPushNotifications() {
    if (!names.notifications) return;
    const Base::DateTime now = game.now();
    const auto remind = [&](const char* what, Base::DateTime time) {
        Remind(std::string(names.notifications) + what, time);
    };
    if (State() == CupState::Completed) {
        if (PlayerPlace() <= std::ssize(config.RewardsByPlace)) remind("finish_reward", now + TimeSpan::FromHours(1));
    } else if (State() == CupState::InProgress) {
        remind("ending", save.EndTime - TimeSpan::FromHours(1));
        remind("finish", save.EndTime);
    }
    if (State() != CupState::InProgress) remind("event_started", GetNextStartTime(config.Times, now));
}

} // namespace Dodi
