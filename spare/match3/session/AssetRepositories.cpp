/*
 * Finds assets of levels by bundle and asset id, in plain content folders or in archives that are
 * unpacked on demand. Sources that lack an asset return null, which lets CompositeAssetRepository
 * go on to its next source. For bundles, the constructor reads the manifest through the given
 * Reader, then Find() loads the bundle with its dependencies and asks the content for the address
 * made of both ids. The results of loading are shared through `loadedBundles` until
 * UnloadBundles() clears it.
 */
#include "spare/match3/session/AssetRepositories.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/content/Downloaded.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/net/Web.h"

#include <chrono>
#include <stdexcept>
#include <thread>

namespace Puzzle::Match3 {

using Engine::App;
namespace Files = Engine::Files;
namespace Log = Engine::Log;

std::optional<std::string> ObjectsOnlyAssetRepository::GetBinaryAsset(const AssetId& assetId) {
    throw std::logic_error("There are no binary assets here, such as " + assetId.Id);
}

std::optional<std::string> CompositeAssetRepository::GetBinaryAsset(const AssetId& assetId) {
    for (IObjectAssetRepository* source : sources)
        if (auto asset = source->GetBinaryAsset(assetId)) return asset;
    return std::nullopt;
}

std::shared_ptr<void> CompositeAssetRepository::Find(Base::TypeKey kind, const AssetBundleId& assetBundleId,
                                                     const AssetId& assetId) {
    // Null means "go on", but an exception ends the search. A source that throws, like
    // AssetDatabaseBasedMatch3AssetRepository, therefore hides the sources behind it.
    for (IObjectAssetRepository* source : sources)
        if (auto asset = source->Find(kind, assetBundleId, assetId)) return asset;
    return nullptr;
}

std::shared_ptr<void> AssetDatabaseBasedMatch3AssetRepository::Find(Base::TypeKey, const AssetBundleId&,
                                                                    const AssetId& assetId) {
    throw std::logic_error("No asset database has " + assetId.Id);
}

// --- folders

std::shared_ptr<void> ViewFactoryElements::Find(Base::TypeKey kind, const AssetBundleId&, const AssetId& assetId) {
    // Names must match exactly. A name that isn't listed gives null without asking the content.
    const auto view = views.find(assetId.Id);
    return view == views.end() ? nullptr : App().content.Load(kind, view->second);
}

// `settings` is still unset while it is being looked up here. Find() uses it for
// Match3FeaturesBundle only, so the settings themselves must stay in another bundle.
ResourceBasedMatch3AssetRepository::ResourceBasedMatch3AssetRepository()
    : settings(
          GetAsset<ResourceBasedAssetRepositorySettings>(Match3AssetRepositoryKeys::Match3SessionsBundle, settingsId)) {
    if (!settings) throw std::runtime_error("There is no " + settingsId.Id);
}

std::shared_ptr<void> ResourceBasedMatch3AssetRepository::Find(Base::TypeKey kind, const AssetBundleId& assetBundleId,
                                                               const AssetId& assetId) {
    using namespace Match3AssetRepositoryKeys;
    if (assetBundleId == Match3FeaturesBundle)
        return settings->ViewFactoryElementsAssetRepository.Find(kind, assetBundleId, assetId);
    // The asset "Shop" of Match3UIBundle, for example, is loaded from "WindowFactory/Shop". A
    // bundle without a folder gives null.
    const char* const folder = assetBundleId == Match3SessionsBundle ? "SessionPrefabs/"
                               : assetBundleId == Match3UIBundle     ? "WindowFactory/"
                               : assetBundleId == MatchIconsBundle   ? "Elements/Boosters/"
                                                                     : nullptr;
    return folder ? App().content.Load(kind, folder + assetId.Id) : nullptr;
}

// --- bundles

/// Returns an empty path if the name leads out of the folder.
static std::string PathOf(const std::string& name) {
    return Files::Inside(App().settings.contentFolder + "/AssetBundles", name).value_or("");
}

BundleBasedMatch3AssetRepositoryBase::BundleBasedMatch3AssetRepositoryBase(Reader newRead) : read(std::move(newRead)) {
    // Platforms other than Android share the manifest "desktop-asset-bundles.json".
    const std::string name =
        std::string(App().device.platform == Engine::PlatformKind::Android ? "android" : "desktop") +
        "-asset-bundles.json";
    const auto text = read(PathOf(name), nullptr);
    if (!text) throw std::runtime_error("There is no " + name);
    if (const auto parsed = Engine::FromJsonText(*text, manifest); !parsed)
        throw std::runtime_error(parsed.GetError().Within(name).ToText());
}

bool BundleBasedMatch3AssetRepositoryBase::LoadAssetBundleInternal(const AssetBundleId& assetBundleId) {
    // The entry is added as false before any work. If A and B depend on each other, the nested
    // call for A finds this entry and returns, which ends the recursion. A failed bundle keeps the
    // false, so it isn't read again at each request. The iterator stays valid while nested calls
    // add entries, because insertion into a std::map doesn't invalidate iterators.
    const auto [bundle, isNew] = loadedBundles.emplace(assetBundleId, false);
    if (!isNew) return bundle->second;
    const std::string& id = assetBundleId.Id;
    // A bundle that the manifest doesn't list is still tried, just without dependencies. The
    // results of the nested calls are ignored, so a failed dependency is logged but doesn't stop
    // this bundle.
    if (const auto item = manifest.find(id); item != manifest.end())
        for (const std::string& dependency : item->second.dependencies) LoadAssetBundleInternal({dependency});
    auto bytes = read(PathOf(id), &assetBundleId);
    const auto package = bytes ? Engine::Archive::Open(std::move(*bytes)) : nullptr;
    if (!package) {
        Log::Error("Can't load bundle " + id);
        return false;
    }
    // A file that can't be unpacked is only logged. The others are still added, and the bundle
    // counts as loaded.
    for (const std::string& name : package->Names())
        if (!Engine::AddToDownloadedContent(*package, name))
            Log::Error(name + " of the bundle " + id + " cannot be unpacked");
    return bundle->second = true;
}

std::shared_ptr<void> BundleBasedMatch3AssetRepositoryBase::Find(Base::TypeKey kind, const AssetBundleId& assetBundleId,
                                                                 const AssetId& assetId) {
    const bool isLoaded = LoadAssetBundleInternal(assetBundleId);
    auto asset = isLoaded ? App().content.Load(kind, assetBundleId.Id + "/" + assetId.Id) : nullptr;
    // Null is returned after logging, not thrown. Within a composite source, these errors can thus
    // appear although a later source has the asset.
    if (!asset) {
        Log::Error("bundle=" + assetBundleId.Id + ", asset=" + assetId.Id);
        Log::Error(isLoaded ? "There is no such asset in the bundle" : "There is no such bundle");
    }
    return asset;
}

void BundleBasedMatch3AssetRepositoryBase::UnloadBundles() {
    // Bundles are read and unpacked again at their next request, and failed ones get another try.
    // The manifest is kept.
    loadedBundles.clear();
    App().content.UnloadUnused();
}

static std::optional<std::string> Request(const std::string& path, const AssetBundleId* bundle) {
    if (bundle) Log::Message("TryLoadBundle url=" + path + ", id=" + bundle->Id);
    Engine::Web web;
    web.readsFiles = true;
    const auto request =
        web.Send({.address = path.find("://") == path.npos ? "file://" + path : path, .maxBytes = 64 << 20});
    // `web` is local to this call, so it has to be run here until the request is done. The short
    // sleep keeps the wait from using a whole processor core.
    while (!request.IsDone()) {
        web.Run();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // A failed request becomes an empty result, as the Reader requires. The caller then throws for
    // the manifest, or marks the bundle as failed.
    return request.Answer() ? std::optional(request.Answer().body) : std::nullopt;
}

BundleBasedMatch3AssetRepository::BundleBasedMatch3AssetRepository()
    : BundleBasedMatch3AssetRepositoryBase([](auto& path, auto*) { return Files::Read(path); }) {}

AndroidBundleBasedMatch3AssetRepository::AndroidBundleBasedMatch3AssetRepository()
    : BundleBasedMatch3AssetRepositoryBase(Request) {}

} // namespace Puzzle::Match3
