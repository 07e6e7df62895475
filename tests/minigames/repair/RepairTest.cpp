/*
 * Plays repairs from loading to result with one simulated finger, and checks single parts such as
 * seams, paths and the camera on their own. EnterRepair starts a craft and waits until it is
 * loaded; from then on the tests advance time, press or hold, and read the game, the progress bar
 * and the result. Screws, nails, glue and stitches differ in how long a press has to last, so the
 * times in the tests follow the animations of the loaded content. Changes to tasks, rooms or clips
 * are made on the loaded templates before the craft is entered or a copy is made, since the game
 * takes its parts from them.
 */
#include "engine/content/JsonFields.h"
#include "engine/drawing/Material.h"
#include "engine/scene/Copy.h"
#include "minigames/framework/ui/CompleteResultScreen.h"
#include "minigames/repair/GlueCream.h"
#include "minigames/repair/MinigameGameplay.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames;
using namespace Minigames::Screws;

namespace {

/// Fixture: a repair as players have it, driven by touches.
struct RepairOnScreen : Potter::PotteryOnScreen {
    // Keeps a window that a test has opened itself, for example with another size. The loop stops
    // as soon as minigame is set, so a test that enters a second time has to clear that pointer
    // first; otherwise the old minigame would end the wait at once.
    void EnterRepair(const std::string& environment) {
        if (!window) OpenWindow();
        host.EnterMinigame({.minigameId = "Repair",
                            .environmentId = environment,
                            .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                            .onClosed = [this](MinigameResult made) { result = std::move(made); }});
        // Gives up after 200 frames, a little over 3 seconds, so a craft that doesn't load fails
        // the test and doesn't hang it.
        for (int i = 0; i < 200 && !minigame; ++i) app.RunFrame(1 / 60.0);
        ASSERT_TRUE(minigame);
    }
    MinigameGameplay& Game() const { return *minigame->Object().Get<MinigameGameplay>(); }

    /// Waits until the player can begin.
    void AwaitTool() {
        // Waits for at most 600 frames, which is 10 seconds.
        for (int i = 0; i < 600 && !IsToolReady(); ++i) app.RunFrame(1 / 60.0);
        ASSERT_TRUE(IsToolReady());
    }
    // A tool has arrived when it has become a child of the current screw or nail; before that it
    // has another parent. Without a current fastener this is false, so tests for glue and stitches
    // wait for a fixed time instead.
    bool IsToolReady() const {
        const InsertObject* fastener = Game().CurrentInsertObject.Get();
        return fastener && Game().CurrentInstrument &&
               Game().CurrentInstrument->Object().Parent() == &fastener->Object();
    }
    /// Returns the loaded task, which a test may change before EnterRepair().
    std::shared_ptr<Task> TaskFor(const std::string& environment) const {
        // The content returns the object that the game will load too, which is why changes made
        // here take effect. The cast isn't checked: the environment has to be a Task.
        return std::static_pointer_cast<Task>(
            app.content.Load<QuonMinigames::MinigameEnvironment>("minigames/repair/" + environment));
    }
    /// Returns how far a hole or a crack at a point is shown: 0 to 1.
    float VisibleAmount(const char* point, const char* plane) const {
        // Reads the value that the renderer of this one plane has set for itself. The point, the
        // plane and the value have to exist.
        auto* body = Game().RepairObject->FindPoint(point)->FindChild(plane)->Get<Engine::MeshRenderer>();
        return body->OwnValues().Find("_Amount")->number.x;
    }
    /// Returns how far the current screw or nail stands out of the wood, or the last one if there is none at the
    /// moment.
    float FastenerHeight() {
        // Remembers the fastener, since the game lets go of it when it is finished and its final
        // height is still of interest. The first call has to come while there is a current one.
        if (const InsertObject* current = Game().CurrentInsertObject.Get()) lastFastener = current;
        return lastFastener->Object().LocalPosition().y;
    }
    Engine::Ref<const InsertObject> lastFastener;
    /// Returns the number of ticked points of the progress bar.
    int FinishedPointCount() const {
        // Adds the bool of each point, so every ticked one counts as 1.
        int count = 0;
        for (const ProgressPoint* point : minigame->Panel().Object().GetAllBelow<ProgressPoint>())
            count += point->finished->IsShown();
        return count;
    }

    // Touches the middle of the screen, and runs one frame so that the game sees the press before
    // the test goes on.
    void Press() {
        app.input.MoveMouse(app.screen.Size() / 2);
        app.input.PressMouse();
        app.RunFrame(1 / 60.0);
    }
    void Release() {
        app.input.ReleaseMouse();
        app.RunFrame(1 / 60.0);
    }
    // Even Hold(0) is a real tap, because Press() and Release() each run a frame.
    void Hold(double seconds) {
        Press();
        Play(seconds);
        Release();
    }
};

} // namespace

TEST_F(RepairOnScreen, LegsAreScrewedToATable) {
    EnterRepair("Table");
    Play(1.2);
    TakePicture("leg");
    Play(1.6);
    TakePicture("ready");
    Press();
    // The finger stays down over the picture: 0.7 and 1 more second drive in the whole screw.
    Play(0.7);
    TakePicture("drilling");
    Play(1);
    Release();
    TakePicture("tight");
    // The other three of the four legs: each one gets 2.2 seconds to arrive, then one long press.
    for (int i = 0; i < 3; ++i) {
        Play(2.2);
        TakePicture("next");
        Hold(2);
    }
    Play(0.5);
    TakePicture("turning");
    Play(0.8);
    TakePicture("done");
    Play(3);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
}

TEST_F(RepairOnScreen, MissingPointIsSkippedAndTheObjectFinished) {
    // Gives all groups that name a point one that the object doesn't have. Groups without a point
    // stay as they are, so the repair can still reach its end.
    for (TaskOperation& group : TaskFor("Table")->taskOperations)
        if (!group.pointID.empty()) group.pointID = "Nowhere";
    EnterRepair("Table");
    Play(3);
    TakePicture("whole");
    // Though no screw could be placed, the finished table must have all its legs.
    for (const char* leg : {"Leg1", "Leg2", "Leg3", "Leg4"})
        EXPECT_TRUE(Game().RepairObject->Object().FindDescendant(leg)->IsActive()) << leg;
    Play(5);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
}

TEST_F(RepairOnScreen, TaskWithoutAFinaleEndsToo) {
    // One group that just shows the object, with no tool and no Finalize at the end. The repair
    // still has to close by itself.
    TaskFor("Table")->taskOperations = {{"Point_01", {OperationID::EnableRepairObject}}};
    EnterRepair("Table");
    Play(8);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
}

