#pragma once

#include "serializer/HierarchicalSerializer.h"

namespace OrderedSerializer {

/// Largest depth of nested objects. Each object is stored inside of the one that refers to it first, so a ring of
/// objects is as deep as it is long. Each level takes some of the stack, and a thread may have only half a megabyte.
inline constexpr int maxGraphDepth = 1000;

/// Stores an object only once if several others refer to it, and restores it as one object. Cycles are allowed. Code
/// that reads a cycle must break it in the end, because its objects keep each other alive.
template <class Writer>
class GraphSerializer final : public HierarchicalSerializer<Writer> {
    using Base = HierarchicalSerializer<Writer>;
    using Base::Base;

    void SerializeClass(IDataStruct& object, const ClassInfo& info) override {
        const auto [instance, isNew] = instances.try_emplace(&object, std::int32_t(instances.size()));
        this->writer.Write(instance->second);
        if (isNew) Base::SerializeClass(object, info);
    }
    int MaxDepth() const override { return maxGraphDepth; }

    std::unordered_map<const IDataStruct*, std::int32_t> instances;
};

/// Reads what a GraphSerializer has written.
template <class Reader>
class GraphDeserializer final : public HierarchicalDeserializer<Reader> {
    using Base = HierarchicalDeserializer<Reader>;
    using Base::Base;

    void DeserializeClass(const ClassInfo& info, typename Base::Field field) override {
        const auto index = this->reader.template Read<std::int32_t>();
        if (index < 0) throw std::out_of_range("An object of negative number");
        const auto [instance, isNew] = instances.try_emplace(index);
        auto& object = instance->second;
        if (isNew)
            object = this->Construct(info, field);
        else if (object && !field.type->accepts(*object))
            throw std::bad_cast();
        field.Set(std::shared_ptr(object));
        if (isNew && object) this->Fill(*object, info);
    }
    int MaxDepth() const override { return maxGraphDepth; }

    std::unordered_map<std::int32_t, std::shared_ptr<IDataStruct>> instances;
};

} // namespace OrderedSerializer
