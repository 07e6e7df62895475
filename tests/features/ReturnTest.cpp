/*
 * Checks that a level won just before the player leaves stands still behind the ad shown on
 * return: the coins must not change during 20 seconds of play, and must grow within 5 seconds once
 * the ad is closed.
 */
#include "app/economy/Currencies.h"
#include "engine/scene/Scenes.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

/// The player leaves the game for another program, and comes back.
struct Return : PlayerWithFingers {
    Return() : PlayerWithFingers({"CleaningUpMinigameConfig"}) { adLock.reset(); }

    const Engine::SceneObject* Ad() { return app.scenes.FindObject("LocalAd"); }
    void LeaveAndReturn() {
        app.Pause();
        app.Resume();
        Play(0.1);
    }
};

TEST_F(Return, GameStandsStillBehindTheAd) {
    game->progress.SetLevelNumber(40);
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    auto& level = *game->levels.CurrentGame();
    for (int column = 0; column < 5; ++column)
        level.Action(std::make_shared<Puzzle::Match3::HitCellCommand>(Puzzle::CellPosition{column, 4}));
    Play(0.1);
    // Wins the level with no Play() before the pause, so that the celebration is still to come
    // when the ad opens.
    level.Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    LeaveAndReturn();
    // Ends the test if there is no ad, because Ad() is dereferenced below to find the button.
    ASSERT_TRUE(Ad());
    // Read after the return, so that coins gained earlier don't count.
    const int coins = game->currencies.GetHardCurrency();
    Play(20);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "the victory must not be celebrated behind the ad";
    Press(*Ad()->FindDescendant("Close"));
    EXPECT_FALSE(Ad());
    Play(5);
    EXPECT_GT(game->currencies.GetHardCurrency(), coins) << "the game must go on after the ad";
}

} // namespace
