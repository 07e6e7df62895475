/*
 * Finds assets by their short names with a linear search, on which the lookup of paths builds.
 */
#include "minigames/repair/ContentLibrary.h"

#include <algorithm>

namespace Minigames {

const ContentAssetInfo* ContentLibrary::GetAssetInfo(std::string_view assetID) const {
    const auto found = std::ranges::find(assets, assetID, &ContentAssetInfo::ID);
    // Points into `assets`, so it is valid only until that vector changes.
    return found == assets.end() ? nullptr : &*found;
}

std::string ContentLibrary::PathOf(const std::string& assetID) const {
    if (const ContentAssetInfo* info = GetAssetInfo(assetID)) return info->AssetPath;
    Engine::Log::Error("Library can not find asset with ID: " + assetID);
    return {};
}

} // namespace Minigames
