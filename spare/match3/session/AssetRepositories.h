#pragma once

#include "match3/session/Assets.h"

#include <functional>
#include <map>
#include <vector>

/// For hosts that keep the assets of levels in other ways than this game, which has them in the folders "match3" of its
/// content.
namespace Puzzle::Match3 {

/// Has no binary assets, and throws when it is asked for one.
class ObjectsOnlyAssetRepository : public IObjectAssetRepository {
public:
    std::optional<std::string> GetBinaryAsset(const AssetId& assetId) override;
};

/// Asks one after the other, and takes the first answer.
class CompositeAssetRepository final : public IObjectAssetRepository {
public:
    explicit CompositeAssetRepository(std::vector<IObjectAssetRepository*> sources) : sources(std::move(sources)) {}

    std::optional<std::string> GetBinaryAsset(const AssetId& assetId) override;
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;

private:
    const std::vector<IObjectAssetRepository*> sources;
};

/// For a host whose assets lie in the database of an editor. No such host reads them yet.
class AssetDatabaseBasedMatch3AssetRepository final : public ObjectsOnlyAssetRepository {
public:
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;
};

// --- folders

/// The templates of views, as a designer has listed them: "CellObjectChip" and where that lies in the content.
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

/// A folder of the content for each bundle, but for the views, which its settings list.
class ResourceBasedMatch3AssetRepository final : public ObjectsOnlyAssetRepository {
public:
    /// Among what sessions are made of.
    static inline const AssetId settingsId{"ResourceBasedAsssetRepositorySettings"};

    /// Throws when there are no settings.
    ResourceBasedMatch3AssetRepository();

    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;

private:
    std::shared_ptr<ResourceBasedAssetRepositorySettings> settings;
};

// --- bundles

/// What the manifest says of a bundle.
struct BundleManifestItem {
    std::int64_t crc = 0;
    std::string hash, file;
    std::vector<std::string> dependencies; // are loaded before it
    std::int32_t size = 0;
    bool dependency = false;

    void Describe(Base::Fields& f) { FIELDS(f, crc, hash, file, dependencies, size, dependency); }
};

/// Packages of content that lie in the folder "AssetBundles". Each is unpacked when something of it is first asked for;
/// the asset "Hammer" of "icons" has the address "icons/Hammer" there.
class BundleBasedMatch3AssetRepositoryBase : public ObjectsOnlyAssetRepository {
public:
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& assetBundleId, const AssetId& assetId) override;
    /// What nobody uses any more goes with them.
    void UnloadBundles();

protected:
    /// What is in the file of a bundle, or of the manifest (null); none when it cannot be had.
    using Reader = std::function<std::optional<std::string>(const std::string& path, const AssetBundleId*)>;

    /// Throws when there is no manifest, or none that can be read.
    explicit BundleBasedMatch3AssetRepositoryBase(Reader read);

private:
    bool LoadAssetBundleInternal(const AssetBundleId& assetBundleId);

    const Reader read;
    std::map<AssetBundleId, bool> loadedBundles; // false for those that could not be had
    std::map<std::string, BundleManifestItem> manifest;
};

class BundleBasedMatch3AssetRepository final : public BundleBasedMatch3AssetRepositoryBase {
public:
    BundleBasedMatch3AssetRepository();
};

/// Where what was shipped is no file that could be opened. All else waits for each request.
class AndroidBundleBasedMatch3AssetRepository final : public BundleBasedMatch3AssetRepositoryBase {
public:
    AndroidBundleBasedMatch3AssetRepository();
};

} // namespace Puzzle::Match3
