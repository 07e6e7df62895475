/*
 * Runs the editor, the player of levels and the host together in a test application, and uses them
 * as a person would, with buttons, mouse and keys. The fixture finds buttons by their names, turns
 * cells into points on the screen, and lets frames pass after each action, since the screen reacts
 * while frames run. Results are read from the buttons and texts on the screen, from the running
 * game or from the files that the editor has written. Many tests begin by opening level 0016,
 * whose title button gets a star while it has unsaved changes. A test at the end saves pictures on
 * request.
 */
#include "base/Text.h"
#include "engine/app/Device.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Collider2D.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "match3/editor/DataForm.h"
#include "match3/editor/DeveloperEditor.h"
#include "match3/editor/EditorInput.h"
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/session/TutorialCheats.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/LevelsFolder.h"
#include "match3/tools/RenderStats.h"
#include "match3/tools/ToolPointer.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "puzzle/data/LevelData.h"
#include "sdk/RegisterSdk.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

#include <set>
#include <sstream>
#include <tuple>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// Notes the call in which the host of the whole game pays for a victory.
struct PayingHost final : MetaGame {
    using MetaGame::MetaGame;
    bool hasPaid = false;
    // The version of the base class isn't called, so hasPaid is all that this call leaves behind.
    void PredictCurrentLevelCompletionReward(int, int) override { hasPaid = true; }
};

/// Fixture: the level editor, whose buttons have Russian names.
///
///     Открыть, Сохранить, Сохранить как, Закрыть      open, save, save as, close
///     Новый, Создать, Сбросить, Папка                 new level, create, reset, folder
///     Играть, Отменить, Да, Нет                       play, undo or cancel, yes, no
///     Коробка, Коробка с динамитом, Стенка            tools for a box, a box with dynamite, a wall
///     Настроить элемент, Цвет, Цели, Ходы             configure an element, colour, goals, moves
///     Редактор пресетов, + Пресет, По умолчанию       editor for spawner presets, new preset, the default one
///     Редактор туториала, + Ход, Клетки, Свайп        editor for the guide, new move, cells, swipe
///     Место текста, Готово                            place of the text, done
///     Выключатель ячеек, Пролетаемая пустота          tools for cells, and for empty cells that pieces fly across
///     Случайный сид, Сид, Применить                   random seed, seed, apply
///     Вставить ниже, выше, слева                      insert a row below, above, a column on the left
struct EditorScreenTest : testing::Test {
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    // The value has no use of its own. Members are initialized in the order of their declaration,
    // so this field makes Register() run after app and services exist, and before sounds, host and
    // player are made.
    const bool isRegistered = Register();
    Modules::Sound::SoundManager sounds{app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24,
                                        true};
    PayingHost host{app.content.Load<MetaGameSettings>("match3/MetaGameSettings")};
    LevelPlayer player{sounds, LevelPlayer::Covers::ByLevelPlayer};
    // The host has to look up levels where the player does, so it gets a repository each time the
    // player's levels change. Declared after both, the connection ends before either of them is
    // destroyed.
    const Base::Connection levelsChange =
        player.LevelsChanged.Subscribe([this] { host.SetupLevelRepository(player.Levels(), "test"); });
    DeveloperTools tools{app.settings.dataFolder + "/replays"};
    DeveloperEditor editor{player, tools};
    bool isClosed = false;

    bool Register() {
        Modules::General::RegisterSdk(app.content);
        Match3Service::Register(app.content);
        app.scenes.Create("Game");
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        return true;
    }
    EditorScreenTest() {
        player.UseEditorLevels(EditorFolder());
        player.Tools = &tools;
    }

    // A test may end while a level runs, so it is stopped here, before the members that it uses
    // are destroyed.
    ~EditorScreenTest() override { player.Stop(); }

