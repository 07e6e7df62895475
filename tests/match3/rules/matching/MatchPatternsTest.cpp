/*
 * Checks how shapes drawn as text become the patterns that the search for matches uses.
 * MatchPatterns turns each shape into its distinct rotations, orders them by priority and derives
 * the hints, meaning the moves that would complete the shape. BitPattern and CellSet then find
 * places on a board, and IntPattern keeps several numbered shapes in one grid. The patterns also
 * have to survive being written and read back.
 */
#include "match3/rules/composition/Registration.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/StandardMatches.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {
namespace {

using testing::ElementsAre, testing::IsEmpty;

std::shared_ptr<MatchPatternData> Pattern(std::initializer_list<const char*> rows, int priority, bool rotate = true) {
    auto data = std::make_shared<MatchPatternData>();
    data->Pattern = Offsets2D(rows);
    data->Priority = priority;
    data->Rotate = rotate;
    return data;
}

TEST(MatchPatternsTest, StandardShapesHavePrioritiesInAllDirections) {
    MatchBoardComponentFeature feature;
    feature.AddMatches(StandardMatches());
    std::map<int, std::vector<int>> rotations; // numbers of a shape's rotations, by the shape's own priority
    // A stored priority is the shape's own priority times 100 plus the number of the rotation, so
    // 1302 is rotation 2 of shape 13. Rotations that look the same are kept once: a line has two,
    // a plus or a square one.
    for (const MatchInfo* info : feature.Patterns().Infos())
        rotations[info->Priority / 100].push_back(info->Priority % 100);
    ASSERT_EQ(rotations.size(), 21u);
    EXPECT_THAT(rotations[21], ElementsAre(0, 1)); // a line of three
    EXPECT_THAT(rotations[14], ElementsAre(0));    // a plus
    EXPECT_THAT(rotations[20], ElementsAre(0));    // a square
    EXPECT_THAT(rotations[16], ElementsAre(0));    // lines of four make different rockets
    EXPECT_THAT(rotations[17], ElementsAre(0));
    for (const int shape : {7, 9, 13, 15, 18, 19}) EXPECT_THAT(rotations[shape], ElementsAre(0, 1, 2, 3));
    // The smallest priority number comes first, and here it belongs to the largest shape.
    EXPECT_EQ(feature.Patterns().Infos().front()->Pattern.Length(), 11);
    EXPECT_EQ(feature.Patterns().OfCategory(PatternCategory::InsertableOnReshuffle).front()->Priority, 800);

    // The special piece comes where the bars of a T meet, however it lies.
    for (const MatchInfo* info : feature.Patterns().Infos()) {
        if (info->Priority / 100 != 13) continue;
        ASSERT_EQ(info->BonusPattern.Length(), 1);
        const CellOffset crossing = info->BonusPattern.OffsetAt(0);
        int neighbours = 0;
        // Subtracts the crossing from the cell and counts distances of one step. Where the bars of
        // a T meet there are 3 neighbours, while the end of a bar has 1 and the middle of the stem
        // 2.
        for (const CellOffset cell : info->Pattern) neighbours += (cell + crossing * -1).OrtoLength() == 1;
        EXPECT_EQ(neighbours, 3) << "shape of priority " << info->Priority;
    }
}

TEST(MatchPatternsTest, HintsLackOnePiece) {
    auto corner = Pattern({"*..", "*..", "***"}, 2, false);
    corner->BonusPattern = Offsets2D({"*"});
    auto withoutHint = Pattern({"**", "**"}, 3);
    withoutHint->NoHint = true;
    MatchPatterns patterns;
    patterns.Add({Pattern({"***"}, 1, false), corner, withoutHint});

    const auto& infos = patterns.Infos();
    // Each end of the line can be filled from 3 sides and the middle from 2, above and below,
    // which makes 3 + 3 + 2 = 8.
    ASSERT_EQ(infos[0]->Hints.size(), 8u);
    const MatchHintInfo& left = infos[0]->Hints[2]; // "*.**"
    EXPECT_EQ(left.Pattern, Offsets2D({"*.**"}));
    EXPECT_EQ(left.From, (CellOffset{0, 0}));
    EXPECT_EQ(left.To, (CellOffset{1, 0}));
    // The hint is one cell wider than the match, because the piece comes from the left. The match
    // itself starts at column 1 of the hint.
    EXPECT_EQ(left.Offset, (CellOffset{1, 0}));
    // The special piece lies in the corner cell (0, 0). Its upper and right neighbours are part of
    // the shape, so a piece can come only from the left or from below.
    EXPECT_EQ(infos[1]->Hints.size(), 2u); // only into the cell of the special piece
    EXPECT_THAT(infos[2]->Hints, IsEmpty());
}

TEST(MatchPatternsTest, RejectsEmptyAndDuplicatePatterns) {
    MatchPatterns patterns;
    patterns.Add({Pattern({"***"}, 1)});
    // The line of three was added with its rotations, so an upright line is already there. Another
    // priority does not make it a new shape.
    EXPECT_THROW(patterns.Add({Pattern({"*", "*", "*"}, 2)}), std::invalid_argument);
    EXPECT_THROW(patterns.Add({Pattern({"..."}, 2)}), std::invalid_argument);
    auto tooWide = Pattern({"*"}, 2);
    // The shape has a single cell, but it lies at column 70, beyond the 64 columns of a row.
    tooWide->Pattern = Offsets2D(std::vector<CellOffset>{{70, 0}});
    EXPECT_THROW(patterns.Add({tooWide}), std::out_of_range);
}

TEST(MatchPatternsTest, SupportsAnyPriority) {
    MatchPatterns patterns;
    // Multiplying this priority by 100 would overflow an int. The pair still has to sort behind
    // the line of three.
    patterns.Add({Pattern({"**"}, std::numeric_limits<int>::max()), Pattern({"***"}, 1)});
    EXPECT_EQ(patterns.Infos().back()->Pattern.Length(), 2);
}

TEST(MatchPatternsTest, AreStoredWithTheRules) {
    OrderedSerializer::DataClasses classes;
    AddMatchingClasses(classes);
    auto feature = std::make_shared<MatchBoardComponentFeature>();
    // The delay is given as a function, and what has to come back after reading is the value it
    // returns.
    feature->BonusCreateDelay = [] { return DeltaTime(70); };
    feature->AddMatches(StandardMatches());
    const auto read =
        DataSerializer(classes).Deserialize<MatchBoardComponentFeature>(DataSerializer::Serialize(feature.get()));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->BonusCreateDelay.Value(), DeltaTime(70));
    const auto &infos = read->Patterns().Infos(), &original = feature->Patterns().Infos();
    ASSERT_EQ(infos.size(), original.size());
    for (std::size_t i = 0; i < infos.size(); ++i) {
        EXPECT_EQ(infos[i]->Bits, original[i]->Bits);
        EXPECT_EQ(infos[i]->Hints.size(), original[i]->Hints.size());
        // Patterns without a factory are compared as an empty text, so a factory lost or gained in
        // storage shows up as well.
        EXPECT_EQ(infos[i]->BonusFactory ? infos[i]->BonusFactory->BonusType.Id : "",
                  original[i]->BonusFactory ? original[i]->BonusFactory->BonusType.Id : "");
    }
}

