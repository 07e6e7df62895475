/*
 * Checks which tile each quarter of a cell gets and how a board surface draws its cells. The
 * fixture puts a controller and its description on one scene object and replaces sprites by empty
 * ones that have a name, so a drawn tile can be told by its text. Tests fill in the description,
 * give the surface its size with UpdateConfiguration, switch cells on or off and then rebuild,
 * which brings the changes into the tile map. The last test animates the colour of such a map.
 */
#include "engine/drawing/TileMap.h"

#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "match3/view/board/TilemapColorAnimation.h"
#include "match3/view/board/TilemapController.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Puzzle;
using namespace Puzzle::Match3;
using enum TileInCellPosition;

// An empty optional means that no tile fits, so {} differs from {{0, 0}}, which is a real place in
// the sheet. Equal neighbours are tried with different collections to show what a flag changes:
// {1, 1, 1, 1} gives {5, 5} when plain and {0, 0} when hiding.
TEST(TilePatterns, EachQuarterOfACellDependsOnItsNeighbours) {
    const TilePatternCollection plain(false, false), bridge(true, false), hiding(false, true), both(true, true);
    struct {
        const TilePatternCollection& patterns;
        TileInCellPosition quarter;
        TileNeighbors neighbors;
        std::optional<SheetPosition> expected;
    } const cases[] = {
        {plain, LeftDown, {1, 0, 0, 0}, {{1, 1}}}, // alone
        {plain, LeftDown, {1, 1, 0, 1}, {{5, 5}}}, // around the corner of a hole
        {plain, LeftDown, {1, 1, 1, 1}, {{5, 5}}},  {hiding, LeftDown, {1, 1, 1, 1}, {{0, 0}}},
        {hiding, LeftDown, {1, 1, 0, 1}, {{5, 5}}}, {bridge, LeftDown, {0, 1, 0, 1}, {{3, 3}}},
        {plain, LeftDown, {0, 1, 0, 1}, {}}, // cells that only touch, seen from between them
        {plain, LeftDown, {1, 0, 1, 0}, {{1, 1}}},  {bridge, LeftDown, {1, 0, 1, 0}, {{5, 5}}},
        {both, LeftDown, {1, 0, 1, 0}, {}},         {plain, RightUp, {1, 1, 0, 0}, {{6, 2}}},
        {plain, LeftUp, {1, 0, 1, 1}, {{5, 4}}},    {bridge, LeftUp, {1, 0, 1, 1}, {{5, 2}}}, // the bridge comes first
    };
    for (auto& each : cases)
        EXPECT_EQ(each.patterns.Find(each.quarter, each.neighbors), each.expected) << "case " << &each - cases;
}

namespace {

struct TilemapTest : testing::Test {
    TestApplication app{"content"};
    TilemapController& surface = app.scenes.Add("surface").Add<TilemapController>();
    TilemapDescription& description = surface.Object().Add<TilemapDescription>();

    TilemapTest() {
        description.hasOuter = description.hasInner = description.hasCorners = description.useDiagonalBridge = true;
        // These tests need only the names of sprites.
        app.content.AddKind<Engine::Sprite>({.load = [](const std::string& address, auto&) {
            auto sprite = std::make_shared<Engine::Sprite>();
            // Takes what follows the last slash, so "tiles/A 49" becomes "A 49". Without a slash,
            // npos + 1 wraps to 0 and the whole address is kept.
            sprite->name = address.substr(address.rfind('/') + 1);
            return Base::Result<std::shared_ptr<void>>(std::move(sprite));
        }});
    }
    // Returns "" where the map has no tile. A cell covers two by two tiles behind a margin of two,
    // so cell (x, y) begins at tile (2x + 2, 2y + 2).
    std::string At(int x, int y) const {
        const auto* tile = surface.Object().GetBelow<Engine::TileMap>()->Get(x, y);
        return tile ? tile->sprite->name : "";
    }
};

} // namespace

TEST_F(TilemapTest, DrawsTilesAroundItsCells) {
    description.sheets = {"tiles/A"};
    surface.UpdateConfiguration(3, 2);
    surface.OnTryChange({1, 0}, true);
    // Cell {1, 0} covers the tiles from (4, 2) to (5, 3). The first two checks look at opposite
    // quarters of it, and (3, 1) touches it from outside.
    surface.Rebuild();
    // Sheets are counted from the upper left, tiles from the lower left.
    EXPECT_EQ(At(4, 2), "A 49");
    EXPECT_EQ(At(5, 3), "A 14");
    EXPECT_EQ(At(3, 1), "A 56"); // the corner outside
    EXPECT_EQ(At(2, 2), "");
    EXPECT_FALSE(surface.DoesNeedAnyRebuild());
    // One call repeats the present state and the other names a cell beyond the board of 3 by 2.
    surface.OnTryChange({1, 0}, true);
    surface.OnTryChange({7, 0}, true);
    EXPECT_FALSE(surface.DoesNeedAnyRebuild()) << "without a change, nothing is rebuilt";

    surface.OnTryChange({1, 0}, false);
    // Rebuild is not called here: the frame itself has to carry out the pending one.
    app.RunFrame(0.1);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 10; ++x) EXPECT_EQ(At(x, y), "");
    EXPECT_TRUE(surface.IsCompletelyDisabled());
}

