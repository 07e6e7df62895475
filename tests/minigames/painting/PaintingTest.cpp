/*
 * Tests the painting crafts on two levels. Plain tests drive single parts, such as the pendulum,
 * the rope, the bounds and the paint flow, with fixed steps and no window. Many tests on the
 * fixture play the craft itself: they enter an environment, wait for a step by its name, touch or
 * click, and move on with Apply or back with GoBack. Checks on pixels read the render target from
 * the device, so those tests open a window first. Some tests load an environment and change it
 * before Enter, which works because the craft then gets the same loaded object.
 */
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/motion/Clip.h"
#include "engine/scene/Copy.h"
#include "minigames/painting/FinalState.h"
#include "minigames/painting/pendulum/DecorationStates.h"
#include "minigames/painting/pendulum/GameplayState.h"
#include "minigames/painting/strings/RopeController.h"
#include "minigames/painting/strings/RopeStates.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundManager.h"
#include "tests/TestApplication.h"
#include "tests/minigames/CraftOnScreen.h"
#include "tests/minigames/OneFinger.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <ranges>

using namespace QuonMinigames;
using Base::Vector2;
using Base::Vector3;

namespace {

// The helpers look up the controller and its camera anew at each call, so they need a craft that
// has already been entered.
struct PaintingOnScreen : CraftOnScreen {
    PaintingMinigames::MinigameController& Controller() const {
        return *minigame->Object().Get<PaintingMinigames::MinigameController>();
    }
    /// Returns the point of the screen that shows a point of the floor.
    Vector2 PointAt(float x, float z) const {
        return Controller().camera->CameraObject().WorldToScreen({x, 1, z}).XY();
    }
    /// Returns the painted fraction of a canvas.
    float PaintedFraction(std::size_t number = 0) {
        auto& canvas = *Controller().Data.CanvasAsset->Canvases()[number];
        const auto picture = window->Device().Read(*canvas.Surface().CurrentRT());
        std::size_t painted = 0;
        // A pixel has four bytes and the last one is its alpha, so the loop starts at 3. A pixel
        // counts as painted from an alpha of 128. The factor 4 below turns bytes into pixels: 250
        // painted pixels in 4000 bytes give 250 * 4 / 4000 = 0.25.
        for (std::size_t i = 3; i < picture->Pixels().size(); i += 4) painted += picture->Pixels()[i] > 127;
        return float(painted) * 4 / float(picture->Pixels().size());
    }
    // Both ends of the drag are the same point, so the finger goes down and up without moving.
    void Touch(Vector2 point) { Drag({point, point}, 0.02); }
    /// Throws one ball of paint at the background, and goes on to the next step.
    void ThrowABall(float x, float z) {
        Await("background");
        Touch(PointAt(x, z));
        // Leaves the ball time to fly and burst before the step is applied.
        Play(1.4);
        Apply();
        Await("swing");
    }
    /// Plays for `seconds` if pictures are saved, else for half a second, and then takes a picture.
    void PlayAndLook(double seconds, const std::string& name) {
        // The picture folder decides which time is played, so checks that follow a call must hold
        // after the short time as well as after the long one.
        Play(PictureFolder().empty() ? 0.5 : seconds);
        TakePicture(name);
    }
};

} // namespace

TEST(PendulumMotion, SwingsAndReactsToPushes) {
    Pendulum::PendulumMotion motion;
    motion.additionalSpeedScale = 0.01f;
    // The curve rises from 0 to 1 and ends there, so even a huge speed is mapped to about 1. The
    // push of 4000 below relies on this.
    motion.totalSpeedLimiter = Base::Curve({{0, 0, 1, 1}, {1, 1, 1, 0}});
    EXPECT_EQ(motion.EndPoint(), Vector3(0, -150, 0));
    motion.PlaceAt({15, 0});
    float furthest = 0, fastest = 0;
    for (int i = 0; i < 400; ++i) {
        motion.EvaluateAndApply(1, 24e-6); // 1: without friction
        // Without friction, a bucket released at 15 has to come up to about the same distance on
        // the other side, so the smallest x within the 400 steps is expected near -15.
        furthest = std::min(furthest, motion.Position().x);
        fastest = std::max(fastest, motion.CurrentSpeed());
    }
    EXPECT_NEAR(furthest, -15, 0.5f);
    EXPECT_NEAR(motion.EndPoint().Length(), 150, 0.01f) << "the rope has to keep its length";
    // The bucket was released on the x axis without a push, so nothing may move it sideways. The
    // comparison is exact for that reason.
    EXPECT_EQ(motion.Position().y, 0);
    motion.AddVelocity({0, 4000});
    motion.EvaluateAndApply(1, 24e-6);
    EXPECT_GT(motion.Position().y, 0.5f);
    EXPECT_LE(motion.CurrentSpeed(), 1.01f) << "the speed is limited";

    Pendulum::PendulumMotion knee;
    knee.midpointLevel = 0.25f;
    knee.PlaceAt({15, 0});
    // The speed is set directly here. One step later it must be unchanged and the position too, so
    // with a midpoint level above 0 the motion does not integrate the place of the bucket as it
    // did above.
    knee.SetSpeed({0, 1});
    knee.EvaluateAndApply(1, 24e-6);
    EXPECT_EQ(knee.Position(), Vector2(15, 0)) << "with a knee in its rope, the bucket stays where it was placed";
    EXPECT_EQ(knee.CurrentSpeed(), 1);
}

TEST(PendulumStatistics, CountStrokesAndCircles) {
    Pendulum::IngameStatisticsDrawingCounter counter;
    const auto pass = [&](float degrees, float distance) {
        // Sine goes to x and cosine to y, so 0 degrees lies on the positive y axis, and growing
        // angles turn towards positive x.
        const float angle = degrees * Base::DegreesToRadians;
        counter.Refresh({std::sin(angle) * distance, std::cos(angle) * distance});
    };
    // Each direction is visited far out and then near the middle. From 0 to 180 degrees is one
    // vertical stroke and from 90 to 270 one horizontal. From 45 to 225 and back to 45 are two
    // diagonals. The changes from 180 to 90 and from 270 to 45 do not lead to the opposite side
    // and must not count.
    for (const float degrees : {0, 180, 90, 270, 45, 225, 45})
        for (const float distance : {12, 2}) pass(degrees, distance);
    const std::map<std::string, float> wanted = {
        {"Verticals", 1}, {"Horizontals", 1}, {"Diagonals", 2}, {"Circles", 0}};
    for (const auto& [source, count] : wanted) EXPECT_EQ(counter.Count(source), count) << source;
    // Nineteen positions make 18 steps of 45 degrees, which is 810 degrees or two and a quarter
    // turns. Two circles are expected, and the turn runs against the direction of the later ones,
    // so both directions have to count.
    for (int step = 0; step <= 18; ++step) pass(float(step) * -45, 8);
    EXPECT_EQ(counter.Count("Circles"), 2);
    counter.OnUserStopsBucket();
    // Eight positions span just 7 * 45 = 315 degrees, one step short of a full turn.
    for (int step = 0; step < 8; ++step) pass(float(step) * 45, 8);
    EXPECT_EQ(counter.Count("Circles"), 2) << "an incomplete circle must not count";
    counter.OnUserStopsBucket();
    // These positions, at 360 and 405 degrees, would complete the turn begun above if the stop in
    // between had not discarded its progress.
    for (int step = 8; step < 10; ++step) pass(float(step) * 45, 8);
    EXPECT_EQ(counter.Count("Circles"), 2) << "a circle must not count when a finger has stopped the bucket on the way";

    Pendulum::IngameStatisticsBlotsCounter blots;
    // Four blots of three different brushes must give a total of 3 and 2 colours, so one of these
    // brushes is not counted. Both blots of brush 2 go to BlotsC.
    for (const int brush : {0, 2, 2, 7}) blots.AddBlot(brush);
    EXPECT_EQ(blots.Count("BlotsTotal"), 3);
    EXPECT_EQ(blots.Count("Colors"), 2);
    EXPECT_EQ(blots.Count("BlotsC"), 2);
}

