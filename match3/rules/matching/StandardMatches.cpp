/*
 * Builds the list of shapes that match, drawn as rows of text. Shape() turns a drawing into a
 * pattern record, and Bonus() extends such a record with the factory and the cells for a special
 * piece. StandardMatches() only fills in the table, so a new shape is one more entry with a
 * priority of its own.
 */
#include "match3/rules/matching/StandardMatches.h"

#include "match3/rules/matching/BonusFactories.h"

namespace Puzzle::Match3 {

namespace {

// Bit flags that table entries combine with |, so each value must be a separate power of two.
enum Trait { Rotate = 1, NoHint = 2, Insertable = 4 };

using Rows = std::initializer_list<const char*>; // from the top; '*' is a cell

std::shared_ptr<MatchPatternData> Shape(Rows pattern, int priority, int traits) {
    auto data = std::make_shared<MatchPatternData>();
    data->Pattern = Offsets2D(pattern);
    data->Priority = priority;
    data->Rotate = traits & Rotate;
    data->NoHint = traits & NoHint;
    if (traits & Insertable) data->Category = PatternCategory::InsertableOnReshuffle;
    return data;
}

/// `bonusPattern` marks the cells for the special piece. It may be smaller than `pattern`; both share the lower left
/// corner.
template <class Factory>
std::shared_ptr<MatchPatternData> Bonus(Rows pattern, int priority, Rows bonusPattern, int traits) {
    auto data = Shape(pattern, priority, traits);
    data->BonusFactory = std::make_shared<Factory>();
    // Rows are read from the top but aligned at the bottom. For example, {"*", "."} marks the left
    // cell of the second row from below, which in {"*..", "***", "*.."} is the cell where the two
    // lines meet.
    data->BonusPattern = Offsets2D(bonusPattern);
    return data;
}

} // namespace

std::vector<std::shared_ptr<MatchPatternData>> StandardMatches() {
    constexpr auto lightning = Bonus<ColorLightningBonusFactory>;
    constexpr auto bomb = Bonus<ColorlessBombBonusFactory>;
    // A row of four makes the vertical rocket and a column of four the horizontal one, so they are
    // separate entries without Rotate.
    constexpr auto verticalRocket = Bonus<VerticalColorlessRocketBonusFactory>;
    constexpr auto horizontalRocket = Bonus<HorizontalColorlessRocketBonusFactory>;
    constexpr auto seeker = Bonus<ColorlessSeekerBonusFactory>;
    // The priorities 1 to 21 are each used once. Straight lines get lower numbers the longer they
    // are: 21 for three chips, 16 or 17 for four, 8 for five, down to 1 for eleven.
    return {
        Shape({"***"}, 21, Rotate),
        lightning({"*****"}, 8, {"..*.."}, Rotate | Insertable),
        lightning({"******"}, 6, {"..**.."}, Rotate | NoHint),
        lightning({"*******"}, 5, {"...*..."}, Rotate | NoHint),
        lightning({"********"}, 4, {"...**..."}, Rotate | NoHint),
        lightning({"*********"}, 3, {"....*...."}, Rotate | NoHint),
        lightning({"**********"}, 2, {"....**...."}, Rotate | NoHint),
        lightning({"***********"}, 1, {".....*....."}, Rotate | NoHint),
        lightning({"..*..", "..*..", "*****"}, 7, {"..*.."}, Rotate),
        bomb({"*..", "***", "*.."}, 13, {"*", "."}, Rotate | Insertable),
        bomb({"***", "*..", "*.."}, 15, {"*.", "..", ".."}, Rotate | Insertable),
        bomb({".*.", "***", ".*."}, 14, {".*", ".."}, Rotate | Insertable),
        bomb({".*..", "****", ".*.."}, 10, {".*", ".."}, Rotate),
        bomb({"..*.", "..*.", "****"}, 12, {"..*"}, Rotate),
        bomb({".*..", ".*..", "****"}, 11, {".*"}, Rotate),
        bomb({".*..", "****", ".*..", ".*.."}, 9, {".*", "..", ".."}, Rotate | NoHint),
        verticalRocket({"****"}, 16, {".**."}, Insertable),
        horizontalRocket({"*", "*", "*", "*"}, 17, {".", "*", "*", "."}, Insertable),
        seeker({"***", "**."}, 18, {"**", ".."}, Rotate),
        seeker({"**.", "***"}, 19, {"**"}, Rotate),
        seeker({"**", "**"}, 20, {"**", "**"}, Rotate | Insertable),
    };
}

} // namespace Puzzle::Match3
