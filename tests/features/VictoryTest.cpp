/*
 * Wins levels and then ends the game at awkward moments, to check that progress and coins have
 * been stored by then. Most wins are forced with ChangeGameStateCommand, time is moved on in small
 * steps with Play, and after Kill the level number and coins are compared with those noted before.
 * The order matters: coins are read before the winning move, and the amount paid before Kill.
 * LastMove adds the case in which the board is still in motion when the player leaves. One test
 * looks at the taps that follow a victory instead.
 */
#include "app/economy/Currencies.h"
#include "base/Text.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/window/Screen.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/boosters/BoosterItemView.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/ads/AdvertisingManager.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

using Victory = GameWithFeatures;

/// Many players close the game while it celebrates a victory.
TEST_F(Victory, IsPaidBeforeItIsCelebrated) {
    game->progress.SetLevelNumber(40);
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    const int coins = game->currencies.GetHardCurrency();
    // Ends the level as won at once, without any moves being played.
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    // Goes on in steps of one second, 20 at most, and stops as soon as the level number has
    // changed, so that Kill comes as early as possible after the payment.
    for (int second = 0; second < 20 && game->progress.GetMainBranchLevelNumber() == 40; ++second) Play(1);
    const int paid = game->currencies.GetHardCurrency();
    // Unless something was paid, the comparison after Kill would hold even for a victory that pays
    // nothing.
    EXPECT_GT(paid, coins);
    Kill();
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 41);
    EXPECT_EQ(game->currencies.GetHardCurrency(), paid);
}

/// The boosters for the next level appear where the button was that leads there.
TEST_F(Victory, SecondTapChoosesNoBooster) {
    game->progress.SetLevelNumber(45);
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    // Searches anew at each call, since the button does not exist until the victory has been
    // shown.
    const auto button = [this] { return app.scenes.FindObject("playNextLevelButton"); };
    for (int second = 0; second < 40 && !button(); ++second) Play(1);
    ASSERT_TRUE(button());
    // The place is measured once and used for all the taps below, so the button must have come to
    // rest by then.
    Play(3);
    const Base::Vector2 place = *Engine::Hand::PlaceOf(*button(), {0, 50});
    // In tap commands y runs the other way: on a screen 1000 high, a place at 300 is tapped at
    // 700.
    const std::string tap = Base::Format("tap {0} {1} ", place.x, app.screen.Size().y - place.y);
    const auto chosen = [this] {
        return std::ranges::count_if(app.scenes.FindAll<Puzzle::Match3::BoosterItemView>(),
                                     &Puzzle::Match3::BoosterItemView::IsSelected);
    };
    // The first tap is meant for the button. The second, 0.45 seconds later, meets whatever has
    // taken its place and must not select it.
    Follow(tap + "wait 0.45 " + tap + "wait 1");
    EXPECT_EQ(chosen(), 0);
    // The same tap after a pause does select a booster. This proves that one lies at this place,
    // without which the 0 above would mean nothing.
    Follow(tap + "wait 1");
    EXPECT_EQ(chosen(), 1);
}

/// The phone ends the game between the winning move and the victory.
struct LastMove : GameWithFeatures {
    /// Plays a level. `playLastMove` must leave the board in motion. Returns the coins that the player has won.
    int Win(int number, const std::function<void(Puzzle::Match3::Match3GameSession&)>& playLastMove) {
        game->progress.SetLevelNumber(number);
        game->states.SwitchToState(GameState::Match3);
        Play(6);
        const int coins = game->currencies.GetHardCurrency();
        playLastMove(*game->levels.CurrentGame());
        // Long enough for the commands to take effect, but too short for the pieces to settle; the
        // check below fails if the victory has already been counted.
        Play(0.1);
        EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), number) << "pieces must still be falling";
        // Kill follows directly, so the level and its coins must be secured by the time the pause
        // has been handled.
        app.Pause();
        Kill();
        EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), number + 1);
        return game->currencies.GetHardCurrency() - coins;
    }
};

TEST_F(LastMove, CountsWhilePiecesFall) {
    const int coins = Win(40, [this](auto& level) {
        // Hits five cells of one row, so that pieces are still falling when the win is declared
        // 0.1 seconds later.
        for (int column = 0; column < 5; ++column)
            level.Action(std::make_shared<Puzzle::Match3::HitCellCommand>(Puzzle::CellPosition{column, 4}));
        Play(0.1);
        level.Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    });
    EXPECT_GT(coins, 0);
}

