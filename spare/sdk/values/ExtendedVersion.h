#pragma once

#include "base/Result.h"

#include <compare>
#include <string>
#include <string_view>
#include <vector>

namespace Modules::General {

/// For who keeps versions as they were written, of any length; the game only compares them, by ParseVersion(). The
/// parts of such a one are compared as numbers, but "1.01" is not "1.1": it comes before that.
class ExtendedVersion {
public:
    static constexpr char VersionSeparator = '.';

    /// At least one number, none of them negative.
    explicit ExtendedVersion(const std::vector<int>& versionNumbers);
    static Base::Result<ExtendedVersion> FromText(std::string_view version);

    std::string ToText() const;

    friend auto operator<=>(const ExtendedVersion&, const ExtendedVersion&) = default;

private:
    struct Part {
        int number;
        std::string text;
        friend auto operator<=>(const Part&, const Part&) = default;
    };

    ExtendedVersion() = default;
    std::vector<Part> parts;
};

} // namespace Modules::General
