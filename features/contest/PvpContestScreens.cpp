#include "features/contest/PvpContestScreens.h"

#include "app/economy/MultiplierManager.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "features/contest/PvpContestWindows.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpWindows.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

PvpContestScreens::PvpContestScreens(MainManager& game, PvpContestFeature& feature, const PvpContestConfig& config,
                                     const PvpFeatureState& save)
    : DuelScreens(game), feature(feature), config(config), save(save) {}

PvpContestScreens::~PvpContestScreens() { search.Stop(); }

void PvpContestScreens::Update() {
    const ContestState state = feature.State();
    if (state != std::exchange(shownState, state)) {
        hasResults = state == ContestState::Finished;
        const bool isOver = hasResults || state == ContestState::None;
        if (isOver && window && window->IsActive()) game.ui.HideActiveFrame(*window);
        RefreshWidget();
    }
    if (hasResults && IsIdleAtHome()) ShowResults();
    const bool isSeen = window && window->IsActive() && state == ContestState::Duel && !search.IsRunning();
    if (isSeen && (shownScores.first != feature.PlayerScore() || shownScores.second != feature.OpponentScore()))
        ShowScores();
}

/// Both sides go on while the player looks at them.
void PvpContestScreens::ShowScores() {
    shownScores = {feature.PlayerScore(), feature.OpponentScore()};
    const auto [own, others] = shownScores;
    window->duelScoreWidget->Show(own, others, DuelScoreWidget::ShareOf(own, others));
}

void PvpContestScreens::Close() { button.Close(); }

// --- the button beside the room

void PvpContestScreens::RefreshWidget() {
    using enum EventButton::Look;
    const ContestState state = feature.State();
    if (state == ContestState::Finished)
        button.Show(Claim, [] { return Engine::Translate("pvpnew.completed"); });
    else
        button.Show(state == ContestState::None     ? Hidden
                    : state == ContestState::Locked ? Locked
                                                    : Counting,
                    [this] { return GetTimeString(feature.TimeLeft(), {.atEnd = "00:00"}); });
}

void PvpContestScreens::WidgetPressed() {
    button->SetBadge(0);
    if (feature.State() == ContestState::Finished) return ShowResults();
    if (feature.State() == ContestState::Locked) return ShowContest();
    ChooseAvatarController::CheckPlayerAvatar(game.ui, [this] { ShowContest(); });
}

void PvpContestScreens::PlayPoints(int points, Engine::Completion<> done) {
    if (points == 0 || !button) return done();
    const auto answer = std::move(done).Shared();
    button
        ->Receive(App().content.Load<Engine::Sprite>("match3/DuelPoints"), points,
                  game.multiplier.MultiplierFactor() > 1)
        .OnEnd(answer);
}

void PvpContestScreens::ShowNews(Engine::Completion<Shown> done) {
    turn = std::move(done);
    const ContestState state = feature.State();
    if (state == ContestState::Finished) return ShowResults();
    if (state != ContestState::Waiting || !App().web.IsOnline() || !feature.TakeAnnouncement()) return turn(Shown::Nothing);
    ChooseAvatarController::CheckPlayerAvatar(game.ui, [this] { ShowContest(); });
}

// --- the contest

void PvpContestScreens::ShowContest() {
    const auto fill = [this](PvpEventWindow* newWindow) {
        window = newWindow;
        if (!window) return turn(Shown::Nothing);
        search.Stop();
        windowEvents.Clear();
        windowEvents += window->PlayPressed.Subscribe([this] { PlayPressed(); });
        windowEvents += window->InfoPressed.Subscribe([this] { ShowRules(); });
        contestEnd = [this] { turn(Shown::Something); };
        FillContest();
    };
    Open<PvpEventWindow>(*game.ui.Windows, "PvpEventWindow", fill, contestEnd.Closed());
}

void PvpContestScreens::FillContest() {
    const ContestState state = feature.State();
    window->Show(
        {.state = state,
         .price = feature.DuelPrice(),
         .reward = feature.Reward(),
         .level = config.StartEventTriggerData.Match3LevelIndex,
         .timeLeft = lifetime.Guard([this] { return GetTimeString(feature.TimeLeft(), {.atEnd = "00:00"}); })});
    window->localPlayerWidget->Show(player);
    if (state != ContestState::Duel) return window->opponentPlayerWidget->ShowStranger();
    window->opponentPlayerWidget->Show(feature.Opponent());
    ShowScores();
}

