#include "meta/home/Home.h"

#include "base/Text.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;

namespace {

/// A player who has got far, with everything that there is, on the day on which most events run.
struct BusyHome : GameWithFeatures {
    BusyHome() {
        app.clock.SetUtcTicks(Base::DateTime(2026, 12, 26, 10).Ticks()); // a Saturday
        game->progress.SetLevelNumber(60);
        game->features.TryActivate([] {});
        Play(1);
    }
    /// Answers for how long he has to wait then, and counts the windows that he closes.
    double WinLevel(int& windows) {
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
        game->CurrentHome->Enter(GameState::Match3);
        double waited = 0;
        for (; game->CurrentHome->IsRewardsChainShowing() && waited < 60; waited += 0.1) {
            Play(0.1);
            if (!game->ui.Windows->Served() && !game->ui.Popups->Served()) continue;
            if (const char* log = std::getenv("ACTS"); log && game->ui.Windows->Served())
                std::puts(Base::Format("{0} {1}", waited, game->ui.Windows->Served()->Type()).c_str());
            ++windows;
            CloseWindows();
        }
        return waited;
    }
};

TEST_F(BusyHome, ThePlayerIsSoonFreeAgain) {
    int windows = 0;
    for (int level = 0; level < 12; ++level) {
        windows = 0;
        const double waited = WinLevel(windows);
        EXPECT_LT(waited, 8) << level;
        EXPECT_LE(windows, 2) << level;
    }
    EXPECT_EQ(windows, 0) << "he has seen all that is new";
}

TEST_F(BusyHome, Pictures) {
    TakePictures({{"win",
                   [this] {
                       int windows = 0;
                       const double waited = WinLevel(windows);
                       std::puts(Base::Format("waited {0}, windows {1}", waited, windows).c_str());
                   }},
                  {"enter", [this] {
                       game->match3.AwardCurrentLevelCompletionReward(0, 0);
                       game->CurrentHome->Enter(GameState::Match3);
                   }}});
}

} // namespace
