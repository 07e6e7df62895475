#pragma once

#include "minigames/framework/TableController.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// Moves the camera so that the whole piece is visible, with its ornaments.
class PieceCamera final {
public:
    /// Must be created while the camera is where the scene has placed it.
    PieceCamera(TableController& craft, const Pot& pot);

    /// Moves the camera back until the whole piece is visible. For a small piece it comes nearer, by `maxApproach` at
    /// most, unless the config of the step places the camera.
    void ShowWholePiece(float maxApproach = 0);
    /// Moves the camera up until `height` units above the piece are visible, or to its usual place if that is about
    /// high enough.
    void ShowRoomAbove(float height);
    /// Moves the camera to its usual place in this step.
    void Return() { LookFrom(UsualPlace()); }
    /// Puts the camera at once where the scene has placed it.
    void Reset() { craft.PlaceCamera({home.position, home.pitch, home.yaw, fieldOfView}); }

private:
    /// Moves the camera; while the screen is covered, the camera is there at once.
    void LookFrom(const CameraPlace& place);
    CameraPlace UsualPlace() const { return craft.PlacedCamera().value_or(home); }
    CameraPlace PlaceFor(float top, float approach) const;

    TableController& craft;
    const Pot& pot;
    const CameraPlace home;
    const float fieldOfView; // in the scene; steps and the finale change it
};

} // namespace QuonMinigames::Potter
