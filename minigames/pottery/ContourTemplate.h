#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Potter {

/// Shows the shape that is to be made, as a glowing outline around the clay. It grows out of the wheel, waves of light
/// run up on it, and in the end it flares up and is gone.
class ContourTemplate final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// As large as the piece itself.
    void Show(const Contour& contour, const ContourTemplateConfig& look, const MinigameGameplaySettings& settings,
              MeshType meshType);
    /// Fades, and takes its object away.
    void Close();

protected:
    void Update() override;

private:
    const ContourTemplateConfig* config = nullptr;
    float lifetime = 0, closedFor = -1; // seconds; below 0: it is needed
    float shownHeight = 0;              // as long as it was
};

} // namespace QuonMinigames::Potter
