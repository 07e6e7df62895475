#pragma once

#include "minigames/repair/ContentLibrary.h"

#include <optional>

/// For developers who look through a library, and for whoever keeps configs in one.
namespace Minigames {

/// The names of all of a class. A class that is called the same elsewhere will do when there is none of it.
std::vector<std::string> GetAllByType(const ContentLibrary& library, std::string_view typeName);

/// The first two that have the same name, which a library must not have.
std::optional<std::pair<ContentAssetInfo, ContentAssetInfo>> GetDuplicatedIDs(const ContentLibrary& library);

/// A config. When there is none, the log says why.
template <class T>
std::shared_ptr<T> LoadDataAsset(const ContentLibrary& library, const std::string& assetID) {
    const std::string path = library.PathOf(assetID);
    auto asset = path.empty() ? nullptr : Engine::App().content.Load<T>(path);
    if (!asset && !path.empty()) Engine::Log::Error("Storage can not find asset with ID: " + assetID);
    return asset;
}

} // namespace Minigames
