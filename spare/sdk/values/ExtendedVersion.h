#pragma once

#include "base/Result.h"

#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Modules::General {

/// Version of any length that keeps its original text. Parts are compared as numbers and, if these are equal, as text:
/// "1.01" comes before "1.1". The game only compares versions, with ParseVersion().
class ExtendedVersion {
public:
    static constexpr char VersionSeparator = '.';

    /// Throws if there is no number, or a negative one.
    explicit ExtendedVersion(const std::vector<int>& versionNumbers);
    static Base::Result<ExtendedVersion> FromText(std::string_view version);

    std::string ToText() const;

    friend auto operator<=>(const ExtendedVersion&, const ExtendedVersion&) = default;

private:
    friend struct std::hash<ExtendedVersion>;
    struct Part {
        int number;
        std::string text;
        friend auto operator<=>(const Part&, const Part&) = default;
    };

    ExtendedVersion() = default;
    std::vector<Part> parts;
};

} // namespace Modules::General

template <>
struct std::hash<Modules::General::ExtendedVersion> {
    std::size_t operator()(const Modules::General::ExtendedVersion& version) const {
        std::uint32_t sum = 0;
        for (const auto& part : version.parts) sum += static_cast<std::uint32_t>(std::hash<std::string>()(part.text));
        return sum;
    }
};
