/*
 * Moves a string as a chain of points, which is first laid on the ground and then dragged over it.
 * Move() lays points along the contour until the target strays too far, then freely towards the
 * target; the rest is raised in a bend with the loose end upright above it. PlaceAuto() chooses
 * such moves by itself. For Drag(), HoldHighest() picks a point, and the others follow it outwards
 * from there. Both phases share currentSegmentIndex: it is the last laid point in the first one
 * and the held point in the second.
 */
#include "minigames/painting/strings/Rope.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"

#include <algorithm>
#include <limits>

namespace QuonMinigames::StringPull {

using Base::Vector3;

namespace {

// Limits the bend while the string is laid freely. If the target is further away than such a bend
// reaches, more points are laid.
constexpr int MaxRoundSegments = 6;

Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }
Vector3 Up(float height) { return {0, height, 0}; }

} // namespace

void RopeConfig::Describe(Base::Fields& f) {
    FIELDS(f, radius, gradient, gradientVariants);
    // Corners() needs two points, and the lengths derived from segmentLength are used as divisors.
    f("segmentCount", segmentCount, {.atLeast = 2})("segmentLength", segmentLength, {.atLeast = 0.01});
}

// A quarter of a circle with radius r is r * Pi / 2 long, so each segment in the bend adds
// segmentLength * 2 / Pi to its radius: 0.64 for a length of 1. The string begins as a vertical
// stack above the first point of the contour, with just its lowest point lying.
Rope::Rope(const RopeConfig& config, CanvasBounds bounds, const std::vector<Vector3>& contour)
    : config(config), bounds(std::move(bounds)), targetPositions(PointsAlong(contour, config.segmentCount)),
      segmentsToRadius(config.segmentLength * 2 / Base::Pi) {
    for (int i = 0; i < config.segmentCount; ++i)
        segments.push_back(targetPositions[0] + Up(config.segmentLength * float(i)));
    layingSegments.assign(segments.size(), false);
    layingSegments[0] = true;
    lastLayingSegments.assign(segments.size(), false);
}

// Corners are the middles between points, with half a segment added at both ends: points at 0, 1
// and 2 give corners at -0.5, 0.5, 1.5 and 2.5. So each point is the middle of its own part of the
// string.
std::vector<Vector3> Rope::Corners() const {
    std::vector<Vector3> corners = {segments[0] + (segments[0] - segments[1]) / 2};
    for (std::size_t i = 1; i < segments.size(); ++i) corners.push_back((segments[i - 1] + segments[i]) / 2);
    corners.push_back(segments.back() + (segments.back() - segments[segments.size() - 2]) / 2);
    return corners;
}

Vector3 Rope::Ahead(int points) const {
    return targetPositions[std::size_t(std::min(reachedTarget + points, LastIndex()))];
}

// Suggests a way of about the given length. Along the contour, it goes from the reached point over
// length / segmentLength further ones. For a string laid freely, it begins below the loose end and
// takes more points until one is far enough away or the contour ends.
std::pair<Vector3, Vector3> Rope::NextMove(float length) const {
    int points = Base::Truncate(length / config.segmentLength);
    if (moveAlongContour) return {Ahead(0), Ahead(points)};
    const Vector3 end = Flat(segments.back());
    while (reachedTarget + points < LastIndex() && (Ahead(points) - end).Length() < length) ++points;
    return {end, Ahead(points)};
}

void Rope::Lay(int index, Vector3 position) {
    At(index) = Flat(position);
    // A point that already lies must not be counted twice.
    if (!layingSegments[std::size_t(index)]) ++layingSegmentCount;
    layingSegments[std::size_t(index)] = true;
    currentSegmentIndex = index;
    isCompletelyPlaced = index == LastIndex();
    // A string that is laid freely may leave the contour, lie beside it and return to it. The contour may cross itself,
    // so only points up to the present length of the string count, and the next ones.
    constexpr int maxSkippedPoints = 8;
    constexpr float maxDistance = 4;
    const auto distance = [&](int target) { return (targetPositions[std::size_t(target)] - At(index)).Length(); };
    // With reachedTarget 10 and index 12, this tests the points 11 to 20. The loop compares with
    // the best one so far, so it ends at the nearest of them within maxDistance and never goes
    // back.
    const int last = std::min(std::max(reachedTarget, index) + maxSkippedPoints, LastIndex());
    for (int i = reachedTarget + 1; i <= last; ++i)
        if (distance(i) < std::min(distance(reachedTarget), maxDistance)) reachedTarget = i;
}

