/*
 * Draws repeatable numbers from a ring of 98 bytes that the seed fills. Every draw goes through
 * GetByte(), so a sequence repeats only if the same methods are called in the same order.
 * Regenerate() passes over many numbers first, so the results begin far from the seed.
 */
#include "minigames/repair/Randomizer.h"

#include <cstdlib>

namespace Minigames::Screws {

using Base::Vector3;

Randomizer::Randomizer(std::int32_t data, bool andRegenerate) {
    const auto bits = static_cast<std::uint32_t>(data);
    const char bytes[] = {char(bits >> 24), char(bits >> 16), char(bits >> 8), char(bits)};
    Init({bytes, sizeof bytes}, andRegenerate);
}

void Randomizer::Init(std::string_view data, bool andRegenerate) {
    for (std::size_t i = 0; i < numbers.size() && !data.empty(); ++i)
        numbers[i] = static_cast<std::uint8_t>(data[i % data.size()]);
    if (andRegenerate) Regenerate();
}

void Randomizer::Regenerate() {
    int passed = 2345;
    // Three drawn bytes add at most 765, so 2345 to 3110 numbers are passed over.
    for (int i = 0; i < 3; ++i) passed += GetByte();
    while (passed-- > 0) GetByte();
}

std::uint8_t Randomizer::GetByte() {
    const auto before = [this](int lag) { return int(numbers[std::size_t((step + Size - lag) % Size)]); };
    int next = before(LongLag) - before(ShortLag);
    // Negative differences move up by one before the cast: 3 - 5 gives -2, then -1, which becomes
    // 255.
    if (next < 0) ++next;
    const auto drawn = static_cast<std::uint8_t>(next);
    numbers[std::size_t(step)] = drawn;
    step = (step + 1) % Size;
    return drawn;
}

std::int32_t Randomizer::GetInt() {
    std::uint32_t bits = 0;
    for (int i = 0; i < 4; ++i) bits = bits << 8 | GetByte();
    return static_cast<std::int32_t>(bits);
}

std::int32_t Randomizer::GetInt(std::int32_t min, std::int32_t max) {
    std::int64_t bits = 0;
    // Three bytes give 0 to 16,777,215, so a wider range is not covered up to `max`.
    for (int i = 0; i < 3; ++i) bits = bits << 8 | GetByte();
    return static_cast<std::int32_t>(min + bits % (std::int64_t(max) - min + 1));
}

std::int32_t Randomizer::GetInt(std::int32_t max) {
    // Taken in 64 bits, as the lowest 32-bit number has no positive counterpart.
    return static_cast<std::int32_t>(std::abs(std::int64_t(GetInt())) % (std::int64_t(max) + 1));
}

float Randomizer::GetFloat01() { return float(std::abs(std::int64_t(GetInt())) % 1'000'000) / 999'999; }

float Randomizer::GetFloat() {
    const auto above = float(GetInt());
    return above / float(GetInt());
}

Vector3 Randomizer::GetUnitVector() {
    const float x = GetFloat01(), y = GetFloat01(), z = GetFloat01();
    return {x, y, z};
}

Vector3 Randomizer::GetPointInSphere() {
    const Vector3 point = GetUnitVector() * 2 - Vector3::One;
    // The radius is drawn evenly, so points lie denser near the centre.
    const float radius = GetFloat01(), length = point.Length();
    return length > 0.00001f ? point / length * radius : Vector3::Zero;
}

std::string Randomizer::GetRandomSeed() {
    std::string seed;
    for (int i = 0; i < 3; ++i) seed += std::to_string(GetInt());
    return seed;
}

} // namespace Minigames::Screws