    void OpenEditor() {
        editor.Begin(host, "", [this] { isClosed = true; });
        Wait(0.1);
    }
    // The time is simulated: frames of 0.025 seconds run one after another without any real
    // waiting, so Wait(1) is about 40 frames.
    void Wait(double seconds) {
        for (double time = 0; time < seconds; time += 0.025) app.RunFrame(0.025);
    }
    /// Returns the topmost button of this name, or null.
    Engine::Button* Find(const std::string& name) {
        // Windows opened later come later in the list, so the search begins at its end. While a
        // form is open, "Сохранить" means the button of the form and not the one of the editor.
        const auto all = app.scenes.FindAll<Engine::Button>();
        const auto found =
            std::find_if(all.rbegin(), all.rend(), [&](auto* each) { return each->Object().Name() == name; });
        return found == all.rend() ? nullptr : *found;
    }
    // The button is pressed directly, so this doesn't tell whether something covers it; tests that
    // need to know use the mouse instead. A failed assertion ends this method, but not the test
    // that called it.
    void Press(const std::string& name) {
        Engine::Button* found = Find(name);
        ASSERT_TRUE(found) << name;
        found->Press();
        Wait(0.1);
    }
    /// Presses a button with the second mouse button.
    void Configure(const std::string& name) {
        // The button has to exist, and to have a ClickableObject.
        Find(name)->Object().Get<ClickableObject>()->RightMouseClick.Raise();
        Wait(0.1);
    }
    Base::Vector2 PositionOf(const std::string& name) {
        // The corners 0 and 2 lie opposite each other, so the point halfway between them is the
        // centre.
        const auto corners = Find(name)->Object().Rectangle()->WorldCorners();
        return ((corners[0] + corners[2]) * 0.5f).XY();
    }
    /// Drags one button onto another one.
    void Drag(const std::string& name, const std::string& to) {
        // Both positions are taken before the mouse is pressed, as buttons may move during the
        // drag.
        const Base::Vector2 from = PositionOf(name), offset = PositionOf(to) - from;
        app.input.MoveMouse(from);
        app.input.PressMouse(0);
        // Frames run between the steps, so that the screen sees a movement and not one jump to the
        // target.
        for (int step = 1; step <= 5; ++step) {
            app.input.MoveMouse(from + offset * (static_cast<float>(step) / 5));
            Wait(0.05);
        }
        app.input.ReleaseMouse(0);
        Wait(0.1);
    }
    std::shared_ptr<const LevelData> Stored(const std::string& level) const {
        // A repository made for this call reads the files in the folder, so the result shows what
        // was really saved, not what the editor holds in memory.
        const LevelRepository levels(
            std::make_shared<FileBasedRepositoryBackend>(app.settings.dataFolder + "/levels", false), LevelReader());
        return levels.TryFindLevel(level)->Data();
    }
    Base::Vector2 ScreenPoint(float x, float y) {
        // A cell's centre has whole numbers, so cell 0 reaches from -0.5 to 0.5. The point is
        // calculated anew at each call and so follows a camera that has moved.
        const Base::Vector3 point = app.scenes.Find<EditorInput>()->Object().LocalToWorld({x, y});
        return MainCamera::Instance()->Camera().WorldToScreen(point).XY();
    }
    /// Draws a line on the board with a button of the mouse. Points are in cells.
    void Draw(Base::Vector2 from, Base::Vector2 to, int button = 0) {
        app.input.MoveMouse(ScreenPoint(from.x, from.y));
        app.input.PressMouse(button);
        Wait(0.05);
        for (int step = 1; step <= 10; ++step) {
            // Ten small steps, each followed by a frame, keep the pointer from skipping cells on
            // lines as short as those in these tests.
            const Base::Vector2 point = from + (to - from) * (static_cast<float>(step) / 10);
            app.input.MoveMouse(ScreenPoint(point.x, point.y));
            Wait(0.025);
        }
        app.input.ReleaseMouse(button);
        Wait(0.1);
    }
    // A tap is a line without length. The button is down for about 0.3 seconds, while Hold keeps
    // it down for 1.1, long enough for a long press.
    void Tap(float x, float y, int button = 0) { Draw({x, y}, {x, y}, button); }
    void Hold(float x, float y, int button = 0) {
        app.input.MoveMouse(ScreenPoint(x, y));
        app.input.PressMouse(button);
        Wait(1.1);
        app.input.ReleaseMouse(button);
        Wait(0.1);
    }
    /// Starts the bot, wins the running level, and waits until the bot plays another one.
    void WinLevelWithBot() {
        Press("Cheats");
        Press("Bot");
        // The address of the won game is kept for comparison alone. The loop below gives the next
        // level up to 100 * 0.25 = 25 seconds to replace it.
        const auto* won = player.CurrentGame();
        player.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
        for (int i = 0; i < 100 && player.CurrentGame() == won; ++i) Wait(0.25);
        // These assertions end just this method, so callers wrap it in ASSERT_NO_FATAL_FAILURE to
        // stop as well.
        ASSERT_TRUE(player.CurrentGame());
        ASSERT_NE(player.CurrentGame(), won);
    }
};

auto CountBoxes(const Game& game) {
    // Counts cells and not boxes: a cell with more than one box counts once.
    return std::ranges::count_if(game.Board().AllCells(),
                                 [](const Cell& cell) { return cell.GetFirstObject<IBoxCellObject>(); });
}

/// Each piece needs a template to be visible, and an entry in the FeedbackTable to be heard.
TEST_F(EditorScreenTest, AllPiecesAreVisibleAndAudible) {
    // These are left out of both checks, for the picture and for the sound. Those in the second
    // list need no sound, but still a template.
    const std::set<std::string> helpers{"UserActionToken", "Slave", "MigratoryVoid", "GrowingIce",
                                        "BankObjective"}; // other objects show them
    const std::set<std::string> silent{"ColorlessRocketBullet",
                                       "SeekerTarget",
                                       "ColorlessColorlessSeekerInstance",
                                       "Portal",
                                       "Donut",
                                       "ArtifactReceiver",
                                       "BoxTargetDart",
                                       "DishWasherTargetDart",
                                       "BoosterBullet",
                                       "PvpEventNotification",
                                       "EventNotification",
                                       "VantorreNotification",
                                       "ColorBigBoxTarget",
                                       "BirdArtifactProjectile",
                                       "BeeProjectile",
                                       "Soda",
                                       "DynamiteBarrel",
                                       "ShootingRange", // its dart is heard
                                       "Coin"};         // its arrival is heard
    const auto feedback = app.content.Load<FeedbackTable>("match3/FeedbackTable");
    const auto rules = player.Rules();
    for (const auto* piece : rules->CellObjectFeatures) {
        const std::string id = piece->EntityType().Id;
        if (helpers.contains(id)) continue;
        EXPECT_TRUE(app.content.Load<Engine::SceneObject>("match3/CellObject" + id)) << id;
        EXPECT_TRUE(silent.contains(id) || feedback->pieces.contains(id)) << id;
    }
    // The loop has skipped this piece as a helper, although it has to be heard.
    EXPECT_TRUE(feedback->pieces.contains("GrowingIce"));
}

TEST_F(EditorScreenTest, DesignerEditsALevelPlaysItAndReturns) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    ASSERT_TRUE(Find("0016"));

    Press("Коробка");
    Tap(3, 6);
    EXPECT_TRUE(Find("0016 *")) << "an unsaved level has to be marked";
    // Sets four more boxes, in columns 1 to 4, next to the one from the tap.
    Draw({1, 7}, {4, 7});
    Press("Играть");
    Press("Нет"); // answers: don't save
    Wait(1);
    ASSERT_TRUE(player.CurrentGame());
    EXPECT_EQ(CountBoxes(*player.CurrentGame()->GetGame()), 0) << "the stored level has to be played, without the box";

    Press("Cheats");
    Press("Editor");
    EXPECT_FALSE(player.CurrentGame());
    Press("Отменить"); // undoes the end of the stroke, which is a step of its own
    Press("Отменить");
    EXPECT_TRUE(Find("0016 *"));
    Press("Сохранить");
    EXPECT_TRUE(Find("0016"));
    // Five boxes were set. The first undo took back the end of the stroke and the second its last
    // box, so four are left to be saved.
    EXPECT_EQ(CountBoxes(Game(player.Rules(), Stored("test/0016.bytes"))), 4);

    Press("Играть");
    Wait(1);
    ASSERT_TRUE(player.CurrentGame());
    const int money = host.Money();
    const auto* won = player.CurrentGame();
    player.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
    Wait(0.5);
    Press("backButton");
    // Gives the celebration up to 30 seconds to pass into the next level.
    for (int i = 0; i < 60 && player.CurrentGame() == won; ++i) Wait(0.5);
    EXPECT_FALSE(host.hasPaid);
    EXPECT_EQ(host.Money(), money) << "a trial pays nothing";
    EXPECT_EQ(CountBoxes(*player.CurrentGame()->GetGame()), 0) << "the next level has to follow, without boxes";
    // The game was started by the editor, so leaving it leads back there, and isClosed stays
    // false.
    player.CurrentGame()->Quit();
    Wait(3);
    EXPECT_FALSE(isClosed);
    EXPECT_TRUE(Find("0016")) << "the editor has to be open again";
    EXPECT_FALSE(app.The<TutorialCheats>().IsEnabled) << "guides have to stay off after the trial";
    Press("Закрыть");
    EXPECT_TRUE(isClosed);
}

