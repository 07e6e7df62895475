/*
 * Computes positions and directions along lines, arcs, spirals and other curves, in fixed-point
 * arithmetic. ComplexPath chains such paths and passes a query on to the part it falls into.
 * LerpPath samples any path into points with their distances from the start, then answers queries
 * by a binary search and interpolation. The two classes based on it replace these distances by
 * times in their constructors, so the same lookup then yields the position at a given time.
 */
#include "puzzle/movement/Path.h"

#include <algorithm>
#include <utility>

namespace Puzzle {

using namespace FixedMath;

FixedVector2 DirectionOf(Fixed angle) { return {Cos(angle), Sin(angle)}; }
Fixed AngleOf(FixedVector2 direction) { return Atan2(direction.Y, direction.X); }

// Each operation truncates its result, so the order of the operations below is part of the game and must not change.

FixedVector2 LastPos(const IPath& path) { return path.GetPos(path.GetLength()); }

FixedVector2 LastDir(const IPath& path) { return path.GetDir(path.GetLength()); }

Fixed LastAngle(const IPath& path) { return AngleOf(LastDir(path)); }

FixedVector2 LastPos(const std::vector<PathPart>& parts) { return LastPos(*parts.back()); }

Fixed LastAngle(const std::vector<PathPart>& parts) { return LastAngle(*parts.back()); }

Fixed GetLength(const std::vector<PathPart>& parts) {
    Fixed length;
    for (auto& part : parts) length += part->GetLength();
    return length;
}

LinePath::LinePath(FixedVector2 from, FixedVector2 to)
    : from(from), to(to), dir((to - from).Normalized()), length((to - from).Length()) {}

// A line between two equal points has length 0, which must not become the divisor.
FixedVector2 LinePath::GetPos(Fixed at) const { return length == 0 ? from : FixedVector2::Lerp(from, to, at / length); }

std::shared_ptr<LinePath> CreateLine(FixedVector2 from, FixedVector2 to, Fixed angle, Fixed radius, Fixed minLength,
                                     Fixed turnSide) {
    const Fixed turnRadius = radius * Fixed(105, 100);
    const FixedVector2 direction = DirectionOf(angle);
    const FixedVector2 turnStart = from + direction * minLength;
    // Turning (X, Y) to (-Y, X) is a quarter turn to the left. For a direction of (1, 0) and a
    // positive turnSide, the centre lies turnRadius above turnStart, and for a negative one below
    // it.
    const FixedVector2 center = turnStart + turnRadius * Sign(turnSide) * FixedVector2(-direction.Y, direction.X);
    if ((to - center).Length() > turnRadius) return std::make_shared<LinePath>(from, turnStart);

    // The target lies inside the circle of the turn. Finds the point ahead from which the circle passes through the
    // target. Coordinates are relative to the target.
    const FixedVector2 relativeCenter = center - to;
    // While the line grows, the centre of the turn moves along a parallel line. This finds the
    // point of that line closest to the target, which is the origin here, and its squared
    // distance. With slope 1 and b = 2, n is 2, the foot is (-1, 1) and the squared distance is 2.
    FixedVector2 foot;
    Fixed squaredDistance;
    if (Abs(direction.X) > Fixed(2, 100)) {
        const Fixed slope = Tan(angle);
        const Fixed b = relativeCenter.Y - slope * relativeCenter.X;
        const Fixed n = slope * slope + 1;
        foot = {-(slope * b) / n, b / n};
        squaredDistance = b * b / n;
    } else { // a steep line, whose squared slope would be too large
        const FixedVector2 normal(-direction.Y, direction.X);
        const Fixed distance = relativeCenter.X * normal.X + relativeCenter.Y * normal.Y;
        foot = normal * distance;
        squaredDistance = distance * distance;
    }
    // Half the chord that the circle around the target cuts from the line of centres: for a radius
    // of 5 and a distance of 3 it is 4. Max() keeps rounding from passing a negative number to
    // Sqrt().
    const Fixed halfChord = Sqrt(Max(0, turnRadius * turnRadius - squaredDistance));
    // Foot plus half chord is the crossing that lies ahead. Adding `to` makes it absolute, and
    // turnStart - center leads from the centre back to the line.
    return std::make_shared<LinePath>(from, turnStart - center + to + (foot + halfChord * direction));
}

// The sign holds the sense of rotation, as the length is positive either way. From 0 to -PI / 2
// with radius 2, the length is PI and the sign -1.
CircePath::CircePath(FixedVector2 center, Fixed radius, Fixed delta0, Fixed delta1)
    : center(center), radius(radius), delta0(delta0), length(radius * Abs(delta1 - delta0)),
      sign(Sign(delta1 - delta0)) {}

FixedVector2 CircePath::GetPos(Fixed at) const { return center + radius * DirectionOf(AngleAt(at)); }

FixedVector2 CircePath::GetDir(Fixed at) const { return DirectionOf(AngleAt(at) + sign * PI / 2); }

HelixPath::HelixPath(FixedVector2 startPos, Fixed startAngle, Fixed totalRadius, Fixed totalAngle)
    : startPos(startPos), startAngle(startAngle), totalRadius(totalRadius), totalAngle(totalAngle) {
    const Fixed s = Sqrt(Fixed(1) + totalAngle * totalAngle);
    // Arc length of a spiral whose radius grows in proportion to its angle. The total angle is a
    // divisor and must not be 0.
    length = totalRadius / totalAngle * (totalAngle * s + Log(totalAngle + s)) / 2;
}

FixedVector2 HelixPath::GetPos(Fixed at) const {
    // The angle grows evenly with the argument, not with the arc covered. Halfway, angle and
    // radius are half their totals, but less than half of the curve lies behind.
    const Fixed angle = at / length * totalAngle;
    return startPos + totalRadius / totalAngle * angle * DirectionOf(angle + startAngle);
}

FixedVector2 HelixPath::GetDir(Fixed at) const {
    const Fixed angle = at / length * totalAngle;
    const FixedVector2 outward = totalRadius / totalAngle * angle * DirectionOf(angle + startAngle);
    return FixedVector2(-outward.Y, outward.X) * Sign(angle);
}

FixedVector2 BezierPath::GetPos(Fixed t) const {
    const Fixed rest = Fixed(1) - t;
    return rest * (rest * p0 + t * p1) + t * (rest * p1 + t * p2);
}

FixedVector2 Bezier2Path::GetPos(Fixed t) const {
    work = points;
    // Each round replaces the points by points between neighbours, one fewer than before, until
    // one is left. Going upwards is essential, as work[i + 1] must still hold the value of the
    // previous round. The shared buffer rules out simultaneous calls on one object.
    for (std::size_t count = work.size(); count > 1; --count)
        for (std::size_t i = 0; i + 1 < count; ++i) work[i] = FixedVector2::Lerp(work[i], work[i + 1], t);
    return work.empty() ? FixedVector2::Zero : work[0];
}

namespace {

FixedVector2 Rotated(FixedVector2 vector, Fixed angle) {
    const FixedVector2 xAxis = DirectionOf(angle);
    return vector.X * xAxis + vector.Y * FixedVector2(-xAxis.Y, xAxis.X);
}

} // namespace

// The offset makes the cosine in GetPos() zero at the start: with 2 petals the angle is PI / 4,
// and Cos(2 * PI / 4) is 0.
Fixed RosePath::AngleAt(Fixed t) const { return 2 * PI * t + PI / (2 * petals); }

FixedVector2 RosePath::GetPos(Fixed t) const {
    const Fixed petalAngle = AngleAt(t);
    return size * Cos(petals * petalAngle) * DirectionOf(petalAngle + angle);
}

FixedVector2 RosePath::GetDir(Fixed t) const {
    const Fixed petalAngle = AngleAt(t);
    // Derivative by the angle: the first component points away from the centre, the second at
    // right angles to it. The constant factor 2 * PI is dropped, as the length of a direction does
    // not matter.
    return size * Rotated({-petals * Sin(petals * petalAngle), Cos(petals * petalAngle)}, petalAngle + angle);
}

FixedVector2 LemniscatePath::GetPos(Fixed t) const {
    const Fixed x = Sin(2 * PI * t);
    // The path starts at the centre, reaches the right tip at t = 1/4 and crosses the centre again
    // at t = 1/2.
    return size * Rotated({x, x * Cos(2 * PI * t)}, angle);
}

FixedVector2 LemniscatePath::GetDir(Fixed t) const { return size * Rotated({Cos(2 * PI * t), Cos(4 * PI * t)}, angle); }

void ComplexPath::Add(PathPart part) {
    // The length must grow with the list, because FindPart() clamps to it.
    length += part->GetLength();
    parts.push_back(std::move(part));
}

const IPath& ComplexPath::FindPart(Fixed& at) const {
    at = Clamp(0, length, at);
    // The last part is left out of the search and takes whatever remains. With lengths 2 and 3, a
    // distance of 2 is not below the first length, so it becomes 0 in the second part.
    for (std::size_t i = 0; i + 1 < parts.size(); ++i) {
        const Fixed partLength = parts[i]->GetLength();
        if (partLength > at) return *parts[i];
        at -= partLength;
    }
    static const PointPath nowhere({}, {}, 0);
    return parts.empty() ? nowhere : *parts.back();
}

FixedVector2 ComplexPath::GetPos(Fixed at) const { return FindPart(at).GetPos(at); }

FixedVector2 ComplexPath::GetDir(Fixed at) const { return FindPart(at).GetDir(at); }

LerpPath::LerpPath(const IPath& path, int count) {
    // With fewer than two points, the step below would divide by zero and there would be no piece
    // to interpolate on.
    count = std::max(count, 2);
    const Fixed length = path.GetLength();
    for (int i = 0; i < count; ++i) {
        const FixedVector2 point = path.GetPos(Fixed(i, count - 1) * length);
        // Measures along the straight pieces, so a curve whose own length is 1 gets a length in
        // cells here.
        distances.push_back(i ? distances.back() + (points.back() - point).Length() : 0);
        points.push_back(point);
    }
}

int LerpPath::IndexAt(Fixed at) const {
    int low = 0, high = static_cast<int>(distances.size()) - 1;
    while (low <= high) {
        const int middle = (low + high) / 2;
        const Fixed distance = distances[static_cast<std::size_t>(middle)];
        if (distance == at) return middle;
        if (distance < at)
            low = middle + 1;
        else
            high = middle - 1;
    }
    // Without an exact match, `high` ends just below the gap: for distances 0, 1 and 3, a search
    // for 2 returns 1.
    return high;
}

FixedVector2 LerpPath::GetPos(Fixed at) const {
    if (at <= 0) return points.front();
    if (at >= distances.back()) return points.back();
    const auto i = static_cast<std::size_t>(IndexAt(at));
    return FixedVector2::Lerp(points[i], points[i + 1], (at - distances[i]) / (distances[i + 1] - distances[i]));
}

FixedVector2 LerpPath::GetDir(Fixed at) const {
    // At the end IndexAt() gives the last point, which starts no piece, and before the start it
    // gives -1. Both are moved to the nearest piece.
    const auto i = static_cast<std::size_t>(std::clamp(IndexAt(at), 0, static_cast<int>(points.size()) - 2));
    return points[i + 1] - points[i];
}

Fixed LerpPath::FindRefractionPoint(Fixed minAngle, Fixed maxDistance) const {
    std::size_t current = points.size() - 1;
    for (; current > 0; --current) {
        const std::size_t previous = current - 1;
        if (GetLength() - distances[previous] > maxDistance) break;
        const FixedVector2 toEnd = (points.back() - points[previous]).Normalized();
        const FixedVector2 toNext = (points[current] - points[previous]).Normalized();
        // Rounding can push the product of two unit vectors slightly past 1, outside the range of
        // Acos().
        const Fixed cosine = Clamp(-1, 1, toEnd.X * toNext.X + toEnd.Y * toNext.Y);
        if (Acos(cosine) * Rad2Deg > minAngle) break;
    }
    // A break leaves `current` at the point after the bend or at the distance limit. If the loop
    // ran through, the whole path qualifies.
    return current ? distances[current] : 0;
}

namespace {

/// Changes a pace, which is the time per cell, towards `target`, by at most `acceleration` per cell.
Fixed Approach(Fixed pace, Fixed target, Fixed acceleration, Fixed distance) {
    // The limit scales with the distance, and Min() prevents overshooting: from 0.5 towards 0.2
    // with acceleration 0.1, one cell leads to 0.4.
    const Fixed change = Min(Abs(target - pace), acceleration * distance);
    return target > pace ? pace + change : pace - change;
}

/// Replaces distances by times. `paceAt(i, distance)` returns the time per cell on the way to point i.
template <class PaceAt>
void ConvertToTimes(std::vector<Fixed>& distances, PaceAt&& paceAt) {
    // Collects the times separately, because `paceAt` may still read the distances of points
    // ahead.
    std::vector<Fixed> times{0};
    for (std::size_t i = 1; i < distances.size(); ++i) {
        const Fixed distance = distances[i] - distances[i - 1];
        times.push_back(times.back() + distance * paceAt(i, distance));
    }
    distances = std::move(times);
}

} // namespace

TwoSpeedLerpPath::TwoSpeedLerpPath(const IPath& path, Fixed firstSpeed, Fixed secondSpeed, Fixed acceleration,
                                   Fixed startSpeed, Fixed splitPoint, Fixed secondPartMinDistance, int count)
    : LerpPath(path, count) {
    const int last = static_cast<int>(points.size()) - 1;
    const Fixed length = path.GetLength();
    std::size_t split = 0;
    // Picks the last point whose argument on the source path is below splitPoint, or the first
    // point if there is none.
    for (int i = 0; i <= last; ++i)
        if (Fixed(i, last) * length < splitPoint) split = static_cast<std::size_t>(i);

    const Fixed tail = distances.back() - distances[split];
    if (tail < secondPartMinDistance) {
        // Spreads the missing length evenly, and moves the last point by all of it. With 5 points,
        // split 2 and 3 cells missing, `extra` is 1 and the last three points move by 1, 2 and 3.
        // Positions stay the same, so the piece just flies longer.
        const Fixed extra = (secondPartMinDistance - tail) / static_cast<int>(points.size() - split);
        for (std::size_t i = split; i < points.size(); ++i) distances[i] += static_cast<int>(i - split + 1) * extra;
    }

    Fixed pace = Fixed(1) / startSpeed;
    ConvertToTimes(distances, [&](std::size_t i, Fixed distance) {
        const Fixed speed = i > split ? secondSpeed : firstSpeed;
        // The pace carries over from point to point, so the points must be visited in order.
        pace = Approach(pace, Fixed(1) / speed, acceleration, distance);
        return pace;
    });
}

RotateSpeedLerpPath::RotateSpeedLerpPath(const IPath& path, Fixed minSpeed, Fixed maxSpeed, Fixed acceleration,
                                         Fixed startPace, int count)
    : LerpPath(path, count) {
    std::vector<Fixed> headings{0}; // from each point to the previous one; [0] stays unused
    for (std::size_t i = 1; i < points.size(); ++i)
        headings.push_back(AngleOf((points[i - 1] - points[i]).Normalized()));

    Fixed pace = startPace;
    ConvertToTimes(distances, [&](std::size_t i, Fixed) {
        Fixed turnAngle, distanceAhead;
        // Adds up the turns ahead until at least one cell is covered or the path ends.
        for (std::size_t j = i + 1; j < points.size() && distanceAhead < 1; ++j) {
            const auto [low, high] = std::minmax(headings[j], headings[j - 1]);
            const Fixed difference = high - low;
            // Takes the shorter way round: headings of 3 and -3 differ by 6, which counts as about
            // 0.28.
            turnAngle += difference > PI ? 2 * PI - difference : difference;
            distanceAhead = distances[j] - distances[i];
        }
        // Nothing lies ahead of the last point, so it keeps the previous pace.
        if (distanceAhead > 0) {
            // Half a turn per cell gives 1, the pace of minSpeed. A quarter turn over one cell
            // gives 0.5, so speeds of 2 and 10 lead to a target of 0.3 per cell.
            const Fixed fraction = Min(turnAngle, PI) / (distanceAhead * PI);
            pace =
                Approach(pace, Lerp(Fixed(1) / maxSpeed, Fixed(1) / minSpeed, fraction), acceleration, distanceAhead);
        }
        return pace;
    });
}

} // namespace Puzzle
