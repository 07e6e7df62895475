#pragma once

#include "base/Fields.h"

#include <compare>
#include <string>
#include <string_view>

namespace ZephOnline {

/// Version with three parts. Each is compared as a text, of which the longer one is higher: "1.10" comes after "1.9".
struct VersionData {
    std::string major, minor, patch;

    VersionData() = default;
    /// Everything after the second dot is the patch.
    explicit VersionData(std::string_view text);

    std::string AsString() const { return major + "." + minor + "." + patch; }
    void Describe(Base::Fields& f) { FIELDS(f, major, minor, patch); }

    friend std::strong_ordering operator<=>(const VersionData& a, const VersionData& b);
    friend bool operator==(const VersionData&, const VersionData&) = default;
};

enum class VersionStatus { Unknown, NoUpdatesFound, UpdateSoftlyRecommended, UpdateRequired };

/// Lowest versions that the server recommends (soft) and accepts (hard).
struct VersionsData {
    VersionData soft, hard;

    VersionStatus CheckVersionStatus(const VersionData& appVersion) const;
    void Describe(Base::Fields& f) { FIELDS(f, soft, hard); }
    friend bool operator==(const VersionsData&, const VersionsData&) = default;
};

} // namespace ZephOnline