TEST(StringRope, CanBeLaidAlongItsLineAndPulledOff) {
    using namespace StringPull;
    Base::Random random(1);
    ContourAsset asset;
    // Without the random shift, the points depend on the default shape alone, so the start of the
    // line can be compared with a fixed number.
    asset.randomShiftDistance = 0;
    const auto line = asset.MakePoints(random);
    ASSERT_EQ(line.size(), 81u);
    EXPECT_NEAR(line[0].z, -15.23f, 0.01f);
    const RopeConfig config;
    Rope rope(config, CanvasBounds::Rectangle({30, 40}), line);
    // The end of the rope starts at a height of 99 * 0.8 = 79.2, the length of 99 gaps between
    // segments, so the rope stands upright over the start of the line.
    EXPECT_NEAR(rope.Segments().back().y, 99 * 0.8f, 0.01f) << "the rope has to begin where the line begins";

    const std::vector<Vector3> places = PointsAlong(line, config.segmentCount);
    std::size_t target = 0;
    for (int i = 0; i < 4000 && !rope.IsCompletelyPlaced(); ++i) {
        // The target runs four places ahead of the part that is already laid and stops at the last
        // place. Leading the end this way makes it follow the line in order instead of cutting
        // across its loops.
        target = std::min(std::size_t(rope.CurrentIndex()) + 4, places.size() - 1);
        const Vector3 offset = places[target] - rope.Segments().back();
        // The height is dropped before the offset is normalized, so each move is 0.5 long on the
        // floor, however high the end of the rope still hangs. The limit of 4000 moves makes a
        // rope that gets stuck fail instead of hanging the test.
        rope.Move(Vector3(offset.x, 0, offset.z).Normalized() * 0.5f, 5);
    }
    ASSERT_TRUE(rope.IsCompletelyPlaced());
    for (std::size_t i = 1; i < places.size(); ++i) {
        // A segment may match any place of the line. This proves that the rope lies on the line,
        // but not that segment i lies at place i.
        const float nearest = std::ranges::min(
            places | std::views::transform([&](Vector3 place) { return (place - rope.Segments()[i]).Length(); }));
        EXPECT_LT(nearest, 0.01f) << i;
    }

    rope.Hold(50);
    for (int i = 0; i < 2000 && !rope.IsCompletelyDragged(); ++i) {
        rope.Drag({0, 0, -0.4f});
        // Neighbours are checked after each small pull, not just at the end, because a rope may
        // tear on the way and close up again. The assertion stops at the first gap and reports the
        // move and the segment.
        for (std::size_t k = 1; k < places.size(); ++k)
            ASSERT_LT((rope.Segments()[k] - rope.Segments()[k - 1]).Length(), 2 * config.segmentLength)
                << i << " " << k;
    }
    EXPECT_TRUE(rope.IsCompletelyDragged());
}

TEST(StringRope, SkippingLaysItAutomatically) {
    using namespace StringPull;
    Base::Random random(1);
    // Unlike in the test above, the random shift keeps its default here. The fixed seed makes the
    // shape the same in each run.
    Rope rope(RopeConfig(), CanvasBounds::Rectangle({30, 40}), ContourAsset().MakePoints(random));
    for (int i = 0; i < 2000 && !rope.IsCompletelyPlaced(); ++i) rope.PlaceAuto(0.5f);
    EXPECT_TRUE(rope.IsCompletelyPlaced());
}

TEST(StringBounds, KnowWhetherAPointIsInside) {
    const StringPull::CanvasBounds bounds({{1, 1}, {-1, 1}, {-1, -1}, {1, -1}});
    EXPECT_TRUE(bounds.Contains({0.5f, 0, 0}));
    EXPECT_FALSE(bounds.Contains({1.5f, 0, 0}));
    EXPECT_EQ(bounds.ClosestPoint({3, 0, 0.5f}), Vector3(1, 0, 0.5f));
    // The path enters the square at x = 1, which is 2 away from its start at x = 3. The next path
    // lies completely outside and must give no crossing.
    EXPECT_FLOAT_EQ(bounds.Cross({3, 0, 0}, {0, 0, 0})->distance, 2);
    EXPECT_FALSE(bounds.Cross({3, 0, 0}, {4, 0, 0}));
}

TEST(StringBounds, HandleRectanglesAndEllipses) {
    using StringPull::CanvasBounds;
    // Sizes are full widths: the box reaches from -1 to 1, and the ellipse around (5, 0) has half
    // axes of 1 and 2. That is why z = 1.9 is still inside it.
    const CanvasBounds box = CanvasBounds::Rectangle({2, 2}), ellipse = CanvasBounds::Ellipse({2, 4}, {5, 0});
    // The point is already inside, so it has to come back unchanged instead of being moved to the
    // edge.
    EXPECT_EQ(box.ClosestPoint({0.3f, 0, 0.9f}), Vector3(0.3f, 0, 0.9f));
    EXPECT_TRUE(ellipse.Contains({5, 0, 1.9f}));
    EXPECT_FALSE(ellipse.Contains({0, 0, 0}));
    // This path starts inside and leaves the ellipse. A crossing is reported on the way in, as in
    // the last check of this test, but not on the way out.
    EXPECT_FALSE(ellipse.Cross({5, 0, 0}, {9, 0, 0}));
    // The half axes are 10 and 20. On the diagonal x = z = t, the edge is where t * t * (1 / 100 +
    // 1 / 400) = 1, so t is the square root of 80, about 8.944. The geometrically nearest point
    // would be a different one.
    const Vector3 edge = CanvasBounds::Ellipse({20, 40}).ClosestPoint({20, 0, 20});
    EXPECT_NEAR(edge.x, 8.944f, 0.001f); // in the direction of the middle
    EXPECT_NEAR(edge.z, 8.944f, 0.001f);
    EXPECT_NEAR(ellipse.Cross({0, 0, 0}, {5, 0, 0})->position.x, 4, 0.01f);
}

