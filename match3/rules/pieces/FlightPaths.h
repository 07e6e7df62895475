#pragma once

#include "puzzle/movement/Path.h"

namespace Puzzle {
class Game;
}

namespace Puzzle::Match3 {

struct HelicopterPath2Settings;

/// A curve through two points of its own that it is drawn towards. Its length is 1.
class Bezier4Path final : public IPath {
public:
    Bezier4Path(FixedVector2 p0, FixedVector2 p1, FixedVector2 p2, FixedVector2 p3) : p0(p0), p1(p1), p2(p2), p3(p3) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override;

private:
    FixedVector2 p0, p1, p2, p3;
};

/// The flight of a seeker that cannot turn on the spot: it hovers, flies ahead, turns, and comes in on an arc. Several
/// that start from one cell first spiral apart.
struct SeekerFlight {
    Fixed Delay; // seconds
    FixedVector2 From, To;
    Fixed Offset;               // how far it flies ahead before it turns
    Fixed AngleStart, AngleEnd; // degrees
    Fixed Angular;              // degrees a second; positive turns left
    Fixed Linear;               // cells a second
    int ComboIndex = 0, ComboCount = 1;
};

struct SeekerPath {
    std::shared_ptr<const ComplexPath> Path;
    Fixed Keyframe; // from there it comes in

    static SeekerPath GetPath(const SeekerFlight& flight);
};

/// The flight of a helicopter. Its argument is the time of travel, in seconds.
struct HelicopterFlight {
    FixedVector2 From, To;
    FixedVector2 StartVector; // where it is heading; zero: to one side of the target, away from the edge of the board
    Fixed StartSpeed;         // cells a second
    Fixed Delay;              // seconds that it hovers first
};

std::shared_ptr<const IPath> HelicopterPath2(Game& game, const HelicopterPath2Settings& settings,
                                             const HelicopterFlight& flight);

} // namespace Puzzle::Match3
