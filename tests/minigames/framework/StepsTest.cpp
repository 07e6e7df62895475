/*
 * Runs whole crafts through the host as a player would, from loading to the removal of the scene,
 * after a check of the in-game targets that needs no screen. The fixtures keep the running craft
 * in minigame and what it hands over at its end in result. A craft ends in two parts: closing or a
 * failure delivers the result, and the scene stays until the host calls DestroyAction. Requests
 * for another step take effect while frames run, so the tests let time pass before they look at
 * the state.
 */
#include "minigames/bouquet/BouquetAssets.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/painting/PaintingController.h"
#include "minigames/pottery/PotModificator.h"
#include "tests/minigames/PotteryOnScreen.h"

#include <algorithm>

using namespace QuonMinigames;
using namespace QuonMinigames::Potter;

TEST(IngameTargets, AreReachedGroupByGroup) {
    using enum IngameTarget::Function;
    using ResultType = IngameTargetResult::ResultType;
    // The first ID has two targets, which must both be met. The second has none, and the last
    // compares one measured source with another instead of a fixed number.
    const std::vector<IngameTarget> targets = {
        {.targetID = TargetID::First, .source = "a", .function = AboveOrEquals, .comparing = 3},
        {.targetID = TargetID::First, .source = "b", .function = BelowThan, .comparing = 2},
        {.targetID = TargetID::Third, .source = "a", .function = EqualsTo, .comparing = 1},
        {.targetID = TargetID::Fourth, .source = "a", .function = AboveThan, .comparingValueB = "b"}};
    float a = 3, b = 2;
    // Captures a and b by reference, so the controller sees new values at its next Refresh().
    const auto measure = [&](const std::string& source) { return source == "a" ? a : b; };
    IngameTargetController controller(targets, true);
    controller.Refresh();
    EXPECT_EQ(controller.Result().Of(TargetID::First), ResultType::Incomplete)
        << "targets that are not active must not be complete";
    controller.ActivateTargets(TargetID::First, measure);
    // a is 3 and meets its target, but b is 2 and not below 2, so the group as a whole is
    // unfinished.
    EXPECT_EQ(controller.Result().Of(TargetID::First), ResultType::Incomplete);
    EXPECT_TRUE(controller.IsShownReached()) << "the target that is shown has been reached";
    b = 1;
    controller.Refresh();
    EXPECT_EQ(controller.Result().Of(TargetID::First), ResultType::Complete);
    a = 1;
    controller.ActivateTargets(TargetID::Third, measure);
    EXPECT_EQ(controller.Result().Of(TargetID::Third), ResultType::Complete)
        << "a target is measured when it becomes active";
    EXPECT_EQ(controller.Result().Of(TargetID::Second), ResultType::NotRequired);
    // The targets of the fourth ID have not been activated yet, and they keep the whole from being
    // complete.
    EXPECT_FALSE(controller.Result().IsAllTasksCompleted());
    controller.DisableAndCompleteAll();
    EXPECT_TRUE(controller.Result().IsAllTasksCompleted());
    EXPECT_EQ(controller.Shown(), nullptr);

    IngameTarget text{.comparing = 1,
                      .isNumeric = true,
                      .localizationKeySingle = "one",
                      .localizationKeyDouble = "few",
                      .localizationKeyMultiple = "many"};
    // The number of the target picks the plural form of its text; 0 takes the same form as 5.
    for (const auto& [count, key] : std::map<float, std::string>{{1, "one"}, {3, "few"}, {5, "many"}, {0, "many"}}) {
        text.comparing = count;
        EXPECT_EQ(text.TextKey(), key);
    }
}

// Covers an unknown craft as well as a known craft with an environment it does not have. A null
// pointer in onLoaded is how the host reports failure, and it has to come exactly once.
TEST_F(PotteryOnScreen, UnknownCraftsAreReported) {
    for (const auto& [id, environment] :
         {std::pair("Weaving", "Rug"), std::pair("Pottery", "Rug"), std::pair("Pottery", "")}) {
        int calls = 0;
        host.EnterMinigame({.minigameId = id, .environmentId = environment, .onLoaded = [&](Minigame* loaded) {
                                EXPECT_EQ(loaded, nullptr);
                                ++calls;
                            }});
        Play(0.5);
        EXPECT_EQ(calls, 1);
    }
}