TEST_F(LastMove, BonusIsSafeAfterAPause) {
    game->progress.SetLevelNumber(40);
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    auto& level = *game->levels.CurrentGame();
    for (int column = 0; column < 5; ++column)
        level.Action(std::make_shared<Puzzle::Match3::HitCellCommand>(Puzzle::CellPosition{column, 4}));
    Play(0.1);
    level.Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    const Modules::General::AdLock noAd(Modules::General::AdModule::Interstitial, "test"); // it would stop the game
    app.Pause();
    app.Resume();
    // Read after the pause, so coins that the pause itself has paid are not mistaken for the
    // bonus.
    const int paidEarly = game->currencies.GetHardCurrency();
    // Waits at most 50 × 0.1 = 5 seconds and stops at the first payment, so that Kill comes right
    // after it. No pause precedes this Kill, so the bonus must be stored when it is paid.
    for (int i = 0; i < 50 && game->currencies.GetHardCurrency() == paidEarly; ++i) Play(0.1);
    const int paid = game->currencies.GetHardCurrency();
    EXPECT_GT(paid, paidEarly) << "the bonus must be paid when the celebration begins";
    Kill();
    EXPECT_EQ(game->currencies.GetHardCurrency(), paid);
}

TEST_F(LastMove, BonusLevelPaysPlayersWhoLeaveWhilePiecesFall) {
    using namespace Puzzle::Match3;
    const Modules::General::AdLock noAd(Modules::General::AdModule::Interstitial, "test"); // it would stop the game
    // The second round begins with the coins of the first, which is why they are read again inside
    // the loop.
    for (const bool isPaused : {false, true}) {
        game->progress.SetLevelNumber(65);
        game->states.SwitchToState(GameState::Match3);
        Play(6);
        const int coins = game->currencies.GetHardCurrency();
        auto& level = *game->levels.CurrentGame();
        const Puzzle::Board& board = level.GetGame()->Board();
        for (const Puzzle::Cell& cell : board.AllCells())
            if (cell.Position().Y < 3) level.Action(std::make_shared<HitCellCommand>(cell.Position()));
        using Moves = UpdateLoseObjectiveCommand;
        // Sets the remaining moves to 0 while pieces fall. In a bonus level this must still count
        // as passed: the level number goes from 65 to 66.
        level.Action(std::make_shared<Moves>(Moves::UpdateTypes::Set, 0, Moves::Reason::Reward));
        Play(0.1);
        // Pieces that are still falling may add to this amount, so the payment is compared with
        // "at least" below.
        const int collected = board.GetComponent<ILevelObjectivesBoardComponent>()->BonusLevelObjective()->Progress();
        EXPECT_GT(collected, 0);
        if (isPaused) { // the pause pays and begins a win streak, so the quit button would show a warning first
            app.Pause();
            app.Resume();
            level.Quit();
        } else {
            Follow("back press quitButton");
        }
        Play(5);
        EXPECT_EQ(game->states.State(), GameState::Design);
        EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 66);
        EXPECT_GE(game->currencies.GetHardCurrency(), coins + collected) << (isPaused ? "after a pause" : "");
    }
}

TEST_F(LastMove, CountsWhileAVaultReleasesItsCoins) {
    int coinsInVault = 0;
    // No winning command is sent here: emptying the vault must itself win level 53. The search
    // ends at the first vault, so the noted amount belongs to the one that is opened.
    const int coins = Win(53, [&](auto& level) {
        for (const Puzzle::Cell& cell : level.GetGame()->Board().AllCells())
            if (const auto* vault = cell.GetFirstObject<Puzzle::Match3::IBankCellObject>()) {
                coinsInVault = vault->RewardCoin();
                // The board gives out its objects as const, and Die changes the vault.
                const_cast<Puzzle::Match3::IBankCellObject*>(vault)->Die();
                return;
            }
    });
    // Stays 0 if the level has no vault, and then the comparison below would prove nothing.
    EXPECT_GT(coinsInVault, 0);
    EXPECT_GE(coins, coinsInVault);
}

} // namespace
