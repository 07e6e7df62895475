/*
 * Draws the main window of the contest and the window with the result of a duel. Both are passive:
 * they get their values through Show() and leave decisions to their owner, which listens to the
 * signals for play and info. In the main window, Show() sets up a whole page, ShowSearch() takes
 * away hint and button, and a later Show() brings them back before PlayBets() runs.
 */
#include "features/contest/PvpContestWindows.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/contest/PvpContestFeature.h"
#include "features/duel/PvpPlayerWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/LiveText.h"

namespace Dodi {

using Engine::App;
using Engine::Ease;

// --- PvpEventWindow

void PvpEventWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, localPlayerWidget, opponentPlayerWidget, duelScoreWidget, timer, hint, rewardText, buttonText, playButton,
           infoButton, versus, coin, prize, price, priceText, bets, hintTweenConfig);
}

void PvpEventWindow::OnInitialize() {
    // Remembers where the bets rest before a flight moves them. PlayBets() finds these places by
    // the same index.
    for (const auto& bet : bets) betPositions.push_back(bet->LocalPosition());
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    clicks += playButton->Clicked.Subscribe([this] {
        // A press counts only if the lock is obtained; otherwise it is dropped.
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
}

void PvpEventWindow::SetHint(const std::string& text) {
    Engine::SceneObject& object = hint->Object();
    App().tweens.CompleteAll(object);
    // OnHide() clears the flag, so the first hint after opening is set at once, matches the test
    // below and appears at full size. Later changes are animated.
    if (!std::exchange(hasHint, true)) hint->SetText(text);
    if (hint->GetText() == text) return object.SetLocalScale(Base::Vector3::One); // a search may have hidden it
    // The text is swapped at scale 0, where the change can't be seen. It is captured by value,
    // because the lambda runs after this method has returned.
    hintTweenConfig.Scale(object, 0).SetTag(object).TieTo(object).OnComplete([this, text, &object] {
        hint->SetText(text);
        hintTweenConfig.Scale(object, 1).SetTag(object).TieTo(object);
    });
}

void PvpEventWindow::Show(const Page& page) {
    const bool isLocked = page.state == ContestState::Locked, isDuel = page.state == ContestState::Duel;
    const bool isBet = !isLocked && !isDuel, isFree = page.price == 0;
    timer->Object().SetActive(!isLocked);
    timer->Show(page.timeLeft);
    versus->SetActive(!isDuel);
    duelScoreWidget->Object().SetActive(isDuel);
    if (!isDuel) duelScoreWidget->Reset();
    // A flight that was cut short may have left bets visible.
    for (const auto& bet : bets) bet->SetActive(false);
    SetHint(isLocked ? Base::Format(Engine::Translate("eventsannouncer.info"), page.level)
                     : Engine::Translate(isDuel ? "pvp.hint.duel" : "pvp.hint.bet"));
    rewardText->SetText(std::to_string(page.reward));
    price->SetActive(isLocked);
    priceText->SetText(std::to_string(page.price));
    coin->SetActive(isBet && !isFree);
    buttonText->SetText(!isBet   ? Engine::Translate("pvp.play")
                        : isFree ? Engine::Translate("pvp.play.free")
                                 : std::to_string(page.price));
    playButton->SetInteractable(true);
}

void PvpEventWindow::ShowSearch() {
    playButton->SetInteractable(false);
    App().tweens.CompleteAll(hint->Object());
    hintTweenConfig.Scale(hint->Object(), 0).SetTag(hint->Object()).TieTo(hint->Object());
}

Engine::Routine PvpEventWindow::PlayBets(int reward) {
    rewardText->SetText("0");
    Engine::Sequence flight = Engine::NewSequence();
    for (std::size_t i = 0; i < bets.size(); ++i) {
        auto& bet = *bets[i];
        // The last flight ended at the prize, so each bet is put back first.
        bet.SetLocalPosition(betPositions[i]);
        bet.SetActive(true);
        // With two bets and a reward of 200, the bets start at 0.3 s and 0.65 s and land half a
        // second later, at 0.8 s and 1.15 s. The text goes from 0 to 100 and then to 200.
        const float time = 0.3f + 0.35f * static_cast<float>(i);
        if (i == 0) flight.Insert(time, [this] { Ui().SoundManager().Play("Pvp_GoldFlyIn"); });
        flight.Insert(time, Engine::MoveTo(bet, prize->Position(), 0.5f).SetEase(Ease::InQuad));
        flight.Insert(time + 0.5f,
                      [this, &bet, sum = reward / static_cast<int>(bets.size()) * static_cast<int>(i + 1)] {
                          bet.SetActive(false);
                          rewardText->SetText(std::to_string(sum));
                          Engine::Pulse(*prize);
                      });
    }
    co_await flight.TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

// --- PvpDuelResultsWindow

void PvpDuelResultsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, localPlayerWidget, opponentPlayerWidget, duelScoreWidget, win, lose, rewardText, continueButton);
}

void PvpDuelResultsWindow::OnInitialize() {
    for (const auto& button : {continueButton, closeButton})
        clicks += button->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
}

void PvpDuelResultsWindow::Show(int playerScore, int opponentScore, int reward) {
    win->SetActive(false);
    lose->SetActive(false);
    rewardText->SetText(std::to_string(reward));
    duelScoreWidget->Reset();
    // An earlier Play() still waiting for its scores would otherwise show its own outcome over the
    // new one.
    StopRoutines();
    StartRoutine(Play(playerScore, opponentScore));
}

Engine::Routine PvpDuelResultsWindow::Play(int playerScore, int opponentScore) {
    const bool hasWon = playerScore >= opponentScore;
    // Waits for the scores to finish, so that victory or defeat is not given away before them.
    co_await duelScoreWidget->Show(playerScore, opponentScore, duelScoreWidget->FractionOf(playerScore, opponentScore));
    auto& outcome = hasWon ? *win : *lose;
    Ui().SoundManager().Play(hasWon ? "arena_win" : "arena_lose");
    outcome.SetActive(true);
    co_await Engine::PopIn(outcome, 0.4f);
}

} // namespace Dodi
