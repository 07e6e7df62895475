#include "minigames/repair/ContentLibrary.h"

#include <algorithm>

namespace Minigames {

const ContentAssetInfo* ContentLibrary::GetAssetInfo(std::string_view assetID) const {
    const auto found = std::ranges::find(assets, assetID, &ContentAssetInfo::ID);
    return found == assets.end() ? nullptr : &*found;
}

std::string ContentLibrary::PathOf(const std::string& assetID) const {
    if (const ContentAssetInfo* info = GetAssetInfo(assetID)) return info->AssetPath;
    Engine::Log::Error("Library can not find asset with ID: " + assetID);
    return {};
}

std::vector<std::string> ContentLibrary::GetAllByType(std::string_view typeName) const {
    const auto without = [](std::string_view name) { return name.substr(name.rfind('.') + 1); };
    std::vector<std::string> exact, alike;
    for (const ContentAssetInfo& info : assets) {
        if (info.AssetType == typeName) exact.push_back(info.ID);
        if (without(info.AssetType) == without(typeName)) alike.push_back(info.ID);
    }
    return exact.empty() ? alike : exact;
}

std::optional<std::pair<ContentAssetInfo, ContentAssetInfo>> ContentLibrary::GetDuplicatedIDs() const {
    for (const ContentAssetInfo& info : assets)
        if (const ContentAssetInfo* first = GetAssetInfo(info.ID); first != &info) return std::pair(*first, info);
    return {};
}

} // namespace Minigames