/// Once the editor is open, it does not matter whether it was opened by itself or from a level.
TEST_F(EditorScreenTest, DesignerEditsTheRunningLevelPlaysItAndReturns) {
    host.SetCurrentLevel("test/0016.bytes");
    // The callback belongs to this call of Play, so isClosed tells here when the player is left as
    // a whole. Changing between the level and the editor must not set it.
    player.Play(host, false, [this] { isClosed = true; });
    Wait(1);
    Press("Cheats");
    Press("Editor");
    Press("Коробка");
    Tap(3, 6);
    Press("Играть");
    Press("Нет"); // answers: don't save
    Wait(1);
    ASSERT_TRUE(player.CurrentGame());
    // The button is found without opening the cheats first.
    Press("Editor");
    EXPECT_FALSE(isClosed);
    EXPECT_TRUE(Find("0016 *")) << "the editor has to be open again, with the unsaved box";

    Press("Играть");
    Press("Нет");
    Wait(1);
    player.CurrentGame()->Quit();
    Wait(3);
    EXPECT_FALSE(isClosed);
    Press("Закрыть");
    Press("Нет");
    EXPECT_TRUE(isClosed);
}

TEST_F(EditorScreenTest, TestedLevelStaysATestWhenCheatsChangeTheLevel) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Играть");
    Wait(1);
    const int money = host.Money();
    Press("Cheats");
    Press("Next");
    Wait(1);
    const auto* won = player.CurrentGame();
    // The cheat has moved on from 0016 to 0017. Winning this one has to lead to 0018, still
    // without pay, as the trial isn't over.
    ASSERT_EQ(won->SessionData()->LevelUid(), "test/0017.bytes");
    player.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
    Wait(0.5);
    Press("backButton");
    for (int i = 0; i < 60 && player.CurrentGame() == won; ++i) Wait(0.5);
    EXPECT_EQ(player.CurrentGame()->SessionData()->LevelUid(), "test/0018.bytes");
    EXPECT_EQ(host.CurrentLevelData().LevelUid, "test/0018.bytes")
        << "the host has to know the current level, whose background it shows";
    EXPECT_EQ(host.Money(), money);
    EXPECT_TRUE(Find("Next")) << "the cheats are still open";
}

TEST_F(EditorScreenTest, CheatsChangeTheLevelAndReplaysReturnToTheirs) {
    host.SetCurrentLevel("test/0016.bytes");
    player.Play(host, false, [this] { isClosed = true; });
    Wait(1);
    EXPECT_TRUE(player.CurrentGame()->GetGame()->IsCheatMode());
    Press("Cheats");
    Press("Next");
    EXPECT_EQ(player.CurrentGame()->SessionData()->LevelUid(), "test/0017.bytes");
    EXPECT_EQ(host.CurrentLevelData().LevelUid, "test/0017.bytes");
    EXPECT_TRUE(app.The<RenderStats>().IsRunning()) << "the panel of the new level has to show the numbers";
    Press("Cheats"); // in the new level the panel is closed
    Press("Restart");
    EXPECT_EQ(player.CurrentGame()->SessionData()->LevelUid(), "test/0017.bytes");

    Press("Cheats");
    Press("Save the replay");
    Press("Replays…");
    Press("Custom Replays");
    Press("Load");
    EXPECT_FALSE(player.CurrentGame());
    Press("Replays…"); // loads another replay
    Press("Custom Replays");
    Press("Load");
    Press("Play");
    // The button keeps its name "Play" in the scene while its text changes, so the text tells
    // whether the replay is running. Jumping ahead below has to stop it.
    EXPECT_EQ(Find("Play")->Object().GetBelow<Engine::Text>()->GetText(), "Pause");
    Press("100 »");
    EXPECT_EQ(Find("Play")->Object().GetBelow<Engine::Text>()->GetText(), "Play");
    Press("Play from here");
    // A game that is continued from a replay has to allow cheats again, or the panel used next
    // would be missing.
    EXPECT_TRUE(player.CurrentGame()->GetGame()->IsCheatMode());
    Press("Cheats");
    Press("Replays…");
    Press("Custom Replays");
    Press("Load");
    EXPECT_FALSE(isClosed);
    Press("Close");
    EXPECT_TRUE(isClosed);
}

TEST_F(EditorScreenTest, ReplayOfAVictoryIsCelebrated) {
    host.SetCurrentLevel("test/0016.bytes");
    player.Play(host, false, {});
    Wait(1);
    const auto waitForCelebration = [this] {
        // Waits up to 10 seconds for the button that comes with the celebration.
        for (int i = 0; i < 40 && !Find("backButton"); ++i) Wait(0.25);
        EXPECT_TRUE(Find("backButton"));
    };
    Press("Cheats");
    Press("Win");
    waitForCelebration();
    Press("Save the replay");
    Press("Replays…");
    Press("Custom Replays");
    Press("Load");
    // The button of the first celebration has to be gone, or the second wait would succeed at once
    // and prove nothing.
    EXPECT_FALSE(Find("backButton"));
    Press("Play");
    waitForCelebration();
}