TEST(StringContour, FindsPointsByTheirDistanceAlongTheLine) {
    TestApplication app{"content"};
    Base::Random random(1);
    StringPull::ContourAsset asset;
    asset.randomShiftDistance = 0;
    auto& contour = app.scenes.Add("Contour").Add<StringPull::Contour>();
    contour.Init(asset, contour.Object().AddChild("Pencil"), random);
    const auto& points = contour.Points();
    // The argument is an index with a fraction, so 2.5 is halfway between points 2 and 3.
    EXPECT_EQ(contour.GetPoint(2.5f), (points[2] + points[3]) / 2);
    // The result is the index of the point before plus the distance from it, not a share of the
    // gap. If points 7 and 8 were 0.8 apart, their middle would give 7.4 instead of 7.5.
    EXPECT_NEAR(contour.GetProgress((points[7] + points[8]) / 2), 7 + (points[8] - points[7]).Length() / 2, 0.001f);
    const std::vector<Vector3> line = {{0, 0, 0}, {6, 0, 0}, {0, 0, 0}};
    const auto along = [&line](bool isClosed) {
        std::vector<float> values;
        // Rounding to tenths allows an exact comparison of the vectors.
        for (const Vector3 point : StringPull::PointsAlong(line, 4, isClosed))
            values.push_back(std::round(point.x * 10));
        return values;
    };
    // The line goes out to x = 6 and back, 12 in length. With false, four points are 12 / 4 = 3
    // apart and the end is left out: distances 0, 3, 6 and 9 give x = 0, 3, 6 and 3. With true,
    // they are 12 / 3 = 4 apart and reach the end: x = 0, 4, 4 and 0.
    EXPECT_EQ(along(false), (std::vector<float>{0, 30, 60, 30}));
    EXPECT_EQ(along(true), (std::vector<float>{0, 40, 40, 0}));
}

TEST(PaintingCanvas, ReportsWhereAPathCrossesIt) {
    TestApplication app{"content"};
    const auto& canvas = app.scenes.Add("canvas").Add<PaintingMinigames::Canvas>();
    // The canvas is met at a height of 0.5. The path falls from 2 to 0 and reaches 0.5 after three
    // quarters of its way, where x is 3.
    EXPECT_EQ(canvas.IsAcrossedBy({0, 2, 0}, {4, 0, 0}), Vector3(3, 0.5f, 0));
    // The first of these paths ends at height 1, before it reaches the canvas. The second passes
    // through from below, and only a path that comes down counts.
    EXPECT_FALSE(canvas.IsAcrossedBy({0, 2, 0}, {0, 1, 0}));
    EXPECT_FALSE(canvas.IsAcrossedBy({0, 0, 0}, {0, 2, 0}));
    EXPECT_FALSE(canvas.IsAcrossedBy({30, 2, 0}, {30, 0, 0})) << "the line misses the canvas";
}

TEST(PaintingEnvironment, RequiresItsStepsInOrder) {
    PaintingMinigames::PaintingEnvironment environment;
    environment.states.push_back(std::make_unique<StringPull::PrepareStateConfig>());
    environment.states.push_back(std::make_unique<StringPull::PlaceRopeStateConfig>());
    environment.states.push_back(std::make_unique<StringPull::DragRopeStateConfig>());
    EXPECT_FALSE(environment.Check()) << "without a final step, the craft would never end";
    environment.states.push_back(std::make_unique<PaintingMinigames::FinalStateConfig>());
    EXPECT_TRUE(environment.Check());
    // Moves the first step behind the final one. The set of steps is still complete, so the check
    // can fail only because of their order.
    std::ranges::rotate(environment.states, environment.states.begin() + 1);
    EXPECT_FALSE(environment.Check());
}

TEST(PaintFlow, StartsAfterAPauseAndFadesAtTheEnd) {
    TestApplication app{"content"};
    auto& canvas = app.scenes.Add("canvas").Add<PaintingMinigames::Canvas>();
    canvas.isFloor = true;
    canvas.Init();
    // The corner at negative x and z has the texture coordinates (1, 1), not (0, 0). Code that
    // reads pixels has to go through Downscale for this reason.
    EXPECT_EQ(canvas.Downscale({-15, 0, -20}), Vector2(1, 1));
    // The ray starts above the canvas and points upwards, so it must not hit.
    EXPECT_FALSE(canvas.RaycastWorldRay({{0, 5, 0}, {0, 1, 0}}, true));
    const Pendulum::Brush brush;
    Pendulum::PaintFlowEmitter emitter(brush, {&canvas});
    float x = 0;
    // Each step moves the source by 0.5 and lasts 0.02 seconds. After the first 12 steps x is 6,
    // so the source is still above the canvas, whose corner lies at x = -15.
    const auto step = [&](bool isPainting) { emitter.UpdateSelf(isPainting, {x += 0.5f, 20, 0}, 10, 0.02f); };
    // Two painting steps are not enough to release a drop. The third one, below, releases the
    // first.
    for (const bool isPainting : {false, true, true}) step(isPainting);
    EXPECT_EQ(emitter.Particles().size(), 0u);
    step(true);
    EXPECT_EQ(emitter.Particles().size(), 1u);
    for (int i = 0; i < 8; ++i) step(false);
    // The drops go on after the painting has stopped, until the stroke has six. They are numbered
    // down towards its end, from 6 for the first drop to 1 for the last. The assertion protects
    // the calls of front and back, which need a list that is not empty.
    ASSERT_EQ(emitter.Particles().size(), 6u) << "each stroke has at least one drop";
    EXPECT_EQ(emitter.Particles().back().tailIndex, 1);
    EXPECT_EQ(emitter.Particles().front().tailIndex, 6);
    EXPECT_NEAR(emitter.Particles().back().landingPoint.y, 0.5f, 0.001f);
    // These steps last 200 * 0.02 = 4 seconds, in which the drops land and are removed, and no new
    // ones may appear.
    for (int i = 0; i < 200; ++i) step(false);
    EXPECT_TRUE(emitter.Particles().empty());
}

TEST_F(PaintingOnScreen, PendulumPaintsAPicture) {
    OpenWindow();
    Enter("Pendulum", "Sunset");
    Await("background");
    TakePicture("start");
    Touch(PointAt(6, 8));
    Play(1.5);
    EXPECT_GT(PaintedFraction(), 0.05f);
    // Within a step that already has paint, the back button takes the paint away and does not
    // leave the step. The next touch still belongs to the background.
    Click(*minigame->Panel().buttonBack);
    EXPECT_EQ(PaintedFraction(), 0) << "the undo button has to clean the canvas";
    Touch(PointAt(-6, 8));
    Play(0.4);
    TakePicture("flying");
    Play(1.2);
    Choose(1);
    Touch(PointAt(8, -4));
    Choose(2);
    Touch(PointAt(-3, -12));
    Play(1.5);
    TakePicture("background");
    Apply();
    Await("swing");
    Play(0.3);
    TakePicture("bucket");
    // Measured after the last ball has landed, so that growth beyond it can come only from the
    // bucket.
    const float background = PaintedFraction();
    // The drag starts at the middle of the floor, where the bucket hangs, pulls it aside and lets
    // it go with a sideways movement, so that it swings in curves.
    Drag({PointAt(0, 0), PointAt(-11, 12), PointAt(-8, 13)}, 0.3);
    Play(1);
    TakePicture("swinging");
    PlayAndLook(5, "painted");
    EXPECT_GT(PaintedFraction(), background) << "the bucket has to leave a line of paint";
    Click(minigame->Panel().Group(2).Button(1));
    PlayAndLook(6, "sea");
    Click(minigame->Panel().Group(2).Button(2));
    PlayAndLook(4, "pearls");
    Apply();
    Await("final");
    Play(1);
    TakePicture("signing");
    Play(1.4);
    TakePicture("coming");
    Play(1.4);
    TakePicture("hanging");
    // Waits up to 10 seconds, but stops as soon as the craft has delivered its result.
    for (int i = 0; i < 20 && !result; ++i) Play(0.5);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    // Has to be an assertion, because the first picture is accessed by index below.
    ASSERT_EQ(result->FinalRenderedResult.size(), 1u);
    if (!PictureFolder().empty()) {
        const auto& made = result->FinalRenderedResult[0][0];
        Engine::Files::Write(PictureFolder() + "/result.png", ToPng(*made.Subject->Image));
        Engine::Files::Write(PictureFolder() + "/shadow.png", ToPng(*made.Shadow->Image));
    }
}

