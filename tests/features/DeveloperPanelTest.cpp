/*
 * Drives the developer panel as a developer would and checks what each choice does to the running
 * game. Find looks up a button by its text, and Press clicks it, opening the panel first if
 * needed, so the tests read as lists of menu lines. Each Press also lets half a second pass and
 * counts its clicks, which the last test uses to limit the effort for one event. Tests that start
 * something longer play some seconds more before they look at the state.
 */
#include "developer/DeveloperPanel.h"

#include "app/configs/Environment.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "developer/FeatureCommands.h"
#include "engine/files/Preferences.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/window/Screen.h"
#include "features/merge/MergeFeatureController.h"
#include "match3/screen/host/LevelPlayer.h"
#include "merge/board/MergeController.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "minigames/framework/Minigame.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

using namespace Dodi;

/// Fixture with the developer panel, whose buttons are pressed by their texts.
struct DevelopersGame : GameWithFeatures {
    // Optional, so that it can be made after the setting is on and destroyed while the game that
    // it was given still exists.
    std::optional<DeveloperPanel> panel;
    int touches = 0;

    DevelopersGame() : GameWithFeatures({}, 0) {
        EnvironmentSettings::Instance().isCheatPanelEnabled = true;
        panel.emplace(*game);
    }
    ~DevelopersGame() override {
        // The panel goes first, before the setting is turned off and before the base class takes
        // down the game. The setting is shared by the whole process, so it must not stay on for
        // other tests.
        panel.reset();
        EnvironmentSettings::Instance().isCheatPanelEnabled = false;
    }

    /// Returns the button that has this text, or whose first line is this text. Null if there is none.
    Engine::Button* Find(const std::string& line) const {
        for (auto* button : app.scenes.FindAll<Engine::Button>()) {
            // "Bowl" finds "Bowl" and "Bowl\nsecond line", but not "Bowls". All buttons of the
            // scenes are searched, also those of the game, and the first match wins.
            const std::string& name = button->Object().Name();
            if (name == line || name.starts_with(line + "\n")) return button;
        }
        return nullptr;
    }
    /// Presses a button of the panel, and opens the panel first if a window of the game has closed it.
    void Press(const std::string& line) {
        // The choice between one click and two is made once, before the first click. Each button
        // is then looked up anew, as "Dev" must have opened the panel before the line can be
        // found.
        for (const auto& text : Find(line) ? std::vector{line} : std::vector<std::string>{"Dev", line}) {
            auto* button = Find(text);
            ASSERT_TRUE(button) << "There is no button " << text;
            ++touches;
            // Raises the event directly, without a pointer, so a button works here even if
            // something covers it or it is scrolled out of sight.
            button->Clicked.Raise();
            Play(0.5);
        }
    }
};

TEST_F(DevelopersGame, FiveClicksOnTheUpperEdgeOpenThePanel) {
    const Base::Vector2 screen = app.screen.Size();
    app.input.MoveMouse({screen.x * 0.7f, screen.y - 5});
    for (int click = 1; click <= 5; ++click) {
        // Checked before each click, so the panel must still be closed after four.
        EXPECT_FALSE(Find("Features…")) << click;
        app.input.PressMouse();
        // Press and release get a frame each, so that the game sees both.
        app.RunFrame(0.1);
        app.input.ReleaseMouse();
        app.RunFrame(0.1);
    }
    EXPECT_TRUE(Find("Features…"));
}

TEST_F(DevelopersGame, PausedGameSchedulesATestNotification) {
    auto& scheduled = Modules::General::SystemNotifications::Instance().Scheduled;
    // Counts between pause and resume, as the notifications are scheduled on pausing. Each call is
    // one full pause.
    const auto countTests = [&] {
        app.Paused.Raise();
        const auto count = std::ranges::count(scheduled, "Test notification text",
                                              &Modules::General::NotificationData::notificationText);
        app.Resumed.Raise();
        return count;
    };
    Press("Services…");
    Press("In an hour");
    EXPECT_EQ(countTests(), 1);
    EXPECT_EQ(countTests(), 1) << "the second pause must schedule one test notification, too";
    Press("Cancel these");
    EXPECT_EQ(countTests(), 0);
}

