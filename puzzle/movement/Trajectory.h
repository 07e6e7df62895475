#pragma once

#include "base/Function.h"
#include "puzzle/values/FixedVector2.h"
#include "puzzle/values/Time.h"

#include <vector>

namespace Puzzle {

/// Movement of a piece from one place to another. Positions are offsets in cells.
class Trajectory {
public:
    /// Converts the elapsed fraction of the duration to the covered fraction of the distance.
    using Ease = std::function<Fixed(Fixed)>;

    static Fixed Linear(Fixed t) { return t; }
    static Fixed Quad(Fixed t) { return t * t; }

    virtual ~Trajectory() = default;

    FixedVector2 Position() const { return position; }
    /// Returns the velocity in cells per second. Only PiecewiseTrajectory gives it in cells per update.
    FixedVector2 Velocity() const { return velocity; }
    /// Returns the elapsed fraction of the duration.
    Fixed Progress() const { return progress; }

    /// Advances the movement. Returns false when it has ended; further calls then do nothing.
    bool Update(DeltaTime dTime) {
        isFinished = isFinished || !OnUpdate(dTime);
        return !isFinished;
    }

protected:
    virtual bool OnUpdate(DeltaTime dTime) = 0;

    FixedVector2 position, velocity;
    Fixed progress;

private:
    bool isFinished = false;
};

/// Movement along a straight line. Without `clamp`, the last step may go beyond its end.
class LineTrajectory final : public Trajectory {
public:
    LineTrajectory(FixedVector2 from, FixedVector2 to, Fixed seconds, Ease ease, bool clamp);

private:
    bool OnUpdate(DeltaTime dTime) override;

    FixedVector2 from, delta;
    Fixed duration, elapsed;
    Ease ease;
    bool clamp;
};

/// Movement along several straight pieces. Their weights, and not their lengths, decide which fraction of the movement
/// each one takes.
class PiecewiseTrajectory final : public Trajectory {
public:
    PiecewiseTrajectory(Fixed seconds, Ease ease);

    void AddPiece(FixedVector2 from, FixedVector2 to, int weight);

private:
    struct Piece {
        FixedVector2 from, to;
        int weight;
    };

    bool OnUpdate(DeltaTime dTime) override;
    /// `coveredWeight` goes from 0 to `totalWeight`.
    FixedVector2 PositionAt(Fixed coveredWeight) const;

    DeltaTime duration, elapsed;
    Ease ease;
    std::vector<Piece> pieces;
    int totalWeight = 0;
};

} // namespace Puzzle
