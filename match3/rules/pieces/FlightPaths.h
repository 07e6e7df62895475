#pragma once

#include "puzzle/movement/Path.h"

namespace Puzzle {
class Game;
}

namespace Puzzle::Match3 {

struct HelicopterPath2Settings;

/// Cubic Bezier curve from `p0` to `p3`. GetLength() is always 1: `t` runs from 0 to 1.
class Bezier4Path final : public IPath {
public:
    Bezier4Path(FixedVector2 p0, FixedVector2 p1, FixedVector2 p2, FixedVector2 p3) : p0(p0), p1(p1), p2(p2), p3(p3) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override;

private:
    FixedVector2 p0, p1, p2, p3;
};

/// Flight of a dart, or of an IColorlessSeekerInstanceCellObject. Neither can turn on the spot: it hovers, flies ahead,
/// turns, and reaches its target on an arc. Several seekers that start from one cell first move apart in spirals.
struct SeekerFlight {
    Fixed Delay; // seconds
    FixedVector2 From, To;
    Fixed Offset;               // cells that it flies ahead before it turns
    Fixed AngleStart, AngleEnd; // degrees; AngleEnd is added to the turn towards the target
    Fixed Angular;              // degrees per second; positive: turns left
    Fixed Linear;               // cells a second
    int ComboIndex = 0, ComboCount = 1;
};

struct SeekerPath {
    std::shared_ptr<const ComplexPath> Path;
    Fixed Keyframe; // distance at which the final arc begins

    static SeekerPath GetPath(const SeekerFlight& flight);
};

/// Flight of a helicopter. The parameter of its path is the travel time in seconds, not the distance.
struct HelicopterFlight {
    FixedVector2 From, To;
    FixedVector2 StartVector; // initial direction; zero: to one side of the target, away from a near edge
    Fixed StartSpeed;         // cells a second
    Fixed Delay;              // seconds that it hovers before it starts
};

std::shared_ptr<const IPath> HelicopterPath2(Game& game, const HelicopterPath2Settings& settings,
                                             const HelicopterFlight& flight);

} // namespace Puzzle::Match3
