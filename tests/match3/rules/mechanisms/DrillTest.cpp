/*
 * Checks that a drill collects chips of its colour, then clears its row and leaves the board, and
 * that the editor can change how many chips it wants. CurrentCount tells how many are still
 * missing, so it runs down to 0. The run itself starts only some time after the last chip.
 */
#include "match3/rules/mechanisms/Drill.h"

#include "match3/rules/movement/GravityFlow.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/tools/FeatureControl.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

constexpr auto Chips =
    "seeds 1\nmoves 9\ngoal 99 green\nr = chip red\ng = chip green\nb = chip blue\ny = chip yellow\n";

Player StartLevel(const std::string& legendAndBoard) { return Player(ReadLevelText(Chips + legendAndBoard)); }

void Kill(Player& player, std::initializer_list<CellPosition> cells) {
    for (const CellPosition cell : cells)
        Hit(&player.At(cell.X, cell.Y), Damage(player.game, DamageType::Explosion, 1));
}

} // namespace

TEST(Drill, ClearsItsLineWhenItHasItsPieces) {
    Player player = StartLevel("d = drill right red 2\nboard\nrgbygb\nbd.bgb\ngrbyrb\n");
    auto& drill = *player.At(1, 1).GetFirstObject<IDrillCellObject>();
    // The cells hold a red and a blue chip, and only the red one lowers the count from 2 to 1.
    Kill(player, {{0, 2}, {2, 2}});
    EXPECT_EQ(drill.CurrentCount(), 1) << "the drill must not take blue chips";
    EXPECT_TRUE(drill.IsInTargets(*player.At(4, 0).FindTopObject()));
    Kill(player, {{4, 0}});
    EXPECT_EQ(drill.CurrentCount(), 0);
    player.Run(1500);
    EXPECT_TRUE(player.stability.IsStable()) << "the board has to be stable until the drill runs";
    int hits = 0;
    std::vector<Base::Connection> watch;
    // The counters are attached while the drill is still waiting, as hits before that would be
    // missed. Of the six cells in the row, the drill covers (1, 1) and (2, 1), which leaves 4.
    for (int x = 0; x < 6; ++x)
        watch.push_back(
            player.At(x, 1).GetComponent<IHealthCellComponent>()->DamageApplied.Subscribe([&](auto&) { ++hits; }));
    player.Run(7000);
    EXPECT_EQ(hits, 4) << "the drill has to hit all cells of its row but its own two";
    EXPECT_TRUE(drill.IsReleased());
    EXPECT_FALSE(player.At(1, 1).GetComponent<IGravityFlowCellComponent>()->IsPinned());
}

TEST(Drill, WantedPiecesCanBeConfigured) {
    Player player = StartLevel("d = drill right red 2\nboard\nrgbygb\nbd.bgb\ngrbyrb\n");
    DrillCellObjectFeature feature;
    const auto tool = feature.GetEditorControls(player.game).at(0).CellActions;
    const auto configuration = AbstractData::As<AbstractData::StructValue>(tool->GetConfiguration({2, 1}));
    ASSERT_TRUE(configuration);
    const auto count = AbstractData::As<AbstractData::IntValue>(configuration->GetField("Count"));
    EXPECT_EQ(count->Data(), 2);
    // Changes only the configuration that was read; the drill gets the new count from
    // SetConfiguration. The cell used is the second one of the drill, while the drill is found at
    // (1, 1).
    count->SetData(7);
    EXPECT_TRUE(tool->SetConfiguration(player.At(2, 1), configuration));
    EXPECT_EQ(player.At(1, 1).GetFirstObject<IDrillCellObject>()->CurrentCount(), 7);
}
