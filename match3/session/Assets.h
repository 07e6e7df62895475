#pragma once

#include "engine/content/AssetLoad.h"
#include "match3/session/TextIds.h"

#include <memory>
#include <optional>
#include <string>

namespace Puzzle::Match3 {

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
        return Engine::AssetKinds::Cast<T>(Find(Engine::AssetKinds::Of<T>(), assetBundleId, assetId));
    }

protected:
    virtual std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId,
                                       const AssetId& assetId) = 0;
};

} // namespace Puzzle::Match3
