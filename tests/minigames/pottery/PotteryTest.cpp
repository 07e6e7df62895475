/*
 * Plays the pottery minigame as a player would: simulated touches, clicks and stretches of play
 * drive it, and the checks read the current state's name, the buttons of the panel, the piece and
 * the final result. Typically a test enters an environment by name, works through some of its
 * steps and waits with Await for the next one. Tests that need other steps or settings edit the
 * loaded environment or config before Enter, which relies on the game getting the same object.
 * Play calls between touches matter, since covers, growing pieces and fading buttons need time
 * before the next input or check. The last test needs no screen and checks how an environment
 * picks and validates its steps.
 */
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/sound/Haptics.h"
#include "minigames/framework/Posteffect.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/states/BlankChangingGameplayState.h"
#include "tests/minigames/PotteryOnScreen.h"

#include <algorithm>

using namespace QuonMinigames;
using namespace QuonMinigames::Potter;

TEST_F(PotteryOnScreen, VaseIsMadeFromClayToPicture) {
    OpenWindow();
    const auto vase = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase");
    // Without an explicit order, StateOrder() derives the steps from the settings that the
    // environment has, as OmitsStepsWithoutSettings shows. This has to precede Enter.
    vase->stateOrder.clear(); // all steps
    Enter("Vase");
    EXPECT_EQ(State(), "Sculpting");
    TakePicture("clay");
    ShapeAsWanted();
    TakePicture("shaped");
    Await("Firing");
    Play(1.3);
    TakePicture("fired");

    Await("Painting");
    Play(0.5);
    TakePicture("biscuit");
    Choose(1);
    Play(0.45);
    TakePicture("glazing");
    Play(1);
    Choose(3);
    Play(1.5);
    TakePicture("glazed");
    Apply();
    Apply(); // the second of two quick taps must not accept the flowers, which the player has not seen yet
    Play(1);
    TakePicture("flowers");
    EXPECT_FALSE(Controller().piece->Record()->ChosenOrnaments.decorData.empty())
        << "the record has to hold the flowers as they stand";
    EXPECT_FALSE(minigame->Panel().buttonBack->IsShown());
    // Kept as a copy, because the camera goes on moving and the position in the next step is
    // compared with this one.
    const Base::Vector3 cameraWithFlowers = Controller().camera->Object().Position();
    Apply();

    while (State() != "Brushes") Frame();
    // The loop above stops at the first frame that reports the new state, while Await below waits
    // longer. Comparing the positions at both moments shows whether the camera still moved after
    // the state had changed.
    const Base::Vector3 cameraPosition = Controller().camera->Object().Position();
    EXPECT_NE(cameraPosition, cameraWithFlowers) << "without flowers, the camera is lower";
    app.input.MoveMouse(PointAt(0, 0.3f));
    // The finger goes down before Await and stays down until the cover has had half a second more.
    // The stroke therefore starts during the fade and not after it.
    app.input.PressMouse();
    Await("Brushes");
    EXPECT_FALSE(Controller().piece->Placed().decor->IsActive()) << "flowers are hidden while the player paints";
    EXPECT_EQ(Controller().camera->Object().Position(), cameraPosition)
        << "the camera has to move while the cover is shown";
    Play(0.5);
    app.input.ReleaseMouse();
    Play(0.1);
    EXPECT_TRUE(Controller().piece->IsPainted(PaintKind::Strokes))
        << "strokes count while the cover is still fading out";
    Choose(1);
    Drag({PointAt(-0.2f, 0.4f), PointAt(-0.05f, 0.5f), PointAt(0.1f, 0.4f), PointAt(0.25f, 0.5f)});
    Choose(2);
    Drag({PointAt(-0.2f, 0.25f), PointAt(0.2f, 0.25f)}, 1);
    const float top = ThePot().Shape().Height();
    const auto paintedFraction = [this] { return Controller().piece->Paint(PaintKind::Strokes).Coverage(0, 1); };
    // Goes straight up over the rim to get a base value. The next drag repeats this path and adds
    // a sideways stretch from -0.15 to 0.15, still 0.2 above the rim, so more coverage can be put
    // down to that stretch.
    Drag({PointAt(-0.15f, top - 0.1f), PointAt(-0.15f, top + 0.2f)});
    const float before = paintedFraction();
    Drag({PointAt(-0.15f, top - 0.1f), PointAt(-0.15f, top + 0.2f), PointAt(0.15f, top + 0.2f)});
    EXPECT_GT(paintedFraction(), before) << "a finger above the rim has to paint along it";
    TakePicture("painted");
    Play(0.5);
    Apply();

    Await("Stencils");
    Play(1);
    // Going back to the brushes must also take away the finished state of that step, so the apply
    // button is hidden until the piece has been painted again. The drag below rests on one point
    // for 2.2 seconds to earn it back.
    GoBack();
    Await("Brushes");
    Play(0.5);
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown()) << "the step can't end before the player has painted";
    Drag({PointAt(0, 0.5f)}, 2.2);
    Apply();
    Await("Stencils");
    Play(0.5);
    Choose(0);
    // Aims at a place close to the new strokes, so that the picture shows a print lying on paint
    // and not on bare glaze.
    Drag({PointAt(0, 0.45f)}); // over the strokes
    Play(1);
    TakePicture("printed");
    Apply();
    Await("Final");
    // Checked right after the finale begins. A later check would find the flowers at full size and
    // could not tell growing from merely being shown.
    EXPECT_LT(Controller().piece->Placed().decor->Child(0).LocalScale().y, 0.9f) << "the flowers have to grow again";
    Play(0.2);
    TakePicture("leap");
    Play(0.3);
    Play(2.4);
    TakePicture("final");
    Play(1.5);

    // Stops the test when there is no result, as the lines below dereference it. The size check
    // two lines on guards the index in the same way, and at(0) throws if the inner list is empty.
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    ASSERT_EQ(result->FinalRenderedResult.size(), 1u);
    const FinalRenderedResult& picture = result->FinalRenderedResult[0].at(0);
    EXPECT_GT(picture.Subject->Size.y, 400);
    // Pictures are written to disk when a folder is configured. The checks above don't depend on
    // it.
    if (!PictureFolder().empty()) {
        Engine::Files::Write(PictureFolder() + "/90-subject.png", ToPng(*picture.Subject->Image));
        Engine::Files::Write(PictureFolder() + "/91-shadow.png", ToPng(*picture.Shadow->Image));
    }
}

// Stops while the fire is still playing, so the fixture is torn down in the middle of the step.
// That covers leaving the game at a moment when effects are active.
TEST_F(PotteryOnScreen, GameCanEndDuringTheFiring) {
    Enter("Vase");
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown()) << "the step can end without any shaping";
    LeaveClayAsItIs();
    Await("Firing");
    EXPECT_TRUE(TheWorkshop().fire->IsPlaying());
}