TEST(BitPatternTest, FindsCellsRowByRowUpToTheEdges) {
    CellSet cells(3);
    // Row 0 has a pair at its right edge. Row 1 has three cells in a line, and row 2 two cells far
    // apart that must not count as a pair.
    for (const CellPosition cell : {CellPosition{62, 0}, {63, 0}, {0, 1}, {1, 1}, {2, 1}, {62, 2}, {0, 2}})
        cells.Set(cell, true);
    std::vector<CellPosition> found;
    const BitPattern pair(Offsets2D({"**"}));
    FindPlaces(pair, cells, [&](CellPosition corner) {
        found.push_back(corner);
        // Clears the pair while the search is running. The search must see this, or it would also
        // report (1, 1) from the cells 1 and 2 of row 1. Returning false lets it go on to the next
        // place.
        for (const int x : {0, 1}) cells.Set(corner + CellOffset{x, 0}, false);
        return false;
    });
    EXPECT_THAT(found, ElementsAre(CellPosition{62, 0}, CellPosition{0, 1}));
    EXPECT_TRUE(Fits(BitPattern(Offsets2D({"*"})), cells, {62, 2}));
    for (const CellPosition outside : {CellPosition{-1, 0}, {0, -1}, {0, 3}, {64, 0}})
        EXPECT_FALSE(Fits(BitPattern(Offsets2D({"*"})), cells, outside));
}

TEST(IntPatternTest, CombinesSeveralShapes) {
    // Each inner list is a column from bottom to top, so the value 2 is at (1, 0), (2, 0) and (2,
    // 1).
    IntPattern pattern({{1, 0}, {2, 1}, {2, 2}});
    EXPECT_THAT(pattern.GetValues(), ElementsAre(1, 0, 2));
    EXPECT_EQ(pattern.GetBitPatternWithIndex(2), BitPattern(Offsets2D({"..*", ".**"})));
    // Replaces the only 0, which must then vanish from the list of values.
    pattern.SetValue(0, 1, 1);
    EXPECT_THAT(pattern.GetValues(), ElementsAre(1, 2));

    IntPattern later(3, 2);
    // Sets column 2 before column 0, so an order by position would give 5 before 7.
    later.SetValue(2, 0, 7);
    later.SetValue(0, 0, 5);
    EXPECT_THAT(later.GetValues(), ElementsAre(0, 7, 5))
        << "the values have to stay in the order in which they were set";
}

} // namespace
} // namespace Puzzle::Match3
