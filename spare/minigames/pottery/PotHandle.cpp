/*
 * Fits a handle model to the wall of the pot in every Update(). Created() looks for the pot in the
 * scene, and Init() takes the distance between the anchors at that moment as scale 1. Without a
 * pot nothing changes.
 */
#include "spare/minigames/pottery/PotHandle.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

namespace QuonMinigames::Potter {

using Base::Vector3;

void PotHandle::Created() {
    if (auto* found = Engine::App().scenes.Find<Pot>()) Init(*found);
}

void PotHandle::Update() {
    if (!pot) return;
    const TurningObjectParameters& shape = pot->Shape();
    const auto wallAt = [&shape](float fraction) {
        float y = Base::Clamp01(fraction) * shape.Height(), radius = 0;
        shape.GetRadiusForY(y, radius);
        return Vector3(radius, y, 0);
    };
    const Vector3 top = wallAt(topAnchorY), span = top - wallAt(bottomAnchorY);
    Object().SetPosition(pot->Object().LocalToWorld({0, top.y, 0}));
    Object().SetRotation(Base::Quaternion::About(Vector3::Up, handleYRotation));
    model->SetLocalPosition({top.x, 0, 0});
    model->SetLocalScale(Vector3::One * (span.Length() / originalAnchorsDistance));
    // A radius that grows by 1 over a height of 1 gives 45 degrees, negated to lean outwards.
    model->SetLocalEuler({0, 0, -std::atan2(span.x, span.y) * Base::RadiansToDegrees});
}

} // namespace QuonMinigames::Potter