TEST_F(PaintingOnScreen, PaintsThroughAStencilAndPrintsOverIt) {
    OpenWindow();
    Enter("Pendulum", "Night");
    Await("stencil_attach");
    Play(0.7);
    TakePicture("fern");
    const auto& canvas = *Controller().Data.CanvasAsset->Canvases().front();
    // The second click comes 0.3 seconds after the first, while the stencils are still being
    // exchanged. The canvas must have no stencil right after it and a new one a second later.
    Click(minigame->Panel().Group(2).Button(1));
    Play(0.3);
    Click(minigame->Panel().Group(2).Button(2));
    TakePicture("leaves");
    EXPECT_FALSE(canvas.Stencil) << "the next stencil appears only when the old one is off";
    Play(1);
    EXPECT_TRUE(canvas.Stencil);
    TakePicture("another");
    const auto& hint = *minigame->Panel().Object().FindDescendant("Hint")->GetBelow<Engine::Text>();
    // A copy of the text, so that the comparison after the change of steps is not made with the
    // changed text itself.
    const std::string goal = hint.GetText();
    Apply();
    // The smallest scale over 60 frames is kept, because a button that shrinks and grows back
    // would look normal at the end.
    float smallestScale = 1;
    for (int i = 0; i < 60; ++i) {
        Frame();
        smallestScale = std::min(smallestScale, minigame->Panel().buttonClose->Object().LocalScale().x);
    }
    EXPECT_GT(smallestScale, 0.99f) << "the close button must not disappear between two steps that have it";
    EXPECT_EQ(hint.GetText(), goal) << "the goal has to name the next step";
    ThrowABall(4, 9);
    // Taken after the ball, which was also thrown with the stencil on, so the limit below applies
    // to the paint of the bucket alone.
    const float background = PaintedFraction();
    Drag({PointAt(0, 0), PointAt(-12, 10), PointAt(-8, 12)}, 0.3);
    PlayAndLook(5, "through");
    EXPECT_LT(PaintedFraction(), background + 0.02f) << "most of the paint has to stay on the stencil";
    Apply();
    Await("stencil_detach");
    Play(0.3);
    TakePicture("off");
    Await("silhouette");
    Play(0.3);
    TakePicture("birds");
    EXPECT_EQ(Controller().Data.Images.size(), 2u) << "the chosen print has to be shown on the canvas";
    Apply();
    Await("final");
    EXPECT_EQ(Controller().Data.Images.size(), 3u);
    PlayAndLook(4.5, "final");
}

TEST_F(PaintingOnScreen, UndoGoesBackStepByStep) {
    OpenWindow();
    Enter("Pendulum", "Night", {.DisableTapToContinue = false});
    const auto applyAfterPause = [this] {
        Play(0.5);
        Apply();
    };
    // Both references are kept for the whole test. Going back therefore has to restore the same
    // artwork and canvas, not build new ones.
    const auto& artwork = *Controller().Data.CanvasAsset;
    auto& canvas = *Controller().Data.CanvasAsset->Canvases().front();
    Await("stencil_attach");
    GoBack();
    Play(0.1);
    EXPECT_TRUE(canvas.Stencil) << "the first step has no step before it";
    applyAfterPause();
    Await("background");
    GoBack();
    Await("stencil_attach");
    Play(0.7);
    applyAfterPause();
    ThrowABall(0, 0);
    Drag({PointAt(0, 0), PointAt(-12, 10), PointAt(-8, 12)}, 0.3);
    Play(3);
    applyAfterPause();
    Await("silhouette");
    // This value belongs to the print that the step starts with, and the one below to the print
    // chosen afterwards. Going back one step has to bring back the second value. Going back to the
    // swing and applying again starts the print step anew, so it has to give the first one.
    const float printed = PaintedFraction();
    Play(0.5);
    Click(minigame->Panel().Group(2).Button(1));
    Play(0.1);
    const float withOtherPrint = PaintedFraction();
    EXPECT_NE(withOtherPrint, printed);
    applyAfterPause();
    Await("final");
    const auto& paper = *Controller().Canvases().back()->Object().Get<Engine::MeshRenderer>();
    // A copy of the position, so it still tells where the picture lay after the lift. The picture
    // must be there after one second of the final step, and more than 10 units away three seconds
    // later.
    const Vector3 onTheFloor = artwork.Object().Position();
    Play(1);
    TakePicture("signed");
    EXPECT_LT((artwork.Object().Position() - onTheFloor).Length(), 0.1f) << "the picture is signed before it is lifted";
    EXPECT_EQ(paper.SharedMaterial()->Float("_Opacity"), 1);
    Play(3);
    TakePicture("final");
    EXPECT_GT((artwork.Object().Position() - onTheFloor).Length(), 10);
    EXPECT_EQ(paper.SharedMaterial()->Float("_Opacity"), 0);

    GoBack();
    Play(0.1);
    EXPECT_TRUE(minigame->Panel().IsCovered());
    Await("silhouette");
    TakePicture("print again");
    EXPECT_FLOAT_EQ(PaintedFraction(), withOtherPrint) << "the print that the player chose has to be still there";
    EXPECT_EQ(minigame->Panel().Group(2).Selection(), 1);
    EXPECT_EQ(artwork.Object().Position(), Vector3::Zero) << "the picture has to lie on the floor again";
    EXPECT_EQ(paper.SharedMaterial()->Float("_Opacity"), 1);
    GoBack();
    Await("swing");
    Play(0.7);
    TakePicture("stencil again");
    // The print has been taken off again, so less is painted than before, although the paint of
    // the bucket remains.
    EXPECT_LT(PaintedFraction(), printed);
    EXPECT_TRUE(canvas.Stencil);
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown());
    applyAfterPause();
    Await("silhouette");
    EXPECT_FLOAT_EQ(PaintedFraction(), printed);
    EXPECT_FALSE(canvas.Stencil);
    applyAfterPause();
    Await("final");
    Play(6);
    EXPECT_GT((artwork.Object().Position() - onTheFloor).Length(), 10);
    EXPECT_FALSE(result) << "the craft must not end before the player taps";
    // Enter was called with DisableTapToContinue set to false, so the craft waits in its final
    // step until this touch.
    Touch(app.screen.Size() / 2);
    Play(6);
    EXPECT_TRUE(result);
}

TEST_F(PaintingOnScreen, BackgroundStepIsOptional) {
    const auto environment = app.content.Load<PaintingMinigames::PaintingEnvironment>("minigames/painting/Sunset");
    // Replaces the step before the craft is entered, so that the craft starts at the swing. No
    // pixels are read in this test, so it needs no window.
    environment->states.front() = PaintingMinigames::GameStateConfig::Classes().Make("Placeholder");
    Enter("Pendulum", "Sunset");
    Await("swing");
    EXPECT_EQ(Controller().Data.Images.size(), 1u);
    GoBack();
    Play(0.5);
    EXPECT_EQ(State(), "swing") << "without a step before it, the current one stays";
}

