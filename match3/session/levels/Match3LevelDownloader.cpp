/*
 * Brings the folder of levels in the cache to the newest package that the server lists for one
 * content version. Run() fetches the manifest, picks a package, compares it with the version and
 * hash in the preferences, and downloads and installs it only if they differ or the folder is
 * gone. The preferences are written last, so they name a package only once it is in place.
 * Failures travel as exceptions from the helpers up to Run(), which turns them into the text for
 * Error().
 */
#include "match3/session/levels/Match3LevelDownloader.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"

#include <cstdio>
#include <filesystem>
#include <optional>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace Files = Engine::Files;

namespace {

constexpr const char* VersionKey = "LEVELS_MATCH3_VERSION";
constexpr const char* HashKey = "LEVELS_MATCH3_REVISION_HASH";

struct Package {
    int Revision = 0;
    std::string RevisionHash;
};

Package NewestOf(const std::string& manifest) {
    const Engine::Json json = *Engine::Json::Parse(manifest);
    std::optional<Package> newest;
    for (auto& entry : json["Packages"].Entries()) {
        const Package package{static_cast<int>(entry["Revision"].Integer()), entry["RevisionHash"].Text()};
        // With equal revisions the later entry wins, because of >=. The entries needn't be sorted:
        // from 36, 38 and 37 this picks 38.
        if (!newest || package.Revision >= newest->Revision) newest = package;
    }
    if (!newest) throw std::runtime_error("There is no package of levels");
    return *newest;
}

/// Returns, for example, "0.0.24.37" for the content version "0.0.24" and the revision 37.
std::string PackageVersion(const std::string& contentVersion, int revision) {
    int major, minor, build;
    // All three numbers are required, so "0.0" throws. Text after the third is ignored: "0.0.24-a"
    // still gives 0, 0 and 24.
    if (std::sscanf(contentVersion.c_str(), "%d.%d.%d", &major, &minor, &build) != 3)
        throw std::logic_error("Incorrect m3 version format.");
    std::string version;
    for (int part : {major, minor, build}) version += std::to_string(part) + ".";
    return version + std::to_string(revision);
}

Engine::WebRequest Get(std::string address) {
    constexpr std::int64_t maxBytes = 64 << 20; // all levels together
    constexpr double timeLimit = 600;           // seconds
    return {.address = std::move(address),
            .headers = {{"User-Agent", "Other"}},
            .timeLimit = timeLimit,
            .maxBytes = maxBytes};
}

void Check(const Engine::WebAnswer& answer) {
    if (!answer) throw std::runtime_error(answer.error);
}

void Check(Engine::FileResult result) {
    if (result != Engine::FileResult::Done) throw std::runtime_error("The levels cannot be written");
}

} // namespace

// versionLink copies the version before contentVersion moves it away. This relies on the order in
// which the members are declared, which sets the order of initialization, not on the order of this
// list.
Match3LevelDownloader::Match3LevelDownloader(Engine::Application& app, std::string remoteLevelsLink,
                                             std::string version)
    : app(app), versionLink(std::move(remoteLevelsLink) + "/" + version), contentVersion(std::move(version)),
      levelsFolder(app.settings.dataFolder + "/cache/Levels") {}

void Match3LevelDownloader::DownloadLevels() {
    Destroy();
    error.clear();
    download.Start([this]() -> Engine::Routine {
        co_await Run();
        Completed.Raise();
    });
}

