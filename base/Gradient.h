#pragma once

#include "base/Math.h"

#include <vector>

namespace Base {

/// Colours along a way from 0 to 1, with their alpha apart. Without keys it is plain white.
class Gradient {
public:
    static constexpr std::size_t MaxKeys = 8;

    /// The alpha of the colour is not used.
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

    /// In order of time.
    const std::vector<ColorKey>& Colors() const { return colors; }
    const std::vector<AlphaKey>& Alphas() const { return alphas; }

    friend bool operator==(const Gradient&, const Gradient&) = default;

private:
    std::vector<ColorKey> colors;
    std::vector<AlphaKey> alphas;
};

} // namespace Base
