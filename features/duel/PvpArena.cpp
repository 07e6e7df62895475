/*
 * Drives the duel window with one routine that looks at the state of the duel each frame and plays
 * what it calls for: a search, new hits or a result. Show() fills the window and starts Run().
 * Outside an active duel, the play button only sets isSearchWanted, which Run() or PlayFinish()
 * takes up when it is ready. Results are in the save before their animation, so the window is
 * first filled with the earlier values and then moves to the new ones. Hide() stores why the
 * window closes, and TakeEnding() hands that over afterwards.
 */
#include "features/duel/PvpArena.h"

#include "app/network/InternetManager.h"
#include "app/player/Players.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "features/common/AskWindow.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpShield.h"
#include "features/duel/PvpSides.h"
#include "features/duel/PvpWindows.h"
#include "meta/home/LevelStart.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::App;
using FinishType = PvpFeature::FinishType;
using ButtonState = PvpDuelWindow::ButtonState;

constexpr const char* OpeningSound = "arena_duel_open_announce"; // of the window
constexpr const char* ChestWindow = "PvpChestRewardWindow";

PvpArena::PvpArena(MainManager& game, PvpFeature& feature, const PvpConfig& config, PvpStorage& save,
                   const PvpSides& sides, PvpShield& shield)
    : game(game), feature(feature), config(config), save(save), sides(sides), shield(shield) {}

// --- content of the window

std::string PvpArena::DuelTimeText() const {
    const std::string time = GetTimeString(feature.Duel.DuelTimeLeft());
    return time.empty() ? std::string("00:00") : time;
}

// The window may outlive this object and still ask for the time, so the function is bound to the
// object's lifetime.
std::function<std::string()> PvpArena::TimeLeft() const {
    return lifetime.Guard([this] { return DuelTimeText(); });
}

void PvpArena::ShowOnlineCount() const {
    if (IsOpen()) window->SetOnlinePlayersCountInfo(feature.Others.Count());
}

Engine::Ask<> PvpArena::Show() {
    // Cleared first, so that a reason left from an earlier showing is not reported for this one.
    ending = FinishType::None;
    const auto fill = [this](PvpDuelWindow& shown, std::function<void()> accept) {
        window = &shown;
        Base::Connections events;
        // The event may be gone by the time the frame opens. Hide() then gets the current reason
        // again, so that it stays unchanged.
        if (!save.ActivePvp) {
            Hide(ending);
            return events;
        }
        shield.MarkHitsSeen();
        shield.ShowAtOnce();
        // During an active duel, the button ends the Ask and the player leaves for a level. In
        // other states it leaves a request for the running routine.
        events += window->PlayPressed.Subscribe([this, accept] {
            if (feature.State() == PvpState::ActiveDuel)
                accept();
            else
                isSearchWanted = true;
        });
        events += window->InfoPressed.Subscribe([this] { InfoPressed.Raise(); });
        Fill(save.ActivePvp->DuelWinsCount, save.ActivePvp->LivesCount);
        window->lives->BurstLost();
        // In automatic mode the request is there from the start, so Run() searches without a press
        // if no duel exists.
        isSearchWanted = feature.IsAutoSearchingOpponentMode();
        running.Start(window.Get(), [this] { return Run(); });
        return events;
    };
    return AskWindow<PvpDuelWindow>("PvpDuelWindow", lifetime.Guard(fill));
}

// The reason is stored before the frame is hidden, so that it is there for whoever reacts to the
// closing.
void PvpArena::Hide(FinishType type) {
    ending = type;
    game.ui.HideActiveFrame(*window);
}

