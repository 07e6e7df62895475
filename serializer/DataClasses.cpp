#include "serializer/DataClasses.h"

#include "base/ClassName.h"
#include "base/Guid.h"

#include <stdexcept>

namespace OrderedSerializer {

const ClassInfo* DataClasses::Find(std::string_view guid) const {
    const auto found = classes.find(guid);
    return found == classes.end() ? nullptr : found->second;
}

void DataClasses::Add(const ClassInfo& info) {
    if (!Base::IsGuid(info.guid)) throw std::logic_error(Base::ClassName(info.type) + " must have valid GUID");
    const auto [entry, isNew] = classes.emplace(info.guid, &info);
    if (!isNew)
        throw std::logic_error("'" + Base::ClassName(info.type) + "' has the GUID of '" +
                               Base::ClassName(entry->second->type) + "'");
}

} // namespace OrderedSerializer
