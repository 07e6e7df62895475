#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// All that a run has to know of one kind of step.
struct Step {
    StateType type = StateType::None;
    TableState& (*make)(Engine::SceneObject& place) = nullptr;
    /// On which layer it paints, or what else it puts on the piece.
    std::optional<PaintKind> paint = std::nullopt;
    std::optional<OrnamentKind> ornament = std::nullopt;
    /// It leads on without the player: there is no way back to it.
    bool goesOnByItself = false;

    static const Step& Of(StateType type);
};

} // namespace QuonMinigames::Potter
