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
    number = (number ^ (number >> 30)) * 0xBF58'476D'1CE4'E5B9;
    number = (number ^ (number >> 27)) * 0x94D0'49BB'1331'11EB;
    return number ^ (number >> 31);
}

} // namespace

Random::Random(std::string_view seed) : state(StableHash(seed)) {}

Random::result_type Random::operator()() { return Mixed(state += 0x9E37'79B9'7F4A'7C15); }

float Random::Share() {
    constexpr std::uint32_t most = (1u << 24) - 1;
    return static_cast<float>((*this)() >> 40) / static_cast<float>(most);
}

float Random::Real(float from, float to) { return std::lerp(from, to, Share()); }

int Random::Whole(int from, int end) {
    if (end <= from) return from;
    const auto count = static_cast<std::uint64_t>(std::int64_t(end) - from);
    return static_cast<int>(from + static_cast<std::int64_t>(((*this)() >> 32) * count >> 32));
}

Vector2 Random::PointInCircle() {
    while (true) {
        const float x = Real(-1, 1), y = Real(-1, 1);
        if (x * x + y * y <= 1) return {x, y};
    }
}

Vector3 Random::PointInSphere() {
    while (true) {
        const float x = Real(-1, 1), y = Real(-1, 1), z = Real(-1, 1);
        if (x * x + y * y + z * z <= 1) return {x, y, z};
    }
}

namespace {
std::mutex seedsAccess;
std::optional<Random> repeatedSeeds;
} // namespace

std::uint64_t FreshSeed() {
    const std::lock_guard lock(seedsAccess);
    if (repeatedSeeds) return (*repeatedSeeds)();
    std::random_device any;
    const std::uint64_t half = any();
    return half << 32 | any();
}

void RepeatSeeds(std::uint64_t first) {
    const std::lock_guard lock(seedsAccess);
    repeatedSeeds = Random(first);
}

float Noise(float x, float y) {
    // Perlin noise: each corner of the grid has a slope. None of them is parallel to an axis, so that the noise is not
    // flat along the axes.
    constexpr float a = 0.92387953f, b = 0.38268343f;
    constexpr Vector2 slopes[] = {{a, b}, {b, a}, {-b, a}, {-a, b}, {-a, -b}, {-b, -a}, {b, -a}, {a, -b}};
    const float left = std::floor(x), below = std::floor(y);
    const Vector2 inside(x - left, y - below);

    const auto height = [&](int right, int up) {
        const auto column = static_cast<std::uint32_t>(Truncate(left)) + static_cast<std::uint32_t>(right);
        const auto row = static_cast<std::uint32_t>(Truncate(below)) + static_cast<std::uint32_t>(up);
        const auto slope = slopes[Mixed(std::uint64_t(column) << 32 | row) % 8];
        return Dot(slope, inside - Vector2(static_cast<float>(right), static_cast<float>(up)));
    };
    const auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const float across = fade(inside.x);
    const float value =
        Mix(Mix(height(0, 0), height(1, 0), across), Mix(height(0, 1), height(1, 1), across), fade(inside.y));
    constexpr float highest = 0.70710678f;
    return Clamp01(0.5f + value / (2 * highest));
}

} // namespace Base
