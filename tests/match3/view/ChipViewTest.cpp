/*
 * Plays small levels on a simulated screen and compares the views of the chips with the rules'
 * board. A test opens a level from text, starts the gameplay, lets time pass with Play and then
 * looks at views, colours, masks or recorded feedback. Time moves only through Play and RunFrame,
 * so a check sees the state of the last frame. The tests of sorting, colours and names use their
 * classes directly, without a level. The last test saves pictures for developers and is skipped
 * unless an environment variable names a folder.
 */
#include "match3/view/pieces/ChipView.h"

#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/window/Window.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/pieces/Balls.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/playing/Commands.h"
#include "match3/view/pieces/AlphaGroup.h"
#include "match3/view/pieces/PatternNames.h"
#include "tests/match3/view/ElementsOnScreen.h"

#include <cstdlib>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct ChipViewTest : ElementsOnScreen {
    /// Checks that each chip has a visible view in its cell, apart from a small bounce, and that there are no other
    /// views.
    void ExpectOneViewForEachChip() {
        std::size_t pieces = 0;
        for (const Cell& cell : shown->Board().AllCells())
            for (const ICellObject* object : cell.Objects()) {
                // The cast gives null both for a piece without a view and for a view of another
                // class, so such pieces are left out of the count.
                const auto* view = dynamic_cast<ChipView*>(this->view.Board().FindCellObject(*object));
                if (!view) continue;
                ++pieces;
                const auto& picture = *view->Object().GetBelow<Engine::SpriteRenderer>();
                // Full alpha and a scale above one half rule out a piece that is still fading in
                // or shrinking away.
                EXPECT_TRUE(picture.sprite && picture.color.a == 1 && picture.Object().Scale().x > 0.5f);
                EXPECT_NEAR(view->Object().LocalPosition().x, static_cast<float>(cell.Position().X), 0.2f);
                EXPECT_NEAR(view->Object().LocalPosition().y, static_cast<float>(cell.Position().Y), 0.2f);
            }
        // Equal totals reveal leftovers: a view whose piece has gone is not reached by the loop
        // above, but it is found below the board's object.
        EXPECT_EQ(pieces, view.Object().GetAllBelow<ChipView>().size());
        EXPECT_GE(pieces, 14u) << "most pieces have to be chips";
    }
};

// Red is missing from the colours for new chips. Once the four red spawner chips have matched, the
// refill brings no red, so the reds in the last row stay as they are for the swipe. That row has y
// = 0.
constexpr auto Level = R"(r = chip red
b = chip blue
g = chip green
y = chip yellow
R = chip red, spawner
colors blue green yellow
seeds 7
board
RRRR
bgyb
gygb
rrbr)";

} // namespace

// The reasons outrank one another and do not add up. A shake replaces the 13 of the swap by 1,
// although 1 is lower, and blocking wins even over collecting.
TEST(ZSorterTest, ReasonsToRaiseAPieceHavePriorities) {
    ZSorter sorter;
    EXPECT_EQ(sorter.GetOrder(), 0);
    sorter.SetSwapOn(false);
    EXPECT_EQ(sorter.GetOrder(), 13);
    sorter.SetShakeOn("near", 3);
    sorter.SetShakeOn("far", 14);
    EXPECT_EQ(sorter.GetOrder(), 1);
    sorter.SetShakeOff("far");
    // Shakes are kept by name. With "far" gone, "near" still holds the piece up, so the order does
    // not fall back to the 13 of the swap.
    EXPECT_EQ(sorter.GetOrder(), 9);
    sorter.SetActiveOn2(-4);
    EXPECT_EQ(sorter.GetOrder(), 2);
    sorter.SetCollect();
    EXPECT_EQ(sorter.GetOrder(), 15);
    sorter.SetBlockLifting(true);
    EXPECT_EQ(sorter.GetOrder(), 0);
    sorter.Reset();
    EXPECT_EQ(sorter.GetOrder(), 0);
    EXPECT_EQ(ZLayer::Calc(0, 0), -32768);
    // 4096 layers with 16 orders each make 65536 values, which exactly fill the range of a signed
    // 16-bit number.
    EXPECT_EQ(ZLayer::Calc(4095, 15), 32767);
}

TEST_F(ChipViewTest, ChipsFlyToTheirGoalAndNewOnesReplaceThem) {
    Open(Level);
    game->Board().StartGameplay();
    Play(3);
    ExpectOneViewForEachChip();
    auto& goal = *view.Board().GetBoardComponent<GoalTarget>();
    const int before = goal.departed;
    // Swapping blue and red turns the last row from "rrbr" into "rrrb", a match of three. That is
    // why at least three more pieces have to leave for the goal.
    Action(std::make_shared<SwipeCommand>(CellPosition(2, 0), CellPosition(3, 0)));
    Play(0.1);
    // Shortly after the swipe, the piece in the cell must still be connected to a view.
    EXPECT_TRUE(view.Board().FindCellObject(*game->Board().GetCell({2, 0})->FindTopObject()));
    Play(5);
    EXPECT_GE(goal.departed, before + 3);
    ExpectOneViewForEachChip();
    view.Destroy();
    EXPECT_TRUE(view.Object().GetAllBelow<ChipView>().empty());
}

