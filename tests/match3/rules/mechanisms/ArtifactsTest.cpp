/*
 * Checks artifacts and frogs that leave the board through receivers. The levels come from short
 * texts or level data, with y counted from the bottom row, and the tests trigger explosions,
 * remove pieces or make moves and then let the game run. The pieces fall or climb to their
 * receivers by the rules of the game, so the tests look only at grades, rows and released flags.
 */
#include "match3/rules/mechanisms/Artifacts.h"

#include "match3/rules/mechanisms/JumpingFrog.h"
#include "puzzle/tools/FeatureControl.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

// The legend has to end with a line break, because the word board follows it directly.
Player StartLevel(const std::string& legend, const std::string& board) {
    return Player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = chip red\ng = chip green\nb = chip blue\n"
                                "y = chip yellow\n" +
                                legend + "board\n" + board));
}

// Creates a new Damage on every call, so each call counts as a separate explosion.
void Blast(Player& player, CellPosition cell) {
    Hit(&player.At(cell.X, cell.Y), Damage(player.game, DamageType::Explosion, 1));
}

// Returns null if the cell has no such object, which one test uses to look for receivers.
template <class T>
T* Find(Player& player, int x, int y) {
    return player.At(x, y).GetFirstObject<T>();
}

} // namespace

TEST(Artifact, NeedsTwoReceiversAfterItIsUncovered) {
    const std::string legend = "A = artifact 3\nR = chip red, receiver\nG = chip green, receiver\n";
    Player player = StartLevel(legend, "rbyg\n..br\nA.yb\nrbyb\nRGbr\n");
    auto& artifact = *Find<IArtifact2x2CellObject>(player, 0, 2);
    const Damage hit(player.game, DamageType::Explosion, 1);
    Hit(&player.At(0, 2), hit);
    Hit(&player.At(1, 3), hit);
    EXPECT_EQ(artifact.Grade(), 1) << "one explosion counts once, on however many cells";
    // Four separate explosions raise the grade only from 1 to 2, since the last grade comes from
    // the receivers alone.
    for (int i = 0; i < 4; ++i) Blast(player, {1, 2});
    player.Settle();
    EXPECT_EQ(artifact.Grade(), 2);
    EXPECT_FALSE(artifact.IsDead()) << "hits must not destroy an artifact that waits for its receivers";

    // Clears the four cells below the artifact, so that it falls from row 2 onto the receivers at
    // (0, 0) and (1, 0).
    for (int y : {0, 1})
        for (int x : {0, 1}) player.At(x, y).FindTopObject()->Die();
    player.Run(3000);
    EXPECT_EQ(artifact.Grade(), 3);
    EXPECT_TRUE(artifact.IsReleased());
}

TEST(Artifact, ReceiversArePlacedWherePiecesStopFalling) {
    Player player = StartLevel("R = chip red, receiver\nL = chip, flow left\n", "rb\n#L\nyg\n");
    const auto& feature = ArtifactReceiverCellObjectFeature();
    feature.GetEditorControls(player.game).at(1).GlobalActions->OnClick(player.game);
    std::string receivers;
    for (int y = 2; y >= 0; --y)
        for (int x = 0; x < 2; ++x) receivers += Find<IArtifactReceiverCellObject>(player, x, y) ? 'x' : '.';
    // Read from the top row down: (0, 2) lies above the hole, (1, 1) flows left into the hole, and
    // the bottom row has nothing below it. At (1, 2) pieces fall on, so it gets no receiver.
    EXPECT_EQ(receivers, "x..xxx");
    EXPECT_EQ(Find<IArtifactReceiverCellObject>(player, 1, 1)->Direction(), Direction::Left);
}

TEST(JumpingFrog, ClimbsWithEachMoveToAReceiver) {
    const auto level = MakeLevel({"r!b", "g!r", "b!g", "y!b", "!rg"});
    const auto objects = [&](int x, int y) -> auto& { return level->GameData->BoardData->GetCellDataAt(x, y).Objects; };
    objects(0, 1) = {std::make_shared<JumpingFrogCellObjectData>()};
    objects(0, 3).push_back(std::make_shared<ArtifactReceiverCellObjectData>());
    Player player(level);
    const auto& frog = *Find<IJumpingFrogCellObject>(player, 0, 1);
    const auto rowAfterTap = [&](int x, int y) {
        player.Tap({x, y});
        player.Settle();
        // A frog without an owner has left the board, which gives -1.
        return frog.Owner() ? frog.Owner()->Position().Y : -1;
    };
    EXPECT_EQ(rowAfterTap(0, 0), 0) << "after a fall, the frog must not jump";
    EXPECT_EQ(rowAfterTap(1, 4), 1);
    EXPECT_EQ(rowAfterTap(1, 3), 2);
    // This move takes the frog from row 2 to its receiver in row 3, so it is released and has no
    // row to compare.
    player.Tap({1, 2});
    player.Run(1000);
    EXPECT_TRUE(frog.IsReleased()) << "the frog has reached its receiver";
}

TEST(JumpingFrog, RemovedFrogIsForgotten) {
    Player player = StartLevel("f = frog\n", "rgby\ngfyb\nbrgr\nrrgr\n");
    Find<IJumpingFrogCellObject>(player, 1, 2)->Release();
    player.Swipe({2, 0}, {2, 1});
    player.Settle();
    // The first swipe exchanged two green chips. This one brings a red chip to (2, 0), beside the
    // reds at (0, 0) and (1, 0), and the board must still come to rest without the frog.
    player.Swipe({2, 0}, {3, 0});
    player.Settle();
    EXPECT_TRUE(player.stability.IsStable());
}