TEST_F(RepairOnScreen, WindowIsNailedTogether) {
    EnterRepair("Window");
    Play(1.2);
    TakePicture("board");
    Play(1.8);
    TakePicture("ready");
    for (int nail = 0; nail < 4; ++nail) {
        // The first nail has been waited for above, the later ones need time to fly in.
        Play(nail ? 2.2 : 0);
        if (nail) TakePicture("next");
        // A press of 0.1 seconds is one blow, and the pause lets the hammer come back. Three blows
        // drive in a nail.
        for (int blow = 0; blow < 3; ++blow) {
            Hold(0.1);
            if (nail == 0) TakePicture("blow");
            Play(0.45);
        }
    }
    Play(0.9);
    TakePicture("rising");
    Play(1);
    TakePicture("done");
    Play(3);
    ASSERT_TRUE(result);
}

TEST_F(RepairOnScreen, LampshadeIsGlued) {
    EnterRepair("Lampshade");
    Play(1.2);
    TakePicture("piece");
    Play(1.6);
    TakePicture("ready");
    // The first seam is glued in two presses, so that the thread of glue can be seen after the
    // release. The others are done in one press of 3.4 seconds.
    Press();
    Play(1.3);
    TakePicture("gluing");
    Release();
    Play(0.1);
    TakePicture("thread");
    Play(0.6);
    Hold(2.6);
    for (int seam = 1; seam < 4; ++seam) {
        Play(1.8);
        TakePicture("next");
        Hold(3.4);
    }
    Play(0.6);
    TakePicture("rising");
    Play(1.5);
    TakePicture("done");
    Play(3);
    ASSERT_TRUE(result);
}

TEST_F(RepairOnScreen, CushionIsSewn) {
    EnterRepair("Cushion");
    Play(1.2);
    TakePicture("torn");
    Play(1.2);
    TakePicture("ready");
    Press();
    Play(0.2);
    TakePicture("stitch");
    Play(1);
    TakePicture("half");
    // One press can make all stitches: the finger has been down for 2.9 seconds by now.
    Play(1.7);
    Release();
    TakePicture("closed");
    Play(0.8);
    TakePicture("rising");
    Play(1.2);
    TakePicture("done");
    Play(3);
    ASSERT_TRUE(result);
}

TEST_F(RepairOnScreen, DoublePressMakesOneStitch) {
    EnterRepair("Cushion");
    Play(2.4);
    // Presses for just 0.03 seconds, far shorter than a stitch, and then leaves the given pause.
    const auto tap = [this](double pause) {
        Hold(0.03);
        Play(pause);
    };
    // These taps come faster than a stitch is sewn, so those during the running stitch must not be
    // saved up.
    for (int i = 0; i < 12; ++i) tap(0.1);
    EXPECT_EQ(FinishedPointCount(), 0)
        << "quick taps have to make only one stitch of six, which completes no point of the progress bar";
    Play(0.5);
    // With enough time between them, five taps make five stitches. With the one from before, that
    // is all six, and the seam is closed.
    for (int i = 0; i < 5; ++i) tap(0.6);
    Play(5);
    EXPECT_TRUE(result);
}

TEST_F(RepairOnScreen, ResultAnimatesWithoutAClipOfTheWholeObject) {
    auto& cushion = Engine::Copy(*app.content.Load<Engine::SceneObject>("minigames/repair/Cushion"));
    // Starts a clip on a child and not on the object itself. IsPlaying() has to notice it all the
    // same.
    cushion.FindDescendant("Bench")->Get<Engine::ClipPlayer>()->Play("final");
    Play(0.2);
    EXPECT_TRUE(cushion.Get<RepairObject>()->IsPlaying());
    Play(1);
    EXPECT_FALSE(cushion.Get<RepairObject>()->IsPlaying());
}

TEST_F(RepairOnScreen, ScrewStaysWhereTheDrillStops) {
    EnterRepair("Table");
    while (!Game().CurrentInstrument) app.RunFrame(1 / 60.0);
    EXPECT_FALSE(Game().CurrentInstrument->Object().IsActive()) << "the tool appears only when it is needed";
    AwaitTool();
    const float initialHeight = FastenerHeight();
    Press();
    Play(0.5);
    EXPECT_GT(VisibleAmount("Point_01", "Hole"), 0.25f) << "the hole has to open around the screw";
    Release();
    // Measured after the release. The screw has to be at less than 70 % of its first height, but
    // not yet in the wood.
    const float heightAfterHalf = FastenerHeight();
    EXPECT_LT(heightAfterHalf, initialHeight * 0.7f);
    Play(1);
    // Without a finger on the screen, a whole second must not move the screw.
    EXPECT_FLOAT_EQ(FastenerHeight(), heightAfterHalf);
    EXPECT_EQ(FinishedPointCount(), 0);
    // Goes on from where the drill stopped: 0.5 and 0.9 seconds together are enough for the whole
    // way.
    Hold(0.9);
    EXPECT_LT(FastenerHeight(), 0.04f) << "only the head of the screw may stand out";
    EXPECT_EQ(FinishedPointCount(), 1);
    // The hole may need a moment after the screw is in before it is fully shown.
    Play(0.3);
    EXPECT_EQ(VisibleAmount("Point_01", "Hole"), 1);
    ASSERT_FALSE(events.empty());
    // The finished screw has to be the last event that was reported, with "1" as the value of its
    // first parameter.
    EXPECT_EQ(events.back().first, "screws_drill_finished");
    EXPECT_EQ(events.back().second.front().second, "1");
}

TEST_F(RepairOnScreen, TooManyBlowsLoseTheNail) {
    EnterRepair("Window");
    Play(1);
    // A short touch while the nail is still on its way, before AwaitTool().
    Hold(0.05);
    AwaitTool();
    const float initialHeight = FastenerHeight();
    Play(0.5);
    EXPECT_FLOAT_EQ(FastenerHeight(), initialHeight) << "a touch before the tool is ready must not count";
    Press();
    // The unit for the presses below. Held for 3 blows (0.9 seconds) the nail is in, after 9 (2.7
    // seconds) it is still in, and after 17.5 (5.25 seconds) it has jumped out.
    const double secondsPerBlow = 0.3;
    Play(secondsPerBlow * 3);
    EXPECT_LT(FastenerHeight(), 0.03f);
    EXPECT_EQ(FinishedPointCount(), 0) << "the nail counts only when the hammer has stopped";
    Play(secondsPerBlow * 6);
    EXPECT_LT(FastenerHeight(), 0.03f) << "players who don't tap but hold must have time to let go";
    Play(secondsPerBlow * 8.5);
    EXPECT_FLOAT_EQ(FastenerHeight(), initialHeight) << "after too many blows, the nail has to jump out";
    Play(1);
    EXPECT_FLOAT_EQ(FastenerHeight(), initialHeight) << "the nail stays out until the finger is lifted";
    Release();
    // Lets go in the middle of the third blow. This blow still has to land, since the nail needs
    // three.
    Hold(secondsPerBlow * 2.5);
    Play(1);
    EXPECT_LT(FastenerHeight(), 0.03f);
    EXPECT_EQ(FinishedPointCount(), 1);
}

