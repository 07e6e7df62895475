/*
 * Drives a GameStateManager through whole switches, frame by frame, and checks the order of calls,
 * the cover and the state that is reached. The fixture registers four states of one type that
 * write into a shared log, and it starts each test in Design with an empty log. SwitchToState
 * merely begins a switch and tells whether it was accepted, so a test has to run frames with Play
 * before it looks at the result. In a normal switch the log shows the old state leave, the new one
 * enter, and then begin once the cover has gone.
 */
#include "ui/states/GameStateManager.h"

#include "app/device/MemoryUsage.h"
#include "app/economy/UserStorage.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "tests/TestApplication.h"
#include "ui/frames/UiManager.h"
#include "ui/states/LoadingTask.h"
#include "ui/transitions/TransitionCover.h"
#include "ui/transitions/TransitionProgressBar.h"
#include "ui/transitions/Transitions.h"

#include <algorithm>
#include <stdexcept>

using namespace Dodi;
using enum GameState;

namespace {

/// State of the game that logs its calls. `fails` names the call that throws.
struct TestState final : GameStateSwitcher {
    // The log is kept by reference: all states write into the same string, so it shows the order
    // of calls across them.
    TestState(std::string name, std::string& log) : name(std::move(name)), log(log) {}

    bool IsPrepared() const override { return isPrepared; }
    bool IsNothingHappening() const override { return isQuiet; }
    bool IsReadyToEnter() const override { return isReady; }
    // The call itself may throw. The empty routine that it returns otherwise leaves the manager
    // nothing to wait for.
    Engine::Routine OnBeforeEnter() override {
        LogCall("before");
        return {};
    }
    Engine::Routine OnEnter(GameState, Payload, LoadingTask& loading) override {
        // OnEnter is no coroutine, so "enter" fails at the call itself. Load is one, and "load"
        // fails a frame later inside the running routine. The manager must survive both.
        LogCall("enter");
        return Load(loading);
    }
    Engine::Routine Load(LoadingTask& loading) const {
        loading.SetProgress(0.5f);
        co_await Engine::NextFrame();
        if (fails == "load") throw std::runtime_error(fails);
    }
    Engine::Routine OnAfterEnter(GameState) override {
        LogCall("after");
        return {};
    }
    Engine::Routine OnLeave(GameState) override {
        LogCall("leave");
        return {};
    }
    void OnFadeOutComplete(GameState) override { LogCall("begin"); }

    void LogCall(const std::string& call) const {
        // Only three of the calls are logged; "before" and "after" can fail but leave no trace in
        // the log. Logging comes first, so a call that throws is still listed.
        if (call == "enter" || call == "leave" || call == "begin") log += name + " " + call + ", ";
        if (fails == call) throw std::runtime_error(call);
    }

    const std::string name;
    std::string& log;
    std::string fails;
    // By default a state needs a cover, may be interrupted and can be entered at once. Tests
    // change one flag at a time.
    bool isPrepared = false, isQuiet = true, isReady = true;
};

/// Window without any content.
struct Letter final : BaseFrame {};

struct RoundsConfig final : RemoteConfigForControllerWithInstance<RoundsConfig> {
    // The feature is switched on here, so that TryActivate can start it.
    RoundsConfig() { enable = true; }
};

/// Event that is always in progress.
struct Rounds final : FeatureController, IEndContentEvent {
    using FeatureController::FeatureController;
    void Activate(Outcome done) override { done(true); }
    // Answers false, so the event never reports that it has been deactivated.
    void Deactivate(Outcome done, bool) override { done(false); }
    bool IsInProgress() const override { return true; }
    int GetStartLevel() const override { return 0; }
    std::vector<std::string> AllChains() const override { return {}; }
};

/// Fixture with a GameStateManager whose states do nothing.
struct GameStates : testing::Test, IMatch3LevelProvider, IAssetDownloads, IUISoundManager {
    TestApplication app;
    std::string log;
    // The base classes of the fixture are constructed before its members, so it can already pass
    // itself on as provider of levels and downloads.
    FeaturesManager features{*this, *this, true};
    Transitions transitions{*this};
    MemoryUsageManager memory;
    // Must follow the three objects that it is built from and precede the references below, which
    // are made by adding states to it.
    GameStateManager states{features, transitions, memory};
    TestState &home = Add(Design, "home"), &level = Add(Match3, "level"), &board = Add(Merge, "board");

