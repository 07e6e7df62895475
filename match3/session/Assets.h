#pragma once

#include "base/TypeName.h"
#include "engine/app/Log.h"
#include "engine/content/AssetLoad.h"
#include "match3/session/TextIds.h"

#include <memory>
#include <optional>
#include <string>

namespace Puzzle::Match3 {

// Names under which levels ask the host for their assets: sessions, windows, views and icons.
namespace Match3AssetRepositoryKeys {
inline constexpr auto Match3SessionBundleName = "match3sessionsbundle";
inline constexpr auto Match3UIBundleName = "match3windowfactorybundle";
inline constexpr auto Match3FeaturesBundleName = "match3featureviewsbundle";
inline constexpr auto Match3IconsBundleName = "match3iconsbundle";
inline const AssetBundleId Match3SessionsBundle{Match3SessionBundleName}, Match3UIBundle{Match3UIBundleName},
    Match3FeaturesBundle{Match3FeaturesBundleName}, MatchIconsBundle{Match3IconsBundleName};
} // namespace Match3AssetRepositoryKeys

class IAssetRepository {
public:
    virtual ~IAssetRepository() = default;

    /// Returns none if there is no such asset.
    virtual std::optional<std::string> GetBinaryAsset(const AssetId& assetId) = 0;
};

/// Provides the templates, configs and pictures that levels need. Each host decides where they come from.
class IObjectAssetRepository : public IAssetRepository {
public:
    /// Returns an asset of type T, or null if there is none. If T is a component, it is the one on the template's root.
    template <class T>
    std::shared_ptr<T> GetAsset(const AssetBundleId& assetBundleId, const AssetId& assetId) {
        const auto found = Find(Engine::AssetKinds::Of<T>(), assetBundleId, assetId);
        auto asset = Engine::AssetKinds::Cast<T>(found);
        if (found && !asset)
            Engine::Log::Error("bundle=" + assetBundleId.Id + ", asset=" + assetId.Id + " is not " +
                               std::string(Base::TypeName<T>()));
        return asset;
    }

    /// Does the work of GetAsset(), without a type. Only repositories that pass requests on to others call it directly.
    virtual std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId,
                                       const AssetId& assetId) = 0;
};

} // namespace Puzzle::Match3
