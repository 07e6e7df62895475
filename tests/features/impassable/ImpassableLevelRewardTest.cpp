/*
 * Checks that players who return after a day to a level with many attempts get extra moves. The
 * fixture writes attempts and difficulty, saves the end of the session, closes the game, moves the
 * clock and opens it again. The bonus must survive a loss and end with a win.
 */
#include "features/impassable/ImpassableLevelReward.h"

#include "app/features/FeaturesManager.h"
#include "app/storage/CommonStorage.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct ImpassableLevel : GameWithFeatures {
    ImpassableLevel() : GameWithFeatures({"ImpassableLevelRewardConfig"}) { game->progress.SetLevelNumber(25); }
    /// Lets the player return after a day, with this number of attempts at their level.
    void ComeBackWithAttempts(int attempts, LevelDifficulty difficulty) {
        Match3Progress::Data().CurrentLevelData.CurrentLevelDifficulty = difficulty;
        game->progress.SetCurrentLevelAttempt(attempts);
        Leave();
        PassDays(1);
        Open();
    }
    void Leave() {
        // This must happen before PassDays(), so that the saved date is a day old when the game
        // opens again.
        Save<CommonStorage>().LastSessionEndDate = game->now();
        game->storage.Save();
        Close();
    }
    int MovesAfter(int attempts, LevelDifficulty difficulty) {
        ComeBackWithAttempts(attempts, difficulty);
        AcceptAll();
        return Moves();
    }
    int Moves() {
        const auto* feature = game->features.FindFeature<ImpassableLevelRewardFeature>();
        EXPECT_EQ(feature->GetReduceMoves(), feature->GetAdditionalMoves())
            << "the level must begin with as many fewer moves";
        return feature->GetAdditionalMoves();
    }
};

TEST_F(ImpassableLevel, ReturningPlayersGetMoreMoves) {
    EXPECT_EQ(MovesAfter(20, LevelDifficulty::Simple), 0);
    // Hard levels need 8 attempts: 7 bring nothing, 8 bring 3 moves.
    EXPECT_EQ(MovesAfter(7, LevelDifficulty::Hard), 0);
    EXPECT_EQ(MovesAfter(8, LevelDifficulty::Hard), 3);
    Leave();
    Open();
    EXPECT_EQ(Moves(), 0) << "only players who were away must get moves";
    PlayLevel(false);
    EXPECT_TRUE(Save<ImpassableLevelRewardStorage>().IsBonusActive) << "the bonus must last until the player wins";
    PlayLevel();
    EXPECT_FALSE(Save<ImpassableLevelRewardStorage>().IsBonusActive);
}

TEST_F(ImpassableLevel, Pictures) {
    // AcceptAll() is left out, unlike in MovesAfter(), so the picture is taken before anything is
    // accepted.
    TakePictures({{"stuck", [this] { ComeBackWithAttempts(8, LevelDifficulty::Hard); }}});
}

} // namespace
