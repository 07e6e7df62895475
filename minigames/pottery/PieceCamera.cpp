/*
 * Works out camera places from the extent of the piece and hands them to the table's controller.
 * The starting point is the place set for the current step or, without one, the `home` taken at
 * construction. PlaceFor() deals with the height, ShowWholePiece() adds the width, and
 * ShowRoomAbove() leaves the usual place only for a noticeable rise.
 */
#include "minigames/pottery/PieceCamera.h"

#include "engine/scene/SceneObject.h"
#include "minigames/framework/CameraHelper.h"

#include <algorithm>

namespace QuonMinigames::Potter {

PieceCamera::PieceCamera(TableController& craft, const Pot& pot)
    : craft(craft), pot(pot), home{craft.camera->Object().LocalPosition(), craft.camera->Object().LocalEuler().x},
      fieldOfView(craft.camera->fieldOfView) {}

CameraPlace PieceCamera::PlaceFor(float top, float approach) const {
    constexpr float maxScreenHeight = 0.8f, maxDistance = 4; // fraction of the screen; units
    const auto placed = craft.PlacedCamera();
    CameraPlace place = placed.value_or(home);
    Engine::View view = craft.camera->GetView();
    view.rotation = place.Rotation();
    if (place.fieldOfView > 0) view.halfHeight = std::tan(place.fieldOfView * Base::DegreesToRadians / 2);
    // A place set by the step wins, so `approach` counts only from `home`.
    view.position = place.position + view.rotation * Base::Vector3::Forward * (placed ? 0 : approach);
    const Base::Vector3 offset = CameraHelper::RecalculatePosition(
                                     view, {0, top, 0}, CameraHelper::MovingType::StraightParallel, maxScreenHeight) -
                                 place.position;
    // Limits the move to 4 units: an offset of 8 is halved, one of 2 stays whole. The lower bound
    // of 0.001 avoids a division by zero.
    place.position += offset * std::min(maxDistance / std::max(offset.Length(), 0.001f), 1.0f);
    return place;
}

void PieceCamera::LookFrom(const CameraPlace& place) {
    if (craft.GetMinigame().Panel().IsCovered())
        craft.PlaceCamera(place);
    else
        craft.MoveCamera(place);
}

void PieceCamera::ShowWholePiece(float maxApproach) {
    const Engine::Mesh::Bounds bounds = Engine::BoundsOfTree(pot.Object());
    const Base::Vector3 axis = pot.Object().Position(), left = axis - bounds.min, right = bounds.max - axis;
    // A handle has to be visible while the piece turns.
    const float maxRadius = 1.05f * std::max({left.x, right.x, left.z, right.z});
    const Base::Vector2 size = craft.camera->TargetSize();
    const float slope = craft.camera->GetView().halfHeight * size.x / size.y;
    // At a distance of `maxRadius / slope` the piece fills the width. With a half height of 0.5
    // and a target of 1600 by 800, the slope is 1; a radius of 2 then needs 2 units, and from 10
    // units away 8 are free.
    const float freeDistance = (axis - home.position).Length() - maxRadius / slope;
    LookFrom(PlaceFor(bounds.max.y, std::clamp(freeDistance, 0.0f, maxApproach)));
}

void PieceCamera::ShowRoomAbove(float height) {
    constexpr float minRise = 0.1f;
    const CameraPlace usual = UsualPlace(),
                      place = PlaceFor(pot.Object().Position().y + pot.Shape().Height() + height, 0);
    // With the usual height at 2, a place at 2.05 is too small a rise and is ignored.
    craft.MoveCamera(place.position.y - usual.position.y > minRise ? place : usual);
}

} // namespace QuonMinigames::Potter
