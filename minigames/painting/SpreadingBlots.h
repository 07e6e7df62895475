#pragma once

#include "base/Fields.h"
#include "engine/drawing/Texture.h"
#include "minigames/painting/DrawableSurface.h"

#include <optional>

namespace QuonMinigames::PaintingMinigames {

/// Lets stains on a surface grow, a little with each step.
class SpreadingBlots {
public:
    /// Makes a step: stains grow, and a new one may fall. `content/shaders/Spread.glsl` says what such a shader is
    /// told.
    std::string spreadingBlotsShader = "Spread";
    /// In place of that shader.
    std::shared_ptr<Engine::Material> spreadingMaterial;
    /// Seconds from step to step: no more often than the eye needs it.
    float minimalDelay = 0.018f;
    /// How far they grow in a second, in hundredths of the surface's width.
    float blotSpeed = 1;

    void SetBlotTexture(std::shared_ptr<Engine::Texture> texture) { blotTexture = std::move(texture); }
    /// With the next step a new one lies there; of several the last.
    void DrawBlotRequest(const Base::Rect& place) { wanted = place; }
    /// Once a frame.
    void CheckRefresh(DrawableSurface& surface, float seconds);

    void Describe(Base::Fields& f) { FIELDS(f, spreadingBlotsShader, spreadingMaterial, minimalDelay, blotSpeed); }

private:
    std::shared_ptr<Engine::Texture> blotTexture;
    std::optional<Base::Rect> wanted;
    float refreshTimer = 0;
};

} // namespace QuonMinigames::PaintingMinigames
