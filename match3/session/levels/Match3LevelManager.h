#pragma once

#include "base/Fields.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Application;
class Archive;
} // namespace Engine

namespace Puzzle::Match3 {

/// Whose levels these are. The name is part of their address.
enum class DeployType { dev, stable, stage, prod };

/// What a set of levels says of itself.
struct LevelsManifest {
    int Revision = 0;
    std::vector<std::string> Chains;
    std::string Hash;

    void Describe(Base::Fields& f) { f("Revision", Revision)("Chains", Chains)("Hash", Hash); }

    /// None for a text that is no manifest, or names a chain that cannot be the name of a file.
    static std::optional<LevelsManifest> FromJson(const std::string& text);
    std::string ToJson() const;
};

/// Called as the shipped ones are: "0012.bytes". Levels are counted by the order of their names.
bool IsLevelFile(std::string_view name);

/// Of the content that came with the program, for which its levels are made: "0.0.24".
std::string ContentVersion();

/// Where levels come from.
struct LevelsSource {
    std::string host; // its address ends in the folder of the levels; empty: only those that are here
    DeployType deployType = DeployType::prod;
    std::string platform = "Android";
    std::string version = ContentVersion();
    std::vector<std::string> chains; // only these; empty: all
    /// Whether this version of the game can play a level. Without it all are taken.
    std::function<bool(std::string_view level)> canRead = {};
};

/// Keeps the levels of the game, an archive a chain. It starts with the set that was shipped or the one that was kept
/// from an earlier download, whichever is newer, and looks for a newer one on the server. A newer set is taken over
/// when the host asks for it, whole or not at all: each of its levels can be played. One that was of no use is not
/// fetched again.
class Match3LevelManager {
public:
    Match3LevelManager(Engine::Application& app, LevelsSource source, bool onlyLocal = false);

    Base::Signal<> DownloadStarted, DownloadFinished, DownloadFailed;

    bool HasCustomChains() const { return !source.chains.empty(); }
    /// Version of the content and revision of the levels: "0.0.24.37".
    std::string Version() const { return source.version + "." + std::to_string(localManifest.Revision); }
    const std::string& LevelsPackHash() const { return localManifest.Hash; }

    std::vector<std::string> GetChainsForCurrentCache() const;
    /// The levels of a chain by the names of their files, or null.
    std::shared_ptr<const Engine::Archive> TryGetChain(std::string_view chain) const;

    /// Takes over what was downloaded, if anything. Call it when no level is being played.
    bool PrepareCache();
    /// Writes what was taken over to the disk, for the next start.
    void SerializeCache();

    static std::string GetChainBundleName(std::string_view chainName);

private:
    struct LevelBundle {
        std::string Name;
        std::shared_ptr<const Engine::Archive> Bundle;
        bool IsSerialized; // lies in the cache folder
    };

    std::optional<LevelsManifest> LoadManifest(const std::string& folder) const;
    void LoadBundles(const std::string& folder);
    /// Whether the present set is the shipped one, and has this chain as single files, which others read.
    bool IsShippedOpen(const std::string& chain) const;

    struct LevelsUpdate {
        LevelsManifest Manifest;
        std::vector<LevelBundle> Bundles;
    };

    Engine::Routine UpdateLevels();
    /// Returns false after an error, and true also if there is nothing new.
    Engine::RoutineOf<bool> FindUpdate();
    Engine::RoutineOf<LevelsManifest> FetchManifest() const;
    /// Returns none if a chain that the manifest names cannot be had: half a set would mix levels of two revisions.
    Engine::RoutineOf<std::vector<LevelBundle>> FetchBundles(const LevelsManifest& remote,
                                                             const std::vector<std::string>& chains) const;
    Engine::RoutineOf<std::string> FindUseless(const std::vector<LevelBundle>& bundles) const;
    const std::vector<std::string>& ChainsOf(const LevelsManifest& manifest) const;
    std::vector<std::string> MissingChains(const LevelsManifest& remote) const;
    /// Names these chains of the set, and the version of the game that reads them.
    std::string NameOf(const LevelsManifest& remote, const std::vector<std::string>& chains) const;

    Engine::Application& app;
    const LevelsSource source;
    const std::string address, cacheFolder;
    int shippedRevision = -1;
    LevelsManifest localManifest;
    std::vector<LevelBundle> currentCache;
    std::optional<LevelsUpdate> arrived; // waits for PrepareCache
    bool isManifestChanged = false, isShippedSet = false;
    Engine::OwnRoutine update;
};

} // namespace Puzzle::Match3
