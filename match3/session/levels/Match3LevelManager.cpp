/*
 * Loads one set of level archives at the start, then looks for a better one on the server while
 * the game runs. The constructor picks the cached or the shipped set and starts UpdateLevels(),
 * which downloads new archives and checks them. The result waits in `downloaded` and changes
 * nothing until PrepareCache() merges it into currentCache. SerializeCache() has work only after
 * that, and writes the set where the constructor looks for it at the next start. The last set that
 * failed the check is remembered in the preferences, so that it is not fetched again.
 */
#include "match3/session/levels/Match3LevelManager.h"

#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"
#include "sdk/device/TargetSettings.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace Files = Engine::Files;
namespace Log = Engine::Log;

namespace {

constexpr const char* ManifestFileName = "LEVELS_MANIFEST.manifest";
constexpr const char* RefusedLevelsKey = "LEVELS_OF_NO_USE";
constexpr std::string_view LevelExtension = ".bytes";
constexpr std::size_t LevelNameDigits = 4;
constexpr std::size_t MaxLevelBytes = 1 << 20;
constexpr std::int64_t MaxChainBytes = 64 << 20;
constexpr double DownloadTimeLimit = 600; // seconds
// Indexed by the value of DeployType, so the order must match that enum. The names become part of
// the address.
constexpr const char* DeployTypeNames[] = {"dev", "stable", "stage", "prod"};

bool Write(const std::string& path, const std::string& content) {
    if (Files::Write(path, content) == Engine::FileResult::Done) return true;
    Log::Error("Match3LevelManager - The file '" + path + "' can't be written.");
    return false;
}

/// Chain names may come from a server, and they become file names.
LevelsSource Checked(LevelsSource source) {
    std::erase_if(source.chains, [](const std::string& chain) { return !Files::IsName(chain); });
    return source;
}

// Lowers the letters A to Z, so "Main" in the folder F gives "F/main_levels_pack.bundle". Only
// local files are named this way; the address on the server keeps the case of the chain.
std::string BundleFile(const std::string& folder, std::string_view chain) {
    std::string name = Match3LevelManager::GetChainBundleName(chain);
    for (char& c : name)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return folder + "/" + name;
}

} // namespace

std::optional<LevelsManifest> LevelsManifest::FromJson(const std::string& text) {
    LevelsManifest manifest;
    const bool isValid = Engine::FromJsonText(text, manifest) && std::ranges::all_of(manifest.Chains, Files::IsName);
    return isValid ? std::optional(manifest) : std::nullopt;
}

// The first character that isn't a digit must be at index 4, where the extension starts:
// "0012.bytes" has 4 + 6 characters and passes, while "012a.bytes" has a letter at index 3 and
// fails.
bool IsLevelFile(std::string_view name) {
    return name.size() == LevelNameDigits + LevelExtension.size() && name.ends_with(LevelExtension) &&
           name.find_first_not_of("0123456789") == LevelNameDigits;
}

static bool HasLevels(const Engine::Archive& bundle) { return std::ranges::any_of(bundle.Names(), IsLevelFile); }

std::string ContentVersion() {
    const auto text = Engine::Files::Read(Engine::App().settings.contentFolder + "/levels/m3version");
    return text ? Base::Trim(*text) : "0.0.24";
}

std::string LevelsManifest::ToJson() const { return Engine::ToJson(*this).ToText(); }

// The address and the cache folder are built from `source`, which must therefore stay declared
// before them. The content version is part of the cache folder, so levels cached for another
// version are not found.
Match3LevelManager::Match3LevelManager(Engine::Application& app, LevelsSource levelsSource, bool onlyLocal)
    : app(app), source(Checked(std::move(levelsSource))),
      address(source.host + "/" + DeployTypeNames[static_cast<int>(source.deployType)] + "/" + source.version + "/"),
      cacheFolder(app.settings.dataFolder + "/cache/M3Levels/" + source.version) {
    const std::string shippedFolder = app.settings.contentFolder + "/M3Levels";
    Log::Message("Match3LevelManager - Loading cache manifest...");
    const auto cached = LoadManifest(cacheFolder);
    Log::Message("Match3LevelManager - Loading buildin manifest...");
    const auto shipped = LoadManifest(shippedFolder);
    if (shipped) shippedRevision = shipped->Revision;
    // On a tie the cache wins. Without a shipped manifest shippedRevision stays -1, so a cached
    // set of revision 0 is enough. A cached 37 loses to a shipped 40, as can happen after an
    // update of the game.
    if (cached && cached->Revision >= shippedRevision) {
        Log::Message("Match3LevelManager - Loading cache levels...");
        localManifest = *cached;
        LoadBundles(cacheFolder);
    } else {
        Log::Message("Match3LevelManager - Cache manifest loading failed.");
        Log::Message("Match3LevelManager - Loading buildin levels...");
        localManifest = shipped.value_or(LevelsManifest());
        // Must be set before LoadBundles(), which asks IsShippedAsFolder() about each chain.
        isShippedSet = true;
        LoadBundles(shippedFolder);
    }
    if (!onlyLocal) update.Start([this] { return UpdateLevels(); });
}

