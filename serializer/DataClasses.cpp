#include "serializer/DataClasses.h"

#include "base/ClassName.h"
#include "base/Guid.h"

#include <regex>
#include <stdexcept>

namespace OrderedSerializer {

/// Accepts all usual forms of a Guid: also without hyphens, in braces or parentheses, or as a list of hexadecimal
/// numbers.
static bool IsGuidInAnyForm(std::string_view text) {
    if (Base::IsGuid(text)) return true;
    static const std::regex otherForms(
        R"([\da-f]{32}|\{[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\})"
        R"(|\([\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\))"
        R"(|\{0x[\da-f]{1,8}(,0x[\da-f]{1,4}){2},\{0x[\da-f]{1,2}(,0x[\da-f]{1,2}){7}\}\})",
        std::regex::icase);
    return std::regex_match(text.begin(), text.end(), otherForms);
}

const ClassInfo* DataClasses::Find(std::string_view guid) const {
    const auto found = classes.find(guid);
    return found == classes.end() ? nullptr : found->second;
}

void DataClasses::Add(const ClassInfo& info) {
    if (!IsGuidInAnyForm(info.guid)) throw std::logic_error(Base::ClassName(info.type) + " must have valid GUID");
    const auto [entry, isNew] = classes.emplace(info.guid, &info);
    if (!isNew)
        throw std::logic_error("'" + Base::ClassName(info.type) + "' has the GUID of '" +
                               Base::ClassName(entry->second->type) + "'");
}

} // namespace OrderedSerializer
