/*
 * Builds valid files and passes them to a function that reads damaged forms of them. Two are
 * binary, a level and a chip within two boxes, and one is a level as JSON, so both readers are
 * covered. The test passes if the process survives; there is nothing else to compare.
 */
#include "fuzz/Fuzz.h"
#include "serializer/HierarchicalSerializer.h"
#include "serializer/StructuredBackend.h"
#include "tests/serializer/TestData.h"

#include <gtest/gtest.h>

TEST(DamagedFiles, AreReadUpToTheDamage) {
    std::vector<Fuzz::File> files;
    const auto add = [&](const TestData::IDataStruct& object) {
        // Each object gets a writer of its own, so that each file begins with its own stream
        // version and class numbers.
        OrderedSerializer::BinaryWriter writer;
        OrderedSerializer::HierarchicalSerializer(writer).AddObject(object);
        files.emplace_back(writer.Bytes().begin(), writer.Bytes().end());
    };
    add(*TestData::MakeLevel());
    add(*TestData::MakeBox(TestData::MakeBox(TestData::MakeChip(1))));
    OrderedSerializer::StructuredWriter writer;
    OrderedSerializer::HierarchicalSerializer(writer).AddObject(*TestData::MakeLevel());
    const std::string json = ToJson(writer.ExtractData(), false);
    files.emplace_back(json.begin(), json.end());
    Fuzz::ReadDamaged(files); // ends the process if a file does harm
}
