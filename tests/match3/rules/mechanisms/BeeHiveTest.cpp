/*
 * Checks artifacts and hives that fall onto a receiver and then send out birds or bees that
 * destroy boxes. Each test removes the pieces below the element, runs the clock until the element
 * is released, and counts the projectiles or the boxes that are left. Subscriptions to
 * CellObjectAdded are made before the fall, since projectiles created earlier would not be
 * counted.
 */
#include "match3/rules/mechanisms/BeeHive.h"

#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/composition/Rules.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

TEST(BirdArtifact, SendsTheConfiguredNumberOfBirdsWithinALimit) {
    // Without the line there are no birds, and a huge number is cut down to 50.
    const std::pair<const char*, int> levels[] = {{"", 0}, {"birds 2\n", 2}, {"birds 1000000000\n", 50}};
    for (const auto& [birdsLine, count] : levels) {
        SCOPED_TRACE(birdsLine);
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 3 box\n" + std::string(birdsLine) +
                                    "a = birdartifact\nB = box 1\nr = receiver\nboard\nBBB\na..\nr..\n"));
        int birds = 0;
        const auto added = player.board.CellObjectAdded.Subscribe(
            [&](const ICellObject& object) { birds += object.TypeId().Id == "BirdArtifactProjectile"; });
        // Removes the piece in the receiver's cell, so that the artifact falls into it from (0,
        // 1).
        player.At(0, 0).FindTopObject()->Die();
        player.Run(3000);
        EXPECT_EQ(birds, count);
    }
}

TEST(BirdArtifact, ReceiverReleasesItsBirds) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 3 box\nbirds 2\na = birdartifact\nB = box 1\n"
                                "R = chip red, receiver\nboard\n..B..\na...B\n.....\nRB...\n"));
    const auto& artifact = *player.At(0, 2).GetFirstObject<IBeeHiveCellObject>();
    const auto countBoxes = [&] {
        int count = 0;
        for (Cell& cell : player.board.AllCells())
            for (ICellObject* object : cell.Objects()) count += object->TypeId().Id == "Box";
        return count;
    };
    // Time alone must not trigger the artifact while pieces keep it two rows above its receiver.
    player.Run(3000);
    EXPECT_FALSE(artifact.IsDead());

    player.At(0, 0).FindTopObject()->Die();
    player.At(0, 1).FindTopObject()->Die();
    player.Run(2200);
    EXPECT_TRUE(artifact.IsReleased());
    EXPECT_FALSE(player.stability.IsStable()) << "the board has to wait for the flying birds";
    // The birds are on their way but have hit nothing yet. Later each of the two destroys one box,
    // which leaves 3 - 2 = 1.
    EXPECT_EQ(countBoxes(), 3);
    player.Run(12000);
    EXPECT_EQ(countBoxes(), 1);
    EXPECT_TRUE(player.stability.IsStable());
}

TEST(BeeHive, CountsForItsGoalAndReleasesItsBees) {
    // The level is stored and read back.
    const auto written = ReadLevelText("seeds 1\nmoves 9\ngoal 1 beehive\nh = beehive\nB = box 1\n"
                                       "R = chip red, receiver\nboard\nB.B.B\n..h..\n.....\n..R..\n");
    OrderedSerializer::DataClasses classes;
    // The classes have to be registered before the serializer can read the level back.
    AddMatch3Classes(classes);
    const auto level = DataSerializer(classes).Deserialize<LevelData>(DataSerializer::Serialize(written.get()));

    Player player(level, MakeRules({RareElement::BeeHive}));
    const auto& hive = *player.At(2, 2).GetFirstObject<IBeeHiveCellObject>();
    std::vector<int> bees;
    const auto added = player.board.CellObjectAdded.Subscribe([&](const ICellObject& object) {
        if (const auto* bee = dynamic_cast<const IBeeProjectileCellObject*>(&object)) bees.push_back(bee->Index());
    });
    player.At(2, 0).FindTopObject()->Die();
    player.At(2, 1).FindTopObject()->Die();
    player.Run(2500);
    EXPECT_TRUE(hive.IsReleased());
    // The bees appear in the order of their indices, one for each of the three boxes.
    EXPECT_EQ(bees, (std::vector{0, 1, 2}));
    // Progress counts down, so 0 means that the goal of one hive is reached, even before the bees
    // have landed.
    EXPECT_EQ(player.objectives.ObjectivesToWin()[0]->Progress(), 0);
    player.Run(12000);
    for (const int x : {0, 2, 4}) EXPECT_FALSE(player.At(x, 3).GetFirstObject<IBoxCellObject>()) << "column " << x;
}