TEST_F(PotteryOnScreen, FailedStartReturnsToTheHost) {
    const auto config = app.content.Load<QuonMinigames::MinigameConfig>("minigames/Pottery");
    // Load() hands out a shared object, so the entry added here is what the host finds. The
    // environment belongs to another craft: looking it up works, and the start fails later than in
    // the test above.
    config->environments.try_emplace("Painting", "minigames/painting/Sunset");
    int calls = 0;
    host.EnterMinigame({.minigameId = "Pottery", .environmentId = "Painting", .onLoaded = [&](Minigame* loaded) {
                            EXPECT_EQ(loaded, nullptr);
                            ++calls;
                        }});
    Play(0.5);
    EXPECT_EQ(calls, 1);
    // What the failed start had already built must be gone, or its scene would cover the host's
    // own.
    EXPECT_FALSE(app.scenes.Find("Pottery"));
    EXPECT_EQ(app.scenes.Active().name, "Home");
}

// Follows the two-sided end of a craft: the player asks to close, the host receives an action and
// may call it whenever it likes, and onClosed comes after that. The host's clock scale is replaced
// while the craft is open and must be back once the scene is destroyed.
TEST_F(PotteryOnScreen, ClosesWhenTheHostAgrees) {
    app.clock.SetScale(0.5f);
    std::function<void()> allowClosing;
    int closed = 0;
    host.EnterMinigame({.minigameId = "Pottery",
                        .environmentId = "Vase",
                        .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                        .onWantsToClose = [&](std::function<void()> action) { allowClosing = std::move(action); },
                        .onClosed =
                            [&](MinigameResult made) {
                                result = std::move(made);
                                ++closed;
                            }});
    // Loading takes several frames. The loop stops as soon as onLoaded has set the pointer and
    // gives up after 4 s.
    for (int i = 0; i < 200 && !minigame; ++i) Play(0.02);
    EXPECT_EQ(app.clock.Scale(), 1);
    EXPECT_EQ(host.ActiveMinigame(), minigame);
    Play(1);
    app.clock.SetUtcTicks(app.clock.UtcTicks() + Base::TimeSpan::TicksPerHour); // an hour passes
    // The step change is still under way when the close button is clicked, so the request to close
    // has to win over it.
    Controller().EnterNextState();                                              // shows a cover first
    Play(0.1);
    Click(*minigame->Panel().buttonClose);
    Play(0.5);
    ASSERT_TRUE(allowClosing);
    EXPECT_EQ(closed, 0) << "the host has not agreed to the end yet";
    EXPECT_EQ(State(), "") << "no other step may begin while the craft ends";
    minigame->Panel().ShowApply(true);
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown()) << "no buttons may appear while the craft ends";
    // A second click while the end is pending must not lead to a second result.
    Click(*minigame->Panel().buttonClose);
    allowClosing();
    // The host may call the action more than once; closed has to stay at 1.
    allowClosing();
    Play(0.1);
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(host.ActiveMinigame(), nullptr);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Aborted);
    EXPECT_TRUE(result->FinalRenderedResult.empty());
    EXPECT_EQ(result->GetData(), "{}");
    EXPECT_EQ(events.back().first, "quon_finish");
    // The fields are read by position, so their order within the event is part of what is checked.
    EXPECT_EQ(events.back().second.back().second, "cancel");
    EXPECT_EQ(events.back().second.at(1), std::pair(std::string("quon_id"), std::string("potter")));
    EXPECT_EQ(events.back().second.at(4).first, "time_from_start_ms");
    // The hour by which the clock was moved gives 3'600'000 ms and the played time about 1'600
    // more. Counting frames would miss the hour, so the duration has to come from the UTC clock.
    EXPECT_NEAR(std::stod(events.back().second.at(4).second), 3'601'500, 1000);

    // The scene outlives onClosed, so the host can still show it until it calls DestroyAction.
    ASSERT_TRUE(app.scenes.Find("Pottery"));
    result->DestroyAction();
    Play(0.1);
    EXPECT_FALSE(app.scenes.Find("Pottery"));
    EXPECT_EQ(app.scenes.Active().name, "Home");
    EXPECT_EQ(app.clock.Scale(), 0.5f);
}