void PvpContestScreens::PlayPressed() {
    if (feature.State() != ContestState::Waiting) return LeaveForLevel();
    if (!App().web.IsOnline()) return ShowNoInternetText(game);
    const bool isFree = feature.DuelPrice() == 0;
    if (feature.TryStartDuel()) {
        search = window->StartRoutine([this, isFree] { return FindOpponent(isFree); });
    } else {
        turn(Shown::EndsTheChain);
        game.bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue);
    }
}

Engine::Routine PvpContestScreens::FindOpponent(bool isFree) {
    turn(Shown::EndsTheChain);
    window->ShowSearch();
    game.ui.SoundManager().Play("Pvp_ClickStart");
    co_await window->opponentPlayerWidget->Search();
    FillContest();
    window->opponentPlayerWidget->Reveal();
    game.ui.SoundManager().Play("Pvp_FoundOpponent");
    if (!isFree) co_await window->PlayBets(feature.Reward());
}

void PvpContestScreens::ShowRules() {
    Open<PvpInfoWindow>(*game.ui.Popups, "PvpEventInfoWindow", [this](PvpInfoWindow* rules) {
        if (rules) rules->SetInfo(Base::Format(Engine::Translate("pvp.info_4"), feature.Reward()));
    });
}

// --- how a duel came out

void PvpContestScreens::ShowResults() {
    hasResults = false;
    const auto fill = [this](PvpDuelResultsWindow* results) {
        if (!results || !save.Results) return turn(Shown::Nothing);
        const bool hasWon = feature.HasWon();
        const auto& [winner, loser] = *save.Results;
        const auto &own = hasWon ? winner : loser, &others = hasWon ? loser : winner;
        resultsEnd = [this] { ResultsSeen(); };
        results->localPlayerWidget->Show(player);
        results->opponentPlayerWidget->Show(feature.Bot(others.UserId));
        results->Show(own.Score, others.Score, feature.Reward());
    };
    Open<PvpDuelResultsWindow>(*game.ui.Windows, "PvpDuelResults", fill, resultsEnd.Closed());
}

/// Without a network they stay for the next time.
void PvpContestScreens::ResultsSeen() {
    if (!App().web.IsOnline()) {
        turn(Shown::Something);
        return ShowNoInternetText(game);
    }
    const int reward = feature.TakeResults();
    if (reward == 0) return OfferDuel();
    RewardsWindow::Open(game,
                        {.titleTerm = "pvp.reward",
                         .rewards = {RewardInfo::HardCurrency(reward)},
                         .isTakenAtOnce = true,
                         .window = "PvpRewardWindow"},
                        lifetime.Guard([this] { OfferDuel(); }));
}

void PvpContestScreens::OfferDuel() {
    feature.State() == ContestState::Waiting ? ShowContest() : turn(Shown::Something);
}

// --- in levels

void PvpContestScreens::ShowVersus(std::function<void()> done) {
    Open<PvpVersusWindow>(*game.ui.Windows, "PvpMatchVersusWindow", [this, done](PvpVersusWindow* versus) {
        if (!versus || feature.State() != ContestState::Duel) return done();
        const int own = feature.PlayerScore(), others = feature.OpponentScore(), best = std::max(own, others);
        versus->localPlayerWidget->Show(player);
        versus->localPlayerWidget->SetHp(own, best);
        versus->opponentWidget->Show(feature.Opponent());
        versus->opponentWidget->SetHp(others, best);
        versus->Showup(done);
    });
}

void PvpContestScreens::ShowStanding(Engine::SceneObject& above) {
    const auto original = App().content.Load<PvpDuelTopWidget>("features/duel/PvpDuelTopWidget");
    if (!original) return Engine::Log::Error("ontopWidgetPrefab == null");
    auto& top = Engine::Copy(*original, &above);
    const int own = feature.PlayerScore(), others = feature.OpponentScore();
    top.localPlayerWidget->Show(player);
    top.opponentWidget->Show(feature.Opponent());
    top.Display(own, others, DuelScoreWidget::ShareOf(own, others));
}

} // namespace Dodi
