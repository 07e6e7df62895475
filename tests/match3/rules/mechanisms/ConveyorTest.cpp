#include "match3/rules/mechanisms/Conveyor.h"

#include "match3/rules/playing/BoardStatus.h"
#include "puzzle/tools/FeatureControl.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

std::string GradesOf(const IConveyorCellObject& conveyor) {
    std::string grades;
    for (auto& parcel : conveyor.Parcels()) grades += std::to_string(parcel.Grade);
    return grades;
}

} // namespace

TEST(Conveyor, CarriesItsParcelsOnAfterEachTurn) {
    Player player(
        ReadLevelText("seeds 1\nmoves 9\ngoal 3 conveyor\nc = conveyor right right up\nboard\n.....\n.c...\n....."
                      "\n"));
    auto& conveyor = *player.At(1, 1).GetFirstObject<IConveyorCellObject>();
    const auto strike = [&](int x, int times) {
        for (int i = 0; i < times; ++i) Hit(&player.At(x, 1), Damage(player.game, DamageType::Explosion, 1));
    };
    strike(2, 1);
    strike(3, 3);
    EXPECT_EQ(GradesOf(conveyor), "210") << "an empty one takes nothing";

    const auto endTurn = [&] {
        player.board.GetComponent<IBoardStatusBoardComponent>()->StatusChanged.Raise(BoardStatus::PlayerTurn,
                                                                                     BoardStatus::PlayerTurnEnd);
    };
    endTurn();
    player.Run(500);
    EXPECT_EQ(GradesOf(conveyor), "021");
    endTurn();
    player.Run(1500);
    EXPECT_EQ(GradesOf(conveyor), "102");
    EXPECT_FALSE(conveyor.IsLooped());

    strike(1, 1);
    strike(3, 2);
    EXPECT_TRUE(conveyor.IsReleased());
    player.Run(2000);
    EXPECT_EQ(player.objectives.ObjectivesToWin()[0]->Progress(), 0);
}

TEST(Conveyor, DesignersDrawIt) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nboard\n#####\n#####\n#####\n"));
    for (Cell& cell : player.board.AllCells()) cell.SetActive(true);
    const auto tool = ConveyorCellObjectFeature().GetEditorControls(player.game).at(0).CellActions;
    const auto& at = [&](int x, int y) -> Cell& { return player.At(x, y); };
    EXPECT_TRUE(tool->Connect(at(0, 0), at(2, 0)));
    EXPECT_TRUE(tool->Connect(at(2, 0), at(2, 1)));
    const auto* conveyor = at(0, 0).GetFirstObject<IConveyorCellObject>();
    ASSERT_TRUE(conveyor);
    EXPECT_EQ(conveyor->Segments().size(), 4u);
    EXPECT_EQ(conveyor->FindSegment({2, 1}), 3);
    EXPECT_TRUE(tool->Decrement(at(2, 1)));
    EXPECT_EQ(GradesOf(*at(0, 0).GetFirstObject<IConveyorCellObject>()), "2221");
}