TEST_F(ChipViewTest, NewChipsAreMaskedByObjectsAboveThem) {
    using enum Engine::SpriteMasks;
    // The spawner sits in the middle cell, below another chip. A new chip therefore comes out from
    // under that chip and has to be hidden where the two overlap.
    Open("r = chip red\nb = chip blue\ny = chip yellow\nB = chip blue, spawner\ncolors blue green\nboard\n"
         "yrb\nyBr\nbry");
    game->Board().StartGameplay();
    Play(1);
    const auto masksAt = [this](int x, int y) {
        const auto* piece = ViewAt<ChipView>(x, y);
        // A cell that is empty for a moment counts as unmasked, so the loop below can look at it
        // in every frame.
        return piece ? piece->Object().GetBelow<Engine::SpriteRenderer>()->masks : Ignored;
    };
    Hit(1, 0);
    int maskedFrames = 0;
    // The mask is on for just a part of the fall, so 100 frames of 0.02 seconds are sampled and
    // one masked frame is enough.
    for (int frame = 0; frame < 100; ++frame) {
        Play(0.02);
        maskedFrames += masksAt(1, 1) == ShowOutside;
        EXPECT_EQ(masksAt(1, 0), Ignored) << "an old piece must not be masked";
    }
    EXPECT_GT(maskedFrames, 0);
    EXPECT_EQ(masksAt(1, 1), Ignored) << "a piece that has come out must not be masked";
}

TEST_F(ChipViewTest, ReplacedPiecesDoNotBurst) {
    FeedbackRecorder heard;
    // The recorder has to be set before Open, so that the level's views report to it.
    feedback = &heard;
    Open(Level);
    Play(0.2);
    // These are references that can become empty, because a piece's view may be destroyed or
    // switched off while the test goes on. Both count as gone below.
    const Engine::Ref<ChipView> hit(ViewAt<ChipView>(0, 1)), replaced(ViewAt<ChipView>(1, 1));
    heard.moments.clear();
    // Dying without a hit stands for being replaced: the view has to vanish at once and in
    // silence, whereas the hit piece stays to show its end.
    At(1, 1).FindTopObject()->Die();
    Play(0.04);
    EXPECT_FALSE(replaced && replaced->Object().IsActive());
    EXPECT_TRUE(heard.moments.empty());
    Hit(0, 1);
    Play(0.04);
    EXPECT_TRUE(hit && hit->Object().IsActive());
    EXPECT_EQ(heard.moments, (std::vector<std::string>{"Chip Damage", "Chip Destroy"}));
}

TEST_F(ChipViewTest, ColoursChangeForAWhile) {
    Engine::SceneObject& piece = app.scenes.Add("piece");
    auto& body = piece.AddChild("Body").Add<Engine::SpriteRenderer>();
    auto& shadow = piece.AddChild("Shadow").Add<Engine::SpriteRenderer>();
    shadow.color = {0, 0, 0, 0.5f};
    PieceColors colors;
    colors.Begin(piece.GetAllBelow<Engine::Renderer>(Engine::Inactive::Too));
    const auto redden = std::make_shared<ColorAnimation>(ColorAnimation{{}, "Body"});
    // The curve falls from 1 to 0. After 500 milliseconds it gives 0.5 for green and blue, and red
    // stays 1.
    redden->settings.g = redden->settings.b = {Base::Curve({{0, 1}, {1, 0}}), true};
    colors.AddAnimation("redden", redden);
    colors.SetAlpha(0.5f);
    colors.Update(DeltaTime(500));
    EXPECT_EQ(body.color, (Base::Color{1, 0.5f, 0.5f, 0.5f}));
    // The animation names "Body", so the shadow gets just the common alpha: 0.5 * 0.5 = 0.25.
    EXPECT_EQ(shadow.color, (Base::Color{0, 0, 0, 0.25f}));
    colors.SetAlpha(1);
    colors.Update(DeltaTime(500));
    // After 1000 milliseconds the animation is over, and the body has its own colour again, not
    // the curve's last value.
    EXPECT_EQ(body.color, Base::Color());

    struct RecordingAnimation : IShaderAnimation {
        std::string calls;
        DeltaTime Duration() const override { return DeltaTime(1000); }
        void Execute(Time time) override { calls += std::to_string(time.Milliseconds) + " "; }
        void OnCancel() override { calls += "over"; }
    };
    const auto recording = std::make_shared<RecordingAnimation>();
    colors.AddAnimation("recording", recording);
    // The updates add up to 400, 800, 1200 and 1600 milliseconds. The third is cut to the duration
    // of 1000, so the final state is shown, and OnCancel follows once even though nobody
    // cancelled.
    for (int i = 0; i < 4; ++i) colors.Update(DeltaTime(400));
    EXPECT_EQ(recording->calls, "400 800 1000 over");
}