TEST_F(CraftOnScreen, UnloadsItsScene) {
    const std::pair<const char*, const char*> crafts[] = {
        {"Pottery", "Vase"}, {"Bouquet", "Spring"}, {"Sculpting", "Cat"}, {"Pendulum", "Sunset"}, {"Repair", "Table"}};
    for (const auto& [craft, environment] : crafts) {
        Enter(craft, environment);
        // A weak pointer does not keep the scene loaded itself. It is valid here because the
        // running craft uses the same shared object, and it expires when the last user lets go.
        const std::weak_ptr scene = app.content.Load<Engine::SceneObject>("Scenes/" + minigame->Config().minigameScene);
        EXPECT_FALSE(scene.expired());
        minigame->Close();
        Play(0.2);
        ASSERT_TRUE(result);
        // Copied because result is reset below, while the action is called once more after the
        // next craft has opened.
        const auto leave = result->DestroyAction;
        leave();
        // Cleared so that the check after the second closing cannot pass on the first result.
        result.reset();
        minigame = nullptr;
        Play(0.1);
        EXPECT_TRUE(scene.expired()) << craft;
        Enter(craft, environment);
        // Calls the action of the craft that is already gone. The new craft uses a scene of the
        // same name, so removing by name alone would hit the wrong one.
        leave();
        Play(0.1);
        ASSERT_TRUE(app.scenes.Find(minigame->Config().minigameScene))
            << "the scene of the old craft must not take the new one along";
        minigame->Close();
        Play(0.2);
        ASSERT_TRUE(result);
        result->DestroyAction();
        minigame = nullptr;
    }
}

TEST_F(CraftOnScreen, StartsWhenItIsVisible) {
    using enum GameplayStateBase::Stage;
    const std::pair<const char*, const char*> crafts[] = {{"Pottery", "Vase"}, {"Pendulum", "Night"}};
    for (const auto& [craft, environment] : crafts) {
        // Stands for the cover that the host lays over the screen while it loads. As long as it is
        // there, the first step has to wait in its Entering stage, however long that takes.
        isCovered = true;
        Enter(craft, environment);
        Play(2);
        EXPECT_EQ(CurrentState()->CurrentStage(), Entering) << craft;
        EXPECT_FALSE(minigame->Panel().IsCovered()) << "under the host's cover, no cover of the craft is needed";
        isCovered = false;
        // Much shorter than a fade: the step has to begin almost at once when the host's cover is
        // gone.
        Play(0.05);
        EXPECT_EQ(CurrentState()->CurrentStage(), Working) << craft;
        minigame->Close();
        Play(0.2);
        ASSERT_TRUE(result);
        result->DestroyAction();
        // Both crafts run in the same fixture, so the result of the first must not satisfy the
        // check for the second.
        result.reset();
        minigame = nullptr;
    }
}

// Measures the largest rise in the cover's opacity from one frame to the next on the way to each
// step. A cover that appears at full strength within a single frame would give 1, well over the
// limit of 0.5.
TEST_F(CraftOnScreen, ScreenNeverDarkensAbruptly) {
    float alpha = 0, fastest = 0;
    const auto awaitStep = [&](const std::string& state) {
        // Looked up at each call, because the second craft brings a panel and a cover of its own.
        const auto& cover = *minigame->Panel().Object().GetBelow<FadeImageCurved>()->Object().Get<Engine::Image>();
        const auto isReady = [&] {
            return State() == state && CurrentState()->CurrentStage() == GameplayStateBase::Stage::Working;
        };
        for (int i = 0; i < 1200 && !isReady(); ++i) {
            Frame();
            // A disabled image draws nothing whatever its colour says, so it counts as fully
            // clear.
            const float now = cover.IsEnabled() ? cover.GetColor().a : 0;
            // std::exchange stores the new opacity and returns the old one: from 0.2 to 0.5 the
            // rise is 0.3. Falling opacity gives a negative number, which std::max drops, so
            // brightening may be abrupt.
            fastest = std::max(fastest, now - std::exchange(alpha, now));
        }
        EXPECT_EQ(State(), state);
        // Sets the maximum back to 0, so the next step is judged on its own.
        EXPECT_LT(std::exchange(fastest, 0), 0.5f) << "on the way to " << state;
    };
    Enter("Pottery", "Vase");
    minigame->Object().Get<TableController>()->NextState();
    awaitStep("Firing");
    awaitStep("Painting");
    minigame->Close();
    Play(0.2);
    ASSERT_TRUE(result);
    result->DestroyAction();
    minigame = nullptr;

    Enter("Bouquet", "Spring");
    Click(*minigame->Panel().buttonSkip);
    for (const char* next : {"Decoration", "ChoosingVase", "Timelapse"}) {
        awaitStep(next);
        Play(2);
        Click(*minigame->Panel().buttonApply);
    }
}