TEST_F(RepairOnScreen, FingerDownAtTheEndOfABlowStrikesAgain) {
    EnterRepair("Window");
    AwaitTool();
    Play(0.5);
    Press();
    while (FastenerHeight() > 0.03f) app.RunFrame(1 / 60.0);
    // Lifts the finger for a single frame, just when the nail has reached its depth.
    Release();
    Press();
    // About the length of one blow, during which the finger is down again and the nail must not be
    // counted yet.
    Play(0.3);
    EXPECT_EQ(FinishedPointCount(), 0) << "a short release must not end the hammering";
    Release();
    // Now the finger stays up, so the hammer can stop and the nail is counted.
    Play(0.5);
    EXPECT_EQ(FinishedPointCount(), 1);
}

TEST_F(RepairOnScreen, GlueFlowsOnlyWhileHeldAndWithTheGunInPlace) {
    EnterRepair("Lampshade");
    Play(3);
    auto& seam = *Game().RepairObject->FindPoint("Point_01")->GetBelow<GlueCream>();
    // A tap of the shortest kind, long before the gun can have reached the seam.
    Hold(0);
    Play(0.5);
    EXPECT_EQ(seam.Filled(), 0) << "a tap before the gun arrives must not count";
    Hold(1);
    const float filledAtFirst = seam.Filled();
    EXPECT_GT(filledAtFirst, 0.3f);
    // Compared for equality afterwards: no glue at all may flow while the finger is up.
    Play(1);
    EXPECT_EQ(seam.Filled(), filledAtFirst);
    Hold(0.3);
    Play(0.05); // the gun has only begun to leave
    // Taken after the short wait, so that the growth measured below comes from the new press
    // alone.
    const float filledBefore = seam.Filled();
    Press();
    // Too short for a whole flight from the gun's resting place, but enough for the small way
    // back.
    Play(0.1);
    EXPECT_GT(seam.Filled(), filledBefore) << "the gun has to return from where it is";
    Play(4);
    EXPECT_EQ(seam.Filled(), 1) << "the seam has to end while the finger is still down";
    Release();
    Play(2);

    // The finger is up and the seam is done, so the flight can be tried on its own from here on.
    Instrument& gun = *Game().CurrentInstrument;
    const GlueSettings& glue = Game().GetTask().glueSettings;
    const Base::Vector3 place(0.1f, 0.2f, 0.3f);
    gun.StartRoutine(gun.OperateAdditionalFly(place, glue.glueInstrumentFlyTime, Game().GetTask().flyCurve));
    Play(glue.glueInstrumentFlyTime + 0.1);
    // The place is given in the coordinates of the gun's parent, so it has to be turned into world
    // space. It is the tip that has to arrive there, moved by the shift, and not the origin of the
    // gun.
    const Base::Vector3 above = gun.Object().Parent()->LocalToWorld(place + glue.glueInstrumentMovementShift);
    EXPECT_LT((gun.Tip().Position() - above).Length(), 0.001f);
}

TEST_F(RepairOnScreen, ShapeOfASeamIsVisibleBeforeItsGlue) {
    auto& place = app.scenes.Add("bench");
    auto& seam = Engine::Copy(*app.content.Load<GlueCream>("minigames/repair/Seam1"), &place);
    // Gets its seam by a write to the field, as a scene file would set it, and then needs one
    // frame to build its mesh.
    auto& form = place.Add<GluePlacement>();
    *static_cast<Engine::Ref<GlueCream>*>(Base::FindField(form, "glueCream").field) = &seam;
    app.RunFrame(1 / 60.0);
    EXPECT_EQ(seam.Filled(), 0);
    const auto size = place.Get<Engine::MeshRenderer>()->mesh->GetBounds();
    // The ends of this seam lie at about 0.351 and -0.351 along z, 0.7 apart. An empty seam has to
    // show nearly that whole length.
    EXPECT_GT(size.max.z - size.min.z, 0.65f);
}

TEST_F(RepairOnScreen, GlueGoesOnRunningDownWhenItHasSpread) {
    auto& seam = Engine::Copy(*app.content.Load<GlueCream>("minigames/repair/Seam1"), &app.scenes.Add("bench"));
    // Gravity points along x here, so glue that runs down shows as a growing maximum of x.
    ASSERT_TRUE(Engine::FromJsonText(R"({"glueDownSpeed": 1, "gravity": [1, 0, 0]})", seam));
    // Fills the seam in one go. What moves afterwards comes from the running glue alone.
    seam.ChangeFilled(1);
    const auto lowest = [&seam] { return seam.Object().Get<Engine::MeshRenderer>()->mesh->GetBounds().max.x; };
    Play(0.1);
    const float before = lowest();
    // The spreading is over long before these three seconds end, and the mesh has to go on
    // changing.
    Play(3);
    EXPECT_GT(lowest(), before + 0.005f);
}

TEST_F(RepairOnScreen, HammerWorksAtThePlaceOfTheNail) {
    const auto task = TaskFor("Window");
    std::vector<TaskOperation> groups;
    // Gives each operation a group of its own, and the hammering no point. The hammer then has to
    // find its place by the nail that an earlier group brought.
    for (const TaskOperation& group : task->taskOperations)
        for (const OperationID id : group.operationIds)
            groups.push_back({id == OperationID::Bump ? "" : group.pointID, {id}});
    task->taskOperations = groups;
    task->flyTime = task->nailFlyTime = 0; // tool and nail come at once
    EnterRepair("Window");
    AwaitTool();
    Play(0.1);
    const Engine::SceneObject& nail = Game().CurrentInsertObject->Object();
    // With no time to fly, the nail must already be at its place, with no rest of the flight left
    // in its visual.
    EXPECT_EQ(nail.FindChild("Visual")->LocalPosition(), Base::Vector3());
    EXPECT_LT(Game().CurrentInstrument->Object().LocalPosition().Length(), 0.01f);
    for (int blow = 0; blow < 3; ++blow) {
        Hold(0.1);
        Play(0.45);
    }
    EXPECT_EQ(FinishedPointCount(), 1);
    Play(1);
    // One nail is done but others are still to come, so the repair must not have ended.
    EXPECT_FALSE(result);
}

