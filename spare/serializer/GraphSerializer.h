#pragma once

#include "serializer/HierarchicalSerializer.h"

namespace OrderedSerializer {

/// Each object stands in a section inside the one that first held it, so a long ring lies as deep as it is long. That
/// takes some of the stack for each, and a thread may have as little as half a megabyte.
inline constexpr int maxGraphDepth = 1000;

/// Stores an object that several others hold once, and reads it back as one object. Circles are allowed; who reads one
/// has to break it, since its objects keep each other alive.
template <class Writer>
class GraphSerializer final : public HierarchicalSerializer<Writer> {
    using Base = HierarchicalSerializer<Writer>;
    using Base::Base;

    void SerializeClass(IDataStruct& object, const ClassInfo& info) override {
        const auto [instance, isNew] = instances.try_emplace(&object, std::int32_t(instances.size()));
        this->writer.Write(instance->second);
        if (isNew) Base::SerializeClass(object, info);
    }
    int MostDepth() const override { return maxGraphDepth; }

    std::unordered_map<const IDataStruct*, std::int32_t> instances;
};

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
    int MostDepth() const override { return maxGraphDepth; }

    std::unordered_map<std::int32_t, std::shared_ptr<IDataStruct>> instances;
};

} // namespace OrderedSerializer