// Needs an active event. A duel in the save is shown with the scores last seen, so that
// PlayDamages() can start from them. Without a duel, the opponent is a stranger, both sides have
// full health, and the button offers a search. The input is released in both cases, so callers
// that animate afterwards must block it again.
void PvpArena::Fill(int wins, int lives) {
    const PvpSaveModel& event = *save.ActivePvp;
    window->ResetState();
    window->SetDuelInfo(event.DuelIndex + 1, feature.PrizeFor(feature.Duel.GetCurrentDuelInfo()), TimeLeft());
    ShowOnlineCount();
    window->lives->Show(lives, config.EventInfo.MaxLives);
    window->progressRewards->Show(feature.Milestones(), event.ClaimedProgressRewardsCount, wins);
    window->BlockInput(false);
    if (event.Duel) {
        sides.Show(*window->player, *window->opponent,
                   {event.Duel->Player.LastSeenScore, event.Duel->Opponent.LastSeenScore});
        return window->SetButtonState(ButtonState::Play);
    }
    const int health = feature.Duel.ScoreToWin();
    window->player->Show(sides.player);
    window->opponent->ShowStranger();
    window->opponent->SetHp(health, health);
    window->player->SetHp(health, health);
    window->player->HideHp();
    // With 3 lives at most, index 0 and 3 lives give Start; index 0 and 2 lives, or index 1, give
    // NewDuel.
    const bool isFirst = event.DuelIndex == 0 && lives == config.EventInfo.MaxLives;
    window->SetButtonState(isFirst ? ButtonState::Start : ButtonState::NewDuel);
}

// --- course of the duels

/// Follows the state of the duel. Changes while the window is open begin with its opening sound.
Engine::Routine PvpArena::Run() {
    // isOpen is false in the first pass only. The wait stands in the step of the loop, so that it
    // also runs after `continue`.
    for (bool isOpen = false;; isOpen = true, co_await Engine::NextFrame()) {
        const PvpState state = feature.State();
        if (state == PvpState::DuelFinished) {
            if (isOpen) game.ui.SoundManager().Play(OpeningSound);
            co_await PlayFinish();
        } else if (state == PvpState::ActiveDuel) {
            if (game.internet.IsInternetAvailable()) {
                co_await PlayDamages(isOpen);
                continue;
            }
            Hide();
            ShowNoInternetText(game);
        } else if (std::exchange(isSearchWanted, false)) {
            // The request is already used up here, so one press leads to one search, even if that
            // search gives up.
            co_await Search();
        }
    }
}

// Each way out without a duel closes the window. Only a full pass leaves it open, showing the new
// opponent.
Engine::Routine PvpArena::Search() {
    if (const FinishType type = feature.GetFinishType(false); type != FinishType::None) {
        feature.FinishPvp();
        Hide(type);
        co_return;
    }
    if (!game.internet.IsInternetAvailable()) {
        Hide();
        ShowNoInternetText(game);
        co_return;
    }
    App().haptics.Play(Engine::Haptic::Medium);
    window->BlockInput(true);
    window->SetButtonState(ButtonState::Searching);
    game.ui.SoundManager().Play("Pvp_ClickStart");
    co_await window->opponent->Search();
    // Called after the search animation, because the time of the duel runs from this call.
    feature.Duel.StartDuel();
    if (feature.State() != PvpState::ActiveDuel) { // the config has no rules for the opponent
        Hide();
        co_return;
    }
    Fill(save.ActivePvp->DuelWinsCount, save.ActivePvp->LivesCount);
    window->opponent->Reveal();
    window->player->RevealHp();
    PlaySound("arena_found_opponent");
    // Fill() has released the input, so it is blocked again while the opponent is revealed.
    window->BlockInput(true);
    co_await Engine::Seconds(0.3);
    window->BlockInput(false);
}

/// Shows the hits since the window was last open.
Engine::Routine PvpArena::PlayDamages(bool isOpen) {
    DuelSaveModel& duel = *save.ActivePvp->Duel;
    const auto [playerScore, opponentScore] = sides.CurrentScores();
    if (duel.Player.LastSeenScore == playerScore && duel.Opponent.LastSeenScore == opponentScore) co_return;
    // Stored before the animation, so that hits are not played again if the window closes halfway.
    duel.Player.LastSeenScore = playerScore;
    duel.Opponent.LastSeenScore = opponentScore;
    feature.MarkForSaving();
    shield.MarkHitsSeen();
    if (isOpen) {
        game.ui.SoundManager().Play(OpeningSound);
        window->lives->BurstLost();
    }
    const int health = feature.Duel.ScoreToWin();
    window->BlockInput(true);
    // Each side's health is the score to win minus the points of the other side. With 100 to win,
    // 45 points of the player and 30 of the opponent, the player has 70 left and the opponent 55.
    co_await window->PlayDamages(health - opponentScore, health - playerScore, health);
    window->BlockInput(false);
}