TEST_F(PotteryOnScreen, HandsWidenTheClayFromInside) {
    OpenWindow();
    Enter("Vase");
    using enum HandsView::State;
    const Engine::SceneObject& view = TheWorkshop().hands->Object();
    // Joins the names of the active hands in the order of the children, with a space after each
    // one. The wanted texts below therefore end with a space too, and no visible hand gives an
    // empty text.
    const auto visibleHands = [&view] {
        std::string names;
        for (auto& hand : view.Children())
            if (hand->IsActive()) names += hand->Name() + " ";
        return names;
    };
    // Spelling out std::pair in the first entry lets the type of the list be deduced. The other
    // entries can then be plain braces.
    for (const auto& [state, wanted] : {std::pair(Squeezes, "LeftOuter RightOuter "),
                                        {EspandsToLeft, "LeftInner LeftOuter "},
                                        {EspandsToRight, "RightInner RightOuter "},
                                        {Disabled, ""}}) {
        // The step would reset the hands in each frame, as nothing touches the clay.
        Controller().CurrentState()->SetEnabled(false);
        TheWorkshop().hands->SetState(state, 0.45f, 0.4f);
        Play(0.3);
        EXPECT_EQ(visibleHands(), wanted);
        TakePicture("hands");
    }
    // The last state in the list was Disabled, so this reads the place that the hidden hand still
    // holds from its earlier use.
    EXPECT_FLOAT_EQ(view.FindDescendant("LeftInner")->LocalPosition().x, -0.37f);
    auto& goals = *app.scenes.Find<GoalsBorders>();
    goals.Init(GoalsBorders::GoalType::Height, 1.1f, 0);
    TakePicture("height");
    // A second Init on the same object switches from height to width without any reset in between.
    // Its last argument ends up negated as the place of the border: 0.6 puts "Right" at x = -0.6.
    goals.Init(GoalsBorders::GoalType::Width, 0.8f, 0.6f);
    TakePicture("width");
    EXPECT_FLOAT_EQ(goals.Object().FindDescendant("Right")->LocalPosition().x, -0.6f);
}

TEST_F(PotteryOnScreen, StatisticsMeasureStrokesAndChangesOfTheWall) {
    Enter("Vase");
    Play(0.5);
    // The cast to a reference throws if the current step is not a GameplayState. The statistics
    // are held by reference, so they show what the drag below changes, but they must not be used
    // after the step is gone.
    const IngameStatistics& statistics = dynamic_cast<const GameplayState&>(*CurrentState()).Statistics;
    const Base::Vector2 from = PointAt(0.5f, 0.4f), to = PointAt(0.6f, 0.4f);
    Drag({from, to}, 0.8);
    // The delta points from the new place back to the old one, hence from - to. The tolerance is a
    // tenth of the distance plus 1: for a drag of 100 units, an error of up to 11 passes.
    EXPECT_LT((statistics.lastMoveDelta - (from - to)).Length(), 0.1f * (from - to).Length() + 1);
    EXPECT_GT(statistics.maxDelta, 0);
    EXPECT_LT(statistics.maxDelta, 0.1f) << "the largest change within one frame";
}

TEST_F(PotteryOnScreen, SkippingShowsTheShaping) {
    Enter("Vase");
    // The shape is a reference and follows the growing clay, while the two heights below are
    // copies. Without the copy of the first height, the halfway point could not be calculated
    // later.
    const TurningObjectParameters& shape = ThePot().Shape();
    const float wanted = Controller().Environment().Sculpting.Contour.height, before = shape.Height();
    minigame->Panel().OnEvent.Raise({.EventType = MainPanelEvent::TypeOfEvent::ButtonSkip_Click});
    Play(0.5);
    // Expects the middle of the old and the wanted height. Clay growing from 0.6 to 1.0 would have
    // to measure between 0.74 and 0.86 here.
    EXPECT_NEAR(shape.Height(), (before + wanted) / 2, 0.06f)
        << "after half a second, the clay must have half of its growth";
    // Now 0.95 seconds have passed. The clay must practically have its wanted height while the
    // step is still open, so the player sees the finished shape before the firing begins.
    Play(0.45);
    EXPECT_EQ(State(), "Sculpting");
    EXPECT_NEAR(shape.Height(), wanted, 0.01f);
    Await("Firing");
}

TEST_F(PotteryOnScreen, ClayReturnsToAStoredShape) {
    Enter("Vase");
    auto& step = dynamic_cast<BlankChangingGameplayState&>(*CurrentState());
    TurningObjectParameters& shape = ThePot().Shape();
    Play(1);
    // A copy, while shape above is a reference to the living clay. With a second reference, the
    // comparisons after the reset would compare the clay with itself.
    const TurningObjectParameters kept = shape;
    Drag({PointAt(0.4f, 0.3f), PointAt(0.6f, 0.4f)});
    // Makes sure that the drag really changed the clay. Otherwise the reset would have nothing to
    // restore and the checks below would prove nothing.
    ASSERT_FALSE(shape.IsAlike(kept));
    step.ResetTo(kept);
    Play(1);
    EXPECT_EQ(shape.Contour(), kept.Contour());
    // Contour and unevenness are stored separately, so both are checked. One row from the middle
    // stands for the unevenness; with 40 rows it is the one with index 20.
    const auto row = std::size_t(shape.Rows() / 2);
    EXPECT_FLOAT_EQ(shape.Unevenness()[row], kept.Unevenness()[row]);
    EXPECT_EQ(State(), "Sculpting");

    const Contour& wanted = Controller().Environment().Sculpting.Contour;
    TurningObjectParameters vase = kept;
    // Keeps the number of rows of the stored clay but takes the radii and the height from the
    // wanted contour. The result can be handed to ResetTo like any other stored shape.
    vase.Reset(1, wanted.Rows(vase.Rows()), wanted.height, 0);
    step.ResetTo(vase);
    Play(1);
    EXPECT_EQ(State(), "Sculpting") << "the step must not end by itself";
    EXPECT_FALSE(Controller().turntable->FindDescendant("Outline")) << "clay with the wanted shape needs no outline";
    Play(1);
    // Pulls the clay away from the wanted shape. The outline, which was missing a moment ago, has
    // to come back then.
    Drag({PointAt(0.4f, 0.3f), PointAt(0.9f, 0.3f)});
    EXPECT_TRUE(Controller().turntable->FindDescendant("Outline"));
}

