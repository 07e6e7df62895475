/*
 * Checks the value types beneath the minigames: byte storage, versioned records, picture
 * compression, noise, curves and stored settings. Most tests make a round trip, writing with one
 * object and reading with another, so that writer and reader have to agree on order and layout.
 * The bytes carry no type information, so the reads must follow the order of the writes exactly.
 * The other tests compare results with numbers that can be worked out by hand.
 */
#include "base/BezierSampler.h"
#include "engine/drawing/Texture.h"
#include "minigames/framework/PerlinNoise.h"
#include "minigames/framework/Storables.h"
#include "minigames/framework/data/DataWriter.h"
#include "minigames/framework/data/ImageCompression.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace QuonMinigames;
using namespace QuonMinigames::DataWorking;

TEST(DataWriter, CanBeReadInTheSameOrder) {
    DataWriter writer;
    writer.Add(true);
    writer.Add(5);
    writer.Add("ab");
    writer.AddList(DataList<std::int16_t>({std::int16_t(-1)}));
    // The text shows the layout: 01 for the bool, four bytes for 5 with the lowest first, the
    // length 2 before the letters 61 62, then the count 1 before the two bytes of -1.
    EXPECT_EQ(writer.ConvertToHexString(), "010500000002000000616201000000FFFF");

    DataReader reader(writer.ConvertToHexString());
    // Overhear looks one byte past the read position, beyond the bool, and doesn't move that
    // position. The reads below therefore still begin with the bool.
    EXPECT_EQ(reader.Overhear<std::int32_t>(1), 5);
    EXPECT_TRUE(reader.ReadBool());
    EXPECT_EQ(reader.ReadInt(), 5);
    EXPECT_EQ(reader.ReadString(), "ab");
    EXPECT_EQ(reader.ReadList<std::int16_t>(), DataList<std::int16_t>({std::int16_t(-1)}));
    // The reads above have used up all 17 bytes, so one more has to throw instead of returning a
    // made-up value.
    EXPECT_THROW(reader.ReadByte(), std::out_of_range);
    EXPECT_THROW(DataReader("0a"), std::invalid_argument) << "small letters are refused";

    DataWriter outer;
    // A nested writer comes back as a reader of its own with exactly the same bytes. The string
    // behind it can only be read if the nested part ends at the right place.
    outer.Add(writer);
    outer.Add(DataString());
    outer.Add(Base::DateTime(2024, 2, 29, 13, 5, 7));
    DataReader outerReader(outer.AsBytesArray());
    EXPECT_EQ(outerReader.ReadDataReader().RawData(), writer.AsBytesArray());
    // A default DataString comes back as nullopt, so a missing text survives the round trip.
    EXPECT_EQ(outerReader.ReadString(), std::nullopt);
    EXPECT_EQ(outerReader.ReadDateTime(), Base::DateTime(2024, 2, 29, 13, 5, 7));
}

