/*
 * Checks elements that cover a rectangle of cells and collect pieces, once in a running game and
 * otherwise through their editor tools. The game test follows a field from its last needed piece
 * to the release of its cells. The editor tests place, configure and remove elements on an emptied
 * board, and then read back the configuration, the reported problems and the spawn limits that
 * follow from them.
 */
#include "match3/rules/mechanisms/BasketballField.h"

#include "match3/rules/mechanisms/BigBoxes.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/tools/EntityEnums.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;
using namespace AbstractData;

namespace {

constexpr auto Chips = "seeds 1\nmoves 9\ngoal 99 green\nr = chip red\ng = chip green\nb = chip blue\n";

Player StartLevel(const std::string& legendAndBoard) { return Player(ReadLevelText(Chips + legendAndBoard)); }

void Kill(Player& player, CellPosition cell) {
    Hit(&player.At(cell.X, cell.Y), Damage(player.game, DamageType::Explosion, 1));
}

/// Empty board in editor mode.
struct Editor {
    // Has to stand before game, which is initialized from it.
    std::shared_ptr<GameRules> rules = MakeRules();
    Game game{rules,
              ReadLevelText("moves 9\ngoal 9 red\ncolors red blue\nboard\n......\n......\n......\n......\n"),
              {.IsEditorMode = true}};

    Editor() {
        // Even in editor mode the cells start with chips, which would get in the way of the
        // elements that the tests place.
        for (Cell& cell : game.Board().AllCells())
            if (auto* chip = cell.GetFirstObject<IChipCellObject>()) chip->Release();
    }
    Cell& At(int x, int y) { return *game.Board().GetCell(CellPosition{x, y}); }
    auto Tools(std::string_view element) { return rules->CellObjectFeatures.Find(element)->GetEditorControls(game); }
    std::size_t CountProblems(std::string_view element) {
        ProblemList problems;
        const Feature* feature = rules->CellObjectFeatures.Find(element);
        // Validation only adds to the list, so a fresh list per call gives the current number of
        // problems.
        feature->Validate(game, feature, problems);
        return problems.AllProblems().size();
    }
    IGlobalEmitConfigureBoardComponent& Emission() {
        return *game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    }
};

// Both casts are dereferenced unchecked, so the configuration must have a field of this name and
// of type T. The result refers into the configuration, and writing to it changes that object.
template <class T>
T& Field(const std::shared_ptr<IValue>& configuration, const char* name) {
    return *As<T>(As<StructValue>(configuration)->GetField(name));
}

} // namespace

TEST(BasketballField, HoldsItsCellsUntilItHasItsPieces) {
    Player player = StartLevel("f = basketball 2 2 red 2, chip red\nboard\nrgbrgb\nggbrgb\nbrrgbr\nbfrbgg\n");
    auto& field = *player.At(1, 0).GetFirstObject<IBasketballFieldCellObject>();
    Kill(player, {1, 0});
    Kill(player, {2, 1});
    // These are the rows of the starting board: hits on (1, 0) and (2, 1), inside the field, must
    // leave nothing changed.
    EXPECT_EQ(player.Rows(), "rgbrgb/ggbrgb/brrgbr/brrbgg") << "no piece may fall into the cells of the field";
    // The chips at (5, 1) and (0, 3) are red and lie outside the field.
    Kill(player, {5, 1});
    Kill(player, {0, 3});
    EXPECT_EQ(field.CurrentCount(), 0);
    // With a count of 0 the field accepts no more pieces, but it stays until the clock has
    // advanced.
    EXPECT_FALSE(field.IsDead());
    EXPECT_FALSE(field.IsNeedCollect(ChipCellObjectData(ColorEnum::Red)));
    player.Run(310);
    EXPECT_TRUE(field.IsReleased());
    EXPECT_TRUE(player.At(2, 1).IsLocked()) << "the cells have to stay locked for a moment";
    player.Settle();
    EXPECT_TRUE(Hit(&player.At(2, 1), Damage(player.game, DamageType::Explosion, 1)));
}

TEST(BasketballField, CoversOnlyWholeElementsInTheEditor) {
    Editor editor;
    const auto tool = editor.Tools("BasketballField").at(0).CellActions;
    PutNewObject(editor.At(3, 0), std::make_shared<SafeBoxCellObjectData>(5));
    // The safe covers columns 3 and 4, so a field that ends at column 3 would cut it in half.
    EXPECT_FALSE(tool->Connect(editor.At(0, 0), editor.At(3, 1))) << "the field must not cover only a part of the safe";
    EXPECT_FALSE(tool->Connect(editor.At(0, 0), editor.At(0, 3))) << "a field needs at least two columns";
    // The corners may be given in any order. The field covers columns 2 to 4 and so the whole
    // safe.
    EXPECT_TRUE(tool->Connect(editor.At(4, 1), editor.At(2, 0)));
    EXPECT_FALSE(tool->Connect(editor.At(4, 1), editor.At(5, 3))) << "the cells have a field already";

    const auto configuration = tool->GetConfiguration({3, 1});
    ASSERT_TRUE(configuration);
    EXPECT_EQ(Field<IntValue>(configuration, "Count").Data(), 10);
    Field<CellObjectEnumValue>(configuration, "ObjectType").SetData(ChipCellObjectData(ColorEnum::Green));
    // The changed configuration has no effect on the board until SetConfiguration, so there is no
    // problem yet. Green is missing from the colours of the level, red and blue.
    EXPECT_EQ(editor.CountProblems("BasketballField"), 0u);
    EXPECT_TRUE(tool->SetConfiguration(editor.At(3, 1), configuration));
    EXPECT_EQ(editor.CountProblems("BasketballField"), 1u) << "a field for chips that the level lacks is a problem";
    EXPECT_TRUE(tool->Decrement(editor.At(3, 1)));
    // The field was removed through (3, 1), yet (2, 0) has no configuration either: any of its
    // cells stands for the whole field.
    EXPECT_FALSE(tool->GetConfiguration({2, 0}));
}

TEST(TreasureMap, LimitsItsBottlesToTheNeededNumber) {
    Editor editor;
    const auto tools = editor.Tools("TreasureMap");
    ASSERT_EQ(tools.size(), 36u);
    EXPECT_EQ(tools[29].UserHint, "7x3");
    const auto limit = [&] {
        auto& limits = editor.Emission().Data().Limits;
        // Having no entry and having an entry of 0 both count as 0 here.
        return limits.empty() ? 0 : limits[0]->MaxSpawn;
    };
    ICellActions &small = *tools[0].CellActions, &large = *tools[8].CellActions;
    EXPECT_TRUE(small.Increment(editor.At(0, 0)));
    EXPECT_EQ(limit(), 4);
    EXPECT_TRUE(large.Increment(editor.At(2, 0)));
    // The limit is the sum over the maps: 4 for the small one and 9 for the large one.
    EXPECT_EQ(limit(), 13);
    EXPECT_EQ(editor.CountProblems("TreasureMap"), 2u) << "each map has to report that no bottles come";
    large.Decrement(editor.At(5, 3));
    EXPECT_EQ(limit(), 13) << "removing nothing must not change the limit";
    // The large map starts at (2, 0) and reaches to (4, 2), so this removes it and takes its 9 off
    // again, while (5, 3) above lay outside.
    large.Decrement(editor.At(4, 2));
    EXPECT_EQ(limit(), 4);
    small.Decrement(editor.At(1, 1));
    EXPECT_EQ(limit(), 0);
}