TEST_F(PotteryOnScreen, CupsOnTheWallSwing) {
    Enter("Vase");
    const Engine::SceneObject& cup = minigame->Object().GetBelow<BackgroundMovableDecor>()->Object();
    // Aims at a point 0.7 below the cup's own origin, because that is where the cup hangs. The
    // swipe starts and ends there.
    Drag({Controller().camera->WorldToScreen(cup.LocalToWorld({0.2f, -0.7f, 0})).XY()}, 0.2);
    // The angle may be reported between 0 and 360, so a small swing to the other side looks large.
    // The remainder turns 350 into -10, which counts as a swing of 10, and 359 into -1, which is
    // too little.
    EXPECT_GT(std::abs(std::remainder(cup.LocalEuler().z, 360.0f)), 3);
    // After 15 seconds the angle must be exactly 0. A swing that only gets weaker without ever
    // ending would fail here.
    Play(15);
    EXPECT_EQ(cup.LocalEuler().z, 0);
}

TEST_F(PotteryOnScreen, BowlReachesTheWantedWidth) {
    OpenWindow();
    Enter("Bowl");
    Drag({PointAt(0.5f, 0.4f), PointAt(0.62f, 0.4f)});
    app.input.MoveMouse(PointAt(0.5f, 0.4f));
    app.input.PressMouse();
    Play(0.3);
    TakePicture("hands");
    app.input.ReleaseMouse();
    Play(0.1);
    // The back button undoes the shaping within the step here, and the clay has to appear again.
    // The touch that follows comes at once, before that is over.
    Click(*minigame->Panel().buttonBack);
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown());
    EXPECT_TRUE(minigame->Panel().buttonSkip->IsShown()) << "after an undo, skipping has to be possible";
    app.input.MoveMouse(PointAt(0.5f, 0.4f));
    app.input.PressMouse();
    Play(1.2);
    // Measured while the finger is already resting on the new clay. Growth after this moment comes
    // from the finger's move outward and not from the clay's appearance.
    const float initialRadius = ThePot().RadiusAt(0.4f);
    app.input.MoveMouse(PointAt(0.7f, 0.4f));
    Play(0.5);
    EXPECT_GT(ThePot().RadiusAt(0.4f), initialRadius + 0.02f)
        << "a finger that was down before the clay appeared has to shape it";
    app.input.ReleaseMouse();
    Play(0.1);
    ShapeAsWanted();
    EXPECT_TRUE(minigame->Targets().Result().IsAllTasksCompleted());
    Await("Painting");
    Play(0.5);
    Choose(4);
    Play(1);
    TakePicture("bowl-glazed");
}

TEST_F(PotteryOnScreen, AnyShapeCanBeKeptAfterAnUndoWithoutSkipping) {
    // Without a skip button, the usual way out after an undo is missing. The test shows what takes
    // its place: a brief touch is enough to make the apply button return.
    Enter("Bowl", {.DisableSkipButton = true});
    Drag({PointAt(0.5f, 0.4f), PointAt(0.62f, 0.4f)});
    Click(*minigame->Panel().buttonBack);
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown());
    Play(1.2);
    Drag({PointAt(0.5f, 0.4f)}, 0.1);
    // Stops here if the touch has ended the step, because the button checked next would then
    // belong to another step.
    ASSERT_EQ(State(), "Sculpting");
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown()) << "else only the wanted shape would end the step";
}

TEST_F(PotteryOnScreen, CandlestickIsCarvedFromWood) {
    OpenWindow();
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Candlestick");
    // One target replaces those of the loaded environment, so whether all tasks are completed
    // depends on the shape alone. It must be incomplete after the first carving and complete when
    // the step ends.
    environment->targets = {
        {.id = "shape", .source = "Contour", .comparing = 1, .localizationKeySingle = "pottery_target_wide"}};
    Enter("Candlestick");
    EXPECT_EQ(State(), "Turning");
    TakePicture("lathe");
    const Engine::SceneObject& workshop = TheWorkshop().background->Object();
    EXPECT_GT(workshop.LocalPosition().x, 0.5f) << "the camera has to show the lathe's part of the workshop";
    const HandTool& chisel = *TheWorkshop().chisel;
    // A point to the right of the tip and slightly above it, projected to the screen. It is taken
    // before the press, because the chisel may move afterwards.
    const Base::Vector2 handle = Controller().camera->WorldToScreen(chisel.Tip() + Base::Vector3(0.4f, 0.05f, 0)).XY();
    app.input.MoveMouse(handle);
    app.input.PressMouse();
    Play(1);
    // After a second of holding, the tip must still be more than 15 units left of the finger. If
    // the tip jumped to the finger, the distance would be close to 0 and the finger would hide the
    // cut.
    EXPECT_GT(handle.x - Controller().camera->WorldToScreen(chisel.Tip()).x, 15)
        << "the finger has to hold the chisel by its handle";
    app.input.ReleaseMouse();
    Play(1);
    // Points far below the wood, at a height of 0.2. The chisel may follow only so far, and its
    // tip must stay above 0.6.
    app.input.MoveMouse(Controller().camera->WorldToScreen({0, 0.2f, 0}).XY());
    app.input.PressMouse();
    Play(0.5);
    EXPECT_GT(chisel.Tip().y, 0.6f) << "the chisel must not get below the wood";
    app.input.ReleaseMouse();
    Play(0.5);
    const Base::Vector2 left = Controller().camera->WorldToScreen({-0.3f, 0.95f, 0}).XY();
    const Base::Vector2 right = Controller().camera->WorldToScreen({0.2f, 0.72f, 0}).XY();
    Drag({left, right}, 2);
    TakePicture("carved");
    app.input.MoveMouse(left);
    app.input.PressMouse();
    Play(0.4);
    TakePicture("chisel");
    app.input.ReleaseMouse();
    EXPECT_FALSE(minigame->Targets().Result().IsAllTasksCompleted());
    // Carves through the wood, which never gets thinner than wanted. Then the step ends.
    const auto onAxis = [&](float x) { return Controller().camera->WorldToScreen({x, 0.6f, 0}).XY(); };
    // Moves along the axis in steps of 0.05 and presses for 0.8 seconds at each stop. The state is
    // part of the condition because the step ends by itself once the shape is reached, and further
    // drags would then touch the next step.
    for (float x = -0.5f; x < 0.55f && State() == "Turning"; x += 0.05f) Drag({onAxis(x)}, 0.8);
    Await("MovingBlank");
    EXPECT_TRUE(minigame->Targets().Result().IsAllTasksCompleted());
    // Allows 0.10 to 0.14. Pressing on the axis asks for far deeper cuts, so this shows that the
    // carving is limited.
    EXPECT_NEAR(ThePot().Shape().GetMinRadius(), 0.12f, 0.02f);
    Play(0.5);
    TakePicture("rising");
    Await("WoodBurning");
    Play(0.5);
    // The workshop was shifted by more than 0.5 for the lathe and must be back at its normal place
    // now.
    EXPECT_NEAR(workshop.LocalPosition().x, 0, 0.01f);
    EXPECT_FALSE(minigame->Panel().buttonClose->IsShown()) << "this step has no close button";
    const auto isBurnt = [this] { return Controller().piece->IsPainted(PaintKind::Burnt); };
    EXPECT_FALSE(isBurnt());
    // Six taps of 0.03 seconds make only 0.18 seconds of heat. That has to leave visible marks,
    // yet it is too little for the apply button.
    for (int tap = 0; tap < 6; ++tap) Drag({PointAt(0, -0.5f)}, 0.03);
    EXPECT_TRUE(isBurnt()) << "a finger beside the wood has to burn it, too";
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown()) << "short taps are not enough to end the step";
    Drag({PointAt(0, 0.3f), PointAt(0, 0.3f), PointAt(0.05f, 0.6f), PointAt(0, 0.5f)}, 1);
    app.input.MoveMouse(PointAt(0, 0.75f));
    app.input.PressMouse();
    Play(1);
    TakePicture("burnt");
    // The effect sits on the camera and not on the step, so this reference can be read again after
    // the step has ended. It is checked while the finger is down, and once more in the next step.
    const auto& heat = *Controller().camera->Object().Get<PosteffectHeatWavesDistortion>();
    EXPECT_TRUE(heat.IsNeeded());
    app.input.ReleaseMouse();
    Play(0.2);
    Apply();
    Await("Painting");
    EXPECT_FALSE(heat.IsNeeded()) << "the air must not shimmer after the burning";
}