TEST_F(RepairOnScreen, LandingPartEndsOnlyItsOwnAnimation) {
    auto& original = *app.content.Load<RepairObject>("minigames/repair/Cushion");
    // The first two steps get a clip of the same form, so both parts should take the same time.
    for (const char* step : {"steps.0.appear", "steps.1.appear"}) {
        auto clip = std::make_shared<Engine::Clip>();
        clip->length = 0.5f;
        // The event for the landing comes shortly before the end of the clip, at 0.45 of 0.5
        // seconds.
        clip->events.push_back({.time = 0.45f, .action = "FlyPreEnded"});
        *static_cast<std::shared_ptr<const Engine::Clip>*>(Base::FindField(original, step).field) = clip;
    }
    // Copied after the clips were replaced, so the copy has the new ones.
    RepairObject& copy = Engine::Copy(original);
    for (int part = 0; part < 2; ++part) {
        copy.PlayAnimation();
        double seconds = 0;
        // Counts the frames until the object is free again, and stops after 5 seconds in case it
        // never is.
        for (; copy.IsBusy() && seconds < 5; seconds += 1 / 60.0) Frame();
        // Both parts have to be busy for 0.51 to 0.59 seconds. If the landing of the first ended
        // the animation of the second too, the second time would be off.
        EXPECT_NEAR(seconds, 0.55, 0.04) << part;
    }
}

TEST_F(RepairOnScreen, NextStepDoesNotInterruptRunningAnimations) {
    auto& original = *app.content.Load<RepairObject>("minigames/repair/Cushion");
    // Puts a clip of one second into a step. It moves the anchor evenly from 0 to end along one
    // axis, so the position tells how far the clip has run. The axes differ between the clips that
    // are to overlap.
    const auto replaceClip = [&](const char* step, const char* field, float end,
                                 std::vector<Engine::ClipEvent> events = {}) {
        auto clip = std::make_shared<Engine::Clip>();
        clip->length = 1;
        clip->tracks.push_back({.object = "InstrumentAnchor",
                                .field = field,
                                .curve = Base::Curve::Linear({0, 0}, {1, end}),
                                .steps = {}});
        clip->events = std::move(events);
        *static_cast<std::shared_ptr<const Engine::Clip>*>(Base::FindField(original, step).field) = clip;
    };
    replaceClip("steps.0.appear", "position.y", 1);
    // The vibration runs from 0.2 to 0.7 seconds, so it spans the moment at which the next
    // animation starts.
    replaceClip("steps.0.work", "position.x", 2,
                {{0.2f, "StartPermanentVibro", "Light"},
                 {0.7f, "StopPermanentVibro", ""},
                 {0.8f, "PlayVibro", "Heavy"},
                 {0.9f, "PhaseEnded", ""}});
    replaceClip("steps.1.appear", "position.y", 5);
    RepairObject& copy = Engine::Copy(original);
    const Engine::SceneObject& part = copy.InstrumentAnchor();
    copy.PlayAnimation();
    Play(1.1);
    copy.PlayWork(true); // the last blow on a nail
    Play(0.5);
    // The work clip has run for half of its second when the next step starts on top of it.
    copy.PlayAnimation();
    Frame();
    // Halfway to 2 is 1: the work clip must neither jump to its end nor go back to its start.
    EXPECT_NEAR(part.LocalPosition().x, 1, 0.1f);
    EXPECT_TRUE(app.haptics.IsEndless()) << "the vibration has to go on";
    // The work clip is now past its end at 1.1 seconds, and all its events are due. The new clip
    // has run for 0.6 seconds and is still busy.
    Play(0.6);
    EXPECT_FALSE(app.haptics.IsEndless());
    EXPECT_EQ(app.haptics.Played().back(), Engine::Haptic::Heavy) << "the events of the old clip have to come, too";
    EXPECT_TRUE(copy.IsBusy()) << "the next animation has to run";
    Play(0.5);
    // Both clips reach their ends: the new one moves y to 5 and must leave the 2 of the old one
    // alone.
    EXPECT_FLOAT_EQ(part.LocalPosition().x, 2);
    EXPECT_FLOAT_EQ(part.LocalPosition().y, 5);
}

TEST_F(RepairOnScreen, ToolCanFlyImmediately) {
    auto& table = *app.content.Load<RepairObject>("minigames/repair/Table");
    *static_cast<std::shared_ptr<const Engine::Clip>*>(Base::FindField(table, "steps.0.appear").field) = nullptr;
    EnterRepair("Table");
    while (!Game().CurrentInsertObject) app.RunFrame(1 / 60.0);
    // Both are held by reference while they move, as the tool changes its parent during the
    // flight.
    const Engine::SceneObject &tool = Game().CurrentInstrument->Object(), &screw = Game().CurrentInsertObject->Object();
    float longestStep = 0; // within a frame
    // Compares world positions, so the change of the parent at the end of the flight is checked
    // for a jump as well.
    for (Base::Vector3 before = tool.Position(); !IsToolReady(); before = tool.Position()) {
        app.RunFrame(1 / 60.0);
        longestStep = std::max(longestStep, (tool.Position() - before).Length());
    }
    EXPECT_LT((tool.Position() - screw.Position()).Length(), 0.01f);
    EXPECT_LT(longestStep, 0.15f) << "the tool must not jump";
}

TEST_F(RepairOnScreen, CanBeSkippedOrClosed) {
    EnterRepair("Table");
    // Clicked right after loading, before the player can begin. The repair has to go on, and the
    // button has to work later.
    Click(*minigame->Panel().buttonSkip);
    EXPECT_FALSE(result);
    AwaitTool();
    // Starts the first screw without finishing it. Skipping must neither lose it nor add it a
    // second time, which makes 4 for the four legs.
    Hold(0.3);
    Click(*minigame->Panel().buttonSkip);
    Play(0.5);
    EXPECT_EQ(Game().RepairObject->Object().GetAllBelow<InsertObject>().size(), 4u) << "skipping has to add all screws";
    Play(6);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    // The finished craft is removed, and result and minigame are cleared, so that EnterRepair()
    // waits for the new one and the result below is from the second repair.
    result->DestroyAction();

    result.reset();
    minigame = nullptr;
    EnterRepair("Cushion");
    Play(1);
    Click(*minigame->Panel().buttonClose);
    Play(0.2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Aborted);
}