TEST_F(PaintingOnScreen, AllCanvasesOfTheStudioArePainted) {
    const auto environment = app.content.Load<PaintingMinigames::PaintingEnvironment>("minigames/painting/Sunset");
    environment->levelAsset = "minigames/painting/Medallion";
    Enter("Pendulum", "Sunset");
    const auto canvases = Controller().Canvases();
    EXPECT_EQ(canvases.size(), 3u);
    EXPECT_TRUE(canvases.back()->isFloor);
    // The list of the controller also contains the floor, while the list of the artwork holds just
    // what belongs to the picture. Results and skipping have to use the latter.
    EXPECT_EQ(Controller().Data.CanvasAsset->Canvases().size(), 1u) << "only one canvas is the player's picture";
}

TEST_F(PaintingOnScreen, FramesCanHaveAnyShape) {
    const auto environment = app.content.Load<PaintingMinigames::PaintingEnvironment>("minigames/painting/Sunset");
    environment->canvasFrames = {{.frameTemplate = "minigames/Sunlight"}};
    Enter("Pendulum", "Sunset");
    const Engine::SceneObject& canvas = Controller().Data.CanvasAsset->Canvases().front()->Object();
    // Relies on the frame being the last child that is added to the canvas.
    const Engine::SceneObject& frame = *canvas.Children().back();
    EXPECT_FALSE(frame.IsActive()) << "the frame appears only at the end";
    EXPECT_EQ(frame.LocalPosition(), Vector3());
    EXPECT_EQ(frame.LocalScale(), Vector3::One);
    EXPECT_EQ(frame.Layer(), canvas.Layer());
}

TEST_F(PaintingOnScreen, BucketCanBeRefilled) {
    const Pendulum::BucketPreset preset;
    auto& paint = app.scenes.Add("dye").Add<Pendulum::BucketDyeSurface>();
    // An amount of 10 is used up at 1 per second, so after 5 seconds the surface has to be halfway
    // between full and empty.
    paint.Init(preset, 10);
    const auto levelAfter = [&](float seconds) {
        paint.UpdateSelf(true, Base::Color::White, seconds);
        return paint.Object().FindChild("Surface")->LocalPosition().y;
    };
    EXPECT_FLOAT_EQ(levelAfter(5), (preset.emptySurface.y + preset.filledSurface.y) / 2);
    paint.ResetSelf();
    // A step of 0 seconds uses no paint, so this shows the level right after the reset.
    EXPECT_FLOAT_EQ(levelAfter(0), preset.filledSurface.y);
}

TEST_F(PaintingOnScreen, EndsOfLinesAreConfigurable) {
    OpenWindow();
    Enter("Pendulum", "Sunset");
    Await("background");
    const auto ends = std::make_shared<Engine::Texture>(8, 1);
    // Only the left half of the strip is white. The right half keeps the initial pixels, which
    // have to be transparent for the last check.
    for (int x = 0; x < 4; ++x) ends->SetPixel(x, 0, Base::Color::White);
    const Pendulum::Brush settings{.paintingLineWidth = 4};
    Pendulum::DrawingBrush brush(settings, std::make_shared<Engine::Sprite>(ends));
    auto& canvas = *Controller().Data.CanvasAsset->Canvases().front();
    const Vector3 across(1, 0, 0);
    // The line runs from z = -15 to 15 and the strip is stretched along it from 0 to 1. At z = -8
    // the strip is read at 7 / 30 = 0.23, in the white half, and at z = 8 at 23 / 30 = 0.77, in
    // the other one.
    brush.DrawSolid(canvas, {{0, 1, -15}, across, 0, 0}, {{0, 1, 15}, across, 1, 1}, 0);
    const auto picture = window->Device().Read(*canvas.Surface().CurrentRT());
    const auto alphaAt = [&](float z) {
        // Goes from the world to the canvas and then to texture coordinates, because the canvas
        // may be moved and its texture runs against the axes.
        const Vector2 place = canvas.Downscale(canvas.Object().WorldToLocal({0, 1, z}));
        return picture->Pixel(int(place.x * float(picture->width)), int(place.y * float(picture->height))).a;
    };
    EXPECT_EQ(alphaAt(-8), 1);
    EXPECT_EQ(alphaAt(8), 0) << "the colour of the line has to fade towards its end";
}

TEST_F(PaintingOnScreen, PaintSpreadsForAConfiguredTime) {
    OpenWindow();
    auto& canvas = app.scenes.Add("canvas").Add<PaintingMinigames::Canvas>();
    // With 256 pixels for 32 units, one unit is 8 pixels, which is the factor used when reading
    // below.
    canvas.BoundsSize = {32, 1, 32};
    canvas.textureDimensions = {256, 256};
    canvas.Init();
    // Covers the texture from 0 to 0.5 in its width, so pixel 127 is the last painted one and
    // pixel 128, at 0 units, the first empty one.
    const Engine::Vertex half[] = {{{0, 0}, {}, {}}, {{0.5f, 0}, {}, {}}, {{0, 1}, {}, {}}, {{0.5f, 1}, {}, {}}};
    const std::uint16_t triangles[] = {0, 1, 2, 1, 3, 2};
    canvas.Surface().Draw(half, triangles);
    const auto alphaASecondLater = [&](float units) {
        Play(1);
        // Each call plays another second before it reads, so the paint has spread for two seconds
        // at the last check. Half a unit is pixel 132, and 4 units are pixel 160.
        return window->Device().Read(*canvas.Surface().CurrentRT())->Pixel(128 + int(units * 8), 128).a;
    };
    EXPECT_EQ(alphaASecondLater(0), 0) << "paint spreads only on canvases for strings";
    canvas.SetSpreadingSpeed(0.1f);
    canvas.Spreading = false;
    EXPECT_EQ(alphaASecondLater(0), 0);
    canvas.Spreading = true;
    EXPECT_GT(alphaASecondLater(0.5f), 0.2f) << "the paint has to spread in a second";
    EXPECT_LT(alphaASecondLater(4), 0.01f) << "paint has to get thinner where it spreads";
    // Measured while the paint still spreads. Afterwards, exactly one texture of 256 * 256 pixels
    // with 4 bytes each, 262144 bytes, has to be freed.
    const std::size_t memory = window->Device().Memory();
    canvas.Spreading = false;
    Play(2);
    EXPECT_EQ(window->Device().Memory(), memory - 256 * 256 * 4) << "a painting at rest has to need only one texture";
}

