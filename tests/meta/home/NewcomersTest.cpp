/*
 * Drives the complete game through a new player's first steps and checks which tutorial, window,
 * sound or lock is present at given moments. The tests change progress or currency, raise button
 * events directly, and then let game time pass, because the expected reactions appear only after
 * animations. State is read again after these waits. Where a restart matters, storage is flushed
 * or deleted before the game object is destroyed and opened again, which decides whether progress
 * survives.
 */
#include "app/configs/AbTestConfigs.h"
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/quests/QuestGraph.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "minigames/framework/Minigame.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {
namespace {

// Checks both sides of a boundary: at level number 52 neither the mark nor the tips may show, and
// at 53 both must.
TEST_F(WholeGame, TutorialLeadsToTheFirstBankLevel) {
    game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    const Tips& tips = game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial();
    const auto isMarked = [this] { return Screen().LevelButton().Object().FindChild("Robbery")->IsActive(); };
    game->progress.SetLevelNumber(52);
    Play(4); // until the chain of the level's button has broken
    EXPECT_FALSE(isMarked() || tips.IsShown());
    game->progress.SetLevelNumber(53);
    // Setting the number alone is not relied on here; the home is entered again, as if coming from
    // a level, before the new state is expected.
    game->CurrentHome->Enter(GameState::Match3);
    Play(5);
    EXPECT_EQ(Screen().State(), MetaScreenState::Robbery);
    EXPECT_TRUE(isMarked() && tips.IsShown());
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing())
        << "other windows must wait until the player has opened the level";

    Screen().OnLevelPressed.Raise();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("LevelBriefingRobbery"));
    // Closing the briefing without playing is enough to end the tutorial, while the mark on the
    // button has to stay.
    game->ui.Windows->Hide();
    Play(1);
    EXPECT_FALSE(tips.IsShown()) << "the tutorial must end when the player has opened the level";
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    EXPECT_TRUE(isMarked());
}

TEST_F(WholeGame, VoiceWelcomesThePlayerOnlyAfterOpeningARoom) {
    // Looks for the sound after every step of 0.05 seconds, 100 steps in total, since one look at
    // the end could miss a voice that has already finished. It always runs the full 5 seconds, so
    // a later call starts after that time.
    const auto isWelcomedWithin5Seconds = [this] {
        bool isHeard = false;
        for (int frame = 0; frame < 100; ++frame) {
            Play(0.05);
            for (const auto* sound : app.scenes.FindAll<Modules::Sound::AudioSourceWrapper>())
                isHeard |= sound->Object().Name() == "VoiceWelcome";
        }
        return isHeard;
    };
    // Leaves exactly one quest open: with 6 quests, the loop stops at 5 completed, because 5 + 1
    // is no longer less than 6. The last one goes through DoNextTask, so that the room is finished
    // the way a player would do it.
    const RoomQuests& quests = game->meta.Quests();
    while (quests.Completed().size() + 1 < quests.All().size()) game->meta.CompleteQuest(*quests.Current().at(0));
    game->currencies.AddSoftCurrency(9);
    DoNextTask();
    FinishRoom();
    Screen().OnNewPressed.Raise();
    EXPECT_TRUE(isWelcomedWithin5Seconds());
    // Coming back to the room from another tab must not repeat the welcome.
    for (const char* tab : {"BankScreen", "MetaScreen"}) {
        game->ui.Tabs->ShowTab(tab);
        EXPECT_FALSE(isWelcomedWithin5Seconds()) << tab;
    }
    for (const GameState state : {GameState::Match3, GameState::Design}) {
        game->states.SwitchToState(state);
        EXPECT_FALSE(isWelcomedWithin5Seconds()) << "after a level, the player knows the room already";
    }
}

TEST_F(WholeGame, StartFlowIsConfigurable) {
    // Starts as a new player with the given flow. Storage is deleted through the old game, so this
    // must come before the reset; the flow is set before Open, so that the new game starts with
    // it.
    const auto begin = [this](StartFlowFeature::StartFlowType flow) {
        if (game) game->storage.Delete();
        game.reset();
        app.content.Load<StartFlowFeature>("meta/StartFlowFeature")->FlowType = flow;
        Open(true);
        return game->states.State();
    };
    using enum StartFlowFeature::StartFlowType;
    EXPECT_EQ(begin(Match3), GameState::Match3);
    game->states.SwitchToState(GameState::Design);
    Play(3);
    game->progress.SetLevelNumber(2);
    // Without this flush, the level number might not reach the storage that the next game reads.
    // The configured flow is still Match3, yet a returning player must land in Design.
    game->storage.Flush();
    game.reset();
    Open();
    EXPECT_EQ(game->states.State(), GameState::Design);

    EXPECT_EQ(begin(SeveralMinigames), GameState::Quon) << "this flow must begin with a craft";
}

