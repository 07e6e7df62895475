#pragma once

#include "puzzle/values/FixedVector2.h"

#include <memory>
#include <vector>

namespace Puzzle {

/// The direction of an angle in radians, of length 1, and the angle of any direction.
FixedVector2 DirectionOf(Fixed angle);
Fixed AngleOf(FixedVector2 direction);

/// The way of something that flies over the board. The argument runs from 0 to the path's length; that is a distance in
/// cells unless a kind says otherwise. Directions have any length.
class IPath {
public:
    virtual ~IPath() = default;
    virtual Fixed GetLength() const = 0;
    virtual FixedVector2 GetPos(Fixed length) const = 0;
    virtual FixedVector2 GetDir(Fixed length) const = 0;
};

using PathPart = std::shared_ptr<const IPath>;

FixedVector2 LastPos(const IPath& path);
FixedVector2 LastDir(const IPath& path);
Fixed LastAngle(const IPath& path);
Fixed GetLength(const std::vector<PathPart>& parts);

/// Waits in one place.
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

/// The way to the circle of `radius` around `to`: straight on, with room for a turn that is `offset` away in direction
/// `alpha` and goes to the side that the sign of `angular` says.
std::shared_ptr<LinePath> CreateLine(FixedVector2 from, FixedVector2 to, Fixed alpha, Fixed radius, Fixed offset,
                                     Fixed angular);

/// Part of a circle, from one angle to another.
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

/// A spiral that starts with radius 0.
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

/// A curve from the first point to the last, drawn towards the middle one. Its length is 1.
class BezierPath final : public IPath {
public:
    BezierPath(FixedVector2 p0, FixedVector2 p1, FixedVector2 p2) : p0(p0), p1(p1), p2(p2) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override { return GetPos(t + Fixed::Eps) - GetPos(t); }

private:
    FixedVector2 p0, p1, p2;
};

/// The same with any number of points.
class Bezier2Path final : public IPath {
public:
    explicit Bezier2Path(std::vector<FixedVector2> points) : points(std::move(points)) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override { return GetPos(t) - GetPos(t - Fixed::Eps); }

private:
    std::vector<FixedVector2> points;
    mutable std::vector<FixedVector2> work; // keeps its memory
};

/// The petals of a rose around its middle, turned by an angle in radians. Its length is 1.
class RosePath final : public IPath {
public:
    explicit RosePath(Fixed size = 1, Fixed petals = 2, Fixed angle = 0) : size(size), petals(petals), angle(angle) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override;

private:
    Fixed size, petals, angle;
};

/// The same for a lying eight, twice as wide as it is high.
class LemniscatePath final : public IPath {
public:
    explicit LemniscatePath(Fixed size, Fixed angle = 0) : size(size), angle(angle) {}

    Fixed GetLength() const override { return 1; }
    FixedVector2 GetPos(Fixed t) const override;
    FixedVector2 GetDir(Fixed t) const override;

private:
    Fixed size, angle;
};

/// Another path, the rest of which is flown `k` times as fast.
class BoostPath final : public IPath {
public:
    BoostPath(PathPart source, Fixed length, Fixed k) : source(std::move(source)), length(length), k(k) {}

    Fixed GetLength() const override { return length + (source->GetLength() - length) / k; }
    FixedVector2 GetPos(Fixed at) const override { return source->GetPos(OnSource(at)); }
    FixedVector2 GetDir(Fixed at) const override { return source->GetDir(OnSource(at)); }

private:
    Fixed OnSource(Fixed at) const { return at < length ? at : length + (at - length) * k; }

    PathPart source;
    Fixed length, k;
};

/// One path after the other. The end of a part belongs to the next one.
class ComplexPath final : public IPath {
public:
    explicit ComplexPath(std::vector<PathPart> parts)
        : parts(std::move(parts)), length(Puzzle::GetLength(this->parts)) {}

    void Add(PathPart part);

    Fixed GetLength() const override { return length; }
    FixedVector2 GetPos(Fixed at) const override;
    FixedVector2 GetDir(Fixed at) const override;

private:
    const IPath& PartAt(Fixed& at) const;

    std::vector<PathPart> parts;
    Fixed length;
};

/// Another path as a row of straight pieces of the same length.
class LerpPath : public IPath {
public:
    LerpPath(const IPath& path, int count);

    Fixed GetLength() const final { return distances.back(); }
    FixedVector2 GetPos(Fixed at) const final;
    FixedVector2 GetDir(Fixed at) const final;

    /// From where on the path runs straight to its end, within `minAngle` degrees, but at most `maxDistance` before it.
    Fixed FindRefractionPoint(Fixed minAngle, Fixed maxDistance) const;

protected:
    /// The last point at or before `at`; -1 ahead of the first.
    int IndexAt(Fixed at) const;

    std::vector<FixedVector2> points;
    std::vector<Fixed> distances; // from the start, one a point; times for the kinds below
};

/// Slower or faster from a certain point on. The argument is the time of travel, in seconds for speeds in cells a
/// second.
class TwoSpeedLerpPath final : public LerpPath {
public:
    TwoSpeedLerpPath(const IPath& path, Fixed firstSpeed, Fixed secondSpeed, Fixed acceleration, Fixed startSpeed,
                     Fixed splitPoint, Fixed secondPartMinDistance, int count);
};

/// Slower in bends. The argument is the time of travel. `startSpeed` is the time that the first cell takes.
class RotateSpeedLerpPath final : public LerpPath {
public:
    RotateSpeedLerpPath(const IPath& path, Fixed minSpeed, Fixed maxSpeed, Fixed acceleration, Fixed startSpeed,
                        int count);
};

} // namespace Puzzle
