#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Component.h"
#include "minigames/painting/DrawableSurface.h"

#include <optional>

namespace QuonMinigames::PaintingMinigames {

/// Lets stains on a surface grow, a little with each step.
class SpreadingBlots {
public:
    /// Makes a step: stains grow, and a new one may fall. `content/shaders/Spread.glsl` says what such a shader is
    /// told.
    std::string spreadingBlotsShader = "Spread";
    /// Seconds from step to step: no more often than the eye needs it.
    float minimalDelay = 0.018f;
    /// How far they grow in a second, in hundredths of the surface's width.
    float blotSpeed = 1;

    void SetBlotTexture(std::shared_ptr<Engine::Texture> texture) { blotTexture = std::move(texture); }
    /// With the next step a new one lies there; of several the last.
    void DrawBlotRequest(const Base::Rect& place) { wanted = place; }
    /// Once a frame.
    void CheckRefresh(DrawableSurface& surface, float seconds);

    void Describe(Base::Fields& f) { FIELDS(f, spreadingBlotsShader, minimalDelay, blotSpeed); }

private:
    std::shared_ptr<Engine::Texture> blotTexture;
    std::optional<Base::Rect> wanted;
    float refreshTimer = 0;
};

/// Measures how much of a surface is painted.
class CalculatedFillTexture {
public:
    /// Paint that is thinner than the threshold does not count. The shader puts what is painted into red, and what
    /// could be into green.
    CalculatedFillTexture(const std::string& calculationShader, const DrawableSurface& fillingTexture, float threshold);

    /// Only what is bright in these of its colours counts. None: everything.
    void SetMask(std::shared_ptr<Engine::Texture> mask, Base::Color channels = Base::Color::White);
    /// Once a frame. Each answer comes a frame late, so that nobody waits for the device.
    void UpdateSelf();
    /// From 0 to 1.
    float Filling() const { return filling; }

private:
    const DrawableSurface& fillingTexture;
    DrawableSurface reading;
    Engine::Material material;
    bool isRead = false;
    float filling = 0;
};

/// For designers: lets them try stains on a surface that a material of theirs shows.
class SpreadingBlotsDemo final : public Engine::Component {
public:
    SpreadingBlots spreadingBlots;
    std::shared_ptr<Engine::Material> visualizationMaterial;
    std::shared_ptr<Engine::Texture> blotTexture;
    Base::Vector2 position, size; // in shares of the surface
    bool draw = false;            // one stain, now

    void Describe(Base::Fields& f) override {
        FIELDS(f, spreadingBlots, visualizationMaterial, blotTexture, position, size, draw);
    }

protected:
    void Created() override;
    void Update() override;

private:
    std::optional<DrawableSurface> surface;
};

} // namespace QuonMinigames::PaintingMinigames
