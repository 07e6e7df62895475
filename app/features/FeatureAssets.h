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

/// The windows, widgets and pictures of a feature, which are loaded while it is on.
class FeatureAssets {
public:
    explicit FeatureAssets(const std::string& featureName) : featureName(featureName) {}

    /// From then on it is needed under this name, which throws when it has one already.
    template <class T>
    void AddAssetRef(const std::string& id, const std::string& address) {
        if (!wanted.try_emplace(id, Engine::AssetKinds::Of<T>(), address).second)
            throw std::invalid_argument("The asset '" + id + "' of " + featureName + " is there twice");
    }
    /// They stay with the `SpriteAtlasManager` when all else goes.
    void AddSpriteAtlasRefs(std::span<const Modules::General::SpriteAtlasRef> references) {
        wantedAtlases.insert(wantedAtlases.end(), references.begin(), references.end());
    }

    /// Answers when all are there, or have failed.
    void LoadAssets(std::function<void()> completeCallback);
    /// None when it could not be loaded, or is of another kind. A texture will do as a sprite, too.
    template <class T>
    std::shared_ptr<T> GetLoadedAsset(std::string_view id) const {
        const auto load = loads.find(id);
        if (load == loads.end()) return nullptr;
        const Base::TypeKey kind = wanted.find(id)->second.kind;
        if constexpr (std::is_same_v<T, Engine::Sprite>)
            if (kind == Base::TypeKey::Of<Engine::Texture>()) {
                auto texture = Engine::Loading<Engine::Texture>(load->second).Result();
                return texture ? std::make_shared<Engine::Sprite>(std::move(texture)) : nullptr;
            }
        return kind == Engine::AssetKinds::Of<T>() ? Engine::Loading<T>(load->second).Result() : nullptr;
    }
    /// They go, and nothing is needed any more.
    void UnloadAssets();

private:
    struct Wanted {
        Base::TypeKey kind;
        std::string address;
    };
    void Arrived();

    const std::string& featureName;
    std::map<std::string, Wanted, std::less<>> wanted;
    std::vector<Modules::General::SpriteAtlasRef> wantedAtlases;
    std::map<std::string, Engine::AssetLoad, std::less<>> loads;
    Base::Connections arrivals;
    std::function<void()> complete;
    std::size_t missing = 0;
    std::optional<Base::Lifetime> loading;
};

} // namespace Dodi
