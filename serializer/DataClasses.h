#pragma once

#include "serializer/Serializer.h"

#include <unordered_map>

namespace OrderedSerializer {

/// Registry of the classes that stored data may contain. Readers create only objects of these. Each module adds its
/// classes in one function. Add() throws if a class has no valid Guid, or if its Guid is registered already.
class DataClasses {
public:
    template <std::derived_from<IDataStruct>... T>
    void Add() {
        static_assert((std::is_default_constructible_v<T> && ...), "readers create the objects before they fill them");
        (Add(classInfo<T>), ...);
    }

    /// Returns the class with this Guid, or null. The Guid must be written exactly as in the class.
    const ClassInfo* Find(std::string_view guid) const;

    /// Returns all classes by their Guids, in no particular order.
    const std::unordered_map<std::string_view, const ClassInfo*>& All() const { return classes; }

private:
    void Add(const ClassInfo& info);

    std::unordered_map<std::string_view, const ClassInfo*> classes;
};

} // namespace OrderedSerializer