TEST_F(EditorScreenTest, ShowsEachLevelOfTheGame) {
    OpenEditor();
    Press("Открыть");
    // The format fills up with zeros to four digits, so level 16 is "0016". The walk begins at the
    // last level and goes back one at a time, which visits each of them.
    Press(Base::Format("{0:D4}", host.CountLevels()));
    for (int number = host.CountLevels(); number > 0; --number) {
        ASSERT_TRUE(Find(Base::Format("{0:D4}", number))) << number;
        Press("<");
    }
}

TEST_F(EditorScreenTest, OpensTheLastPlayedLevel) {
    host.SetCurrentLevel("test/0016.bytes");
    OpenEditor();
    EXPECT_TRUE(Find("0016"));
    EXPECT_FALSE(Find("0016 *"));
    Press("Открыть");
    // Asks what a pointer at the centre of the entry would hit. An entry that is scrolled out of
    // sight exists as a button, but fails here.
    EXPECT_TRUE(Engine::Hand::CanPress(Find("0016")->Object(), PositionOf("0016")))
        << "the open level has to be visible in the long list";
}

TEST_F(EditorScreenTest, StrokeReachesTheCellsUnderThePointer) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Коробка");
    app.input.MoveMouse(ScreenPoint(1, 6));
    app.input.PressMouse(0);
    Wait(0.05);
    // The pointer jumps across five columns within one frame, unlike in Draw. Boxes are expected
    // at both ends and not in between, where the pointer was never seen.
    app.input.MoveMouse(ScreenPoint(6, 6));
    Wait(0.05);
    app.input.ReleaseMouse(0);
    Wait(0.1);
    Press("Играть");
    Press("Да"); // what is saved is played
    Wait(1);
    const Board& board = player.CurrentGame()->GetGame()->Board();
    for (int x = 1; x <= 6; ++x)
        EXPECT_EQ(bool(board.GetCell({x, 6})->GetFirstObject<IBoxCellObject>()), x == 1 || x == 6) << "column " << x;
}

TEST_F(EditorScreenTest, StrokeDrawsWallsAlongALine) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Стенка");
    // The line rises from 3.4 to 3.8 and so passes 3.5, the edge between rows 3 and 4. Although it
    // isn't straight, the walls have to lie on this one edge, one for each column from 2 to 5.
    Draw({2, 3.4f}, {5, 3.8f});
    EXPECT_TRUE(Find("0016 *"));
    Press("Играть");
    Press("Да"); // what is saved is played
    Wait(1);
    const auto borders = player.CurrentGame()->GetGame()->Board().AllBorders();
    std::vector<BorderPosition> walls;
    for (const Border& border : borders)
        if (!border.Objects().IsEmpty()) walls.push_back(border.Position());
    EXPECT_THAT(walls, testing::ElementsAre(BorderPosition{2, 8}, BorderPosition{3, 8}, BorderPosition{4, 8},
                                            BorderPosition{5, 8}));
}

TEST_F(EditorScreenTest, PiecesCanBeDraggedIntoSpawnerPresets) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Configure("Редактор пресетов");
    Drag("Egg", "По умолчанию");
    Press("Egg");                      // a press adds one, too
    // After the drag and the press the preset holds two eggs, and the list ends with the button
    // they came from. Index 1 is therefore the second egg of the preset.
    std::vector<Engine::Button*> eggs; // first those in the preset
    for (auto* each : app.scenes.FindAll<Engine::Button>())
        if (each->Object().Name() == "Egg") eggs.push_back(each);
    eggs.at(1)->Press(); // lets the user type its number
    Wait(0.1);
    const auto fields = app.scenes.FindAll<Engine::TextField>();
    const auto number = std::ranges::find_if(fields, &Engine::TextField::IsFocused);
    ASSERT_NE(number, fields.end());
    EXPECT_EQ((*number)->Text(), "100");
    (*number)->SetText("-");
    EXPECT_EQ((*number)->Text(), "100");
    const auto type = [this](const char* letter) {
        app.input.TypeText(letter);
        Wait(0.1);
    };
    type("4");
    type("2");
    EXPECT_EQ((*number)->Text(), "42");
    // Two presses delete both digits of 42 and leave the field empty.
    for (int i = 0; i < 2; ++i) {
        app.input.PressKey(Engine::Key::Backspace);
        app.input.ReleaseKey(Engine::Key::Backspace);
        Wait(0.1);
    }
    type("7");
    EXPECT_EQ((*number)->Text(), "7") << "the number shown for an empty text must not become a part of it";
    eggs.at(1)->Object().Get<ClickableObject>()->RightMouseClick.Raise(); // removes it
    Wait(0.1);
    Press("Сохранить");
    Press("Играть");
    Press("Да"); // what is saved is played
    Wait(1);
    std::vector<std::string> kinds;
    const Board& board = player.CurrentGame()->GetGame()->Board();
    for (auto& chance : board.GetComponent<IGlobalEmitConfigureBoardComponent>()->DefaultPreset().Chances)
        kinds.emplace_back(chance->ObjectPattern->TypeId());
    // Of the two eggs added, one was removed. The other one follows the four pieces that the
    // preset had before.
    EXPECT_EQ(std::ranges::count(kinds, "Egg"), 1);
    EXPECT_EQ(kinds.size(), 5u);
    EXPECT_EQ(kinds.back(), "Egg");
}

TEST_F(EditorScreenTest, PiecesForPresetsLookDifferent) {
    OpenEditor();
    Configure("Редактор пресетов");
    std::set<const Engine::Sprite*> icons;
    // Goes up from one piece to the window's canvas, and down again to all its buttons. Inserting
    // fails if another piece has the same picture, and buttons without an icon don't count.
    for (auto* piece : Find("Egg")->Object().GetAbove<Engine::Canvas>()->Object().GetAllBelow<Engine::Button>())
        if (const auto* icon = piece->Object().FindChild("Icon"))
            EXPECT_TRUE(icons.insert(icon->Get<Engine::Image>()->GetSprite().get()).second) << piece->Object().Name();
    EXPECT_GT(icons.size(), 20u);
}

