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

/// Environment whose levels are downloaded. Its name is part of the address.
enum class DeployType { dev, stable, stage, prod };

/// Description of a set of levels, as stored beside it. `Hash` tells sets apart.
struct LevelsManifest {
    int Revision = 0;
    std::vector<std::string> Chains;
    std::string Hash;

    void Describe(Base::Fields& f) { f("Revision", Revision)("Chains", Chains)("Hash", Hash); }

    /// Returns none if the text is no manifest, or a chain in it has a name that can't be a file name.
    static std::optional<LevelsManifest> FromJson(const std::string& text);
    std::string ToJson() const;
};

/// True for names like "0012.bytes": four digits and the extension.
bool IsLevelFile(std::string_view name);

/// Version of the shipped content, for which its levels are made: "0.0.24".
std::string ContentVersion();

/// Where levels are downloaded from, and which of them.
struct LevelsSource {
    std::string host; // URL of the folder with all levels; empty = no downloads
    DeployType deployType = DeployType::prod;
    std::string platform = "Android";
    std::string version = ContentVersion();
    std::vector<std::string> chains; // chains to use; empty = all
    /// Whether this version of the game can play a level, given the content of its file. Null: all levels are accepted.
    std::function<bool(std::string_view level)> canRead = {};
};

/// Keeps the levels of the game up to date, as one archive per chain. Starts with the shipped set or the cached one of
/// an earlier download, whichever is newer, and looks for a newer set on the server. A downloaded set is used after
/// PrepareCache(), and only if each of its levels can be played; a set that was refused is not downloaded again.
class Match3LevelManager {
public:
    Match3LevelManager(Engine::Application& app, LevelsSource source, bool onlyLocal = false);

    Base::Signal<> DownloadStarted, DownloadFinished, DownloadFailed;

    bool HasCustomChains() const { return !source.chains.empty(); }
    /// Content version and revision of the levels: "0.0.24.37".
    std::string Version() const { return source.version + "." + std::to_string(localManifest.Revision); }
    const std::string& LevelsPackHash() const { return localManifest.Hash; }

    std::vector<std::string> GetChainsForCurrentCache() const;
    /// Returns the archive of a chain, with the levels by file name. Null if the chain was neither cached nor shipped
    /// as an archive.
    std::shared_ptr<const Engine::Archive> TryGetChain(std::string_view chain) const;

    /// Starts using the downloaded levels, if there are any, and returns whether there were. Must not be called while a
    /// level is played.
    bool PrepareCache();
    /// Saves the levels taken over by PrepareCache() in the cache folder, for the next start.
    void SerializeCache();

    static std::string GetChainBundleName(std::string_view chainName);

private:
    struct LevelBundle {
        std::string Name;
        std::shared_ptr<const Engine::Archive> Bundle;
        bool IsSerialized; // already in the cache folder
    };

    std::optional<LevelsManifest> LoadManifest(const std::string& folder) const;
    void LoadBundles(const std::string& folder);
    /// Whether the current set is the shipped one and has this chain as a folder of single files. Such chains are not
    /// loaded here: UpdatedLevelsBackend reads them.
    bool IsShippedAsFolder(const std::string& chain) const;

    struct LevelsUpdate {
        LevelsManifest Manifest;
        std::vector<LevelBundle> Bundles;
    };

    Engine::Routine UpdateLevels();
    /// Downloads and checks the levels that are new on the server; PrepareCache() then takes them over. Returns false
    /// after an error, or if the set on the server was refused before. True also if there is nothing new.
    Engine::RoutineOf<bool> DownloadUpdate();
    Engine::RoutineOf<LevelsManifest> FetchManifest() const;
    /// Returns none if a chain that the manifest names cannot be had: half a set would mix levels of two revisions.
    Engine::RoutineOf<std::vector<LevelBundle>> FetchBundles(const LevelsManifest& remote,
                                                             const std::vector<std::string>& chains) const;
    /// Returns why downloaded levels can't be used; empty if they can.
    Engine::RoutineOf<std::string> FindProblem(const std::vector<LevelBundle>& bundles) const;
    const std::vector<std::string>& ChainsOf(const LevelsManifest& manifest) const;
    std::vector<std::string> MissingChains(const LevelsManifest& remote) const;
    /// Identifies a downloaded set, with the version of the game that tried to read it. Used to remember refused sets.
    std::string NameOf(const LevelsManifest& remote, const std::vector<std::string>& chains) const;

    Engine::Application& app;
    const LevelsSource source;
    const std::string address, cacheFolder;
    int shippedRevision = -1;
    LevelsManifest localManifest;
    std::vector<LevelBundle> currentCache;
    std::optional<LevelsUpdate> downloaded; // not used before PrepareCache()
    bool isManifestChanged = false, isShippedSet = false;
    Engine::OwnRoutine update;
};

} // namespace Puzzle::Match3
