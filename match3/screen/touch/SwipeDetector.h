#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/Math.h"
#include "puzzle/geometry/CellPosition.h"

#include <optional>

namespace Puzzle::Match3 {

/// Decides whether a drag over the board is a swipe, and in which direction. Points are in cells; (0, 0) is the lower
/// left corner of the first cell.
struct SwipeDetector {
    enum class Rule {
        MinDrag,            // longer than minDrag
        DirectionalMinDrag, // also within maxAngle of an axis
        Velocity,           // longer than minDrag, and faster than velocity
        BorderCross,        // well inside another cell; see offset
    };
    friend ENUM_NAMES(Rule, MinDrag, DirectionalMinDrag, Velocity, BorderCross);

    Rule rule = Rule::MinDrag;
    bool enabled = true;
    float minDrag = 0.15f;
    float maxAngle = 45; // degrees
    float velocity = 5;  // cells per second
    float offset = 0;    // distance from the border; 1 = a whole cell

    std::optional<CellOffset> Detect(Base::Vector2 start, Base::Vector2 delta, double seconds) const;

    void Describe(Base::Fields& f) { FIELDS(f, rule, enabled, minDrag, maxAngle, velocity, offset); }
};

} // namespace Puzzle::Match3
