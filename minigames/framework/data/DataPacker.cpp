/*
 * Squeezes floats into one or two bytes. Lists are stored as shares of their largest value, which
 * the caller has to keep, because unpacking multiplies by it.
 */
#include "minigames/framework/data/DataPacker.h"

#include "base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace QuonMinigames::DataWorking {

namespace {

template <class Packed>
constexpr float Most = float(std::numeric_limits<Packed>::max());

template <class Packed>
std::vector<Packed> Pack(float& amplitude, const std::vector<float>& values) {
    // Without a value above 0, everything packs to 0 and nothing is divided by 0. Otherwise
    // negative values are clamped to 0. As bytes, {1, 4} has the amplitude 4 and gives 64 and 255;
    // the 64 comes back as about 1.004.
    amplitude = values.empty() ? 0 : std::ranges::max(values);
    std::vector<Packed> packed;
    for (const float value : values)
        packed.push_back(amplitude > 0
                             ? Packed(std::clamp(std::nearbyint(value / amplitude * Most<Packed>), 0.0f, Most<Packed>))
                             : Packed(0));
    return packed;
}

template <class Packed>
std::vector<float> Unpack(float amplitude, const std::vector<Packed>& packed) {
    std::vector<float> values;
    for (const Packed value : packed) values.push_back(float(value) / Most<Packed> * amplitude);
    return values;
}

} // namespace

std::uint8_t DataPacker::UNFloatToUByte(float value) {
    return std::uint8_t(std::clamp(std::nearbyint(value * 255), 0.0f, 255.0f));
}

std::uint16_t DataPacker::UFloatToUInt16(float value) {
    const float kept = std::clamp(value, 0.0f, 255.0f), whole = std::floor(kept);
    return std::uint16_t(int(whole) + 256 * int((kept - whole) * 255));
}

std::vector<std::uint16_t> DataPacker::UFloatsToUInts16(float& amplitude, const std::vector<float>& uFloats) {
    return Pack<std::uint16_t>(amplitude, uFloats);
}
std::vector<float> DataPacker::UInts16ToUFloats(float amplitude, const std::vector<std::uint16_t>& packed) {
    return Unpack(amplitude, packed);
}
std::vector<std::uint8_t> DataPacker::UFloatsToBytes(float& amplitude, const std::vector<float>& uFloats) {
    return Pack<std::uint8_t>(amplitude, uFloats);
}
std::vector<float> DataPacker::BytesToUFloats(float amplitude, const std::vector<std::uint8_t>& packed) {
    return Unpack(amplitude, packed);
}

} // namespace QuonMinigames::DataWorking
