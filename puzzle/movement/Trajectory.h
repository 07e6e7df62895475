#pragma once

#include "base/Function.h"
#include "puzzle/values/FixedVector2.h"
#include "puzzle/values/Time.h"

#include <vector>

namespace Puzzle {

/// How a piece moves from one place to the next. Positions are offsets in cells.
class Trajectory {
public:
    using Ease = std::function<Fixed(Fixed)>;

    static Fixed Linear(Fixed t) { return t; }
    static Fixed Quad(Fixed t) { return t * t; }

    virtual ~Trajectory() = default;

    FixedVector2 Position() const { return position; }
    FixedVector2 Velocity() const { return velocity; }
    Fixed Progress() const { return progress; }

    /// False once it has arrived; from then on it does not move.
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

/// A straight way. Without clamping the last step may carry past its end.
class LineTrajectory final : public Trajectory {
public:
    LineTrajectory(FixedVector2 from, FixedVector2 to, Fixed seconds, Ease ease, bool clamp);

private:
    /// The velocity is that of a second.
    bool OnUpdate(DeltaTime dTime) override;

    FixedVector2 from, delta;
    Fixed duration, elapsed;
    Ease ease;
    bool clamp;
};

/// A way of several straight pieces. The weight of a piece is its share of the distance.
class PiecewiseTrajectory final : public Trajectory {
public:
    PiecewiseTrajectory(Fixed seconds, Ease ease);

    void AddPiece(FixedVector2 from, FixedVector2 to, int weight);

private:
    struct Piece {
        FixedVector2 from, to;
        int weight;
    };

    /// The velocity is that of this step.
    bool OnUpdate(DeltaTime dTime) override;
    FixedVector2 PositionAt(Fixed distance) const;

    DeltaTime duration, elapsed;
    Ease ease;
    std::vector<Piece> pieces;
    int totalWeight = 0;
};

} // namespace Puzzle
