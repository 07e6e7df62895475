#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// Returns the number of a layer, or -1 for an unknown name. Objects are on one of 32 layers, some of which have names:
/// "Default", "UI", "Mask".
int ObjectLayerOf(std::string_view name);

/// Returns `given`, or, if `given` is 0, the first layer without a name. For objects that show what other cameras have
/// drawn.
int LayerForPictures(int given);

/// Set of layers, one bit for each.
class LayerSet {
public:
    static constexpr std::uint32_t All = 0xFFFFFFFF;

    constexpr LayerSet() = default;
    constexpr LayerSet(std::uint32_t bits) : bits(bits) {}
    constexpr operator std::uint32_t() const { return bits; }

    constexpr LayerSet& operator&=(std::uint32_t other) { return *this = bits & other; }
    constexpr LayerSet& operator|=(std::uint32_t other) { return *this = bits | other; }

    constexpr bool Has(int layer) const { return bits >> layer & 1; }

    /// Returns the names, or the numbers of layers without a name: "Default, UI, 27", or "All".
    std::string ToText() const;
    static std::optional<LayerSet> FromText(std::string_view text);

private:
    std::uint32_t bits = 0;
};

} // namespace Engine
