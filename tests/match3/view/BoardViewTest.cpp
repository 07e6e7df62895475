/*
 * Checks what the board's views do when a real game drives them: pooling, positions, touches,
 * hints, reshuffling, walls, layouts, sorting and effects. Most tests open a small level written
 * as text, run frames or ticks for a set time and then compare scene objects with expected values.
 * Chips are replaced by small views that record the calls they receive, so a test can read the
 * order of events from a string. In level text the last row is row 0 of the board, and '#' leaves
 * a gap.
 */
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/SpriteMask.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "match3/rules/matching/ReshuffleContract.h"
#include "match3/rules/movement/Direction.h"
#include "match3/rules/playing/Commands.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/TransformAnimations.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/board/BoardLayout.h"
#include "match3/view/board/Fixtures.h"
#include "match3/view/board/Inaction.h"
#include "match3/view/board/MoveHintView.h"
#include "match3/view/board/SortingLayers.h"
#include "match3/view/board/TileBuilder.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/pieces/CellObjectView.h"
#include "tests/match3/view/BoardOnScreen.h"

#include <cstdlib>
#include <variant>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// Chip that records in `calls` what it has to show. The numbers are those of Direction.
struct RecordingChip : PlainChip {
    // Shared by all chips, so that it shows the order of calls between different chips. It keeps
    // its text from one test to the next, so a test clears it before it starts to record.
    static inline std::string calls;

    void Tap() override { calls += "tap "; }
    // A chip that moves in direction 2 above the other one adds "swap2 over ", and one that moves
    // back below it in direction 8 adds "swap8 under back ".
    void Swap(Direction direction, bool isUpper, bool isReverse) override {
        calls +=
            "swap" + std::to_string(int(direction)) + (isUpper ? " over " : " under ") + (isReverse ? "back " : "");
    }
    DeltaTime PlayHint(const MatchHint&) override {
        calls += "hint ";
        return DeltaTime(500);
    }
    void StopHint() override { calls += "stop "; }
    void FailSwap(Direction direction) override { calls += "fail" + std::to_string(int(direction)) + " "; }
};

// Remembers the cell from which a reshuffle moved the chip. Invalid means that it has not slid at
// all, which PiecesSlideBeforeTheyAreReshuffled uses to count the chips that did.
struct SlidingChip : CellObjectView {
    void ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition, DeltaTime) override { slidFrom = from; }
    void ReshuffleFinish() override {
        // CellPosition() calls the method of the view here, which hides the type of the same name.
        // That is why the type is written with Puzzle:: in this struct.
        EXPECT_NE(CellPosition(), slidFrom) << "the chip has to be in another cell after it has slid";
    }
    Puzzle::CellPosition slidFrom = Puzzle::CellPosition::Invalid;
};

struct BoardViewTest : BoardOnScreen {
    // A new template is made instead of adding to the old one, because the base fixture has
    // already put a PlainChip on that.
    BoardViewTest() {
        chip = Engine::Scenes::MakeTemplate("chip");
        chip->Add<RecordingChip>();
    }
};

} // namespace

