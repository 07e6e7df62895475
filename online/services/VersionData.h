#pragma once

#include "base/Fields.h"

#include <compare>
#include <string>
#include <string_view>

namespace ZephOnline {

/// A version of three parts. They stay texts: the longer one is the higher, so "1.10" comes after "1.9".
struct VersionData {
    std::string major, minor, patch;

    VersionData() = default;
    /// What follows the second dot is the patch.
    explicit VersionData(std::string_view text);

    std::string AsString() const { return major + "." + minor + "." + patch; }
    void Describe(Base::Fields& f) { FIELDS(f, major, minor, patch); }

    friend std::strong_ordering operator<=>(const VersionData& a, const VersionData& b);
    friend bool operator==(const VersionData&, const VersionData&) = default;
};

enum class VersionStatus { Unknown, NoUpdatesFound, UpdateSoftlyRecommended, UpdateRequired };

/// The lowest versions that the server likes, and that it still accepts.
struct VersionsData {
    VersionData soft, hard;

    VersionStatus CheckVersionStatus(const VersionData& appVersion) const;
    void Describe(Base::Fields& f) { FIELDS(f, soft, hard); }
    friend bool operator==(const VersionsData&, const VersionsData&) = default;
};

} // namespace ZephOnline