TEST_F(EditorScreenTest, RightClickOpensTheMenuOfACell) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    // Column 0 begins at -0.5, so this point lies just left of the board. The left button does
    // nothing there, and the right one opens the menu.
    const float besideBoard = -0.8f;
    Tap(besideBoard, 3);
    EXPECT_FALSE(Find("Вставить ниже"));
    Tap(besideBoard, 3, 1);
    EXPECT_TRUE(Find("Вставить ниже"));
    app.input.BeginTouch(1, ScreenPoint(3, 8.8f)); // a finger's tap opens the menu, as it has no second button
    Wait(0.05);
    app.input.EndTouch(1, ScreenPoint(3, 8.8f));
    Wait(0.1);
    EXPECT_TRUE(Find("Вставить слева"));

    Press("Коробка");
    // A plain press must not open the window; it takes the right button, which Configure stands
    // for.
    Press("Редактор пресетов");
    EXPECT_FALSE(Find("+ Пресет"));
    Configure("Редактор пресетов");
    EXPECT_TRUE(Find("+ Пресет"));
}

TEST_F(EditorScreenTest, PressesOnTheBoardAreDistinguished) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Стенка");
    // The height 6.4 is close to the edge between rows 6 and 7 at 6.5, where the tool for walls
    // would act.
    Hold(3, 6.4f);
    EXPECT_TRUE(Find("0016")) << "a long press on a border must not change the level";
    const auto storedBoxes = [this] {
        Press("Сохранить");
        return CountBoxes(Game(player.Rules(), Stored("test/0016.bytes")));
    };
    Press("Коробка");
    Draw({3, 6}, {4, 6});
    Tap(3, 6, 2);
    Hold(3, 6, 1);
    EXPECT_EQ(storedBoxes(), 2) << "neither the middle button nor a long press of the right one removes a box";
    Press("Коробка");
    // A long press of the left button removes the box, so one of the two is left.
    Hold(3, 6);
    EXPECT_EQ(storedBoxes(), 1);

    Press("Настроить элемент");
    Press("Закрыть");
    EXPECT_FALSE(isClosed) << "the editor has to ask before it closes, also after undone changes";
    Press("Нет");
    EXPECT_TRUE(isClosed);
}

TEST_F(EditorScreenTest, FoldersCannotBeChosenOnAPhone) {
    const auto hasFolder = [this] {
        Press("Открыть");
        EXPECT_TRUE(Find("Сбросить")) << "the button for the player's own level is missing";
        // The button carries the path in its name, so it is found just if the folder is offered.
        // The list is opened anew at each call and so follows the platform that is set in between.
        const bool isShown = Find("Папка: " + app.settings.dataFolder + "/levels");
        Press("Закрыть");
        return isShown;
    };
    OpenEditor();
    EXPECT_TRUE(hasFolder());
    app.device.platform = Engine::PlatformKind::Android;
    EXPECT_FALSE(hasFolder());
}

TEST_F(EditorScreenTest, ListShowsLevelsOfOtherPrograms) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    const std::string level = Engine::Files::Read(app.settings.contentFolder + "/levels/test/0001.bytes").value();
    // The file is written past the editor while it is open, so the list has to look into the
    // folder each time it opens.
    Engine::Files::Write(app.settings.dataFolder + "/levels/test/copied.bytes", level);
    Press("Открыть");
    Press("copied");
    EXPECT_TRUE(Find("copied")) << "the editor has to open the new level";
    Press("Играть");
    EXPECT_EQ(host.CurrentLevelData().LevelUid, "test/copied.bytes");
}

TEST_F(EditorScreenTest, SeedTakesEffectWhenApplied) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Случайный сид");
    const auto fields = app.scenes.FindAll<Engine::TextField>();
    const auto field = std::ranges::find(fields, "Сид:", [](auto* each) { return each->Object().Name(); });
    ASSERT_NE(field, fields.end());
    // Each case starts from the text that the one before has left. Too many digits and a letter
    // are refused and keep 42, an empty text is shown as 0, and 77 is the seed that stays for the
    // check below.
    for (auto& [typed, shown] : {std::pair("42", "42"), {"123456", "42"}, {"4x", "42"}, {"", "0"}, {"77", "77"}}) {
        (*field)->SetText(typed);
        EXPECT_EQ((*field)->Text(), shown);
    }
    // The first round saves without applying, and the stored level must not have the seed yet. The
    // second one applies it first.
    for (const bool isApplied : {false, true}) {
        if (isApplied) Press("Применить");
        Press("Сохранить");
        EXPECT_EQ(Stored("test/0016.bytes")->GameData->SeedsList == std::vector{77}, isApplied);
    }
}

TEST_F(EditorScreenTest, FormStaysOpenUntilTheLevelChanges) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Коробка");
    Tap(3, 6);
    // The editor has a button of this name, and so has each open form, so the number rises by one
    // when a form opens.
    const auto countForms = [this] {
        return std::ranges::count(app.scenes.FindAll<Engine::Button>(), "Сохранить",
                                  [](auto* each) { return each->Object().Name(); });
    };
    const auto withoutForm = countForms();
    Configure("Цели");
    EXPECT_EQ(countForms(), withoutForm + 1);
    using Engine::Key;
    const auto modifiers = {Key::LeftControl, Key::LeftShift};
    // No frame runs between the two shortcuts, so each press of the key has to count by itself;
    // looking once per frame at which keys are down would miss them.
    for (int steps = 0; steps < 2; ++steps) { // undoes the end of the stroke, then the box, both in one long frame
        for (const Key key : modifiers) app.input.PressKey(key);
        app.input.PressKey(Key('z'));
        app.input.ReleaseKey(Key('z'));
        for (const Key key : modifiers) app.input.ReleaseKey(key);
    }
    Wait(0.1);
    EXPECT_TRUE(Find("0016")) << "after undoing all steps, the level isn't marked as changed";
    EXPECT_EQ(countForms(), withoutForm + 1);
    Press(">");
    EXPECT_EQ(countForms(), withoutForm);
}

