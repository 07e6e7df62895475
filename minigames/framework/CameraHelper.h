#pragma once

#include "engine/drawing/View.h"

#include <cstdint>

namespace QuonMinigames {

/// Finds a place for a camera from which something tall is seen up to its top.
struct CameraHelper {
    enum class MovingType : std::uint8_t { StraightParallel };

    /// Away along its lower edge, so that what stands there stays there, until the point lies no higher in the picture
    /// than `highest`, in shares of it. Where it does already, the camera stays.
    static Base::Vector3 RecalculatePosition(const Engine::View& view, Base::Vector3 wantedObjectPosition,
                                             MovingType movingType = MovingType::StraightParallel, float highest = 1);

    /// For whoever looks why a camera goes where it goes: for a frame they are seen, in red, blue, black and green.
    static void DrawCameraRays(const Engine::Ray& leftBottom, const Engine::Ray& rightBottom,
                               const Engine::Ray& leftTop, const Engine::Ray& rightTop);
};

} // namespace QuonMinigames
