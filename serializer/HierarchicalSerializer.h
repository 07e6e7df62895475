#pragma once

#include "base/Function.h"
#include "serializer/DataClasses.h"

#include <exception>
#include <memory>
#include <unordered_map>

namespace OrderedSerializer {

/// Objects may hold each other this deep. It ends cycles, and files that were made to exhaust the stack.
inline constexpr int maxDepth = 200;

/// Writes records to a BinaryWriter or a StructuredWriter. Each object is a section of its own behind the number of its
/// class; a class is named by its Guid where it comes first.
template <class Writer>
class HierarchicalSerializer : public IOrderedSerializer {
public:
    explicit HierarchicalSerializer(Writer& writer, std::uint8_t defaultVersion = 0);

    /// The same as AddClass for an object that nobody shares.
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

    /// Says of which class the next object is; null: there is none.
    virtual void WriteClass(const ClassInfo* info);
    virtual void SerializeClass(IDataStruct& object, const ClassInfo& info);
    virtual int MostDepth() const { return maxDepth; }

    Writer& writer;

private:
    std::unordered_map<const ClassInfo*, std::int16_t> classes;
    int depth = 0;
};

/// Reads what HierarchicalSerializer has written, from a BinaryReader or a StructuredReader. A fault inside one object
/// is reported and ends only the reading of that object; an object of an unknown class becomes null.
template <class Reader>
class HierarchicalDeserializer : public IOrderedSerializer {
public:
    using OnException = std::function<void(const std::exception&)>;

    HierarchicalDeserializer(Reader& reader, const DataClasses& known, OnException onException = {});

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

    /// The class of the next object: null for no object, nothing at all for a field that keeps what it holds.
    virtual std::optional<const ClassInfo*> ReadClass();

    /// Puts a new object into the field and reads what it holds.
    virtual void DeserializeClass(const ClassInfo& info, Field field);

    virtual int MostDepth() const { return maxDepth; }

    /// Null for a class that cannot be constructed or does not suit the field. Throws when it would lie too deep.
    std::shared_ptr<IDataStruct> Construct(const ClassInfo& info, Field field) const;
    void Fill(IDataStruct& object, const ClassInfo& info);

    Reader& reader;

private:
    const ClassInfo* Find(std::string_view guid) const;
    void LearnSkippedClasses();
    void Report(const std::string& problem) const;

    const DataClasses& known;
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
