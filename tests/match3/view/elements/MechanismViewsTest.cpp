#include "engine/drawing/SpriteRenderer.h"
#include "match3/rules/mechanisms/JumpingFrog.h"
#include "match3/view/pieces/CellObjectView.h"
#include "tests/match3/view/ElementsOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct MechanismViews : ElementsOnScreen {
    const void* PictureAt(int x, int y) {
        return ViewAt(x, y)->Object().GetBelow<Engine::SpriteRenderer>()->sprite.get();
    }
    int SetOff() { return view.Board().GetBoardComponent<GoalPlace>()->setOff; }
};

TEST_F(MechanismViews, ArtifactsAreUncoveredAndFlyToTheirGoal) {
    Open("seeds 1\ngoal 1 artifact\nA = artifact 2, receiver\nR = chip, receiver\nboard\n.....\n.....\nAR...\n");
    Play(0.2);
    const Engine::Ref<CellObjectView> artifact(ViewAt<CellObjectView>(0, 0));
    const void* covered = PictureAt(0, 0);
    Hit(0, 0);
    Play(0.3);
    EXPECT_NE(PictureAt(0, 0), covered);
    Play(2);
    EXPECT_EQ(SetOff(), 1);
    EXPECT_FALSE(artifact && artifact->Object().IsActive());
}

} // namespace
