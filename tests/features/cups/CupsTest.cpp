#include "features/cups/CashCup.h"
#include "features/cups/KingsCup.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "meta/home/Home.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;
using Base::DateTime;

namespace {

struct Cups : GameWithFeatures {
    Cups() {
        app.clock.SetUtcTicks(DateTime(2026, 12, 21, 9).Ticks()); // a Monday, in the morning
        game->progress.SetLevelNumber(12);
    }
    template <class T>
    T& Cup() {
        return *game->features.FindFeature<T>();
    }
    void GoHome() {
        game->CurrentHome->Enter(GameState::Match3);
        Play(8);
    }
    void WinLevel() {
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
        GoHome();
    }
    void CloseWindows() {
        for (int i = 0; i < 9 && (game->ui.Windows->Served() || game->ui.Popups->Served()); ++i) {
            game->ui.Windows->Hide();
            game->ui.Popups->Hide();
            Play(1);
        }
    }
    void StartCup() {
        ComeHome();
        CloseWindows();
        WinLevel();
        CloseWindows();
        WinLevel();
        CloseWindows();
    }
};

TEST_F(Cups, Pictures) {
    TakePictures({{"friday", [this] { app.clock.SetUtcTicks(DateTime(2026, 12, 25, 9).Ticks()); }},
                  {"enter", [this] { ComeHome(); }},
                  {"close", [this] { CloseWindows(); }},
                  {"win", [this] { WinLevel(); }},
                  {"gohome", [this] { GoHome(); }},
                  {"kings", [this] { Cup<KingsCupEventController>().ShowLeaderboardWindow(); }},
                  {"cash", [this] { Cup<CashCupFeatureController>().ShowLeaderboardWindow(); }},
                  {"points", [this] {
                       for (auto* cup : {(CupController*)&Cup<KingsCupEventController>(),
                                         (CupController*)&Cup<CashCupFeatureController>()})
                           if (cup->Leaderboard()) cup->Leaderboard()->SubmitPlayerScore(30);
                   }}});
}

} // namespace