TEST_F(ChipViewTest, PartOfAPieceCanFadeAlone) {
    Engine::SceneObject &piece = app.scenes.Add("piece"), &part = piece.AddChild("Part");
    auto& body = piece.AddChild("Body").Add<Engine::SpriteRenderer>();
    auto& leaf = part.AddChild("Leaf").Add<Engine::SpriteRenderer>();
    auto& group = part.Add<AlphaGroup>();
    const auto renderers = piece.GetAllBelow<Engine::Renderer>(Engine::Inactive::Too);
    PieceColors colors;
    colors.Begin(renderers);
    colors.SetAlpha(0); // like a piece that was just spawned
    group.alpha = 0.5f;
    app.RunFrame(0.02);
    // The group's factor has to survive a common alpha of 0. It must be kept apart from the
    // colour, since 0.5 cannot be recovered from a product of 0.
    colors.SetAlpha(1);
    EXPECT_EQ(leaf.color.a, 0.5f);
    EXPECT_EQ(body.color.a, 1);
    colors.End();
    colors.Begin(renderers);
    app.RunFrame(0.02);
    colors.SetAlpha(0.5f);
    // One factor comes from the group and one from SetAlpha: 0.5 * 0.5. Taking the already halved
    // alpha as the new start would give 0.125.
    EXPECT_EQ(leaf.color.a, 0.25f) << "the colours have to begin with full alpha again";

    auto& single = app.scenes.Add("single");
    auto& picture = single.Add<Engine::SpriteRenderer>();
    single.Add<AlphaGroup>().alpha = 0.5f;
    app.RunFrame(0.02);
    EXPECT_EQ(picture.color.a, 0.5f);
}

TEST(PatternNames, DescribeAPieceAndItsState) {
    const FeatureIconFactory names;
    const auto yellow = std::make_shared<ChipCellObjectData>(ColorEnum::Yellow);
    EXPECT_EQ(names.BuildIconName(*yellow, IconType::Icon), "IconCellObjectChip_C2_H1");
    // Without health the name loses its "_H" part. The first case shares this object, so it sees
    // the change, too.
    yellow->Health = nullptr;
    const struct {
        std::shared_ptr<ICellObjectData> piece;
        const char *icon, *shadow;
    } cases[] = {
        {yellow, "IconCellObjectChip_C2", "ShadowCellObjectChip_C2"},
        {std::make_shared<CandyCellObjectData>(ColorEnum::Red), "IconCellObjectCandy", "ShadowCellObjectCandy"},
        {std::make_shared<ColorlessRocketCellObjectData>(), "IconCellObjectColorlessRocketHorizontal",
         "ShadowCellObjectColorlessRocket"},
        {std::make_shared<ColorBallCellObjectData>(ColorEnum::Red), "IconCellObjectColorBall_C0_H1",
         "ShadowCellObjectColorBall"},
        {std::make_shared<TileCellObjectData>(2), "IconCellObjectTile_H2", "ShadowCellObjectTile"},
    };
    // Icons and shadows follow separate patterns: the shadows here leave out health and direction,
    // and the ball's shadow also leaves out the colour that the chip's shadow keeps.
    for (auto& each : cases) {
        EXPECT_EQ(names.BuildIconName(*each.piece, IconType::Icon), each.icon);
        EXPECT_EQ(names.BuildIconName(*each.piece, IconType::Shadow), each.shadow);
    }
    EXPECT_THROW(names.BuildIconName(*cases[0].piece, static_cast<IconType>(2)), std::out_of_range);
}

TEST_F(ChipViewTest, Pictures) {
    const char* folder = std::getenv("PICTURES");
    if (!folder) GTEST_SKIP();
    Engine::Window window(app, {.hidden = true});
    Open(Level);
    game->Board().StartGameplay();
    Play(2);
    Action(std::make_shared<SwipeCommand>(CellPosition(2, 0), CellPosition(3, 0)));
    // The 16 pictures cover 16 * 0.08 = 1.28 seconds after the swipe.
    for (int i = 0; i < 16; ++i) {
        Play(0.08);
        Engine::Files::Write(std::string(folder) + "/chips" + std::to_string(i) + ".png",
                             ToPng(*window.Device().Read()));
    }
}