TEST_F(BoardViewTest, ViewsAreCreatedFromTemplatesAndReused) {
    const EntityTypeId box{EntityType::CellObject, "Unseen"}, chips{EntityType::CellObject, "Chip"};
    // The first call asks the repository and gets nothing; the other two have to be answered from
    // the remembered failure.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(factory.Construct(box), nullptr);
    EXPECT_EQ(requests["CellObjectUnseen"], 1) << "a missing template must be requested only once";
    // Preparing a level also forgets the failures remembered so far, so the next Construct() asks
    // for the box a second time.
    factory.SetupPrebuild({{chips, 5}, {{EntityType::BoardComponent, "Layout"}, 5}});
    EXPECT_EQ(factory.Construct(box), nullptr);
    EXPECT_EQ(requests["CellObjectUnseen"], 2) << "a new level has to request missing templates again";
    EXPECT_EQ(factory.GetEntityTypeId(chip->Id()), chips);
    Play(0.2);
    EXPECT_EQ(pool.GetInstanceCount(chip->Id()), 5u);

    // Inactive objects are counted too, so that objects which are only hidden and never reused
    // show up as growth.
    const auto countObjects = [&] {
        int count = 0;
        for (auto& scene : app.scenes.All())
            for (auto& root : scene->Roots())
                root->Walk(Engine::Inactive::Too, [&](auto&) {
                    ++count;
                    return false;
                });
        return count;
    };
    std::vector<int> counts;
    // The first level may fill the pool, so its count is the measure for the others. If views were
    // not reused or removed, each further level would add objects.
    for (int level = 0; level < 3; ++level) {
        Open("r = chip red\nb = chip blue\nboard\nrrbrbbrb\nb#rrbrbr");
        Play(0.5);
        view.Destroy();
        // Gives the scene a few frames to finish the removal before objects are counted.
        Play(0.1);
        counts.push_back(countObjects());
    }
    EXPECT_EQ(counts[1], counts[0]);
    EXPECT_EQ(counts[2], counts[0]);
}

TEST_F(BoardViewTest, ConvertsPositions) {
    Open("board\n.........\n.........");
    const auto& board = static_cast<const BoardView&>(view.Board());
    const auto near = [](Base::Vector3 a, Base::Vector3 b) { return (a - b).Length() < 1e-5f; };
    // Cells have their centres at whole numbers, and cell {2, 3} converts although this board has
    // only two rows.
    EXPECT_TRUE(near(board.CellPositionToViewPosition({2, 3}), {2, 3, 0.29f}));
    // Rows of borders alternate: y = 0 holds the lower edges of cell row 0, and y = 1 holds the
    // borders to the left of its cells. So {2, 0} lies half a cell below cell {2, 0}, and {2, 1}
    // half a cell to its left.
    EXPECT_TRUE(near(board.BorderPositionToViewPosition({2, 0}), {2, -0.5f, -0.025f}));
    EXPECT_TRUE(near(board.BorderPositionToViewPosition({2, 1}), {1.5f, 0, 0.015f}));
    // Both coordinates are rounded down. Cutting off the fraction would turn -0.01 into row 0, and
    // rounding to the nearest number would turn 2.99 into column 3.
    EXPECT_EQ(board.ViewPositionToCellPosition(FixedVector2(2.99f, -0.01f)), (CellPosition{2, -1}));
}

TEST_F(BoardViewTest, HidesPiecesAboveTheirSpawners) {
    Open("board\n*#.\n.*.");
    const auto* mask = view.Object().GetBelow<Engine::SpriteMask>();
    ASSERT_TRUE(mask);
    // This is the lower left corner of cell {0, 1}, so the mask starts one row above the corner of
    // the board, which is at (-0.5, -0.5).
    EXPECT_EQ(mask->Object().LocalPosition(), Base::Vector3(-0.5f, 0.5f));
    std::string covered;
    // One pixel stands for one cell, in the order {0, 0}, {1, 0}, {0, 1}, {1, 1}. The covered ones
    // are {1, 0} and {0, 1}, which are the two '*' of the level.
    for (const auto [x, y] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}})
        covered += mask->sprite->texture->Pixel(x, y).a > 0 ? 'x' : '.';
    EXPECT_EQ(covered, ".xx.");
}

