#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "engine/ui/RectTransform.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

/// Everything that can run at once.
struct HomeWithEvents : GameWithFeatures {
    HomeWithEvents() {
        game->progress.SetLevelNumber(45);
        SetClock(Base::DateTime(2026, 6, 5, 13));
        ComeHome();
    }
};

TEST_F(HomeWithEvents, HasRoomForAllButtons) {
    AcceptAll();
    CloseWindows();
    ASSERT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    Play(0.2);
    const auto& screen = game->CurrentHome->Screen()->Object();
    const float below = screen.FindDescendant("LevelButton")->Get<Engine::RectTransform>()->WorldCorners()[1].y;
    for (const char* column : {"Left", "Right"}) {
        const auto& widgets = screen.FindDescendant(column)->Children();
        EXPECT_GT(widgets.size(), 2u);
        for (const auto& widget : widgets)
            if (widget->IsActive())
                EXPECT_GE(widget->Get<Engine::RectTransform>()->WorldCorners()[0].y, below) << widget->Name();
    }
}

struct HomeWithBonus : GameWithFeatures {
    HomeWithBonus() : GameWithFeatures({"MissionBonusConfig"}) {}
};

TEST_F(HomeWithBonus, WhoWantsToPlayIsLedToTheLevelAndNowhereElse) {
    Save<BoostersStorage>().InGameBoostersUnlockStates.clear();
    game->progress.SetLevelNumber(14); // it has a new booster and the event
    game->currencies.AddSoftCurrency(100);
    ComeHome();
    ASSERT_TRUE(Window<BaseFrame>("LightBallMainWindow"));
    Touch("playButton");
    Play(2);
    ASSERT_TRUE(Window<BaseFrame>("LevelBriefingWindow"));
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing()) << "what else there is waits until he has decided";
    game->ui.Windows->Hide();
    Play(1);
    ASSERT_TRUE(Window<BaseFrame>("UnlockBoosterWindow"));
    Touch("acceptButton");
    Play(4);
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(HomeWithEvents, Pictures) {
    TakePictures(
        {{"double", [this] { game->multiplier.StartOrExtendMultiplierMode(Base::TimeSpan::FromHours(1.9)); }}});
}

} // namespace