TEST_F(PaintingOnScreen, RoundCanvasKeepsItsShape) {
    OpenWindow();
    Enter("Pendulum", "Mandala");
    Await("background");
    TakePicture("empty");
    for (const Vector2 at : {Vector2(0, 0), Vector2(7, 7), Vector2(-7, -7)}) {
        Touch(PointAt(at.x, at.y));
        Play(1.2);
    }
    TakePicture("balls");
    const float painted = PaintedFraction();
    // This point is about 18.4 from the middle, while the balls at (7, 7) and (-7, -7) were about
    // 9.9 away. Nothing may be drawn here, so the painted fractions are compared exactly.
    Touch(PointAt(13, 13));
    Play(1.2);
    EXPECT_EQ(PaintedFraction(), painted) << "a round canvas has no corners to paint";
    EXPECT_TRUE(minigame->Targets().IsCompleted(TargetID::First)) << "the goal of three balls has to be reached";
    Apply();
    Await("swing");
    Play(0.3);
    TakePicture("bucket");
    Drag({PointAt(0, 0), PointAt(-12, 10), PointAt(-8, 12)}, 0.3);
    PlayAndLook(6, "swinging");
    auto& canvas = *Controller().Data.CanvasAsset->Canvases().front();
    const auto picture = window->Device().Read(*canvas.Surface().CurrentRT());
    EXPECT_GT(picture->Pixel(picture->width / 2, picture->height / 2).a, 0.5f);
    Apply();
    PlayAndLook(6, "final");
}

TEST_F(PaintingOnScreen, SkippingFillsAllCanvases) {
    OpenWindow();
    Enter("Pendulum", "Triptych", {.TutorialEnabled = true});
    Await("background");
    Play(1);
    TakePicture("tutorial");
    auto& first = Controller().Data.CanvasAsset->skipSettings.front();
    // A canvas that waits for itself could block the skipping for good. The test demands that it
    // is painted like the others and that the craft still ends.
    first.joinCanvas = first.canvas; // refers to itself by mistake
    first.startType = PaintingMinigames::CanvasSkipStartType::Join;
    Click(*minigame->Panel().buttonSkip);
    PlayAndLook(2, "bursts");
    EXPECT_FALSE(minigame->Panel().Object().FindDescendant("Hint")->Get<HidingPart>()->IsShown())
        << "after the skip, no hint is needed";
    std::vector<float> painted(Controller().Data.CanvasAsset->Canvases().size());
    ASSERT_EQ(painted.size(), 3u);
    for (int i = 0; i < 40 && !result; ++i) {
        // Measured before each half second is played, so the vector keeps the last values from
        // before the result arrived. If the result came too early, the zeros would make the check
        // below fail.
        for (std::size_t number = 0; number < painted.size(); ++number) painted[number] = PaintedFraction(number);
        Play(0.5);
    }
    ASSERT_TRUE(result);
    EXPECT_THAT(painted, testing::Each(testing::Gt(0.2f)));
    std::vector<std::string> transitions;
    for (const auto& [name, data] : events) {
        // The data come as pairs, and a map finds them by key. A missing key gives an empty
        // string, which then shows up in the list of transitions.
        std::map<std::string, std::string> values(data.begin(), data.end());
        if (name == "quon_change_scene") transitions.push_back(values["from_screen"] + " " + values["to_screen"]);
    }
    EXPECT_THAT(transitions, testing::ElementsAre("prefinal final", "swing final", "background final"))
        << "each skipped step has to lead straight to the final one";
    if (!PictureFolder().empty())
        Engine::Files::Write(PictureFolder() + "/result.png", ToPng(*result->FinalRenderedResult[0][0].Subject->Image));
}

TEST_F(PaintingOnScreen, HintForThePrintIsShownAfterASkippedStep) {
    OpenWindow();
    Enter("Pendulum", "Meadow");
    Await("background");
    Play(0.5);
    // Here the skip leads to a step in which the player still has to choose, so the hint must be
    // visible, unlike after a skip that runs to the end.
    Click(*minigame->Panel().buttonSkip);
    Await("silhouette");
    EXPECT_TRUE(minigame->Panel().Object().FindDescendant("Hint")->Get<HidingPart>()->IsShown());
}

TEST_F(PaintingOnScreen, ShadowOfTheBucketIsConfigurable) {
    // Works on a copy, so that the settings below do not change the loaded template.
    auto& shadow = Engine::Copy(*app.content.Load<Pendulum::BucketShadow>("minigames/painting/BucketShadow"));
    shadow.bottomY = 10;
    shadow.topY = 30;
    shadow.bottomScale = 4;
    shadow.topScale = 6;
    shadow.bottomAlpha = 1;
    shadow.topAlpha = 0.5f;
    shadow.deltaPositionScale = 2;
    shadow.positionOffset = {1, 0, 0};
    shadow.offsetByY = {0, 0, 8};
    // Heights from 10 to 30 run from bottom to top. At 20, halfway, the scale is 5, the alpha 0.75
    // and the offset 4. At 40 the share is 1.5: the scale goes on to 4 + 1.5 * 2 = 7 and the alpha
    // to 1 - 1.5 * 0.5 = 0.25, but the offset stops at 8.
    const struct {
        float height, scale, alpha, aside;
    } cases[] = {{10, 4, 1, 0}, {20, 5, 0.75f, 4}, {30, 6, 0.5f, 8}, {40, 7, 0.25f, 8}};
    for (const auto& test : cases) {
        shadow.UpdateSelf({3, test.height, 0});
        // The bucket is at x = 3, so the shadow has to be at 3 * 2 + 1 = 7. The height of the
        // bucket must not become the height of the shadow.
        EXPECT_EQ(shadow.Object().Position(), Vector3(7, 0, test.aside)) << test.height;
        EXPECT_FLOAT_EQ(shadow.Object().LocalScale().x, test.scale);
        EXPECT_FLOAT_EQ(shadow.Object().Get<Engine::SpriteRenderer>()->color.a, test.alpha);
    }
}

TEST_F(PaintingOnScreen, PaintIsThickerOnConfiguredParts) {
    auto& work = app.scenes.Add("Work").Add<PaintingMinigames::CanvasAsset>();
    auto& cloth = work.Object().AddChild("Cloth");
    auto& name = work.Object().AddChild("Name");
    name.SetLocalPosition({3, 0.5f, 1});
    work.widthScalingTransforms = {Engine::Ref(&cloth)};
    work.widthScalingYTransforms = {Engine::Ref(&name)};
    // Each list is treated in its own way: the cloth is stretched in height, while the name keeps
    // its size and is lifted from 0.5 to 1, so that it stays on top of the thicker cloth. The root
    // stays as it is.
    work.ApplyWidthScale(2);
    EXPECT_EQ(work.Object().LocalScale(), Vector3::One);
    EXPECT_EQ(cloth.LocalScale(), Vector3(1, 2, 1));
    EXPECT_EQ(name.LocalPosition(), Vector3(3, 1, 1));
}

TEST_F(PaintingOnScreen, InfinitePaintIsNotUsedUp) {
    const auto environment = app.content.Load<PaintingMinigames::PaintingEnvironment>("minigames/painting/Sunset");
    // A small supply that would run out within the 3 seconds played below if it were used up.
    environment->paintFlowAmount = 1;
    OpenWindow();
    Enter("Pendulum", "Sunset");
    ThrowABall(6, 8);
    // ThrowABall returns when the swing has begun, so the current state has the expected type.
    // Otherwise the cast to a reference would throw.
    auto& state = dynamic_cast<Pendulum::GameplayState&>(*CurrentState());
    state.SetInfinitePaint(true);
    Drag({PointAt(0, 0), PointAt(-11, 12), PointAt(-8, 13)}, 0.3);
    Play(3);
    EXPECT_EQ(State(), "swing");
    state.SetInfinitePaint(false);
    Play(0.5);
    EXPECT_EQ(State(), "swing") << "endless paint must not use up any";
    // Apply is not called here: the step has to end by itself once the limited paint has run out.
    Await("final");
}