TEST_F(PotteryOnScreen, ChiselCanBeAsymmetric) {
    auto& chisel = app.scenes.Add("chisel").Add<HandTool>();
    // The left side rises to 0.05 within a width of 0.02, while the right side reaches just 0.01
    // at 0.06. On a straight line, the height at 0.05 would be about 0.0083, below the limit of
    // 0.02. The point at -0.03 lies outside of the edge, so no value may be found there.
    ASSERT_TRUE(Engine::FromJson(*Engine::Json::Parse(R"({"edge": [[-0.02, 0.05], [0, 0], [0.06, 0.01]]})"), chisel));
    EXPECT_FALSE(chisel.EdgeAt(-0.03f));
    EXPECT_GT(chisel.EdgeAt(-0.02f), 0.04f);
    EXPECT_LT(chisel.EdgeAt(0.05f), 0.02f);
}

TEST_F(PotteryOnScreen, WoodWithFewRowsCanBeCarved) {
    const auto config = app.content.Load<QuonMinigames::MinigameConfig>("minigames/Pottery");
    // The cast is not checked at run time and is valid only because the config under this path is
    // the one for pottery. The value has to be set before Enter, as the blank is built from it.
    static_cast<Potter::MinigameConfig&>(*config).defaultMinigameGameplaySettings.potHeightPrecission = 4;
    Enter("Candlestick");
    const auto before = ThePot().Shape().Contour();
    Drag({Controller().camera->WorldToScreen({0, 0.6f, 0}).XY()}, 1.5);
    EXPECT_NE(ThePot().Shape().Contour(), before);
}

TEST_F(PotteryOnScreen, RingsCanUseAModel) {
    Enter("Vase");
    PropsDecorationAsset ring{.id = "hooks", .count = 5, .size = 0.1f};
    ring.model = app.content.Load<Figure>("minigames/figures/HandleEar");
    const Engine::Mesh& model = ring.model->Surface();
    const Engine::Mesh& made = *AddProps(ThePot(), ring, {}).Get<Engine::MeshRenderer>()->mesh;
    // The model has to be repeated once per item of the ring, so a ring of 5 has 5 times its
    // triangles.
    EXPECT_EQ(made.Triangles().size(), 5 * model.Triangles().size());
    const float wall = ThePot().RadiusAt(ThePot().Shape().Height() / 2);
    // The outermost point is the wall's radius plus the scaled model. With a wall of 0.3 and a
    // model reaching to 1, a size of 0.1 gives 0.4. A model centred on the axis or left unscaled
    // would miss this.
    EXPECT_NEAR(made.GetBounds().max.x, wall + model.GetBounds().max.x * ring.size, 0.01f)
        << "the ring has to lie outside of the wall";
}

TEST_F(PotteryOnScreen, RingsAndHandlesArePutOnAJug) {
    OpenWindow();
    Enter("Jug");
    ShapeAsWanted();
    Await("Painting");
    Play(0.5);
    Choose(0);
    Play(1);
    Apply();
    Await("PropsDecoration");
    Play(0.5);
    Drag({PointAt(0, 0.62f)}, 0.1);
    EXPECT_TRUE(Controller().piece->ChosenOrnaments().Props.empty()) << "without a choice, nothing is placed";
    Choose(0);
    Drag({PointAt(0, 0.62f)}, 0.1);
    Choose(1);
    Drag({PointAt(0, 0.3f)}, 0.1);
    // Touches the jug first, which starts a third ring, and then leaves it. The count must fall
    // back to the two rings placed before.
    Drag({PointAt(0, 0.5f), PointAt(1, 0.5f)}, 0.1);
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Props.size(), 2u) << "a ring that is dragged away has to disappear";
    Drag({PointAt(1, 0.5f), PointAt(0.8f, 0.5f), PointAt(0, 0.5f)}, 0.1);
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Props.size(), 2u) << "a drag from beside the piece only turns it";
    app.input.MoveMouse(PointAt(0, 0.5f));
    app.input.PressMouse();
    Frame();
    // The event goes straight to the step, because the one simulated finger is busy holding the
    // new ring. The frame before it lets the step notice the press first.
    CurrentState()->OnUIEvent({.EventType = MainPanelEvent::TypeOfEvent::ButtonGroup_Click, .ButtonIndex = 0});
    app.input.ReleaseMouse();
    Frame();
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Props.size(), 2u)
        << "another choice ends the placing of the old one";
    TakePicture("rings");
    Apply();
    Await("HandleDecoration");
    Play(0.5);
    Drag({PointAt(0.2f, 0.05f)}, 0.1);
    EXPECT_TRUE(Controller().piece->ChosenOrnaments().Handles.empty()) << "a handle can't stand in the wheel";
    Drag({PointAt(0.7f, 0.6f)}, 0.1);
    EXPECT_TRUE(Controller().piece->ChosenOrnaments().Handles.empty()) << "a touch beside the jug places nothing";
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown()) << "a jug needs a handle";
    // Starts beside the jug, crosses it and ends beside it again. Unlike a ring, a handle is kept
    // when the finger leaves, at the height of the last contact. Starting beside the jug does not
    // prevent the placing either.
    Drag({PointAt(0.7f, 0.6f), PointAt(0.2f, 0.6f), PointAt(0.7f, 0.6f)}, 0.1);
    // Has to stop the test on failure, as the next line reads the first handle without a check of
    // its own.
    ASSERT_EQ(Controller().piece->ChosenOrnaments().Handles.size(), 1u);
    EXPECT_NEAR(Controller().piece->ChosenOrnaments().Handles[0].Height, 0.6f, 0.001f)
        << "the handle has to stay where the finger last touched the jug";
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown());
    // The new touch is only 0.1 lower than the existing handle and on the same side, so the two
    // would overlap and the second is refused.
    Drag({PointAt(0.2f, 0.5f)}, 0.1);
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Handles.size(), 1u) << "two handles can't be in the same place";
    TakePicture("handle");
    Play(3); // the table goes on turning
    Apply();
    Await("Final");
    // The table was still turning in the step before. Equality without tolerance shows that it has
    // really stopped and is not just slowing down.
    const float angle = Controller().Table.Angle();
    Play(1);
    EXPECT_EQ(Controller().Table.Angle(), angle) << "the table has to stand still for the picture";
    Play(3);
    ASSERT_TRUE(result);
    const auto& subject = result->FinalRenderedResult.at(0).at(0).Subject;
    if (!PictureFolder().empty()) Engine::Files::Write(PictureFolder() + "/92-jug.png", ToPng(*subject->Image));
}

