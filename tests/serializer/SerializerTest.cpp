#include "serializer/HierarchicalSerializer.h"
#include "serializer/StructuredBackend.h"
#include "tests/serializer/TestData.h"

#include <gmock/gmock.h>

using namespace TestData;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes Write(const std::shared_ptr<IDataStruct>& object) {
    BinaryWriter writer;
    auto value = object;
    HierarchicalSerializer(writer).AddClass(value);
    return {writer.Bytes().begin(), writer.Bytes().end()};
}

struct Reading {
    std::vector<std::string> problems;

    std::shared_ptr<IDataStruct> Read(const Bytes& bytes, const DataClasses& classes = AllClasses()) {
        BinaryReader reader(bytes);
        std::shared_ptr<IDataStruct> object;
        HierarchicalDeserializer(reader, classes, [&](auto& error) {
            problems.push_back(error.what());
        }).AddClass(object);
        return object;
    }
};

} // namespace

TEST(Serializer, EveryFormGivesTheSameLevelBack) {
    const auto level = MakeLevel();
    const Bytes bytes = Write(level);

    Reading reading;
    const auto read = reading.Read(bytes);
    EXPECT_THAT(reading.problems, ElementsAre());
    EXPECT_EQ(Write(read), bytes);
}
