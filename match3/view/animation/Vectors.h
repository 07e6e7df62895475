#pragma once

#include "base/EnumNames.h"
#include "base/Math.h"
#include "match3/rules/movement/Direction.h"
#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/FixedVector2.h"

#include <algorithm>

namespace Puzzle::Match3 {

ENUM_NAMES(Direction, None, Up, Right, Bottom, Left, RightUp, RightBottom, LeftUp, LeftBottom, Vertical, Horizontal);

// From the exact numbers of the game to those that are drawn.

inline Base::Vector2 ToVector(FixedVector2 v) { return {v.X.ToFloat(), v.Y.ToFloat()}; }
inline Base::Vector2 ToVector(CellPosition p) { return {static_cast<float>(p.X), static_cast<float>(p.Y)}; }
inline Base::Vector2 ToVector(CellOffset o) { return {static_cast<float>(o.X), static_cast<float>(o.Y)}; }
inline Base::Vector2 ToVector(Direction direction) { return ToVector(ToOffset(direction)); }

/// In degrees, for art that points to the right.
inline float AngleOf(Base::Vector2 way) { return std::atan2(way.y, way.x) * Base::RadiansToDegrees; }
inline float AngleOf(Direction direction) { return AngleOf(ToVector(direction)); }

/// The same for art that is drawn for what falls. It stays upright for ways other than the four single ones.
inline float TurnOf(Direction direction) { return Reverse(direction) == Direction::None ? 0 : AngleOf(direction) + 90; }

/// Nearer to `to`, by a step at most.
inline float MoveTowards(float from, float to, float step) { return from + std::clamp(to - from, -step, step); }

} // namespace Puzzle::Match3
