#include "serializer/DataClasses.h"

#include "base/Guid.h"

#include <cstdlib>
#include <cxxabi.h>
#include <stdexcept>

namespace OrderedSerializer {

const ClassInfo* DataClasses::Find(std::string_view guid) const {
    const auto found = classes.find(guid);
    return found == classes.end() ? nullptr : found->second;
}

void DataClasses::Add(const ClassInfo& info) {
    if (!Base::IsGuid(info.guid)) throw std::logic_error("'" + ClassName(info.type) + "' must have valid GUID");
    const auto [entry, isNew] = classes.emplace(info.guid, &info);
    if (!isNew)
        throw std::logic_error("'" + ClassName(info.type) + "' has the GUID of '" + ClassName(entry->second->type) +
                               "'");
}

std::string ClassName(const std::type_info& type) {
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           std::free);
    return name ? name.get() : type.name();
}

} // namespace OrderedSerializer
