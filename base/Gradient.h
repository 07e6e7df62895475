#pragma once

#include "base/Math.h"

#include <vector>

namespace Base {

/// Colour gradient from 0 to 1, with separate keys for colour and alpha. Without keys it is opaque white.
class Gradient {
public:
    static constexpr std::size_t MaxKeys = 8;

    /// The alpha of `color` is ignored.
    struct ColorKey {
        Color color;
        float time = 0;
        friend bool operator==(const ColorKey&, const ColorKey&) = default;
    };
    struct AlphaKey {
        float alpha = 1;
        float time = 0;
        friend bool operator==(const AlphaKey&, const AlphaKey&) = default;
    };

    Gradient() = default;
    Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas);

    Color At(float time) const;

    /// Sorted by time.
    const std::vector<ColorKey>& Colors() const { return colors; }
    const std::vector<AlphaKey>& Alphas() const { return alphas; }

    friend bool operator==(const Gradient&, const Gradient&) = default;

private:
    std::vector<ColorKey> colors;
    std::vector<AlphaKey> alphas;
};

} // namespace Base
