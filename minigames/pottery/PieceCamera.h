#pragma once

#include "minigames/framework/TableController.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// From where the player sees the piece: it grows, and what it wears stands out of it.
class PieceCamera final {
public:
    /// Now the camera stands where the scene has it.
    PieceCamera(TableController& craft, const Pot& pot);

    /// Goes so far back that the whole piece is seen. To a small one it comes nearer, by so much at most; where
    /// designers have placed it, it does not.
    void ShowWholePiece(float nearer = 0);
    /// Makes room for what may stand that far out of the piece. For a little it does not move.
    void ShowRoomAbove(float height);
    /// To where it usually is.
    void Return() { LookFrom(UsualPlace()); }
    /// At once, to where the scene has it.
    void Reset() { craft.PlaceCamera({home.position, home.pitch, home.yaw, fieldOfView}); }

private:
    /// Under a cover it is there at once.
    void LookFrom(const CameraPlace& place);
    CameraPlace UsualPlace() const { return craft.PlacedCamera().value_or(home); }
    CameraPlace PlaceFor(float top, float nearer) const;

    TableController& craft;
    const Pot& pot;
    const CameraPlace home;
    const float fieldOfView; // there; steps and the finale may have changed it
};

} // namespace QuonMinigames::Potter
