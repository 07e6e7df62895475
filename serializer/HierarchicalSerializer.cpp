#include "serializer/HierarchicalSerializer.h"

#include "base/ClassName.h"
#include "serializer/StructuredBackend.h"

#include <limits>
#include <stdexcept>

namespace OrderedSerializer {
namespace {

/// Stands for all classes that are not registered.
constinit const ClassInfo unknownClass{{}, typeid(void), false, nullptr};

} // namespace

template <class Writer>
HierarchicalSerializer<Writer>::HierarchicalSerializer(Writer& writer, std::uint8_t defaultVersion)
    : IOrderedSerializer(true), writer(writer) {
    version = defaultVersion;
    writer.Write(version);
}

template <class Writer>
void HierarchicalSerializer<Writer>::AddReference(IDataStruct* object, Field) {
    if (!object) return WriteClass(nullptr);
    const ClassInfo& info = object->Class();
    if (const auto& type = typeid(*object); type != info.type)
        throw std::logic_error("'" + Base::ClassName(type) + "' must be a DataClass");
    if (!info.make)
        throw std::logic_error("Type '" + Base::ClassName(info.type) +
                               "' must have default constructor (public or non-public)");

    WriteClass(&info);
    const auto start = writer.BeginSection();
    ++depth;
    SerializeClass(*object, info);
    --depth;
    writer.EndSection(start);
}

template <class Writer>
void HierarchicalSerializer<Writer>::WriteClass(const ClassInfo* info) {
    if (!info) return writer.Write(std::int16_t(0));
    if (const auto found = classes.find(info); found != classes.end()) return writer.Write(found->second);

    if (info->guid.empty()) throw std::logic_error("'" + Base::ClassName(info->type) + "' must have GUID attribute");
    if (classes.size() == std::numeric_limits<std::int16_t>::max()) throw std::overflow_error("Too many classes");
    const auto index = std::int16_t(classes.size() + 1);
    classes.emplace(info, index);
    writer.Write(index);
    writer.Write(std::uint8_t(0)); // a Guid follows
    const std::string guid(info->guid);
    writer.WriteText(&guid);
}

template <class Writer>
void HierarchicalSerializer<Writer>::SerializeClass(IDataStruct& object, const ClassInfo& info) {
    if (depth > MaxDepth()) throw std::length_error("Objects hold each other too deeply, or in a circle");
    const auto outerVersion = version;
    if (info.isVersioned) {
        version = static_cast<IVersionedData&>(object).Version();
        writer.Write(version);
    }
    object.Serialize(*this);
    version = outerVersion;
}

template <class Reader>
HierarchicalDeserializer<Reader>::HierarchicalDeserializer(Reader& reader, const DataClasses& knownClasses,
                                                           OnException onException)
    : IOrderedSerializer(false), reader(reader), knownClasses(knownClasses), onException(std::move(onException)) {
    version = reader.template Read<std::uint8_t>();
}

template <class Reader>
void HierarchicalDeserializer<Reader>::Add(bool& value) {
    const auto stored = reader.template Read<std::uint8_t>();
    if (stored > 1) throw std::out_of_range("Neither true nor false");
    value = stored;
}

template <class Reader>
void HierarchicalDeserializer<Reader>::Add(std::string& value) {
    if (!reader.ReadText(value)) value.clear();
}

template <class Reader>
void HierarchicalDeserializer<Reader>::Add(std::optional<std::string>& value) {
    std::string text;
    if (reader.ReadText(text))
        value = std::move(text);
    else
        value.reset();
}

template <class Reader>
void HierarchicalDeserializer<Reader>::AddReference(IDataStruct*, Field field) {
    const auto info = ReadClass();
    if (!info) return;
    if (!*info) return field.Set(nullptr);

    const auto outer = reader.BeginSection();
    ++depth;
    const auto outerVersion = version;
    try {
        DeserializeClass(**info, field);
    } catch (const std::exception& error) {
        if (onException) onException(error);
    }
    version = outerVersion;
    --depth;
    if (reader.TakeCutFlag() || reader.Remaining() > 0) {
        Report("Failed to deserialize object section. Skip it");
        AddSkippedClasses();
    }
    reader.EndSection(outer);
}

template <class Reader>
std::optional<const ClassInfo*> HierarchicalDeserializer<Reader>::ReadClass() {
    const auto index = reader.template Read<std::int16_t>();
    if (index < 0) return {};
    if (index == 0) return nullptr;
    if (const auto found = classes.find(index); found != classes.end()) return found->second;

    reader.template Read<std::uint8_t>(); // means that a Guid follows, which is always so
    std::string guid;
    reader.ReadText(guid);
    const ClassInfo* info = Find(guid);
    classes.emplace(index, info);
    if (!info->make)
        Report("Failed to construct '" + (info == &unknownClass ? "" : Base::ClassName(info->type)) +
               "'. It must have private or public default constructor");
    return info;
}

template <class Reader>
void HierarchicalDeserializer<Reader>::DeserializeClass(const ClassInfo& info, Field field) {
    auto object = Construct(info, field);
    IDataStruct* const target = object.get();
    field.Set(std::move(object));
    if (target) Fill(*target, info);
}

template <class Reader>
std::shared_ptr<IDataStruct> HierarchicalDeserializer<Reader>::Construct(const ClassInfo& info, Field field) const {
    if (depth > MaxDepth()) {
        field.Set(nullptr);
        throw std::length_error("Objects hold each other too deeply");
    }
    auto object = info.make ? info.make() : nullptr;
    if (object && info.lastField.load(std::memory_order_relaxed) != field.type) {
        if (field.type->accepts(*object))
            info.lastField.store(field.type, std::memory_order_relaxed);
        else
            object.reset();
    }
    return object;
}

template <class Reader>
void HierarchicalDeserializer<Reader>::Fill(IDataStruct& object, const ClassInfo& info) {
    if (info.isVersioned) version = reader.template Read<std::uint8_t>();
    object.Serialize(*this);
}

template <class Reader>
const ClassInfo* HierarchicalDeserializer<Reader>::Find(std::string_view guid) const {
    const ClassInfo* info = knownClasses.Find(guid);
    return info ? info : &unknownClass;
}

/// Finds class definitions in the skipped data: later objects refer to these classes only by their numbers. A text that
/// just looks like a definition does no harm unless it has the next free number.
template <class Reader>
void HierarchicalDeserializer<Reader>::AddSkippedClasses() {
    reader.FindClasses([this](std::int16_t index, std::string_view guid) {
        if (index == std::int64_t(classes.size()) + 1) classes.emplace(index, Find(guid));
    });
}

template <class Reader>
void HierarchicalDeserializer<Reader>::Report(const std::string& problem) const {
    if (onException) onException(std::runtime_error(problem));
}

template class HierarchicalSerializer<BinaryWriter>;
template class HierarchicalSerializer<StructuredWriter>;
template class HierarchicalDeserializer<BinaryReader>;
template class HierarchicalDeserializer<StructuredReader>;

} // namespace OrderedSerializer