TEST_F(RepairOnScreen, SkippingTheLastAnimationDoesNotRepeatIt) {
    EnterRepair("Window");
    AwaitTool();
    // The tool goes away after the last nail, which ends the loop. The limit of 100 keeps a repair
    // that gets stuck from running forever.
    for (int i = 0; i < 100 && Game().CurrentInstrument; ++i) Hold(0.2); // drives in all nails
    ASSERT_FALSE(Game().CurrentInstrument);
    Play(1);
    const auto countNails = [this] { return Game().RepairObject->Object().GetAllBelow<InsertObject>().size(); };
    const std::size_t nails = countNails();
    // Skipping is still possible while the final animation runs, and that is the moment tested
    // here.
    ASSERT_TRUE(minigame->Panel().buttonSkip->IsShown());
    Click(*minigame->Panel().buttonSkip);
    Play(1);
    EXPECT_EQ(countNails(), nails) << "the last nails must not be added twice";
    Play(3);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
}

TEST_F(RepairOnScreen, SkippingMixedOperationsAddsTheRightParts) {
    using enum OperationID;
    const auto task = TaskFor("Table");
    task->bumpSettings.insertObjectOriginal = "minigames/repair/Nail";
    // Mixes three kinds of work. The settings change within the list, the nail at Point_02 is
    // struck by a group without a point, and Point_04 has nothing to fasten. Skipping has to
    // follow all this to add the right fasteners.
    task->taskOperations = {{"", {InitializeDrillSettings, EnableRepairObject, CreateInstrument}},
                            {"Point_01", {AnimationWithInsertObject, Drill}},
                            {"Point_02", {InitializeBumpSettings, AnimationWithInsertObject}},
                            {"", {Bump}},
                            {"Point_03", {InitializeGlueSettings, AnimationWithAdditionalObject, Glue}},
                            {"Point_04", {Finalize}}};
    EnterRepair("Table");
    AwaitTool();
    Hold(2); // drives in the first screw
    Click(*minigame->Panel().buttonSkip);
    Play(0.5);
    // Counts what was added below one point, since the total alone wouldn't show a fastener at the
    // wrong place.
    const auto fastenersAt = [this](const char* point) {
        return Game().RepairObject->FindPoint(point)->GetAllBelow<InsertObject>().size();
    };
    EXPECT_EQ(fastenersAt("Point_01"), 1u);
    EXPECT_EQ(fastenersAt("Point_02"), 1u);
    EXPECT_EQ(fastenersAt("Point_03"), 0u) << "a glued place needs no screw";
    EXPECT_EQ(fastenersAt("Point_04"), 0u);
}

TEST_F(RepairOnScreen, NewToolReplacesTheLastOne) {
    const auto task = TaskFor("Table");
    // Asks for a tool again right after the first group.
    task->taskOperations.insert(task->taskOperations.begin() + 1,
                                {.pointID = "", .operationIds = {OperationID::CreateInstrument}});
    EnterRepair("Table");
    AwaitTool();
    // Inactive tools are counted too, so an old one that was just hidden would be found.
    EXPECT_EQ(Game().Object().GetAllBelow<Instrument>(Engine::Inactive::Too).size(), 1u);
}

TEST_F(RepairOnScreen, StepsWithoutAToolOnlyAddAPart) {
    using enum OperationID;
    const auto task = TaskFor("Table");
    // The first group has no tool yet, so its animation may just show the leg. The second one
    // creates the tool and then needs the additional object.
    task->taskOperations = {{"Point_01", {InitializeDrillSettings, EnableRepairObject, AnimationWithAdditionalObject}},
                            {"Point_02", {CreateInstrument, AnimationWithAdditionalObject, None}}};
    // Any template can accompany a tool as its additional object.
    task->drillSettings.additionalObjectOriginal = "minigames/repair/Puff";
    // The template needs this component to be used as an additional object. It has to be added
    // before the repair copies the template.
    app.content.Load<Engine::SceneObject>("minigames/repair/Puff")->Add<AdditionalObject>();
    EnterRepair("Table");
    while (!Game().CurrentInstrument) app.RunFrame(1 / 60.0);
    EXPECT_TRUE(Game().RepairObject->Object().FindDescendant("Leg1")->IsActive());
    // Checked as soon as the tool exists, when the second group has just begun.
    EXPECT_FALSE(Game().CurrentAdditionalObject);
    Play(3);
    ASSERT_TRUE(Game().CurrentAdditionalObject);
    const Engine::SceneObject &carrier = Game().CurrentAdditionalObject->Object(),
                              &tool = Game().CurrentInstrument->Object();
    // The object carries the tool, so moving and turning the object takes the tool along.
    EXPECT_EQ(tool.Parent(), &carrier);
    EXPECT_LT(tool.LocalPosition().Length(), 0.001f);
    const Base::Vector3 up = Game().RepairObject->FindPoint("Point_02")->LocalToWorldDirection(Base::Vector3::Up);
    EXPECT_LT((carrier.LocalToWorldDirection(Base::Vector3::Up) - up).Length(), 0.001f)
        << "the object has to be turned like its point";
}

TEST_F(RepairOnScreen, SeamsNeedNoPointAndEndWithTheirClips) {
    const auto task = TaskFor("Cushion");
    // No group names a point any more, so the seam has to manage without one.
    for (TaskOperation& group : task->taskOperations) group.pointID = "";
    task->stitchSettings.stitchesSteps = 3;
    // Gives the hint a place of its own, as there is no point here to show it at.
    task->customTutorialPosition = Base::Vector3(0, 0, 0);
    auto& cushion = *app.content.Load<RepairObject>("minigames/repair/Cushion");
    for (const char* step : {"steps.1.appear", "steps.2.appear", "steps.3.appear"}) {
        auto& clip = *static_cast<std::shared_ptr<const Engine::Clip>*>(Base::FindField(cushion, step).field);
        // Works on a copy, because the loaded clip is const and may be shared. The reference clip
        // is the field itself, so the assignment below puts the copy into the object.
        auto longerClip = std::make_shared<Engine::Clip>(*clip);
        longerClip->length = 2;
        // Ends the phase at 0.2 seconds of a clip of 2. Three stitches then take about 0.6 seconds
        // and fit into the press of one second; waiting for whole clips would take 6 seconds, more
        // than the test allows.
        longerClip->events.push_back({.time = 0.2f, .action = "PhaseEnded"});
        clip = longerClip;
    }
    EnterRepair("Cushion");
    Play(2);
    EXPECT_GT(minigame->Panel().Object().FindDescendant("Hold")->Get<Engine::CanvasGroup>()->Alpha(), 0.5f);
    Hold(1);
    Play(3);
    EXPECT_TRUE(result) << "all stitches have to be done";
}

