/*
 * Checks how crafts store their data: a writer and reader of plain bytes, the packing of floats
 * into fewer bits, images, and a lossy compressor. Most tests write a value, read it back and
 * compare, and a few also fix the exact bytes, because saved data must stay readable. Damaged or
 * short input has to end in an exception.
 */
#include "base/DateTime.h"
#include "engine/drawing/Texture.h"
#include "minigames/framework/data/Compressor.h"
#include "minigames/framework/data/DataPacker.h"
#include "minigames/framework/data/Image.h"

#include <gtest/gtest.h>

using namespace QuonMinigames;

TEST(DataWriter, WritesWhatTheReaderUnderstands) {
    DataWriter writer;
    writer.Add(true);
    writer.Add(5);
    writer.Add(std::string("ab"));
    writer.Add(std::vector<std::int16_t>{-1});
    // The bytes are 01 for true, 05000000 for 5 with its lowest byte first, 02000000 6162 for the
    // length and letters of "ab", and 01000000 FFFF for one element of -1.
    EXPECT_EQ(writer.ConvertToHexString(), "010500000002000000616201000000FFFF");

    DataReader reader = DataReader::FromHex(writer.ConvertToHexString());
    // Looks at offset 1, just behind the bool, without moving the reader: the next Read still
    // returns the bool.
    EXPECT_EQ(reader.Overhear<std::int32_t>(1), 5);
    EXPECT_TRUE(reader.Read<bool>());
    EXPECT_EQ(reader.Read<std::int32_t>(), 5);
    EXPECT_EQ(reader.Read<std::string>(), "ab");
    EXPECT_EQ(reader.Read<std::vector<std::int16_t>>(), std::vector<std::int16_t>{-1});
    // Everything has been read by now, so there are no four bytes left for a float.
    EXPECT_THROW(reader.Read<float>(), std::out_of_range);
    EXPECT_THROW(DataReader::FromHex("0a"), std::invalid_argument);
}

TEST(DataWriter, KnowsMissingFromEmptyAndNestedFromFlat) {
    DataWriter inner, writer;
    inner.Add(Base::Vector3(1, -2, 0.5f));
    writer.Add(std::optional<std::string>());
    writer.Add(std::optional<std::string>(""));
    writer.Add(std::string("Ünï"));
    writer.Add(Base::DateTime(2025, 12, 31, 18, 5, 9));
    writer.Add(inner);
    const std::size_t before = writer.Data().size();
    // Cyrillic letters can't be stored. The text must be refused before anything is written, or a
    // stray length would spoil all that follows.
    EXPECT_THROW(writer.Add(std::string("Ёлка")), std::out_of_range);
    EXPECT_EQ(writer.Data().size(), before);

    DataReader reader(writer.Data());
    EXPECT_EQ(reader.Read<std::optional<std::string>>(), std::nullopt);
    EXPECT_EQ(reader.Read<std::optional<std::string>>(), "");
    EXPECT_EQ(reader.Read<std::string>(), "Ünï");
    EXPECT_EQ(reader.Read<Base::DateTime>(), Base::DateTime(2025, 12, 31, 18, 5, 9));
    EXPECT_EQ(reader.ReadDataReader().Read<Base::Vector3>(), Base::Vector3(1, -2, 0.5f));
    // A damaged count asks for no memory.
    EXPECT_THROW(DataReader::FromHex("FFFFFF7F").Read<std::vector<std::string>>(), std::out_of_range);
}

TEST(DataPacker, KeepsNumbersInFewerBytes) {
    using namespace DataPacker;
    EXPECT_EQ(FloatToUInt16(0), 0x7F7F);
    EXPECT_EQ(FloatToUInt16(200), 0x00FF);
    EXPECT_EQ(FloatToUInt16(-200), 0);
    EXPECT_EQ(SNFloatToUByte(0), 128);
    float largest = 0;
    EXPECT_EQ(UnpackUFloats(PackUFloats({2, 4, 1}, largest, UNFloatToUInt16), largest, UInt16ToUNFloat)[1], 4);
    // With only zeros the largest value is 0, and dividing by it must be avoided.
    EXPECT_EQ(PackUFloats({0, 0}, largest, UNFloatToUByte), (std::vector<std::uint8_t>{0, 0}));

    DataWriter writer;
    writer.Add(PackedVector3UShort({1.5f, -2.25f, 0}));
    // The numbers fit adding 127.5 and keeping the whole part and 255ths of the rest, one byte
    // each. For -2.25 that is 125.25, so 7D and 63 = 3F. Reading gives 125 + 63/255 - 127.5 =
    // -2.25294, as expected below.
    EXPECT_EQ(writer.ConvertToHexString(), "81007D3F7F7F");
    EXPECT_NEAR(DataReader(writer.Data()).Read<PackedVector3UShort>().Vector3().y, -2.25294f, 1e-4f);
}

TEST(Image, IsStoredWithoutLoss) {
    Engine::Texture drawn(4, 2);
    int value = 0;
    // The 32 bytes run from 7 to 224 without repeating, so swapped pixels or channels would be
    // noticed.
    for (auto& byte : drawn.ChangePixels()) byte = static_cast<std::uint8_t>(value += 7);
    DataWriter writer;
    writer.Add(Image(drawn));
    // Six numbers of four bytes, then two lists with their lengths: 24 bytes are three for each of
    // the 8 pixels, and 8 are one for each.
    EXPECT_EQ(writer.Data().size(), 6 * 4u + 4 + 24 + 4 + 8);
    EXPECT_EQ(DataReader(writer.Data()).Read<Image>().GetTexture()->Pixels(), drawn.Pixels());

    auto damaged = writer.Data();
    damaged[8] = 5; // its colours are wider than there are any
    EXPECT_THROW(DataReader(damaged).Read<Image>(), std::out_of_range);
    EXPECT_EQ(Image().GetTexture(), nullptr);
}

TEST(Compressor, KeepsWhatCanBeSeen) {
    constexpr int size = 64;
    ColorPlanes planes;
    for (int channel = 0; channel < 3; ++channel)
        for (int x = 0; x < size; ++x)
            for (int y = 0; y < size; ++y)
                planes[std::size_t(channel)].push_back(
                    static_cast<std::uint8_t>(x < 32 ? 40 + y + channel * 20 : 200 - channel * 30));
    const auto packed = Compressor::Compress(planes, size, size);
    const ColorPlanes seen = Compressor::Decompress(packed, size, size);
    double difference = 0;
    for (std::size_t channel = 0; channel < 3; ++channel)
        for (std::size_t i = 0; i < seen[channel].size(); ++i)
            difference += std::abs(int(seen[channel][i]) - int(planes[channel][i]));
    // The loss may average less than 6 of 255 levels, although the picture has a sharp edge at x =
    // 32.
    EXPECT_LT(difference / (3 * size * size), 6);
    EXPECT_GT(std::ranges::count(packed, 127), size * size * 2) << "most of it is nothing, and packs well";
    EXPECT_THROW(Compressor::Decompress({packed.begin(), packed.begin() + 100}, size, size), std::out_of_range);
}
