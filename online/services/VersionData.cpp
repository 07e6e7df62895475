/*
 * Splits a version text at its first two dots, orders versions part by part from major to patch,
 * and derives from the two limits whether an update is needed.
 */
#include "online/services/VersionData.h"

namespace ZephOnline {

VersionData::VersionData(std::string_view text) {
    for (std::string* part : {&major, &minor}) {
        const auto dot = text.find('.');
        *part = text.substr(0, dot);
        // Parts without text stay empty: "1.5" has no patch.
        if (dot == text.npos) return;
        text.remove_prefix(dot + 1);
    }
    patch = text;
}

std::strong_ordering operator<=>(const VersionData& a, const VersionData& b) {
    for (const auto part : {&VersionData::major, &VersionData::minor, &VersionData::patch}) {
        // An empty part is the lowest, so "1.5" comes before "1.5.0".
        if (const auto order = (a.*part).size() <=> (b.*part).size(); order != 0) return order;
        if (const auto order = (a.*part) <=> (b.*part); order != 0) return order;
    }
    return std::strong_ordering::equal;
}

VersionStatus VersionsData::CheckVersionStatus(const VersionData& appVersion) const {
    // The hard limit goes first, as a version below both limits must be updated.
    return appVersion < hard   ? VersionStatus::UpdateRequired
           : appVersion < soft ? VersionStatus::UpdateSoftlyRecommended
                               : VersionStatus::NoUpdatesFound;
}

} // namespace ZephOnline