TEST_F(EditorScreenTest, ListReturnsToItsPlaceAfterAChoice) {
    ToolWindow form("Form", {}, {600, 400});
    const auto fill = [&](int rows) {
        for (int i = 0; i < rows; ++i) form.AddLine(std::to_string(i));
    };
    form.Show(true);
    fill(30);
    Wait(0.1);
    auto& list = *form.Area().Object().GetBelow<Engine::ScrollView>();
    list.SetPosition(Engine::Axis::Vertical, 0.25f);
    // Remembers the position 0.25 and returns a function that restores it. The new page then has
    // to start at 1 instead of where the old one stood.
    const auto scrollBack = form.BeginPage();
    fill(100);
    Wait(0.1);
    EXPECT_NEAR(list.Position(Engine::Axis::Vertical), 1, 0.01);
    form.Clear();
    fill(30);
    // The same 30 rows are back, so 0.25 means the same place again.
    scrollBack();
    Wait(0.1);
    EXPECT_NEAR(list.Position(Engine::Axis::Vertical), 0.25, 0.01);
}

TEST_F(EditorScreenTest, OpenWindowsAreSavedWithTheLevel) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Configure("Цели");
    const auto fields = app.scenes.FindAll<Engine::TextField>();
    const auto moves =
        std::ranges::find(fields, "Ходов до поражения:", [](auto* each) { return each->Object().Name(); });
    ASSERT_NE(moves, fields.end());
    (*moves)->Focus();
    app.input.TypeText("77"); // replaces the old number
    Wait(0.1);
    // The form's own button for saving wasn't pressed. The typed number still has to count as a
    // change, so that the editor asks, and has to be in the file after the answer.
    Press(">");
    Press("Да"); // answers: save the changes
    const Game saved(player.Rules(), Stored("test/0016.bytes"));
    EXPECT_EQ(saved.Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToLose()[0]->InitialValue(), 77);

    Configure("Редактор пресетов");
    Press("+ Пресет");
    app.Quitting.Raise(); // as when the window is closed
    Wait(0.1);
    // The new preset was in the open window only. The star shows that it has reached the level
    // before the program ends.
    EXPECT_TRUE(Find("0017 *"));
}

TEST_F(EditorScreenTest, PanelsLeaveTheBoardFreeWhenTheWindowGetsNarrower) {
    app.screen.SetSize({1920, 1080});
    OpenEditor();
    Press("Открыть");
    Press("0016");
    app.screen.SetSize({960, 1010});
    Wait(0.1);
    Press("Коробка");
    // The point is calculated for the new size. If a panel lay over the board there, it would
    // catch the tap, and the level would stay unmarked.
    Tap(3, 6);
    EXPECT_TRUE(Find("0016 *"));
}

TEST_F(EditorScreenTest, FormOfAnElementClosesWhenTheElementMoves) {
    OpenEditor();
    Press("Открыть");
    Press("0073");
    Press("Коробка с динамитом");
    // With this key held, a tap also opens the form of the element.
    app.input.PressKey(Engine::Key::LeftControl);
    Tap(3, 3);
    app.input.ReleaseKey(Engine::Key::LeftControl);
    EXPECT_TRUE(Find("Цвет #1"));
    const float besideBoard = -0.8f;
    Tap(besideBoard, 3, 1);
    // The menu belongs to row 3, where the element stands. A row above it becomes row 4 and moves
    // nothing here, while a row below it pushes the element from row 3 to 4, away from the cell of
    // its form.
    Press("Вставить выше");
    EXPECT_TRUE(Find("Цвет #1")) << "a row above the element does not move it";
    Press("Вставить ниже");
    EXPECT_FALSE(Find("Цвет #1"));
}

TEST_F(EditorScreenTest, InvalidNumbersCanBeCorrected) {
    ToolWindow form("Form", {}, {600, 400});
    int moves = 5;
    AddNumber(
        form, "Ходы", moves, [&](int typed) { return moves = typed; }, [] {});
    form.Show(true);
    Engine::TextField& field = *app.scenes.FindAll<Engine::TextField>().back();
    // A number is taken over when the field loses the focus. The letter O in "12O" stays visible
    // for correction but changes nothing, a blank at the end is cut off, and a blank alone brings
    // back the last valid number.
    for (auto& [typed, shown, expected] :
         {std::tuple("12O", "12O", 5), {"120", "120", 120}, {"26 ", "26", 26}, {" ", "26", 26}}) {
        field.Focus();
        field.SetText(typed);
        field.Unfocus();
        EXPECT_EQ(field.Text(), shown);
        EXPECT_EQ(moves, expected);
    }
}

TEST_F(EditorScreenTest, EachOfSeveralQuickClicksCounts) {
    ToolWindow form("Form", {}, {600, 400});
    int moves = 5;
    // The form is cleared and built again after each change, so the button under the pointer is a
    // new one for the next click. The function passes itself on, which is why it needs a variable
    // with a fixed type.
    const std::function<void()> draw = [&] {
        form.Clear();
        form.AddLine("");
        AddNumber(
            form, "Ходы", moves, [&](int changed) { return moves = changed; }, draw);
    };
    draw();
    form.Show(true);
    Wait(0.1);
    app.input.MoveMouse(PositionOf("+"));
    for (int clicks = 0; clicks < 3; ++clicks) { // all in one long frame
        app.input.PressMouse();
        app.input.ReleaseMouse();
    }
    Wait(0.1);
    // Started at 5, and none of the three clicks may be lost on a button that was just replaced.
    EXPECT_EQ(moves, 8);
}

TEST_F(EditorScreenTest, NewLevelHasTheTypedSize) {
    OpenEditor();
    Press("Новый");
    for (auto& [typed, isMade] : {std::pair("7x", false), {"", false}, {"7 ", true}}) {
        // The field is reached from the button, through the window that holds both. For a refused
        // width the window stays open, and the button can still be found.
        Find("Создать")->Object().Parent()->Parent()->GetBelow<Engine::TextField>()->SetText(typed); // the width
        Press("Создать");
        ASSERT_EQ(Find("Создать") == nullptr, isMade) << typed;
    }
    const auto& board = *app.scenes.Find<EditorInput>()->Object().Get<Engine::BoxCollider2D>();
    // The centre of the board shows its size: columns 0 to 6 have their middle at 3, so the blank
    // in "7 " was ignored.
    EXPECT_EQ(board.offset, Base::Vector2(3, 4));
}