    GameStates() {
        app.content.components.Add<TransitionCover>();
        // The templates must exist before the first switch. Showing and hiding take 0.3 + 0.4 =
        // 0.7 seconds, so a switch fits into the two seconds that SwitchTo plays.
        for (const char* cover : {"QuonLogo", "Merge"})
            Engine::Files::Write(app.settings.contentFolder + "/templates/Transitions/" + cover + ".json",
                                 R"({"TransitionCover": {"showTime": 0.3, "hideTime": 0.4}})");
        Add(Initializing, "start");
        // Passes through Initializing first, so that each test begins in Design. The log is
        // cleared afterwards to leave these calls out.
        for (const GameState state : {Initializing, Design}) SwitchTo(state);
        log.clear();
    }
    TestState& Add(GameState state, const char* name) { return states.AddSwitcher<TestState>(state, name, log); }
    // Runs frames of 0.05 seconds, about 40 of them for two seconds.
    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 0.05) app.RunFrame(0.05);
    }
    /// Switches to another state, and waits until this is over. Returns whether the switch was accepted.
    bool SwitchTo(GameState state) {
        const bool isAccepted = states.SwitchToState(state);
        Play(2);
        return isAccepted;
    }

    int CurrentMatch3LevelIndex() const override {
        // The exchange resets the flag before throwing, so memory runs out for one call and the
        // way back can succeed.
        if (std::exchange(isShortOfMemory, false)) throw std::bad_alloc();
        return 5;
    }
    mutable bool isShortOfMemory = false;
    std::int64_t GetDownloadSize(const std::vector<std::string>&) const override { return 0; }
    void Download(const std::vector<std::string>&, Engine::Completion<bool> done) override { done(true); }
    // Overload for the sound manager. It is silent and has nothing to do with the Play that runs
    // frames.
    void Play(const std::string&) override {}
};

} // namespace

TEST_F(GameStates, PlayerReachesAStateWhateverFails) {
    struct Case {
        TestState& state;
        const char* fails;
        GameState reached;
    };
    // A state that can't be entered or loaded sends the player back to Design. A failure in one of
    // the other steps must not keep them from the level.
    for (const Case& test : {Case{level, "before", Match3}, Case{level, "enter", Design}, Case{level, "load", Design},
                             Case{level, "after", Match3}, Case{level, "begin", Match3}, Case{home, "leave", Match3}}) {
        SCOPED_TRACE(test.state.name + " " + test.fails);
        test.state.fails = test.fails;
        // True even where the switch fails later, since the result tells only that it was
        // accepted.
        EXPECT_TRUE(SwitchTo(Match3));
        EXPECT_EQ(states.State(), test.reached);
        EXPECT_FALSE(states.IsStateSwitching());
        EXPECT_FALSE(transitions.IsShown());
        // Cleared before the way home, so that each case starts from Design with one failure of
        // its own.
        test.state.fails.clear();
        EXPECT_TRUE(SwitchTo(Design));
        EXPECT_EQ(states.State(), Design);
    }
    isShortOfMemory = true; // the next call of CurrentMatch3LevelIndex(), during the switch itself, throws bad_alloc
    EXPECT_TRUE(SwitchTo(Match3));
    Play(2);
    EXPECT_EQ(states.State(), Design);
    // A switch that never ends would refuse later ones, and a cover left behind would hide the
    // game.
    EXPECT_FALSE(states.IsStateSwitching() || transitions.IsShown());
}

TEST_F(GameStates, FailingListenersAreHarmless) {
    int calls = 0;
    // Takes any arguments, so it fits the signals and the callback of the switch alike. It counts
    // before it throws, so failed calls are included.
    const auto fail = [&](auto&&...) {
        ++calls;
        throw std::runtime_error("a listener");
    };
    Base::Connections connections;
    for (auto* moment : {&states.GameStateChanging, &states.GameStateChangedFadeOutCompleted,
                         &states.GameStateChangedFadeOutAfterSwitchingCompleted})
        connections += moment->Subscribe(fail);
    connections += states.GameStateChanged.Subscribe(fail);
    states.SwitchToState(Match3, {}, fail);
    Play(2);
    // The sum is 3 signals once each, GameStateChanged twice and the callback once: 3 + 2 + 1 = 6.
    // A smaller number would mean that one exception had suppressed later calls.
    EXPECT_EQ(calls, 6) << "all 4 signals must be raised, GameStateChanged twice, and the callback must be called";
    EXPECT_EQ(states.State(), Match3);
    EXPECT_FALSE(states.IsStateSwitching() || transitions.IsShown());
}

