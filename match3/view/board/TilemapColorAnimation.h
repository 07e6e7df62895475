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

/// Changes the colour of whole surfaces of tiles for a while.
class TilemapRendererColorAnimation {
public:
    /// Afterwards they have the default colour, or else the one from before.
    TilemapRendererColorAnimation(const ColorAnimationSettings& settings,
                                  const std::vector<Engine::Renderer*>& renderers,
                                  std::optional<Base::Color> defaultColor = std::nullopt);

    DeltaTime Duration() const { return DeltaTime(settings.duration); }
    void Execute(Time time);
    void OnCancel();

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
