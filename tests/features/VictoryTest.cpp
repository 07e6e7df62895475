#include "app/economy/Currencies.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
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
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    for (int second = 0; second < 20 && game->progress.GetMainBranchLevelNumber() == 40; ++second) Play(1);
    const int paid = game->currencies.GetHardCurrency();
    EXPECT_GT(paid, coins);
    Kill();
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 41);
    EXPECT_EQ(game->currencies.GetHardCurrency(), paid);
}

TEST_F(Victory, IsPaidIfThePhoneEndsTheGameWhilePiecesFall) {
    game->progress.SetLevelNumber(40);
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    const int coins = game->currencies.GetHardCurrency();
    auto& level = *game->levels.CurrentGame();
    for (int column = 0; column < 5; ++column)
        level.Action(std::make_shared<Puzzle::Match3::HitCellCommand>(Puzzle::CellPosition{column, 4}));
    Play(0.1);
    level.Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    Play(0.1);
    ASSERT_EQ(game->progress.GetMainBranchLevelNumber(), 40) << "pieces must still be falling";
    app.Pause();
    Kill();
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 41);
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
}

} // namespace
