#include "engine/text/OutlineDistances.h"

#include "base/Math.h"

#include <algorithm>
#include <cmath>

namespace Engine {

using Base::Vector2;

namespace {

class Distances {
public:
    Distances(const GlyphBitmap& glyph, int spread)
        : width(glyph.width + 2 * spread), height(glyph.height + 2 * spread), spread(spread),
          pixels(static_cast<std::size_t>(width * height)) {
        for (int y = 0; y < glyph.height; ++y)
            for (int x = 0; x < glyph.width; ++x)
                At(x + spread, y + spread).cover = glyph.cover[y * glyph.pitch + x] / 256.0f;
        for (int y = 1; y < height - 1; ++y)
            for (int x = 1; x < width - 1; ++x)
                if (IsAtOutline(x, y)) FindOutline(x, y);
        Propagate(0, height, 1);
        Propagate(height - 1, -1, -1);
    }

    std::vector<std::uint8_t> ToBytes() const {
        std::vector<std::uint8_t> bytes;
        bytes.reserve(pixels.size());
        for (const Pixel& pixel : pixels) {
            const float distance = std::min(std::sqrt(pixel.distanceSquared) / static_cast<float>(spread), 1.0f);
            const int level = static_cast<int>(distance * 128);
            bytes.push_back(static_cast<std::uint8_t>(pixel.cover < 0.5f ? 128 - level : 127 + std::max(level, 1)));
        }
        return bytes;
    }

private:
    static constexpr float Unknown = 1e9f;
    struct Pixel {
        float cover = 0; // part that the letter covers, 0 to 1
        Vector2 toOutline;
        float distanceSquared = Unknown;
    };
    Pixel& At(int x, int y) { return pixels[static_cast<std::size_t>(y * width + x)]; }

    /// True if the letter covers a part of the pixel, or all of it beside a pixel that it does not cover at all.
    bool IsAtOutline(int x, int y) {
        constexpr float full = 255 / 256.0f;
        const float cover = At(x, y).cover;
        if (cover < full) return cover > 0;
        for (int i = 0; i < 9; ++i)
            if (At(x + i % 3 - 1, y + i / 3 - 1).cover == 0) return true;
        return false;
    }

    /// Sets `toOutline`: the pixels around say in which direction the outline is, and the pixel's own cover how far.
    void FindOutline(int x, int y) {
        constexpr float sqrt2 = 1.41421356f;
        const auto cover = [&](int right, int down) { return At(x + right, y + down).cover; };
        const Vector2 slope{
            cover(1, -1) + cover(1, 0) * sqrt2 + cover(1, 1) - cover(-1, -1) - cover(-1, 0) * sqrt2 - cover(-1, 1),
            cover(-1, 1) + cover(0, 1) * sqrt2 + cover(1, 1) - cover(-1, -1) - cover(0, -1) * sqrt2 - cover(1, -1)};
        Pixel& pixel = At(x, y);
        pixel.distanceSquared = 0;
        const float length = slope.Length();
        if (length == 0) return;
        // The outline is taken for a straight line through a square: it cuts off a corner, runs from side to side, or
        // leaves a corner.
        const Vector2 ahead = slope / length;
        const float large = std::max(std::abs(ahead.x), std::abs(ahead.y));
        const float small = std::min(std::abs(ahead.x), std::abs(ahead.y));
        const float corner = small / large / 2;
        float distance = (0.5f - pixel.cover) * large;
        if (pixel.cover < corner) distance = (large + small) / 2 - std::sqrt(2 * large * small * pixel.cover);
        if (pixel.cover > 1 - corner) distance = std::sqrt(2 * large * small * (1 - pixel.cover)) - (large + small) / 2;
        pixel.toOutline = ahead * distance;
        pixel.distanceSquared = distance * distance;
    }

    /// Goes through the rows from `first` to `end`: each pixel takes over the outline point of a neighbour if that is
    /// nearer than its own.
    void Propagate(int first, int end, int step) {
        const auto takeFrom = [&](int x, int y, int right, int down) {
            if (x + right < 0 || x + right >= width || y + down < 0 || y + down >= height) return;
            const Pixel& other = At(x + right, y + down);
            if (other.distanceSquared == Unknown) return;
            const Vector2 candidate = other.toOutline + Vector2(static_cast<float>(right), static_cast<float>(down));
            const float candidateSquared = candidate.x * candidate.x + candidate.y * candidate.y;
            Pixel& pixel = At(x, y);
            if (candidateSquared < pixel.distanceSquared) {
                pixel.toOutline = candidate;
                pixel.distanceSquared = candidateSquared;
            }
        };
        for (int y = first; y != end; y += step) {
            for (int x = 0; x < width; ++x) {
                for (const int right : {-1, 0, 1}) takeFrom(x, y, right, -step);
                takeFrom(x, y, -1, 0);
            }
            for (int x = width - 1; x >= 0; --x) takeFrom(x, y, 1, 0);
        }
    }

    const int width, height, spread;
    std::vector<Pixel> pixels;
};

} // namespace

std::vector<std::uint8_t> OutlineDistances(const GlyphBitmap& glyph, int spread) {
    return Distances(glyph, spread).ToBytes();
}

} // namespace Engine