TEST_F(DevelopersGame, RoomsCanBeChangedAndQuestsRepeated) {
    const auto completedQuests = [this] { return game->meta.Quests().Completed().size(); };
    game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    // One quest is complete from the start, so completing another gives two. Reopening must bring
    // this back to one.
    ASSERT_EQ(completedQuests(), 2u);
    Press("Rooms…");
    Press("Reopen the last task");
    Play(3);
    EXPECT_EQ(completedQuests(), 1u);
    const Dodi::RoomType next = game->meta.GetNextRoomType();
    Press(std::string(Base::NameOf(next)));
    Play(3);
    EXPECT_EQ(game->meta.CurrentRoomType(), next);
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(DevelopersGame, ListsOpenAtTheLastChoice) {
    std::vector<std::string> levels;
    for (const auto& chain : game->levels.Levels().Chains())
        for (const auto& level : chain->Levels()) levels.push_back(level.Uid());
    // Being in the list is not enough: the entry must lie between the lower and the upper edge of
    // the screen, so the list has to be scrolled to it.
    const auto expectToSee = [this](const std::string& level) {
        Press("Levels…");
        ASSERT_TRUE(Find(level));
        const float height = Find(level)->Object().Position().y;
        EXPECT_GT(height, 0);
        EXPECT_LT(height, app.screen.Size().y);
        Press("Back");
    };
    game->match3.SetCurrentLevel(levels.at(levels.size() / 2));
    expectToSee(levels.at(levels.size() / 2)); // the list must open at the current level, as nothing was chosen before
    // Stands for an earlier choice in the list. The current level is still the middle one, so this
    // also checks that the last choice comes first.
    app.preferences.SetText("DropdwnHelper_Levels", levels.back());
    expectToSee(levels.back());
}

TEST_F(DevelopersGame, CraftIsChosenBeforeItStarts) {
    ComeHome();
    for (const char* line : {"Crafts and repairs…", "Pottery", "Bowl"}) Press(line);
    EXPECT_EQ(game->states.State(), GameState::Design) << "a choice must not start the craft yet";
    Press("Start");
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Quon);
    auto* craft = app.scenes.Find<QuonMinigames::Minigame>();
    ASSERT_TRUE(craft);
    EXPECT_EQ(craft->Result().EnvironmentID, "Bowl");
}

/// Commands must work also while a feature shows something.
TEST_F(DevelopersGame, AllCommandsCanBeGivenAtAnyTime) {
    game->progress.SetLevelNumber(83);
    ComeHome();
    for (auto& feature : game->features.Features()) {
        SCOPED_TRACE(feature->FeatureName());
        feature->ForceStart();
        Play(0.5);
        // Windows are not closed between two commands, so each command meets whatever the feature
        // and the commands before it have left open.
        for (const DeveloperCommand& command : feature->DeveloperCommands()) {
            command.Do();
            Play(0.1);
        }
        CloseWindows();
    }
    ComeHome();
    EXPECT_TRUE(game->CurrentHome);
}

TEST_F(DevelopersGame, MissingBoardOrTutorialIsHarmless) {
    game->progress.SetLevelNumber(70);
    ComeHome();
    auto& merge = *game->features.FindFeature<MergeFeatureController>();
    merge.ForceStart();
    Play(0.5);
    CloseWindows();
    // The name is changed in place inside the loaded config, so the real one is kept and put back
    // before the board is opened below.
    auto& board = const_cast<std::string&>(merge.CurrentEvent()->Config.Board);
    const std::string shippedBoard = std::exchange(board, "merge/Nowhere");
    Press("Merge boards…");
    for (const auto& empty : {board, std::string("TestLevel3")}) { // a missing board, and one without cells
        Press(empty);
        EXPECT_EQ(game->states.State(), GameState::Design) << empty;
    }
    board = shippedBoard;
    // Must happen before the switch to Merge, so that the board starts without any tutorials.
    app.content.Load<MergeGame::MainConfig>("merge/MainConfig")->Tutorials = nullptr;
    game->states.SwitchToState(GameState::Merge);
    Play(3);
    ASSERT_EQ(game->states.State(), GameState::Merge);
    for (const char* command : {"Cheats…", "End all tutorials"}) Press(command);
    auto& mergeGame = *app.scenes.Find<MergeGame::MergeController>();
    EXPECT_FALSE(mergeGame.Tutorials().HasActiveTutorial());
    Touch("Cheat");
    EXPECT_GT(mergeGame.Quests().PassedQuestsCount(), 0)
        << "the cheat must pass quests without the items that they need";
}

