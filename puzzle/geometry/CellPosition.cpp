/*
 * Computes the straight-line length of a cell offset, with squares and sum that wrap on overflow,
 * and its text.
 */
#include "puzzle/geometry/CellPosition.h"

namespace Puzzle {

Fixed CellOffset::Length() const {
    return FixedMath::Sqrt(WrappingAdd(WrappingMultiply(X, X), WrappingMultiply(Y, Y)));
}

std::string CellOffset::ToString() const { return "[" + std::to_string(X) + ", " + std::to_string(Y) + "]"; }

} // namespace Puzzle