TEST_F(RepairOnScreen, RoomDefinesPlacesOfObjectsAndSparkles) {
    auto& room = *app.content.Load<Location>("minigames/repair/places/Workshop");
    // The places are added to the template before entering. In the copy, the references have to
    // point to the copied children.
    room.repairObjectTransform = &room.Object().AddChild("place");
    room.repairObjectTransform->SetLocalPosition({0.5f, 0, 7});
    room.repairObjectTransform->SetLocalScale(Base::Vector3::One / 2);
    room.vfxRoot = &room.Object().AddChild("sparkles");
    EnterRepair("Table");
    // This is the room in the running game, not the template changed above.
    const Location& location = *Game().Object().GetBelow<Location>();
    EXPECT_EQ(Game().RepairObject->Object().Position(), location.repairObjectTransform->Position());
    EXPECT_FLOAT_EQ(Game().RepairObject->Object().Scale().x, 0.5f);
    Play(1);
    // Skips the work, because the sparkles come when the object is finished. The wait below also
    // stops when there is a result.
    Click(*minigame->Panel().buttonSkip);
    while (!location.vfxRoot->GetBelow<Engine::ParticleEffect>() && !result) app.RunFrame(1 / 60.0);
    EXPECT_TRUE(location.vfxRoot->GetBelow<Engine::ParticleEffect>());
}

TEST_F(RepairOnScreen, LampThatHangsFromNothingIsIgnored) {
    auto& room = *app.content.Load<Location>("minigames/repair/places/Workshop");
    // This pendulum gets no parent to hang from. The room has to drop it, which leaves its
    // reference to the lamp empty.
    room.lamp = &room.Object().AddChild("weight").Add<PhysicalPendulum>();
    EnterRepair("Table");
    EXPECT_FALSE(Game().Object().GetBelow<Location>()->lamp);
}

TEST_F(RepairOnScreen, EmptyStepDoesNotBlockSkipping) {
    const auto task = TaskFor("Table");
    // Placed after the group of the first screw, so the repair comes to it when that screw is in.
    task->taskOperations.insert(task->taskOperations.begin() + 2, {.pointID = "", .operationIds = {OperationID::None}});
    EnterRepair("Table");
    AwaitTool();
    Hold(2);
    Play(3);
    // Three seconds after the first screw there is still just one: the repair waits at the empty
    // step.
    EXPECT_EQ(Game().RepairObject->Object().GetAllBelow<InsertObject>().size(), 1u);
    Click(*minigame->Panel().buttonSkip);
    // Raised straight after the skip, before the end of the repair could be shown. The skip
    // decides the result, not the closing.
    Game().OnMainPanelEvent({.EventType = MainPanelEvent::TypeOfEvent::ButtonClose_Click});
    Play(0.2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed) << "a skipped repair counts as completed";
}

TEST_F(RepairOnScreen, SkippedRepairCountsEvenWithoutItsPraise) {
    EnterRepair("Table");
    Play(1);
    // Without this screen, nothing can report that the praise is over, so the repair has to end
    // without waiting for it.
    minigame->Panel().completeResult = nullptr;
    Click(*minigame->Panel().buttonSkip);
    Play(5);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
}

TEST_F(RepairOnScreen, OnlySeamsCountForProgressIfThereAreAny) {
    const auto task = TaskFor("Table");
    // Put after the first screw, so that screws come both before and after the seam.
    task->taskOperations.insert(task->taskOperations.begin() + 2,
                                {.pointID = "", .operationIds = {OperationID::Stitch}});
    task->stitchSettings.stitchesSteps = 3;
    EnterRepair("Table");
    AwaitTool();
    // Three points for the three stitches, and none for the screws.
    EXPECT_EQ(minigame->Panel().Object().GetAllBelow<ProgressPoint>().size(), 3u);
    Hold(2);
    Play(1);
    EXPECT_EQ(FinishedPointCount(), 0) << "beside a seam, screws don't count";
    for (int stitch = 1; stitch <= 3; ++stitch) {
        Hold(0.1);
        // With three stitches and three points, each stitch ticks exactly one.
        EXPECT_EQ(FinishedPointCount(), stitch);
        while (Game().RepairObject->IsPlaying()) app.RunFrame(1 / 60.0);
        // The stitch before has ended its animation by now, so the next tap starts a new one.
        Play(0.1);
    }
    AwaitTool();
    // A screw after the seam must not change the finished bar.
    Hold(2);
    EXPECT_EQ(FinishedPointCount(), 3);
}

TEST_F(RepairOnScreen, ClosingTooEarlyKeepsTheButtons) {
    OpenWindow();
    // Entered without callbacks. The minigame is searched for in the scene, to get hold of it
    // while it is still loading.
    host.EnterMinigame({.minigameId = "Repair", .environmentId = "Table"});
    const Minigame* early = nullptr;
    for (int i = 0; i < 200 && !early; ++i) {
        app.RunFrame(1 / 60.0);
        early = app.scenes.Find<Minigame>();
    }
    ASSERT_TRUE(early);
    ASSERT_FALSE(early->IsMinigameActive());
    // Comes before the minigame is active. It must be ignored completely, or the player would be
    // left without buttons.
    early->Panel().OnEvent.Raise({.EventType = MainPanelEvent::TypeOfEvent::ButtonClose_Click});
    Play(1);
    EXPECT_FALSE(early->IsGoingToClose());
    EXPECT_TRUE(early->Panel().buttonClose->IsShown());
}

TEST_F(RepairOnScreen, ClosingAFinishedRepairKeepsItsResult) {
    EnterRepair("Cushion");
    Play(2.4);
    // Long enough for all stitches. The closing below then falls into the final animation.
    Hold(3);
    Game().OnMainPanelEvent({.EventType = MainPanelEvent::TypeOfEvent::ButtonClose_Click});
    Play(0.1);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
}

