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

/// Animation of red, green, blue or alpha. `curve` has the value over time, both from 0 to 1. Without a curve the
/// channel doesn't change.
struct ColorChannel {
    Base::Curve curve;
    bool multiply = false; // the curve is multiplied with the initial value

    float At(float progress, float initial) const;
    void Describe(Base::Fields& f);
};

struct ColorAnimationSettings {
    int duration = 1000; // milliseconds
    ColorChannel r, g, b, a;

    Base::Color At(float progress, Base::Color initial) const;
    void Describe(Base::Fields& f);
};

/// Animation of colours. OnCancel() restores them; it is called at the end, too.
class IShaderAnimation {
public:
    virtual ~IShaderAnimation() = default;
    virtual DeltaTime Duration() const = 0;
    virtual void Execute(Time time) = 0;
    virtual void OnCancel() = 0;
};

/// Returns the colour in which a renderer is drawn: its own, or else that of its material.
Base::Color ColorOf(Engine::Renderer& renderer);

/// Animates the colour of tile maps.
class TilemapRendererColorAnimation final : public IShaderAnimation {
public:
    /// At the end the renderers get `defaultColor`, or without it the colour that they had before.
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