std::optional<LevelsManifest> Match3LevelManager::LoadManifest(const std::string& folder) const {
    const std::string path = folder + "/" + ManifestFileName;
    const auto text = Files::Read(path);
    auto manifest = text ? LevelsManifest::FromJson(*text) : std::nullopt;
    if (!manifest)
        Log::Warning("Match3LevelManager - Manifest " + std::string(ManifestFileName) + " not found by path: '" + path +
                     "'.");
    return manifest;
}

void Match3LevelManager::LoadBundles(const std::string& folder) {
    for (auto& chain : ChainsOf(localManifest)) {
        if (IsShippedAsFolder(chain)) continue;
        const std::string path = BundleFile(folder, chain);
        auto bytes = Files::Read(path);
        // Moving the text out leaves the optional engaged, so `bytes` still tells below whether
        // the file was found. A chain whose archive fails is left out, and the others are loaded
        // all the same.
        auto bundle = bytes ? Engine::Archive::Open(*std::move(bytes)) : nullptr;
        if (bundle && HasLevels(*bundle))
            currentCache.push_back({chain, std::move(bundle), folder == cacheFolder});
        else if (!bytes && isShippedSet)
            Log::Warning("Match3LevelManager - Bundle " + path + " not found.");
        else
            Log::Warning("Match3LevelManager - Bundle file '" + path + (bytes ? "' can't be loaded." : "' not found."));
    }
}

bool Match3LevelManager::IsShippedAsFolder(const std::string& chain) const {
    return isShippedSet && Files::Exists(app.settings.contentFolder + "/levels/" + chain);
}

std::vector<std::string> Match3LevelManager::GetChainsForCurrentCache() const {
    std::vector<std::string> names;
    for (auto& bundle : currentCache) names.push_back(bundle.Name);
    return names;
}

std::shared_ptr<const Engine::Archive> Match3LevelManager::TryGetChain(std::string_view chain) const {
    const auto* found = Base::FindBy(currentCache, chain, &LevelBundle::Name);
    return found ? found->Bundle : nullptr;
}

std::string Match3LevelManager::GetChainBundleName(std::string_view chainName) {
    return std::string(chainName) + "_levels_pack.bundle";
}

Engine::Routine Match3LevelManager::UpdateLevels() {
    DownloadStarted.Raise();
    const bool isDone = (co_await DownloadUpdate()).value_or(false);
    if (!isDone) Log::Message("Match3LevelManager - Update failed.");
    (isDone ? DownloadFinished : DownloadFailed).Raise();
}

Engine::RoutineOf<bool> Match3LevelManager::DownloadUpdate() {
    const auto remote = co_await FetchManifest();
    if (!remote) co_return false;
    const bool isSameSet = remote->Hash == localManifest.Hash;
    // After an update of the game, the shipped levels may be newer than those on the server.
    if (remote->Revision < (isSameSet ? localManifest.Revision : shippedRevision)) {
        Log::Message("Match3LevelManager - Levels up to date.");
        co_return true;
    }

    const bool isUpdate = !isSameSet || remote->Revision > localManifest.Revision;
    Log::Message("Match3LevelManager - Start loading " + std::string(isUpdate ? "new levels" : "additional chains") +
                 ". Revision = " + std::to_string(remote->Revision));
    // For a new set, all chains in use are fetched. For the set already in use, only chosen chains
    // that are not loaded yet are added, which gives an empty list if no chains were chosen.
    const auto chains = isUpdate ? ChainsOf(*remote) : MissingChains(*remote);
    const std::string name = NameOf(*remote, chains);
    if (app.preferences.GetText(RefusedLevelsKey) == name) {
        Log::Message("Match3LevelManager - Skipped: these levels could not be used before.");
        co_return false;
    }
    auto bundles = co_await FetchBundles(*remote, chains);
    // Having no bundles is a success only when none were wanted. FetchBundles() leaves out chosen
    // chains that the manifest doesn't name if they fail, so a list with entries can still end
    // with nothing.
    if (!bundles || (bundles->empty() && (isUpdate || !chains.empty()))) co_return false;

    // No value means that the check gave no result, and counts as a problem; an empty text means
    // that none was found.
    const std::string problem = (co_await FindProblem(*bundles)).value_or("an error");
    if (!problem.empty()) {
        Log::Error("Match3LevelManager - The downloaded levels cannot be used: " + problem);
        // Only the latest refused name is kept. Another revision, hash, list of chains or game
        // version gives another name, so the levels are tried again then.
        app.preferences.SetText(RefusedLevelsKey, name);
        co_return false;
    }
    if (!bundles->empty()) downloaded = {*remote, *std::move(bundles)};
    Log::Message("Match3LevelManager - Update completed.");
    co_return true;
}

Engine::RoutineOf<LevelsManifest> Match3LevelManager::FetchManifest() const {
    Log::Message("Match3LevelManager - Checking updates...");
    const Engine::OwnWebHandle request(app.web.Send({.address = address + ManifestFileName}));
    co_await request;
    const auto& answer = request.Answer();
    if (!answer) Log::Warning("Match3LevelManager - Manifest downloading failed. Error: " + answer.error);
    auto manifest = answer ? LevelsManifest::FromJson(answer.body) : std::nullopt;
    if (!manifest) Log::Error("Match3LevelManager - Remote manifest loading failed.");
    co_return manifest;
}

