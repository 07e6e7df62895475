#include "minigames/pottery/PieceCamera.h"

#include "engine/scene/SceneObject.h"
#include "minigames/framework/CameraHelper.h"

#include <algorithm>

namespace QuonMinigames::Potter {

PieceCamera::PieceCamera(TableController& craft, const Pot& pot)
    : craft(craft), pot(pot), home{craft.camera->Object().LocalPosition(), craft.camera->Object().LocalEuler().x},
      fieldOfView(craft.camera->fieldOfView) {}

CameraPlace PieceCamera::PlaceFor(float top, float nearer) const {
    constexpr float highest = 0.8f, furthest = 4; // share of the screen; units
    const auto placed = craft.PlacedCamera();
    CameraPlace place = placed.value_or(home);
    Engine::View view = craft.camera->GetView();
    view.rotation = place.Rotation();
    if (place.fieldOfView > 0) view.halfHeight = std::tan(place.fieldOfView * Base::DegreesToRadians / 2);
    view.position = place.position + view.rotation * Base::Vector3::Forward * (placed ? 0 : nearer);
    const Base::Vector3 way =
        CameraHelper::RecalculatePosition(view, {0, top, 0}, CameraHelper::MovingType::StraightParallel, highest) -
        place.position;
    place.position += way * std::min(furthest / std::max(way.Length(), 0.001f), 1.0f);
    return place;
}

void PieceCamera::LookFrom(const CameraPlace& place) {
    craft.GetMinigame().Panel().IsCovered() ? craft.PlaceCamera(place) : craft.MoveCamera(place);
}

void PieceCamera::ShowWholePiece(float nearer) {
    const Engine::Mesh::Bounds all = Engine::BoundsOfTree(pot.Object());
    const Base::Vector3 axis = pot.Object().Position(), left = axis - all.min, right = all.max - axis;
    // A handle has to be visible while the piece turns.
    const float widest = 1.05f * std::max({left.x, right.x, left.z, right.z});
    const Base::Vector2 size = craft.camera->TargetSize();
    const float slope = craft.camera->GetView().halfHeight * size.x / size.y;
    const float room = (axis - home.position).Length() - widest / slope;
    LookFrom(PlaceFor(all.max.y, std::clamp(room, 0.0f, nearer)));
}

void PieceCamera::ShowRoomAbove(float height) {
    constexpr float little = 0.1f;
    const CameraPlace usual = UsualPlace(),
                      place = PlaceFor(pot.Object().Position().y + pot.Shape().Height() + height, 0);
    craft.MoveCamera(place.position.y - usual.position.y > little ? place : usual);
}

} // namespace QuonMinigames::Potter