TEST_F(GameStates, NextSwitchStartsWhenTheFirstHasEnded) {
    EXPECT_TRUE(states.SwitchToState(Match3));
    EXPECT_FALSE(states.SwitchToState(Merge)) << "while a switch runs, another one must be refused";
    // Stops at the frame in which the new state is set, while the cover is still disappearing. The
    // limit of 99 frames keeps a failure from looping forever.
    for (int frame = 0; frame < 99 && states.State() != Match3; ++frame) app.RunFrame(0.05);
    EXPECT_TRUE(states.IsStateSwitching()) << "a switch must last until the cover has disappeared";
    EXPECT_TRUE(states.SwitchToState(Design));
    EXPECT_FALSE(states.SwitchToState(Merge)) << "a third switch must be refused while one runs and one waits";
    // "level begin" is still missing, so the accepted switch to Design is waiting and has not left
    // the level yet.
    EXPECT_EQ(log, "home leave, level enter, ");
    Play(3);
    EXPECT_EQ(log, "home leave, level enter, level begin, level leave, home enter, home begin, ");
    EXPECT_EQ(states.State(), Design);
}

TEST_F(GameStates, CoverStaysUntilTheStateIsReady) {
    level.isReady = false;
    SwitchTo(Match3);
    EXPECT_TRUE(transitions.IsShown());
    EXPECT_EQ(log, "") << "home must not be left before the level is ready";
    // Nothing reports the change: the manager has to ask IsReadyToEnter again while it waits.
    level.isReady = true;
    Play(2);
    EXPECT_EQ(log, "home leave, level enter, level begin, ");
}

TEST_F(GameStates, QueuedSwitchesRunInTurn) {
    states.SwitchToState(Match3);
    // Unlike SwitchToState, which holds one waiting switch, the queue takes both states while the
    // first switch runs.
    for (const GameState next : {Merge, Design}) states.PushStateToQueue(next);
    Play(8);
    EXPECT_EQ(log, "home leave, level enter, level begin, level leave, board enter, board begin, board leave, "
                   "home enter, home begin, ");
    EXPECT_EQ(states.State(), Design);
    // All four states have the same type. The answer is the one for Initializing, although the
    // fixture adds it last.
    EXPECT_EQ(states.GetStateSwitcher<TestState>().name, "start");
    struct Elsewhere : GameStateSwitcher {};
    EXPECT_THROW(states.GetStateSwitcher<Elsewhere>(), std::invalid_argument);
}

TEST_F(GameStates, StateIsLeftEvenIfSavingFails) {
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    RegisterStorageTypes(storage);
    // Marks a type, so that there is something to save when home is left.
    storage.MarkForSaving<UserStorage>();
    int failures = 0;
    const auto failing = storage.StorageSaved.Subscribe([&](auto&) {
        ++failures;
        throw std::bad_alloc();
    });
    EXPECT_TRUE(SwitchTo(Match3));
    // Shows that the switch did save and that the listener threw. Without this check the test
    // could pass with no failure at all.
    EXPECT_EQ(failures, 1);
    EXPECT_EQ(log, "home leave, level enter, level begin, ");
}

