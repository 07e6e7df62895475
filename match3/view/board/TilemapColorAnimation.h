#pragma once

#include "base/Curve.h"
#include "base/Math.h"
#include "engine/scene/Ref.h"
#include "puzzle/values/Time.h"

#include <optional>
#include <vector>

namespace Base {
class Fields;
}
namespace Engine {
class Renderer;
}

namespace Puzzle::Match3 {

/// Red, green, blue or alpha over time, from 0 to 1. Without a curve it stays.
struct ColorChannel {
    Base::Curve curve;
    bool multiply = false; // the colour that was there before

    float At(float share, float initial) const;
    void Describe(Base::Fields& f);
};

struct ColorAnimationSettings {
    int duration = 1000; // milliseconds
    ColorChannel r, g, b, a;

    Base::Color At(float share, Base::Color initial) const;
    void Describe(Base::Fields& f);
};

/// Changes colours for a while, and then gives them back.
class IShaderAnimation {
public:
    virtual ~IShaderAnimation() = default;
    virtual DeltaTime Duration() const = 0;
    virtual void Execute(Time time) = 0;
    virtual void OnCancel() = 0;
};

/// In which a renderer is drawn: its own colour, or that of its material.
Base::Color ColorOf(Engine::Renderer& renderer);

/// Changes the colour of whole surfaces of tiles for a while.
class TilemapRendererColorAnimation final : public IShaderAnimation {
public:
    /// Afterwards they have the default colour, or else the one from before.
    TilemapRendererColorAnimation(const ColorAnimationSettings& settings,
                                  const std::vector<Engine::Renderer*>& renderers,
                                  std::optional<Base::Color> defaultColor = std::nullopt);

    DeltaTime Duration() const override { return DeltaTime(settings.duration); }
    void Execute(Time time) override;
    void OnCancel() override;

private:
    struct Colored {
        Engine::Ref<Engine::Renderer> renderer;
        Base::Color initial;
    };

    const ColorAnimationSettings settings;
    std::vector<Colored> renderers;
    const std::optional<Base::Color> defaultColor;
};

} // namespace Puzzle::Match3
