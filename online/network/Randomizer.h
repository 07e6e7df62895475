#pragma once

#include "base/Math.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace ZephOnline {

/// Random generator that servers can reproduce: the same seed always gives the same bytes. Also used for looks that
/// designers have chosen by their seed. For everything else, use Base::Random.
class Randomizer {
public:
    // Similar seeds begin with similar numbers, unless `regenerate` is set. A text must not be empty, and may only have
    // characters up to U+00FF.
    explicit Randomizer(std::int32_t seed, bool regenerate = false);
    explicit Randomizer(std::int64_t seed, bool regenerate = false);
    explicit Randomizer(std::string_view seed, bool regenerate = false);

    std::uint8_t GetByte();
    std::int32_t GetInt();
    /// Returns a number from 0 (or `min`) to `max`, both included.
    std::int32_t GetInt(std::int32_t max);
    std::int32_t GetInt(std::int32_t min, std::int32_t max);
    /// Returns any number. Most of them are small.
    float GetFloat();
    float GetFloat(float min, float max) { return min + (max - min) * GetFloat01(); }
    float GetFloat01();
    bool GetBool() { return GetByte() < 127; }
    bool GetChancedBool(float chance) { return chance * 256 > float(GetByte()); }
    /// Returns a point in a cube from 0 to 1. Its length is not 1.
    Base::Vector3 GetUnitVector();
    Base::Vector3 GetPointInSphere();
    /// Returns a seed for another Randomizer.
    std::string GetRandomSeed();

private:
    void Init(std::string_view seed, bool regenerate);

    std::array<std::uint8_t, 98> state;
    std::size_t step = 0;
};

} // namespace ZephOnline
