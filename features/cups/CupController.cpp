#include "features/cups/CupController.h"

#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/common/CupStartWindow.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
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
    REMOTE_FIELDS(f, LeaderboardId);
}

CupController::CupController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                             const CupConfig& config, CupSave& save, const Kind& kind)
    : EventFeature(className, game, config), leaderboards(leaderboards), save(save), kind(kind) {
    if (save.StateType < 0 || save.StateType > 3) save.StateType = 0;
    balanceChanges = leaderboards.CheatBalanceChanged.Subscribe([this] { OnBalanceCheatChanged(); });
}

// --- when it is

TimeSpan CupController::TimeLeft() const {
    return (State() == CupState::Rest ? CurrentWindow().End() : save.EndTime) - game.now();
}

EventWindow CupController::CurrentWindow() const { return OrAnyTime(GetStartEventTimeInfo(config.Times, game.now())); }

bool CupController::IsWindowOpen(const TriggerData& trigger) const {
    if (!leaderboards.Knows(config.LeaderboardId)) return false;
    if (CheatActivated()) return true;
    if (!HasReached(trigger) || !CurrentWindow().CanBeStarted(game.now())) return false;
    return !kind.isAlone || std::ranges::none_of(Manager().GetFeatures<CupController>(), [this](auto* other) {
        return other != this && other->kind.isAlone && other->IsStateInProgress();
    });
}

/// Only before the first one.
bool CupController::IsAnnounced() const {
    return State() == CupState::Rest && save.EventId == 0 && !CanBeStarted() && IsWindowOpen(config.UnlockTriggerData);
}

bool CupController::IsNeedToBeActive() const {
    return State() != CupState::Rest || CanBeStarted() || IsAnnounced() || CheatActivated();
}