Vector3 Rope::Bend::Point(float t) const { return Base::Bezier(p0, p1, p2, p3, t); }

Rope::Bend Rope::BendFrom(int start, int count) {
    const Vector3 from = At(start), to = At(start + count), offset = Flat(to - from);
    // The bend continues the part that lies, and ends upright.
    const Vector3 leaving = start > 0 ? (from - At(start - 1)).Normalized() * offset.Length() : offset;
    // The third control point is right below the end, at a fifth of its height, which makes the
    // curve vertical there. The end must have its position and height before this call.
    return {from, from + leaving * 0.4f, {to.x, to.y * 0.2f, to.z}, to};
}

void Rope::Move(Vector3 delta, float dragAwayDistance) {
    if (isCompletelyPlaced) return;
    // Keeps the state before this movement, so it must be copied before anything is laid.
    lastLayingSegments = layingSegments;
    Vector3 target = Flat(segments.back() + delta);
    if (!bounds.Contains(target)) target = bounds.ClosestPoint(target);
    // The first movement decides which way around the contour the string goes.
    if (currentSegmentIndex == 0 && Base::Dot(target - At(0), targetPositions[1] - targetPositions[0]) < 0)
        std::reverse(targetPositions.begin() + 1, targetPositions.end());
    // This call may clear moveAlongContour. Then the same target is handled again by LayFreely(),
    // so the next line must not become an else.
    if (moveAlongContour) LayAlongContour(target, dragAwayDistance);
    if (!moveAlongContour && !isCompletelyPlaced) LayFreely(target);
}

void Rope::LayAlongContour(Vector3 target, float dragAwayDistance) {
    const Vector3 offset = target - At(currentSegmentIndex);
    const float distance = offset.Length();
    const int remaining = LastIndex() - currentSegmentIndex;
    // With 0.64 units of radius per segment, a target 3 units away needs 4.7, so 5 segments are
    // raised.
    int count = Base::Truncate(std::ceil(distance / segmentsToRadius));
    if (count <= remaining) {
        At(currentSegmentIndex + count) = target;
    } else {
        count = remaining;
        At(currentSegmentIndex + count) =
            At(currentSegmentIndex) + offset * (float(count) * segmentsToRadius / distance);
    }
    if (count == 0) return;
    // Height and distance add up to twice the radius. At exactly one radius, this is a quarter of
    // a circle; a nearer target leaves more string to stand up, as with 5 segments and 3 units:
    // 6.4 - 3 = 3.4.
    At(currentSegmentIndex + count).y = 2 * float(count) * segmentsToRadius - distance;

    // Lays point after point, as long as the foot of the bend reaches the next point of the contour.
    while (count > 0) {
        const Vector3 current = At(currentSegmentIndex), next = targetPositions[std::size_t(currentSegmentIndex) + 1];
        const Vector3 foot = Flat(BendFrom(currentSegmentIndex, count).Point(1 / float(count)));
        // The foot is where the first raised point would touch the ground. It must have come at
        // least half a segment towards the next point of the contour.
        if (Base::Dot(foot - current, (next - current).Normalized()) < config.segmentLength / 2) break;
        Lay(currentSegmentIndex + 1, next);
        --count;
        if (isCompletelyPlaced) return;
    }
    // Once the hand is too far from the last laid point, the string leaves the contour, and
    // LayFreely() shapes the bend instead.
    moveAlongContour = (At(currentSegmentIndex) - Flat(At(currentSegmentIndex + count))).Length() < dragAwayDistance;
    if (moveAlongContour) Raise(currentSegmentIndex, count);
}

