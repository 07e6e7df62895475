#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "engine/drawing/View.h"

#include <optional>

namespace Engine {

class Painter;

/// Whether a mesh throws a shadow. With ShadowsOnly the mesh itself is invisible.
enum class ShadowCasting : std::uint8_t { Off, On, ShadowsOnly };
ENUM_NAMES(ShadowCasting, Off, On, ShadowsOnly);

/// How a mesh takes part in shadows.
struct Shadowing {
    ShadowCasting casts = ShadowCasting::Off;
    bool receives = false;
};

/// Shadows that meshes throw on each other. The light comes from the shader value "_LightDirection".
struct ShadowSettings {
    enum class Quality : std::uint8_t { None, Hard, Soft };
    friend ENUM_NAMES(Quality, None, Hard, Soft);
    enum class Resolution : std::uint8_t { Low, Medium, High, VeryHigh };
    friend ENUM_NAMES(Resolution, Low, Medium, High, VeryHigh);

    /// With None, shadows cost neither time nor memory.
    Quality ShadowQuality = Quality::None;
    /// Low resolutions have softer edges.
    Resolution ShadowResolution = Resolution::High;
    /// Distance from the camera, in units, at which shadows have faded out.
    float ShadowDistance = 50;
    /// How much of the light a shadow takes away, from 0 to 1.
    float ShadowStrength = 1;

    /// Width and height of the shadow map in pixels.
    int Side() const { return 256 << static_cast<int>(ShadowResolution); }
    void Describe(Base::Fields& f) { FIELDS(f, ShadowQuality, ShadowResolution, ShadowDistance, ShadowStrength); }
};

/// Returns a view from the light that just contains the meshes that throw a shadow and are within the ShadowDistance.
/// Meshes behind them still get their shadows. Empty if there is no such mesh.
std::optional<View> ViewOfLamp(const Painter& painter, Base::Vector3 toLamp, const ShadowSettings& settings);

} // namespace Engine