void CupController::SetState(CupState state) {
    save.StateType = static_cast<std::int32_t>(std::ranges::find(kind.states, state) - kind.states.begin());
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

std::vector<RunningEvent> CupController::RunningEvents() {
    if (State() != CupState::PreStarted && State() != CupState::InProgress) return {};
    return {{save.EndTime, CurrentWindow()}};
}

void CupController::Resume() {
    network = game.internet.InternetStatusChanged.Subscribe([this](bool isOnline) { NetworkChanged(isOnline); });
    if (State() == CupState::PreStarted && !leaderboards.Knows(config.LeaderboardId)) Rest(); // it can't begin any more
    ResumeCup();
    if (State() == CupState::InProgress || State() == CupState::Completed) InitLeaderboard();
    if (State() == CupState::InProgress && TimeLeft() <= TimeSpan()) CompleteCurrentEvent();
}

void CupController::End() {
    EventFeature::End();
    network.Disconnect();
    CloseWindows();
}

void CupController::Update() {
    if (!updates.IsDue(game.now())) return;
    const bool canEnd = kind.endsAnywhere || game.states.State() != GameState::Match3;
    if (State() == CupState::InProgress && TimeLeft() <= TimeSpan() && canEnd) CompleteCurrentEvent();
    if (State() == CupState::Completed && !Leaderboard()) Rest(); // there is nothing to see or to take
    const bool isMissed = State() == CupState::Rest && button && !CanBeStarted() && !IsAnnounced();
    if (isMissed) RefreshWidget();
}

/// The table has heard of it before: places may be others now, and who looks at the last one is paid for what he sees.
void CupController::NetworkChanged(bool isOnline) {
    if (!isOnline && kind.closesOffline && CloseWindows()) ShowNoInternetText(game); // nobody knows how the others do
    if (State() == CupState::Rest) return;
    CallPlayer();
    RefreshWidget();
    auto* window = game.ui.FindActiveFrame<LeaderboardWindow>(kind.leaderboardWindow);
    if (window && isOnline && State() == CupState::Completed) FillLeaderboard(*window, 0);
}

bool CupController::CloseWindows() const {
    bool isSeen = false;
    for (const char* name : {kind.startWindow, kind.leaderboardWindow}) {
        isSeen |= game.ui.FindActiveFrame(name) != nullptr;
        game.ui.HideActiveFrame(name);
    }
    return isSeen;
}

// --- the competition

LocalLeaderboard* CupController::Leaderboard() const {
    return leaderboards.GetLeaderboardInstance(config.LeaderboardId);
}

int CupController::PlayerPlace() const { return Leaderboard() ? Leaderboard()->GetPlayer().position : 0; }

int CupController::ToldPlace() const { return Leaderboard() ? PlayerPlace() : -1; }

int CupController::Difficulty() const { return leaderboards.LevelDifficulty(); }

void CupController::InitLeaderboard() {
    const EventWindow window = CurrentWindow(); // perhaps the next one already, when he has been away for long
    const Base::DateTime start =
        window.Start < save.EndTime ? window.Start : save.EndTime - TimeSpan::FromMinutes(window.DurationMinutes);
    auto* table =
        leaderboards.InitializeLeaderboard(config.LeaderboardId, {start, save.EndTime}, State() != CupState::Completed);
    refreshes.Clear();
    if (table) refreshes += table->Refreshed.Subscribe([this] { ArrangePlaces(false); });
    ArrangePlaces(true);
}

void CupController::GrantStartReward() const {
    const auto& rewards = config.StartReward.RewardInfos;
    if (!rewards.empty()) game.rewards.ApplyReward(rewards.front(), kind.startReason, false);
}

void CupController::StartEvent(int score) {
    SetState(CupState::InProgress);
    InitLeaderboard();
    if (auto* table = Leaderboard()) {
        table->SetDifficulty(Difficulty(), 0);
        table->SubmitPlayerScore(score);
        if (!kind.beginsTogether) table->RefreshLeaderboard(true);
    }
    MarkForSaving();
}

void CupController::CompleteMatch3(bool isWin, int pointsFactor) {
    if (State() != CupState::Rest || (CanBeStarted() && CountsFirstLevel())) LevelPlayed(isWin, pointsFactor);
}

std::shared_ptr<Engine::Sprite> CupController::CollectionItemIcon() const {
    return State() == CupState::InProgress ? App().content.Load<Engine::Sprite>(config.ItemToShield) : nullptr;
}

void CupController::AddPoints(int points) {
    auto* table = Leaderboard();
    if (!table) return;
    lastScore = toldScore = points;
    table->SubmitPlayerScore(points);
}

void CupController::LetOthersPlay(bool isWin, int factor) {
    if (auto* table = Leaderboard()) table->RefreshLeaderboard(isWin, factor);
}

void CupController::CompleteCurrentEvent() {
    if (State() == CupState::Completed) return;
    if (auto* table = Leaderboard()) {
        table->Update(); // what was due until the end
        table->SetRunning(false);
    }
    SetState(CupState::Completed);
    lastScore = 0; // nobody will see it arrive
    ArrangePlaces(true);
    const auto* table = Leaderboard();
    const int noTable = ToldPlace(); // says the same of both
    Tell("finish", {{"position", ToldPlace()}, {"finalscore", table ? table->GetPlayer().score : noTable}});
    ++save.EventId;
    MarkForSaving();
    const auto* rules = game.ui.FindActiveFrame(kind.startWindow);
    auto* window = game.ui.FindActiveFrame<LeaderboardWindow>(kind.leaderboardWindow);
    hasMark = false;
    if (kind.callsAtOnce && !rules && !window) CallPlayer();
    RefreshWidget();
    if (rules)
        game.ui.HideActiveFrame(kind.startWindow); // the table that lies below the rules is filled anew
    else if (window)
        FillLeaderboard(*window, 0);
}

void CupController::Rest() {
    leaderboards.DisposeLeaderboard(config.LeaderboardId);
    refreshes.Clear();
    lastScore = 0;
    isResultShown = false;
    IsReset();
    SetState(CupState::Rest);
    RefreshWidget();
}

// --- at home

std::function<std::string()> CupController::TimeText(bool hasSeconds) const {
    return lifetime.Guard([this, hasSeconds]() -> std::string {
        return GetTimeString(State() == CupState::Completed ? TimeSpan() : TimeLeft(),
                             {.forceShowSeconds = hasSeconds, .atEnd = Engine::Translate(kind.completed)});
    });
}

void CupController::EnterMeta(GameState) {
    if (State() == CupState::Rest && CanBeStarted()) {
        SetEndTime();
        HasOpened();
    }
    CallPlayer();
    RefreshWidget();
}

void CupController::CallPlayer() {
    if (kind.callsPlayer && (IsOffered() || State() == CupState::Completed)) hasMark = true;
}

void CupController::RefreshWidget() {
    using enum EventButton::Look;
    const auto look = State() == CupState::Completed ? (kind.callsPlayer ? Claim : Completed)
                      : IsAnnounced()                ? Locked
                      : HasWidget()                  ? Counting
                                                     : Hidden;
    if (!button.Show(look, TimeText(kind.needsInternet), hasMark ? 1 : 0)) return;
    const bool isPlaceKnown = IsTableOpen() || kind.showsPlaceOffline;
    if (auto* label = button->Object().GetBelow<CupPlace>(Engine::Inactive::Too); label && !AwaitsPoints())
        label->Show(isPlaceKnown ? PlayerPlace() : 0);
}

void CupController::ButtonPressed() {
    const bool isRunning = State() == CupState::InProgress;
    const bool hasTable = isRunning || State() == CupState::Completed;
    const bool isWithinReach = game.internet.IsInternetAvailable() || (isRunning && kind.showsTableOffline);
    if (hasTable && !isWithinReach) return ShowNoInternetText(game);
    hasMark = false;
    RefreshWidget();
    if (!hasTable) return ShowStartWindow();
    if (!isRunning) return ShowLeaderboardWindow();
    ChooseAvatarController::CheckPlayerAvatar(game.ui, [this] { ShowLeaderboardWindow(); });
}

int CupController::GetPriority() const {
    return State() == CupState::Completed ? config.ApplyRewardPriority : config.ShowPriority;
}

bool CupController::IsNeedLockInputBeforeShowChain() const {
    const bool isOnline = game.internet.IsInternetAvailable();
    if (IsOffered()) return IsInvitationDue();
    if (State() == CupState::Completed) return isOnline || kind.resultOffline != OfflineResult::Hidden;
    return IsStartRewardDue() && (isOnline || kind.givesOffline);
}

void CupController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("Start {0} {1}", FeatureName(), GetPriority()));
    const bool isOnline = game.internet.IsInternetAvailable();
    const bool hasBegun = State() == CupState::PreStarted || State() == CupState::InProgress;
    const bool isRefused = kind.needsInternet && !isOnline; // it will be due the next time, too
    if (IsOffered() && (isRefused ? IsInvitationDue() : TakeAnnouncement()))
        return Play([=, this] { return Invite(done); });
    const bool hasSeenResult = State() == CupState::Completed && std::exchange(isResultShown, true);
    const bool isResultDue = isOnline || kind.resultOffline == OfflineResult::Refused ||
                             (kind.resultOffline == OfflineResult::Shown && !hasSeenResult);
    if (State() == CupState::Completed && isResultDue) return Play([=, this] { return ShowTable(done); });
    if ((isOnline || kind.givesOffline) && hasBegun && TakeStartReward())
        return Play([=, this] { return ShowStartReward(done); });
    done(Shown::Nothing);
}

