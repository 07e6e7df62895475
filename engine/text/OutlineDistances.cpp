#include "engine/text/OutlineDistances.h"

#include "base/Math.h"

#include <algorithm>
#include <cmath>

namespace Engine {

using Base::Vector2;

namespace {

class Distances {
public:
    Distances(const LetterPicture& letter, int spread)
        : width(letter.width + 2 * spread), height(letter.height + 2 * spread), spread(spread),
          pixels(static_cast<std::size_t>(width * height)) {
        for (int y = 0; y < letter.height; ++y)
            for (int x = 0; x < letter.width; ++x)
                At(x + spread, y + spread).cover = letter.cover[y * letter.pitch + x] / 256.0f;
        for (int y = 1; y < height - 1; ++y)
            for (int x = 1; x < width - 1; ++x)
                if (IsAtOutline(x, y)) FindOutline(x, y);
        Spill(0, height, 1);
        Spill(height - 1, -1, -1);
    }

    std::vector<std::uint8_t> ToBytes() const {
        std::vector<std::uint8_t> bytes;
        bytes.reserve(pixels.size());
        for (const Pixel& pixel : pixels) {
            const float away = std::min(std::sqrt(pixel.squared) / static_cast<float>(spread), 1.0f);
            const int share = static_cast<int>(away * 128);
            bytes.push_back(static_cast<std::uint8_t>(pixel.cover < 0.5f ? 128 - share : 127 + std::max(share, 1)));
        }
        return bytes;
    }

private:
    static constexpr float Unknown = 1e9f;
    struct Pixel {
        float cover = 0;         // part that the letter covers, 0 to 1
        Vector2 way;             // from here to the outline
        float squared = Unknown; // length of `way`, squared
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

    /// Finds the way to the outline: the pixels around say in which direction, and the pixel's own cover how far.
    void FindOutline(int x, int y) {
        constexpr float root = 1.41421356f;
        const auto cover = [&](int right, int down) { return At(x + right, y + down).cover; };
        const Vector2 slope{
            cover(1, -1) + cover(1, 0) * root + cover(1, 1) - cover(-1, -1) - cover(-1, 0) * root - cover(-1, 1),
            cover(-1, 1) + cover(0, 1) * root + cover(1, 1) - cover(-1, -1) - cover(0, -1) * root - cover(1, -1)};
        Pixel& pixel = At(x, y);
        pixel.squared = 0;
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
        pixel.way = ahead * distance;
        pixel.squared = distance * distance;
    }

    /// Passes ways on row by row: each pixel takes the one by a neighbour if that is shorter than its own.
    void Spill(int first, int end, int step) {
        const auto ask = [&](int x, int y, int right, int down) {
            if (x + right < 0 || x + right >= width || y + down < 0 || y + down >= height) return;
            const Pixel& other = At(x + right, y + down);
            if (other.squared == Unknown) return;
            const Vector2 way = other.way + Vector2(static_cast<float>(right), static_cast<float>(down));
            const float squared = way.x * way.x + way.y * way.y;
            Pixel& pixel = At(x, y);
            if (squared < pixel.squared) pixel.way = way, pixel.squared = squared;
        };
        for (int y = first; y != end; y += step) {
            for (int x = 0; x < width; ++x) {
                for (const int right : {-1, 0, 1}) ask(x, y, right, -step);
                ask(x, y, -1, 0);
            }
            for (int x = width - 1; x >= 0; --x) ask(x, y, 1, 0);
        }
    }

    const int width, height, spread;
    std::vector<Pixel> pixels;
};

} // namespace

std::vector<std::uint8_t> OutlineDistances(const LetterPicture& letter, int spread) {
    return Distances(letter, spread).ToBytes();
}

} // namespace Engine