TEST_F(PotteryOnScreen, EarlierStepsKeepTheirResults) {
    Enter("Jug");
    LeaveClayAsItIs();
    Await("Painting");
    Play(0.5);
    Choose(1);
    Play(0.5);
    Apply();
    Await("PropsDecoration");
    Play(0.5);
    Choose(0);
    Drag({PointAt(0, 0.3f)}, 0.1);
    Play(0.5);
    Apply();
    Await("HandleDecoration");
    Play(0.5);
    // Goes back twice and counts the rings after each return. Neither leaving the step with the
    // rings nor entering an earlier one may clear them.
    GoBack();
    Await("PropsDecoration");
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Props.size(), 1u);
    Play(0.5);
    GoBack();
    Await("Painting");
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Props.size(), 1u) << "rings have to stay when the player goes back";
}

TEST_F(PotteryOnScreen, LampIsMade) {
    OpenWindow();
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Lamp");
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1.5f;
    clip->tracks.push_back({.field = "scale.y", .curve = Base::Curve::Linear({0, 0.5f}, {1.5f, 1}), .steps = {}});
    // Only the second lamp gets its own clip. The first one, chosen before it below, still appears
    // in the usual way, so both ways are used in one run.
    environment->Ornaments.FinalLamps.at(1).showingAnimationClip = clip;
    Enter("Lamp");
    ShapeAsWanted();
    Await("Painting");
    Play(0.5);
    Choose(2);
    Play(1);
    Apply();
    Await("Decoration");
    Play(1.2);
    EXPECT_FALSE(minigame->Panel().buttonClose->IsShown()) << "this step has no close button";
    // Taken before any lamp is chosen. The camera has already made room, so choosing a lamp must
    // not move it again.
    const Base::Vector3 camera = Controller().camera->Object().LocalPosition();
    TakePicture("room for a lamp");
    Choose(0);
    Play(1);
    TakePicture("lamp");
    EXPECT_EQ(Controller().camera->Object().LocalPosition(), camera);
    Choose(1);
    Play(1);
    // The clip scales from 0.5 to 1 in 1.5 seconds. After 1 second that is 0.5 + 0.5 * 1 / 1.5,
    // about 0.83.
    EXPECT_NEAR(Controller().piece->Placed().lamp->LocalScale().y, 0.83f, 0.08f)
        << "the lamp has to appear by its own clip";
    Play(1);
    TakePicture("ball");
    // The data names the index of the lamp chosen last, as text. The first choice must have been
    // replaced and not added.
    EXPECT_EQ(minigame->Result().GetData(), R"({"decor":"1"})");
    Apply();
    Await("Final");
    Play(1.5);
    TakePicture("lit");
}

TEST_F(PotteryOnScreen, LampsLightUpByTheirCurve) {
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Lamp");
    PotterLampAsset& asset = environment->Ornaments.FinalLamps.at(0);
    asset.emissionCurve = Base::Curve::Linear({0, 0}, {1, 1});
    Enter("Lamp");
    // Adds the lamp and switches it on directly, without playing the earlier steps. The time since
    // then is known exactly, which the check of the curve needs: halfway through one second, half
    // of the full glow is due.
    SwitchOnLamp(ThePot(), AddLamp(ThePot(), asset, -1), asset, 1);
    Play(0.5);
    EXPECT_NEAR(ThePot().Glow().r / asset.glow.r, 0.5f, 0.05f);
}

TEST_F(PotteryOnScreen, LidsDoNotGlow) {
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Lamp");
    environment->stateOrder = {StateType::Decoration, StateType::Final};
    environment->Ornaments.FinalLamps.at(1).glow = Base::Color::Clear;
    Enter("Lamp");
    Await("Decoration");
    Play(0.5);
    Choose(0);
    Play(1);
    EXPECT_GT(ThePot().Glow().r, 0);
    // Replaces a glowing lamp by one without any glow. The light of the first must be taken back,
    // even though the second brings no light to overwrite it with.
    Choose(1);
    Play(1);
    EXPECT_EQ(ThePot().Glow(), Base::Color::Clear);
}