/// Shows the result of a duel. Everything is paid and saved before the animations, so that nothing is lost if the
/// player leaves.
Engine::Routine PvpArena::PlayFinish() {
    // The values for the display are read first, because claiming the rewards and moving on change
    // the save they come from.
    const bool isWin = feature.Duel.HasWon();
    const FinishType type = feature.GetFinishType(isWin);
    const bool isOver = type != FinishType::None, isAutomatic = !isOver && feature.IsAutoSearchingOpponentMode();
    const bool isTimeOut = game.now() >= save.ActivePvp->Duel->EndTime; // also if one side has won before that
    const auto [playerScore, opponentScore] = sides.CurrentScores();
    const int health = feature.Duel.ScoreToWin(), wins = save.ActivePvp->DuelWinsCount;
    // The number of opened chests is noted before the claim. Whatever the claim adds to it are the
    // chests that ShowPrizes() has to open.
    WonPrizes won{feature.PrizeFor(feature.Duel.GetCurrentDuelInfo()), feature.Milestones(),
                  save.ActivePvp->ClaimedProgressRewardsCount};
    // FinishDuel() has already counted the result, so it is taken back for the display. After a
    // victory that made 3 wins, the window begins with 2; after a defeat that left 1 life, it
    // begins with 2 lives.
    Fill(wins - isWin, save.ActivePvp->LivesCount + !isWin);
    window->lives->BurstLost();
    if (isOver) window->ShowTime([text = DuelTimeText()] { return text; }); // no duel follows, so the time stands still
    window->BlockInput(true);
    if (isWin) {
        window->SetButtonState(ButtonState::None);
        feature.ClaimRewards();
    }
    // If 1 chest was open before and 2 are claimed now, a list of 3 milestones is cut to 2, and
    // ShowPrizes() opens only the one at index 1.
    const auto claimedChestCount = static_cast<std::size_t>(save.ActivePvp->ClaimedProgressRewardsCount);
    won.chests.resize(std::min(won.chests.size(), claimedChestCount)); // the config may have fewer chests than before
    // Stored here and not only in Hide() at the end, so that TakeEnding() knows the reason if the
    // window closes during the animations.
    ending = type;
    shield.Heal();
    // SetNextDuel() removes the duel from the save, so the animations below use the values read
    // above.
    if (isOver)
        feature.FinishPvp();
    else
        feature.Duel.SetNextDuel();

    // Drops presses from before the result, so that the wait below needs a new one.
    isSearchWanted = false;
    // After a victory, the last hits of the opponent are not shown.
    co_await window->PlayDamages(isWin ? window->player->Hp() : health - opponentScore, health - playerScore, health);
    co_await window->ShowWinner(isWin);
    if (isWin) {
        co_await ShowPrizes(won, wins);
    } else {
        window->lives->AnimateDecreaseLive();
        // No press is awaited in automatic mode, so this pause gives the lost life its time on the
        // screen.
        if (isAutomatic) co_await Engine::Seconds(0.95);
    }
    if (!isWin && !isAutomatic) { // the player may look at the result for as long as they want
        if (isOver)
            window->SetButtonState(ButtonState::Finish);
        else
            window->SetDuelAgain(isTimeOut);
        window->BlockInput(false);
        // The press is used up here. Otherwise Run() would start a second search after the one in
        // PresentNextDuel().
        co_await Engine::Until([this] { return std::exchange(isSearchWanted, false); });
        window->BlockInput(true);
    }
    if (!isOver) {
        co_await PresentNextDuel(isWin, isAutomatic);
        co_return;
    }
    co_await Engine::Until([this] { return !game.ui.FindActiveFrame(ChestWindow); }); // the last rewards may still fly
    Hide(type);
}

