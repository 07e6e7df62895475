#pragma once

#include "serializer/Serializer.h"

#include <unordered_map>

namespace OrderedSerializer {

/// The classes that stored data may name. Each module adds its own in one function; a reader only makes objects of
/// these. Two classes with one Guid, or one without a valid Guid, stop the program.
class DataClasses {
public:
    template <std::derived_from<IDataStruct>... T>
    void Add() {
        (Add(classInfo<T>), ...);
    }

    /// Null for a Guid that nobody has added. It is compared exactly as written in the class.
    const ClassInfo* Find(std::string_view guid) const;

    /// By their Guids, in no order.
    const std::unordered_map<std::string_view, const ClassInfo*>& All() const { return classes; }

private:
    void Add(const ClassInfo& info);

    std::unordered_map<std::string_view, const ClassInfo*> classes;
};

} // namespace OrderedSerializer
