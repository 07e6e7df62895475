#pragma once

#include "engine/drawing/View.h"

#include <cstdint>

namespace QuonMinigames {

/// Moves a camera back until something tall fits into its picture.
struct CameraHelper {
    enum class MovingType : std::uint8_t { StraightParallel };

    /// Returns the position to which the camera has to move back, so that `wantedObjectPosition` lies no higher in the
    /// picture than `maxHeight` (0 = lower edge, 1 = upper edge). What is seen in the middle of the lower edge stays
    /// there. If the position is low enough already, the camera stays where it is.
    static Base::Vector3 RecalculatePosition(const Engine::View& view, Base::Vector3 wantedObjectPosition,
                                             MovingType movingType = MovingType::StraightParallel, float maxHeight = 1);

    /// For debugging: draws four rays for one frame, in red, blue, black and green in the order of the arguments.
    static void DrawCameraRays(const Engine::Ray& leftBottom, const Engine::Ray& rightBottom,
                               const Engine::Ray& leftTop, const Engine::Ray& rightTop);
};

} // namespace QuonMinigames