TEST_F(BoardViewTest, ForwardsTouchesToPieces) {
    Open("r = chip red\nb = chip blue\nboard\nrb\nb#");
    // The cell has to exist and hold an object, since neither result is checked; the gap at {1, 0}
    // could not be asked.
    const auto idAt = [&](CellPosition cell) { return game->Board().GetCell(cell)->FindTopObject()->Id(); };
    const ObjectId a = idAt({0, 1}), b = idAt({1, 1});
    // Direction 1 is up, 2 right, 8 left and 0 none. The chip that was swiped reports first, then
    // its partner in the opposite direction. A swipe without a partner fails even if the event
    // says it succeeded, as in "fail1 ", and the diagonal from {0, 0} to {1, 1} has no direction,
    // hence "fail0 ".
    const struct {
        std::variant<TapEvent, SwipeEvent> event;
        const char* calls;
    } cases[] = {
        {TapEvent(a, true), "tap "},
        {TapEvent(ObjectId::Invalid, true), ""},
        {SwipeEvent(true, false, {0, 1}, {1, 1}, a, b), "swap2 over swap8 under "},
        {SwipeEvent(true, true, {1, 1}, {0, 1}, b, a), "swap8 over back swap2 under back "},
        {SwipeEvent(false, false, {0, 1}, {1, 1}, a, b), "fail2 fail8 "},
        {SwipeEvent(true, false, {0, 1}, {0, 2}, a, ObjectId::Invalid), "fail1 "},
        {SwipeEvent(false, false, {0, 0}, {1, 1}, a, ObjectId::Invalid), "fail0 "},
    };
    for (auto& each : cases) {
        RecordingChip::calls.clear();
        // The visitor takes the event by its own type, so that the bus is given a TapEvent or a
        // SwipeEvent and not the variant.
        std::visit([&](auto event) { game->EventBus().FireEvent(event); }, each.event);
        // No frames run in this loop, so the bus is ticked by hand.
        game->EventBus().Tick();
        EXPECT_EQ(RecordingChip::calls, each.calls) << "case " << &each - cases;
    }
}

TEST_F(BoardViewTest, SuggestsAMoveAfterAWhile) {
    // Swapping the blue chip at {2, 1} with the red one below it makes a row of four red chips.
    Open("r = chip red\nb = chip blue\ng = chip green\nboard\nrrbr\nbgrg");
    RecordingChip::calls.clear();
    // The hint has to come between 2.9 and 3.3 seconds after the start, so both sides of that
    // moment are checked.
    Play(2.9);
    EXPECT_EQ(RecordingChip::calls, "");
    Play(0.4);
    // Four red chips, and the blue one that is swapped.
    EXPECT_EQ(RecordingChip::calls, "hint hint hint hint hint ");
    const auto& hints = *view.Board().GetBoardComponent<MoveHintBoardComponentView>();
    const auto corners = hints.Object().Get<TileBuilder>()->Iterate();
    EXPECT_EQ(corners.size(), 16u) << "the frame of four cells in a row has 16 parts";
    // The glare starts later from part to part in equal steps, so part 15 waits 15 times as long
    // as part 1. Unequal steps would make the light jump on its way round the frame.
    const auto delayOf = [&](std::size_t corner) {
        return corners[corner]->FindDescendant("_glare")->Get<Engine::ParticleEffect>()->delay;
    };
    EXPECT_EQ(delayOf(0), 0);
    EXPECT_FLOAT_EQ(delayOf(15), delayOf(1) * 15);
    // By now 4.7 seconds have passed: all five chips have been told to stop once, and the frame is
    // gone.
    Play(1.4);
    EXPECT_EQ(RecordingChip::calls, "hint hint hint hint hint stop stop stop stop stop ");
    EXPECT_TRUE(hints.Object().Children().empty());
}

