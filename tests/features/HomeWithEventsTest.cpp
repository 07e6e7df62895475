#include "engine/ui/RectTransform.h"
#include "meta/home/Home.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;

namespace {

/// Everything that can run at once.
struct HomeWithEvents : GameWithFeatures {
    HomeWithEvents() {
        game->progress.SetLevelNumber(45);
        app.clock.SetUtcTicks(Base::DateTime(2026, 6, 5, 13).Ticks());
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

TEST_F(HomeWithEvents, Pictures) {
    TakePictures(
        {{"double", [this] { game->multiplier.StartOrExtendMultiplierMode(Base::TimeSpan::FromHours(1.9)); }}});
}

} // namespace
