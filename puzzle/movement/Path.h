#pragma once

#include "puzzle/values/FixedVector2.h"

#include <memory>
#include <vector>

namespace Puzzle {

/// Convert between an angle in radians and a direction. DirectionOf() returns a vector of length 1; AngleOf() accepts
/// any length.
FixedVector2 DirectionOf(Fixed angle);
Fixed AngleOf(FixedVector2 direction);

/// Path of a piece that flies over the board. The argument of GetPos() and GetDir() goes from 0 to GetLength(), which
/// is in cells unless a class says otherwise. Directions may have any length.
class IPath {
public:
    virtual ~IPath() = default;
    virtual Fixed GetLength() const = 0;
    virtual FixedVector2 GetPos(Fixed at) const = 0;
    virtual FixedVector2 GetDir(Fixed at) const = 0;
};

using PathPart = std::shared_ptr<const IPath>;

FixedVector2 LastPos(const IPath& path);
FixedVector2 LastDir(const IPath& path);
Fixed LastAngle(const IPath& path);

/// These overloads take paths that follow each other. LastPos() and LastAngle() need at least one path.
FixedVector2 LastPos(const std::vector<PathPart>& parts);
Fixed LastAngle(const std::vector<PathPart>& parts);
Fixed GetLength(const std::vector<PathPart>& parts);

/// Stays in one place.
class PointPath final : public IPath {
public:
    PointPath(FixedVector2 pos, FixedVector2 dir, Fixed length) : pos(pos), dir(dir), length(length) {}

    Fixed GetLength() const override { return length; }
    FixedVector2 GetPos(Fixed) const override { return pos; }
    FixedVector2 GetDir(Fixed) const override { return dir; }

private:
    FixedVector2 pos, dir;
    Fixed length;
};

class LinePath final : public IPath {
public:
    LinePath(FixedVector2 from, FixedVector2 to);

    Fixed GetLength() const override { return length; }
    FixedVector2 GetPos(Fixed at) const override;
    FixedVector2 GetDir(Fixed) const override { return dir; }

private:
    FixedVector2 from, to, dir;
    Fixed length;
};

/// Returns a straight line at `angle` (in radians), to the point where a turn of `radius` starts that leads to `to`.
/// The line is `minLength` long, or longer if the target would otherwise lie inside the circle of the turn. The turn
/// leads to the left if `turnSide` is positive, and to the right if it is negative.
std::shared_ptr<LinePath> CreateLine(FixedVector2 from, FixedVector2 to, Fixed angle, Fixed radius, Fixed minLength,
                                     Fixed turnSide);

/// Part of a circle, from the angle `delta0` to the angle `delta1`.
class CircePath final : public IPath {
public:
    CircePath(FixedVector2 center, Fixed radius, Fixed delta0, Fixed delta1);

    Fixed GetLength() const override { return length; }
    FixedVector2 GetPos(Fixed at) const override;
    FixedVector2 GetDir(Fixed at) const override;

private:
    Fixed AngleAt(Fixed at) const { return delta0 + sign * at / radius; }

    FixedVector2 center;
    Fixed radius, delta0, length, sign;
};

/// Spiral that starts at its centre.
class HelixPath final : public IPath {
public:
    HelixPath(FixedVector2 startPos, Fixed startAngle, Fixed totalRadius, Fixed totalAngle);

    Fixed GetLength() const override { return length; }
    FixedVector2 GetPos(Fixed at) const override;
    FixedVector2 GetDir(Fixed at) const override;

private:
    FixedVector2 startPos;
    Fixed startAngle, totalRadius, totalAngle, length;
};

/// Curve from the first point to the last, bent towards the middle one. Its length is 1.
class BezierPath final : public IPath {
public:
    BezierPath(FixedVector2 p0, FixedVector2 p1, FixedVector2 p2) : p0(p0), p1(p1), p2(p2) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override { return GetPos(t + Fixed::Eps) - GetPos(t); }

private:
    FixedVector2 p0, p1, p2;
};

/// Bézier curve with any number of points. Its length is 1.
class Bezier2Path final : public IPath {
public:
    explicit Bezier2Path(std::vector<FixedVector2> points) : points(std::move(points)) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override { return GetPos(t) - GetPos(t - Fixed::Eps); }

private:
    std::vector<FixedVector2> points;
    mutable std::vector<FixedVector2> work; // reused to save allocations
};

/// Rose curve: petals around a centre, where the path starts. Turned by an angle in radians. Its length is 1.
class RosePath final : public IPath {
public:
    explicit RosePath(Fixed size = 1, Fixed petals = 2, Fixed angle = 0) : size(size), petals(petals), angle(angle) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override;

private:
    /// Returns the angle in the curve before it is turned. The path starts at the centre, and not at the tip of a
    /// petal.
    Fixed AngleAt(Fixed t) const;

