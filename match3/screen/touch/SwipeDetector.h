#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/Math.h"
#include "puzzle/geometry/CellPosition.h"

#include <optional>

namespace Puzzle::Match3 {

/// Decides whether a drag over the board is a swipe, and where to. Points are in cells, from the lower left corner of
/// the first one.
struct SwipeDetector {
    enum class Rule {
        MinDrag,            // long enough
        DirectionalMinDrag, // and not too slanting
        Velocity,           // and fast enough since the pointer went down
        BorderCross,        // well inside another cell
    };
    friend ENUM_NAMES(Rule, MinDrag, DirectionalMinDrag, Velocity, BorderCross);

    Rule rule = Rule::MinDrag;
    bool enabled = true;
    float minDrag = 0.15f;
    float maxAngle = 45; // degrees
    float velocity = 5;  // cells a second
    float offset = 0;    // from the border, in shares of a cell

    std::optional<CellOffset> Detect(Base::Vector2 start, Base::Vector2 way, double seconds) const;

    void Describe(Base::Fields& f) { FIELDS(f, rule, enabled, minDrag, maxAngle, velocity, offset); }
};

} // namespace Puzzle::Match3
