#pragma once

#include "engine/drawing/Material.h"
#include "engine/scene/Component.h"
#include "minigames/painting/SpreadingBlots.h"

// Tools for testing stains, and for measuring how much of a surface is painted.
namespace QuonMinigames::PaintingMinigames {

/// Measures how much of a surface is painted.
class CalculatedFillTexture {
public:
    /// Paint that is thinner than `threshold` does not count. The shader must write painted parts into red, and all
    /// parts that can be painted into green.
    CalculatedFillTexture(const std::string& calculationShader, const DrawableSurface& fillingTexture, float threshold);

    /// Sets the area that counts: where `mask` is bright in one of the `channels`. Null = the whole surface.
    void SetMask(std::shared_ptr<Engine::Texture> mask, Base::Color channels = Base::Color::White);
    /// Must be called once a frame. The result is one frame late, so that nothing waits for the graphics device.
    void UpdateSelf();
    /// From 0 to 1.
    float Filling() const { return filling; }

private:
    const DrawableSurface& fillingTexture;
    DrawableSurface readback;
    Engine::Material material;
    bool hasReadback = false;
    float filling = 0;
};

/// Draws stains for tests. `visualizationMaterial` shows the surface on which they are drawn.
class SpreadingBlotsDemo final : public Engine::Component {
public:
    SpreadingBlots spreadingBlots;
    std::shared_ptr<Engine::Material> visualizationMaterial;
    std::shared_ptr<Engine::Texture> blotTexture;
    Base::Vector2 position, size; // relative to the surface, 0 to 1
    bool draw = false;            // draws one stain in the next frame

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