Engine::Routine Match3LevelDownloader::Run() {
    try {
        const Engine::OwnWebHandle request(app.web.Send(Get(versionLink + "/ApplicationManifest.manifest")));
        co_await request;
        Check(request.Answer());
        const std::string& manifest = request.Answer().body;
        if (manifest.empty())
            throw std::runtime_error("can't download levels data manifest for version " + contentVersion);

        const Package package = NewestOf(manifest);
        const std::string version = PackageVersion(contentVersion, package.Revision);
        // The operating system may empty the cache at any time, so the preferences alone are not enough.
        if (!Files::Exists(levelsFolder) || app.preferences.GetText(VersionKey, "None") != version ||
            app.preferences.GetText(HashKey, "None") != package.RevisionHash) {
            const Engine::OwnWebHandle levels(
                app.web.Send(Get(versionLink + "/" + std::to_string(package.Revision) + "/levels.pack")));
            // Progress is polled once per frame and passed on only when it has changed. The loop
            // can end before the last change is seen, so 1 is raised separately below, after the
            // answer has passed its check.
            float reportedProgress = 0;
            while (!levels.IsDone()) {
                if (levels.Progress() != reportedProgress) {
                    reportedProgress = levels.Progress();
                    ProgressChanged.Raise(reportedProgress);
                }
                co_await Engine::NextFrame();
            }
            Check(levels.Answer());
            ProgressChanged.Raise(1);
            Install(levels.Answer().body);
        }
        app.preferences.SetText(VersionKey, version);
        app.preferences.SetText(HashKey, package.RevisionHash);
    } catch (const std::exception& exception) {
        error = exception.what();
        Engine::Log::Error("The levels have not been downloaded: " + error);
    }
}

void Match3LevelDownloader::Install(const std::string& package) const {
    const auto archive = Engine::Archive::Open(package);
    if (!archive) throw std::runtime_error("The package of levels is damaged");

    // The old levels stay in place until the new ones are complete.
    const std::string newFolder = levelsFolder + ".new";
    // A run that was cut off may have left files here, which would otherwise mix with the new
    // package.
    Files::Delete(newFolder);
    try {
        Unpack(*archive, newFolder);
    } catch (...) {
        Files::Delete(newFolder);
        throw;
    }
    // If the program stops between these two steps, or the move fails, the folder is missing.
    // Run() then finds it gone at the next download and fetches the package again, whatever the
    // preferences say.
    Files::Delete(levelsFolder);
    Check(Files::Move(newFolder, levelsFolder));
}

void Match3LevelDownloader::Unpack(const Engine::Archive& archive, const std::string& folder) {
    constexpr std::size_t maxSize = 256 << 20;
    // Counts the unpacked bytes of all files together, since the limit on the download covers only
    // the packed size. It is checked before each write, so no more than 256 MiB of content is
    // written.
    std::size_t size = 0;
    Check(Files::MakeFolder(folder));
    for (auto& name : archive.Names()) {
        const auto path = Files::Inside(folder, name);
        if (!path) {
            Engine::Log::Warning(
                "A file in the package of levels is skipped, because its path leads out of the folder: " + name);
            continue;
        }
        const auto content = archive.Read(name);
        if (!content) throw std::runtime_error("The package of levels is damaged at " + name);
        size += content->size();
        if (size > maxSize) throw std::runtime_error("The package of levels is too large");
        Check(Files::Write(*path, *content));
    }
}

std::optional<std::string> Match3LevelDownloader::MakeEditableCopy() const {
    const std::string name = app.preferences.GetText(VersionKey) + "-" + app.preferences.GetText(HashKey);
    const auto copy = Files::Inside(app.settings.dataFolder, "levels-" + name);
    // The name holds version and hash, so a package that differs in either gets another folder. An
    // existing copy is returned as it is, which keeps a developer's edits.
    if (!copy || Files::Exists(*copy)) return copy;
    // Copied under another name and moved at the end, so that the final name appears only for a
    // complete copy; the check above relies on that.
    const std::string newFolder = *copy + ".new";
    Files::Delete(newFolder);
    std::error_code error;
    std::filesystem::copy(levelsFolder, newFolder, std::filesystem::copy_options::recursive, error);
    if (!error && Files::Move(newFolder, *copy) == Engine::FileResult::Done) return copy;
    Engine::Log::Error("The downloaded levels cannot be copied to " + *copy);
    return {};
}

} // namespace Puzzle::Match3
