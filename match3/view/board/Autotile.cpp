#include "match3/view/board/Autotile.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

/// For the cell itself, its neighbour, the diagonal one and the other neighbour: 1 there, 0 empty, - either. With the
/// bridge, "o" is empty and "j" is either; without it "o" is either and "j" is there.
struct Pattern {
    SheetPosition sprite;
    const char* rule;
};

constexpr const char* StrongQuad = nullptr;
constexpr int PatternCount = 12;

// The first one that fits counts. By quarter.
constexpr Pattern patterns[4][PatternCount] = {
    {{{1, 1}, "10o0"},
     {{3, 1}, "1001"},
     {{7, 1}, "0001"},
     {{1, 3}, "1100"},
     {{3, 3}, "01j1"},
     {{5, 3}, "1110"},
     {{7, 3}, "0011"},
     {{3, 5}, "1011"},
     {{5, 5}, StrongQuad},
     {{1, 7}, "0100"},
     {{3, 7}, "0110"},
     {{7, 7}, "0010"}},
    {{{1, 0}, "0001"},
     {{3, 0}, "0011"},
     {{7, 0}, "0010"},
     {{1, 2}, "1001"},
     {{3, 2}, "1110"},
     {{5, 2}, StrongQuad},
     {{7, 2}, "0110"},
     {{3, 4}, "01j1"},
     {{5, 4}, "1011"},
     {{1, 6}, "10o0"},
     {{3, 6}, "1100"},
     {{7, 6}, "0100"}},
    {{{0, 0}, "0010"},
     {{2, 0}, "0110"},
     {{6, 0}, "0100"},
     {{0, 2}, "0011"},
     {{2, 2}, StrongQuad},
     {{4, 2}, "1011"},
     {{6, 2}, "1100"},
     {{2, 4}, "1110"},
     {{4, 4}, "01j1"},
     {{0, 6}, "0001"},
     {{2, 6}, "1001"},
     {{6, 6}, "10o0"}},
    {{{0, 1}, "0100"},
     {{2, 1}, "1100"},
     {{6, 1}, "10o0"},
     {{0, 3}, "0110"},
     {{2, 3}, "1011"},
     {{4, 3}, "01j1"},
     {{6, 3}, "1001"},
     {{2, 5}, StrongQuad},
     {{4, 5}, "1110"},
     {{0, 7}, "0010"},
     {{2, 7}, "0011"},
     {{6, 7}, "0001"}},
};

constexpr int IndexOf(TileNeighbors n) { return n.host | n.neighbor0 << 1 | n.diagonal << 2 | n.neighbor2 << 3; }

} // namespace

SheetPart PartOf(SheetPosition position) {
    const auto isEdge = [](int i) { return i == 0 || i == 7; };
    const auto isMiddle = [](int i) { return i == 3 || i == 4; };
    if (isEdge(position.x) && isEdge(position.y)) return SheetPart::Corner;
    if (isEdge(position.x) || isEdge(position.y)) return SheetPart::Outer;
    return isMiddle(position.x) && isMiddle(position.y) ? SheetPart::Inner : SheetPart::Inside;
}

TilePatternCollection::TilePatternCollection(bool useDiagonalBridge, bool hideStrongQuads) {
    const auto fits = [&](bool isThere, char rule) {
        if (rule == 'o') rule = useDiagonalBridge ? '0' : '-';
        if (rule == 'j') rule = useDiagonalBridge ? '-' : '1';
        return rule == '-' || (rule == '1') == isThere;
    };
    for (std::size_t quarter = 0; quarter < 4; ++quarter) {
        for (int index = 0; index < 16; ++index) {
            const bool there[] = {(index & 1) != 0, (index & 2) != 0, (index & 4) != 0, (index & 8) != 0};
            const auto matches = [&](const char* rule) { return std::equal(there, there + 4, rule, fits); };
            auto& result = found[quarter][static_cast<std::size_t>(index)];
            for (const Pattern& pattern : patterns[quarter]) {
                if (pattern.rule != StrongQuad) {
                    if (matches(pattern.rule)) result = pattern.sprite;
                } else if (hideStrongQuads) {
                    if (matches("1101")) result = pattern.sprite;
                    if (matches("1111")) result = SheetPosition{0, 0};
                } else if (matches("11-1") || (useDiagonalBridge && matches("1-1-"))) {
                    result = pattern.sprite;
                }
                if (result) break;
            }
        }
    }
}

std::optional<SheetPosition> TilePatternCollection::Find(TileInCellPosition quarter, TileNeighbors neighbors) const {
    return found[static_cast<std::size_t>(quarter)][static_cast<std::size_t>(IndexOf(neighbors))];
}

} // namespace Puzzle::Match3
