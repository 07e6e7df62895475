/*
 * Converts numbers and lists of them to whole numbers of one or two bytes, and back. Lists of
 * larger values are first divided by their maximum, which is handed over separately as the
 * amplitude and multiplied back in after unpacking.
 */
#include "spare/minigames/framework/data/DataPacker.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace QuonMinigames::DataWorking {

namespace {

template <class Packed>
constexpr float MaxOf = float(std::numeric_limits<Packed>::max());

template <class Packed>
Packed Pack(float value) {
    // Input outside 0 to 1 ends at the nearest limit instead of overflowing the cast: for bytes,
    // 1.2 gives 306 and is stored as 255.
    return Packed(std::clamp(std::nearbyint(value * MaxOf<Packed>), 0.0f, MaxOf<Packed>));
}

template <class Packed>
std::vector<Packed> Pack(const std::vector<float>& values) {
    std::vector<Packed> packed;
    for (const float value : values) packed.push_back(Pack<Packed>(value));
    return packed;
}

template <class Packed>
std::vector<float> Unpack(const std::vector<Packed>& packed) {
    std::vector<float> values;
    for (const Packed value : packed) values.push_back(float(value) / MaxOf<Packed>);
    return values;
}

} // namespace

std::uint8_t DataPacker::UNFloatToUByte(float value) { return Pack<std::uint8_t>(value); }

std::uint16_t DataPacker::UFloatToUInt16(float value) {
    const float clamped = std::clamp(value, 0.0f, 255.0f), integer = std::floor(clamped);
    // The fraction is cut off, not rounded: 2.5 becomes 2 + 256 * 127 = 32514, which unpacks to
    // about 2.498.
    return std::uint16_t(int(integer) + 256 * int((clamped - integer) * 255));
}

std::vector<float> DataPacker::UFloatsToUNFloats(float& amplitude, std::vector<float> uFloats) {
    // An empty list gets the amplitude 0. Without a positive maximum the values stay undivided,
    // which avoids a division by zero.
    amplitude = uFloats.empty() ? 0 : std::ranges::max(uFloats);
    if (amplitude > 0)
        for (float& value : uFloats) value /= amplitude;
    return uFloats;
}

std::vector<float> DataPacker::UNFloatsToUFloats(float amplitude, std::vector<float> unFloats) {
    for (float& value : unFloats) value *= amplitude;
    return unFloats;
}

std::vector<std::uint16_t> DataPacker::UNFloatsToUInts16(const std::vector<float>& unFloats) {
    return Pack<std::uint16_t>(unFloats);
}
std::vector<float> DataPacker::UInts16ToUNFloats(const std::vector<std::uint16_t>& packed) { return Unpack(packed); }
std::vector<std::uint8_t> DataPacker::UNFloatsToBytes(const std::vector<float>& unFloats) {
    return Pack<std::uint8_t>(unFloats);
}
std::vector<float> DataPacker::BytesToUNFloats(const std::vector<std::uint8_t>& packed) { return Unpack(packed); }

} // namespace QuonMinigames::DataWorking