TEST_F(PaintingOnScreen, TutorialExplainsStepByStep) {
    OpenWindow();
    Enter("Pendulum", "Sunset", {.TutorialEnabled = true});
    const auto isShown = [&](const char* hint) {
        // Hints fade in and out, so one counts as shown when it is nearly opaque. The calls of
        // Play before the checks leave time for the fading.
        return minigame->Panel().Object().FindDescendant(hint)->Get<Engine::CanvasGroup>()->Alpha() > 0.9f;
    };
    Await("background");
    Play(0.6);
    EXPECT_TRUE(isShown("Knock"));
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown());
    Touch(PointAt(6, 8));
    Play(1.3);
    EXPECT_FALSE(isShown("Knock")) << "the hint has to end after one ball";
    Apply();
    Await("swing");
    Play(0.8);
    TakePicture("push");
    const auto& bucket = minigame->Object().GetBelow<Pendulum::PendulumController>()->CurrentBucket();
    // The hint moves with the bucket, so its place is compared with the projection of the bucket
    // onto the screen.
    const Vector2 spot = Controller().camera->CameraObject().WorldToScreen(bucket.Object().Position()).XY();
    EXPECT_LT((minigame->Panel().Object().FindDescendant("Swing")->Position().XY() - spot).Length(), 1);
    EXPECT_TRUE(isShown("Swing"));
    // Touches the bucket without pulling it. The hint has to vanish, but the player has not swung
    // the bucket yet, so the tutorial does it a little later.
    Touch(spot);
    Play(0.8);
    EXPECT_FALSE(isShown("Swing"));
    const auto isSwinging = [this] {
        return minigame->Object().GetBelow<Pendulum::PendulumController>()->Motion().Position().Length() > 2;
    };
    EXPECT_FALSE(isSwinging()) << "a bucket that is only released must not swing";
    EXPECT_FALSE(minigame->Panel().buttonApply->IsShown());
    Play(3);
    EXPECT_TRUE(isSwinging()) << "the tutorial has to swing the bucket";
    TakePicture("stop");
    EXPECT_TRUE(minigame->Panel().buttonBack->IsShown());
    // The apply button was still hidden before the bucket swung. After this click the player has
    // seen both swinging and stopping, and the button has to appear.
    Click(*minigame->Panel().buttonBack);
    Play(0.5);
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown());
    EXPECT_FALSE(isShown("Swing"));
    Play(5);
    EXPECT_TRUE(isShown("Swing")) << "the hint has to return when the player does nothing";
    const auto* hand = minigame->Panel().Object().FindDescendant("Swing")->FindDescendant("Hand");
    EXPECT_GT(hand->Get<Engine::CanvasGroup>()->Alpha(), 0.9f);
}

TEST_F(PaintingOnScreen, PaintTiltsInASwingingBucket) {
    OpenWindow();
    Enter("Pendulum", "Sunset");
    ThrowABall(6, 8);
    Play(0.5);
    const auto& pendulum = *minigame->Object().GetBelow<Pendulum::PendulumController>();
    Drag({PointAt(0, 0), PointAt(-12, 10), PointAt(-8, 12)}, 0.3);
    Click(minigame->Panel().Group(2).Button(0));
    // Sums up how far the surface of the paint faces inwards, however the bucket has spun.
    const auto& surface = *pendulum.CurrentBucket().Object().FindDescendant("Surface");
    float inwards = 0;
    for (int i = 0; i < 200; ++i) {
        Frame();
        const Vector3 place = surface.Position() - pendulum.Object().Position();
        // Taking away the direction of the parent leaves the tilt of the paint itself, without the
        // tilt of the whole bucket.
        const Vector3 lean =
            surface.LocalToWorldDirection(Vector3::Up) - surface.Parent()->LocalToWorldDirection(Vector3::Up);
        // The first 61 frames are left out, while the drag and the click still have an effect. A
        // lean towards the middle is opposite to the place and adds a positive amount: a place of
        // x = 10 and a lean of x = -0.05 add 0.5.
        if (i > 60) inwards -= place.x * lean.x + place.z * lean.z;
    }
    EXPECT_GT(inwards, 10);
}

TEST_F(PaintingOnScreen, StencilsCanHaveTheirOwnAnimations) {
    const auto environment = app.content.Load<PaintingMinigames::PaintingEnvironment>("minigames/painting/Night");
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 2;
    for (auto& state : environment->states)
        if (auto* attach = dynamic_cast<Pendulum::StencilAttachStateConfig*>(state.get())) {
            // The preset index makes the step run without a choice by the player: the test waits
            // for the background below without calling Apply.
            attach->PresetIndex = 0;
            attach->masks[0].maskOnAnimationClip = attach->masks[0].maskOffAnimationClip = clip;
        }
    Enter("Pendulum", "Night");
    // The clip lasts 2 seconds, so the step must still be running after one. The same holds for
    // 1.5 seconds of taking the stencil off, which uses the clip set in the step that attaches it.
    Play(1);
    EXPECT_EQ(State(), "stencil_attach");
    ThrowABall(4, 9);
    Drag({PointAt(0, 0), PointAt(-12, 10), PointAt(-8, 12)}, 0.3);
    Play(0.5);
    Apply();
    Await("stencil_detach");
    Play(1.5);
    EXPECT_EQ(State(), "stencil_detach");
    Await("silhouette");
}

TEST(StringContour, RejectsInvalidShapes) {
    TestApplication app;
    StringPull::PrepareStateConfig step;
    const auto read = [&](const char* json) {
        // Starts each case from the default shape, so that values from the previous text do not
        // remain.
        step.contourAsset = {};
        static_cast<void>(Engine::FromJson(*Engine::Json::Parse(json), step.contourAsset)); // logs the errors
        Base::Random random(1);
        // An invalid shape may be refused by the check or corrected while reading, and either is
        // accepted. If the check lets it pass, it has to give a line of more than three points.
        // MakePoints is not called for a refused shape.
        return !step.CheckAfter({}) || step.contourAsset.MakePoints(random).size() > 3;
    };
    EXPECT_TRUE(read(R"({"segmentCount": 0})"));
    EXPECT_TRUE(read(R"({"corners": [{"segments": 0}, {"position": [3, 4], "segments": 0}]})"));
    // Two corners have the numbers 0 and 1, so a start at 2 lies behind the last one.
    EXPECT_TRUE(read(R"({"corners": [{}, {"position": [3, 4]}], "startSegment": 2})"));
    StringPull::RopeConfig rope;
    // Reading has to report the error, and yet the value left in the config must be usable, since
    // a rope needs two segments to have a length.
    EXPECT_FALSE(Engine::FromJson(*Engine::Json::Parse(R"({"segmentCount": 1})"), rope));
    EXPECT_GE(rope.segmentCount, 2);
}

