#include "match3/view/board/Autotile.h"

#include <algorithm>
#include <string_view>

namespace Puzzle::Match3 {

namespace {

/// Rules by quarter. Each has the x and y of a sprite in the sheet, and a condition for the cell itself, its first
/// neighbour, the diagonal one and the second neighbour: 1 is on, 0 is off. "full" means that all cells around are on.
/// With useDiagonalBridge "o" is off and "j" is either; without it "o" is either and "j" is on. The first rule that
/// fits is used.
constexpr std::string_view patterns[] = {
    "11 10o0, 31 1001, 71 0001, 13 1100, 33 01j1, 53 1110, 73 0011, 35 1011, 55 full, 17 0100, 37 0110, 77 0010, ",
    "10 0001, 30 0011, 70 0010, 12 1001, 32 1110, 52 full, 72 0110, 34 01j1, 54 1011, 16 10o0, 36 1100, 76 0100, ",
    "00 0010, 20 0110, 60 0100, 02 0011, 22 full, 42 1011, 62 1100, 24 1110, 44 01j1, 06 0001, 26 1001, 66 10o0, ",
    "01 0100, 21 1100, 61 10o0, 03 0110, 23 1011, 43 01j1, 63 1001, 25 full, 45 1110, 07 0010, 27 0011, 67 0001, ",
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
    const auto fits = [&](bool isOn, char rule) {
        if (rule == 'o') rule = useDiagonalBridge ? '0' : '-';
        if (rule == 'j') rule = useDiagonalBridge ? '-' : '1';
        return rule == '-' || (rule == '1') == isOn;
    };
    const auto find = [&](std::string_view rules, const bool(&cells)[4]) -> std::optional<SheetPosition> {
        const auto matches = [&](std::string_view rule) { return std::equal(cells, cells + 4, rule.begin(), fits); };
        for (; !rules.empty(); rules.remove_prefix(std::string_view("11 10o0, ").size())) {
            const SheetPosition sprite{rules[0] - '0', rules[1] - '0'};
            const std::string_view rule = rules.substr(3, 4);
            if (rule != "full") {
                if (matches(rule)) return sprite;
            } else if (hideStrongQuads) {
                if (matches("1101")) return sprite;
                if (matches("1111")) return SheetPosition{0, 0};
            } else if (matches("11-1") || (useDiagonalBridge && matches("1-1-"))) {
                return sprite;
            }
        }
        return std::nullopt;
    };
    for (std::size_t quarter = 0; quarter < 4; ++quarter)
        for (std::size_t i = 0; i < 16; ++i)
            sprites[quarter][i] = find(patterns[quarter], {(i & 1) != 0, (i & 2) != 0, (i & 4) != 0, (i & 8) != 0});
}

std::optional<SheetPosition> TilePatternCollection::Find(TileInCellPosition quarter, TileNeighbors neighbors) const {
    return sprites[static_cast<std::size_t>(quarter)][static_cast<std::size_t>(IndexOf(neighbors))];
}

} // namespace Puzzle::Match3
