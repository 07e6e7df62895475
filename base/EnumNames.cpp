#include "base/EnumNames.h"

#include "base/Text.h"

#include <algorithm>

namespace Base {

EnumNames::EnumNames(std::string_view names, std::initializer_list<Value> values) {
    entries.reserve(values.size());
    for (const Value value : values) {
        names.remove_prefix(names.find_first_not_of(", "));
        const auto end = std::min(names.find_first_of(", "), names.size());
        entries.push_back({names.substr(0, end), value.number});
        names.remove_prefix(end);
    }
    byName = entries;
    std::stable_sort(byName.begin(), byName.end(),
                     [](const Entry& a, const Entry& b) { return CompareIgnoringCase(a.name, b.name) < 0; });
}

std::string EnumNames::NameOf(std::int64_t value) const {
    const auto found = std::find_if(entries.begin(), entries.end(), [&](const Entry& e) { return e.value == value; });
    return found == entries.end() ? std::to_string(value) : std::string(found->name);
}

std::optional<std::int64_t> EnumNames::ValueOf(std::string_view name) const {
    const auto found = std::lower_bound(byName.begin(), byName.end(), name, [](const Entry& e, std::string_view text) {
        return CompareIgnoringCase(e.name, text) < 0;
    });
    if (found != byName.end() && EqualIgnoringCase(found->name, name)) return found->value;
    return ParseNumber<std::int64_t>(name);
}

} // namespace Base
