/*
 * Checks a slot machine from the first explosion to its three prizes, as well as its reset, its
 * role as a target of seekers and its editor tool. Explosions open the closed machine; after that,
 * hits raise its grade up to 4, where it waits for a while and then leaves its prizes. The tests
 * depend on exact times, so the order of Strike and Run matters.
 */
#include "match3/rules/mechanisms/SlotMachine.h"

#include "match3/rules/objectives/TargetsManager.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/tools/FeatureControl.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

struct SlotMachine : testing::Test {
    Player player{ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\npreset prizes = bomb, seeker\n"
                                "preset others = lightning\nm = slotmachine prizes\n"
                                "board\n......\n......\n.m....\n......\n......\n")};
    ISlotMachineCellObject& machine = *player.At(1, 2).GetFirstObject<ISlotMachineCellObject>();

    bool Strike(int x, int y, int strength = 1, DamageType type = DamageType::Explosion) {
        return Hit(&player.At(x, y), Damage(player.game, type, strength));
    }
    // Counts objects on the whole board whose data equal the machine's prize. The content is
    // compared, not the pointer.
    int Prizes() {
        int count = 0;
        for (Cell& cell : player.board.AllCells())
            for (ICellObject* object : cell.Objects()) count += object->GetData().Equals(machine.SpawnData());
        return count;
    }
};

} // namespace

TEST_F(SlotMachine, ExplosionOpensItAndItLeavesThreePrizes) {
    EXPECT_FALSE(Strike(3, 1, 1, DamageType::MatchSibling));
    EXPECT_TRUE(Strike(3, 1));
    // The machine is still opening. It accepts the hit but keeps it back, so the grade goes from 1
    // to 2 only during the following 600 ms.
    EXPECT_TRUE(Strike(3, 1, 1, DamageType::MatchSibling));
    EXPECT_EQ(machine.Grade(), 1) << "hits must not count until the machine is open";
    player.Run(600);
    EXPECT_EQ(machine.Grade(), 2);
    machine.Die(); // has no effect before the last grade
    EXPECT_FALSE(machine.IsDead());

    // 2 + 3 would be 5, but the grade stops at 4.
    Strike(1, 2, 3);
    EXPECT_EQ(machine.Grade(), 4);
    ASSERT_TRUE(machine.SpawnData());
    EXPECT_EQ(Prizes(), 0);
    player.Run(2500);
    EXPECT_TRUE(machine.IsReleased());
    EXPECT_EQ(Prizes(), 3);
}

TEST_F(SlotMachine, LastReelCanBeTurnedAgainUntilItStops) {
    // Without a second hit during the opening, the machine is at grade 1 after 600 ms.
    Strike(1, 2);
    player.Run(600);
    Strike(1, 2, 4);
    ASSERT_EQ(machine.Grade(), 4);
    int turns = 0;
    const Base::Connection turned = machine.GradeUpdated.Subscribe([&] { ++turns; });
    player.Run(700);
    // This hit makes the machine wait anew: it is still alive 900 ms later.
    Strike(1, 2);
    player.Run(900);
    Strike(1, 2);
    EXPECT_EQ(turns, 2);
    EXPECT_FALSE(machine.IsDead());
    // If the second hit had started the wait again, the machine would have to live for more than
    // 900 ms from there. It ends within 450 ms.
    player.Run(450);
    EXPECT_TRUE(machine.IsDead()) << "a late hit must not delay the end of the machine";
}

TEST_F(SlotMachine, ResetsAfterATurnWithoutAHit) {
    Strike(1, 2);
    player.Run(600);
    Strike(1, 2);
    player.Settle();
    EXPECT_EQ(machine.Grade(), 2);

    // Plays a turn without a swap: a chip is removed so that the board has to settle, and the
    // spent move is reported by hand. A hit has to come before Settle to count for this turn.
    const auto playMove = [&](bool isHit) {
        player.At(5, 0).FindTopObject()->Die(); // the board moves
        player.objectives.MoveSpend.Raise(1, true);
        if (isHit) Strike(1, 2);
        player.Settle();
    };
    const ICellObjectData* prize = machine.SpawnData();
    playMove(true);
    EXPECT_EQ(machine.Grade(), 3);
    playMove(false);
    EXPECT_EQ(machine.Grade(), 1);
    // The reset also drops the chosen prize, so the pointer taken before must differ.
    EXPECT_NE(machine.SpawnData(), prize);
}

TEST_F(SlotMachine, IsNotTheTargetOfAllSeekers) {
    player.Run(500); // until the targets of seekers are known
    auto& targets = *player.board.GetComponent<ITargetsManagerBoardComponent>();
    const auto isTarget = [&] {
        const auto all = targets.GetPrioritizedTargetsList(30, {}, false);
        return std::ranges::count(all, CellPosition{1, 2}) > 0;
    };
    // The first reservation leaves the machine in the list, the second one takes it out.
    for (const bool remainsTarget : {true, false}) {
        ASSERT_TRUE(isTarget());
        targets.ReserveCell({1, 2});
        EXPECT_EQ(isTarget(), remainsTarget);
    }
    // One reservation is given back and made again, so there are two once more.
    targets.ReleaseCell({1, 2});
    targets.ReserveCell({1, 2});
    EXPECT_FALSE(isTarget()) << "all reservations count, as the machine's health never changes";
}

TEST_F(SlotMachine, PrizesComeFromTheConfiguredPreset) {
    SlotMachineCellObjectFeature feature;
    const auto tool = feature.GetEditorControls(player.game).at(0).CellActions;
    const auto choice = tool->GetConfiguration({3, 1});
    const auto& field = AbstractData::As<AbstractData::IntEnumValue>(
        AbstractData::As<AbstractData::StructValue>(choice)->GetField("SelectedPreset"));
    EXPECT_EQ(field->CurrentCase(), 0);
    // Case 0 is the preset "prizes" and case 1 is "others", which holds only the lightning.
    field->SetCurrentCase(1);
    EXPECT_TRUE(tool->SetConfiguration(player.At(3, 1), choice));
    // Loads the saved game into a second player to show that the choice is stored. This has to
    // happen before the tool removes the machine below.
    Player changed(player.game.SaveData(true, true));
    EXPECT_EQ(changed.At(1, 2).GetFirstObject<ISlotMachineCellObject>()->SpawnData()->TypeId(), "ColorLightning");
    EXPECT_TRUE(tool->Decrement(player.At(3, 1)));
    EXPECT_TRUE(machine.IsReleased());
}