void Rope::LayFreely(Vector3 target) {
    const Vector3 offset = target - At(currentSegmentIndex);
    float distance = offset.Length();
    const Vector3 step = offset.Normalized() * config.segmentLength;
    const bool isOutOfReach = distance > config.segmentLength * float(LastIndex() - currentSegmentIndex);
    const float largestBend = isOutOfReach ? -1 : segmentsToRadius * MaxRoundSegments;
    // With a segmentLength of 1, the largest bend is 3.8. A target 6 units away lets three points
    // be laid, for 6, 5 and 4, and the remaining 3 units are bridged by the bend. If the string is
    // too short for the target, all of it is laid in a straight line.
    while (!isCompletelyPlaced && (isOutOfReach || distance > largestBend)) {
        Lay(currentSegmentIndex + 1, At(currentSegmentIndex) + step);
        distance -= config.segmentLength;
    }
    if (isCompletelyPlaced) return;
    const int count =
        std::min(Base::Truncate(std::ceil(distance / segmentsToRadius)), LastIndex() - currentSegmentIndex);
    if (count == 0) return;
    At(currentSegmentIndex + count) = target + Up(2 * float(count) * segmentsToRadius - distance);
    Raise(currentSegmentIndex, count);
}

// Spreads the points between both ends over the bend and stacks the rest vertically above it.
// At(start + count) must be set before, as the bend is built from it.
void Rope::Raise(int start, int count) {
    if (count == 0) return;
    const Bend bend = BendFrom(start, count);
    for (int i = 1; i < count; ++i) At(start + i) = bend.Point(float(i) / float(count));
    for (int i = start + count + 1; i <= LastIndex(); ++i) At(i) = At(i - 1) + Up(config.segmentLength);
}

void Rope::PlaceAuto(float stepLength) {
    const auto nearest = [this] {
        const auto distance = [this](Vector3 position) { return (position - At(currentSegmentIndex)).Length(); };
        return static_cast<int>(std::ranges::min_element(targetPositions, {}, distance) - targetPositions.begin());
    };
    const int pointCount = static_cast<int>(targetPositions.size()) - 1;
    // Negative means that no target has been chosen yet. A string on the contour goes on with its
    // next point, any other with the nearest one.
    if (nextTarget < 0) nextTarget = (moveAlongContour ? currentSegmentIndex + 1 : nearest()) % pointCount;
    moveAlongContour = false;
    // Limits the search to one round, so the loop ends even if all targets are too near for a
    // step.
    for (int tries = 0; tries < pointCount && !isCompletelyPlaced; ++tries) {
        const Vector3 current = At(currentSegmentIndex);
        if ((current - targetPositions[std::size_t(nextTarget)]).Length() < config.segmentLength)
            nextTarget = (nextTarget + 1) % pointCount;
        const Vector3 toNext = targetPositions[std::size_t(nextTarget)] - current;
        // The loose end must go beyond the target by the size of the bend, or the target itself
        // wouldn't be laid. With a target 1.5 units away, a segmentLength of 1 and enough points
        // left, the reach is 1.5 + 3.8 = 5.3.
        const float reach =
            toNext.Length() + segmentsToRadius * float(std::min(LastIndex() - currentSegmentIndex, MaxRoundSegments));
        const Vector3 delta = Flat(current + toNext.Normalized() * reach - segments.back());
        if (delta.Length() >= stepLength)
            return Move(delta.Normalized() * stepLength, std::numeric_limits<float>::max());
        nextTarget = (nextTarget + 1) % pointCount;
    }
}

// Returns 0 as well if no point lies at all.
int Rope::LastLyingIndex() const {
    int index = LastIndex();
    while (index > 0 && !layingSegments[std::size_t(index)]) --index;
    return index;
}

void Rope::HoldHighest() {
    // Among points of equal height, the first one is taken.
    const auto highest = std::ranges::max_element(segments, {}, &Vector3::y);
    currentSegmentIndex = static_cast<int>(highest - segments.begin());
}

void Rope::Drag(Vector3 delta) {
    lastLayingSegments = layingSegments;
    At(currentSegmentIndex) += delta;
    // The order matters: the tail follows the held point at its final height, and the check needs
    // the new positions of all points.
    LiftOverEdge();
    DragTail();
    CheckRaisedPositions();
}

