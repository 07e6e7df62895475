#pragma once

#include "base/Math.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Minigames::Screws {

/// Chance that is the same on every device and in every version: what designers have chosen by its seed keeps its
/// looks. Each number is the difference of two earlier ones.
class Randomizer {
public:
    explicit Randomizer(std::int32_t data, bool andRegenerate = true);
    /// An empty seed counts as one zero.
    explicit Randomizer(std::string_view data, bool andRegenerate = true) { Init(data, andRegenerate); }

    std::uint8_t GetByte();
    std::int32_t GetInt();
    /// Both ends included.
    std::int32_t GetInt(std::int32_t min, std::int32_t max);
    std::int32_t GetInt(std::int32_t max);
    /// Both ends included.
    float GetFloat01();
    float GetFloat(float min, float max) { return (max - min) * GetFloat01() + min; }
    /// One by another: most are near 1, some are very large.
    float GetFloat();
    bool GetBool() { return GetByte() < 127; }
    bool GetChancedBool(float chance) { return chance * 256 > float(GetByte()); }
    /// Each part from 0 to 1.
    Base::Vector3 GetUnitVector();
    Base::Vector3 GetPointInSphere();
    std::string GetRandomSeed();

private:
    static constexpr int LongLag = 97, ShortLag = 33, Size = LongLag + 1;

    void Init(std::string_view data, bool andRegenerate);
    void Regenerate();

    std::array<std::uint8_t, Size> numbers{};
    int step = 0;
};

} // namespace Minigames::Screws
