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
        return CopyOfTemplate<T>(PathOf(assetID), parent);
    }

    void Describe(Base::Fields& f) override { FIELDS(f, assets); }
};

} // namespace Minigames
