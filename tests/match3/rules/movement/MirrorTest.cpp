/*
 * Checks that an object can copy the position of one stone and share the removal of another. Two
 * separate components do this, each with its own target, so the test can drop the link to the
 * first stone's movement and still tie the object's end to the second.
 */
#include "match3/rules/movement/Mirror.h"

#include "tests/match3/rules/movement/Stones.h"

#include <gtest/gtest.h>

namespace Stones {
namespace {

class ShadowData : public CellObjectData<ShadowData> {
public:
    static constexpr std::string_view Name = "Shadow";
};

/// Object in the cell of a stone that moves and disappears with it.
class Shadow : public CellObject<ShadowData> {
public:
    explicit Shadow(const Origin& origin)
        : CellObject(origin), Move(*Add<IMoveCellObjectComponent>()), Movement(*Add<IMirrorMovementCellComponent>()),
          Lifetime(*Add<IMirrorLifetimeCellComponent>()) {}

    IMoveCellObjectComponent& Move;
    IMirrorMovementCellComponent& Movement;
    IMirrorLifetimeCellComponent& Lifetime;
};

class ShadowFeature : public CellObjectFeature<ShadowFeature, Shadow> {};

TEST(Mirror, FollowsItsTargetUntilItIsRemoved) {
    const auto rules = MakeRules();
    rules->Add<MirrorMovementCellObjectComponentFeature>();
    rules->Add<MirrorLifetimeCellObjectComponentFeature>();
    rules->Add<ShadowFeature>();
    TestBoard testBoard(MakeLevel({"oo", "..", ".."}), rules);
    auto& shadow = static_cast<Shadow&>(*testBoard.game.Factory().Build(ShadowData()));
    Stone &first = *testBoard.StoneAt(0, 2), &second = *testBoard.StoneAt(1, 2);
    testBoard.At(0, 2).Attach(shadow);
    shadow.Movement.SetTarget(&first);
    shadow.Lifetime.SetTarget(&first);

    // The stone waits 100 ms and is then 100 ms into the 200 ms of its first cell, so it already
    // belongs to (0, 1) while its offset isn't zero yet.
    testBoard.Run(200);
    EXPECT_EQ(shadow.Owner(), &testBoard.At(0, 1));
    EXPECT_EQ(shadow.Move.Offset(), first.Move.Offset());
    EXPECT_NE(shadow.Move.Offset(), FixedVector2::Zero);

    // Without a movement target the shadow stays at (0, 1) while the first stone falls on to (0,
    // 0).
    shadow.Movement.SetTarget(nullptr);
    shadow.Lifetime.SetTarget(&second);
    testBoard.Settle();
    first.Release();
    EXPECT_EQ(shadow.Owner(), &testBoard.At(0, 1));
    EXPECT_FALSE(shadow.IsReleased());
    second.Release();
    EXPECT_TRUE(shadow.IsReleased());
}

} // namespace
} // namespace Stones
