#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Potter {

/// Shows the shape that is to be made, as a glowing outline around the clay.
class ContourTemplate final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Show(const Contour& contour, const MinigameGameplaySettings& settings);
    /// Fades, and takes its object away.
    void Close();
};

} // namespace QuonMinigames::Potter
