/*
 * Shows a cup on its button and in its windows, and passes the player's choices back to the
 * controller. Each conversation is a coroutine: Invite() leads through Accept() to Join(), and
 * ShowTable() leads to Claim(), Accept() or the next level. The completion is handed along that
 * path, and the step that ends the path calls it so that the waiting caller can go on. newPoints,
 * hasBadge and isResultShown remember what the player has yet to see. Network rules come from
 * CupKind and are tested again at each step, since the connection may drop while a window is open.
 */
#include "features/cups/CupScreens.h"

#include "app/economy/MultiplierManager.h"
#include "app/network/InternetManager.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/common/CupStartWindow.h"
#include "features/cups/CupController.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace Dodi {

using Base::TimeSpan;

// Asks the cup for nothing but its kind. A cup may create its screens while it is itself under
// construction, when its overrides must not be called yet.
CupScreens::CupScreens(MainManager& game, CupController& cup, EventButton& button, const CupConfig& config)
    : game(game), cup(cup), button(button), config(config), kind(cup.Kind()) {}

// --- events

void CupScreens::OnEnterHome() {
    hasBadge = false; // the last news may have been seen without the button
    AddBadgeIfNew();
    RefreshWidget();
}

/// The leaderboard has reacted to the network already, so the places may be others now. If the cup is over, the open
/// window must show the place that is paid.
void CupScreens::NetworkChanged(bool isOnline) {
    if (!isOnline && kind.closesOffline && CloseWindows()) ShowNoInternetText(game); // scores are unknown now
    if (cup.State() == CupState::Rest) return;
    cup.CorrectPlaces(false);
    AddBadgeIfNew();
    RefreshWidget();
    if (isOnline && cup.State() == CupState::Completed) RefreshLeaderboard();
}

/// Fills the open standings anew. After a won level they stay as they are, and go on showing how the player climbs.
void CupScreens::RefreshLeaderboard() {
    auto* window = game.ui.FindActiveFrame<LeaderboardWindow>(kind.leaderboardWindow);
    if (window && game.CurrentHome) FillLeaderboard(*window);
}

void CupScreens::Ended() {
    newPoints = 0; // can't be shown any more
    const auto* invitation = game.ui.FindActiveFrame(kind.startWindow);
    hasBadge = false;
    // No badge is added while the standings are open, because they are about to show the result.
    // An open invitation also holds it back.
    if (kind.showsBadgeAtOnce && !invitation && !game.ui.FindActiveFrame(kind.leaderboardWindow)) AddBadgeIfNew();
    RefreshWidget();
    if (invitation)
        game.ui.HideActiveFrame(kind.startWindow); // the standings below are filled anew when they appear
    else
        RefreshLeaderboard();
}

void CupScreens::Forget() {
    newPoints = 0;
    // Without this reset, the result of the next cup would count as seen when the player is
    // offline.
    isResultShown = false;
}

bool CupScreens::CloseWindows() const {
    bool wasOpen = false;
    for (const char* name : {kind.startWindow, kind.leaderboardWindow}) {
        // Whether the window is open must be asked before it is hidden. The operator |= doesn't
        // skip its right side, so both windows are handled even if the first was open.
        wasOpen |= game.ui.FindActiveFrame(name) != nullptr;
        game.ui.HideActiveFrame(name);
    }
    return wasOpen;
}

// --- the button

std::function<std::string()> CupScreens::TimeText(bool hasSeconds) const {
    // The button and the windows keep this function and call it later, so it is tied to the
    // lifetime of the screens.
    return lifetime.Guard([this, hasSeconds]() -> std::string {
        // A completed cup passes zero instead of its real time. A cup that was ended early by a
        // cheat would otherwise still count down.
        return GetTimeString(cup.State() == CupState::Completed ? TimeSpan() : cup.TimeLeft(),
                             {.forceShowSeconds = hasSeconds, .atEnd = Engine::Translate(kind.completed)});
    });
}