TEST_F(BoardViewTest, FramesHintedCellsWithMatchingCorners) {
    Open("board\n...\n...");
    auto& hints = *view.Board().GetBoardComponent<MoveHintBoardComponentView>();
    auto& frame = *hints.Object().Get<TileBuilder>();
    // The picture of a corner is its first child; a corner without children gives an empty name.
    const auto nameOf = [](const Engine::SceneObject* corner) {
        return corner->Children().empty() ? std::string() : corner->Children()[0]->Name();
    };
    const auto describe = [&](const std::vector<CellPosition>& cells) {
        frame.SetPositions(cells);
        Play(0.03); // the old pieces disappear
        std::string pieces;
        // The name is cut at its first '('. If there is none, find() returns npos and substr()
        // keeps the whole name.
        for (const auto* corner : frame.Iterate()) pieces += nameOf(corner).substr(0, nameOf(corner).find('(')) + " ";
        return pieces;
    };
    EXPECT_EQ(describe({{1, 1}}), "HintCorner HintCorner HintCorner HintCorner ");
    const auto corners = frame.Iterate();
    // The four parts lie a quarter of a cell from the centre {1, 1}, counter-clockwise from the
    // lower left. The texts returned by describe() follow the same order.
    const Base::Vector3 expected[] = {{0.75f, 0.75f}, {1.25f, 0.75f}, {1.25f, 1.25f}, {0.75f, 1.25f}};
    for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(corners[i]->LocalPosition(), expected[i]) << i;

    // Going round two cells, the straight stretch along the bottom and the one along the top each
    // consist of an edge and a side, and the outer ends are corners.
    EXPECT_EQ(describe({{0, 0}, {1, 0}}),
              "HintCorner HintEdge HintSide HintCorner HintCorner HintEdge HintSide HintCorner ");
    // Three cells in an L have 3 x 4 = 12 parts. Just one of them is a bend: the part of cell {0,
    // 0} that faces the free cell {1, 1}, where the frame turns inwards.
    describe({{0, 0}, {1, 0}, {0, 1}});
    EXPECT_EQ(frame.Object().Children().size(), 12u);
    EXPECT_EQ(std::ranges::count_if(frame.Object().Children(),
                                    [&](auto& corner) { return nameOf(corner.get()).starts_with("HintBend"); }),
              1);
    EXPECT_EQ(describe({}), "");
    EXPECT_TRUE(frame.Object().Children().empty());
}

TEST_F(BoardViewTest, PiecesSlideBeforeTheyAreReshuffled) {
    // The template has to be replaced before Open(), which creates the views of the chips.
    chip = Engine::Scenes::MakeTemplate("chip");
    chip->Add<SlidingChip>();
    Open("r = chip red\nb = chip blue\ng = chip green\nv = chip violet\nboard\nrrbgvbg\nbgvvbgr\nrvgbrrv");
    game->Board().StartGameplay();
    Play(2);
    // The reshuffle is forced, because the board need not be out of moves. Chips that slide note
    // their old cell, and ReshuffleFinish() then checks that they have left it.
    game->Board().GetComponent<IReshuffleBoardComponent>()->Force();
    Play(4);
    int moved = 0;
    for (const SlidingChip* each : view.Object().GetAllBelow<SlidingChip>())
        moved += each->slidFrom != CellPosition::Invalid;
    // At least five of the 21 chips have to slide. The exact number is left open.
    EXPECT_GT(moved, 4);
}

TEST_F(BoardViewTest, IdleAnimationsTakeTurns) {
    struct Idler final : IInactionListener {
        explicit Idler(bool canSelect) : canSelect(canSelect) {}
        bool CanSelect() const override { return canSelect; }
        void Activate() override { ++activations; }
        bool canSelect;
        int activations = 0;
    };
    // The last one refuses to be selected and must be passed over without using up a turn.
    Idler idlers[] = {Idler(true), Idler(true), Idler(true), Idler(false)};
    Open("board\n...");
    const auto kind = Base::TypeKey::Of<Idler>();
    for (Idler& idler : idlers) context.Inaction().AddObject(kind, idler);
    // Ticks the game directly in steps of 20 milliseconds, without running frames of the
    // application.
    const auto wait = [&](int milliseconds) {
        for (; milliseconds > 0; milliseconds -= 20) game->Tick(DeltaTime(20));
    };
    // 15.1 seconds hold the turns at 5, 10 and 15 seconds, and 0.1 seconds are spare. As canSelect
    // counts as 1 or 0, each willing listener must have had exactly one turn.
    wait(15100); // one of them starts every five seconds
    for (const Idler& idler : idlers) EXPECT_EQ(idler.activations, idler.canSelect);
    context.Inaction().RemoveObject(kind, idlers[0]);
    // Up to 30.1 seconds there are three more turns, six in all. The removed listener keeps its
    // one, so the other two share five.
    wait(15000);
    EXPECT_EQ(idlers[0].activations, 1);
    EXPECT_EQ(idlers[1].activations + idlers[2].activations, 5);
}