void CupController::Play(std::function<Engine::Routine()> way) { playing.Start(std::move(way)); }

Base::Connection CupController::FillStartWindow(CupStartWindow& window, std::function<void()> onPlay) const {
    const int level = IsAnnounced() ? config.StartEventTriggerData.Match3LevelIndex : 0;
    window.Show(TimeText(), level, config.RewardsByPlace);
    return window.PlayPressed.Subscribe(std::move(onPlay));
}

void CupController::ShowStartWindow() {
    Play([this] { return Invite({}); });
}

Engine::Routine CupController::Invite(Engine::Completion<Shown> done) {
    if (kind.needsInternet && !game.internet.IsInternetAvailable()) {
        done(Shown::Something);
        co_return ShowNoInternetText(game);
    }
    const auto isAccepted =
        co_await AskWindow<CupStartWindow, bool>(kind.startWindow, [this](auto& window, auto answer) {
            return FillStartWindow(window, [answer] { answer(true); });
        });
    if (!isAccepted) co_return done(Shown::Something);
    co_await Accept(done);
}

Engine::Routine CupController::Accept(Engine::Completion<Shown> done) {
    if (!game.internet.IsInternetAvailable()) {
        done(Shown::Something);
        co_return ShowNoInternetText(game);
    }
    game.ui.Windows->HideAll();
    co_await Join(done);
}

