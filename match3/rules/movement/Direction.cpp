/*
 * Tests the bit of each single direction, so `None` gives an empty vector.
 */
#include "match3/rules/movement/Direction.h"

namespace Puzzle::Match3 {

std::vector<Direction> Split(Direction direction) {
    std::vector<Direction> result;
    for (const Direction single : SingleDirections)
        if (Has(direction, single)) result.push_back(single);
    return result;
}

} // namespace Puzzle::Match3
