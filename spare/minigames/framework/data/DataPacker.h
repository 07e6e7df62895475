#pragma once

#include "minigames/framework/data/DataWriter.h"

#include <algorithm>
#include <array>
#include <bit>

namespace QuonMinigames::DataWorking {

/// Packs numbers into one or two bytes. In the names, SN means values from -1 to 1, UN from 0 to 1, and U values that
/// are not negative.
struct DataPacker {
    static std::uint8_t SNFloatToUByte(float value) { return UNFloatToUByte(value * 0.5f + 0.5f); }
    static float UByteToSNFloat(std::uint8_t packed) { return (UByteToUNFloat(packed) - 0.5f) * 2; }
    static std::uint8_t UNFloatToUByte(float value);
    static float UByteToUNFloat(std::uint8_t packed) { return float(packed) / 255; }
    /// The lower byte holds the integer part, up to 255, and the upper byte the fraction.
    static std::uint16_t UFloatToUInt16(float value);
    static float UInt16ToUFloat(std::uint16_t packed) { return float(packed % 256) + float(packed / 256) / 255; }
    static std::uint16_t FloatToUInt16(float value) { return UFloatToUInt16(value + Middle); }
    static float UInt16ToFloat(std::uint16_t packed) { return UInt16ToUFloat(packed) - Middle; }

    static std::vector<std::uint16_t> UNFloatsToUInts16(const std::vector<float>& unFloats);
    static std::vector<float> UInts16ToUNFloats(const std::vector<std::uint16_t>& packed);
    static std::vector<std::uint8_t> UNFloatsToBytes(const std::vector<float>& unFloats);
    static std::vector<float> BytesToUNFloats(const std::vector<std::uint8_t>& packed);

    /// Scales a list so that its largest value becomes 1, and sets `amplitude` to that value. The functions that
    /// restore the list need it, so it must be stored, too.
    static std::vector<float> UFloatsToUNFloats(float& amplitude, std::vector<float> uFloats);
    static std::vector<float> UNFloatsToUFloats(float amplitude, std::vector<float> unFloats);
    static std::vector<std::uint16_t> UFloatsToUInts16(float& amplitude, const std::vector<float>& uFloats) {
        return UNFloatsToUInts16(UFloatsToUNFloats(amplitude, uFloats));
    }
    static std::vector<float> UInts16ToUFloats(float amplitude, const std::vector<std::uint16_t>& packed) {
        return UNFloatsToUFloats(amplitude, UInts16ToUNFloats(packed));
    }
    static std::vector<std::uint8_t> UFloatsToBytes(float& amplitude, const std::vector<float>& uFloats) {
        return UNFloatsToBytes(UFloatsToUNFloats(amplitude, uFloats));
    }
    static std::vector<float> BytesToUFloats(float amplitude, const std::vector<std::uint8_t>& packed) {
        return UNFloatsToUFloats(amplitude, BytesToUNFloats(packed));
    }

private:
    static constexpr float Middle = 127.5f;
};

/// Vector with two bytes for each coordinate, for values from -127.5 to 127.5.
template <class Vector, std::size_t Size>
class PackedVector final : public IDataObject {
public:
    PackedVector() = default;
    explicit PackedVector(Vector v) {
        std::ranges::transform(std::bit_cast<std::array<float, Size>>(v), parts.begin(), DataPacker::FloatToUInt16);
    }
    Vector Unpack() const {
        std::array<float, Size> values;
        std::ranges::transform(parts, values.begin(), DataPacker::UInt16ToFloat);
        return std::bit_cast<Vector>(values);
    }
    void Read(DataReader& reader) override {
        for (auto& part : parts) part = reader.ReadUInt16();
    }
    void Write(DataWriter& writer) const override {
        for (const auto part : parts) writer.Add(part);
    }

private:
    std::array<std::uint16_t, Size> parts{};
};
using PackedVector2UShort = PackedVector<Base::Vector2, 2>;
using PackedVector3UShort = PackedVector<Base::Vector3, 3>;
using PackedVector4UShort = PackedVector<Base::Vector4, 4>;

/// Vector with one byte for each coordinate, for values from -1 to 1.
class PackedVector2UByte final : public IDataObject {
public:
    PackedVector2UByte() = default;
    explicit PackedVector2UByte(Base::Vector2 v)
        : X(DataPacker::SNFloatToUByte(v.x)), Y(DataPacker::SNFloatToUByte(v.y)) {}
    Base::Vector2 Unpack() const { return {DataPacker::UByteToSNFloat(X), DataPacker::UByteToSNFloat(Y)}; }
    void Read(DataReader& reader) override {
        X = reader.ReadByte();
        Y = reader.ReadByte();
    }
    void Write(DataWriter& writer) const override { writer.AddBytes(std::array{X, Y}); }

private:
    std::uint8_t X = 0, Y = 0;
};

} // namespace QuonMinigames::DataWorking
