#pragma once

namespace ZephOnline {

/// Gestures of several fingers that rest on the screen at the same time: in all four corners, or at the middle of the
/// left and right edge. In debug builds, a mouse button held in the upper left corner, or at the middle of the left
/// edge, has the same effect.
enum class ResetGesture { FourCorners, LeftRightCenters };

/// Gestures for testers while the game loads. FourCorners deletes the save, also on the server; LeftRightCenters copies
/// the id by which the player gets configs.
class ResettingFlow {
public:
    /// Whether the gesture is being made now.
    static bool Check(ResetGesture gesture);
};

} // namespace ZephOnline
