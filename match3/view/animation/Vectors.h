#pragma once

#include "base/EnumNames.h"
#include "base/Math.h"
#include "match3/rules/movement/Direction.h"
#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/FixedVector2.h"

#include <algorithm>

namespace Puzzle::Match3 {

ENUM_NAMES(Direction, None, Up, Right, Bottom, Left, RightUp, RightBottom, LeftUp, LeftBottom, Vertical, Horizontal);

// Conversions from the rules' fixed-point numbers to the floats of the screen.

inline Base::Vector2 ToVector(FixedVector2 v) { return {v.X.ToFloat(), v.Y.ToFloat()}; }
inline Base::Vector2 ToVector(CellPosition p) { return {static_cast<float>(p.X), static_cast<float>(p.Y)}; }
inline Base::Vector2 ToVector(CellOffset o) { return {static_cast<float>(o.X), static_cast<float>(o.Y)}; }
inline Base::Vector2 ToVector(Direction direction) { return ToVector(ToOffset(direction)); }

/// Returns the rotation in degrees for art that points to the right.
inline float AngleOf(Base::Vector2 direction) { return std::atan2(direction.y, direction.x) * Base::RadiansToDegrees; }
inline float AngleOf(Direction direction) { return AngleOf(ToVector(direction)); }

/// Returns the rotation in degrees for art that points down. Returns 0 for directions other than up, down, left and
/// right.
inline float TurnOf(Direction direction) { return Reverse(direction) == Direction::None ? 0 : AngleOf(direction) + 90; }

/// Moves `from` towards `to` by at most `step`.
inline float MoveTowards(float from, float to, float step) { return from + std::clamp(to - from, -step, step); }

} // namespace Puzzle::Match3
