/*
 * Builds versions from numbers or from text, and joins them back into text. Each part holds a
 * number next to its text, and both ways of creation fill the two together. Bad input makes the
 * constructor throw, while FromText() returns an error.
 */
#include "spare/sdk/values/ExtendedVersion.h"

#include "base/Text.h"

#include <stdexcept>

namespace Modules::General {
namespace {

std::string NegativeMessage(const std::string& part) {
    return "Negative version numbers like " + part + " are not allowed!";
}

} // namespace

ExtendedVersion::ExtendedVersion(const std::vector<int>& versionNumbers) {
    if (versionNumbers.empty()) throw std::invalid_argument("At least one version number must be specified!");
    for (const int number : versionNumbers) {
        parts.push_back({number, std::to_string(number)});
        if (number < 0) throw std::out_of_range(NegativeMessage(parts.back().text));
    }
}

Base::Result<ExtendedVersion> ExtendedVersion::FromText(std::string_view version) {
    if (Base::Trim(version).empty()) return Base::Error{"Empty version string is not allowed!", ""};
    ExtendedVersion parsed;
    for (std::string& part : Base::Split(version, {&VersionSeparator, 1})) {
        std::string digits = Base::Trim(part);
        // The plus sign is dropped for parsing alone; the stored part keeps it, along with any
        // spaces.
        if (digits.starts_with('+')) digits.erase(0, 1);
        const auto number = Base::ParseNumber<int>(digits);
        if (!number) return Base::Error{"Can't parse version " + part + "!", ""};
        if (*number < 0) return Base::Error{NegativeMessage(part), ""};
        parsed.parts.push_back({*number, std::move(part)});
    }
    return parsed;
}

std::string ExtendedVersion::ToText() const {
    // Relies on at least one part, which both ways of creation ensure.
    std::string text = parts.front().text;
    for (std::size_t i = 1; i < parts.size(); ++i) text += VersionSeparator + parts[i].text;
    return text;
}

} // namespace Modules::General