TEST_F(PotteryOnScreen, PrintsHaveTheSameWidthAtEveryHeight) {
    const auto vase = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase");
    vase->stateOrder = {StateType::Stencils, StateType::Final};
    Enter("Vase");
    Await("Stencils");
    TurningObjectParameters& shape = ThePot().Shape();
    // Rows count from 1 up to and including Rows() here. One radius for all of them makes the wall
    // straight, so both bands have the same way around and should hold equally many prints.
    for (int row = 1; row <= shape.Rows(); ++row) shape.SetRadius(row, 0.3f);
    // The middles lie at 0.1 and 0.3 of the height. A touch there is well away from the borders
    // between bands.
    const float bands = 5, low = 0.5f / bands, high = 1.5f / bands; // the middle of the two lowest ones
    for (const float place : {low, high}) {
        const float y = place * shape.Height();
        // The wall's point nearest to the camera has a negative z, because the camera looks from
        // that side.
        Drag({Controller().camera->WorldToScreen({0, y, -ThePot().RadiusAt(y)}).XY()}, 0.1);
    }
    Play(1);
    // Counts the left and right edges of the printed pictures, once around the vase at this fraction of its height.
    const auto countEdges = [this](float place) {
        const Engine::Texture& paint = *Controller().piece->Paint(PaintKind::Prints).Textures().paint;
        // The wall takes up the texture from UvStart() to 0.7, so the fraction has to be mapped
        // into that part. If UvStart() were 0.2, place 0.1 would fall on 0.25 of the texture's
        // height.
        const int y = static_cast<int>(Base::Mix(Controller().piece->UvStart(), 0.7f, place) * float(paint.height));
        int count = 0;
        // Neighbouring pixels form an edge when their alpha lies on different sides of 0.5. A
        // picture in the middle of the row thus adds two, however wide it is.
        for (int x = 1; x < paint.width; ++x) count += (paint.Pixel(x - 1, y).a > 0.5f) != (paint.Pixel(x, y).a > 0.5f);
        return count;
    };
    // Without this check, two bands without any print would pass as equal.
    EXPECT_GT(countEdges(high), 0);
    EXPECT_EQ(countEdges(low), countEdges(high));
}

TEST_F(PotteryOnScreen, JarGetsPaintedBandsAndALid) {
    OpenWindow();
    Enter("Jar");
    ShapeAsWanted();
    Await("Painting");
    Play(0.5);
    Choose(1);
    Play(1);
    Apply();
    Await("Colouring");
    Play(0.5);
    Choose(1);
    Drag({PointAt(0, 0.2f)}, 0.1);
    Choose(3);
    Drag({PointAt(0, 0.3f), PointAt(0, 0.3f), PointAt(0, 0.45f)}, 0.6);
    TakePicture("bands");
    Apply();
    Await("Decoration");
    Play(0.5);
    for (std::size_t lid = 0; lid < 2; ++lid) {
        Choose(lid);
        Play(1.2);
        TakePicture("lid");
    }
    Apply();
    Await("PropsDecoration");
    Play(0.5);
    GoBack();
    Await("Decoration");
    Play(0.5);
    // Going back keeps the lid on the jar but asks for a new decision. The piece and the button
    // must be checked separately, as they follow different rules.
    EXPECT_TRUE(Controller().piece->Placed().lamp);
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown()) << "the player has to choose again";
    Choose(1);
    Play(0.5);
    Apply();
    Await("PropsDecoration");
    Play(0.5);
    for (std::size_t jewel = 0; jewel < 5; ++jewel) {
        Choose(jewel);
        // The jewels go to the heights 0.1, 0.23, 0.36, 0.49 and 0.62. They are far enough apart
        // that none replaces another.
        Drag({PointAt(0, 0.1f + 0.13f * float(jewel))}, 0.1);
    }
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Props.size(), 5u);
    TakePicture("jewels");
    Apply();
    Await("Final");
    Play(2);
    TakePicture("final");
}

TEST_F(PotteryOnScreen, FinishedObjectCanStillBeChanged) {
    OpenWindow();
    Enter("Lamp", {.DisableTapToContinue = false});
    // Waits until the buttons can be used, chooses, lets the new look appear and then accepts it.
    // The waits are part of the job, as input that comes too early could be ignored.
    const auto choose = [this](std::size_t index) {
        Play(0.5);
        Choose(index);
        Play(1);
        Apply();
    };
    LeaveClayAsItIs();
    Await("Painting");
    choose(2);
    Await("Decoration");
    choose(0);
    Await("Final");
    Play(0.5);
    TakePicture("finished");
    EXPECT_FALSE(minigame->Panel().buttonBack->IsShown());
    // Leaves the finale by going back although no back button is visible there. The timer of the
    // first praise must not go on running behind the earlier step.
    GoBack();
    Await("Decoration");
    choose(1);
    Await("Final");
    Play(3.5);
    TakePicture("changed");
    EXPECT_FALSE(result) << "praise that was undone must not end the craft";
    // Two equal points without any time in between make a tap. The craft has waited for it through
    // the 3.5 seconds above, and the result must then hold the second lamp.
    Drag({PointAt(0, 0.3f), PointAt(0, 0.3f)}, 0);
    Play(1);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->GetData(), R"({"decor":"1"})");
}

TEST_F(PotteryOnScreen, FinalCameraIsConfigurable) {
    const Base::Vector3 wanted(0.5f, 2.2f, -9);
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Lamp");
    // Has to be set before Enter. The position applies to the finale alone, so going back must
    // restore the camera of the earlier step.
    environment->ownStates[StateType::Final].camera = wanted;
    Enter("Lamp", {.DisableTapToContinue = false});
    const auto cameraPosition = [this] { return Controller().camera->Object().LocalPosition(); };
    LeaveClayAsItIs();
    Await("Painting");
    Play(0.5);
    Choose(2);
    Play(1);
    Apply();
    Await("Decoration");
    Play(0.5);
    Choose(0);
    Play(1.5);
    // Taken after 1.5 seconds, when the camera has come to rest in this step. A position from the
    // middle of its move could not be reached again later.
    const Base::Vector3 before = cameraPosition();
    Apply();
    Await("Final");
    Play(1.5);
    EXPECT_LT((cameraPosition() - wanted).Length(), 0.01f);
    GoBack();
    Await("Decoration");
    Play(1.5);
    EXPECT_LT((cameraPosition() - before).Length(), 0.01f);
}

TEST_F(PotteryOnScreen, FinaleShowsTheButtonsOfItsConfig) {
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase");
    environment->ownStates[StateType::Final].settings.OnEnterStateUiPreset = MainPanel::Preset::CloseBackApply;
    Enter("Vase", {.DisableTapToContinue = false});
    // Jumps straight from the first step to the finale. Going back below still leads to Painting,
    // so it follows the order of the steps and not the way the player came.
    Controller().LoadChosenState(StateType::Final);
    Await("Final");
    Play(0.5);
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown()) << "there is nothing left to apply";
    Click(*minigame->Panel().buttonBack);
    Await("Painting");
    EXPECT_FALSE(result);
}

TEST_F(PotteryOnScreen, DisappearingButtonsCannotBePressed) {
    OpenWindow();
    Enter("Vase");
    Controller().LoadChosenState(StateType::Painting);
    Await("Painting");
    Play(0.5);
    Choose(1);
    // No time passes between accepting the glaze and the next choice, so the glaze buttons are
    // still fading out when one of them is pressed. Neither the flowers nor the selection among
    // the glazes may change.
    Apply();
    const auto flowers = Controller().piece->ChosenOrnaments().decorID;
    ASSERT_TRUE(flowers);
    Choose(0); // a glaze
    EXPECT_EQ(Controller().piece->ChosenOrnaments().decorID, flowers);
    EXPECT_EQ(minigame->Panel().Group(1).Selection(), 1);
}

