#pragma once

#include "match3/session/Assets.h"

#include <functional>
#include <map>
#include <vector>

// Sources of the assets of levels, for other hosts. The game has these assets in the folders "match3" of its content.
namespace Puzzle::Match3 {

/// Base of sources without binary assets. Asking for one throws.
class ObjectsOnlyAssetRepository : public IObjectAssetRepository {
public:
    std::optional<std::string> GetBinaryAsset(const AssetId& assetId) override;
};

/// Asks several sources in order, and returns the first asset that is found. Sources without binary assets must be the
/// last ones, because GetBinaryAsset() throws when it reaches one.
class CompositeAssetRepository final : public IObjectAssetRepository {
public:
    explicit CompositeAssetRepository(std::vector<IObjectAssetRepository*> sources) : sources(std::move(sources)) {}

    std::optional<std::string> GetBinaryAsset(const AssetId& assetId) override;
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;

private:
    const std::vector<IObjectAssetRepository*> sources;
};

/// Placeholder for a host that has its assets in the database of an editor. Always throws.
class AssetDatabaseBasedMatch3AssetRepository final : public ObjectsOnlyAssetRepository {
public:
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;
};

// --- folders

/// Templates of views: names such as "CellObjectChip" with addresses in the content.
class ViewFactoryElements final : public ObjectsOnlyAssetRepository {
public:
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId&, const AssetId& assetId) override;
    void Describe(Base::Fields& f) { FIELDS(f, views); }

private:
    std::map<std::string, std::string> views;
};

class ResourceBasedAssetRepositorySettings final : public Engine::Config {
public:
    ViewFactoryElements ViewFactoryElementsAssetRepository;
    void Describe(Base::Fields& f) override { f("viewFactoryElements", ViewFactoryElementsAssetRepository); }
};

/// Loads assets from folders of the content, with one folder for each bundle. Views are listed in the settings instead.
class ResourceBasedMatch3AssetRepository final : public ObjectsOnlyAssetRepository {
public:
    /// Id of the settings, which are in Match3SessionsBundle.
    static inline const AssetId settingsId{"ResourceBasedAsssetRepositorySettings"};

    /// Throws if there are no settings.
    ResourceBasedMatch3AssetRepository();

    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;

private:
    std::shared_ptr<ResourceBasedAssetRepositorySettings> settings;
};

// --- bundles

/// Entry of the manifest that describes a bundle. Only `dependencies` is used.
struct BundleManifestItem {
    std::int64_t crc = 0;
    std::string hash, file;
    std::vector<std::string> dependencies; // bundles that are loaded before this one
    std::int32_t size = 0;
    bool dependency = false;

    void Describe(Base::Fields& f) { FIELDS(f, crc, hash, file, dependencies, size, dependency); }
};

/// Loads assets from archives in the content's folder "AssetBundles". An archive is unpacked when one of its assets is
/// first requested. The asset "Hammer" of the bundle "icons" then has the address "icons/Hammer".
class BundleBasedMatch3AssetRepositoryBase : public ObjectsOnlyAssetRepository {
public:
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;
    /// Forgets which bundles are loaded, and unloads all unused assets.
    void UnloadBundles();

protected:
    /// Reads the file of a bundle, or of the manifest if the second argument is null. Returns nothing if that fails.
    using Reader = std::function<std::optional<std::string>(const std::string& path, const AssetBundleId*)>;

    /// Throws if the manifest is missing or can't be read.
    explicit BundleBasedMatch3AssetRepositoryBase(Reader read);

private:
    bool LoadAssetBundleInternal(const AssetBundleId& assetBundleId);

    const Reader read;
    std::map<AssetBundleId, bool> loadedBundles; // false = loading has failed
    std::map<std::string, BundleManifestItem> manifest;
};

/// Reads the bundles directly from their files.
class BundleBasedMatch3AssetRepository final : public BundleBasedMatch3AssetRepositoryBase {
public:
    BundleBasedMatch3AssetRepository();
};

/// For Android, where shipped files can't be opened directly. Reads them with requests, and blocks until these are
/// done.
class AndroidBundleBasedMatch3AssetRepository final : public BundleBasedMatch3AssetRepositoryBase {
public:
    AndroidBundleBasedMatch3AssetRepository();
};

} // namespace Puzzle::Match3