Engine::Routine CupController::Join(Engine::Completion<Shown> done) {
    LeaveForLevel(game, done);
    co_return;
}

void CupController::ShowInfo(std::function<void()> onPlay) {
    ShowWindow<CupStartWindow>(kind.startWindow, ShowingQueueType::OutOfQueue,
                               [this, onPlay](auto& window) { return FillStartWindow(window, onPlay); });
}

PaidRewards CupController::StartGift() const {
    const auto& rewards = config.StartReward.RewardInfos;
    return {.titleTerm = std::string(kind.texts) + ".start_reward",
            .rewards = rewards.empty() ? rewards : std::vector{rewards.front()},
            .pictures = {config.StartReward.PackRewardViewId},
            .text = Engine::Translate(std::string(kind.texts) + ".start_reward.more"),
            .window = kind.startRewardWindow};
}

Engine::Routine CupController::ShowStartReward(Engine::Completion<Shown> done) {
    const PaidRewards gift = StartGift();
    co_await RewardsWindow::Taken(game, gift);
    RefreshWidget();
    kind.playsOn ? LeaveForLevel(game, done) : done(Shown::Something);
}

void CupController::ShowLeaderboardWindow(std::function<void()> onHidden, int newPoints) {
    const auto tell = [onHidden = std::move(onHidden)](Shown) {
        if (onHidden) onHidden();
    };
    Play([this, done = Engine::Completion<Shown>(tell, Shown::Nothing), newPoints] {
        return ShowTable(done, newPoints);
    });
}

bool CupController::IsTableOpen() const {
    const bool isOver = State() == CupState::Completed;
    return game.internet.IsInternetAvailable() ||
           (isOver ? kind.resultOffline == OfflineResult::Shown : kind.showsTableOffline);
}

/// After a level he climbs to his place. The window is filled again when it comes back from below a profile, but then
/// he has arrived already.
Engine::Routine CupController::ShowTable(Engine::Completion<Shown> done, int newPoints) {
    if (!IsTableOpen()) {
        done(Shown::Nothing);
        co_return ShowNoInternetText(game);
    }
    ArrangePlaces(newPoints == 0); // after a level he sees where it has brought him
    const int seen = PreviousPlace();
    const auto climb = std::make_shared<std::pair<int, int>>(newPoints > 0 ? seen : 0, newPoints);
    const auto fill = [this, climb](LeaderboardWindow& window, std::function<void(TableChoice)> answer) {
        Base::Connections events;
        if (!IsTableOpen()) { // it had to wait for its turn
            Engine::Log::Error("User has switched internet while open " + std::string(kind.name));
            if (CloseWindows()) ShowNoInternetText(game);
            return events;
        }
        const auto [from, points] = std::exchange(*climb, {});
        FillLeaderboard(window, from, points);
        RefreshWidget(); // the others have played since he was here
        events += window.InfoPressed.Subscribe([=, this] { ShowInfo([answer] { answer(TableChoice::Join); }); });
        events += window.PlayPressed.Subscribe([answer] { answer(TableChoice::Play); });
        events += window.ClaimPressed.Subscribe([=, this] {
            if (State() == CupState::Completed) answer(TableChoice::Claim);
        });
        return events;
    };
    const auto choice = co_await AskWindow<LeaderboardWindow, TableChoice>(kind.leaderboardWindow, fill);
    if (choice == TableChoice::Claim)
        co_await Claim(done);
    else if (choice == TableChoice::Join)
        co_await Accept(done);
    else
        choice ? LeaveForLevel(game, done) : done(Shown::Something);
}

LeaderboardPage CupController::Page() const {
    using enum LeaderboardPage::Button;
    const bool isOver = State() == CupState::Completed;
    const auto* table = Leaderboard();
    auto players = table ? table->GetLeaderboard(0, 100) : std::vector<LeaderboardPlayerResultInfo>();
    for (auto& player : players) player.lowestLevel = LowestLevel();
    std::function<std::string()> timeLeft = TimeText();
    if (isOver) // also behind the chest, when the next one may be open already
        timeLeft = [term = kind.tableCompleted ? kind.tableCompleted : kind.completed] {
            return Engine::Translate(term);
        };
    return {.players = std::move(players),
            .prizes = config.RewardsByPlace,
            .firstPrizeText = FirstPrizeText(),
            .timeLeft = std::move(timeLeft),
            .isOver = isOver,
            .isPrizeOpen = kind.opensPrize,
            .begins =
                kind.endsAtPlayer && isOver ? LeaderboardPage::Begins::AtThePlayer : LeaderboardPage::Begins::AtTheTop,
            .button = isOver                  ? (HasPrize(PlayerPlace()) ? Claim : Finish)
                      : kind.canPlayFromTable ? Play
                                              : None,
            .wayOut = isOver ? LeaderboardPage::WayOut::None : LeaderboardPage::WayOut::Cross,
            .hasRules = HasRules()};
}

