#pragma once

#include "base/Math.h"
#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/FixedVector2.h"

namespace Puzzle::Match3 {

// From the exact numbers of the game to those that are drawn.

inline Base::Vector2 ToVector(FixedVector2 v) { return {v.X.ToFloat(), v.Y.ToFloat()}; }
inline Base::Vector2 ToVector(CellPosition p) { return {static_cast<float>(p.X), static_cast<float>(p.Y)}; }

} // namespace Puzzle::Match3
