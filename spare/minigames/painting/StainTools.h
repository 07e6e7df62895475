#pragma once

#include "engine/drawing/Material.h"
#include "engine/scene/Component.h"
#include "minigames/painting/SpreadingBlots.h"

/// For designers who try stains, and for crafts that want to know how much is painted.
namespace QuonMinigames::PaintingMinigames {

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

/// Shows stains on a surface that a material of theirs shows.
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
