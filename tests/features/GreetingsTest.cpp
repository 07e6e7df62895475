/*
 * Wins a level, lets the home screen open its chain of windows, and checks that each way of
 * closing one brings the next. A feature with the lowest priority serves as the end mark: once it
 * has been shown, the chain has run through. The first test restarts the game from one save for
 * each way of closing, and the loop in the fixture moves from window to window. The second fixture
 * runs with three configs only and checks the timing between their windows, also without a
 * network.
 */
#include "app/configs/GameConfigs.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/content/Content.h"
#include "engine/net/Web.h"
#include "engine/text/Text.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaScreen.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <limits>

using namespace Dodi;

namespace {

// The constructor switches it on, as no content file is loaded for this config.
struct LastGreetingConfig final : RemoteConfigForControllerWithInstance<LastGreetingConfig> {
    LastGreetingConfig() { enable = true; }
};

/// Feature with the lowest priority: it is shown after all others.
class LastGreeting final : public FeatureController, public IEnterMetaShowChainHandler {
public:
    // The base class is built before the members, so the config comes from a static function and
    // not from a field.
    LastGreeting() : FeatureController("LastGreeting", Config()) {}
    bool WasShown() const { return wasShown; }

    int GetPriority() const override { return std::numeric_limits<int>::min(); }
    bool IsNeedLockInputBeforeShowChain() const override { return true; }
    // Opens no window and reports completion at once, so the chain doesn't wait here. The flag is
    // all that the tests look at.
    void Show(GameState, Engine::Completion<Shown> done) override {
        wasShown = true;
        done(Shown::Something);
    }

protected:
    void Activate(Outcome done) override { done(true); }
    // Agrees only to a forced deactivation; otherwise the outcome is false.
    void Deactivate(Outcome done, bool isForced) override { done(isForced); }

private:
    static const LastGreetingConfig& Config() {
        static const LastGreetingConfig config;
        return config;
    }
    bool wasShown = false;
};

struct Greetings : GameWithFeatures {
    Greetings() {
        SetClock(Base::DateTime(2026, 12, 26, 10)); // a Saturday, when most events run
        // With a lower limit the chain could end before LastGreeting had its turn.
        app.content.Load<FeaturesConfig>("meta/FeaturesConfig")->MaxPopupsChainCountAtTime = 100;
        game->progress.SetLevelNumber(83);
        // Writes the level number to the save file, which the test reads before its first restart.
        game->storage.Flush();
    }
    /// Closes windows with `close`, until the player is led to the merge board or LastGreeting has been shown. Windows
    /// that can't be closed so, such as rewards, are accepted after some time.
    void GoThroughAll(const LastGreeting& lastGreeting, const std::function<void()>& close,
                      std::vector<std::string>& seen) {
        // Counts steps of 0.2 seconds since the type of the window last changed. At 15, after
        // about 3 seconds, the cross is tried; from 30 on, after about 6 seconds, the accepting
        // buttons are tried at each step. The loop as a whole ends after 600 steps, which is 120
        // seconds of play.
        int stepsAtWindow = 0;
        for (int step = 0; step < 600 && !lastGreeting.WasShown(); ++step) {
            Play(0.2);
            // The merge board interrupts the chain. The caller then wins another level to continue
            // it.
            if (game->states.State() == GameState::Merge) return LeaveBoard();
            const auto* window = game->ui.Windows->Served();
            // Windows of the same type in a row are listed once, and share one count of steps.
            if (window && (seen.empty() || seen.back() != window->Type()))
                seen.push_back(window->Type()), stepsAtWindow = 0;
            if (window) close();
            FollowHands();
            if (++stepsAtWindow == 15) TryTouch({"closeButton", "quitButton"});
            if (stepsAtWindow < 30) continue;
            TryTouch({"Dim", "claimButton", "acceptButton", "continueButton"});
        }
    }
};

TEST_F(Greetings, NextWindowFollowsHoweverTheyAreClosed) {
    // Read once, so that each way of closing starts from the same progress.
    const std::string save = ReadSaveFile();
    const std::map<std::string, std::function<void()>> waysToClose{
        {"by the cross",
         [this] {
             TryTouch({"closeButton", "quitButton"});
         }},
        {"by the back button", [this] { game->ui.UiInput->OnBackButtonPressed.Raise(); }},
        {"by a touch beside them", [this] { TryTouch("Dim"); }}};
    for (const auto& [name, close] : waysToClose) {
        SCOPED_TRACE(name);
        Kill(save);
        // Kill() has started another game, so the feature has to be added again in each round.
        const auto& lastGreeting = game->features.AddFeature<LastGreeting>();
        game->features.TryActivate([] {});
        Play(1);
        std::vector<std::string> seen;
        // A visit may end early at the merge board, so up to four levels are won until the chain
        // has reached its end.
        for (int level = 0; level < 4 && !lastGreeting.WasShown(); ++level) {
            game->match3.AwardCurrentLevelCompletionReward(0, 0);
            game->CurrentHome->Enter(GameState::Match3);
            GoThroughAll(lastGreeting, close, seen);
        }
        EXPECT_TRUE(lastGreeting.WasShown()) << "nothing followed these windows: " << testing::PrintToString(seen);
        // Guards against a chain that is nearly empty, which would prove nothing about closing
        // windows.
        EXPECT_GT(seen.size(), 3u);
        Play(2);
        CloseWindows();
        Play(5);
        EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing()) << "after the last window the player must be free";
    }
}

/// A new room, a cup and a piggy bank have news on the same visit.
struct ThreeGreetings : GameWithFeatures {
    ThreeGreetings() : GameWithFeatures({"AnnouncementConfig", "LeaderboardsConfig", "MoneyBoxConfig"}, 3) {
        SetClock(Base::DateTime(2026, 12, 21, 9)); // a Monday morning
        game->progress.SetLevelNumber(50);
        game->meta.ChangeCurrentRoom(RoomType::Kitchen10);
        ComeHome();
    }
    bool IsOpen(const char* window) const { return game->ui.FindActiveFrame(window); }
};

// Follows the chain through its three windows: each must be gone, with its animation or message,
// before the next one opens.
TEST_F(ThreeGreetings, DoNotHideWhatIsLeftOfTheLastOne) {
    Play(2);
    Touch("continueButton");
    Play(0.5);
    EXPECT_TRUE(IsOpen("AnnouncementWindow")) << "the window must stay until its cards have reached the tasks button";
    Play(1);
    ASSERT_TRUE(IsOpen("KingsCupStartWindow"));
    // The network is cut just before the touch, so that the play button leads to the message and
    // not to a level.
    app.web.SetReachability(Engine::Reachability::None);
    Touch("playButton");
    Play(1.5);
    const auto& text = *game->CurrentHome->Screen()->Object().FindDescendant("noInternetText");
    EXPECT_EQ(text.Get<Engine::Text>()->Alpha(), 1);
    EXPECT_FALSE(game->ui.IsCovered()) << "no window may hide that there is no internet";
    // The message has had its time, and the chain goes on with the last window.
    Play(2);
    EXPECT_TRUE(IsOpen("MoneyBoxMainWindow"));
}

} // namespace