TEST_F(EditorScreenTest, PresetEditorBlocksOtherButtons) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Configure("Редактор пресетов");
    ASSERT_TRUE(Find("+ Пресет"));
    EXPECT_FALSE(Find(">")) << "the next level must not open while the presets are edited";
    Press("Отменить");
    Press(">");
    EXPECT_TRUE(Find("0017"));
}

TEST_F(EditorScreenTest, TypedTextSurvivesPressesElsewhereAndQuestions) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Сохранить как");
    // The field is looked up at each use, as the questions in between may have rebuilt the window.
    const auto name = [this] { return Find("Сохранить")->Object().Parent()->Parent()->GetBelow<Engine::TextField>(); };
    name()->SetText("0017");
    const Base::Vector2 beside = PositionOf("Новый");
    // The mouse is used instead of Press, because the click has to meet whatever lies over the
    // button. The open window has to keep it from starting a new level.
    app.input.MoveMouse(beside);
    app.input.PressMouse(0);
    Wait(0.05);
    app.input.ReleaseMouse(0);
    Wait(0.1);
    EXPECT_FALSE(Find("Создать"));
    EXPECT_EQ(name()->Text(), "0017");

    Press("Сохранить");
    Press("Нет"); // answers: don't replace the other level
    EXPECT_EQ(name()->Text(), "0017");
    name()->SetText("a:b");
    Press("Сохранить");
    Press("OK");
    EXPECT_EQ(name()->Text(), "a:b");
    name()->SetText("0017 ");
    Press("Сохранить");
    EXPECT_TRUE(Find("Да")) << "a name that differs only by a blank counts as the same";
}

TEST_F(EditorScreenTest, GuideIsMadeOnTheBoard) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Configure("Редактор туториала");
    Press("+ Ход");
    Press("Клетки");
    Tap(6, 4);
    Tap(7, 4);
    Tap(8, 4);
    Tap(8, 4); // deselects the cell
    Press("Свайп");
    Draw({6, 4}, {7, 4});
    Press("Готово");
    Press("Место текста");
    // The text ends up where the stroke ends, at 4 2.
    Draw({0, 0}, {4, 2});
    Press("Готово");
    Press("Сохранить");
    Press("Играть");
    Press("Да"); // what is saved is played
    Wait(1);
    const auto& steps = player.CurrentGame()->GetGame()->Board().GetComponent<IGuideBoardComponent>()->Data().StepDatas;
    ASSERT_FALSE(steps.empty());
    const auto& step = dynamic_cast<const Match3GuideStepData&>(*steps.back()); // after the level's own steps
    const FixedVector2 left(6, 4), right(7, 4);
    EXPECT_THAT(step.SelectionPositions, testing::ElementsAre(left, right));
    EXPECT_THAT(step.SwapPositions, testing::ElementsAre(left, right));
    EXPECT_NEAR(step.TextPosition.X.ToFloat(), 4, 0.1);
    EXPECT_NEAR(step.TextPosition.Y.ToFloat(), 2, 0.1);
}

TEST_F(EditorScreenTest, BotPlaysOnTheScreen) {
    host.SetCurrentLevel("test/0060.bytes"); // a level that takes a while
    player.Play(host, false, {});
    Wait(4);
    const auto movesLeft = [this] {
        return player.CurrentGame()
            ->GetGame()
            ->Board()
            .GetComponent<ILevelObjectivesBoardComponent>()
            ->UserActionObjective()
            ->Progress();
    };
    const int before = movesLeft();
    Press("Cheats");
    Press("Bot");
    // Gives the bot up to 10 seconds for its first move.
    for (int i = 0; i < 40 && movesLeft() == before; ++i) Wait(0.25);
    EXPECT_LT(movesLeft(), before);
    Press("Pause");
    EXPECT_FALSE(Find("Pause"));
    // A move that was under way may still end after the pause began, so the number is noted after
    // 3 seconds, and has to stay the same for 3 more.
    Wait(3);
    const int paused = movesLeft();
    Wait(3);
    EXPECT_EQ(movesLeft(), paused);
    Press("Continue");
    EXPECT_TRUE(Find("Pause"));

    player.Stop();
    player.Play(host, false, {});
    Wait(4);
    const int atStart = movesLeft();
    Wait(3);
    EXPECT_EQ(movesLeft(), atStart) << "the bot has to end with the level in which it was started";
}

/// No level follows one that was never saved, so the bot plays that one again, as a trial.
TEST_F(EditorScreenTest, BotContinuesWithUnsavedLevels) {
    host.SetCurrentLevel("test/0016.bytes");
    // The empty name marks a level that was never saved; its data comes with the session instead.
    const auto level = std::make_shared<Match3CheatGameSessionData>("", true);
    level->SessionArgs().customLevelData = ReadLevelText("moves 9\ngoal 99 red\nboard\n*****\n.....\n.....\n.....");
    level->SessionArgs().trialEnded = [](auto&, bool) {};
    player.Begin(host, {},
                 [&](auto&, IMatch3SessionsController& sessions) { sessions.LaunchGameplayCheatSession(level); });
    Wait(1);
    ASSERT_NO_FATAL_FAILURE(WinLevelWithBot());
    // The same session data, and not just an equal level, has to be used again. The helper has
    // already made sure that the game itself is a new one.
    EXPECT_EQ(player.CurrentGame()->SessionData(), level);
    EXPECT_TRUE(Find("Pause")) << "the bot has to go on";
    EXPECT_EQ(host.CurrentLevelData().LevelUid, "test/0016.bytes");
}

TEST_F(EditorScreenTest, LevelCanBeDeletedAfterItsTrial) {
    OpenEditor();
    Press("Открыть");
    Press("0016");
    Press("Играть");
    Wait(1);
    Press("Editor");
    Press("В корзину");
    Press("Да");
    Press("Коробка");
    Tap(3, 6);
    EXPECT_TRUE(Find("0015 *")) << "the level before the deleted one has to be open, and react to the mouse";
}