TEST_F(BoardViewTest, FitsBetweenThePanelsOfAnyScreen) {
    // Anchor and pivot have the same height, so the panel lies against the edge of the canvas: 1
    // is the top and 0 the bottom.
    const auto addPanel = [&](float anchor, float height) {
        auto& panel = camera.CanvasUI()->Object().AddChild("Panel").Add<Engine::RectTransform>();
        panel.Place({0.5f, anchor}, {}, {1000, height});
        panel.SetPivot({0.5f, anchor});
        return &panel;
    };
    context.GoalsPanel = addPanel(1, 330);
    context.BoostersPanel = addPanel(0, 250);
    Open("board\n.........\n.........\n.........\n.........\n.........\n.........\n.........\n.........\n"
         ".........\n.........\n.........");
    for (const Base::Vector2 screen : {Base::Vector2(1125, 2436), {750, 1334}, {1536, 2048}, {1920, 1080}}) {
        app.screen.SetSize(screen);
        // The layout gets three frames to adapt to the new size before anything is measured.
        for (int i = 0; i < 3; ++i) app.RunFrame(0.016);
        const auto pointOf = [&](float x, float y) {
            return camera.Camera().WorldToScreen(view.Object().LocalToWorld({x, y}));
        };
        // The board has 9 x 11 cells and reaches from -0.5 to 8.5 and 10.5. A margin of 0.1 on
        // each side gives these corners.
        const Base::Vector3 low = pointOf(-0.6f, -0.6f), high = pointOf(8.6f, 10.6f);
        EXPECT_GE(low.x, 0) << screen.x;
        EXPECT_LE(high.x, screen.x) << screen.x;
        // The gaps on the left and on the right may differ by two pixels at most, so the board is
        // centred.
        EXPECT_NEAR(low.x, screen.x - high.x, 2) << screen.x;
        const auto edgeOf = [&](const auto& panel, int corner) {
            return camera.Camera().WorldToScreen(panel->WorldCorners()[std::size_t(corner)]).y;
        };
        // Corner 1 lies on the upper edge of a panel and corner 0 on its lower edge, so the board
        // has to stay between the two panels.
        EXPECT_GE(low.y, edgeOf(context.BoostersPanel, 1)) << screen.x;
        EXPECT_LE(high.y, edgeOf(context.GoalsPanel, 0)) << screen.x;
    }
}

namespace {

/// Fixture: a full board of 9 x 9 cells, to whose layout a test adds its own component.
struct LayoutsTest : BoardOnScreen {
    // Starts without components. A test adds the layout it wants to check before it opens the
    // level.
    std::shared_ptr<Engine::SceneObject> layout = Engine::Scenes::MakeTemplate("layout");

    // Answers only the request for the layout, which is therefore not counted in requests; the
    // rest goes to the base fixture.
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& bundle, const AssetId& id) override {
        return id.Id == "BoardComponentLayout" ? layout : BoardOnScreen::Find(kind, bundle, id);
    }
    // Panels start in the middle of the canvas, so a position at its side can only come from the
    // layout.
    Engine::RectTransform* AddPanel(float height) {
        auto& panel = camera.CanvasUI()->Object().AddChild("Panel").Add<Engine::RectTransform>();
        panel.Place({0.5f, 0.5f}, {}, {100, height});
        return &panel;
    }
    void ShowOn(Base::Vector2 screen) {
        app.screen.SetSize(screen);
        for (int i = 0; i < 3; ++i) app.RunFrame(0.016);
    }
    // The panels have to be in the context before Open(), which hands the context to the view.
    void OpenFullOn(Base::Vector2 screen) {
        app.screen.SetSize(screen);
        context.GoalsPanel = AddPanel(330);
        context.BoostersPanel = AddPanel(250);
        std::string rows = "board\n";
        for (int y = 0; y < 9; ++y) rows += ".........\n";
        Open(rows);
        ShowOn(screen);
    }
};

} // namespace