void CupController::FillLeaderboard(LeaderboardWindow& window, int previousPlace, int newPoints) {
    LeaderboardPage page = Page();
    if (newPoints > 0) { // he goes on at once
        page.previousPlace = previousPlace;
        page.newPoints = newPoints;
        page.button = LeaderboardPage::Button::Leave;
        page.wayOut = LeaderboardPage::WayOut::None;
        page.hasRules = false;
        page.closesItself = true;
    }
    if (page.players.empty()) {
        Engine::Log::Error(Base::Format(kind.missingTable, config.LeaderboardId));
        return game.ui.HideActiveFrame(window); // an empty one has nothing to leave it by
    }
    window.Show(page);
}

Engine::Routine CupController::Claim(Engine::Completion<Shown> done) {
    if (!kind.paysOffline && !game.internet.IsInternetAvailable()) {
        done(Shown::Something);
        if (kind.resultOffline == OfflineResult::Shown) button.Show(EventButton::Look::Hidden); // until it can be taken
        co_return ShowNoInternetText(game);
    }
    ArrangePlaces(true);
    const int place = FinalPlace();
    FeatureRewardPackConfig prize;
    if (HasPrize(place)) prize = config.RewardsByPlace[static_cast<std::size_t>(place - 1)];
    game.rewards.ApplyRewards(prize.RewardInfos, kind.completeReason, false);
    HasWon(place);
    if (kind.opensPrize && !prize.RewardInfos.empty()) {
        prize.RewardInfos.resize(1);
        prize.PackRewardViewId.clear();
    }
    auto* table = game.ui.FindActiveFrame<LeaderboardWindow>(kind.leaderboardWindow);
    const auto leave = [&game = game, name = kind.leaderboardWindow] { game.ui.HideActiveFrame(name); };
    PaidRewards shown{.titleTerm = std::string(kind.texts) + ".reward",
                      .rewards = prize.RewardInfos,
                      .chest = prize.PackRewardViewId,
                      .text = PlaceText(place),
                      .window = kind.rewardWindow,
                      .landed = leave};
    if (table) table->TakePrize(shown);
    Rest();
    button.Show(EventButton::Look::Hidden); // he is invited to the next one when he comes home
    if (!kind.keepsTable) leave();
    co_await RewardsWindow::Taken(game, std::move(shown));
    leave();
    done(Shown::Something);
}

// --- what a level has brought

void CupController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (!CupController::HasEndLevelAnimation()) return done(); // there may be something else to see
    button.Play([this] { return PlayPoints(); }, std::move(done));
}

Engine::Routine CupController::PlayPoints() {
    const int points = std::exchange(lastScore, 0);
    co_await button->Receive(CollectionItemIcon(), points, game.multiplier.MultiplierFactor() > 1);
    RefreshWidget();
}

// --- while the player is away

void CupController::RegisterPushNotifications() {
    if (!kind.notifications) return;
    const Base::DateTime now = game.now();
    const auto remind = [this](const char* what, Base::DateTime time, Base::DateTime tooLate = Base::DateTime::Latest) {
        Remind(kind.notifications + std::string(what), time, tooLate);
    };
    if (State() != CupState::InProgress && CanBeStarted()) remind("event_started", CurrentWindow().Start);
    if (State() == CupState::Completed) {
        if (HasPrize(PlayerPlace())) remind("finish_reward", now + TimeSpan::FromHours(1));
    } else if (State() == CupState::InProgress) {
        remind("ending", save.EndTime - TimeSpan::FromHours(1), save.EndTime);
        remind("finish", save.EndTime);
    }
}

} // namespace Dodi
