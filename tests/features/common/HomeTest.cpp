#include "meta/home/Home.h"

#include "app/economy/BoostersManager.h"
#include "app/features/FeatureController.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "base/Text.h"
#include "engine/drawing/Drawing.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameState.h"

#include <algorithm>
#include <numeric>

using namespace Dodi;

namespace {

/// Player who wins levels and comes home after each.
struct Homecoming : GameWithFeatures {
    bool acceptsAll = true; // false: the player closes what can be closed

    Homecoming() : GameWithFeatures({}, std::nullopt) { app.drawing.isOn = false; }

    /// Wins a level and comes home. Returns how many seconds the player has to wait there, and adds the shown windows
    /// to `windows`.
    double WinLevel(std::vector<std::string>& windows) {
        PlayLevel();
        game->CurrentHome->Enter(GameState::Match3);
        double waited = 0;
        for (int step = 0; step < 300 && game->CurrentHome && game->CurrentHome->IsRewardsChainShowing(); ++step) {
            Play(0.1);
            const auto* window = game->ui.Windows->Served();
            if (!window && !game->ui.Popups->Served()) waited += 0.1;
            if (window && (windows.empty() || windows.back() != window->Type())) windows.push_back(window->Type());
            if (!acceptsAll) TryTouch("closeButton");
            TryTouch({"claimButton", "closeButton", "acceptButton", "Dim"});
            FollowHands();
            LeaveBoard();
        }
        return waited;
    }
    /// Plays from a new game to level 60, and checks the number of windows between two levels: their mean, and the
    /// number that nine of ten cases don't exceed.
    void ExpectScreens(double maxMean, int maxInNineOfTen) {
        std::vector<int> counts;
        std::string windowsByLevel;
        for (int level = 1; level <= 60; ++level) {
            std::vector<std::string> windows;
            WinLevel(windows);
            CloseWindows();
            PassDays(level % 3 == 0 ? 0.48 : 0.005);                // three levels in a row, twice a day
            counts.push_back(static_cast<int>(windows.size()) + 1); // 1 for the window of the victory
            windowsByLevel += Base::Format("\n{0}: {1}", level, testing::PrintToString(windows));
        }
        std::ranges::sort(counts);
        EXPECT_LE(std::accumulate(counts.begin(), counts.end(), 0.0) / static_cast<double>(counts.size()), maxMean)
            << windowsByLevel;
        EXPECT_LE(counts[counts.size() * 9 / 10], maxInNineOfTen) << windowsByLevel;
    }
};

TEST_F(Homecoming, AcceptingEverythingTakesFewScreens) { ExpectScreens(3, 6); }

TEST_F(Homecoming, DecliningEverythingTakesFewerScreens) {
    acceptsAll = false;
    ExpectScreens(2, 4);
}

/// Player with all features, on the day on which most events run.
struct BusyHome : Homecoming {
    BusyHome() {
        SetClock(Base::DateTime(2026, 12, 26, 10)); // a Saturday
        game->progress.SetLevelNumber(83);
        game->features.TryActivate([] {});
        Play(1);
    }
};

TEST_F(BusyHome, PlayerIsSoonFree) {
    for (int level = 0; level < 6; ++level) {
        std::vector<std::string> windows;
        EXPECT_LT(WinLevel(windows), 8) << "the player waits too long after level " << level;
        EXPECT_LE(windows.size(), 3u) << testing::PrintToString(windows); // one of each chain, and what follows it
    }
}

/// A feature without anything to show must not delay the others: the player would wait until all rewards have landed,
/// for nothing.
TEST_F(BusyHome, OnlyFeaturesWithNewsInterruptThePlayer) {
    for (int day = 0; day < 7; ++day, PassDays(1)) {
        std::vector<std::string> windows;
        WinLevel(windows);
        CloseWindows();
        for (auto* feature : game->features.GetActiveFeatures<IEnterMetaShowChainHandler>()) {
            if (!feature->IsNeedLockInputBeforeShowChain()) continue;
            const auto shown = std::make_shared<Shown>(Shown::Something);
            feature->Show(GameState::Match3,
                          Engine::Completion<Shown>([shown](Shown what) { *shown = what; }, Shown::Nothing));
            EXPECT_NE(*shown, Shown::Nothing) << dynamic_cast<FeatureController&>(*feature).FeatureName()
                                              << " delays the others on day " << day << ", but has nothing to show";
            Play(1);
            CloseWindows();
        }
    }
}

TEST_F(BusyHome, Pictures) {
    TakePictures({{"win",
                   [this] {
                       std::vector<std::string> windows;
                       WinLevel(windows);
                   }},
                  {"spent", // without boosters for the next level
                   [this] {
                       for (int i = 0; i < 9; ++i) {
                           for (const auto& booster : game->boosters.Settings.StartBoostersSettings)
                               game->boosters.SelectStartBooster(booster.BoosterType, true);
                           game->boosters.TakeBoostersToSpawn();
                       }
                   }},
                  {"enter", [this] {
                       PlayLevel();
                       game->CurrentHome->Enter(GameState::Match3);
                   }}});
}

} // namespace
