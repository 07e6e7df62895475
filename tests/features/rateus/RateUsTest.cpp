#include "features/rateus/RateUs.h"

#include "app/configs/GameConfigs.h"
#include "app/configs/StorePages.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "engine/app/Device.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;
using testing::Contains;
using testing::Not;

namespace {

struct RateUs : GameWithFeatures {
    RateUs() : GameWithFeatures({"RateUsConfig"}) {}

    /// After a level that the player has left on this one.
    void ComeHomeAt(int level) {
        game->progress.SetLevelNumber(level);
        ComeHome();
        AcceptAll();
        if (auto* feature = game->features.FindFeature<RateUsController>(); feature->Activated())
            feature->CompleteMatch3(true, 1);
        ComeHome();
    }
};

TEST_F(RateUs, AsksAtSomeLevelsUntilThePlayerHasRated) {
    ComeHomeAt(26);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow")));
    app.web.SetReachability(Engine::Reachability::None);
    ComeHomeAt(27);
    EXPECT_FALSE(Window<Dodi::BaseFrame>("RateUsMainWindow"));
    app.web.SetReachability(Engine::Reachability::Local);
    ComeHomeAt(27);
    EXPECT_TRUE(Window<Dodi::BaseFrame>("RateUsMainWindow")) << "nobody has asked him there yet";
    Touch("closeButton");
    Play(0.5);
    ComeHomeAt(27);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow"))) << "once a level";
    const int coins = game->currencies.GetHardCurrency();
    ComeHomeAt(79);
    EXPECT_THAT(AcceptAll(), Contains("RateUsMainWindow"));
    EXPECT_EQ(Engine::App().device.OpenedAddress(), ApplicationStoreLinksConfig::Instance()->GetStoreLink());
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "there is no reward at this one";
    ComeHomeAt(27);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow"))) << "he has rated it";
}

TEST_F(RateUs, TheStarOverTheLeaderboardsOpensTheStoreWhoeverFillsThem) {
    auto& device = Engine::App().device;
    device.platform = Engine::PlatformKind::Android;
    ComeHome();
    game->ui.Tabs->ShowTab("RatingScreen", true);
    Play(0.5);
    Touch("Feedback");
    EXPECT_EQ(device.OpenedAddress(), RateUsManagerConfig::Instance()->GooglePlayUrl);
}

TEST_F(RateUs, Pictures) {
    TakePictures({{"rate", [this] { ComeHomeAt(27); }}});
}

} // namespace
