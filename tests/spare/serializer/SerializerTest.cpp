#include "base/Guid.h"
#include "serializer/StructuredBackend.h"
#include "spare/serializer/AOTGuard.h"
#include "spare/serializer/DateTime.h"
#include "spare/serializer/GraphSerializer.h"
#include "tests/serializer/TestData.h"

#include <gmock/gmock.h>

#include <map>
#include <set>
#include <thread>

using namespace TestData;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(GraphSerializer, KeepsOneObjectOne) {
    const auto shared = MakeBox(MakeChip(1));
    const std::vector<std::shared_ptr<IPiece>> pieces{shared, MakeBox(shared), shared->content};

    BinaryWriter writer;
    auto written = pieces;
    GraphSerializer<BinaryWriter>(writer).AddAny(written);

    BinaryReader reader(writer.Bytes());
    const auto classes = AllClasses();
    std::vector<std::shared_ptr<IPiece>> read;
    GraphDeserializer<BinaryReader>(reader, classes).AddAny(read);
    ASSERT_EQ(read.size(), 3);
    EXPECT_EQ(static_cast<Box&>(*read[1]).content, read[0]);
    EXPECT_EQ(static_cast<Box&>(*read[0]).content, read[2]);
}

TEST(GraphSerializer, FollowsACircleOnce) {
    const auto circle = MakeBox(nullptr);
    circle->content = circle;
    BinaryWriter writer;
    GraphSerializer<BinaryWriter>(writer).AddObject(*circle);
    circle->content = nullptr;

    BinaryReader reader(writer.Bytes());
    const auto classes = AllClasses();
    std::shared_ptr<Box> read;
    GraphDeserializer<BinaryReader>(reader, classes).AddClass(read);
    EXPECT_EQ(read->content, read);
    read->content = nullptr;
}

TEST(GraphSerializer, StoresALongRing) {
    constexpr int length = maxGraphDepth;
    const auto last = MakeBox(nullptr);
    auto first = last;
    for (int i = 1; i < length; ++i) first = MakeBox(first);
    last->content = first;
    BinaryWriter writer;
    GraphSerializer<BinaryWriter>(writer).AddObject(*first);
    last->content = MakeBox(first);
    BinaryWriter tooLong;
    EXPECT_THROW(GraphSerializer<BinaryWriter>(tooLong).AddObject(*first), std::length_error);
    last->content = nullptr;

    BinaryReader reader(writer.Bytes());
    const auto classes = AllClasses();
    std::shared_ptr<Box> read;
    GraphDeserializer<BinaryReader>(reader, classes, [](auto& error) { ADD_FAILURE() << error.what(); }).AddClass(read);
    const Box* box = read.get();
    for (int i = 1; i < length; ++i) box = &static_cast<const Box&>(*box->content);
    EXPECT_EQ(box->content, read);
    read->content = nullptr;
}

TEST(AOTGuard, NamesEachExtensionThatNobodyHasPreparedOnce) {
    struct Point {};
    using Record = std::shared_ptr<IVersionedData>;
    using Type = ExtensionType;
    using enum Type::Kind;
    AOTGuard guard;
    int failures = 0;
    const auto counting = guard.OnFail.Subscribe([&](const Type&) { ++failures; });
    const auto check = [&](const Type& type) {
        failures = 0;
        for (int i = 0; i < 2; ++i) guard.CheckType(type);
        return failures;
    };
    EXPECT_EQ(check(Type::Of<Point>(List)), 0) << "it rests";
    guard.IsActive = true;
    guard.RegisterDefaultTypes();
    EXPECT_EQ(check(Type::Of<int>(List)), 0);
    EXPECT_EQ(check(Type::Of<Record>(List)), 0) << "as any object";
    EXPECT_EQ(check(Type::Of<std::string>(List)) + check(Type::Of<std::vector<int>>(Array)), 0) << "so are these";
    EXPECT_EQ(check(Type::Of<Record>(DataClass)), 0);
    EXPECT_EQ((check(Type::Of<int, std::int64_t>(Dictionary))), 0);
    EXPECT_EQ((check(Type::Of<int, int>(Dictionary))), 1);
    EXPECT_EQ((check(Type::Of<Record, int>(Dictionary))), 1) << "only this very pair will do";
    EXPECT_EQ(check(Type::Of<Point>(DataStruct)), 1);
    guard.RegisterDataStruct<Point>();
    EXPECT_EQ(check(Type::Of<Point>(DataStruct)) + check(Type::Of<Point>(HashSet)), 0);
}

TEST(AOTGuard, ServesThreadsThatReportAtOnce) {
    AOTGuard guard;
    guard.IsActive = true;
    std::atomic<int> reports = 0;
    const auto counting = guard.OnFail.Subscribe([&](const ExtensionType& type) {
        ++reports;
        guard.RegisterType(type); // it may be asked again from there
    });
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 200; ++round) {
                const auto brief = guard.OnFail.Subscribe([](auto&) {});
                guard.CheckType(ExtensionType::Of<Position>(ExtensionType::Kind(round % 8)));
            }
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(reports, 8);
}

TEST(SerializedDateTime, IsAMomentWithItsKind) {
    Base::DateTime date(5, Base::DateKind::Utc);
    BinaryWriter writer;
    HierarchicalSerializer(writer).AddAny(date);
    const std::vector<std::uint8_t> bytes(writer.Bytes().begin(), writer.Bytes().end());
    EXPECT_EQ(bytes, (std::vector<std::uint8_t>{0, 5, 0, 0, 0, 0, 0, 0, 0x40}));
    const auto read = [](const std::vector<std::uint8_t>& from) {
        Base::DateTime value;
        BinaryReader reader(from);
        HierarchicalDeserializer(reader, AllClasses()).AddAny(value);
        return value;
    };
    EXPECT_EQ(read(bytes), date);
    EXPECT_THROW(read({0, 0, 0, 0, 0, 0, 0, 0, 0x3F}), std::exception);
}