TEST(DataWriter, StoresVectorsAndRotations) {
    DataWriter writer;
    writer.Add(std::array{1, -2});
    writer.Add(std::array{3, 4, -5});
    writer.Add(Base::Vector2(1, 2));
    writer.Add(Base::Vector3(3, 4, 5));
    writer.Add(Base::Vector4{6, 7, 8, 9});
    writer.Add(Base::Quaternion{0, 1, 0, 0});
    // This number is above the largest signed 32-bit value, 2147483647, and 60000 is above 32767.
    // A detour through signed types would show in the comparisons.
    writer.Add(std::uint32_t(4'000'000'000));
    writer.Add(std::uint16_t(60'000));
    // AddBytes puts no count in front, so the reader has to know how many bytes follow.
    writer.AddBytes(std::array{std::uint8_t(2), std::uint8_t(7)});
    DataReader reader(writer.AsBytesArray());
    reader.ReadInt();
    reader.ResetReadIndex();
    EXPECT_EQ(reader.ReadVector2Int(), (std::array{1, -2}));
    EXPECT_EQ(reader.ReadVector3Int(), (std::array{3, 4, -5}));
    EXPECT_EQ(reader.ReadVector2(), Base::Vector2(1, 2));
    EXPECT_EQ(reader.ReadVector3(), Base::Vector3(3, 4, 5));
    EXPECT_EQ(reader.ReadVector4().w, 9);
    EXPECT_EQ(reader.ReadQuaternion(), (Base::Quaternion{0, 1, 0, 0}));
    EXPECT_EQ(reader.ReadUInt(), 4'000'000'000);
    EXPECT_EQ(reader.ReadUInt16(), 60'000);
    EXPECT_EQ(reader.OverhearBytes(1, 1), std::vector<std::uint8_t>{7});
    // The next byte is 2. Peeking takes it as true while ReadBool takes it as false, so the two
    // can't replace each other for bytes other than 0 and 1.
    EXPECT_TRUE(reader.OverhearBool());
    EXPECT_FALSE(reader.ReadBool()) << "only 1 is true";
}

namespace {

struct Old : VersionedData<> {
    int size = 0;
    void ReadOwn(DataReader& reader) override { size = reader.ReadInt(); }
    // Writes the layout that Read expects of a record: a true, the version, then the own data that
    // ReadOwn takes back.
    std::vector<std::uint8_t> AsRawData() const override {
        DataWriter writer;
        writer.Add(true);
        writer.AddAll({DataVersion(), size});
        return writer.AsBytesArray();
    }
};
struct New : VersionedData<Old> {
    float width = 0;
    void ReadOwn(DataReader& reader) override { width = reader.ReadFloat(); }
    // Needs PreviousVersionData to be filled already, because it converts the old whole number
    // into the new field.
    void LoadFromPreviousVersion() override { width = float(PreviousVersionData->size); }
};

} // namespace

TEST(VersionedData, ReadsOlderVersions) {
    Old old;
    old.size = 7;
    const VersionedData<>& written = old;
    DataReader reader(written.AsRawData());
    New record;
    EXPECT_TRUE(record.AsRawData().empty()) << "the class doesn't write itself";
    record.Read(reader);
    EXPECT_EQ(record.width, 7);
    EXPECT_EQ(record.DataVersion(), 1);
    ASSERT_TRUE(record.GetDataFromVersion<Old>());
    EXPECT_EQ(record.GetDataFromVersion<Old>()->size, 7);
}

// The waves stay between 38 and 218, so the conversion to a byte can't overflow. Each channel has
// another wavelength, which would reveal mixed-up channels.
TEST(ImageCompression, KeepsPicturesExactlyOrNearly) {
    Engine::Texture picture(64, 64);
    auto pixels = picture.ChangePixels();
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x)
            for (int channel = 0; channel < 4; ++channel)
                pixels[std::size_t((y * 64 + x) * 4 + channel)] =
                    std::uint8_t(128 + 90 * std::sin(float(x * (channel + 1)) / 20) * std::cos(float(y) / 15));
    ImageCompression::Image image(picture);
    for (int i = 0; i < 2; ++i) image.Compress(); // the second call has no effect
    DataWriter writer;
    image.Write(writer);
    DataReader reader(writer.AsBytesArray());
    auto restored = reader.ReadReadable<ImageCompression::Image>();
    EXPECT_EQ(restored.CurrentState(), ImageCompression::Image::State::Packed);
    for (int i = 0; i < 2; ++i) restored.Decompress();
    // This path is lossless, so each byte has to match. The plane compression further down is only
    // approximate.
    EXPECT_EQ(restored.GetTexture()->Pixels(), picture.Pixels());
    const auto small = restored.GetDownscaled(picture, 4);
    EXPECT_EQ(small->Size(), Base::Vector2(16, 16));
    // Each small pixel stands for 4 by 4 large ones: pixel (5, 9) covers x from 20 to 23 and y
    // from 36 to 39, and (22, 38) lies among them.
    EXPECT_NEAR(small->Pixel(5, 9).g, picture.Pixel(22, 38).g, 0.05f);

    ImageCompression::Planes planes;
    // Splits the interleaved bytes into three planes of 4096 values and leaves out every fourth
    // byte, the alpha.
    for (std::size_t i = 0; i < pixels.size(); ++i)
        if (i % 4 < 3) planes[i % 4].push_back(pixels[i]);
    const auto compressed = ImageCompression::Compress(planes, 64, 64);
    const auto decompressed = ImageCompression::Decompress(compressed, 64, 64);
    double totalError = 0;
    for (std::size_t i = 0; i < planes[1].size(); ++i) totalError += std::abs(decompressed[1][i] - planes[1][i]);
    EXPECT_LT(totalError / double(planes[1].size()), 12);
    EXPECT_THROW(ImageCompression::Decompress({1, 2, 3}, 64, 64), std::out_of_range);
}

TEST(PerlinNoise, GivesTheReferenceValues) {
    EXPECT_NEAR(PerlinNoise3D::Noise(3.14f, 42, 7), 0.13692f, 0.0001f);
    // Perlin noise is zero at whole-number coordinates.
    EXPECT_EQ(PerlinNoise3D::Noise(5, 6), 0);
    EXPECT_EQ(PerlinNoise3D::Fbm(0.3f, 0), 0);
    PerlinNoise noise(8, 6, 2);
    EXPECT_EQ(noise.Generate(0, 0), 0.5f);
    const auto before = noise.Generate();
    EXPECT_EQ(before.size(), 8u);
    noise.Prewarm(3);
    EXPECT_NE(noise.Generate(), before);
    EXPECT_EQ(noise.GenerateTexture2D()->height, 6);
}

TEST(Bezier, IsAttractedByAllItsPoints) {
    // Without any points the sampler still returns the requested number of samples.
    EXPECT_EQ(Base::BezierSampler(0, 3).GetSpline({}).size(), 3u);
    const Base::BezierSampler curve(3, 5);
    const auto points = curve.GetSplinePoints({{0, 0, 0}, {4, 8, 0}, {8, 0, 0}});
    ASSERT_EQ(points.size(), 5u);
    EXPECT_EQ(points.front(), Base::Vector3(0, 0, 0));
    // The middle sample is a quarter of the first point, half of the second and a quarter of the
    // third: x is 2 + 2 = 4 and y is 8 / 2 = 4.
    EXPECT_NEAR((points[2] - Base::Vector3(4, 4, 0)).Length(), 0, 0.001f);
    EXPECT_EQ(points.back(), Base::Vector3(8, 0, 0));
    // A sampler made for three points refuses two.
    EXPECT_THROW(curve.GetSplinePoints({{}, {}}), std::invalid_argument);
    const auto rotations = Base::BezierSampler::GetRotationsAsQuaternions(points);
    // The neighbours of this sample are (2, 3, 0) and (6, 3, 0), so the curve runs straight to the
    // right here. The step from sample 1 alone would still rise by 1.
    EXPECT_NEAR((rotations[2] * Base::Vector3::Forward - Base::Vector3::Right).Length(), 0, 0.001f);
    // The first sample has no predecessor and shares the rotation of the second.
    EXPECT_EQ(rotations[0], rotations[1]);
    EXPECT_EQ(Base::BezierSampler::GetRotationsAsVec4(points)[2].w, rotations[2].w);
}

TEST(Storables, AreKeptAfterARestart) {
    TestApplication app{"content"};
    StorableInt("count", 3, 0, 10).SetValue(15);
    // A new object with the same key and no limits reads 10, so the value was limited before it
    // was stored.
    EXPECT_EQ(StorableInt("count", 3).Value(), 10);
    StorableStringList list("names", {"a"});
    list.Add("b");
    // Adding the same text twice keeps one entry, which is why a single "b" is left after "a" is
    // removed.
    list.Add("b");
    list.Remove("a");
    EXPECT_EQ(StorableStringList("names", {}).Value(), std::vector<std::string>{"b"});
    EXPECT_EQ(list.GetRandom(), "b");
    EXPECT_EQ(list.LastOrDefault(), "b");
}
