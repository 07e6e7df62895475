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

} // namespace