TEST_F(PotteryOnScreen, VaseKeepsItsFlowersBelowALamp) {
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Lamp");
    const auto flowers = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase");
    environment->needDecors = true;
    // The lamp has no flowers of its own here and borrows those of the vase. With needDecors set,
    // the painting step offers them after the glaze, and then the lamp is added on top.
    environment->Ornaments.FinalDecors = flowers->Ornaments.FinalDecors;
    Enter("Lamp");
    LeaveClayAsItIs();
    Await("Painting");
    Play(0.5);
    Choose(2); // a glaze
    Play(0.5);
    Apply();
    Play(0.5);
    // The flowers form a group of their own, so the button is clicked directly there.
    Click(minigame->Panel().Group(2).Button(0)); // flowers
    Play(0.5);
    Apply();
    Await("Decoration");
    Play(0.5);
    Choose(0);
    Play(0.5);
    EXPECT_TRUE(Controller().piece->Placed().decor);
    EXPECT_TRUE(Controller().piece->Placed().lamp);
}

TEST_F(PotteryOnScreen, CraftCanStartWithAShapedPiece) {
    OpenWindow();
    // Closes the game and destroys it through its result, so that another environment can be
    // entered in the same test. The pointer is cleared, since the object behind it is gone. A
    // failing ASSERT leaves just this lambda and not the whole test.
    const auto leave = [this] {
        Click(*minigame->Panel().buttonClose);
        Play(0.3);
        ASSERT_TRUE(result);
        result->DestroyAction();
        minigame = nullptr;
    };
    using enum StateType;
    const auto vase = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Vase");
    // Starts with Painting, so there is no shaping beforehand and the piece has to get its form
    // without the player.
    vase->stateOrder = {Painting, Brushes, Final};
    Enter("Vase");
    Await("Painting");
    Play(0.5);
    TakePicture("ready");
    Choose(1);
    Play(1);
    // There is no earlier step to return to. Going back therefore undoes the glaze and stays in
    // the step, in contrast to the return from Brushes below, which keeps the glaze.
    GoBack();
    Play(1);
    EXPECT_EQ(State(), "Painting");
    EXPECT_EQ(Controller().piece->Glaze(), -1) << "after the undo, the vase has no glaze";
    Choose(1);
    Play(1);
    for (int step = 0; step < 2; ++step) { // the glaze and the flowers
        Apply();
        Play(0.5);
    }
    Await("Brushes");
    Play(0.5);
    GoBack();
    Await("Painting");
    EXPECT_EQ(Controller().piece->Glaze(), 1);
    leave();

    const auto glass = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Glass");
    // Skips the heating, so the blowing step has to set up its own workshop and an acceptable
    // piece.
    glass->stateOrder = {GlassBlowing, Painting, Final};
    Enter("Glass");
    Await("GlassBlowing");
    EXPECT_TRUE(TheWorkshop().blowpipe->IsActive());
    TakePicture("glass");
    Apply();
    Await("Painting");
}

TEST_F(PotteryOnScreen, InterruptedGlazeLeavesNothingBehind) {
    Enter("Bowl");
    LeaveClayAsItIs();
    Await("Painting");
    Play(0.5);
    const auto countOldPots = [this] {
        return std::ranges::count_if(app.scenes.FindAll<Engine::MeshRenderer>(), [](const auto* body) {
            // Reads as: if this is an old pot, its shadows must be off. The check runs for every
            // renderer while counting, and the others pass by their name.
            EXPECT_TRUE(body->Object().Name() != "Last glaze" || body->castsShadows == Engine::ShadowCasting::Off);
            return body->Object().Name() == "Last glaze";
        });
    };
    Choose(2);
    Play(0.4);
    EXPECT_EQ(countOldPots(), 1);
    // Chosen while the previous change is still running. The scale is read without playing on, so
    // it shows the very start of the new growth.
    Choose(1);
    EXPECT_LT(ThePot().Object().LocalScale().x, 0.5f) << "the new vase has to grow from nothing";
    // Leaves the step in the middle of the change. The old pot is an object of its own in the
    // scene and has to be removed with it.
    GoBack();
    Await("Sculpting");
    EXPECT_EQ(countOldPots(), 0);
}

TEST_F(PotteryOnScreen, MissingOrnamentsCannotBeChosen) {
    const auto environment = app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Jug");
    environment->stateOrder = {StateType::Sculpting, StateType::Firing, StateType::HandleDecoration, StateType::Final};
    // An entry without a model stays in the list, so its button can still be pressed. The same
    // touch with the second handle below does place one, which shows that the missing model is the
    // reason for the empty list.
    environment->Ornaments.Handles[0].model = nullptr;
    Enter("Jug");
    LeaveClayAsItIs();
    Await("HandleDecoration");
    Play(0.5);
    Choose(0);
    Drag({PointAt(0.15f, 0.4f)}, 0.1);
    EXPECT_TRUE(Controller().piece->ChosenOrnaments().Handles.empty());
    Choose(1);
    Drag({PointAt(0.15f, 0.4f)}, 0.1);
    EXPECT_EQ(Controller().piece->ChosenOrnaments().Handles.size(), 1u);
}

TEST_F(PotteryOnScreen, AutomaticLampNeedsNoChoice) {
    app.content.Load<Potter::MinigameEnvironment>("minigames/pottery/Lamp")->plafondNumberFromMaterial = true;
    Enter("Lamp");
    LeaveClayAsItIs();
    Await("Painting");
    Play(0.5);
    Choose(1);
    Play(1);
    Apply();
    int frames = 0;
    // Counts the frames spent in the decoration step, where a player would have to choose. The
    // limit of 300 keeps a game that never gets to the finale from hanging the test.
    for (int i = 0; i < 300 && State() != "Final"; ++i) {
        frames += State() == "Decoration";
        Frame();
    }
    EXPECT_LE(frames, 2);
    // The lamp's number comes from the glaze: Choose(1) above picked glaze 1, so lamp 1 has to be
    // on the piece.
    EXPECT_EQ(Controller().piece->ChosenOrnaments().plafondID, 1);
}

TEST_F(PotteryOnScreen, NewClayHasAnotherShape) {
    Enter("Vase");
    // A copy of the contour, as the clay itself is reset when the player goes back.
    const auto last = ThePot().Shape().Contour();
    LeaveClayAsItIs();
    Await("Painting");
    Play(0.5);
    GoBack();
    Await("Sculpting");
    EXPECT_NE(ThePot().Shape().Contour(), last);
}

