#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// The layers of scene objects have numbers from 0 to 31, and some have names: "Default", "UI", "Mask". -1 for any
/// other.
int ObjectLayerOf(std::string_view name);

/// For what shows the pictures of other cameras: the layer that it was given, or else one that has no name.
int LayerForPictures(int given);

/// Some of the layers of scene objects, one bit for each.
class LayerSet {
public:
    static constexpr std::uint32_t All = 0xFFFFFFFF;

    constexpr LayerSet() = default;
    constexpr LayerSet(std::uint32_t bits) : bits(bits) {}
    constexpr operator std::uint32_t() const { return bits; }

    constexpr LayerSet& operator&=(std::uint32_t other) { return *this = bits & other; }
    constexpr LayerSet& operator|=(std::uint32_t other) { return *this = bits | other; }

    constexpr bool Has(int layer) const { return bits >> layer & 1; }

    /// "Default, UI, 27", or "All".
    std::string ToText() const;
    static std::optional<LayerSet> FromText(std::string_view text);

private:
    std::uint32_t bits = 0;
};

} // namespace Engine
