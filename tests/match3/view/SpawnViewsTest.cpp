#include "match3/view/board/SpawnViews.h"

#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/view/animation/TransformAnimations.h"
#include "tests/match3/rules/elements/Things.h"
#include "tests/match3/view/BoardOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct MovingChip : PlainChip {
    TransformAnimator animator;

    void BuildViewComponents(ViewComponents& components) override {
        const auto rest = std::make_shared<CurveBasedTransformAnimation>(TransformCurves(), DeltaTime(200));
        const auto fly = [](Base::Vector2 from) {
            return std::make_shared<MoveVectorTransformAnimation>(from, Base::Vector3::Zero, DeltaTime(400));
        };
        components.push_back(std::make_unique<GrowingAnimationViewComponent>(*this, animator, rest));
        components.push_back(std::make_unique<MoveSpawnViewComponent>(*this, animator, fly, rest));
    }
    void OnUpdate(DeltaTime dTime) override { animator.Update(dTime); }

    TransformPose Pose() const {
        TransformPose pose;
        animator.TryGetTransform(pose, 0);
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
    Things::Table table(rules);
    const auto& thing = table.Put(1, 1, 0, {Things::With<IGrowingAnimationCellObjectComponent>()});
    Show(table.game);
    const auto& piece = static_cast<const MovingChip&>(*view.Board().FindCellObject(thing));
    Play(0.5);
    EXPECT_EQ(piece.Pose().scale, Base::Vector3::Zero);
    table.game.Board().GetComponent<IGameStartItem>()->ProcessOnGameStart([] {});
    Play(2);
    EXPECT_EQ(piece.Pose().scale, Base::Vector3::One);
    view.Destroy();
}

TEST_F(SpawnViewsTest, PiecesFlyInFromOtherCells) {
    Open("r = chip red\nb = chip blue\nboard\nrbr\nbrb");
    const auto chips = view.Object().GetAllBelow<MovingChip>();
    auto& flight = *chips[0]->GetViewComponent<MoveSpawnViewComponent>();
    std::string told;
    flight.BeforeSpawn = [&] { told += "starts "; };
    flight.AfterSpawn = [&] { told += "lands "; };
    flight.SpawnFromPosition(chips[0]->CellPosition() + CellOffset{2, 1});
    Play(0.02);
    EXPECT_NEAR(chips[0]->Pose().translate.x, 2, 0.3f);
    EXPECT_EQ(told, "starts ");
    const int trailId = context.MoveSpawnVfx->Id();
    EXPECT_FALSE(pool.HasInPool(trailId)) << "it flies along";
    Play(1);
    EXPECT_EQ(chips[0]->Pose().translate, Base::Vector3::Zero);
    EXPECT_EQ(told, "starts lands ");
    Play(1);
    EXPECT_TRUE(pool.HasInPool(trailId));
}