TEST_F(PotteryOnScreen, ObeyedHintWaitsUntilNothingIsTouched) {
    Enter("Candlestick", {.TutorialEnabled = true});
    const auto* hint = minigame->Panel().Object().FindDescendant("Paint")->Get<Engine::CanvasGroup>();
    Play(3);
    EXPECT_EQ(hint->Alpha(), 1);
    // A place on the screen and not on the piece: 40% of the width and 80% of the height. Touches
    // there reach the step without depending on the wood's shape.
    const Base::Vector2 besideTheWood = app.screen.Size() * Base::Vector2(0.4f, 0.8f);
    Drag({besideTheWood, besideTheWood + Base::Vector2(20, 0)}, 1.5);
    Play(3);
    EXPECT_EQ(hint->Alpha(), 0);
    // A short touch starts the waiting anew. The hint is still hidden 3 seconds after it but
    // visible after 4.5, although more than 6 seconds have passed since the long drag by the first
    // of these checks.
    Drag({besideTheWood}, 0.1);
    Play(3);
    EXPECT_EQ(hint->Alpha(), 0) << "while the player touches anything, no hint is shown";
    Play(1.5);
    EXPECT_EQ(hint->Alpha(), 1);
}

TEST_F(PotteryOnScreen, GlassIsHeatedAndShaped) {
    OpenWindow();
    Enter("Glass");
    TakePicture("gob");
    EXPECT_TRUE(TheWorkshop().fire->IsEmitting()) << "the furnace has to burn from the start";
    app.input.MoveMouse(PointAt(0, 0.5f));
    app.input.PressMouse();
    Play(1.5);
    TakePicture("heating");
    // The pointers are used again after the later steps. The effects belong to the camera, so they
    // outlast the steps that need them.
    const auto effects = Controller().camera->Object().GetAll<Posteffect>();
    const auto areNeeded = [](const Posteffect* effect) { return effect->IsNeeded(); };
    EXPECT_EQ(effects.size(), 2u);
    EXPECT_TRUE(std::ranges::all_of(effects, areNeeded)) << "hot glass needs both effects";
    EXPECT_TRUE(app.haptics.IsEndless());
    // Waits for the vibration to end, for at most 300 frames. The state is still GlassHeating
    // then, so the vibration has to stop before the step changes and must not depend on leaving
    // it.
    for (int i = 0; i < 300 && app.haptics.IsEndless(); ++i) Frame();
    EXPECT_EQ(State(), "GlassHeating");
    EXPECT_TRUE(TheWorkshop().fire->IsEmitting());
    while (State() != "GlassBlowing") Frame();
    Await("GlassBlowing");
    // The finger has not been lifted since the heating. The radius is compared exactly, since the
    // slightest shaping by this old touch would be wrong.
    const float hot = ThePot().Shape().GetMaxRadius();
    app.input.MoveMouse(PointAt(0.05f, 0.5f));
    Play(0.3);
    EXPECT_FALSE(TheWorkshop().burner->IsPlaying())
        << "a finger that was down before the step must not start the burner";
    EXPECT_EQ(ThePot().Shape().GetMaxRadius(), hot);
    app.input.ReleaseMouse();
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown()) << "the step can end with a plain flask";
    Play(0.3);
    Drag({PointAt(0.6f, 0.95f), PointAt(0.15f, 0.95f)}, 1);
    app.input.PressMouse();
    Play(0.5);
    TakePicture("flame");
    app.input.ReleaseMouse();
    Click(*minigame->Panel().buttonBack); // back to a flask, which can be shaped again
    Play(1.2);
    const auto& steam = *TheWorkshop().coolingVfx;
    // Swipes toward the glass at heights from 0.05 upward, in steps of 0.1, for up to eight
    // rounds. Both loops stop as soon as the steam plays, because the glass is finished then and
    // the step goes on without the apply button.
    for (int round = 0; round < 8 && !steam.IsPlaying(); ++round)
        for (float y = 0.05f; y < 1.15f && !steam.IsPlaying(); y += 0.1f)
            Drag({PointAt(0.5f, y), PointAt(0.1f, y)}, 0.25);
    Play(0.5);
    TakePicture("cooling");
    Await("Painting");
    Play(0.5);
    TakePicture("glass");
    EXPECT_TRUE(std::ranges::none_of(effects, areNeeded)) << "cold glass needs no effects";
    Choose(1);
    Play(1.2);
    TakePicture("sapphire");
}

TEST(PotteryEnvironment, OmitsStepsWithoutSettings) {
    using enum StateType;
    Potter::MinigameEnvironment environment;
    // Creating the settings, even with nothing in them, is enough for the step to be listed.
    environment.Stencils.emplace();
    EXPECT_EQ(environment.StateOrder(), (std::vector{Sculpting, Firing, Stencils, Final}));
    environment.minigameType = MinigameType::Turning;
    environment.WoodBurning.emplace();
    EXPECT_EQ(environment.StateOrder(), (std::vector{Turning, MovingBlank, WoodBurning, Stencils, Final}));
    // An explicit order is filtered, too. Three of its steps drop out, while HandleDecoration
    // stays although there are no handles; Check() has to report that.
    environment.stateOrder = {Sculpting, MovingBlank, Brushes, Stencils, Colouring, HandleDecoration, Final};
    EXPECT_EQ(environment.StateOrder(), (std::vector{Sculpting, Stencils, HandleDecoration, Final}));
    // Gives the stencils something to choose, so that the missing handles are the one remaining
    // reason for the failure below.
    environment.Stencils->StencilAssets.emplace_back();
    EXPECT_FALSE(environment.Check()) << "the player could not leave a step without handles";
    environment.isTournament = true;
    EXPECT_TRUE(environment.Check()) << "in a tournament the player can leave any step";
    environment.isTournament = false;
    environment.Ornaments.Handles.emplace_back();
    EXPECT_TRUE(environment.Check());
    environment.stateOrder = {RawSelection, Sculpting, Final};
    EXPECT_FALSE(environment.Check()) << "the first step needs clays to choose from";

    environment.minigameType = MinigameType::UseOld;
    environment.meshType = MeshType::Plafond;
    // With UseOld, the old type decides both the minigame and the mesh. The mesh type set above is
    // Plafond, yet Cap has to win.
    environment.typeOfMinigame = OldMinigameType::Cap;
    EXPECT_EQ(environment.TypeOfMinigame(), MinigameType::Potter);
    EXPECT_EQ(environment.TypeOfMesh(), MeshType::Cap) << "the old type names the kind of mesh, too";
    environment.typeOfMinigame = OldMinigameType::Turning;
    EXPECT_EQ(environment.TypeOfMesh(), MeshType::Turning);
}
