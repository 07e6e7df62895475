#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Potter {

/// Shows the shape that is to be made, as a glowing outline around the clay.
class ContourTemplate final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Around a wall of this thickness; solid wood has none.
    void Show(const Contour& contour, const MinigameGameplaySettings& settings, float wallWidth);
    /// Fades, and takes its object away.
    void Close();
};

} // namespace QuonMinigames::Potter
