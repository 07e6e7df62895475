/*
 * Checks when the game asks for a rating, where a consent leads and that the player isn't bothered
 * again afterwards. ComeHomeAt sets the level and reports a victory to the feature, and the second
 * visit home then shows whether the window opens. AcceptAll agrees to the open windows and returns
 * their names, so calling it after ComeHomeAt both detects the request and gives the rating.
 */
#include "features/rateus/RateUs.h"

#include "app/configs/GameConfigs.h"
#include "app/configs/StorePages.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "engine/app/Device.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;
using testing::Contains;
using testing::Not;

namespace {

struct RateUs : GameWithFeatures {
    RateUs() : GameWithFeatures({"RateUsConfig"}) {}

    /// Comes home after a victory, with this level as the next one.
    void ComeHomeAt(int level) {
        game->progress.SetLevelNumber(level);
        // The first visit lets the feature become active at the new level and clears away windows
        // that have nothing to do with the victory. An inactive feature isn't told of the victory,
        // so the helper can also be used at steps where nothing may be asked.
        ComeHome();
        AcceptAll();
        if (auto* feature = game->features.FindFeature<RateUsController>(); feature->Activated())
            feature->CompleteMatch3(true, 1);
        ComeHome();
    }
};

TEST_F(RateUs, AsksAtSomeLevelsUntilThePlayerHasRated) {
    ComeHomeAt(35);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow")));
    // Without a network the window stays away, and this must not use up the level: the same level
    // asks again as soon as the game is online.
    app.web.SetReachability(Engine::Reachability::None);
    ComeHomeAt(36);
    EXPECT_FALSE(Window<Dodi::BaseFrame>("RateUsMainWindow"));
    app.web.SetReachability(Engine::Reachability::Local);
    ComeHomeAt(36);
    EXPECT_TRUE(Window<Dodi::BaseFrame>("RateUsMainWindow")) << "the window must open at this level";
    // Closing the window isn't a rating, so a later level may still ask, but this one is done.
    Touch("closeButton");
    Play(0.5);
    ComeHomeAt(36);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow"))) << "the window must open only once for each level";
    const int coins = game->currencies.GetHardCurrency();
    ComeHomeAt(91);
    EXPECT_THAT(AcceptAll(), Contains("RateUsMainWindow"));
    EXPECT_EQ(Engine::App().device.OpenedAddress(), ApplicationStoreLinksConfig::Instance()->GetStoreLink());
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "a rating at this level must pay nothing";
    ComeHomeAt(36);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow"))) << "after a rating the window must not open again";
}

TEST_F(RateUs, AsksAfterLevelsThatCannotBeLost) {
    // The levels come from the config, so a trigger that is added at a level of another type makes
    // this test fail.
    for (const auto& trigger : RateUsConfig::Instance()->StartEventTriggerDatas) {
        game->progress.SetLevelNumber(trigger.TriggerData.Match3LevelIndex);
        EXPECT_EQ(game->levelKinds.Current().type, Puzzle::Match3::LevelType::Bonus)
            << "level " << trigger.TriggerData.Match3LevelIndex << " can be lost";
    }
}

TEST_F(RateUs, ButtonAboveTheLeaderboardsOpensTheStore) {
    auto& device = Engine::App().device;
    // The platform decides which store is opened, so it is set before the button is touched.
    device.platform = Engine::PlatformKind::Android;
    ComeHome();
    game->ui.Tabs->ShowTab("RatingScreen", true);
    Play(0.5);
    Touch("Feedback");
    EXPECT_EQ(device.OpenedAddress(), RateUsManagerConfig::Instance()->GooglePlayUrl);
}

TEST_F(RateUs, Pictures) {
    TakePictures({{"rate", [this] { ComeHomeAt(36); }}});
}

} // namespace