/// Shows the prize of the duel, and of the chests that were reached with it.
Engine::Routine PvpArena::ShowPrizes(WonPrizes won, int wins) {
    game.ui.SoundManager().Play("arena_win");
    window->Brighten();
    window->ShowPurse();
    // One reward without a view id is shown with a medal. Two rewards, or one with a view id, open
    // as a chest.
    const bool isSingle = won.prize.PackRewardViewId.empty() && won.prize.RewardInfos.size() == 1;
    co_await (isSingle ? ShowPrizeWithMedal(won.prize.RewardInfos.front())
                       : OpenChest(won.prize, window->DuelReward().VisibleObject()));
    window->DuelReward().Hide();
    co_await window->progressRewards->FillTo(wins);
    for (auto i = static_cast<std::size_t>(won.openedChestCount); i < won.chests.size(); ++i) {
        const auto& item = window->progressRewards->Item(static_cast<int>(i));
        co_await OpenChest(won.chests[i].pack, item.Chest());
        item.PlayClaimed();
    }
}

/// The content flies to the place of the button of the next duel.
Engine::Ask<> PvpArena::OpenChest(const FeatureRewardPackConfig& pack, Engine::SceneObject& chest) const {
    PaidRewards paid{"pvpnew.reward.chest", pack.RewardInfos, pack.PackRewardViewId};
    paid.source = &chest;
    paid.window = ChestWindow;
    // The lambda is mutable because onTaken needs `done`, which exists only once the Ask has
    // begun.
    return Engine::Ask<>([this, paid](auto done) mutable {
        constexpr float continueDelay = 1; // seconds; the last rewards still fly then
        // Captures the UI and `done` but not this object, so the delayed call does not depend on
        // the arena.
        paid.onTaken = [&ui = game.ui, done] { Engine::CallAfter(continueDelay, ui, done); };
        RewardsWindow::Open(game, paid, done);
    });
}

Engine::Ask<> PvpArena::ShowPrizeWithMedal(const RewardInfo& prize) const {
    return Engine::Ask<>([this, prize](auto onClosed) {
        const auto fill = [this, prize](PvpDuelRewardWindow* popup) {
            if (!popup) return;
            // The popup starts from a place in the duel window, so it is closed again if that
            // window has gone.
            if (!IsOpen()) return game.ui.HideActiveFrame(*popup);
            popup->Show(prize, window->DuelReward().Reward().Object().Position(), *window, sides.player);
        };
        game.ui.Popups->Show<PvpDuelRewardWindow>("PvpDuelRewardWindow", ShowingQueueType::ReplaceServed,
                                                  lifetime.Guard(fill), onClosed);
    });
}

/// Shows the next duel after a victory, or the same one again after a defeat. After a victory, the player begins the
/// search for an opponent, unless that is automatic.
Engine::Routine PvpArena::PresentNextDuel(bool isWin, bool isAutomatic) {
    if (isWin) {
        PlaySound("arena_win_sticker_disappear");
        window->SetButtonState(ButtonState::NewDuel); // the button appears while the next duel is presented
    }
    window->opponent->ShowStranger();
    window->opponent->Refill();
    window->player->Heal();
    // SetNextDuel() has already moved the index. After a victory in duel 2 it is 2, so number 3 is
    // presented; after a defeat it is still 1, and number 2 comes again.
    const int number = save.ActivePvp->DuelIndex + 1;
    const PvpPackRewardInfo& prize = feature.PrizeFor(feature.Duel.GetCurrentDuelInfo());
    // Runs beside the presentation of the next duel. The handles allow waiting for both below.
    const Engine::RoutineHandle stepBack = window->StartRoutine(window->StepBack());
    if (!isWin) window->SetDuelInfo(number, prize, TimeLeft());
    const Engine::RoutineHandle nextDuel =
        isWin ? window->StartRoutine(window->PlayNextDuel(number, prize)) : Engine::RoutineHandle();
    // After a defeat the player has already pressed the button, or the mode is automatic, so no
    // further press is needed.
    if (!isWin || isAutomatic) { // without waiting for the animations
        co_await Search();
        co_return;
    }
    co_await Engine::Until([&] { return !stepBack.IsRunning() && !nextDuel.IsRunning(); });
    // Brings the window from the end of the animations to its regular state, and releases the
    // input.
    Fill(save.ActivePvp->DuelWinsCount, save.ActivePvp->LivesCount);
    window->BouncePlayButton(true);
}

} // namespace Dodi
