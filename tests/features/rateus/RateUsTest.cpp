#include "features/rateus/RateUs.h"

#include "app/configs/GameConfigs.h"
#include "app/configs/StorePages.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "engine/app/Device.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using testing::Contains;
using testing::Not;

namespace {

struct RateUs : GameWithFeatures {
    RateUs() : GameWithFeatures({"RateUsConfig"}) {}

    /// Comes home after a victory, with this level as the next one.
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
    EXPECT_TRUE(Window<Dodi::BaseFrame>("RateUsMainWindow")) << "the window must open at this level";
    Touch("closeButton");
    Play(0.5);
    ComeHomeAt(27);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow"))) << "the window must open only once for each level";
    const int coins = game->currencies.GetHardCurrency();
    ComeHomeAt(79);
    EXPECT_THAT(AcceptAll(), Contains("RateUsMainWindow"));
    EXPECT_EQ(Engine::App().device.OpenedAddress(), ApplicationStoreLinksConfig::Instance()->GetStoreLink());
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "a rating at this level must pay nothing";
    ComeHomeAt(27);
    EXPECT_THAT(AcceptAll(), Not(Contains("RateUsMainWindow"))) << "after a rating the window must not open again";
}

/// Players often go on with "Next level" instead of coming home.
TEST_F(RateUs, AsksOnceAfterOneOfTwoLevels) {
    for (const bool skipsFirst : {true, false}) {
        game->progress.SetLevelNumber(skipsFirst ? 26 : 79);
        ComeHome();
        int questions = 0;
        for (const int levels : {skipsFirst ? 2 : 1, 1, 1}) {
            game->states.SwitchToState(GameState::Match3);
            Play(3);
            for (int i = 0; i < levels; ++i) PlayLevel();
            game->states.SwitchToState(GameState::Design);
            Play(3);
            questions += Window<Dodi::BaseFrame>("RateUsMainWindow") != nullptr;
            CloseWindows();
        }
        EXPECT_EQ(questions, 1) << (skipsFirst ? "the first level was skipped" : "the player always came home");
    }
}

TEST_F(RateUs, ButtonAboveTheLeaderboardsOpensTheStore) {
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