TEST_F(LayoutsTest, SidePanelsShrinkOnNarrowScreens) {
    EXPECT_NEAR(BoardLayoutView::DownscaleWithPanels(-100, 900, 220, 10), 0.8765f, 0.0001f);
    layout->Add<LayoutBoardComponentView>();
    OpenFullOn({2400, 1100});
    for (const Base::Vector2 screen : {Base::Vector2(2400, 1100), {1200, 1100}}) {
        ShowOn(screen);
        const auto canvas = camera.CanvasUI()->Object().Rectangle()->Size();
        // Width left beside a square board as high as the canvas, on one side and without the
        // panel. A canvas of 2400 x 1100 has 650 - 220 = 430 left, one of 1200 x 1100 has 50 - 220
        // = -170, and only a negative value makes the panels shrink.
        const float freeWidth = (canvas.x - canvas.y) / 2 - 220;
        const float scale = freeWidth < 0 ? BoardLayoutView::DownscaleWithPanels(freeWidth, canvas.y, 220, 10) : 1;
        EXPECT_EQ(scale < 1, screen.x < 2000);
        // The camera sees more by the factor by which the panels shrink, so board and panels get
        // smaller together. At full scale 4.7 is enough for half of the nine rows, which is 4.5.
        EXPECT_FLOAT_EQ(camera.Camera().orthographicSize, 4.7f / scale);
        for (const auto& panel : {context.GoalsPanel, context.BoostersPanel}) {
            // The width stays at 220, as shrinking is done by the scale alone.
            EXPECT_FLOAT_EQ(panel->Size().x, 220);
            EXPECT_FLOAT_EQ(panel->AnchoredPosition().x, 0);
            EXPECT_FLOAT_EQ(panel->Object().LocalScale().x, scale);
        }
        EXPECT_EQ(view.Object().Position(), Base::Vector3(0, 0.5f));
    }
}

TEST_F(LayoutsTest, BoardCanFitTheSmallerSideOfTheScreen) {
    layout->Add<LayoutBoardComponentView2>();
    OpenFullOn({1125, 2436});
    // On an upright screen the width decides: 4.7 * 2436 / 1125 = 10.177. On the wide screen
    // below, the height decides and 4.7 remains.
    EXPECT_NEAR(camera.Camera().orthographicSize, 10.177f, 0.001f);
    // The upper panel is 330 - 250 = 80 units higher than the lower one, which moves the board
    // down a little.
    EXPECT_NEAR(view.Object().Position().y, 0.5f - 80 / 478.0f, 0.001f);
    ShowOn({2436, 1125});
    EXPECT_NEAR(camera.Camera().orthographicSize, 4.7f, 0.001f);
}

TEST_F(BoardViewTest, WallsShakeInPlace) {
    Open("w = chip, wall right\nboard\n*w**\n****");
    auto& wall = *app.scenes.Find<WallView>();
    // Taken before any animation starts, as the state to which the wall has to return.
    const Base::Vector3 position = wall.Object().LocalPosition(), size = wall.Object().LocalScale();
    wall.AddAnimation("grow", EmitTransformAnimation());
    Play(0.02);
    EXPECT_LT(wall.Object().LocalScale().x, size.x);
    wall.Bounce({1, 0});
    Play(0.1);
    EXPECT_TRUE(wall.Animator.IsPlayingAnimation("Bounce", 0));
    // A bounce without a direction follows while the first one is playing. After it no animation
    // may be active, and the wall must be back exactly where it was, or repeated bounces would
    // make it drift.
    wall.Bounce({});
    Play(0.1);
    EXPECT_FALSE(wall.Animator.HasActiveLayers());
    EXPECT_EQ(wall.Object().LocalPosition(), position);
    EXPECT_EQ(wall.Object().LocalScale(), size);
    for (const bool isVisible : {false, true}) {
        wall.OnVisibleChanged(isVisible);
        for (auto* part : wall.Object().GetAllBelow<Engine::SpriteRenderer>()) EXPECT_EQ(part->IsEnabled(), isVisible);
    }
}