void CupScreens::AddBadgeIfNew() {
    // This can set the badge but not clear it. Clearing is left to OnEnterHome(), Ended() and
    // ButtonPressed().
    if (kind.showsBadge && (cup.IsOffered() || cup.State() == CupState::Completed)) hasBadge = true;
}

void CupScreens::RefreshWidget() {
    using enum EventButton::Look;
    const bool isVisible = cup.State() != CupState::Rest || (kind.invitesFromButton && cup.CanBeStarted());
    // A kind without badges gets the Completed look even if a prize is waiting.
    const bool canClaim = kind.showsBadge && cup.HasPrize(cup.PlayerPlace());
    // The order matters: a completed cup comes before the rest, and an announced cup is tested
    // before the visible one, so it appears locked and not with a running timer.
    const auto look = cup.State() == CupState::Completed ? (canClaim ? Claim : Completed)
                      : cup.IsAnnounced()                ? Locked
                      : isVisible                        ? Counting
                                                         : Hidden;
    // Without a visible button there is no label to fill, and the lines below use the button's
    // object.
    if (!button.Show(look, TimeText(kind.countsSeconds), hasBadge ? 1 : 0)) return;
    const bool isPlaceKnown = CanShowTable() || kind.showsPlaceOffline;
    // If a level lifts the player from place 12 to 9, the label stays at 12 until ReceivePoints()
    // has set newPoints to zero and redrawn it.
    const bool isPlaceOld = kind.keepsOldPlace && newPoints > 0;
    if (auto* label = button->Object().GetBelow<CupPlace>(Engine::Inactive::Too); label && !isPlaceOld)
        label->Show(isPlaceKnown ? cup.PlayerPlace() : 0);
}

void CupScreens::ButtonPressed() {
    const bool isRunning = cup.State() == CupState::InProgress;
    const bool hasTable = isRunning || cup.State() == CupState::Completed;
    // A completed cup needs the network here, even if its kind shows results offline; that flag is
    // used by HasNews() and CanShowTable().
    const bool isTableAvailable = game.internet.IsInternetAvailable() || (isRunning && kind.showsTableOffline);
    // This return comes before the badge is cleared, so a refused press doesn't count as having
    // seen the news.
    if (hasTable && !isTableAvailable) return ShowNoInternetText(game);
    hasBadge = false;
    RefreshWidget();
    if (!hasTable) return ShowStartWindow();
    if (!isRunning) return ShowLeaderboardWindow();
    ChooseAvatarController::CheckPlayerAvatar(game.ui, [this] { ShowLeaderboardWindow(); });
}

// Points are shown on the button while the cup runs. Without a button they stay in newPoints and
// wait for a later chance.
bool CupScreens::HasPointsToShow() const { return newPoints != 0 && button && cup.State() == CupState::InProgress; }

void CupScreens::PlayPoints(Engine::Completion<> done) {
    if (!CupScreens::HasPointsToShow()) return done(); // derived classes may show more
    button.Play([this] { return ReceivePoints(); }, std::move(done));
}

Engine::Routine CupScreens::ReceivePoints() {
    // The points are taken before the first wait, so a second call can't show them again. It also
    // lets RefreshWidget() below write the new place, which is held back while newPoints is above
    // zero.
    const int points = std::exchange(newPoints, 0);
    co_await button->Receive(cup.CollectionItemIcon(), points, game.multiplier.MultiplierFactor() > 1);
    RefreshWidget();
    co_await Engine::Seconds(0.5); // shows the new place before a window covers it
}

// --- news at home

bool CupScreens::HasNews() const {
    using enum CupKind::OfflineResult;
    const bool isOnline = game.internet.IsInternetAvailable();
    if (cup.IsOffered()) return cup.IsInvitationDue();
    // Online, the result is news until the prize is claimed. Offline it depends on the kind:
    // Hidden gives nothing, Refused leads to the message about the network, and Shown presents the
    // result once until Forget().
    if (cup.State() == CupState::Completed)
        return isOnline || kind.resultOffline == Refused || (kind.resultOffline == Shown && !isResultShown);
    return cup.IsStartRewardDue() && (isOnline || kind.givesOffline);
}

