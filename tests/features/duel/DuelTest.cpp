#include "features/duel/PvpFeature.h"
#include "features/duel/PvpWindows.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "match3/session/Match3Events.h"
#include "meta/home/Home.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

struct Duels : GameWithFeatures {
    Duels() : GameWithFeatures({"LeaderboardsConfig"}) {
        app.clock.SetUtcTicks(DateTime(2026, 12, 23, 9).Ticks()); // a Wednesday, in the morning
        game->progress.SetLevelNumber(12);
    }
    PvpFeature& Feature() { return *game->features.FindFeature<PvpFeature>(); }
    PvpSaveModel& Event() { return *Save<PvpStorage>().ActivePvp; }
    void GoHome() {
        game->CurrentHome->Enter(GameState::Match3);
        Play(6);
    }
    void CloseWindows() {
        for (int i = 0; i < 9 && (game->ui.Windows->Served() || game->ui.Popups->Served()); ++i) {
            game->ui.Popups->Hide();
            game->ui.Windows->Hide();
            Play(1);
        }
    }
    void Begin() {
        ComeHome();
        CloseWindows();
    }
    void WinLevel(int points) {
        game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(points));
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    }
    void Pass(TimeSpan time) { PassDays(time.TotalDays()); }
    int Health() { return Feature().CurrentDuel().WinScoreAmount; }
    LocalLeaderboard& Table() {
        return *game->features.FindFeature<LeaderboardsManager>()->GetLeaderboardInstance("local_duel");
    }
    void Strike(int points) {
        Table().SubmitScore(Event().Duel->Opponent.UserId, points);
        Table().Refreshed.Raise();
    }
};

TEST_F(Duels, ThePlayerFindsAnOpponentAndBeatsHim) {
    Begin();
    ASSERT_EQ(Feature().State(), PvpState::SearchingOpponent);
    EXPECT_TRUE(Event().IsAnnounced);
    Touch("PvpMetaWidget(Clone)");
}

TEST_F(Duels, Pictures) {
    TakePictures({{"begin", [this] { Begin(); }},
                  {"gohome", [this] { GoHome(); }},
                  {"close", [this] { CloseWindows(); }},
                  {"duel", [this] { Feature().StartDuel(); }},
                  {"win", [this] { WinLevel(60); }},
                  {"strike", [this] { Strike(25); }},
                  {"kill", [this] { Strike(500); }}});
}

} // namespace
