/*
 * Generates random numbers by stepping a 64-bit counter and hashing it. The other methods of
 * Random draw from operator(), so each call advances the shared state, and changing how many
 * numbers a method draws changes all that follow for a seed. FreshSeed() and Noise() build on the
 * same hash.
 */
#include "base/Random.h"

#include "base/Numbers.h"
#include "base/Text.h"

#include <mutex>
#include <optional>
#include <random>

namespace Base {

namespace {

/// Hash that lets every bit of the number influence all bits of the result.
std::uint64_t Mixed(std::uint64_t number) {
    // Each step can be undone, so different numbers give different results.
    number = (number ^ (number >> 30)) * 0xBF58'476D'1CE4'E5B9;
    number = (number ^ (number >> 27)) * 0x94D0'49BB'1331'11EB;
    return number ^ (number >> 31);
}

} // namespace

Random::Random(std::string_view seed) : state(StableHash(seed)) {}

// The step is odd, so the state visits all 64-bit values before it repeats.
Random::result_type Random::operator()() { return Mixed(state += 0x9E37'79B9'7F4A'7C15); }

float Random::Fraction() {
    constexpr std::uint32_t maxValue = (1u << 24) - 1;
    // The top 24 bits fit a float exactly. Dividing by the largest of them makes 1 reachable.
    return static_cast<float>((*this)() >> 40) / static_cast<float>(maxValue);
}

float Random::Float(float from, float to) { return std::lerp(from, to, Fraction()); }

int Random::Integer(int from, int end) {
    if (end <= from) return from;
    const auto count = static_cast<std::uint64_t>(std::int64_t(end) - from);
    // Scales 32 random bits to the range. From 10 to 16, count is 6, and the middle value 2^31
    // gives 3, thus 13.
    return static_cast<int>(from + static_cast<std::int64_t>(((*this)() >> 32) * count >> 32));
}

// Draws from the square until a point lies in the circle, which keeps the points evenly spread.
Vector2 Random::PointInCircle() {
    while (true) {
        const float x = Float(-1, 1), y = Float(-1, 1);
        if (x * x + y * y <= 1) return {x, y};
    }
}

Vector3 Random::PointInSphere() {
    while (true) {
        const float x = Float(-1, 1), y = Float(-1, 1), z = Float(-1, 1);
        if (x * x + y * y + z * z <= 1) return {x, y, z};
    }
}

namespace {
// Guards `repeatedSeeds`, whose state changes with each seed drawn.
std::mutex seedMutex;
std::optional<Random> repeatedSeeds;
} // namespace

std::uint64_t FreshSeed() {
    const std::lock_guard lock(seedMutex);
    if (repeatedSeeds) return (*repeatedSeeds)();
    std::random_device device;
    const std::uint64_t highBits = device();
    return highBits << 32 | device();
}

void RepeatSeeds(std::uint64_t first) {
    const std::lock_guard lock(seedMutex);
    repeatedSeeds = Random(first);
}

float Noise(float x, float y) {
    // Perlin noise: each corner of the grid has a slope. None of them is parallel to an axis, so that the noise is not
    // flat along the axes.
    constexpr float a = 0.92387953f, b = 0.38268343f;
    constexpr Vector2 slopes[] = {{a, b}, {b, a}, {-b, a}, {-a, b}, {-a, -b}, {-b, -a}, {b, -a}, {a, -b}};
    // floor() also works below zero: -0.25 lies in cell -1, at 0.75.
    const float cellX = std::floor(x), cellY = std::floor(y);
    const Vector2 inCell(x - cellX, y - cellY);

    const auto cornerHeight = [&](int dx, int dy) {
        // Unsigned, so that the column after the largest int wraps instead of overflowing.
        const auto column = static_cast<std::uint32_t>(Truncate(cellX)) + static_cast<std::uint32_t>(dx);
        const auto row = static_cast<std::uint32_t>(Truncate(cellY)) + static_cast<std::uint32_t>(dy);
        // Depends only on the corner, so neighbouring cells agree on its slope and the noise has
        // no seams.
        const auto slope = slopes[Mixed(std::uint64_t(column) << 32 | row) % 8];
        return Dot(slope, inCell - Vector2(static_cast<float>(dx), static_cast<float>(dy)));
    };
    // Flat at 0 and 1, which hides the cell borders.
    const auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const float weightX = fade(inCell.x);
    const float value = Mix(Mix(cornerHeight(0, 0), cornerHeight(1, 0), weightX),
                            Mix(cornerHeight(0, 1), cornerHeight(1, 1), weightX), fade(inCell.y));
    constexpr float maxHeight = 0.70710678f;
    return Clamp01(0.5f + value / (2 * maxHeight));
}

} // namespace Base