TEST_F(GameStates, NewGameStartsWithoutTheOldSave) {
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    std::string events;
    Base::Connections connections;
    // Makes a listener that outlives this call, so it holds the text of the event by value and the
    // shared string by reference.
    const auto append = [&](const char* event) { return [&events, event] { events += event; }; };
    connections += states.NewGameStarting.Subscribe(append("starting "));
    connections += storage.StorageDeleted.Subscribe(append("deleted "));
    connections += states.NewGameStarted.Subscribe(append("started "));
    states.ResetPlayerProgressAndStartNewGame();
    // The old save must be deleted between the two signals, so that nobody starts the new game
    // with it.
    EXPECT_EQ(events, "starting deleted started ");
    states.ResetPlayerProgressAndRestartApp();
    // The second call adds no "started", because the application quits instead of beginning a
    // game.
    EXPECT_EQ(events, "starting deleted started starting deleted ");
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(GameStates, PreparedStatesNeedNoCover) {
    // Watches 40 frames, two seconds, and remembers whether a cover was shown in any of them. A
    // look at the end alone would find it gone.
    const auto switchShowsCover = [this](GameState to) {
        states.SwitchToState(to);
        bool wasShown = false;
        for (int frame = 0; frame < 40; ++frame) {
            app.RunFrame(0.05);
            wasShown |= transitions.IsShown();
        }
        return wasShown;
    };
    EXPECT_TRUE(switchShowsCover(Match3));
    EXPECT_TRUE(switchShowsCover(Design));
    level.isPrepared = true;
    EXPECT_FALSE(switchShowsCover(Match3));
    EXPECT_TRUE(switchShowsCover(Merge)) << "a state that is not prepared must have a cover";
    EXPECT_FALSE(switchShowsCover(Match3));
    // The same way had a cover while the level was not prepared. The flag of home itself stays
    // false throughout.
    EXPECT_FALSE(switchShowsCover(Design));
    EXPECT_FALSE(switchShowsCover(Design)) << "a change of the room must need no cover";
    // Without high quality, even the prepared level needs a cover.
    features.IsHighQualityActive = false;
    EXPECT_TRUE(switchShowsCover(Design));
    EXPECT_TRUE(switchShowsCover(Match3));
}

TEST_F(GameStates, SwitchWithoutACoverKeepsWindowsOpen) {
    app.content.components.Add<Letter>();
    app.content.standIns.Add<Letter>("Frames/Letter");
    app.scenes.Create("Game");
    UiManager& ui = UiManager::Create(&app.scenes.Add("Camera").Add<Engine::Camera>(), *this);
    // Opens the window, makes the switch and tells whether the window has survived it.
    const auto staysOpenIn = [&](GameState to) {
        ui.Windows->Show("Letter");
        Play(0.1);
        SwitchTo(to);
        return ui.FindActiveFrame("Letter") != nullptr;
    };
    level.isPrepared = true;
    EXPECT_FALSE(staysOpenIn(Match3)) << "windows of the home screen must be closed in a level";
    EXPECT_TRUE(staysOpenIn(Design));
    features.IsHighQualityActive = false;
    EXPECT_FALSE(staysOpenIn(Design)) << "a switch with a cover must close all windows";
    ui.Windows->Show("Letter");
    Play(0.1);
    states.SwitchToState(Merge);
    // Half of the 0.3 seconds in which the cover appears, so it is visible but not yet complete.
    Play(0.15);
    EXPECT_TRUE(transitions.IsShown() && !ui.FindActiveFrame("Letter"))
        << "the window must be closed before the cover appears";
}

TEST_F(GameStates, MiddleOfAFadingCoverIsReported) {
    int calls = 0;
    states.SwitchToState(Match3, {}, {}, {}, [&] { ++calls; });
    // The call must not come at the start of the switch. Later it must come once, although the
    // cover both appears and disappears.
    EXPECT_EQ(calls, 0);
    Play(2);
    EXPECT_EQ(calls, 1);
}

TEST_F(GameStates, SwitchReportsItsProgress) {
    const auto loading = std::make_shared<LoadingTask>();
    // The progress ends at 1, so a 2 in last place keeps the list sorted. A callback that came too
    // early would break the order.
    std::vector<float> progress{0}; // the callback of the switch appends a 2
    const auto connection = loading->ProgressChanged.Subscribe([&] { progress.push_back(loading->Progress()); });
    states.SwitchToState(
        Match3, {}, [&] { progress.push_back(2); }, loading);
    Play(2);
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    // Besides the first 0 and the final 2, there must be at least four reports of progress.
    EXPECT_GE(progress.size(), 6u);
    EXPECT_FLOAT_EQ(progress[progress.size() - 2], 1) << "the progress must reach 1 before the callback is called";
}

TEST_F(GameStates, ProgressBarOfACoverCountsTheSteps) {
    app.content.components.Add<GUITransitionProgressBar>();
    // Replaces the template written by the fixture. All three components sit on one object, which
    // "." refers to.
    Engine::Files::Write(app.settings.contentFolder + "/templates/Transitions/Merge.json", R"({
        "TransitionCover": {"bar": "."}, "GUITransitionProgressBar": {"progressLabel": "."}, "Text": {}
    })");
    // The board never becomes ready, so the switch stops before entering it and the bar stays at 3
    // / 6 = 50%.
    board.isReady = false;
    states.SwitchToState(Merge);
    Play(3);
    EXPECT_EQ(transitions.Current()->Object().Get<Engine::Text>()->GetText(), "50%")
        << "the bar must show three of six steps";
}

TEST_F(GameStates, PlayerIsInterruptedOnlyInQuietStates) {
    RoundsConfig config;
    EXPECT_TRUE(states.IsNothingHappensInCurrentState(true));
    home.isQuiet = false;
    EXPECT_FALSE(states.IsNothingHappensInCurrentState(false));
    home.isQuiet = true;
    features.AddFeature<Rounds>("Rounds", config);
    features.TryActivate({});
    // The event in progress matters only when the argument is true. With false, the quiet state of
    // home is enough.
    EXPECT_TRUE(states.IsNothingHappensInCurrentState(false));
    EXPECT_FALSE(states.IsNothingHappensInCurrentState(true));
    states.SwitchToState(Match3);
    // No frame has run since the switch began and home is still quiet, so the switch itself must
    // count as something happening.
    EXPECT_FALSE(states.IsNothingHappensInCurrentState(false));
}
