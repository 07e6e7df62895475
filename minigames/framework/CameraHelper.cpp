/*
 * Works out with plain vector geometry how far a camera must move back to get a tall object into
 * its picture, and can draw rays to check such views. The calculation only returns a position and
 * moves nothing itself.
 */
#include "minigames/framework/CameraHelper.h"

#include "engine/app/Application.h"
#include "engine/drawing/Line.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <utility>

namespace QuonMinigames {

using Base::Vector3;

Vector3 CameraHelper::RecalculatePosition(const Engine::View& view, Vector3 wantedObjectPosition, MovingType movingType,
                                          float maxHeight) {
    if (movingType != MovingType::StraightParallel) return {};
    const auto ray = [&](float x, float y) { return view.ViewportToWorld({x, y, 1}) - view.position; };
    // Normal of the plane that limits the picture at the height `maxHeight`.
    const Vector3 outwards = Base::Cross(ray(0, maxHeight), ray(1, maxHeight)).Normalized();
    // Points through the middle of the lower edge. Moving along this line keeps what is seen there
    // in place.
    const Vector3 lowerRay = (ray(0, 0) + ray(1, 0)).Normalized();
    // `excess` is how far the object lies above the plane, `slope` how much one unit along the
    // lower ray rises towards it. With 2 and -0.5 the quotient is -4: four units backwards along
    // the ray, after which the object lies exactly on the plane.
    const float excess = Base::Dot(outwards, wantedObjectPosition - view.position),
                slope = Base::Dot(outwards, lowerRay);
    // The check of `slope` also rules out a division by zero, and a step forwards instead of back.
    return excess > 0 && slope < 0 ? view.position + lowerRay * (excess / slope) : view.position;
}

// Each call creates four new objects, so lines that should stay visible need a call in every
// frame.
void CameraHelper::DrawCameraRays(const Engine::Ray& leftBottom, const Engine::Ray& rightBottom,
                                  const Engine::Ray& leftTop, const Engine::Ray& rightTop) {
    constexpr float length = 100, width = 0.02f;
    const std::pair<const Engine::Ray&, Base::Color> rays[] = {{leftBottom, {1, 0, 0, 1}},
                                                               {rightBottom, {0, 0, 1, 1}},
                                                               {leftTop, Base::Color::Black},
                                                               {rightTop, {0, 1, 0, 1}}};
    for (const auto& [ray, color] : rays) {
        auto& line = Engine::App().scenes.Add("Ray of a camera").Add<Engine::Line>();
        line.points = {ray.origin, ray.At(length)};
        line.inWorld = true;
        line.widthScale = width;
        line.colors = Base::Gradient({{color}}, {{1}});
        line.Object().DestroyAfter(0.001f); // lasts one frame
    }
}

} // namespace QuonMinigames
