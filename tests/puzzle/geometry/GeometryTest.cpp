/*
 * Checks the arithmetic of cell and border positions and the sets of cell offsets called patterns.
 * Patterns are built from radii, squares, lists and text, and CellsOf flattens them for
 * comparison, so their order counts as well as their contents. One test also sends a pattern
 * through a serialized record with an altered count.
 */
#include "puzzle/geometry/BorderPosition.h"
#include "puzzle/geometry/Offsets2D.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace Puzzle {
namespace {

std::vector<CellOffset> CellsOf(const Offsets2D& pattern) { return {pattern.begin(), pattern.end()}; }

TEST(Positions, OffsetsLeadFromCellToCell) {
    EXPECT_EQ((CellPosition{2, 3} - CellPosition{5, 1}), (CellOffset{-3, 2}));
    EXPECT_EQ((CellPosition{2, 3} + CellOffset{1, -1} * 2), (CellPosition{4, 1}));
    // One is 1,000,000 raw units. The root of 2 is 1.41421..., so this pins the coarser result
    // 1.414 exactly.
    EXPECT_EQ((CellOffset{1, 1}.Length()), Fixed::FromRaw(1'414'000));
    EXPECT_EQ((CellOffset{3, 4}.Length()), Fixed(5));
    EXPECT_EQ((CellOffset{-2, 3}.OrtoLength()), 5);
    EXPECT_EQ((CellPosition{4, 2}.ToString()), "[4, 2]");
}

TEST(Positions, BordersLieAroundTheirCell) {
    // Down and Up have the even Y values 0 and 2, while Left and Right share the odd Y 1 and
    // differ in X.
    EXPECT_EQ(BorderPosition::Of({0, 0}, BorderDirection::Down), (BorderPosition{0, 0}));
    EXPECT_EQ(BorderPosition::Of({0, 0}, BorderDirection::Left), (BorderPosition{0, 1}));
    EXPECT_EQ(BorderPosition::Of({0, 0}, BorderDirection::Right), (BorderPosition{1, 1}));
    EXPECT_EQ(BorderPosition::Of({0, 0}, BorderDirection::Up), (BorderPosition{0, 2}));
    EXPECT_EQ((BorderPosition{1, 1}.Align()), BorderAlign::Vertical);
    EXPECT_EQ((BorderPosition{0, 2}.Align()), BorderAlign::Horizontal);
}

TEST(Patterns, OffsetsAreOrderedByRows) {
    EXPECT_EQ(CellsOf(Offsets2D::FromRadiusSquare(1)),
              (std::vector<CellOffset>{{0, -1}, {-1, 0}, {0, 0}, {1, 0}, {0, 1}}));
    // The diagonal neighbours have 1 + 1 = 2, so they just fit and complete the 3x3 square.
    EXPECT_EQ(Offsets2D::FromRadiusSquare(2), Offsets2D::FromSquare(1));
    // The 3x3 square and the four cells two steps along the axes; (1, 2) has 1 + 4 = 5 and stays
    // out.
    EXPECT_EQ(Offsets2D::FromRadiusSquare(4).Length(), 13);
    EXPECT_EQ(Offsets2D::FromRadiusSquare(-1).Length(), 0);
    EXPECT_EQ(CellsOf(Offsets2D(std::vector<CellOffset>{{1, 1}, {0, 0}, {1, 1}})),
              (std::vector<CellOffset>{{0, 0}, {1, 1}}));
}

struct Shape : OrderedSerializer::DataClass<Shape> {
    static constexpr std::string_view Guid = "0B9F0C52-5E0B-4F6E-9D0C-6B9C64F1B0A1";
    Offsets2D Cells;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cells); }
};

/// Patterns read from damaged files need correct bounds, too: masks rely on them.
TEST(Patterns, BoundsAreRightAfterATruncatedRecord) {
    Shape complete;
    complete.Cells = Offsets2D::FromSquare(3);
    OrderedSerializer::DataClasses classes;
    classes.Add<Shape>();
    auto file = DataSerializer::Serialize(&complete);
    // The 7x7 square has 49 cells, which end the file behind a four-byte count with its low byte
    // first. Changing that one byte suffices, as even 101 fits into it.
    for (const int cells : {49, 50, 100}) {
        // The stored number of cells, plus 1.
        file[file.size() - 49 * sizeof(CellOffset) - 4] = static_cast<std::uint8_t>(cells + 1);
        const auto read = DataSerializer(classes).Deserialize<Shape>(file, [](auto&) {});
        ASSERT_TRUE(read);
        for (const CellOffset cell : read->Cells) {
            EXPECT_LE(cell.X, read->Cells.MaxX());
            EXPECT_GE(cell.Y, read->Cells.MinY());
        }
        EXPECT_EQ(read->Cells.Length() == 49, cells == 49) << "only the intact record may give the whole pattern";
    }
}

TEST(Patterns, CanBeWrittenAsTextTurnedAndMoved) {
    // The last string is row Y = 0 and the first character is X = 0.
    Offsets2D pattern{"..*..", //
                      "..*..", //
                      "*****"};
    EXPECT_EQ(CellsOf(pattern), (std::vector<CellOffset>{{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}, {2, 1}, {2, 2}}));
    pattern.OffsetPivot(2, 0);
    EXPECT_EQ(pattern.MinX(), -2);
    EXPECT_EQ(pattern.MaxX(), 2);
    EXPECT_EQ(pattern.MaxY(), 2);
    // A right turn maps (x, y) to (y, -x), so the old MaxY becomes the new MaxX.
    EXPECT_EQ(pattern.RotateRight().MaxX(), 2);
    EXPECT_EQ(pattern.RotateRight().RotateRight().RotateRight().RotateRight(), pattern);
    EXPECT_EQ(CellsOf(Offsets2D{".*", ".."}.RotateRight()), (std::vector<CellOffset>{{1, -1}}));

    EXPECT_THROW((Offsets2D{"**", "*"}), std::logic_error);
    EXPECT_THROW(pattern.OffsetAt(7), std::out_of_range);
}

} // namespace
} // namespace Puzzle
