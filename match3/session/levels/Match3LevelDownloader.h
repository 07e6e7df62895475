#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

#include <optional>
#include <string>

namespace Engine {
class Archive;
class Application;
} // namespace Engine

namespace Puzzle::Match3 {

/// Downloads all levels of one content version as a package, and unpacks them into the folder "Levels" of the cache,
/// with a subfolder for each chain. The preferences remember which package is installed.
class Match3LevelDownloader {
public:
    Match3LevelDownloader(Engine::Application& app, std::string remoteLevelsLink, std::string contentVersion);
    ~Match3LevelDownloader() { Destroy(); }

    /// Progress of the download, from 0 to 1.
    Base::Signal<float> ProgressChanged;
    /// Raised at the end of each download, also of a failed one.
    Base::Signal<> Completed;

    /// Starts the download. A running one is cancelled first.
    void DownloadLevels();
    /// Cancels the download. `Completed` is not raised then.
    void Destroy() { download.Stop(); }

    /// Returns why the last download has failed. Empty if it has not.
    const std::string& Error() const { return error; }

    /// Copies the installed levels into a folder that later downloads leave alone, for developers who edit them.
    /// Returns the copy that exists if there is one for the same package, and none after an error.
    std::optional<std::string> MakeEditableCopy() const;

private:
    Engine::Routine Run();
    void Install(const std::string& package) const;
    static void Unpack(const Engine::Archive& archive, const std::string& folder);

    Engine::Application& app;
    const std::string versionLink, contentVersion, levelsFolder;
    std::string error;
    Engine::OwnRoutine download;
};

} // namespace Puzzle::Match3
