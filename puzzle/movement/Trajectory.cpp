/*
 * Turns elapsed time into positions. The base's Update calls OnUpdate, which eases the elapsed
 * fraction and maps it to a point on one line or on weighted pieces. AddPiece must come before the
 * first Update of a PiecewiseTrajectory, as PositionAt throws without pieces.
 */
#include "puzzle/movement/Trajectory.h"

#include <stdexcept>
#include <utility>

namespace Puzzle {

LineTrajectory::LineTrajectory(FixedVector2 from, FixedVector2 to, Fixed seconds, Ease ease, bool clamp)
    : from(from), delta(to - from), duration(seconds), ease(std::move(ease)), clamp(clamp) {
    position = from + delta * this->ease(0);
}

bool LineTrajectory::OnUpdate(DeltaTime dTime) {
    const Fixed step(dTime.Milliseconds(), 1000);
    elapsed += step;
    const bool isMoving = elapsed < duration;
    if (!isMoving && clamp) elapsed = duration;
    progress = elapsed / duration;

    const FixedVector2 next = from + delta * ease(progress);
    velocity = (next - position) / step;
    position = next;
    return isMoving;
}

PiecewiseTrajectory::PiecewiseTrajectory(Fixed seconds, Ease ease)
    : duration((seconds * 1000).ToInt()), ease(std::move(ease)) {
    pieces.reserve(2);
}

void PiecewiseTrajectory::AddPiece(FixedVector2 from, FixedVector2 to, int weight) {
    pieces.push_back({from, to, weight});
    totalWeight += weight;
    Update(DeltaTime::Zero);
    // The zero update only recalculates the position; its jump from the old position is no
    // movement.
    velocity = FixedVector2::Zero;
}

bool PiecewiseTrajectory::OnUpdate(DeltaTime dTime) {
    elapsed += dTime;
    progress = Fixed(elapsed.Milliseconds(), duration.Milliseconds());

    const FixedVector2 next = PositionAt(ease(progress) * totalWeight);
    velocity = next - position;
    position = next;
    return elapsed < duration;
}

FixedVector2 PiecewiseTrajectory::PositionAt(Fixed coveredWeight) const {
    if (pieces.empty()) throw std::logic_error("Can't calc position");
    auto piece = pieces.begin();
    // With weights 1 and 3, a covered weight of 2 leaves 1 for the second piece: a third of its
    // way. The last piece is kept, so an overshooting ease runs beyond its end.
    for (; coveredWeight > piece->weight && piece + 1 != pieces.end(); ++piece) coveredWeight -= piece->weight;
    return FixedVector2::LerpUnclamped(piece->from, piece->to, coveredWeight / piece->weight);
}

} // namespace Puzzle