    Fixed size, petals, angle;
};

/// Figure eight lying on its side, twice as wide as it is high, turned by an angle in radians. Its length is 1.
class LemniscatePath final : public IPath {
public:
    explicit LemniscatePath(Fixed size, Fixed angle = 0) : size(size), angle(angle) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override;

private:
    Fixed size, angle;
};

/// Follows another path, and is `k` times as fast from the distance `length` on.
class BoostPath final : public IPath {
public:
    BoostPath(PathPart source, Fixed length, Fixed k) : source(std::move(source)), length(length), k(k) {}

    Fixed GetLength() const override { return length + (source->GetLength() - length) / k; }
    FixedVector2 GetPos(Fixed at) const override { return source->GetPos(ToSource(at)); }
    FixedVector2 GetDir(Fixed at) const override { return source->GetDir(ToSource(at)); }

private:
    /// Converts a distance on this path to one on the source.
    Fixed ToSource(Fixed at) const { return at < length ? at : length + (at - length) * k; }

    PathPart source;
    Fixed length, k; // of the unchanged part; factor of the speed after it
};

/// Sequence of paths. The point where two parts meet belongs to the later one.
class ComplexPath final : public IPath {
public:
    explicit ComplexPath(std::vector<PathPart> parts)
        : parts(std::move(parts)), length(Puzzle::GetLength(this->parts)) {}

    void Add(PathPart part);

    Fixed GetLength() const override { return length; }
    FixedVector2 GetPos(Fixed at) const override;
    FixedVector2 GetDir(Fixed at) const override;

private:
    /// Returns the part at the distance `at`, and replaces `at` by the distance from the start of that part.
    const IPath& FindPart(Fixed& at) const;

    std::vector<PathPart> parts;
    Fixed length;
};

/// Approximates another path by straight pieces between `count` points, which lie at equal steps of its argument.
class LerpPath : public IPath {
public:
    LerpPath(const IPath& path, int count);

    Fixed GetLength() const final { return distances.back(); }
    FixedVector2 GetPos(Fixed at) const final;
    FixedVector2 GetDir(Fixed at) const final;

    /// Returns the distance from which on the path runs straight to its end, with a tolerance of `minAngle` degrees. It
    /// is at most `maxDistance` before the end.
    Fixed FindRefractionPoint(Fixed minAngle, Fixed maxDistance) const;

protected:
    /// Returns the index of the last point at or before `at`, or -1 if there is none.
    int IndexAt(Fixed at) const;

    std::vector<FixedVector2> points;
    std::vector<Fixed> distances; // of each point from the start; in the classes below, times
};

/// Path that begins with `startSpeed`, changes to `firstSpeed`, and after `splitPoint` (an argument of `path`) to
/// `secondSpeed`. The argument of GetPos() is the time in seconds, if speeds are in cells per second. `acceleration`
/// limits by how much the time per cell changes from one cell to the next. If less than `secondPartMinDistance` is left
/// after `splitPoint`, that part takes as long as if it had this length.
class TwoSpeedLerpPath final : public LerpPath {
public:
    TwoSpeedLerpPath(const IPath& path, Fixed firstSpeed, Fixed secondSpeed, Fixed acceleration, Fixed startSpeed,
                     Fixed splitPoint, Fixed secondPartMinDistance, int count);
};

/// Path that is slower in bends. The argument of GetPos() is the time in seconds, if speeds are in cells per second.
/// `startPace` is the time per cell at the start. `acceleration` limits by how much this time changes from one cell to
/// the next.
class RotateSpeedLerpPath final : public LerpPath {
public:
    RotateSpeedLerpPath(const IPath& path, Fixed minSpeed, Fixed maxSpeed, Fixed acceleration, Fixed startPace,
                        int count);
};

} // namespace Puzzle
