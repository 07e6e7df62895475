#pragma once

#include "base/Lifetime.h"
#include "engine/content/AssetLoad.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "sdk/assets/SpriteAtlases.h"

#include <map>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

namespace Dodi {

/// Assets of a feature: windows, widgets and sprites. They are loaded while the feature is active.
class FeatureAssets {
public:
    explicit FeatureAssets(const std::string& featureName) : featureName(featureName) {}

    /// Registers an asset for LoadAssets(). Throws if the id is taken.
    template <class T>
    void AddAssetRef(const std::string& id, const std::string& address) {
        if (!registered.try_emplace(id, Engine::AssetKinds::Of<T>(), address).second)
            throw std::invalid_argument("The asset '" + id + "' of " + featureName + " is listed twice");
    }
    /// Registers atlases for LoadAssets(). UnloadAssets() leaves them in the `SpriteAtlasManager`.
    void AddSpriteAtlasRefs(std::span<const Modules::General::SpriteAtlasRef> references) {
        registeredAtlases.insert(registeredAtlases.end(), references.begin(), references.end());
    }

    /// Loads all registered assets. Calls back when each of them has been loaded or has failed.
    void LoadAssets(std::function<void()> completeCallback);
    /// Returns null if the asset was not loaded or has another type. A texture can also be read as a sprite.
    template <class T>
    std::shared_ptr<T> GetLoadedAsset(std::string_view id) const {
        const auto load = loads.find(id);
        if (load == loads.end()) return nullptr;
        const Base::TypeKey kind = registered.find(id)->second.kind;
        if constexpr (std::is_same_v<T, Engine::Sprite>)
            if (kind == Base::TypeKey::Of<Engine::Texture>()) {
                auto texture = Engine::Loading<Engine::Texture>(load->second).Result();
                return texture ? std::make_shared<Engine::Sprite>(std::move(texture)) : nullptr;
            }
        return kind == Engine::AssetKinds::Of<T>() ? Engine::Loading<T>(load->second).Result() : nullptr;
    }
    /// Unloads all assets and forgets which ones were registered.
    void UnloadAssets();

private:
    struct RegisteredAsset {
        Base::TypeKey kind;
        std::string address;
    };
    void OnAssetLoaded();

    const std::string& featureName;
    std::map<std::string, RegisteredAsset, std::less<>> registered;
    std::vector<Modules::General::SpriteAtlasRef> registeredAtlases;
    std::map<std::string, Engine::AssetLoad, std::less<>> loads;
    Base::Connections loadConnections;
    std::function<void()> onAllLoaded;
    std::size_t pendingCount = 0;
    std::optional<Base::Lifetime> loading; // for the callback of the running LoadAssets()
};

} // namespace Dodi