TEST_F(EditorScreenTest, NewLevelIsTriedAsItWillBePlayed) {
    host.SetCurrentLevel("test/0016.bytes");
    OpenEditor();
    Press("Новый");
    Press("Создать банк");
    Press("Сохранить как");
    Find("Сохранить")->Object().Parent()->Parent()->GetBelow<Engine::TextField>()->SetText("0101");
    Press("Сохранить");
    Press("Играть");
    Wait(1);
    EXPECT_EQ(host.CurrentLevelData().LevelUid, "test/0101.bytes");
    // The host was at level 0016 before, so this background can come only from the new level.
    EXPECT_EQ(host.GetCurrentLevelBackground(),
              app.content.Load<MetaGameSettings>("match3/MetaGameSettings")->bankRobberyBackground);
}

TEST_F(EditorScreenTest, SaysWhyALevelCannotBePlayed) {
    const auto isFaultShown = [this] {
        return std::ranges::any_of(app.scenes.FindAll<Engine::Text>(),
                                   [](auto* text) { return text->GetText().starts_with("Migratory void"); });
    };
    OpenEditor();
    Press("Новый");
    Press("Создать");
    Press("Выключатель ячеек");
    // The right button switches the cell off, and the void is then put into this hole in the
    // lowest row.
    Tap(4, 0, 1);
    Press("Пролетаемая пустота"); // leads out of the board
    Tap(4, 0);
    Press("Играть");
    Press("Нет");
    EXPECT_TRUE(isFaultShown());
    Press("Закрыть");
    EXPECT_FALSE(isFaultShown());
    // The bot starts the level in a way of its own, and has to show the same reason.
    Press("Бот");
    EXPECT_TRUE(isFaultShown());
}

TEST_F(EditorScreenTest, BotLeavesOutDeletedLevels) {
    OpenEditor();
    Press("Открыть");
    Press("0100"); // the last level of its chain
    Press("В корзину");
    Press("Да");
    ASSERT_TRUE(Find("0099"));
    Press("Играть");
    Wait(1);
    ASSERT_NO_FATAL_FAILURE(WinLevelWithBot());
    // With 0100 deleted, no level follows 0099, so the bot has to play this one again rather than
    // look for the next.
    EXPECT_EQ(player.CurrentGame()->SessionData()->LevelUid(), "test/0099.bytes");
}

TEST_F(EditorScreenTest, ChangedRulesApplyToTheNextLevel) {
    const auto before = player.Rules();
    // The settings are changed in place, although they were reached through the old rules. Those
    // keep the number they were made with, and the player's next call of Rules() has to take up
    // the new one.
    const_cast<RulesSettings&>(*SettingsOf(*before)).JesterCapHintsMax = 9; // as the rules window does
    const auto hints = [](const GameRules& rules) {
        return rules.FindFeature<JesterCapBoosterBoardComponentFeature>()->HintsMax;
    };
    EXPECT_NE(hints(*before), 9);
    EXPECT_EQ(hints(*player.Rules()), 9);
}

TEST_F(EditorScreenTest, BotPlaysWithoutAScreen) {
    const auto play = [this](const char* level, std::size_t threads) {
        const std::string report = PlayLevels(level, 3, app.settings.dataFolder + "/bot", threads);
        // Keeps the first line alone. If there is no line break, find returns npos and the whole
        // report is kept.
        return report.substr(0, report.find('\n'));
    };
    const std::string report = play("test/0001.bytes", 1);
    EXPECT_TRUE(report.starts_with("test/0001.bytes: won ")) << report;
    EXPECT_THAT(report, testing::ContainsRegex("; a casual player wins [0-9]+%, a beginner [0-9]+%$"));
    // The work may be divided in any way without changing the result. The level is also found
    // without the end of its file name.
    for (const std::size_t threads : {2, 4, 8}) EXPECT_EQ(play("test/0001", threads), report) << threads << " threads";
    EXPECT_THROW(PlayLevels("test/9999.bytes", 3, app.settings.dataFolder), std::invalid_argument);
}

} // namespace

/// Saves pictures of the editor, for developers who change how it looks. PICTURES is the folder for them, and ACTS a
/// list of "press BUTTON", "configure BUTTON" or "hover BUTTON" with _ for blanks, "tap X Y", "right X Y", "draw X1 Y1
/// X2 Y2", "wait SECONDS" and "picture". With WIDE, the screen has 1920 x 1080 pixels.
TEST_F(EditorScreenTest, Pictures) {
    const char *folder = std::getenv("PICTURES"), *acts = std::getenv("ACTS");
    // Without both variables there is nothing to draw, so an ordinary run skips the test instead
    // of failing it.
    if (!folder || !acts) GTEST_SKIP();
    const Engine::WindowSettings wide{.width = 1920, .height = 1080, .hidden = true};
    Engine::Window window(app, std::getenv("WIDE") ? wide : Engine::WindowSettings{.hidden = true});
    OpenEditor();
    int pictures = 0;
    std::istringstream words(acts);
    // Each branch also reads the words it needs. If they are missing or aren't numbers, no branch
    // applies and the test fails with the name of the act.
    for (std::string act; words >> act;) {
        std::string name;
        Base::Vector2 from, to;
        double seconds = 0;
        if ((act == "press" || act == "configure") && words >> name) {
            // Blanks separate the words, so "press Сохранить_как" is how a name with a blank is
            // written.
            std::ranges::replace(name, '_', ' ');
            if (act == "press")
                Press(name);
            else
                Configure(name);
        } else if (act == "hover" && words >> name) {
            std::ranges::replace(name, '_', ' ');
            app.input.MoveMouse(PositionOf(name));
        } else if ((act == "tap" || act == "right") && words >> from.x >> from.y) {
            // The comparison gives 1 for "right" and 0 for "tap", which are the numbers of the
            // right and the left button.
            Tap(from.x, from.y, act == "right");
        } else if (act == "draw" && words >> from.x >> from.y >> to.x >> to.y) {
            Draw(from, to);
        } else if (act == "wait" && words >> seconds) {
            Wait(seconds);
        } else if (act == "picture") {
            // Pictures are numbered in the order in which they are taken, from 0.png.
            const std::string file = std::string(folder) + "/" + std::to_string(pictures++) + ".png";
            Engine::Files::Write(file, ToPng(*window.Device().Read()));
        } else {
            FAIL() << act;
        }
    }
}