void CupScreens::ShowNews(Engine::Completion<Shown> done) {
    if (!HasNews()) return done(Shown::Nothing);
    if (cup.IsOffered()) {
        const bool isRefused = kind.needsInternet && !game.internet.IsInternetAvailable();
        if (!isRefused) cup.MarkInvited(); // else the invitation is repeated the next time
        return Play([=, this] { return Invite(done); });
    }
    if (cup.State() == CupState::Completed) {
        isResultShown = true;
        return Play([=, this] { return ShowTable(done); });
    }
    // This call may change the state of the cup, so it comes before ShowStartReward() reads that
    // state to choose the text.
    cup.BeforeStartReward();
    Play([=, this] { return ShowStartReward(done); });
}

// --- the invitation

void CupScreens::ShowStartWindow() {
    // The completion is empty, because no chain of news waits for a window that the player opened.
    Play([this] { return Invite({}); });
}

Base::Connection CupScreens::FillStartWindow(CupStartWindow& window, std::function<void()> onPlay) const {
    // The level is passed on just for an announced cup, whose window tells the player when it
    // unlocks; otherwise it is 0.
    window.Show(TimeText(), cup.IsAnnounced() ? config.StartEventTriggerData.Match3LevelIndex : 0,
                config.RewardsByPlace);
    // The subscription lasts as long as the returned connection, so the caller has to keep it
    // while the window is open.
    return window.PlayPressed.Subscribe(std::move(onPlay));
}

Engine::Routine CupScreens::Invite(Engine::Completion<Shown> done) {
    if (kind.needsInternet && !game.internet.IsInternetAvailable()) {
        // The completion is called before the message, so the news that follows doesn't wait for
        // it.
        done(Shown::Something);
        co_return ShowNoInternetText(game);
    }
    const bool isAccepted = co_await AskWindow<CupStartWindow>(
        kind.startWindow, [this](auto& window, auto accept) { return FillStartWindow(window, accept); });
    if (!isAccepted) co_return done(Shown::Something);
    co_await Accept(done);
}

Engine::Routine CupScreens::Accept(Engine::Completion<Shown> done) {
    // Joining needs the network for all kinds, even those that show the invitation offline, and it
    // may have been lost while the window was open.
    if (!game.internet.IsInternetAvailable()) {
        done(Shown::Something);
        co_return ShowNoInternetText(game);
    }
    // The player may come from the standings with the rules on top, so everything is closed before
    // the cup goes on.
    game.ui.Windows->HideAll();
    co_await Join(done);
}

Engine::Routine CupScreens::Join(Engine::Completion<Shown> done) {
    // LeaveForLevel() takes over the completion, so it must not be called here as well. The
    // co_return below makes this function a coroutine although it waits for nothing.
    LeaveForLevel(game, done);
    co_return;
}

void CupScreens::ShowInfo(std::function<void()> onPlay) {
    // The rules open on top of the standings, which are still open, so they can't wait in the
    // queue behind them.
    ShowWindow<CupStartWindow>(kind.startWindow, ShowingQueueType::OutOfQueue,
                               [this, onPlay](auto& window) { return FillStartWindow(window, onPlay); });
}

PaidRewards CupScreens::StartGift() const {
    const auto& rewards = config.StartReward.RewardInfos;
    return {.titleTerm = std::string(kind.texts) + ".start_reward",
            .rewards = rewards.empty() ? rewards : std::vector{rewards.front()},
            .pictures = {config.StartReward.PackRewardViewId},
            .text = Engine::Translate(std::string(kind.texts) + ".start_reward.more"),
            .window = kind.startRewardWindow};
}

Engine::Routine CupScreens::ShowStartReward(Engine::Completion<Shown> done) {
    PaidRewards gift = StartGift();
    if (cup.State() == CupState::Rest) gift.text.clear(); // it is too late for the cup; only the gift is left
    co_await RewardsWindow::Taken(game, gift);
    RefreshWidget();
    // Either branch passes the completion on once: to the next level, or straight back to the
    // caller.
    if (kind.playsOn)
        LeaveForLevel(game, done);
    else
        done(Shown::Something);
}