auto Match3LevelManager::FetchBundles(const LevelsManifest& remote, const std::vector<std::string>& chains) const
    -> Engine::RoutineOf<std::vector<LevelBundle>> {
    // With the host H, "prod", "0.0.24", the revision 37 and "Android", this is
    // "H/prod/0.0.24/37/Android/".
    const std::string folder = address + std::to_string(remote.Revision) + "/" + source.platform + "/";
    std::vector<LevelBundle> bundles;
    for (auto& chain : chains) {
        Log::Message("Match3LevelManager - Downloading chain: " + chain + "...");
        const Engine::OwnWebHandle request(app.web.Send({.address = folder + GetChainBundleName(chain),
                                                         .timeLimit = DownloadTimeLimit,
                                                         .maxBytes = MaxChainBytes}));
        co_await request;
        const auto& answer = request.Answer();
        if (auto bundle = answer ? Engine::Archive::Open(answer.body) : nullptr) {
            bundles.push_back({chain, std::move(bundle), false});
            continue;
        }
        Log::Error("Download levels status - " + std::string(Base::NameOf(answer.result)) + "; Error: " + answer.error);
        // Only a chosen chain that the manifest doesn't name may fail without giving up the whole
        // download.
        if (Base::Contains(remote.Chains, chain)) co_return std::nullopt;
    }
    co_return bundles;
}

Engine::RoutineOf<std::string> Match3LevelManager::FindProblem(const std::vector<LevelBundle>& bundles) const {
    constexpr int levelsPerFrame = 10;
    int readCount = 0;
    for (auto& bundle : bundles) {
        if (!HasLevels(*bundle.Bundle)) co_return bundle.Name + " has none";
        for (auto& name : bundle.Bundle->Names()) {
            if (!source.canRead || !IsLevelFile(name)) continue;
            const auto level = bundle.Bundle->Read(name, MaxLevelBytes);
            if (!level || !source.canRead(*level)) co_return bundle.Name + "/" + name + " can't be read";
            // Waits for the next frame after the 10th, 20th, 30th level and so on, counted across
            // all bundles, because reading a large set in one go would hold up the game.
            if (++readCount % levelsPerFrame == 0) co_await Engine::NextFrame();
        }
    }
    co_return "";
}

const std::vector<std::string>& Match3LevelManager::ChainsOf(const LevelsManifest& manifest) const {
    return HasCustomChains() ? source.chains : manifest.Chains;
}

std::vector<std::string> Match3LevelManager::MissingChains(const LevelsManifest& remote) const {
    std::vector<std::string> missing;
    for (auto& chain : source.chains)
        if (!TryGetChain(chain) && !IsShippedAsFolder(chain) && Base::Contains(remote.Chains, chain))
            missing.push_back(chain);
    return missing;
}

std::string Match3LevelManager::NameOf(const LevelsManifest& remote, const std::vector<std::string>& chains) const {
    std::string name = Base::Format("{0}{1} {2}, version {3}:", address, remote.Revision, remote.Hash,
                                    Modules::General::TargetSettings::Instance().versionName);
    for (auto& chain : chains) name += " " + chain;
    return name;
}

bool Match3LevelManager::PrepareCache() {
    // Empties `downloaded`, so a set is taken over only once.
    auto next = std::exchange(downloaded, {});
    if (!next) return false;
    Log::Message("Match3LevelManager - Prepare new cache.");
    // Replaces by name: a chain without a downloaded archive keeps its current one, as when only
    // missing chains were fetched. The new archives arrive with IsSerialized false, so
    // SerializeCache() writes them.
    for (auto& bundle : next->Bundles)
        if (auto* current = Base::FindBy(currentCache, bundle.Name, &LevelBundle::Name))
            *current = std::move(bundle);
        else
            currentCache.push_back(std::move(bundle));
    localManifest = std::move(next->Manifest);
    isShippedSet = false;
    isManifestChanged = true;
    return true;
}

void Match3LevelManager::SerializeCache() {
    if (!isManifestChanged) return;
    // Without a manifest, a half-written set is ignored at the next start.
    const std::string manifestPath = cacheFolder + "/" + ManifestFileName;
    Files::Delete(manifestPath);
    // Archives loaded from the shipped folder are written too, as the next start reads the whole
    // set from one folder.
    for (auto& bundle : currentCache) {
        if (bundle.IsSerialized) continue;
        Log::Message("Match3LevelManager - Serialize bundle: " + GetChainBundleName(bundle.Name));
        // After a failed write isManifestChanged stays true, so a later call tries again and skips
        // the archives already written.
        if (!Write(BundleFile(cacheFolder, bundle.Name), bundle.Bundle->Bytes())) return;
        bundle.IsSerialized = true;
    }
    isManifestChanged = !Write(manifestPath, localManifest.ToJson());
}

} // namespace Puzzle::Match3
