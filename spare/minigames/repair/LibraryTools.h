#pragma once

#include "minigames/repair/ContentLibrary.h"

#include <optional>

// Functions for content libraries, for tools of developers.
namespace Minigames {

/// Returns the ids of all assets of a class. If there are none, returns those of classes with the same name in other
/// namespaces.
std::vector<std::string> GetAllByType(const ContentLibrary& library, std::string_view typeName);

/// Returns the first two assets that have the same id, which is an error in the library.
std::optional<std::pair<ContentAssetInfo, ContentAssetInfo>> GetDuplicatedIDs(const ContentLibrary& library);

/// Loads a config. Returns null, and logs the reason, if that fails.
template <class T>
std::shared_ptr<T> LoadDataAsset(const ContentLibrary& library, const std::string& assetID) {
    const std::string path = library.PathOf(assetID);
    auto asset = path.empty() ? nullptr : Engine::App().content.Load<T>(path);
    if (!asset && !path.empty()) Engine::Log::Error("Storage can not find asset with ID: " + assetID);
    return asset;
}

} // namespace Minigames
