#pragma once

#include "base/Math.h"
#include "puzzle/geometry/CellPosition.h"

#include <vector>

namespace Puzzle::Match3 {

/// The way around some cells that touch each other, just inside their edge, counterclockwise from the lowest one. It is
/// closed, and cuts the corners.
std::vector<Base::Vector2> WalkOutline(const std::vector<CellPosition>& cells);

/// How long it is, back to its start.
float LengthOf(const std::vector<Base::Vector2>& outline);
/// So far along it, around and around.
Base::Vector2 PointOf(const std::vector<Base::Vector2>& outline, float way);

} // namespace Puzzle::Match3
