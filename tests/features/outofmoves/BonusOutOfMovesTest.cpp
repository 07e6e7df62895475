/*
 * Checks the extra moves offered to a player who keeps running out of moves. Two plain tests
 * compute the bonus from a BonusOutOfMovesInfo without a game, while the fixture tests drive a
 * game by raising the match-3 events by hand. The failures are kept in the Attempt counter of the
 * save, so the tests look at both the offer and the save, also after the game was opened again.
 */
#include "features/outofmoves/BonusOutOfMoves.h"

#include "app/features/FeaturesManager.h"
#include "engine/content/JsonFields.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct BonusOutOfMoves : GameWithFeatures {
    BonusOutOfMoves() : GameWithFeatures({"ABBonusOutOfMovesConfig", "FilmsConfig"}) {
        game->progress.SetLevelNumber(20);
        ComeHome();
        AcceptAll();
    }
    int OfferedMoves() { return game->match3.GetCurrentAdditionalStepsLot().StepsNumber; }
    // Raises the events of a level lost for want of moves, in the order of play. A failure needs
    // both the out-of-moves event and the end of the level: OnlyRunningOutOfMovesCounts leaves out
    // one or the other and expects no count.
    void Lose() {
        game->match3.OnLevelStarted.Raise();
        game->match3.OnOutOfMovesShowed.Raise(0);
        game->match3.OnMatch3LevelEnd.Raise(false);
        game->match3.OnMatch3LevelFinish.Raise("game", 0, 0);
    }
};

TEST(BonusOutOfMovesInfoTest, GrowsWithEachFailureUpToALimit) {
    // The bonus starts at level 10 with failure 3 and grows by 2 moves per failure up to 5.
    // Failure 4 gives (4 - 3 + 1) * 2 = 4, failure 9 would give 14 and is cut to 5, and level 9 is
    // too early.
    const BonusOutOfMovesInfo info{"", true, 10, 3, 2, 5};
    EXPECT_EQ(info.MovesAfter(2, 10), 0);
    EXPECT_EQ(info.MovesAfter(3, 10), 2);
    EXPECT_EQ(info.MovesAfter(4, 10), 4);
    EXPECT_EQ(info.MovesAfter(9, 10), 5);
    EXPECT_EQ(info.MovesAfter(9, 9), 0);
}

TEST(BonusOutOfMovesInfoTest, TakesAnyNumbers) {
    const std::string text = R"({"Info": {"IsAvailable": true, "AttemptsAvailability": -2147483648,
                                          "MovesCountPerStep": 2147483647, "MaxMovesCount": 2147483647}})";
    BonusOutOfMovesStorage save;
    ASSERT_TRUE(Engine::FromJsonText(text, save)) << "an older version of the game may have saved them";
    // Both the difference of the attempts and its product with the step exceed 32 bits here, so
    // the result has to be capped instead of wrapping around.
    EXPECT_EQ(save.Info->MovesAfter(INT32_MAX, 1), 1'000'000);
    save.Info->MovesCountPerStep = INT32_MIN;
    // A negative step must give no bonus rather than take moves away.
    EXPECT_EQ(save.Info->MovesAfter(INT32_MAX, 1), 0);
}

TEST_F(BonusOutOfMoves, OnlyRunningOutOfMovesCounts) {
    const int usual = OfferedMoves(), forFilm = game->match3.MovesForFilm();
    ASSERT_GT(forFilm, 0);
    game->match3.OnLevelStarted.Raise();
    game->match3.OnOutOfMovesShowed.Raise(0);
    Open();
    EXPECT_EQ(Save<BonusOutOfMovesStorage>().Attempt, 0) << "closing the game must not count as a failure";
    for (int i = 0; i < 3; ++i) Lose();
    EXPECT_EQ(OfferedMoves(), usual + 1);
    EXPECT_EQ(game->match3.MovesForFilm(), forFilm + 1) << "a film must bring the additional moves, too";
    game->match3.OnLevelStarted.Raise();
    game->match3.OnMatch3LevelEnd.Raise(false);
    game->match3.OnMatch3LevelFinish.Raise("menu", 0, 5);
    EXPECT_EQ(OfferedMoves(), usual + 1) << "leaving a level must not count as a failure";
    app.Pause();
    app.Resume();
    Open();
    EXPECT_EQ(OfferedMoves(), usual + 1) << "the failures must be in the save";
    game->match3.OnMatch3LevelEnd.Raise(true);
    EXPECT_EQ(OfferedMoves(), usual);
}

TEST_F(BonusOutOfMoves, IsResetWhenItNoLongerApplies) {
    for (int i = 0; i < 3; ++i) Lose();
    game->progress.SetLevelNumber(5); // as if the feature began at a later level now
    Open();
    EXPECT_EQ(Save<BonusOutOfMovesStorage>().Attempt, 0);
    game->progress.SetLevelNumber(20);
    Open();
    for (int i = 0; i < 3; ++i) Lose();
    EXPECT_EQ(Save<BonusOutOfMovesStorage>().Attempt, 3);
    game->features.FindFeature<BonusOutOfMovesFeatureController>()->TryDeactivate({}, true); // by a developer
    EXPECT_EQ(Save<BonusOutOfMovesStorage>().Attempt, 0);
    EXPECT_FALSE(Save<BonusOutOfMovesStorage>().Info);
}

} // namespace
