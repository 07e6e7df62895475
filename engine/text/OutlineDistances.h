#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

/// Picture of a letter: how much of each pixel it covers, row by row. A row has `pitch` bytes.
struct GlyphBitmap {
    const std::uint8_t* cover;
    int width, height, pitch;
};

/// Returns how far each pixel is from the letter's outline: 128 is the outline itself, more is inside. Pixels that are
/// `spread` or more away have the extreme values. The result is larger than the letter by `spread` on each side.
std::vector<std::uint8_t> OutlineDistances(const GlyphBitmap& glyph, int spread);

} // namespace Engine
