/*
 * Sets up a whole game for screen tests: an application with its content, a host that records what
 * the screens ask of it, the match-3 service built on them, and a controller that launches
 * sessions. A test chooses a level on the host, launches it, acts on it and then reads the host,
 * the session or the shown windows. Actions go either through a simulated pointer and keys or
 * straight to buttons and commands. Game time passes by running frames, so a result shows up after
 * a wait. Members are built from the ones declared above them, which makes their order matter.
 */
#pragma once

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/Match3SessionController.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/session/RulesFactory.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/levels/LevelRepository.h"
#include "sdk/RegisterSdk.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "serializer/DataClasses.h"
#include "tests/TestApplication.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <set>

namespace Puzzle::Match3 {

// Notify() and ShowBank() record and then forward to MetaGame, so that events and purchases keep
// their effect. NextLevelShown() just records.
struct HostWithBank : MetaGame {
    using MetaGame::MetaGame;
    // Stays at -1 until the bank is asked for, which tells "no request" from a request for 0
    // coins.
    int wantedCoins = -1; // coins that the last ShowBank() was called for
    int levelReports = 0; // how many starts and ends of levels were reported
    void Notify(const IMatch3Event& event) override {
        // The || gives a bool, so a start or an end of a level adds 1 and any other event adds 0.
        levelReports += dynamic_cast<const StartLevelEvent*>(&event) || dynamic_cast<const FinishLevelEvent*>(&event);
        MetaGame::Notify(event);
    }
    bool ShowBank(int coins, std::function<void()> closed) override {
        wantedCoins = coins;
        return MetaGame::ShowBank(coins, closed);
    }
    std::set<std::string> decorated; // names of the windows that NextLevelShown() was called for
    void NextLevelShown(Engine::SceneObject& window, int) override { decorated.insert(window.Name()); }
};

/// Fixture: the levels of the game with all their windows, a host for tests, and touches to play them.
struct SessionTest : testing::Test, IFeatureRepository {
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    // Runs a method of the half-built fixture, so MakeClasses() may touch app but none of the
    // members below.
    OrderedSerializer::DataClasses classes = MakeClasses();
    LevelRepository levels{std::make_shared<FileBasedRepositoryBackend>("build/content/levels", false),
                           DataSerializer(classes)};
    HostWithBank host{app.content.Load<MetaGameSettings>("match3/MetaGameSettings")};
    ContentRepository assets;
    LanguageSource texts;
    Modules::Sound::SoundManager sounds{app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24,
                                        true};
    LevelFeedback feedback{sounds, app.content.Load<FeedbackTable>("match3/FeedbackTable")};
    // The fixture hands itself over as the source of rules while it is still being built.
    // GetRules() can't be used before the member rules, further down, is initialized.
    Match3Service service{{host, levels, *this, assets, texts, feedback}};
    Match3SessionController sessions{service};

    // Does more than return the classes: it registers the types with the content and creates the
    // scene with its event dispatcher. This has to happen before the members below load their
    // settings and sounds.
    OrderedSerializer::DataClasses MakeClasses() {
        Modules::General::RegisterSdk(app.content);
        Match3Service::Register(app.content);
        app.scenes.Create("Game");
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }
    SessionTest() {
        host.SetupLevelRepository(levels, "test");
        host.SetIsEnableSettingsButton(true);
        host.SetIsEnableBoostersPanel(true);
        host.SetIsEnableGoalsPanel(true);
    }

    std::shared_ptr<const GameRules> rules = ConstructRules(RulesFactory::LoadSettings(app.content)); // as in the game
    // Gives the same shared rules whatever level data is passed in.
    std::shared_ptr<const GameRules> GetRules(const GameData*) override { return rules; }