// --- the standings

void CupScreens::ShowLeaderboardWindow(std::function<void()> onHidden, int points) {
    // The handler is optional, and calling an empty std::function throws, so it is tested first.
    const auto callback = [onHidden = std::move(onHidden)](Shown) {
        if (onHidden) onHidden();
    };
    Play(
        [this, done = Engine::Completion<Shown>(callback, Shown::Nothing), points] { return ShowTable(done, points); });
}

bool CupScreens::CanShowTable() const {
    const bool isOver = cup.State() == CupState::Completed;
    // With a network the table can be shown in both states. Without one, a finished cup follows
    // resultOffline and a running one showsTableOffline.
    return game.internet.IsInternetAvailable() ||
           (isOver ? kind.resultOffline == CupKind::OfflineResult::Shown : kind.showsTableOffline);
}

/// After a level, the player's row climbs. This happens only once, even if the window is filled again later.
Engine::Routine CupScreens::ShowTable(Engine::Completion<Shown> done, int points) {
    if (!CanShowTable()) {
        done(Shown::Nothing);
        co_return ShowNoInternetText(game);
    }
    cup.CorrectPlaces(points == 0); // after a level, the player sees the place that it has brought
    // Taken even if no points arrive, because the call also resets where the next climb begins.
    const int previousPlace = cup.TakePreviousPlace();
    // The pair is shared because the fill function may be copied and run again, and its copies
    // must agree on whether the climb has been shown.
    const auto climb = std::make_shared<std::pair<int, int>>(points > 0 ? previousPlace : 0, points);
    const auto fill = [this, climb](LeaderboardWindow& window, std::function<void(TableChoice)> respond) {
        Base::Connections events;
        if (!CanShowTable()) { // the network was lost while the window waited for its turn
            Engine::Log::Error("User has switched internet while open " + std::string(kind.name));
            if (CloseWindows()) ShowNoInternetText(game);
            return events;
        }
        // Leaves zeros behind. For a climb from place 12 with 5 points, the first filling gets 12
        // and 5, and a later one gets 0 and 0, which gives the plain standings.
        const auto [from, arriving] = std::exchange(*climb, {});
        FillLeaderboard(window, from, arriving);
        RefreshWidget(); // opponents may have scored since the last update
        // Pressing play in the rules answers for the standings below, so the routine goes on with
        // Accept() and not with a plain start of the level.
        events += window.InfoPressed.Subscribe([=, this] { ShowInfo([respond] { respond(TableChoice::Join); }); });
        events += window.PlayPressed.Subscribe([respond] { respond(TableChoice::Play); });
        events += window.ClaimPressed.Subscribe([=, this] {
            // After PayPrize() the state is Rest, so a late press is ignored and can't claim
            // again.
            if (cup.State() == CupState::Completed) respond(TableChoice::Claim);
        });
        return events;
    };
    const auto choice = co_await AskWindow<LeaderboardWindow, TableChoice>(kind.leaderboardWindow, fill);
    if (choice == TableChoice::Claim)
        co_await Claim(done);
    else if (choice == TableChoice::Join)
        co_await Accept(done);
    else if (choice == TableChoice::Play)
        LeaveForLevel(game, done);
    else
        done(Shown::Something);
}

bool CupScreens::HasRules() const { return cup.State() != CupState::Completed; }

