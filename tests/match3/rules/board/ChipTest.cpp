/*
 * Checks the life of a chip on a board of three by three cells: how it is built from a record,
 * which damage destroys it, how long its cell stays locked afterwards, and whether the lookup
 * tables of BoardState keep up with it. The fixture's Put builds chips with the game's factory and
 * attaches them, and the tests then hit, move or recolour them. Locks and collecting depend on
 * game time, which passes only when a test calls Run.
 */
#include "match3/rules/board/Chip.h"

#include "match3/rules/board/BoardState.h"
#include "match3/rules/matching/MatchDamage.h"
#include "match3/rules/objectives/Collect.h"
#include "tests/match3/rules/movement/Stones.h"

#include <gtest/gtest.h>

#include <random>

namespace Stones {
namespace {

class ChipTest : public testing::Test {
protected:
    // The cell must be able to take a chip. The cast is valid because the factory is given a chip
    // record.
    IChipCellObject& Put(int x, int y, Color color) {
        auto& chip = static_cast<IChipCellObject&>(*testBoard.game.Factory().Build(ChipCellObjectData(color)));
        testBoard.At(x, y).Attach(chip);
        return chip;
    }

    TestBoard testBoard{std::vector<std::string_view>{"---", "---", "---"}};
};

TEST_F(ChipTest, TakesOnlyItsColourFromTheRecord) {
    ChipCellObjectData stored(ColorEnum::Green);
    // Health and shaking are changed in the record to values that a new chip doesn't have. The
    // chip must ignore both: its health is 1, not 5, and it can still be shaken.
    stored.Health->HealthValue = 5;
    stored.Shakable = nullptr;
    auto& chip = static_cast<IChipCellObject&>(*testBoard.game.Factory().Build(stored));
    EXPECT_EQ(chip.Color(), Color(ColorEnum::Green));
    EXPECT_EQ(chip.GetComponent<IHealthCellObjectComponent>()->Health(), 1);
    EXPECT_NE(chip.GetComponent<IShakableCellObjectComponent>(), nullptr);
    EXPECT_TRUE(
        static_cast<IChipCellObject&>(*testBoard.game.Factory().Build(ChipCellObjectData())).Color().IsColorless());
}

TEST_F(ChipTest, IsDestroyedByMatchesAndExplosionsAndHoldsItsCell) {
    IChipCellObject& chip = Put(1, 1, ColorEnum::Red);
    EXPECT_FALSE(testBoard.At(1, 1).CanAttach(*testBoard.game.Factory().Build(StoneData())));
    Cell& cell = testBoard.At(1, 1);
    // Neither the kinds of damage here, despite the amount of 5, nor a match with the amount 0 may
    // harm the chip. It takes a match with at least 1.
    Hit(&cell, Damage(testBoard.game, DamageType::Tap | DamageType::Fireball, 5));
    Hit(&cell, Damage(testBoard.game, DamageType::Match, 0));
    EXPECT_FALSE(chip.IsDead());
    Hit(&cell, Damage(testBoard.game, DamageType::Match, 1));
    EXPECT_TRUE(chip.IsReleased());

    // The chip is released at once, but its cell stays locked against gravity: still at 330 ms, no
    // longer at 340 ms.
    testBoard.Run(330);
    EXPECT_TRUE(cell.GetComponent<IGravityFlowCellComponent>()->IsLocked());
    testBoard.Run(10);
    EXPECT_FALSE(cell.GetComponent<IGravityFlowCellComponent>()->IsLocked());
}

TEST_F(ChipTest, HoldsItsCellAfterAMatchUntilCollected) {
    struct Collector final : IPriorityCollectObject {
        int UpdatePriority() const override { return 0; }
        const IEntity* GetObserver() const override { return nullptr; }
        // Compares the whole record with that of a red chip, so blue chips aren't wanted by this
        // collector.
        bool IsNeedCollect(const IEntityData& data) const override {
            return data.Equals(std::make_unique<ChipCellObjectData>(ColorEnum::Red).get());
        }
        bool TryCollectCellObject(ICellObject&) override { return true; }
    } reds;
    testBoard.game.Board().GetComponent<ICollectBoardComponent>()->Register(reds);

    const MatchDamageCustomData match(false);
    // Measures in steps of 10 ms how long the cell stays locked after a hit. The limit of 5000 ms
    // ends the loop if the lock is never released. Each call needs an empty cell (1, 1), which the
    // wait of the call before provides.
    const auto timeHeld = [&](Color color, const IDamageCustomData* data) {
        Put(1, 1, color);
        Cell& cell = testBoard.At(1, 1);
        Hit(&cell, Damage(testBoard.game, DamageType::Match, 1, data));
        int time = 0;
        for (; cell.GetComponent<IGravityFlowCellComponent>()->IsLocked() && time < 5000; time += 10) testBoard.Run(10);
        return time;
    };
    EXPECT_EQ(timeHeld(ColorEnum::Blue, &match), 340);
    EXPECT_EQ(timeHeld(ColorEnum::Red, nullptr), 340);
    // The longer wait needs both a collector for the colour and the data of a match. With only one
    // of them, as in the two lines above, the usual 340 ms apply.
    EXPECT_GT(timeHeld(ColorEnum::Red, &match), 340);
}

TEST_F(ChipTest, BoardTablesMatchTheChipsAfterAnyChange) {
    BoardState& state = BoardState::Of(testBoard.game.Board());
    // The fixed seed makes failures repeatable. The standard defines the numbers of mt19937, but
    // not those of the distributions, which is why a remainder is used below.
    std::mt19937 random(1);
    const auto randomBelow = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    std::uint32_t lastVersion = state.ColorVersion();
    auto lastColors = state.Colors();
    for (int step = 0; step < 2000; ++step) {
        // Both may be the same cell. Moving then does nothing, because one cell can't be occupied
        // and empty at once, but a piece can be swapped with itself.
        Cell &a = testBoard.At(randomBelow(3), randomBelow(3)), &b = testBoard.At(randomBelow(3), randomBelow(3));
        ICellObject *pieceA = a.FindTopObject(), *pieceB = b.FindTopObject();
        switch (randomBelow(5)) {
        case 0:
            if (!pieceA) Put(a.Position().X, a.Position().Y, Color(randomBelow(Color::Count)));
            break;
        case 1:
            if (pieceA) pieceA->Release();
            break;
        case 2:
            if (pieceA && !pieceB) b.Attach(*pieceA);
            break;
        case 3:
            if (pieceA && pieceB) Cell::Swap(*pieceA, *pieceB);
            break;
        case 4:
            // The new colour can equal the old one. The tables then stay the same, and so must the
            // version.
            if (pieceA)
                static_cast<IChipCellObject*>(pieceA)->ColorComponent().SetColor(Color(randomBelow(Color::Count)));
            break;
        }
        const auto& colors = state.Colors();
        for (Cell& cell : testBoard.game.Board().AllCells()) {
            // The cast relies on chips being the only objects that this test puts on the board.
            const auto* chip = static_cast<const IChipCellObject*>(cell.FindTopObject());
            ASSERT_EQ(state.Solid().Has(cell.Position()), chip != nullptr) << "after step " << step;
            ASSERT_EQ(state.MassIn(cell), chip ? chip->GetComponent<IMassCellObjectComponent>() : nullptr)
                << "after step " << step;
            for (int color = 0; color < Color::Count; ++color)
                ASSERT_EQ(colors[static_cast<std::size_t>(color)].Has(cell.Position()),
                          chip && chip->Color() == Color(color))
                    << "after step " << step;
        }
        // Checks both directions: a changed table needs a new version, and an unchanged table must
        // keep the old one. Swapping two red chips, for example, must not change the version.
        ASSERT_EQ(state.ColorVersion() != lastVersion, colors != lastColors) << "after step " << step;
        lastVersion = state.ColorVersion();
        // Makes a copy. A reference would follow the tables and could never differ from them.
        lastColors = colors;
    }
}

} // namespace
} // namespace Stones
