#pragma once

namespace ZephOnline {

/// Fingers that rest on the screen at the same time: in all four corners, or at the middle of its left and right edge.
/// In developers' builds a mouse button does, held in the upper left corner, or at the middle of the left edge.
enum class ResetGesture { FourCorners, LeftRightCenters };

/// What testers do while the game loads: one gesture starts a new account, the other copies the id of this one.
class ResettingFlow {
public:
    /// Whether the gesture is being made now.
    static bool Check(ResetGesture gesture);
};

} // namespace ZephOnline
