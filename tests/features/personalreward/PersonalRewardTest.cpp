/*
 * Follows the personal bonus of extra moves from the window that grants it to the level that ends
 * it. The fixture brings a player home at level 10 with one quest done, which makes the start
 * window appear. The tests then close that window and compare what the feature reports with what
 * the window, the flight of the moves and the level button show at certain moments.
 */
#include "features/personalreward/PersonalReward.h"

#include "app/features/FeaturesManager.h"
#include "engine/ui/CanvasGroup.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct PersonalReward : GameWithFeatures {
    PersonalReward() : GameWithFeatures({"PersonalRewardConfig"}) {
        // Completes a quest, so that the player is no newcomer
        game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
        game->progress.SetLevelNumber(10);
        ComeHome();
    }
};

TEST_F(PersonalReward, LastsFromItsWindowToItsLastLevel) {
    const auto* feature = game->features.FindFeature<PersonalRewardFeatureController>();
    EXPECT_EQ(feature->GetAdditionalMoves(), 0) << "the bonus must not count before it was taken";
    AcceptAll();
    const auto& config = *PersonalRewardConfig::Instance();
    // The configured bonus is the net value, so the reduced moves have to be subtracted before
    // comparing.
    EXPECT_EQ(feature->GetAdditionalMoves() - feature->GetReduceMoves(), config.Match3RealLevelBonus);
    PlayLevel();
    EXPECT_GT(feature->GetAdditionalMoves(), 0);
    // An ordinary level leaves the bonus alone, but it must be gone once the level of the end
    // trigger has been played.
    game->progress.SetLevelNumber(config.EndEventTriggerData.Match3LevelIndex);
    PlayLevel();
    EXPECT_EQ(feature->GetAdditionalMoves(), 0);
    // Level 10 is where the window was offered at first, so a feature that forgot its end would
    // start again here.
    game->progress.SetLevelNumber(10);
    ComeHome();
    AcceptAll();
    EXPECT_EQ(feature->GetAdditionalMoves(), 0) << "the bonus must not begin again";
}

TEST_F(PersonalReward, MovesFlyFromTheWindowHoweverItIsClosed) {
    const auto* feature = game->features.FindFeature<PersonalRewardFeatureController>();
    const auto* window = game->ui.FindActiveFrame("PersonalRewardStartWindow");
    ASSERT_TRUE(window);
    Touch("closeButton");
    EXPECT_TRUE(game->ui.FindActiveFrame("PersonalRewardFlight")) << "the moves must be visible in each frame";
    Play(0.1);
    EXPECT_GT(feature->GetAdditionalMoves(), 0);
    // At 0.1 s after the touch the window must be partly transparent: still fading out while the
    // moves already fly.
    const float alpha = window->Object().FindChild("Panel")->Get<Engine::CanvasGroup>()->Alpha();
    EXPECT_TRUE(window->IsActive() && alpha > 0 && alpha < 1) << alpha;
    const auto& label = *game->CurrentHome->Screen()->LevelButton().Object().FindChild("ExtraMoves");
    EXPECT_FALSE(label.IsActive()) << "the moves are still on their way";
    // At 0.45 s in total the label and the flight must overlap, so that no gap is visible between
    // landing and showing.
    Play(0.35);
    EXPECT_TRUE(label.IsActive() && game->ui.FindActiveFrame("PersonalRewardFlight"))
        << "the button must show the moves as soon as they have landed";
    Play(1.5);
    EXPECT_FALSE(window->IsActive() || game->ui.FindActiveFrame("PersonalRewardFlight"));
}

TEST_F(PersonalReward, Pictures) { TakePictures(); }

} // namespace
