/*
 * Checks how pieces appear: growing when the game starts, and flying in from another cell with a
 * trail. The first test uses a bare chip with a growing animation and reads its pose from the
 * animator. The second uses the real chip and watches its position and the pool of effects.
 */
#include "match3/view/board/SpawnViews.h"

#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/TransformAnimations.h"
#include "match3/view/pieces/ChipView.h"
#include "tests/match3/rules/elements/Things.h"
#include "tests/match3/view/BoardOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

// Adds the growing animation to a plain view, with a resting animation of 200 milliseconds to go
// with it.
struct MovingChip : CellObjectView {
    void BuildViewComponents(ViewComponents& components) override {
        CellObjectView::BuildViewComponents(components);
        const auto rest = std::make_shared<CurveBasedTransformAnimation>(TransformCurves(), DeltaTime(200));
        components.push_back(std::make_unique<GrowingAnimationViewComponent>(*this, Animator, rest));
    }

    TransformPose Pose() const {
        TransformPose pose;
        Animator.TryGetTransform(pose, RootLayer);
        return pose;
    }
};

struct SpawnViewsTest : BoardOnScreen {
    SpawnViewsTest() {
        chip = Engine::Scenes::MakeTemplate("chip");
        chip->Add<MovingChip>();
    }
};

} // namespace

TEST_F(SpawnViewsTest, PiecesGrowAtTheStart) {
    Things::Rules rules;
    rules.Add<GrowingAnimationCellObjectComponentFeature, GrowingAnimationBoardComponentFeature>();
    Things::TestBoard testBoard(rules);
    const auto& thing = testBoard.Put(1, 1, 0, {Things::With<IGrowingAnimationCellObjectComponent>()});
    Show(testBoard.game);
    // The cast relies on the fixture's template, which gives chips a MovingChip.
    const auto& piece = static_cast<const MovingChip&>(*view.Board().FindCellObject(thing));
    Play(0.5);
    // Until the game start is processed, the piece has to stay invisible, however much time
    // passes.
    EXPECT_EQ(piece.Pose().scale, Base::Vector3::Zero);
    testBoard.game.Board().GetComponent<IGameStartItem>()->ProcessOnGameStart([] {});
    Play(2);
    EXPECT_EQ(piece.Pose().scale, Base::Vector3::One);
    // The view has to go before the local board that it shows; the fixture would destroy it too
    // late.
    view.Destroy();
}

TEST_F(SpawnViewsTest, PiecesFlyInFromOtherCells) {
    // Replaces the fixture's bare chip before Open builds the views, since FlyIn belongs to
    // ChipView.
    chip = app.content.Load<Engine::SceneObject>("match3/CellObjectChip");
    Open("r = chip red\nb = chip blue\nboard\nrbr\nbrb");
    auto& piece = *view.Object().GetAllBelow<ChipView>().front();
    const Base::Vector3 home = piece.Object().LocalPosition();
    piece.FlyIn(home + Base::Vector3(2, 1), context.Animations->boosterFlight, DeltaTime(400));
    Play(0.02);
    // Only 0.02 of 0.4 seconds have passed, so the piece is still near its start.
    EXPECT_NEAR(piece.Object().LocalPosition().x, home.x + 2, 0.3f);
    const int trailId = context.MoveSpawnVfx->Id();
    EXPECT_FALSE(pool.HasInPool(trailId)) << "the trail has to be in use during the flight";
    Play(1.5);
    EXPECT_EQ(piece.Object().LocalPosition(), home);
    EXPECT_TRUE(pool.HasInPool(trailId));
}
