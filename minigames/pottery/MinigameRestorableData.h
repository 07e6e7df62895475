#pragma once

#include "minigames/framework/MinigameResult.h"
#include "minigames/pottery/Ornaments.h"

namespace QuonMinigames::Potter {

/// What a finished pot is made of.
class MinigameRestorableData final : public IMinigameRestorableData {
public:
    explicit MinigameRestorableData(TurningObjectParameters shape) : Shape(std::move(shape)) {}

    TurningObjectParameters Shape;
    /// Of the glazes; -1: none was chosen.
    int MaterialID = -1;
    /// Of the clays; -1: there was no choice.
    int ClayID = -1;
    Paintings Painted;
    float uvStart = 0;
    Ornaments Worn;
    /// About the upright axis, in degrees.
    float MainRotation = 0;
    /// Of one that was begun for a tournament: seconds for its shaping.
    std::optional<float> SculptingTimeLeft;
};

} // namespace QuonMinigames::Potter