TEST_F(CraftOnScreen, EndsWhenTheNextStepFails) {
    const auto config = app.content.Load<QuonMinigames::MinigameConfig>("minigames/Bouquet");
    // Changes the shared config before the craft starts. The first step stays intact, so the craft
    // opens normally and the failure comes with the change to the second.
    static_cast<Florist::MinigameConfig&>(*config).table.states[1].state = "Weaving";
    Enter("Bouquet", "Spring");
    minigame->Object().Get<TableController>()->NextState();
    Play(0.5);
    ASSERT_TRUE(result) << "the craft has to end when a step is missing";
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Aborted);
    result->DestroyAction();
    // Needed for the last check, which would otherwise succeed with the result of the first craft.
    result.reset();
    minigame = nullptr;

    // Fails while a step is being set up, unlike the case above, where the name of the step leads
    // to nothing.
    struct Broken final : PaintingMinigames::GameStateConfig {
        PaintingMinigames::PaintingState& AddTo(Engine::SceneObject&) const override {
            throw std::runtime_error("there are too few masks");
        }
    };
    const auto environment = app.content.Load<QuonMinigames::MinigameEnvironment>("minigames/painting/Sunset");
    static_cast<PaintingMinigames::PaintingEnvironment&>(*environment).states[1] = std::make_unique<Broken>();
    Enter("Pendulum", "Sunset");
    minigame->Object().Get<PaintingMinigames::MinigameController>()->EnterNextState();
    Play(0.5);
    // Nobody has called Close(), so a result can only come from the craft ending by itself.
    ASSERT_TRUE(result) << "the craft has to end when a step fails";
}

TEST_F(PotteryOnScreen, PraiseStaysUntilThePlayerTaps) {
    Enter("Vase", {.DisableTapToContinue = false});
    int calls = 0;
    minigame->Panel().PlayComplete([&] { ++calls; });
    // Presses and releases at the same point, which makes a tap out of a drag.
    const auto tap = [this] { Drag({PointAt(0, 0.3f), PointAt(0, 0.3f)}, 0); };
    tap();
    // Long enough for the praise to appear in full. It must also not end by itself during this
    // time.
    Play(4);
    EXPECT_EQ(calls, 0) << "a tap before the praise is shown must not end it";
    tap();
    // The second tap comes before any further frame; the callback must still run just once.
    tap();
    EXPECT_EQ(calls, 1);
}

TEST_F(PotteryOnScreen, StepsChangeOneAtATimeAndAreReported) {
    Enter("Bowl");
    // Counts the reported changes by name; the projection picks the name out of each pair of name
    // and data.
    const auto changes = [&] {
        return std::ranges::count(events, "quon_change_scene", &std::pair<std::string, EventData>::first);
    };
    // Entering the first step is not a change and is not reported.
    EXPECT_EQ(changes(), 0);
    Controller().EnterNextState();
    Controller().EnterNextState(); // ignored while the first change runs
    Await("Firing");
    EXPECT_EQ(changes(), 1);
    // A change that is requested before the current step can be played is made as soon as it can.
    Await("Painting");
    Controller().EnterNextState();
    Await("Brushes");
    Controller().Reset();
    Await("Sculpting");
    // The four are Firing, Painting, which follows by itself, Brushes, and the way back to
    // Sculpting through Reset(). The call ignored above must not add a fifth.
    EXPECT_EQ(changes(), 4);
    Controller().EnterPrevState();
    Play(0.5);
    EXPECT_EQ(State(), "Sculpting") << "the first step has no step before it";
}

