#include "features/impassable/ImpassableLevelReward.h"

#include "app/features/FeaturesManager.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct ImpassableLevel : GameWithFeatures {
    ImpassableLevel() : GameWithFeatures({"ImpassableLevelRewardConfig"}) { game->progress.SetLevelNumber(25); }
    /// The player comes back after a day, having begun his level so many times.
    void ComeBackAfter(int attempts, LevelDifficulty difficulty) {
        game->progress.SetCurrentLevelAttempt(attempts);
        Match3Progress::Data().CurrentLevelData.CurrentLevelDifficulty = difficulty;
        app.Pause();
        app.Resume();
        PassDays(1);
        Open();
    }
    int MovesAfter(int attempts, LevelDifficulty difficulty) {
        ComeBackAfter(attempts, difficulty);
        AcceptAll();
        return Moves();
    }
    int Moves() { return game->match3.GetAdditionalMovesOnStart() - game->match3.GetReducedMovesOnStart() - Others(); }
    int Others() {
        int moves = 0;
        for (auto* feature : game->features.GetActiveFeatures<IAdditionalMovesBeforeHandler>())
            if (!dynamic_cast<ImpassableLevelRewardFeature*>(feature))
                moves += feature->GetAdditionalMoves() - feature->GetReduceMoves();
        return moves;
    }
};

TEST_F(ImpassableLevel, GetsEasierForWhoComesBackToIt) {
    EXPECT_EQ(MovesAfter(20, LevelDifficulty::Simple), 0);
    EXPECT_EQ(MovesAfter(7, LevelDifficulty::Hard), 0);
    EXPECT_EQ(MovesAfter(8, LevelDifficulty::Hard), 3);
    app.Pause();
    app.Resume();
    Open();
    EXPECT_EQ(Moves(), 3) << "he has been promised them";
    PlayLevel(false);
    EXPECT_TRUE(Save<ImpassableLevelRewardStorage>().IsBonusActive) << "until he wins";
    PlayLevel();
    EXPECT_FALSE(Save<ImpassableLevelRewardStorage>().IsBonusActive);
}

TEST_F(ImpassableLevel, Pictures) {
    TakePictures({{"stuck", [this] { ComeBackAfter(8, LevelDifficulty::Hard); }}});
}

} // namespace