TEST_F(BoardViewTest, WallViewsFollowTheirWalls) {
    Open("w = chip, wall right\nu = chip, wall up\nboard\n*w**\n*u**");
    Board& board = game->Board();
    // The wall to the right of {1, 1} stands upright, while the border above {1, 0} lies flat.
    // Moving the wall between them therefore needs another picture.
    Border &from = *board.GetBorder({1, 1}, BorderDirection::Right),
           &to = *board.GetBorder({1, 0}, BorderDirection::Up);
    IBorderObject& wall = *from.FindTopObject();
    const auto* wallView = view.Board().FindBorderObject(wall);
    ASSERT_TRUE(wallView);
    const auto upright = wallView->Object().GetAllBelow<Engine::SpriteRenderer>().back()->sprite;
    // Empties the target border first, and its view has to lose the wall at once, without a frame
    // in between.
    to.Destroy(*to.FindTopObject());
    EXPECT_EQ(view.Board().FindBorder({1, 0}, BorderDirection::Up)->Object().ChildCount(), 0u);

    // Attaching a wall to another border moves it, and its view has to move along: the same object
    // with a new parent, at the origin of that parent.
    to.Attach(wall);
    EXPECT_EQ(view.Board().FindBorderObject(wall), wallView);
    EXPECT_EQ(wallView->Object().Parent(), &view.Board().FindBorder(to.Position())->Object());
    EXPECT_EQ(wallView->Object().LocalPosition(), Base::Vector3());
    EXPECT_NE(wallView->Object().GetAllBelow<Engine::SpriteRenderer>().back()->sprite, upright);

    // This border has had no wall so far, so the move must also work for a border that was bare
    // from the start. No second view may appear.
    Border& bare = *board.GetBorder({2, 1}, BorderDirection::Down);
    bare.Attach(wall);
    EXPECT_TRUE(view.Board().FindBorderObject(wall));
    EXPECT_EQ(app.scenes.FindAll<WallView>().size(), 1u);
    bare.Destroy(wall);
    EXPECT_FALSE(app.scenes.Find<WallView>());
}

TEST_F(BoardViewTest, SortingLayersHaveNames) {
    EXPECT_EQ(GetLayerData(ZSorterLayer::Lightning_4).SortingOrder, 800);
    EXPECT_EQ(GetLayerData(ZSorterLayer::Spawner).Layer, Engine::SortingLayer::m3Upper);
    auto& object = app.scenes.Add("effect");
    auto& named = object.Add<ZSortingGroup>();
    named.SetDelta(3);
    auto& group = *object.Get<Engine::SortingGroup>();
    EXPECT_EQ(group.Order(), 3);
    auto& raised = object.Add<LayerAutoSetter>();
    EXPECT_EQ(group.Layer(), Engine::SortingLayer::UI);
    // Switching the setter off returns the group to its former layer and leaves its order alone.
    raised.SetEnabled(false);
    EXPECT_EQ(group.Layer(), Engine::SortingLayer::m3Mid);
    EXPECT_EQ(group.Order(), 3);
    named.SetCollectLayer();
    EXPECT_EQ(group.Layer(), Engine::SortingLayer::UI);

    auto& depth = object.Add<ZLayer>();
    raised.SetEnabled(true);
    // Sorted while the setter is on. If the setter brought back an order remembered from before,
    // switching it off would undo this.
    depth.Sort(5, false);
    raised.SetEnabled(false);
    EXPECT_EQ(group.Order(), ZLayer::Calc(0, 5)) << "the order that was set meanwhile must count";
}

