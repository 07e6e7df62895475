#pragma once

#include "minigames/framework/CopyOfTemplate.h"

namespace Minigames {

using QuonMinigames::CopyOfTemplate;

/// Where something is that a minigame asks for by a short name, and of which class.
struct ContentAssetInfo {
    std::string ID, AssetPath, AssetType;
    friend bool operator==(const ContentAssetInfo&, const ContentAssetInfo&) = default;
    void Describe(Base::Fields& f) { FIELDS(f, ID, AssetPath, AssetType); }
};

/// All that the tasks of a minigame may ask for: what they name can be moved without them.
class ContentLibrary final : public Engine::Config {
public:
    std::vector<ContentAssetInfo> assets;

    /// The first one; null when there is none.
    const ContentAssetInfo* GetAssetInfo(std::string_view assetID) const;
    /// Empty when nothing is called that, and the log says so.
    std::string PathOf(const std::string& assetID) const;

    /// A copy of a template. When there is none, the log says why.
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