TEST_F(RepairOnScreen, HostIsAskedOnceBeforeTheEnd) {
    int asked = 0;
    // Enters directly, because EnterRepair() doesn't set onWantsToClose. The callback counts but
    // doesn't call the function it gets, so the host's answer stays open.
    host.EnterMinigame({.minigameId = "Repair",
                        .environmentId = "Cushion",
                        .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                        .onWantsToClose = [&asked](const std::function<void()>&) { ++asked; }});
    Play(1);
    ASSERT_TRUE(minigame);
    // Neither a second closing nor the regular end may ask again while the host hasn't answered.
    for (int i = 0; i < 2; ++i) Game().OnMainPanelEvent({.EventType = MainPanelEvent::TypeOfEvent::ButtonClose_Click});
    minigame->Complete({}); // as when the last step has just ended
    EXPECT_EQ(asked, 1);
}

TEST_F(RepairOnScreen, TasksFindTheirRoomsByName) {
    const auto library = app.content.Load<Minigames::ContentLibrary>("minigames/RepairLibrary");
    ASSERT_TRUE(library);
    auto& house = app.scenes.Add("house");
    for (const auto& room : library->assets) {
        // Compares addresses: if two rooms had the same ID, the library would return one entry for
        // both, and the other would fail here.
        EXPECT_EQ(library->GetAssetInfo(room.ID), &room) << "there are two of " << room.ID;
        EXPECT_TRUE(library->LoadAndInstantiate<Location>(room.ID, house)) << room.ID;
    }
    // The room exists but isn't a GlueCream; the name below doesn't exist at all. Both have to
    // give nothing.
    EXPECT_FALSE(library->LoadAndInstantiate<GlueCream>("Workshop", house));
    EXPECT_FALSE(library->LoadAndInstantiate<Location>("Cellar", house));
}

TEST_F(RepairOnScreen, BackgroundFillsAWideScreen) {
    // Opened before EnterRepair(), which then keeps this window with its wide format.
    window.emplace(app, Engine::WindowSettings{.width = 800, .height = 450, .hidden = true});
    for (const char* environment : {"Table", "Window"}) {
        EnterRepair(environment);
        Play(2);
        TakePicture("wide");
        // Looks at one pixel near each side at half the height. A background that is too narrow
        // would leave them dark.
        for (const int side : {4, 796}) EXPECT_GT(window->Device().Read()->Pixel(side, 225).r, 0.1f) << environment;
        minigame->Abort();
        Play(0.2);
        ASSERT_TRUE(result);
        result->DestroyAction();
        // Cleared so that the next round waits for its own minigame.
        minigame = nullptr;
        Play(0.1);
    }
}

TEST_F(RepairOnScreen, TasksCanHaveTheirOwnSounds) {
    Modules::General::ServiceRoot services;
    Modules::Sound::SoundManager sounds{app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24,
                                        true};
    auto customSounds = std::make_shared<Modules::Sound::InterchangeableSoundConfigsHolder>();
    // The sound loops, so it would go on after the craft if nobody stopped it.
    ASSERT_TRUE(Engine::FromJsonText(R"({"presetSoundConfigs": {"Own": {"clip": "minigames/Done", "loop": true}}})",
                                     *customSounds));
    const auto task = TaskFor("Table");
    // The same sounds are set for the whole task and for the drill, so they come and go by two
    // ways.
    task->customSounds = task->drillSettings.instrumentSounds = customSounds;
    OpenWindow();
    // This host brings the sound manager along, which is why the craft isn't entered by
    // EnterRepair(). Being declared last, it is also destroyed before the manager it points to.
    QuonEnvironment hostWithSounds({.SoundManager = &sounds});
    hostWithSounds.EnterMinigame({.minigameId = "Repair",
                                  .environmentId = "Table",
                                  .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                                  .onClosed = [this](MinigameResult made) { result = std::move(made); }});
    while (!minigame) app.RunFrame(1 / 60.0);
    Play(2);
    EXPECT_TRUE(sounds.FindConfig("Own"));
    // Calls the action by its name, with the sound as its argument.
    EXPECT_TRUE(Engine::CallAction(Game().RepairObject->Object(), "PlaySound", {"Own"}));
    Play(2);
    EXPECT_GT(sounds.ActiveCount(), 0u);
    minigame->Close();
    Play(0.2);
    ASSERT_TRUE(result);
    // Closing has to take the task's sounds out of the manager again, as the manager outlives the
    // craft.
    EXPECT_FALSE(sounds.FindConfig("Own"));
    EXPECT_EQ(sounds.ActiveCount(), 0u) << "no sound may go on after the craft";
}

TEST_F(RepairOnScreen, HintReturnsWhenThePlayerDoesNothing) {
    EnterRepair("Table");
    AwaitTool();
    Play(0.5);
    // The hint fades, so more than half of its opacity counts as shown.
    const auto isHintShown = [this] {
        return minigame->Panel().Object().FindDescendant("Hold")->Get<Engine::CanvasGroup>()->Alpha() > 0.5f;
    };
    EXPECT_TRUE(isHintShown());
    Hold(0.4);
    Play(0.4);
    EXPECT_FALSE(isHintShown());
    // The screw is only begun, so after some idle seconds the player needs the hint again.
    Play(4);
    EXPECT_TRUE(isHintShown());
}

TEST_F(RepairOnScreen, EachPartHasItsOwnPicture) {
    EnterRepair("Table");
    const auto picture = [this](const char* part) {
        auto* body = Game().RepairObject->Object().FindDescendant(part)->Get<Engine::MeshRenderer>();
        // The picture is a value of the single renderer, not of the shared material. Without such
        // a value the result is null.
        const auto* value = body->OwnValues().Find("_MainTex");
        return value ? value->texture : nullptr;
    };
    ASSERT_TRUE(picture("Top"));
    EXPECT_NE(picture("Top"), picture("GroundShadow")) << "each part has to show its own part of the atlas";
}

TEST_F(RepairOnScreen, TextsDoNotCoverTheButtons) {
    EnterRepair("Window");
    AwaitTool();
    Play(1);
    const auto area = [](const Engine::SceneObject& object) {
        // Corners 0 and 2 lie opposite each other, so they give the lowest and the highest x and
        // y.
        const auto corners = object.Rectangle()->WorldCorners();
        return std::pair(corners[0], corners[2]);
    };
    const auto* bubble = minigame->Panel().Object().FindDescendant("Hammer")->FindChild("Bubble");
    ASSERT_TRUE(bubble->IsLive());
    const auto [low, high] = area(*bubble);
    for (const HidingPart* part : {minigame->Panel().buttonSkip.Get(), minigame->Panel().buttonClose.Get()}) {
        const auto [from, to] = area(part->Object());
        // Two rectangles are apart if one ends before the other begins on either axis. Touching
        // edges are allowed: an area ending at x = 10 doesn't cover one that starts at 10.
        EXPECT_TRUE(to.x <= low.x || from.x >= high.x || to.y <= low.y || from.y >= high.y) << part->Object().Name();
    }
}

