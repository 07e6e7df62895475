/*
 * Searches a content library by going through its asset list in order, either for the ids of a
 * class or for two assets that share an id.
 */
#include "spare/minigames/repair/LibraryTools.h"

namespace Minigames {

std::vector<std::string> GetAllByType(const ContentLibrary& library, std::string_view typeName) {
    // Without a dot, rfind() gives npos, and npos + 1 is 0, so the whole name stays. "A.B.Screw"
    // becomes "Screw".
    const auto withoutNamespace = [](std::string_view name) { return name.substr(name.rfind('.') + 1); };
    std::vector<std::string> exact, sameName;
    for (const ContentAssetInfo& info : library.assets) {
        if (info.AssetType == typeName) exact.push_back(info.ID);
        // Exact matches land in this list too, which does no harm, since it is returned only when
        // `exact` is empty.
        if (withoutNamespace(info.AssetType) == withoutNamespace(typeName)) sameName.push_back(info.ID);
    }
    return exact.empty() ? sameName : exact;
}

std::optional<std::pair<ContentAssetInfo, ContentAssetInfo>> GetDuplicatedIDs(const ContentLibrary& library) {
    // Compares addresses: looking up an asset's own id must lead back to that asset. If it leads
    // to another element, both have the same id. The loop therefore needs references into the
    // list, not copies.
    for (const ContentAssetInfo& info : library.assets)
        if (const ContentAssetInfo* first = library.GetAssetInfo(info.ID); first != &info)
            return std::pair(*first, info);
    return {};
}

} // namespace Minigames