    // Starts the level that the host currently points at, so a test that needs a certain level has
    // to set its index first.
    void Launch() {
        sessions.LaunchGame(std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid));
        Wait(4); // the goals are shown first
    }
    void Wait(double seconds) {
        // The tolerance keeps rounding errors in the sum from adding a frame. Wait(0.05) runs 2
        // frames, Wait(0.03) also runs 2, and Wait(0) runs none.
        for (double time = 0; time < seconds - 1e-6; time += 0.025) app.RunFrame(0.025);
    }
    // Takes the cell's column and row as local coordinates of the input object, then goes through
    // world space to the screen. The result depends on where board and camera are at this moment.
    Base::Vector2 ScreenPoint(CellPosition cell) {
        const Engine::SceneObject& board = service.userInput.Object();
        const Base::Vector3 point = board.LocalToWorld({static_cast<float>(cell.X), static_cast<float>(cell.Y)});
        return service.camera.Camera().WorldToScreen(point).XY();
    }
    /// Swipes by moving the pointer over the screen.
    void Swipe(CellPosition from, CellPosition to) {
        // The waits put press, movement and release into different frames, two frames apart, so
        // that the dispatcher sees them one after the other.
        app.input.MoveMouse(ScreenPoint(from));
        app.input.PressMouse();
        Wait(0.05);
        app.input.MoveMouse(ScreenPoint(to));
        Wait(0.05);
        app.input.ReleaseMouse();
        Wait(0.05);
    }
    void Tap(CellPosition cell) { Swipe(cell, cell); }
    /// Switches on all events of the host that change a level.
    void EnableEvents() {
        using enum StartBoosterType;
        // HostEventsChangeTheStartOfALevel relies on these numbers: three boosters become three
        // bonus pieces, and three moves are added.
        host.SetWinStreak(2, {Bomb, Rocket, ColorBall});
        host.SetPersonalRewardAdditionalMoves(3);
        host.SetEventObjects({std::make_shared<ChipCellObjectData>(ColorEnum::Red)});
        host.SetPvpActiveEvent(true);
        host.SetIsEnableVantorre(true);
    }
    /// Returns the names of all active objects, sorted.
    std::vector<std::string> ActiveObjects() const {
        std::vector<std::string> names;
        for (auto& scene : app.scenes.All())
            for (auto& root : scene->Roots())
                root->Walk(Engine::Inactive::LeaveOut, [&](auto& object) {
                    const auto* sound = object.template Get<Engine::SoundSource>();
                    // Looping sounds share one name, so two lists stay equal when a different tune
                    // plays.
                    names.push_back(sound && sound->loop ? "Music" : object.Name()); // any tune
                    return false;
                });
        // Sorting makes lists comparable whatever the order of the scenes. Equal names stay in the
        // list, so a leftover copy of an object still shows.
        std::ranges::sort(names);
        return names;
    }
    /// Plays random moves for some seconds, or until the level is won or lost.
    void PlayOn(double seconds) {
        auto& session = dynamic_cast<Match3GameSession&>(*sessions.CurrentGame());
        SeededPlayer player(const_cast<Game&>(*session.GetGame()), 3);
        const auto& state = *session.GetGame()->Board().GetComponent<IGameStateBoardComponent>();
        // Asks the player for a command once per frame. It may have none, and then the frame just
        // runs.
        for (double time = 0; time < seconds && state.IsPlaying(); time += 0.025) {
            if (auto command = player.Decide()) session.Action(std::move(command));
            app.RunFrame(0.025);
        }
    }
    /// Wins or loses the current level. Skips the celebration of a win, or declines the offer of more moves.
    void End(bool isWon) {
        // Forces the result by a command instead of playing. The waits let the window with the
        // next button appear.
        sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(isWon));
        Wait(isWon ? 0.5 : 2.5);
        if (!isWon) return Press("closeButton");
        Press("backButton", 1);
        Press("ScreenWideButton(Clone)"); // skips the celebration
    }
    void Press(const std::string& button, double waitAfterwards = 4) {
        // A failed assertion leaves this method but not the test that called it. The button is
        // pressed directly, so this works even if something covers it; DoubleTap() goes through
        // the pointer instead.
        ASSERT_TRUE(IsShown(button)) << button;
        service.camera.CanvasUI()->Object().FindDescendant(button)->Get<Engine::Button>()->Press();
        Wait(waitAfterwards);
    }
    /// Taps a button twice, as many people do.
    void DoubleTap(const std::string& button, double waitAfterwards = 4, double pause = 0.15) {
        ASSERT_TRUE(IsShown(button)) << button;
        // The place is looked up once. If the first tap closes the window, the second one hits
        // whatever lies below, which is what the tests of double taps are after.
        app.input.MoveMouse(*Engine::Hand::PlaceOf(*service.camera.CanvasUI()->Object().FindDescendant(button)));
        for (int i = 0; i < 2; ++i) {
            app.input.PressMouse();
            Wait(0.05);
            app.input.ReleaseMouse();
            Wait(pause);
        }
        Wait(waitAfterwards);
    }
    // Gives false both for an object that doesn't exist and for one that is inactive.
    bool IsShown(const std::string& name) {
        const auto* found = service.camera.CanvasUI()->Object().FindDescendant(name);
        return found && found->IsLive();
    }
    /// Presses the back key.
    void GoBack() {
        // Holds the key for four frames, then gives windows a second to open or close.
        app.input.PressKey(Engine::Key::Escape);
        Wait(0.1);
        app.input.ReleaseKey(Engine::Key::Escape);
        Wait(1);
    }
};

} // namespace Puzzle::Match3
