#pragma once

#include "minigames/framework/CopyOfTemplate.h"

#include <optional>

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

    std::size_t AssetsCount() const { return assets.size(); }
    /// The first one; null when there is none.
    const ContentAssetInfo* GetAssetInfo(std::string_view assetID) const;
    /// The names of all of a class. A class that is called the same elsewhere will do when there is none of it.
    std::vector<std::string> GetAllByType(std::string_view typeName) const;
    /// The first two that have the same name, which a library must not have.
    std::optional<std::pair<ContentAssetInfo, ContentAssetInfo>> GetDuplicatedIDs() const;

    /// A copy of a template. When there is none, the log says why.
    template <class T>
    T* LoadAndInstantiate(const std::string& assetID, Engine::SceneObject& parent) const {
        return CopyOfTemplate<T>(PathOf(assetID), parent);
    }
    /// A config. When there is none, the log says why.
    template <class T>
    std::shared_ptr<T> LoadDataAsset(const std::string& assetID) const {
        const std::string path = PathOf(assetID);
        auto asset = path.empty() ? nullptr : Engine::App().content.Load<T>(path);
        if (!asset && !path.empty()) Engine::Log::Error("Storage can not find asset with ID: " + assetID);
        return asset;
    }

    void Describe(Base::Fields& f) override { FIELDS(f, assets); }

private:
    /// Empty when nothing is called that, and the log says so.
    std::string PathOf(const std::string& assetID) const;
};

} // namespace Minigames
