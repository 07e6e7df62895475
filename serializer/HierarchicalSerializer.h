#pragma once

#include "base/Function.h"
#include "serializer/DataClasses.h"

#include <exception>
#include <memory>
#include <unordered_map>

namespace OrderedSerializer {

/// Maximum nesting depth of objects. It stops cycles, and files that were made to exhaust the stack.
inline constexpr int maxDepth = 200;

/// Writes objects to a BinaryWriter or a StructuredWriter. Each object is written as the number of its class, followed
/// by a section with its fields. The first object of a class also names the class by its Guid.
template <class Writer>
class HierarchicalSerializer : public IOrderedSerializer {
public:
    /// Writes `defaultVersion` first. Version() returns it, here and when the data is read, for all that is added
    /// outside of versioned objects.
    explicit HierarchicalSerializer(Writer& writer, std::uint8_t defaultVersion = 0);

    /// Like AddClass(), for an object that is not held by a std::shared_ptr.
    void AddObject(const IDataStruct& object) { AddReference(const_cast<IDataStruct*>(&object), {}); }

    using IOrderedSerializer::Add;
    void Add(bool& value) override { writer.Write(std::uint8_t(value)); }
    void Add(std::uint8_t& value) override { writer.Write(value); }
    void Add(std::int8_t& value) override { writer.Write(std::uint8_t(value)); }
    void Add(char16_t& value) override { writer.Write(value); }
    void Add(std::int16_t& value) override { writer.Write(value); }
    void Add(std::uint16_t& value) override { writer.Write(char16_t(value)); }
    void Add(std::int32_t& value) override { writer.Write(value); }
    void Add(std::uint32_t& value) override { writer.Write(std::int32_t(value)); }
    void Add(std::int64_t& value) override { writer.Write(value); }
    void Add(std::uint64_t& value) override { writer.Write(std::int64_t(value)); }
    void Add(float& value) override { writer.Write(value); }
    void Add(double& value) override { writer.Write(value); }
    void Add(std::string& value) override { writer.WriteText(&value); }
    void Add(std::optional<std::string>& value) override { writer.WriteText(value ? &*value : nullptr); }

protected:
    using typename IOrderedSerializer::Field;
    void AddReference(IDataStruct* object, Field field) final;
    std::size_t Remaining() const final { return SIZE_MAX; }

    /// Writes the class of the next object. `info` is null for a null pointer.
    virtual void WriteClass(const ClassInfo* info);
    virtual void SerializeClass(IDataStruct& object, const ClassInfo& info);
    virtual int MaxDepth() const { return maxDepth; }

    Writer& writer;

private:
    std::unordered_map<const ClassInfo*, std::int16_t> classes;
    int depth = 0;
};

/// Reads the data of HierarchicalSerializer from a BinaryReader or a StructuredReader. An error within an object is
/// reported, and only ends the reading of that object. Objects of unknown classes become null.
template <class Reader>
class HierarchicalDeserializer : public IOrderedSerializer {
public:
    using OnException = std::function<void(const std::exception&)>;

    HierarchicalDeserializer(Reader& reader, const DataClasses& knownClasses, OnException onException = {});

    using IOrderedSerializer::Add;
    void Add(bool& value) override;
    void Add(std::uint8_t& value) override { value = reader.template Read<std::uint8_t>(); }
    void Add(std::int8_t& value) override { value = std::int8_t(reader.template Read<std::uint8_t>()); }
    void Add(char16_t& value) override { value = reader.template Read<char16_t>(); }
    void Add(std::int16_t& value) override { value = reader.template Read<std::int16_t>(); }
    void Add(std::uint16_t& value) override { value = reader.template Read<char16_t>(); }
    void Add(std::int32_t& value) override { value = reader.template Read<std::int32_t>(); }
    void Add(std::uint32_t& value) override { value = std::uint32_t(reader.template Read<std::int32_t>()); }
    void Add(std::int64_t& value) override { value = reader.template Read<std::int64_t>(); }
    void Add(std::uint64_t& value) override { value = std::uint64_t(reader.template Read<std::int64_t>()); }
    void Add(float& value) override { value = reader.template Read<float>(); }
    void Add(double& value) override { value = reader.template Read<double>(); }
    void Add(std::string& value) override;
    void Add(std::optional<std::string>& value) override;

protected:
    using typename IOrderedSerializer::Field;
    void AddReference(IDataStruct* object, Field field) final;
    std::size_t Remaining() const final { return reader.Remaining(); }

    /// Reads the class of the next object. Null stands for a null pointer. No result at all means that the field keeps
    /// its present value.
    virtual std::optional<const ClassInfo*> ReadClass();

    /// Creates an object, stores it in the field, and reads its contents.
    virtual void DeserializeClass(const ClassInfo& info, Field field);

    virtual int MaxDepth() const { return maxDepth; }

    /// Creates an object. Returns null if the class can't be constructed, or doesn't fit the field. Throws if objects
    /// are nested too deeply.
    std::shared_ptr<IDataStruct> Construct(const ClassInfo& info, Field field) const;
    void Fill(IDataStruct& object, const ClassInfo& info);

    Reader& reader;

private:
    const ClassInfo* Find(std::string_view guid) const;
    void AddSkippedClasses();
    void Report(const std::string& problem) const;

    const DataClasses& knownClasses;
    const OnException onException;
    std::unordered_map<std::int16_t, const ClassInfo*> classes; // by their number in the data
    int depth = 0;
};

class BinaryWriter;
class BinaryReader;
class StructuredWriter;
class StructuredReader;
extern template class HierarchicalSerializer<BinaryWriter>;
extern template class HierarchicalSerializer<StructuredWriter>;
extern template class HierarchicalDeserializer<BinaryReader>;
extern template class HierarchicalDeserializer<StructuredReader>;

} // namespace OrderedSerializer
