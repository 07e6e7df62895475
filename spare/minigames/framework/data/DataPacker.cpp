#include "spare/minigames/framework/data/DataPacker.h"

#include "base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace QuonMinigames::DataWorking {

namespace {

template <class Packed>
constexpr float Most = float(std::numeric_limits<Packed>::max());

template <class Packed>
std::vector<Packed> Pack(const std::vector<float>& values) {
    std::vector<Packed> packed;
    for (const float value : values)
        packed.push_back(Packed(std::clamp(std::nearbyint(value * Most<Packed>), 0.0f, Most<Packed>)));
    return packed;
}

template <class Packed>
std::vector<float> Unpack(const std::vector<Packed>& packed) {
    std::vector<float> values;
    for (const Packed value : packed) values.push_back(float(value) / Most<Packed>);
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

std::vector<float> DataPacker::UFloatsToUNFloats(float& amplitude, std::vector<float> uFloats) {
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
