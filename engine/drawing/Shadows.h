#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "engine/drawing/View.h"

#include <optional>

namespace Engine {

class Painter;

/// Whether a body throws a shadow; it may do so without being seen itself.
enum class ShadowCasting : std::uint8_t { Off, On, ShadowsOnly };
ENUM_NAMES(ShadowCasting, Off, On, ShadowsOnly);

/// What a body does with the light of the lamp.
struct Shadowing {
    ShadowCasting casts = ShadowCasting::Off;
    bool receives = false;
};

/// The shadows that bodies throw on each other in the light that comes from "_LightDirection".
struct ShadowSettings {
    enum class Quality : std::uint8_t { None, Hard, Soft };
    friend ENUM_NAMES(Quality, None, Hard, Soft);
    enum class Resolution : std::uint8_t { Low, Medium, High, VeryHigh };
    friend ENUM_NAMES(Resolution, Low, Medium, High, VeryHigh);

    /// Without any, nothing is measured, kept or drawn for them.
    Quality ShadowQuality = Quality::None;
    /// The fewer pixels, the softer their edges.
    Resolution ShadowResolution = Resolution::High;
    /// So far from the eye they have faded away, in units.
    float ShadowDistance = 50;
    /// How much of the lamp's light they take.
    float ShadowStrength = 1;

    /// Of the picture that the lamp has of the bodies, in pixels.
    int Side() const { return 256 << static_cast<int>(ShadowResolution); }
    void Describe(Base::Fields& f) { FIELDS(f, ShadowQuality, ShadowResolution, ShadowDistance, ShadowStrength); }
};

/// What the lamp has to see: all that throws a shadow, and no more. What lies behind it gets its shadows, too. None
/// when nothing throws one.
std::optional<View> ViewOfLamp(const Painter& painter, Base::Vector3 toLamp, const ShadowSettings& settings);

} // namespace Engine
