/*
 * Turns the state of the contest feature into a button on the home screen, windows to bet, search
 * and see results, and panels with both scores around a level. Update() compares the feature with
 * what was last shown and closes or refreshes what is out of date. ShowNews(), ButtonPressed() and
 * Update() open the windows through Begin(), and ShowEventWindows() sets their order. Prices,
 * scores and results come from the feature; the flags here keep results from opening twice or out
 * of turn.
 */
#include "features/contest/PvpContestScreens.h"

#include "app/economy/MultiplierManager.h"
#include "app/network/InternetManager.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "features/contest/PvpContestWindows.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpWindows.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "sdk/device/Culture.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

PvpContestScreens::PvpContestScreens(MainManager& game, PvpContestFeature& feature, EventButton& button,
                                     const PvpContestConfig& config, const PvpFeatureState& save)
    : DuelScreens(game), feature(feature), button(button), config(config), save(save) {}

void PvpContestScreens::Update() {
    const ContestState state = feature.State();
    // Both exchanges run before the test below, so a change of event and state in the same frame
    // is handled once.
    const bool isNewEvent = save.LastEventId != std::exchange(shownEvent, save.LastEventId);
    const bool isNewState = state != std::exchange(shownState, state);
    if (isNewState || isNewEvent) {
        const bool hasResults = state == ContestState::Finished;
        // A new event counts as over too, since the open window still describes the last one. The
        // step from Waiting to Duel leaves the window open, because the search plays in it.
        const bool isOver = hasResults || state == ContestState::None || isNewEvent;
        if (isOver && window && window->IsActive()) game.ui.HideActiveFrame(*window);
        RefreshWidget();
        // Results that arrive before ShowNews() has run are left to it. Any other change of state
        // clears the flag, since there is no longer a result to open.
        if (isNewState) hasNewResults = hasResults && wasNewsShown;
    }
    hasNewResults =
        hasNewResults && IsRoomTabSelected(game); // otherwise the show chain presents them at the next visit
    // Until the home screen is free, the flag stays set and the test is repeated in the next
    // frame. Cleared before Begin(), so that the results open once.
    if (hasNewResults && IsFreeAtHome(game)) {
        hasNewResults = false;
        Begin();
    }
    // During the search the feature may already be in the duel while the opponent is still hidden.
    // FindOpponent() then shows the scores itself, through FillContest().
    const bool isDuelVisible = window && window->IsActive() && state == ContestState::Duel && !search.IsRunning();
    if (isDuelVisible && (shownScores.first != feature.PlayerScore() || shownScores.second != feature.OpponentScore()))
        ShowScores();
}

/// Shows both scores. Called again when they change while the window is open.
void PvpContestScreens::ShowScores() {
    shownScores = {feature.PlayerScore(), feature.OpponentScore()};
    const auto [playerScore, opponentScore] = shownScores;
    window->duelScoreWidget->Show(playerScore, opponentScore,
                                  window->duelScoreWidget->FractionOf(playerScore, opponentScore));
}

void PvpContestScreens::Close() {
    search.Stop();
    CloseWindows({"PvpEventInfoWindow", "PvpDuelResults", "PvpRewardWindow", "PvpEventWindow"});
}

// --- the button on the home screen

void PvpContestScreens::RefreshWidget() {
    using enum EventButton::Look;
    const ContestState state = feature.State();
    if (state == ContestState::Finished)
        button.Show(Claim, [] { return Engine::Translate("pvpnew.completed"); });
    else
        button.Show(state == ContestState::None     ? Hidden
                    : state == ContestState::Locked ? Locked
                                                    : Counting,
                    lifetime.Guard([this] { return GetTimeString(feature.TimeLeft(), {.atEnd = "00:00"}); }));
    // The mark says that the timer is that of the duel.
    if (auto* duelMark = button ? button->Object().FindChild("State/Duel") : nullptr)
        duelMark->SetActive(state == ContestState::Duel);
}

void PvpContestScreens::OnHomeEntered() {
    wasNewsShown = false;
    RefreshWidget();
}