LeaderboardPage CupScreens::Page() const {
    using enum LeaderboardPage::Button;
    const bool isOver = cup.State() == CupState::Completed;
    const auto* table = cup.Leaderboard();
    // Without a leaderboard the list stays empty, and FillLeaderboard() then closes the window.
    auto players = table ? table->GetLeaderboard(0, 100) : std::vector<LeaderboardPlayerResultInfo>();
    for (auto& player : players) player.lowestLevel = cup.LowestLevel();
    std::function<std::string()> timeLeft = TimeText();
    if (isOver) // also during the claim, when the next cup may have begun
        timeLeft = [term = kind.tableCompleted ? kind.tableCompleted : kind.completed] {
            return Engine::Translate(term);
        };
    // The page holds copies of the players and prizes, so callers can change it without touching
    // the cup. After the end the button depends on the place: with three prizes, place 2 gets
    // Claim and place 4 gets Finish. There is no cross then, so the player has to use the button.
    return {.competition = cup.LeaderboardId() + cup.EndTime().ToText(),
            .players = std::move(players),
            .prizes = config.RewardsByPlace,
            .firstPrizeText = cup.FirstPrizeText(),
            .timeLeft = std::move(timeLeft),
            .isOver = isOver,
            .isPrizeOpen = kind.showsFirstRewardOnly,
            .begins = kind.resultsBeginAtPlayer && isOver ? LeaderboardPage::Begins::AtThePlayer
                                                          : LeaderboardPage::Begins::AtTheTop,
            .button = isOver                  ? (cup.HasPrize(cup.PlayerPlace()) ? Claim : Finish)
                      : kind.canPlayFromTable ? Play
                                              : None,
            .wayOut = isOver ? LeaderboardPage::WayOut::None : LeaderboardPage::WayOut::Cross,
            .hasRules = HasRules()};
}

void CupScreens::FillLeaderboard(LeaderboardWindow& window, int previousPlace, int points) {
    // Page() describes the plain standings for the present state; a climb then overrides the
    // button, the way out and the rules.
    LeaderboardPage page = Page();
    if (points > 0) { // after a level the window only shows the climb, and closes itself
        page.previousPlace = previousPlace;
        page.newPoints = points;
        page.button = LeaderboardPage::Button::Leave;
        page.wayOut = LeaderboardPage::WayOut::None;
        page.hasRules = false;
        page.closesItself = true;
    }
    if (page.players.empty()) {
        Engine::Log::Error(Base::Format(kind.missingTable, cup.LeaderboardId()));
        return game.ui.HideActiveFrame(window); // an empty window has no way out
    }
    window.Show(page);
}

// --- the prize

Engine::Routine CupScreens::Claim(Engine::Completion<Shown> done) {
    // Nothing has been paid at this point, so the cup stays completed and the prize can be claimed
    // later.
    if (!kind.paysOffline && !game.internet.IsInternetAvailable()) {
        done(Shown::Something);
        if (kind.resultOffline == CupKind::OfflineResult::Shown)
            button.Show(EventButton::Look::Hidden); // until the prize can be claimed
        co_return ShowNoInternetText(game);
    }
    // The prize is paid and the cup reset before the animation, so closing the game during it
    // costs the player nothing. From here on the leaderboard is gone, and the place and prize must
    // come from this result.
    auto [place, prize] = cup.PayPrize();
    button.Show(EventButton::Look::Hidden); // the invitation to the next cup follows at the next visit home
    if (kind.showsFirstRewardOnly && !prize.RewardInfos.empty()) {
        // Trims just the copy that is shown. PayPrize() has already paid the whole list.
        prize.RewardInfos.resize(1);
        prize.PackRewardViewId.clear();
    }
    // Captures the game and the window's name but not these screens, because the rewards window
    // keeps it and calls it later.
    const auto closeTable = [&game = game, name = kind.leaderboardWindow] { game.ui.HideActiveFrame(name); };
    PaidRewards paidRewards{.titleTerm = std::string(kind.texts) + ".reward",
                            .rewards = prize.RewardInfos,
                            .chest = prize.PackRewardViewId,
                            .text = PlaceText(place),
                            .window = kind.rewardWindow,
                            .onLanded = closeTable};
    // This has to happen while the standings are still open and before paidRewards is moved away
    // below.
    if (auto* table = game.ui.FindActiveFrame<LeaderboardWindow>(kind.leaderboardWindow))
        table->SetPrizeSource(paidRewards);
    if (!kind.keepsTable) closeTable();
    co_await RewardsWindow::Taken(game, std::move(paidRewards));
    // Covers the case that the standings were kept open and onLanded has not closed them.
    closeTable();
    done(Shown::Something);
}

} // namespace Dodi
