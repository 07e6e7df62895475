#pragma once

#include "minigames/framework/MinigameResult.h"
#include "minigames/pottery/Ornaments.h"

namespace QuonMinigames::Potter {

/// Everything that is needed to restore a piece.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    explicit MinigameRestorableData(TurningObjectParameters shape) : Shape(std::move(shape)) {}

    TurningObjectParameters Shape;
    /// Index of the glaze; -1 = none was chosen.
    int MaterialID = -1;
    /// Index of the clay in `RawSelection`; -1 = none was chosen.
    int ClayID = -1;
    Paintings Painted;
    /// See Piece::UvStart().
    float uvStart = 0;
    Ornaments ChosenOrnaments;
    /// Rotation about the upright axis, in degrees.
    float MainRotation = 0;
    /// Seconds that are left for shaping; only for unfinished vases of a tournament.
    std::optional<float> SculptingTimeLeft;
};

} // namespace QuonMinigames::Potter
