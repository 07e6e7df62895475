#pragma once

#include "base/TypeName.h"
#include "engine/app/Log.h"
#include "engine/content/AssetLoad.h"
#include "match3/session/TextIds.h"

#include <memory>
#include <optional>
#include <string>

namespace Puzzle::Match3 {

/// What the assets of a level are kept by: what sessions are made of, windows, views and icons.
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

    /// None when there is no such asset.
    virtual std::optional<std::string> GetBinaryAsset(const AssetId& assetId) = 0;
};

/// Has the templates, settings and pictures that a level needs, in whatever way the host keeps them.
class IObjectAssetRepository : public IAssetRepository {
public:
    /// For the class of a component: the one on the root of a template. Null when there is no such asset.
    template <class T>
    std::shared_ptr<T> GetAsset(const AssetBundleId& assetBundleId, const AssetId& assetId) {
        const auto found = Find(Engine::AssetKinds::Of<T>(), assetBundleId, assetId);
        auto asset = Engine::AssetKinds::Cast<T>(found);
        if (found && !asset)
            Engine::Log::Error("bundle=" + assetBundleId.Id + ", asset=" + assetId.Id + " is not " +
                               std::string(Base::TypeName<T>()));
        return asset;
    }

    /// For whoever hands on what others ask for.
    virtual std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId,
                                       const AssetId& assetId) = 0;
};

} // namespace Puzzle::Match3
