#pragma once

#include "base/Fields.h"
#include "engine/drawing/Texture.h"
#include "minigames/painting/DrawableSurface.h"

#include <optional>

namespace QuonMinigames::PaintingMinigames {

/// Lets stains on a surface grow, step by step.
class SpreadingBlots {
public:
    /// Shader for a step: stains grow, and a new one can appear. `content/shaders/Spread.glsl` explains its inputs.
    std::string spreadingBlotsShader = "Spread";
    /// Replaces this shader. Can be null.
    std::shared_ptr<Engine::Material> spreadingMaterial;
    /// Least time between two steps, in seconds.
    float minimalDelay = 0.018f;
    /// How far the stains grow in a second, in hundredths of the surface's width.
    float blotSpeed = 1;

    void SetBlotTexture(std::shared_ptr<Engine::Texture> texture) { blotTexture = std::move(texture); }
    /// Adds a stain with the next step. Only the last request before that counts.
    void DrawBlotRequest(const Base::Rect& rect) { requestedBlot = rect; }
    /// Must be called once a frame.
    void CheckRefresh(DrawableSurface& surface, float seconds);

    void Describe(Base::Fields& f) { FIELDS(f, spreadingBlotsShader, spreadingMaterial, minimalDelay, blotSpeed); }

private:
    std::shared_ptr<Engine::Texture> blotTexture;
    std::optional<Base::Rect> requestedBlot;
    float refreshTimer = 0;
};

} // namespace QuonMinigames::PaintingMinigames
