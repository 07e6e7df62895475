/*
 * Produces a repeatable stream of bytes from a ring of 98 bytes that the seed fills. GetByte makes
 * the next byte from two older ones and writes it back into the ring; the other draws are built
 * from such bytes. A change to the number or order of draws therefore changes the results that
 * follow for the same seed.
 */
#include "online/network/Randomizer.h"

#include "base/Text.h"

#include <cmath>
#include <stdexcept>

namespace ZephOnline {

/// Returns the bytes of a number, the most significant one first.
template <class Number>
static std::string BytesOf(Number number) {
    std::string bytes;
    for (int shift = 8 * int(sizeof(Number)) - 8; shift >= 0; shift -= 8) bytes += static_cast<char>(number >> shift);
    return bytes;
}

Randomizer::Randomizer(std::int32_t seed, bool regenerate) { Init(BytesOf(seed), regenerate); }
Randomizer::Randomizer(std::int64_t seed, bool regenerate) { Init(BytesOf(seed), regenerate); }

Randomizer::Randomizer(std::string_view seed, bool regenerate) {
    std::string bytes;
    // By way of UTF-16, a character such as é becomes the single byte 233 instead of its two UTF-8
    // bytes.
    for (const char16_t c : Base::ToUtf16(seed)) {
        if (c > 255) throw std::invalid_argument("The characters of a seed must fit into one byte each");
        bytes += static_cast<char>(c);
    }
    Init(bytes, regenerate);
}

void Randomizer::Init(std::string_view seed, bool regenerate) {
    if (seed.empty()) throw std::invalid_argument("A seed can't be empty");
    for (std::size_t i = 0; i < state.size(); ++i) state[i] = static_cast<std::uint8_t>(seed[i % seed.size()]);
    if (!regenerate) return;
    // Between 2345 and 3110 more bytes are dropped after the three drawn here, so the number
    // itself depends on the seed.
    int dropped = 2345;
    for (int i = 0; i < 3; ++i) dropped += GetByte();
    while (dropped-- > 0) GetByte();
}

std::uint8_t Randomizer::GetByte() {
    constexpr std::size_t a = 97, b = 33;
    const int difference =
        state[(step + state.size() - a) % state.size()] - state[(step + state.size() - b) % state.size()];
    // A negative difference is raised by one before it wraps: 5 - 10 gives -4, which is stored as
    // 252.
    const auto byte = static_cast<std::uint8_t>(difference < 0 ? difference + 1 : difference);
    state[step] = byte;
    step = (step + 1) % state.size();
    return byte;
}

std::int32_t Randomizer::GetInt() {
    std::uint32_t bits = 0;
    for (int i = 0; i < 4; ++i) bits = bits << 8 | GetByte();
    return static_cast<std::int32_t>(bits);
}

std::int32_t Randomizer::GetInt(std::int32_t max) {
    // Needs 64 bits: the absolute value of the smallest 32-bit number, and one more than the
    // largest, don't fit into 32.
    const std::int64_t drawn = std::abs(std::int64_t(GetInt())), range = std::int64_t(max) + 1;
    return static_cast<std::int32_t>(range ? drawn % range : 0);
}

std::int32_t Randomizer::GetInt(std::int32_t min, std::int32_t max) {
    std::int64_t drawn = 0;
    for (int i = 0; i < 3; ++i) drawn = drawn << 8 | GetByte();
    // With min 5 and max 8 the range is 4, so a drawn 10 gives 5 + 2 = 7.
    const std::int64_t range = std::int64_t(max) + 1 - min;
    return static_cast<std::int32_t>(min + (range ? drawn % range : drawn));
}

float Randomizer::GetFloat() {
    const auto first = static_cast<float>(GetInt());
    return first / static_cast<float>(GetInt());
}

float Randomizer::GetFloat01() {
    constexpr std::int64_t steps = 1'000'000;
    // The remainder goes up to 999,999, so both 0 and 1 can occur.
    return static_cast<float>(std::abs(std::int64_t(GetInt())) % steps) / float(steps - 1);
}

Base::Vector3 Randomizer::GetUnitVector() {
    const float x = GetFloat01(), y = GetFloat01();
    return {x, y, GetFloat01()};
}

Base::Vector3 Randomizer::GetPointInSphere() {
    // Moves the cube to -1..1 around the center, to get directions to all sides. One that is
    // almost zero has no usable direction and gives the center.
    const Base::Vector3 direction = GetUnitVector() * 2 - Base::Vector3::One;
    const float radius = GetFloat01(), length = direction.Length();
    return length > 0.00001f ? direction / length * radius : Base::Vector3::Zero;
}

std::string Randomizer::GetRandomSeed() {
    std::string seed;
    for (int i = 0; i < 3; ++i) seed += std::to_string(GetInt());
    return seed;
}

} // namespace ZephOnline
