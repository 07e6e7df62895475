/*
 * Computes two kinds of smooth gradient noise. The functions of PerlinNoise3D keep no state: they
 * hash the corners of a cell through a fixed table and blend them recursively, one axis per level,
 * so that the same code serves one, two and three dimensions. PerlinNoise draws its gradients into
 * a grid instead, which Prewarm() must fill before a value can be read; the constructor does that
 * with seed 0. Both kinds blend with the same curve.
 */
#include "minigames/framework/PerlinNoise.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/drawing/Texture.h"

#include <cmath>

namespace QuonMinigames {

using Base::Mix;
using Base::Vector2;

namespace {

/// The usual permutation for this kind of noise: each number from 0 to 255 once.
constexpr std::uint8_t perm[] = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,  69,  142,
    8,   99,  37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,  94,  252, 219, 203,
    117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136, 171, 168, 68,  175, 74,  165,
    71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122, 60,  211, 133, 230, 220, 105, 92,  41,
    55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161, 1,   216, 80,  73,  209, 76,  132, 187, 208, 89,
    18,  169, 200, 196, 135, 130, 116, 188, 159, 86,  164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250,
    124, 123, 5,   202, 38,  147, 118, 126, 255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189,
    28,  42,  223, 183, 170, 213, 119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,
    129, 22,  39,  253, 19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,
    242, 193, 238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,
    181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,  222, 114,
    67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};
static_assert(std::size(perm) == 256);

// Runs from 0 to 1 and is flat at both ends, so that neighbouring cells join without a crease.
// Halfway it gives 0.125 * (0.5 * (3 - 15) + 10) = 0.5.
float Fade(float t) { return t * t * t * (t * (t * 6 - 15) + 10); }

/// Returns the height of a corner's gradient at the given offset from this corner.
float Slope(int hash, const float* offset, int axes) {
    float u = offset[0], v = axes > 1 ? offset[1] : 0;
    if (axes == 3) { // one of twelve directions
        // Sixteen hashes share the twelve directions, so four of these occur twice: 12 gives y + x
        // like 0, and 14 gives y - x like 1.
        hash &= 15;
        u = offset[hash < 8 ? 0 : 1];
        v = offset[hash < 4 ? 1 : hash == 12 || hash == 14 ? 0 : 2];
    }
    return (hash & 1 ? -u : u) + (hash & 2 ? -v : v);
}

/// Interpolates between the corners of the cell around `p`, axis by axis.
float Blend(const float* p, float* offset, int hash, int axis, int axes) {
    if (axis == axes) return Slope(hash, offset, axes);
    // Rounding down, not towards zero, keeps `inside` from 0 to 1 for negative points too: -0.25
    // is in cell -1, at 0.75.
    const float cell = std::floor(p[axis]), inside = p[axis] - cell;
    const auto corner = [&](int next) {
        // All levels share `offset`. Each call sets the entry of its own axis before it goes
        // deeper, so Slope() gets the offset from the right corner.
        offset[axis] = inside - float(next);
        // The mask keeps the index inside the table for negative cells too: -1 & 255 is 255. It
        // also repeats the pattern every 256 cells.
        return Blend(p, offset, perm[(hash + Base::Truncate(cell) + next) & 255], axis + 1, axes);
    };
    const float start = corner(0);
    return Mix(start, corner(1), Fade(inside));
}

template <std::size_t axes>
float At(const float (&p)[axes]) {
    float offset[axes];
    return Blend(p, offset, 0, 0, axes);
}

} // namespace

float PerlinNoise3D::Noise(float x) { return At({x}); }
float PerlinNoise3D::Noise(float x, float y) { return At({x, y}); }
float PerlinNoise3D::Noise(float x, float y, float z) { return At({x, y, z}); }

void PerlinNoise::Prewarm(int seed) {
    constexpr Vector2 availableGradients[] = {{1, 0}, {-1, 0}, {0, 1}}; // none points down
    Base::Random random{std::uint64_t(seed)};
    grid.clear();
    for (int i = 0; i < details * details; ++i) grid.push_back(availableGradients[random.Integer(0, 3)]);
}

float PerlinNoise::Generate(float coordx, float coordy) const {
    const float x = coordx * float(details) / float(width), y = coordy * float(details) / float(height);
    // With a width of 64 and 4 details, pixel 24 is at x = 1.5: cell 1, halfway. Coordinates must
    // not be negative, because the cell becomes an index.
    const int cellX = Base::Truncate(x), cellY = Base::Truncate(y);
    const Vector2 inside(x - float(cellX), y - float(cellY));
    const auto corner = [&](int dx, int dy) {
        // The modulo lets the last cell share its far corners with the first one, so that opposite
        // edges of the picture match.
        return Base::Dot(grid[std::size_t((cellX + dx) % details * details + (cellY + dy) % details)],
                         inside - Vector2(float(dx), float(dy)));
    };
    const float u = Fade(inside.x);
    // The gradients have length 1 and point along an axis, so the blend stays within -1 and 1 and
    // the result within 0 and 1.
    return (Mix(Mix(corner(0, 0), corner(1, 0), u), Mix(corner(0, 1), corner(1, 1), u), Fade(inside.y)) + 1) / 2;
}

std::vector<std::vector<float>> PerlinNoise::Generate() const {
    std::vector<std::vector<float>> values(static_cast<std::size_t>(width));
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) values[std::size_t(x)].push_back(Generate(float(x), float(y)));
    return values;
}

std::shared_ptr<Engine::Texture> PerlinNoise::GenerateTexture2D() const {
    auto texture = std::make_shared<Engine::Texture>(width, height);
    auto pixel = texture->ChangePixels().begin();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x, pixel += 4) {
            std::fill_n(pixel, 3, std::uint8_t(Base::Round(Generate(float(x), float(y)) * 255)));
            pixel[3] = 255;
        }
    return texture;
}

} // namespace QuonMinigames
