/*
 * Checks before which levels a craft is offered and what counts as an answer to it. ComeToLevel()
 * goes home at a level and touches the craft's button, Briefing() tells whether the window opened,
 * and LeaveCraft() goes on from that window. The game remembers the answers, so the steps of the
 * first test build on each other.
 */
#include "features/minigamesincore/MinigamesInCore.h"

#include "app/economy/Currencies.h"
#include "engine/scene/Scenes.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaScreen.h"
#include "minigames/framework/Minigame.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

struct MinigamesInCore : GameWithFeatures {
    MinigamesInCore() : GameWithFeatures({"MinigamesInCoreConfig"}) {}

    BaseFrame* Briefing() { return Window<BaseFrame>("MiniGameBriefingWindow"); }
    void ComeToLevel(int level) {
        game->progress.SetLevelNumber(level);
        ComeHome();
        // Levels without a craft have no such button, hence TryTouch; Briefing() is then null.
        TryTouch("CraftWidget(Clone)");
        Play(0.5);
    }
    void LeaveCraft(bool isDone) {
        Touch("playButton");
        Play(5);
        // Needs the briefing to be open before, and five seconds for the craft's scene to appear.
        // The craft is ended by a direct call, without being played.
        auto& craft = *app.scenes.Find<QuonMinigames::Minigame>();
        if (isDone)
            craft.Complete({});
        else
            craft.Close();
        Play(6);
    }
};

TEST_F(MinigamesInCore, SomeLevelsStartWithACraft) {
    ComeToLevel(8);
    EXPECT_FALSE(Briefing());
    ComeToLevel(9);
    ASSERT_TRUE(Briefing());
    const int coins = game->currencies.GetHardCurrency();
    LeaveCraft(true);
    EXPECT_EQ(game->states.State(), GameState::Design);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "a craft before a level must pay nothing";
    ComeToLevel(9);
    EXPECT_FALSE(Briefing()) << "the same craft must not be offered again";

    ComeToLevel(15);
    Touch("closeButton");
    ComeToLevel(15);
    ASSERT_TRUE(Briefing()) << "closing the window must not count as an answer";
    Touch("skipButton");
    Play(0.5);
    ComeToLevel(15);
    EXPECT_FALSE(Briefing());

    ComeToLevel(21);
    LeaveCraft(false);
    ComeToLevel(21);
    EXPECT_FALSE(Briefing()) << "leaving the craft must count as skipping it";
}

TEST_F(MinigamesInCore, ButtonIsGoneWhenThePlayerReturnsFromTheWonLevel) {
    ComeToLevel(9);
    Touch("closeButton");
    // Looks the button up anew on each call, since the level in between replaces the home screen.
    const auto isButtonShown = [this] {
        const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("CraftWidget(Clone)");
        return button && button->IsLive();
    };
    ASSERT_TRUE(isButtonShown());
    PlayLevel();
    game->states.SwitchToState(GameState::Design);
    while (!game->CurrentHome || !game->CurrentHome->Screen()) Play(0.02);
    // The loop above runs in steps of 0.02 s, so this looks at the screen as soon as it exists. A
    // button that vanished a moment later would fail.
    EXPECT_FALSE(isButtonShown());
}

TEST_F(MinigamesInCore, Pictures) { TakePictures(); }

} // namespace