TEST_F(PotteryOnScreen, TutorialHintReturnsWhileNothingIsTouched) {
    OpenWindow();
    Enter("Vase", {.TutorialEnabled = true});
    Play(1);
    TakePicture("tutorial");
    const auto* hint = minigame->Panel().Object().FindDescendant("Drag")->Get<Engine::CanvasGroup>();
    EXPECT_EQ(hint->Alpha(), 1);
    Drag({PointAt(0.5f, 0.3f), PointAt(0.45f, 0.3f)});
    Play(1);
    // One second after the touch the hint is still hidden, and after five more it is back, so the
    // delay lies somewhere between.
    EXPECT_EQ(hint->Alpha(), 0);
    Play(5);
    EXPECT_EQ(hint->Alpha(), 1) << "the hint has to return when nothing is touched";
}

// Plays the step by doing nothing but what the hint shows. If the computed movements did not lead
// to the wanted contour, a player who follows them would never finish.
TEST_F(PotteryOnScreen, FollowingTheHintMakesTheWantedShape) {
    OpenWindow();
    Enter("Vase", {.TutorialEnabled = true});
    Play(1);
    TakePicture("hand");
    const auto& camera = *Controller().camera;
    const SculptingGameplaySettings& wanted = Controller().Environment().Sculpting;
    const PotModificator modificator(ThePot(), camera, Controller().Settings(), wanted);
    // The step ends by itself once the shape is good enough, which stops the loop. The limit of 40
    // drags turns a hint that leads nowhere into a failed check instead of an endless run.
    for (int drags = 0; drags < 40 && State() == "Sculpting"; ++drags) {
        // Asked for again before each drag, because the last one has changed the pot. The movement
        // is in world space and has to be projected before it can be dragged on the screen.
        const HandMovement movement = modificator.MovementTo(wanted.Contour);
        Drag({camera.WorldToScreen(movement.from).XY(), camera.WorldToScreen(movement.to).XY()});
        Play(0.1);
    }
    EXPECT_NE(State(), "Sculpting");
}

TEST_F(PotteryOnScreen, HintsForOrnamentsHaveNoHand) {
    const auto isHandSeen = [this](float seconds) {
        bool isSeen = false;
        for (float time = 0; time < seconds; time += 0.1f) {
            Play(0.1);
            // Collects over all widgets and all samples, because a hand that shows up briefly
            // between two longer pauses counts as seen too.
            for (auto* hand : minigame->Panel().Object().GetAllBelow<UITutorialWidget>()) isSeen |= hand->IsShown();
        }
        return isSeen;
    };
    Enter("Jar", {.TutorialEnabled = true}); // a jar gets its lid before its jewels
    Apply();
    Await("Painting");
    // This step does have a hand. Without this check, the negative ones below would also pass if
    // the search found no widgets at all.
    EXPECT_TRUE(isHandSeen(1.5f));
    Choose(0);
    Play(1.5);
    Apply();
    Await("Colouring");
    EXPECT_FALSE(isHandSeen(5));
    Drag({PointAt(0, 0.3f)}, 0.1);
    Apply();
    for (const char* step : {"Decoration", "PropsDecoration"}) {
        Await(step);
        EXPECT_FALSE(isHandSeen(5)) << step;
        Choose(0);
        Play(1.5);
        // The comparison with a std::string compares the text; two const char pointers would
        // compare addresses. The last step is left open, as nothing after it is tested.
        if (step == std::string("Decoration")) Apply();
    }
}

TEST_F(PotteryOnScreen, SkippingAStepRemovesItsHint) {
    Enter("Glass", {.TutorialEnabled = true});
    Play(0.7);
    // The hint lies below the panel and not in the step, so it outlives the step and would stay on
    // the screen if nothing hid it.
    const auto* hint = minigame->Panel().Object().FindDescendant("Paint")->Get<Engine::CanvasGroup>();
    EXPECT_EQ(hint->Alpha(), 1);
    Click(*minigame->Panel().buttonSkip);
    Await("GlassBlowing");
    // Gives the old hint time to fade out and that of the new step time to appear.
    Play(1);
    EXPECT_EQ(hint->Alpha(), 0);
    EXPECT_EQ(minigame->Panel().Object().FindDescendant("Drag")->Get<Engine::CanvasGroup>()->Alpha(), 1);
}
