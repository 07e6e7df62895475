#include "minigames/framework/CameraHelper.h"

namespace QuonMinigames {

using Base::Vector3;

Vector3 CameraHelper::RecalculatePosition(const Engine::View& view, Vector3 wantedObjectPosition, MovingType movingType,
                                          float highest) {
    if (movingType != MovingType::StraightParallel) return {};
    const auto ray = [&](float x, float y) { return view.ViewportToWorld({x, y, 1}) - view.position; };
    // The upper side of what is seen.
    const Vector3 outwards = Base::Cross(ray(0, highest), ray(1, highest)).Normalized();
    const Vector3 down = (ray(0, 0) + ray(1, 0)).Normalized();
    const float above = Base::Dot(outwards, wantedObjectPosition - view.position), leaning = Base::Dot(outwards, down);
    return above > 0 && leaning < 0 ? view.position + down * (above / leaning) : view.position;
}

} // namespace QuonMinigames