TEST_F(WholeGame, NewPlayerSeesOneTutorialAfterAnother) {
    game->storage.Delete();
    game.reset();
    Open(true);
    // Seconds that the bar was filling; times when the bar and the chain were last visible
    double fillingSeconds = 0, lastFilling = 0, lastLocked = 0;
    // Measures one period: fillingSeconds restarts at zero with each call, whereas lastFilling and
    // lastLocked carry over, so they can be compared after several calls. The chain is recorded
    // before the early continue, as it is also visible when the bar stands still.
    const auto watch = [&](double seconds) {
        fillingSeconds = 0;
        for (double time = 0; time < seconds; time += 0.05) {
            app.RunFrame(0.05);
            const auto* screen = game->ui.Tabs->Find<MetaScreen>("MetaScreen");
            if (screen && screen->LevelButton().Chain().Object().IsActive()) lastLocked = app.clock.Now();
            if (!screen || !screen->TasksButton().IsFilling()) continue;
            fillingSeconds += 0.05;
            lastFilling = app.clock.Now();
            EXPECT_FALSE(game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial().IsShown());
        }
    };
    app.scenes.Find<QuonMinigames::Minigame>()->Complete({});
    watch(14);
    // At 0.05 seconds a frame, 0.4 seconds are 8 frames; the tolerance of 0.06 accepts 7 to 9.
    EXPECT_NEAR(fillingSeconds, 0.4, 0.06) << "the bar must fill in 0.4 seconds, also after a craft";
    EXPECT_TRUE(game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial().IsShown());

    Screen().OnTasksPressed.Raise();
    Play(0.1);
    const auto& window = *game->ui.FindActiveFrame("TasksWindow");
    const auto& hand = *window.Object().FindDescendant("Finger");
    // Waits up to 4 seconds for the hand, but goes on as soon as it is live.
    for (int frame = 0; frame < 80 && !hand.IsLive(); ++frame) Play(0.05);
    EXPECT_TRUE(hand.IsLive() && window.Object().Get<Engine::CanvasGroup>()->IsInteractable());
    window.Object().FindDescendant("LivingRoom21.Clean")->FindChild("Button")->Get<Engine::Button>()->Clicked.Raise();
    app.RunFrame(0.05);
    // The hand must stay away for 39 frames after the click, nearly 2 seconds, not just vanish for
    // a moment.
    for (int frame = 1; frame < 40; ++frame) {
        EXPECT_FALSE(hand.IsLive()) << frame;
        app.RunFrame(0.05);
    }
    watch(10);
    while (Screen().LevelButton().Chain().Object().IsActive()) {
        OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Current().at(0));
        watch(10);
        // An assertion that ends the test, so a bar that fails to fill cannot keep this loop
        // running.
        ASSERT_NEAR(fillingSeconds, 0.4, 0.06);
    }
    // Compares the last sightings: a bar last filling at 20.0 and a chain last seen at 21.0 give
    // 1.0, which passes.
    EXPECT_GT(lastLocked - lastFilling, 0.9) << "the chain must be visible for about a second after the bar is full";
}

TEST_F(WholeGame, NewcomerReturnsToTheCurrentTutorial) {
    while (game->meta.Quests().Completed().size() < 2) DoNextTask();
    OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Find("LivingRoom21.Floor"));
    Play(2);
    const auto& button = Screen().TasksButton();
    for (int frame = 0; frame < 200 && !game->ui.IsShown(); ++frame) Play(0.05);
    game->ui.Tabs->ShowTab("SettingsScreen"); // while the stars still fly
    for (int frame = 0; frame < 40 && !button.IsFilling(); ++frame) Play(0.05);
    Play(0.5);
    // Nothing in this test switches back from the settings; the game itself must have returned to
    // the screen.
    EXPECT_EQ(game->ui.Tabs->Served(), &Screen());
    EXPECT_TRUE(Screen().LevelButton().Chain().Object().IsActive())
        << "the chain must break only when the player is back";
    Play(3);
    EXPECT_TRUE(game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial().IsShown());
}

TEST_F(WholeGame, NewcomerWithoutStarsMayPlayALevel) {
    // Leaves a balance of 1: from 5, it spends 4. The next task then uses up what is left, so no
    // further quest is affordable.
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency() - 1);
    EXPECT_TRUE(game->CurrentHome->Tutorials().IsLevelLocked());
    DoNextTask();
    ASSERT_EQ(game->meta.GetQuestsCountReadyToComplete(), 0);
    const Tips& tips = game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial();
    Play(5);
    EXPECT_TRUE(tips.IsShown());
    Screen().OnLevelPressed.Raise();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("Match3PromoBriefingWindow"));
    game->ui.Windows->Hide();
    Play(1);
    EXPECT_FALSE(tips.IsShown()) << "the tutorial must end when the window was closed";
}

TEST_F(WholeGame, TutorialContinuesAfterARestartOrALostLevel) {
    const auto isTutorialShown = [this] {
        // The screen may not be found, for instance right after a restart; that counts as no
        // tutorial.
        const auto* bar = game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen");
        return bar && bar->Tutorial().IsShown();
    };
    const auto restart = [this] {
        game->storage.Flush();
        game.reset();
        Open();
    };
    // Visits a level and returns without raising the level number, which to the home looks like a
    // loss.
    const auto lose = [this] {
        for (const GameState state : {GameState::Match3, GameState::Design}) {
            game->states.SwitchToState(state);
            Play(4);
        }
    };
    ASSERT_EQ(game->states.State(), GameState::Design);
    EXPECT_TRUE(isTutorialShown()) << "the tutorial must lead to the tasks";
    EXPECT_TRUE(Screen().LevelButton().Object().IsLive());
    Screen().OnLevelPressed.Raise();
    Play(0.5);
    EXPECT_FALSE(game->ui.Windows->Served()) << "the locked button must open nothing";
    restart();
    Play(5);
    EXPECT_TRUE(isTutorialShown());
    lose();
    EXPECT_TRUE(isTutorialShown());

    game->progress.SetLevelNumber(2);
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency() - 1);
    restart();
    EXPECT_TRUE(game->ui.FindActiveFrame("TasksWindow")) << "the tasks must open by themselves";
    lose();
    EXPECT_TRUE(game->ui.FindActiveFrame("TasksWindow"));
}

} // namespace
} // namespace Dodi
