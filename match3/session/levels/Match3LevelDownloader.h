#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

#include <optional>
#include <string>

namespace Engine {
class Archive;
class Application;
}

namespace Puzzle::Match3 {

/// Keeps all levels of one version of the content in the folder "Levels", unpacked from the newest package on a server.
/// What is installed is remembered in the preferences.
class Match3LevelDownloader {
public:
    Match3LevelDownloader(Engine::Application& app, std::string remoteLevelsLink, std::string contentVersion);
    ~Match3LevelDownloader() { Destroy(); }

    /// From 0 to 1.
    Base::Signal<float> ProgressChanged;
    /// In every case; failures are in the log.
    Base::Signal<> Completed;

    /// Starts over when a download is under way.
    void DownloadLevels();
    /// Ends the download. Nothing more is heard of it.
    void Destroy() { download.Stop(); }

    /// Where the levels are, a folder a chain.
    const std::string& LevelsFolder() const { return levelsFolder; }
    /// The next package takes the place of these levels. Who changes some works in a copy that stays: it has the
    /// package's name, and is made once. None when there are no levels, or it can't be written.
    std::optional<std::string> OwnCopy() const;

private:
    Engine::Routine Run();
    void Install(const std::string& package) const;
    static void Unpack(const Engine::Archive& archive, const std::string& folder);

    Engine::Application& app;
    const std::string versionLink, contentVersion, levelsFolder;
    Engine::OwnRoutine download;
};

} // namespace Puzzle::Match3
