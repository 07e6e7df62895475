#pragma once

#include "base/Math.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace ZephOnline {

/// Chance that a server can follow, and that keeps the looks which designers have chosen by their seed: the same seed
/// gives the same bytes everywhere. The game's own chance is a Base::Random.
class Randomizer {
public:
    // Seeds that lie close to each other begin alike, unless they are regenerated. A text has to be one of single
    // bytes, and not empty.
    explicit Randomizer(std::int32_t seed, bool regenerate = false);
    explicit Randomizer(std::int64_t seed, bool regenerate = false);
    explicit Randomizer(std::string_view seed, bool regenerate = false);

    std::uint8_t GetByte();
    std::int32_t GetInt();
    /// From 0, or another number, up to and with this one.
    std::int32_t GetInt(std::int32_t max);
    std::int32_t GetInt(std::int32_t min, std::int32_t max);
    /// Any number, mostly a small one.
    float GetFloat();
    float GetFloat(float min, float max) { return min + (max - min) * GetFloat01(); }
    float GetFloat01();
    bool GetBool() { return GetByte() < 127; }
    bool GetChancedBool(float chance) { return chance * 256 > float(GetByte()); }
    /// In a cube from 0 to 1, whatever its length.
    Base::Vector3 GetUnitVector();
    Base::Vector3 GetPointInSphere();
    /// For another one.
    std::string GetRandomSeed();

private:
    void Init(std::string_view seed, bool regenerate);

    std::array<std::uint8_t, 98> state;
    std::size_t step = 0;
};

} // namespace ZephOnline