// Clearing the flag keeps Update() from opening the same results again after the player has opened
// them by hand.
void PvpContestScreens::ButtonPressed() {
    button->SetBadge(0);
    hasNewResults = false;
    Begin();
}

void PvpContestScreens::PlayPoints(int points, Engine::Completion<> done) {
    // With nothing to fly, done() is still called, so that the caller can go on.
    if (points == 0 || !button) return done();
    button
        ->Receive(App().content.Load<Engine::Sprite>(config.ItemToShieldRef), points,
                  game.multiplier.MultiplierFactor() > 1)
        .OnEnd(done);
}

void PvpContestScreens::ShowNews(Engine::Completion<Shown> done) {
    wasNewsShown = true;
    isInvitation = save.Event && feature.TakeAnnouncement();
    if (isInvitation || feature.State() == ContestState::Finished)
        Begin(std::move(done));
    else
        done(Shown::Nothing);
}

// --- the contest

Engine::Routine PvpContestScreens::ShowEventWindows() {
    // A finished duel goes through result, prize and next offer in turn. In the other states the
    // player is asked for a profile first, except while the contest is locked, where the window
    // shows a stranger in their place.
    if (feature.State() == ContestState::Finished) {
        if (save.Results) co_await ShowResults();
        if (!game.internet.IsInternetAvailable())
            co_return ShowNoInternetText(game); // the results stay for the next time
        // Taken only after the network check, because without a connection the results must stay.
        // A reward of 0 opens no reward window.
        if (const int reward = feature.TakeResults(); reward > 0)
            co_await Engine::Ask<>([&](auto done) {
                RewardsWindow::Open(game,
                                    {.rewards = {RewardInfo::HardCurrency(reward)},
                                     .show = RewardShow::Flight,
                                     .window = "PvpRewardWindow"},
                                    done);
            });
        if (feature.State() != ContestState::Waiting) co_return;
    } else if (feature.State() != ContestState::Locked && !co_await AskForProfile()) {
        co_return;
    }
    if (co_await ShowContest()) LeaveForLevel();
}

Engine::Ask<> PvpContestScreens::ShowContest() {
    return AskIn<PvpEventWindow>("PvpEventWindow", [this](PvpEventWindow& shown, auto accept) {
        window = &shown;
        search.Stop();
        if (feature.State() == ContestState::Duel) EndShowChain();
        Base::Connections events;
        // The state is read at the press, not when the window opens. In Waiting, a press tries to
        // start a duel and the window stays; the next press, now in Duel, accepts and leads to
        // LeaveForLevel(). While the contest is locked, the first press already accepts.
        events += shown.PlayPressed.Subscribe([this, accept] {
            if (feature.State() == ContestState::Waiting)
                StartDuel();
            else
                accept();
        });
        events += shown.InfoPressed.Subscribe([this] { ShowRules(); });
        FillContest();
        return events;
    });
}

void PvpContestScreens::FillContest() {
    const ContestState state = feature.State();
    // The end is fixed here: while an opponent is searched for, the window still shows the time of the event.
    // FillContest() is called again after the search.
    const auto timeLeft = [this, end = game.now() + feature.TimeLeft()] {
        // With 10 minutes left at the call and 3 minutes gone since, this gives 7 minutes, even if
        // feature.TimeLeft() has meanwhile turned to the duel.
        return GetTimeString(end - game.now(), {.atEnd = "00:00"});
    };
    window->Show({.state = state,
                  .price = state == ContestState::Locked ? config.PvpEventConfig.NewDuelPrice : feature.DuelPrice(),
                  .reward = feature.Reward(),
                  .level = config.StartEventTriggerData.Match3LevelIndex,
                  .timeLeft = lifetime.Guard(timeLeft)});
    if (state == ContestState::Locked)
        window->localPlayerWidget->ShowStranger();
    else
        window->localPlayerWidget->Show(player);
    if (state != ContestState::Duel) return window->opponentPlayerWidget->ShowStranger();
    window->opponentPlayerWidget->Show(feature.Opponent());
    ShowScores();
}