TEST_F(BoardViewTest, BackgroundFillsAnyScreenAndCanBeMoved) {
    CanvasBackgroundView& background = camera.CanvasBackgroundView();
    const auto picture = camera.CanvasBackground()->Object().GetBelow<Engine::Image>();
    background.SetBackground(app.content.Load<Engine::Sprite>("levels/Garden"));
    const Base::Vector2 size = picture->GetSprite()->Size();
    for (const Base::Vector2 screen : {Base::Vector2(1125, 2436), {2000, 1000}, {500, 2000}}) {
        app.screen.SetSize(screen);
        app.RunFrame(0.02);
        const auto available = camera.CanvasBackground()->Object().Rectangle()->Size(),
                   shown = picture->Rectangle().Size();
        EXPECT_FLOAT_EQ(shown.x / shown.y, size.x / size.y);
        // The picture fills one side exactly and may go beyond the other. A 2:1 picture on a
        // square of 1000 is shown as 2000 x 1000, which gives the ratios 0.5 and 1.
        EXPECT_FLOAT_EQ(std::max(available.x / shown.x, available.y / shown.y), 1) << screen.x;
    }
    background.SetPosition({30, 40});
    app.RunFrame(0.02);
    EXPECT_EQ(picture->Rectangle().AnchoredPosition(), Base::Vector2(30, 40));
}

TEST_F(BoardViewTest, ScreenCanBeDarkenedForAWhile) {
    Open("board\n...");
    auto& shade = *view.Board().GetBoardComponent<BoardShadeComponentView>();
    const auto& picture = *shade.Object().Get<Engine::SpriteRenderer>();
    EXPECT_EQ(picture.color.a, 0);
    Play(0.1);
    // The curve gives the opacity over one second: it rises to 0.6 at the middle and falls to 0.2
    // at the end.
    shade.Play(Base::Curve({{0, 0}, {0.5f, 0.6f}, {1, 0.2f}}), 1);
    // The camera sees twice its orthographic size in height, and the shade must cover all of that.
    EXPECT_GE(shade.Object().LocalScale().y * picture.sprite->Size().y, 2 * camera.Camera().orthographicSize);
    Play(0.5);
    EXPECT_NEAR(picture.color.a, 0.6f, 0.05f);
    // After 1.1 seconds the effect is over, and the shade has to be fully transparent instead of
    // keeping the last value 0.2.
    Play(0.6);
    EXPECT_EQ(picture.color, Base::Color(0, 0, 0, 0));
}

TEST_F(BoardViewTest, EmittersArePlacedAboveTheBoard) {
    Open("board\n....\n....");
    context.EmitterOffset = 2;
    context.CellOffset = -0.5f;
    EXPECT_FLOAT_EQ(EmitterAboveOffset(context, game->Board(), 3), 8);
    EXPECT_FLOAT_EQ(EmitterAboveOffset(context, game->Board(), 0), 2.1f);
    // Changing the sign of the offset mirrors the result, from 8 to -8.
    context.EmitterOffset = -2;
    EXPECT_FLOAT_EQ(EmitterAboveOffset(context, game->Board(), 3), -8);
    EXPECT_EQ(&context.GetItem<DefaultAnimations>(), context.Animations.get());
    // A type that the context does not hold must cause an exception instead of a null result.
    struct Missing : IViewContextItem {};
    EXPECT_THROW(context.GetItem<Missing>(), std::logic_error);
}

TEST_F(BoardViewTest, Picture) {
    // Runs only if the variable PICTURES names a folder. It checks nothing and writes board.png
    // there for people to look at.
    const char* folder = std::getenv("PICTURES");
    if (!folder) GTEST_SKIP();
    // The hidden window provides the device from which the finished frame is read.
    Engine::Window window(app, {.hidden = true});
    Open(R"(r = chip red
o = chip orange
y = chip yellow
g = chip green
b = chip blue
v = chip violet
| = chip violet, wall right
_ = chip green, wall down
1 = chip blue, portal in 1
2 = chip yellow, portal in 2
c = chip red, portal out 1
d = chip orange, portal out 2
board
##rogyb##
#yvbrgoy#
go|yvrbgo
vr_o#byrv
bgyr#og|y
yrbv#gv_o
ovg1r2ogy
#grc#dvb#
##yvgro##)");
    app.RunFrame(0.016);
    Engine::Files::Write(std::string(folder) + "/board.png", ToPng(*window.Device().Read()));
}
