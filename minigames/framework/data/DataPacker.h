#pragma once

#include "base/Math.h"
#include "base/Numbers.h"
#include "minigames/framework/data/DataReader.h"

#include <algorithm>

namespace QuonMinigames {

/// Floats in one byte or two. Decoded, a packed one is never more than it was.
namespace DataPacker {

/// From -1 to 1.
inline std::uint8_t SNFloatToUByte(float f) { return Base::Round<std::uint8_t>(Base::Clamp01(f * 0.5f + 0.5f) * 255); }
inline float UByteToSNFloat(std::uint8_t b) { return (float(b) / 255 - 0.5f) * 2; }
/// From 0 to 1.
inline std::uint8_t UNFloatToUByte(float f) { return Base::Round<std::uint8_t>(Base::Clamp01(f) * 255); }
inline float UByteToUNFloat(std::uint8_t b) { return float(b) / 255; }
inline std::uint16_t UNFloatToUInt16(float f) { return Base::Round<std::uint16_t>(Base::Clamp01(f) * 65535); }
inline float UInt16ToUNFloat(std::uint16_t u) { return float(u) / 65535; }

/// From 0 to 255, to a 255th: the whole part stands in the lower byte.
inline std::uint16_t UFloatToUInt16(float f) {
    const float value = std::clamp(f, 0.0f, 255.0f);
    const int whole = Base::Truncate(value);
    return static_cast<std::uint16_t>(whole + 256 * Base::Truncate((value - float(whole)) * 255));
}
inline float UInt16ToUFloat(std::uint16_t u) { return float(u & 255) + float(u >> 8) / 255; }
/// From -127.5 to 127.5.
inline std::uint16_t FloatToUInt16(float f) { return UFloatToUInt16(f + 127.5f); }
inline float UInt16ToFloat(std::uint16_t u) { return UInt16ToUFloat(u) - 127.5f; }

/// All as shares of the largest, which is kept beside them. Without any that is above 0 they are all 0.
template <class Packed>
std::vector<Packed> PackUFloats(const std::vector<float>& floats, float& amplitude, Packed (*pack)(float)) {
    amplitude = floats.empty() ? 0 : std::max(*std::ranges::max_element(floats), 0.0f);
    std::vector<Packed> packed;
    for (const float f : floats) packed.push_back(pack(amplitude > 0 ? f / amplitude : 0));
    return packed;
}
template <class Packed>
std::vector<float> UnpackUFloats(const std::vector<Packed>& packed, float amplitude, float (*unpack)(Packed)) {
    std::vector<float> floats;
    for (const Packed p : packed) floats.push_back(unpack(p) * amplitude);
    return floats;
}

} // namespace DataPacker

/// A position within 127.5 of the origin, in six bytes.
struct PackedVector3UShort final : IDataObject {
    std::uint16_t X = 0, Y = 0, Z = 0;

    PackedVector3UShort() = default;
    explicit PackedVector3UShort(Base::Vector3 v)
        : X(DataPacker::FloatToUInt16(v.x)), Y(DataPacker::FloatToUInt16(v.y)), Z(DataPacker::FloatToUInt16(v.z)) {}
    Base::Vector3 Vector3() const {
        return {DataPacker::UInt16ToFloat(X), DataPacker::UInt16ToFloat(Y), DataPacker::UInt16ToFloat(Z)};
    }

    void Read(DataReader& reader) override {
        for (std::uint16_t* part : {&X, &Y, &Z}) *part = reader.Read<std::uint16_t>();
    }
    void Write(DataWriter& writer) const override {
        for (const std::uint16_t part : {X, Y, Z}) writer.Add(part);
    }
};

/// Four such numbers, for rotations.
struct PackedVector4UShort final : IDataObject {
    std::uint16_t X = 0, Y = 0, Z = 0, W = 0;

    PackedVector4UShort() = default;
    explicit PackedVector4UShort(Base::Vector4 v)
        : X(DataPacker::FloatToUInt16(v.x)), Y(DataPacker::FloatToUInt16(v.y)), Z(DataPacker::FloatToUInt16(v.z)),
          W(DataPacker::FloatToUInt16(v.w)) {}
    Base::Vector4 Vector4() const {
        return {DataPacker::UInt16ToFloat(X), DataPacker::UInt16ToFloat(Y), DataPacker::UInt16ToFloat(Z),
                DataPacker::UInt16ToFloat(W)};
    }

    void Read(DataReader& reader) override {
        for (std::uint16_t* part : {&X, &Y, &Z, &W}) *part = reader.Read<std::uint16_t>();
    }
    void Write(DataWriter& writer) const override {
        for (const std::uint16_t part : {X, Y, Z, W}) writer.Add(part);
    }
};

} // namespace QuonMinigames