void PvpContestScreens::StartDuel() {
    if (!game.internet.IsInternetAvailable()) return ShowNoInternetText(game);
    if (!feature.HasRules()) return game.ui.HideActiveFrame(*window);
    // Read before the duel starts, because the price may differ afterwards. FindOpponent() needs
    // it to decide whether bets fly.
    const bool isFree = feature.DuelPrice() == 0;
    if (feature.TryStartDuel())
        search.Start(window.Get(), [this, isFree] { return FindOpponent(isFree); });
    else
        game.bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue);
}

/// Ends the show chain if the player has accepted the invitation to a new event. After the result of a duel the chain
/// goes on.
void PvpContestScreens::EndShowChain() {
    if (isInvitation) turnDone(Shown::EndsTheChain);
}

Engine::Routine PvpContestScreens::FindOpponent(bool isFree) {
    EndShowChain();
    window->ShowSearch();
    game.ui.SoundManager().Play("Pvp_ClickStart");
    co_await window->opponentPlayerWidget->Search();
    // Fills in the opponent and the scores before Reveal(), and enables the button that
    // ShowSearch() has disabled.
    FillContest();
    window->opponentPlayerWidget->Reveal();
    game.ui.SoundManager().Play("Pvp_FoundOpponent");
    // Must follow FillContest(), which writes the full reward and hides the bets. The other way
    // round, it would overwrite the reward that PlayBets() counts up from 0.
    if (!isFree) co_await window->PlayBets(feature.Reward());
}

void PvpContestScreens::ShowRules() {
    Open<PvpInfoWindow>(*game.ui.Popups, "PvpEventInfoWindow", [this](PvpInfoWindow* rules) {
        if (rules)
            rules->SetInfo(Base::Format(Engine::Translate("pvp.info_4"),
                                        NumbersExtensions::ToStringSeparateThousands(feature.Reward())));
    });
}

Engine::Ask<> PvpContestScreens::ShowResults() {
    return AskIn<PvpDuelResultsWindow>("PvpDuelResults", [this](PvpDuelResultsWindow& results, auto&&) {
        results.localPlayerWidget->Show(player);
        results.opponentPlayerWidget->Show(feature.Opponent());
        results.Show(feature.PlayerScore(), feature.OpponentScore(), feature.Reward());
        return Base::Connections();
    });
}

// --- in levels

void PvpContestScreens::ShowVersus(std::function<void()> done) {
    Open<PvpVersusWindow>(*game.ui.Windows, "PvpMatchVersusWindow", [this, done](PvpVersusWindow* versus) {
        // Without a window or a running duel, done() is called at once, so that the caller does
        // not wait for an animation.
        if (!versus || feature.State() != ContestState::Duel) return done();
        // The higher score is the full bar for both: at 30 to 40, the player gets 30 of 40 and the
        // opponent 40 of 40.
        const int playerScore = feature.PlayerScore(), opponentScore = feature.OpponentScore(),
                  highest = std::max(playerScore, opponentScore);
        versus->localPlayerWidget->Show(player);
        versus->localPlayerWidget->SetHp(playerScore, highest);
        versus->opponentWidget->Show(feature.Opponent());
        versus->opponentWidget->SetHp(opponentScore, highest);
        versus->Showup(done);
    });
}

void PvpContestScreens::ShowStanding(Engine::SceneObject& parent) {
    const auto original = App().content.Load<PvpDuelTopWidget>(config.OnTopWidgetRef);
    if (!original) {
        Engine::Log::Error("ontopWidgetPrefab == null");
        return Engine::Log::Warning("PvpEvent ontopWidgetPrefab is NULL");
    }
    auto& top = Engine::Copy(*original, &parent);
    const int playerScore = feature.PlayerScore(), opponentScore = feature.OpponentScore();
    top.localPlayerWidget->Show(player);
    top.opponentWidget->Show(feature.Opponent());
    top.Display(playerScore, opponentScore, feature.State() == ContestState::Finished);
}

} // namespace Dodi