/// The pieces of a test board are unknown to other configs, so they must not get into the save.
TEST_F(DevelopersGame, TestBoardIsNotSaved) {
    game->progress.SetLevelNumber(70);
    ComeHome();
    auto& merge = *game->features.FindFeature<MergeFeatureController>();
    merge.ForceStart();
    Play(0.5);
    CloseWindows();
    Press("Merge boards…");
    Press("TestLevel1");
    Play(3);
    const auto hasGenerator = [this] {
        const auto& items = app.scenes.Find<MergeGame::MergeController>()->Board().ObjectsList();
        return std::ranges::any_of(items,
                                   [](auto& item) { return item->Type == MergeGame::ObjectType::DefaultSpawner; });
    };
    ASSERT_EQ(game->states.State(), GameState::Merge);
    // Shows that the test board has a generator at all. Otherwise its absence later would prove
    // nothing.
    EXPECT_TRUE(hasGenerator());
    LeaveBoard();
    game->states.SwitchToState(GameState::Merge);
    Play(3);
    ASSERT_EQ(game->states.State(), GameState::Merge);
    EXPECT_FALSE(hasGenerator());
    // Looks for the type as text in the whole save, which works only while the JSON has no space
    // after the colon.
    const std::string generator = "\"Type\":" + std::to_string(int(MergeGame::ObjectType::DefaultSpawner));
    EXPECT_EQ(game->storage.FormatJson().find(generator), std::string::npos);
}

TEST_F(DevelopersGame, AllEventsCanBeStartedFilledAndEnded) {
    std::vector<FeatureController*> events;
    for (auto& feature : game->features.Features()) // these features show what levels have brought to events
        if (dynamic_cast<IEndLevelAnimationPlayer*>(feature.get())) events.push_back(feature.get());
    // Guards against a filter that finds hardly any events, with which the loop would pass without
    // testing much.
    EXPECT_GE(events.size(), 15u);
    for (FeatureController* feature : events) {
        SCOPED_TRACE(feature->FeatureName());
        const auto* event = dynamic_cast<const IDeveloperEvent*>(feature);
        ASSERT_TRUE(event) << "the event must be an IDeveloperEvent, so that developers can fill and end it";
        EXPECT_FALSE(event->GetProgress().IsRunning);
        touches = 0;
        Press("Features…");
        Press(ShortNameOf(*feature));
        Press("Start");
        EXPECT_TRUE(event->GetProgress().IsRunning);
        CloseWindows();
        const int before = event->GetProgress().Points;
        // The first click need not bring a point, so up to three are allowed. The loop ends as
        // soon as the points change.
        for (int i = 0; i < 3 && event->GetProgress().Points == before; ++i) Press("+1");
        EXPECT_GT(event->GetProgress().Points, before);
        Press("End");
        Play(11); // some events end only after ten seconds
        EXPECT_FALSE(event->GetProgress().IsRunning);
        // Three clicks to start, up to three for points and one to end make seven. The other three
        // are left for opening the panel again after a window has closed it.
        EXPECT_LE(touches, 10);
        CloseWindows();
        // Two steps back undo the two choices, "Features…" and the event, so that the next event
        // begins from the top.
        Press("Back");
        Press("Back");
        Press("Dev");
    }
}
