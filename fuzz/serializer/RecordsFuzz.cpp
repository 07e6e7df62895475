/*
 * Reads a record from arbitrary bytes, then sends it through three round trips: the binary form, a
 * copy, and JSON. Each has to give back an equal object, with the first one read as the reference,
 * and the binary one must also be read without a reported problem.
 */
#include "fuzz/Fuzz.h"
#include "serializer/HierarchicalSerializer.h"
#include "serializer/StructuredBackend.h"
#include "tests/serializer/TestData.h"

using namespace TestData;

namespace {

template <class Reader>
std::shared_ptr<IDataStruct> Load(Reader reader, int* problems = nullptr) {
    static const DataClasses classes = AllClasses();
    std::shared_ptr<IDataStruct> object;
    HierarchicalDeserializer(reader, classes, [=](auto&) {
        if (problems) ++*problems;
    }).AddClass(object);
    return object;
}

template <class Writer>
Writer Save(const IDataStruct& object) {
    Writer writer;
    HierarchicalSerializer(writer).AddObject(object);
    return writer;
}

} // namespace

/// Whatever can be read from a damaged file is a valid record: it can be written, copied and read again.
void Fuzz::Read(std::span<const std::uint8_t> file) {
    // The first byte chooses the reader, so that inputs can reach both of them.
    const bool isJson = !file.empty() && file[0] == '{';
    const Record text = isJson ? FromJson({reinterpret_cast<const char*>(file.data()), file.size()}) : Record();
    const auto object = isJson ? Load(StructuredReader(text)) : Load(BinaryReader(file));
    if (!object) return;

    const auto stored = Save<BinaryWriter>(*object);
    int problems = 0;
    // The && works from left to right, so the count is compared only after Load has raised it.
    Require(AreEqual(*object, *Load(BinaryReader(stored.Bytes()), &problems)) && problems == 0, "reads back alike");
    Require(AreEqual(*object, *CopyClass(*object)), "copies alike");
    const auto json = ToJson(Save<StructuredWriter>(*object).ExtractData(), false);
    const auto records = FromJson(json);
    Require(AreEqual(*object, *Load(StructuredReader(records))), "has the same JSON form");
}

std::size_t Fuzz::MaxMemoryFor(std::size_t size) { return 65536 + 200 * size; }