TEST_F(TilemapTest, DrawsNothingForACellWhoseNeighboursTouchAtCorners) {
    description.sheets = {"tiles/A"};
    description.useDiagonalBridge = false;
    surface.UpdateConfiguration(2, 2);
    for (const CellPosition cell : {CellPosition(0, 0), CellPosition(1, 0), CellPosition(0, 1)})
        surface.OnTryChange(cell, true);
    surface.Rebuild();
    EXPECT_NE(At(3, 3), "");
    // Tile (3, 3) is the upper right quarter of this cell. Once the cell is gone, {1, 0} and {0,
    // 1} meet just at its corner, and without the bridge nothing may join them.
    surface.RemoveCell({0, 0});
    surface.Rebuild();
    EXPECT_EQ(At(3, 3), "");
    EXPECT_NE(At(4, 2), "");
}

TEST_F(TilemapTest, ColoursCellsLikeACheckerboard) {
    description.sheets = {"tiles/A", "tiles/B"};
    surface.UpdateConfiguration(2, 1);
    surface.OnTryChange({0, 0}, true);
    surface.Rebuild();
    EXPECT_EQ(At(2, 2), "A 49");
    // Either cell is alone when it is drawn, so the number stays 49 and only the sheet changes
    // with the column.
    surface.OnTryChange({0, 0}, false);
    surface.OnTryChange({1, 0}, true);
    surface.Rebuild();
    EXPECT_EQ(At(4, 2), "B 49");
}

TEST_F(TilemapTest, SheetsCanLackParts) {
    description.sheets = {"tiles/A"};
    description.hasOuter = description.hasInner = description.hasCorners = false;
    surface.UpdateConfiguration(1, 1);
    surface.OnTryChange({0, 0}, true);
    surface.Rebuild();
    // The first two tiles are quarters of the single cell, and (1, 2) lies just left of it, where
    // an outer part would be.
    EXPECT_EQ(At(2, 3), "A 0");
    EXPECT_EQ(At(3, 2), "A 31");
    EXPECT_EQ(At(1, 2), "");
}

TEST_F(TilemapTest, CanBeFilledWithASeparateBorder) {
    description.sheets = {"tiles/A"};
    description.needSplitBorder = true;
    description.keepsOldTiles = false;
    description.singleSprite = std::make_shared<Engine::Sprite>();
    description.singleSpriteSelector = RightUp;
    // Fills the board without any call of OnTryChange. If the text were refused, the checks below
    // would mean nothing, so the test stops here.
    ASSERT_TRUE(Engine::FromJsonText(R"({"fillBoard": true})", surface));
    surface.UpdateConfiguration(3, 3);
    surface.Rebuild();
    const auto has = [&](const char* layer, int x, int y) {
        return surface.Object().FindDescendant(layer)->Get<Engine::TileMap>()->Get(x, y) != nullptr;
    };
    EXPECT_TRUE(has("Base", 4, 4)); // in the middle
    EXPECT_FALSE(has("Border", 4, 4));
    EXPECT_TRUE(has("Border", 1, 1)); // the corner outside
    EXPECT_FALSE(has("Base", 1, 1));

    surface.SetEditorMode(true);
    surface.Rebuild();
    // These are the 36 quarters of the nine cells. Cells begin at even positions, so their right
    // upper quarters have two odd coordinates, and the single sprite may stand just there.
    for (int y = 2; y < 8; ++y)
        for (int x = 2; x < 8; ++x)
            EXPECT_EQ(has("Base", x, y) || has("Border", x, y), x % 2 == 1 && y % 2 == 1) << x << ' ' << y;
}

TEST_F(TilemapTest, ChangesColourForAWhile) {
    description.sheets = {"tiles/A"};
    surface.UpdateConfiguration(1, 1);
    auto& map = *surface.Object().GetBelow<Engine::TileMap>();
    const auto color = [&] { return map.OwnValues().Find("_Color")->number; };
    map.OwnValues().SetColor("_Color", {0.5f, 0.5f, 0.5f, 0.5f});
    ColorAnimationSettings settings;
    settings.duration = 200;
    settings.r.curve = Base::Curve::Linear();
    settings.a = {Base::Curve::Constant(0.5f), true};
    // At 50 of 200 ms the linear curve gives 0.25, which replaces red. The `true` of alpha
    // multiplies the curve by the old value instead: 0.5 * 0.5 = 0.25. Green and blue are left as
    // they were.
    TilemapRendererColorAnimation animation(settings, {&map});
    animation.Execute(Time(50));
    EXPECT_EQ(color(), (Base::Vector4{0.25f, 0.5f, 0.5f, 0.25f}));
    animation.OnCancel();
    EXPECT_EQ(color(), (Base::Vector4{0.5f, 0.5f, 0.5f, 0.5f}));
}
