#include "minigames/framework/CameraHelper.h"

#include "engine/app/Application.h"
#include "engine/drawing/Line.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <utility>

namespace QuonMinigames {

using Base::Vector3;

Vector3 CameraHelper::RecalculatePosition(const Engine::View& view, Vector3 wantedObjectPosition, MovingType movingType,
                                          float highest) {
    if (movingType != MovingType::StraightParallel) return {};
    const auto ray = [&](float x, float y) { return view.ViewportToWorld({x, y, 1}) - view.position; };
    // Normal of the plane that limits the picture at the height `highest`.
    const Vector3 outwards = Base::Cross(ray(0, highest), ray(1, highest)).Normalized();
    const Vector3 down = (ray(0, 0) + ray(1, 0)).Normalized();
    const float above = Base::Dot(outwards, wantedObjectPosition - view.position), leaning = Base::Dot(outwards, down);
    return above > 0 && leaning < 0 ? view.position + down * (above / leaning) : view.position;
}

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
