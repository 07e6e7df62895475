/*
 * Steps trajectories by milliseconds and checks position, velocity and the result of Update, which
 * is true while time is left. Durations are in seconds.
 */
#include "puzzle/movement/Trajectory.h"

#include <gtest/gtest.h>

using namespace Puzzle;

TEST(LineTrajectory, StopsAtItsEnd) {
    LineTrajectory line({0, 0}, {2, 0}, 1, Trajectory::Linear, true);
    for (int quarter = 1; quarter <= 5; ++quarter) {
        // The fourth quarter reaches the end and gives false; the fifth changes nothing, and the
        // velocity stays as it was.
        EXPECT_EQ(line.Update(DeltaTime(250)), quarter < 4);
        EXPECT_EQ(line.Position(), FixedVector2(Fixed(std::min(quarter, 4), 2), 0));
        EXPECT_EQ(line.Velocity(), FixedVector2(2, 0));
    }
}

TEST(LineTrajectory, CanOvershootAndAccelerate) {
    LineTrajectory line({0, 0}, {2, 0}, 1, Trajectory::Linear, false);
    for (int i = 0; i < 4; ++i) line.Update(DeltaTime(300));
    // Without the stop, 1.2 seconds at 2 per second lead beyond the end.
    EXPECT_EQ(line.Position().X, Fixed(24, 10));

    LineTrajectory falling({0, 0}, {0, 4}, 1, Trajectory::Quad, true);
    falling.Update(DeltaTime(500));
    // Half the time squared is a quarter of the way: 4 / 4 = 1.
    EXPECT_EQ(falling.Position(), FixedVector2(0, 1));
}

TEST(PiecewiseTrajectory, DividesItsTimeByWeight) {
    PiecewiseTrajectory path(1, Trajectory::Linear);
    path.AddPiece({0, 0}, {0, 1}, 1);
    path.AddPiece({0, 1}, {3, 1}, 3);
    // Weights 1 and 3 give the first piece a quarter of the second, so this step ends exactly at
    // the joint.
    EXPECT_TRUE(path.Update(DeltaTime(250)));
    EXPECT_EQ(path.Position(), FixedVector2(0, 1));
    EXPECT_TRUE(path.Update(DeltaTime(250)));
    EXPECT_EQ(path.Position(), FixedVector2(Fixed::FromRaw(999'999), 1)); // a third of 3, rounded down
    EXPECT_EQ(path.Velocity(), FixedVector2(Fixed::FromRaw(999'999), 0));
    EXPECT_FALSE(path.Update(DeltaTime(500)));
    EXPECT_EQ(path.Position(), FixedVector2(3, 1));
}

TEST(PiecewiseTrajectory, CanTakeNoTime) {
    PiecewiseTrajectory path(Fixed(5, 10'000), Trajectory::Linear);
    EXPECT_ANY_THROW(path.Update(DeltaTime(1)));
    path.AddPiece({1, 0}, {2, 0}, 1);
    EXPECT_EQ(path.Position(), FixedVector2(1, 0));
    EXPECT_EQ(path.Velocity(), FixedVector2::Zero);
    // One millisecond exceeds the whole duration of half a millisecond.
    EXPECT_FALSE(path.Update(DeltaTime(1)));
}