void Rope::LiftOverEdge() {
    Vector3& held = At(currentSegmentIndex);
    if (bounds.Contains(held)) return;
    // Outside the canvas, the held point is at least as high as it is far from the edge.
    std::optional<float> nearest;
    // Looks for the nearest lying point on both sides of the hand and measures how far the edge is
    // in its direction. The smaller distance counts: 3 units outside, a height of 1 becomes 3. A
    // greater height is kept.
    for (const int step : {-1, 1}) {
        int index = currentSegmentIndex + step;
        while (index >= 0 && index <= LastIndex() && !layingSegments[std::size_t(index)]) index += step;
        if (index < 0 || index > LastIndex()) continue;
        const auto edge = bounds.Cross(held, At(index));
        if (edge && (!nearest || edge->distance < *nearest)) nearest = edge->distance;
    }
    if (nearest) held.y = std::max(held.y, *nearest);
}

void Rope::DragTail() {
    const int held = currentSegmentIndex;
    // Goes outwards from the hand, so each point follows a neighbour that has already moved.
    for (int i = 1; i <= std::max(held, LastIndex() - held); ++i) {
        const int lower = held - i, upper = held + i;
        if (lower >= 0) FollowNeighbour(lower, lower + 1);
        if (upper <= LastIndex()) FollowNeighbour(upper, upper - 1);
        if (lower < 0 || upper > LastIndex()) continue;
        // Keeps both halves of the string apart.
        const Vector3 gap = At(upper) - At(lower);
        const float distance = gap.Length();
        if (distance >= 2 * config.radius || distance <= 0) continue;
        // Each side gets half of what is missing. With a radius of 0.5 and a distance of 0.6, the
        // factor is 0.33, both move by 0.2, and the distance becomes 1. At distance 0 there is no
        // direction to push in.
        const Vector3 push = gap * (config.radius / distance - 0.5f);
        At(lower) -= push;
        At(upper) += push;
    }
}

void Rope::FollowNeighbour(int index, int neighbour) {
    const Vector3 gap = At(neighbour) - At(index);
    const float distance = gap.Length(), length = config.segmentLength;
    // A slack string doesn't pull, so the point stays where it is.
    if (distance <= length) return;
    // The point slides towards the middle of the part between itself and the hand, if it gets near enough that way.
    const int middle = (index + currentSegmentIndex) / 2;
    // Right beside the hand, the middle can round to the point itself: 4 and 5 give 4. Then the
    // hand is the aim.
    const Vector3 direction = (At(middle == index ? currentSegmentIndex : middle) - At(index)).Normalized();
    const float projection = Base::Dot(gap, direction);
    // Solves for the slide after which the neighbour is exactly one length away. With a gap of 5
    // straight ahead and a length of 1, the root is 25 - 24 = 1 and the slide 5 - 1 = 4. A
    // negative root means that this direction doesn't lead near enough, and the point is pulled
    // straight to its neighbour.
    const float root = projection * projection - (distance * distance - length * length);
    if (root >= 0) {
        const float slide = std::sqrt(root) < projection ? projection - std::sqrt(root) : projection + std::sqrt(root);
        if (slide > 0 && slide < distance) {
            At(index) += direction * slide;
            return;
        }
    }
    At(index) = At(neighbour) - gap * (length / distance);
}

void Rope::CheckRaisedPositions() {
    for (int i = 0; i <= LastIndex(); ++i) {
        if (!layingSegments[std::size_t(i)]) continue;
        // Lying points stay on the ground within the canvas. Those pulled over the edge stop
        // lying, and the count must follow the flags.
        if (bounds.Contains(At(i))) {
            At(i).y = 0;
        } else {
            layingSegments[std::size_t(i)] = false;
            --layingSegmentCount;
        }
    }
    if (layingSegments[std::size_t(currentSegmentIndex)]) return;
    const float top = At(currentSegmentIndex).y;
    for (const int step : {-1, 1}) {
        int lying = currentSegmentIndex;
        while (lying >= 0 && lying <= LastIndex() && !layingSegments[std::size_t(lying)]) lying += step;
        if (lying < 0 || lying > LastIndex()) continue;
        const int count = std::abs(currentSegmentIndex - lying);
        for (int i = 0; i < count; ++i) {
            const float fraction = float(i) / float(count);
            float& y = At(lying - step * i).y;
            // Limits the string to a curve that rises from the lying point to the hand. With 4
            // steps and a top of 8, the limits are 0, 0.5, 2 and 4.5; lower points aren't raised.
            y = std::min(y, fraction * fraction * top);
        }
    }
}

} // namespace QuonMinigames::StringPull