TEST_F(RepairOnScreen, PraiseCanBeReadDespiteRepeatedTaps) {
    EnterRepair("Cushion");
    Play(1.5);
    // The same taps first sew the cushion and then meet the praise, as with a player who goes on
    // tapping.
    const auto tap = [this] {
        Hold(0.05);
        Play(0.3);
    };
    while (!minigame->Panel().completeResult->Object().FindChild("ribbon")->Get<HidingPart>()->IsShown()) tap();
    // About 0.8 seconds of tapping since the ribbon appeared. The three taps after that double it,
    // and then the praise may end.
    for (int i = 0; i < 2; ++i) tap();
    EXPECT_FALSE(result) << "taps must not skip the praise before it could be read";
    for (int i = 0; i < 3; ++i) tap();
    EXPECT_TRUE(result) << "taps have to end the praise early";
}

TEST_F(RepairOnScreen, GlueLeavesAThreadAndIsWipedOffAtTheEnd) {
    EnterRepair("Lampshade");
    Play(2.8);
    Press();
    bool isThreadSeen = false;
    // Looks in each frame, because a thread may be gone again when the press ends.
    for (int frame = 0; frame < 200; ++frame) {
        app.RunFrame(1 / 60.0);
        isThreadSeen |= !Game().RepairObject->FindPoint("Point_01")->GetAllBelow<GlueTail>().empty();
    }
    Release();
    Play(3);
    const auto seams = [this] { return Game().RepairObject->Object().GetAllBelow<GlueCream>().size(); };
    EXPECT_TRUE(isThreadSeen);
    EXPECT_GE(seams(), 1u);
    // Skips the rest of the work. The finished lampshade must have no glue left on it, neither
    // from the player nor from the skipping.
    Click(*minigame->Panel().buttonSkip);
    Play(1);
    EXPECT_EQ(seams(), 0u);
}

TEST_F(RepairOnScreen, GlueFollowsItsPathEvenly) {
    auto& place = app.scenes.Add("bench");
    auto& trajectory = place.Add<TrajectoryBezier>();
    // Values outside 0 to 1 are clamped: -1 gives the start of the default path and 2 its end.
    EXPECT_EQ(trajectory.GetInterpolated(-1), Base::Vector3::Up) << "without points there has to be a default path";
    EXPECT_EQ(trajectory.GetInterpolated(2), Base::Vector3::Right);
    trajectory.AddPointAtEnd();
    // The new point repeats the last step: (1, 0, 0) + ((1, 0, 0) - (0, 1, 0)) = (2, -1, 0).
    EXPECT_EQ(trajectory.Points().back(), Base::Vector3(2, -1, 0));
    // Of three points on the path, the middle one lies at 0.5.
    EXPECT_EQ(trajectory.GetPath(3)[1], trajectory.GetInterpolated(0.5f));
    trajectory.FreezeXMovement = true;
    // With x frozen, the point is stored as (0, 1, 0). The second call would store the same again,
    // changes nothing and so returns false.
    EXPECT_TRUE(trajectory.SetPoint({7, 1, 0}, 2));
    EXPECT_FALSE(trajectory.SetPoint({8, 1, 0}, 2));
    // The numbers just mark the axes to be flipped and aren't factors: y goes from 1 to -1 and not
    // to -4, and x stays 0.
    trajectory.InvertAxis({0.5f, 4, 0});
    EXPECT_EQ(trajectory.Points().back(), Base::Vector3(0, -1, 0));
    EXPECT_NE(trajectory.GetInterpolated(1), trajectory.Points().back())
        << "the path changes only when it is computed again";
    // Asks for four removals from three points. A path keeps at least two.
    for (int i = 0; i < 4; ++i) trajectory.RemoveLastPoint();
    EXPECT_EQ(trajectory.Points().size(), 2u);

    BezierPath path(3, 3);
    EXPECT_EQ(path.GetPoint(1), Base::Vector3());
    path.SetControlPoints(std::vector<Base::Vector3>{{0, 0, 0}, {2, 4, 0}, {4, 0, 0}});
    // A quadratic curve at its middle: a quarter of each end and half of the control point, (0, 0)
    // + (1, 2) + (1, 0) = (2, 2).
    EXPECT_EQ(path.GetPoint(0.5f), Base::Vector3(2, 2, 0));
    // The length is the sum of straight pieces between the three computed points: from (0, 0) to
    // (2, 2) to (4, 0), each √8 long, together about 5.66.
    EXPECT_NEAR(path.GetPathLength(), 2 * std::sqrt(8), 0.001f);
    const auto& seam = Engine::Copy(*app.content.Load<GlueCream>("minigames/repair/Seam1"), &place);
    EXPECT_EQ(seam.GetInterpolated(0), Base::Vector3(-0.004f, 0, 0.351f));
    EXPECT_EQ(seam.GetInterpolated(1), Base::Vector3(-0.008f, 0, -0.351f));
    const auto distance = [&](float from, float to) {
        return (seam.GetInterpolated(to) - seam.GetInterpolated(from)).Length();
    };
    // Equal steps of 0.2 have to cover equal distances at both places, so that the glue flows at
    // an even speed.
    EXPECT_NEAR(distance(0.1f, 0.3f), distance(0.6f, 0.8f), 0.003f);
}

TEST_F(RepairOnScreen, CameraFollowsItsPose) {
    auto& camera = app.scenes.Add("camera").Add<Engine::Camera>();
    camera.orthographic = false;
    camera.Object().SetPosition({0, 0, -5});
    auto& pose = app.scenes.Add("pose");
    pose.AddChild("camera").Add<Engine::Camera>().fieldOfView = 40;
    // Reads position and field of view from the camera below the pose: the origin and 40.
    const CameraState::StateParams close = pose.Add<CameraState>().Params();
    EXPECT_FALSE(pose.GetBelow<Engine::Camera>()->IsEnabled()) << "the camera of a pose must not draw";
    // Halfway between the two poses: the field of view is (60 + 40) / 2 = 50 and z is (-4 + 0) / 2
    // = -2. Where the camera stood before, at -5, must not matter.
    CameraState::StateParams{.Position = {0, 0, -4}, .Fov = 60}.LerpTo(close, 0.5f).Apply(camera.Object(), camera);
    EXPECT_EQ(camera.fieldOfView, 50);
    EXPECT_EQ(camera.Object().Position(), Base::Vector3(0, 0, -2));
}
