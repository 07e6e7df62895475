#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/pottery/SculptingSettings.h"

namespace QuonMinigames::Potter {

/// Glowing outline around the piece that shows the wanted shape. Grows out of the wheel, and fades out after Close().
class ContourTemplate final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Shows a shape at the scale of the piece. `newConfig` must outlive the outline.
    void Show(const Contour& contour, const ContourTemplateConfig& newConfig, const MinigameGameplaySettings& settings,
              MeshType meshType);
    /// Lets the outline fade out, and destroys its object then.
    void Close();

protected:
    void Update() override;

private:
    const ContourTemplateConfig* config = nullptr;
    float lifetime = 0, closingTime = -1; // seconds; closingTime < 0 = not closed
    float shownHeight = 0;                // vertical scale before Close()
};

} // namespace QuonMinigames::Potter
