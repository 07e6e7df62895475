#pragma once

#include "minigames/framework/CopyOfTemplate.h"

namespace Minigames {

using QuonMinigames::CopyOfTemplate;

/// Path and class of an asset that a minigame knows by a short name.
struct ContentAssetInfo {
    std::string ID, AssetPath, AssetType;
    friend bool operator==(const ContentAssetInfo&, const ContentAssetInfo&) = default;
    void Describe(Base::Fields& f) { FIELDS(f, ID, AssetPath, AssetType); }
};

/// Assets that the tasks of a minigame refer to by short names. They can be moved without changing the tasks.
class ContentLibrary final : public Engine::Config {
public:
    std::vector<ContentAssetInfo> assets;

    /// Returns the first asset with this name, or null.
    const ContentAssetInfo* GetAssetInfo(std::string_view assetID) const;
    /// Returns an empty path, and logs an error, if there is no such asset.
    std::string PathOf(const std::string& assetID) const;

    /// Copies a template below `parent`. Returns null, and logs an error, if there is none.
    template <class T>
    T* LoadAndInstantiate(const std::string& assetID, Engine::SceneObject& parent) const {
        const std::string path = PathOf(assetID);
        if (path.empty()) return nullptr;
        if (!Engine::App().content.Load<Engine::SceneObject>(path)) {
            Engine::Log::Error("Storage can not find asset with ID: " + assetID);
            return nullptr;
        }
        T* made = CopyOfTemplate<T>(path, parent);
        if (!made) Engine::Log::Error("Unknown Component with ID: " + assetID);
        return made;
    }

    void Describe(Base::Fields& f) override { FIELDS(f, assets); }
};

} // namespace Minigames