TEST_F(PaintingOnScreen, ClosingBeforeThePencilAppearsMakesNoSound) {
    Modules::General::ServiceRoot services;
    // Declared before the host that uses it, so it is destroyed after the host.
    Modules::Sound::SoundManager sounds{app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24,
                                        true};
    OpenWindow();
    QuonEnvironment hostWithSounds({.SoundManager = &sounds});
    // Enter of the fixture is not used, because this host has its own sound manager. The callbacks
    // fill the same members, so that helpers such as Await still work.
    hostWithSounds.EnterMinigame({.minigameId = "StringPull",
                                  .environmentId = "Petals",
                                  .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                                  .onClosed = [this](MinigameResult made) { result = std::move(made); }});
    while (!minigame) Frame();
    Await("prepare");
    // Closes the craft while it is still in its first step, so sounds that are planned for later
    // in that step must not start, or must have ended, when they are counted.
    minigame->Close();
    Play(3); // the craft stays on the screen for a while
    ASSERT_TRUE(result);
    EXPECT_EQ(sounds.ActiveCount(), 0);
}

TEST_F(PaintingOnScreen, StringsLeaveTheirColours) {
    OpenWindow();
    Enter("StringPull", "Petals");
    Play(1.5);
    TakePicture("pencil");
    Await("place rope");
    Play(0.2);
    TakePicture("choosing");
    Choose(2);
    Apply();
    Play(0.2);

    // The string is laid in two drags, and the second begins where the first has ended. Lifting
    // the finger in between must not lose what is already laid.
    Drag({PointAt(0, -15), PointAt(7, -12), PointAt(6, -6), PointAt(-6, 7), PointAt(-6, 13)}, 0.5);
    TakePicture("laying");
    Drag({PointAt(-6, 13), PointAt(0, 17), PointAt(7, 13), PointAt(6, 7), PointAt(-6, -7), PointAt(-7, -13),
          PointAt(0, -17), PointAt(12, -16)},
         0.5);
    // Reached without Apply, because the step ends by itself once the whole string is laid.
    Await("drag rope");
    TakePicture("laid");
    Drag({PointAt(0, 15), PointAt(5, 5), PointAt(-5, -8)}, 1);
    TakePicture("pulling");
    EXPECT_GT(PaintedFraction(), 0.05f);
    // Leads the finger far beyond the lower edge of the picture, so that the whole string is
    // pulled off.
    Drag({PointAt(-5, -8), PointAt(3, -20), PointAt(0, -50)}, 1);
    TakePicture("pulled");
    Apply();
    Await("final");
    // Kept from the final step and compared after going back. Undoing this step must not take away
    // the colours that the string has left.
    const float painted = PaintedFraction();
    Play(1);
    GoBack();
    Await("drag rope");
    TakePicture("again");
    EXPECT_NEAR(PaintedFraction(), painted, 0.01f) << "the painting has to be as before when the player comes back";
    Play(0.5);
    Apply();
    Await("final");
    PlayAndLook(5, "final");
    for (int i = 0; i < 40 && !result; ++i) Play(0.5);
    ASSERT_TRUE(result);
    if (!PictureFolder().empty())
        Engine::Files::Write(PictureFolder() + "/result.png", ToPng(*result->FinalRenderedResult[0][0].Subject->Image));
}

/// A string that can be laid on the picture.
struct StringOnScreen : PaintingOnScreen {
    Engine::Ref<StringPull::RopeController> rope;

    // Brings each test to the moment when a string has been chosen and can be laid. The controller
    // of the rope is looked up after Apply, and the tutorial is switched on because the tests of
    // the hand depend on it.
    StringOnScreen() {
        Enter("StringPull", "Petals", {.TutorialEnabled = true});
        Await("place rope");
        Play(0.2);
        Apply();
        rope = Controller().level->GetBelow<StringPull::RopeController>();
    }
    /// Returns points at even distances along the line of the picture.
    std::vector<Vector3> Line(int count) const {
        return StringPull::PointsAlong(Controller().level->GetBelow<StringPull::Contour>()->Points(), count);
    }
};

TEST_F(StringOnScreen, StaysOnItsLineUntilPulledFarAway) {
    const auto line = Line(800);
    const auto isOnLine = [&] {
        // The laid part reaches up to and including the current index, hence the one more. The
        // segments behind it still hang from the hand and are ignored.
        const auto laid = rope->Rope().Segments() | std::views::take(rope->Rope().CurrentIndex() + 1);
        return std::ranges::all_of(laid, [&](Vector3 place) {
            const auto distance = [place](Vector3 point) { return (point - place).Length(); };
            // The 800 points are so close together that the nearest one stands for the distance to
            // the line itself.
            return std::ranges::min(line | std::views::transform(distance)) < 0.2f;
        });
    };
    constexpr float shift = 3; // between the finger and the line
    // Follows the first half of the line in 20 drags of 20 points each, with the finger 3 units
    // beside it.
    for (std::size_t i = 0; i < 400; i += 20)
        Drag({PointAt(line[i].x + shift, line[i].z), PointAt(line[i + 20].x + shift, line[i + 20].z)}, 0.05);
    EXPECT_GT(rope->Rope().CurrentIndex(), 25);
    EXPECT_TRUE(isOnLine());
    // Circles along the edges of the picture, far from most of the line, until the whole string is
    // laid and the step changes. After 60 rounds it gives up, and the wait below fails.
    for (int i = 0; i < 60 && State() == "place rope"; ++i)
        Drag({PointAt(14, -18), PointAt(13, 18), PointAt(-14, 17), PointAt(-13, -18)}, 0.02);
    Await("drag rope");
    EXPECT_FALSE(isOnLine()) << "a string that is pulled far away may lie beside its line";
}

TEST_F(StringOnScreen, HandLeadsBackToTheLine) {
    const auto line = Line(800);
    const auto distanceToLine = [&] {
        const Vector3 end = rope->Rope().Segments().back();
        // The height is left out, because the end of the string hangs above the floor.
        const auto distance = [end](Vector3 point) { return Vector3(point.x - end.x, 0, point.z - end.z).Length(); };
        return std::ranges::min(line | std::views::transform(distance));
    };
    Drag({PointAt(0, -15), PointAt(13, -16)});
    // Makes sure that the end has really left the line, as otherwise the hand would have nothing
    // to correct.
    ASSERT_GT(distanceToLine(), 4);
    OneFinger finger(app, [this] { Frame(); });
    finger.Begin(*minigame);
    // One movement of the hand need not reach the line, so the finger follows it four times and
    // waits for its return each time.
    for (int i = 0; i < 4; ++i) {
        Play(4.5); // until the hand returns
        EXPECT_EQ(finger.Act(), "hand");
    }
    EXPECT_LT(distanceToLine(), 1);
}

TEST_F(StringOnScreen, HandLeadsOnIfTheStringLiesBesideItsLine) {
    const auto line = Line(100);
    std::vector<Vector2> path = {PointAt(0, -15), PointAt(13, -16)}; // far away, so that the string can leave the line
    // Scaling by 0.8 moves the points towards the middle: (10, 5) becomes (8, 4). The string thus
    // runs beside its line, in the same order.
    for (int i = 20; i < 70; i += 2) path.push_back(PointAt(line[i].x * 0.8f, line[i].z * 0.8f));
    Drag(path);
    // The last point of the path belongs to index 68, so the next move has to lead to somewhere
    // near point 70, ahead of the finger.
    const auto [from, to] = rope->Rope().NextMove(5);
    EXPECT_LT((to - line[70]).Length(), 8) << "the hand must not lead back to where the string has left its line";
}
