/*
 * Tests how numbers are packed into few bytes and read back. Single floats are clamped to a fixed
 * range, while lists are scaled by their largest value, which is handed out because unpacking
 * needs it. The packed vectors are built from the same formats and go through a writer and a
 * reader. The tests compare exact bytes where the stored format matters, and allow the rounding
 * error where values are unpacked.
 */
#include "spare/minigames/framework/data/DataPacker.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

using namespace QuonMinigames;
using namespace QuonMinigames::DataWorking;

TEST(DataPacker, PacksANumberIntoOneOrTwoBytes) {
    using Bytes = std::vector<std::uint8_t>;
    // The value is shifted by 127.5; the low byte takes the whole part and the high byte the
    // fraction in 255ths. So 1.5 becomes 129 and 0, while 0 becomes 127 and a half, 0x7F7F. Values
    // beyond 127.5 are clamped.
    for (const auto& [value, packed] : std::map<float, int>{{0, 0x7F7F}, {200, 0x00FF}, {-200, 0}, {1.5f, 0x0081}}) {
        EXPECT_EQ(DataPacker::FloatToUInt16(value), packed) << value;
        EXPECT_NEAR(DataPacker::UInt16ToFloat(std::uint16_t(packed)), std::clamp(value, -127.5f, 127.5f), 0.004f);
    }
    // The range from -1 to 1 is spread over 0 to 255, where 0 falls on 127.5 and is rounded up to
    // 128. This is why 128 does not return to exactly 0 below.
    for (const auto& [value, packed] : std::map<float, int>{{-1, 0}, {0, 128}, {1, 255}, {2, 255}})
        EXPECT_EQ(DataPacker::SNFloatToUByte(value), packed) << value;
    EXPECT_NEAR(DataPacker::UByteToSNFloat(128), 0.004f, 0.0001f);
    EXPECT_EQ(DataPacker::UByteToUNFloat(DataPacker::UNFloatToUByte(1)), 1);

    float maxValue = 0;
    EXPECT_EQ(DataPacker::UFloatsToUNFloats(maxValue, {2, 4, 1}), (std::vector<float>{0.5f, 1, 0.25f}));
    const std::vector<float> list{2, 4, 1};
    const auto shorts = DataPacker::UFloatsToUInts16(maxValue, list);
    // Divided by the largest value, 4, and multiplied by 65535: 2 gives 32767.5, rounded to 32768.
    EXPECT_EQ(shorts, (std::vector<std::uint16_t>{32768, 65535, 16384}));
    const auto fromShorts = DataPacker::UInts16ToUFloats(maxValue, shorts);
    // The largest value is already 4 from the calls above, so the order in which the two arguments
    // are evaluated does not matter.
    const auto fromBytes = DataPacker::BytesToUFloats(maxValue, DataPacker::UFloatsToBytes(maxValue, list));
    ASSERT_EQ(fromShorts.size(), list.size());
    for (std::size_t i = 0; i < list.size(); ++i) {
        EXPECT_NEAR(fromShorts[i], list[i], 0.0001f);
        // One step of a byte is 4 / 255, about 0.016, so rounding can be off by half of that.
        EXPECT_NEAR(fromBytes[i], list[i], 0.01f);
    }

    // Reads from the expected bytes, not from the written ones, so a matching mistake in Write and
    // Read cannot cancel out.
    const auto writeAndRead = [](const auto& packed, const Bytes& bytes) {
        DataWriter writer;
        packed.Write(writer);
        EXPECT_EQ(writer.AsBytesArray(), bytes);
        std::decay_t<decltype(packed)> reread;
        DataReader reader(bytes);
        reread.Read(reader);
        return reread.Unpack();
    };
    EXPECT_LT((writeAndRead(PackedVector2UByte({-1, 1}), {0, 255}) - Base::Vector2(-1, 1)).Length(), 0.001f);
    EXPECT_LT((writeAndRead(PackedVector2UShort({1.5f, 0}), {0x81, 0, 0x7F, 0x7F}) - Base::Vector2(1.5f, 0)).Length(),
              0.01f);
    // -2.25 is shifted to 125.25: 0x7D for the whole part, then 0.25 * 255, cut to 63 or 0x3F. The
    // whole part comes first in the bytes.
    EXPECT_LT((writeAndRead(PackedVector3UShort({1.5f, -2.25f, 0}), {0x81, 0, 0x7D, 0x3F, 0x7F, 0x7F}) -
               Base::Vector3(1.5f, -2.25f, 0))
                  .Length(),
              0.01f);
    EXPECT_EQ(writeAndRead(PackedVector4UShort({200, -200, 1.5f, 1.5f}), {0xFF, 0, 0, 0, 0x81, 0, 0x81, 0}).x, 127.5f);
}

TEST(DataPacker, PacksRecords) {
    DataWriter writer;
    writer.Add(PackedVector3UShort({1.5f, -2.25f, 0}));
    const Base::Vector3 packed = DataReader(writer.AsBytesArray()).ReadReadable<PackedVector3UShort>().Unpack();
    EXPECT_NEAR((packed - Base::Vector3(1.5f, -2.25f, 0)).Length(), 0, 0.006f);
    float maxValue = 0;
    EXPECT_EQ(DataPacker::UFloatsToBytes(maxValue, {2, 4, 1}), (std::vector<std::uint8_t>{128, 255, 64}));
    // Set by the call from 0 to the largest item; without it the bytes could not be turned back
    // into the original sizes.
    EXPECT_EQ(maxValue, 4);
}
