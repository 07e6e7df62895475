/*
 * Writes an object as bytes or JSON and reads it back. Both formats share the templates Write()
 * and ReadFrom(), and differ only in the writer or reader passed in. Standard exceptions thrown
 * while reading end up in a handler instead of reaching the caller, who gets the object read so
 * far or null.
 */
#include "puzzle/levels/DataSerializer.h"

#include "base/ClassName.h"
#include "puzzle/diagnostics/Debug.h"
#include "serializer/DataClasses.h"
#include "serializer/HierarchicalSerializer.h"
#include "serializer/StructuredBackend.h"

#include <stdexcept>

namespace Puzzle {

using namespace OrderedSerializer;

namespace {

template <class Writer>
void Write(const IDataStruct* data, Writer& writer) {
    HierarchicalSerializer<Writer> serializer(writer);
    // AddObject needs a real object, so a null one is written as an empty pointer through
    // AddClass.
    std::shared_ptr<IDataStruct> null;
    if (data)
        serializer.AddObject(*data);
    else
        serializer.AddClass(null);
}

// Calling an empty std::function would throw, so the log takes its place here.
DataSerializer::OnException OrLog(const DataSerializer::OnException& onException) {
    return onException ? onException : Debug::Exception;
}

template <class Reader>
std::shared_ptr<IDataStruct> ReadFrom(Reader& reader, const DataClasses& classes,
                                      const DataSerializer::OnException& onException) {
    // Declared outside the try block so that whatever AddClass has stored in it before an
    // exception is still returned.
    std::shared_ptr<IDataStruct> root;
    try {
        HierarchicalDeserializer<Reader>(reader, classes, onException).AddClass(root);
    } catch (const std::exception& error) {
        onException(error);
    }
    return root;
}

} // namespace

std::vector<std::uint8_t> DataSerializer::Serialize(const IDataStruct* data) {
    BinaryWriter writer;
    Write(data, writer);
    return {writer.Bytes().begin(), writer.Bytes().end()};
}

std::string DataSerializer::SerializeJson(const IDataStruct* data) {
    StructuredWriter writer;
    Write(data, writer);
    return ToJson(writer.ExtractData(), true);
}

DataSerializer::Object DataSerializer::Read(std::span<const std::uint8_t> bytes, const OnException& onException) const {
    BinaryReader reader(bytes);
    return ReadFrom(reader, *classes, OrLog(onException));
}

DataSerializer::Object DataSerializer::ReadJson(std::string_view json, const OnException& onException) const {
    Record data;
    // The optional lets the reader be constructed inside the try block, where its exceptions are
    // caught, and still be used after it.
    std::optional<StructuredReader> reader;
    try {
        data = FromJson(json);
        reader.emplace(data);
    } catch (const std::exception& error) {
        OrLog(onException)(error);
        return nullptr;
    }
    // From here on problems go to the log, so a call of the caller's handler means that there is
    // no readable text at all.
    return ReadFrom(*reader, *classes, Debug::Exception);
}

// Called when an object was read but is not of the requested class. The typeid of the reference
// names the object's actual class, not the base.
void DataSerializer::ReportUnexpected(const IDataStruct& object, const OnException& onException) {
    OrLog(onException)(
        std::runtime_error("The data holds an object of class '" + Base::ClassName(typeid(object)) + "'"));
}

} // namespace Puzzle
