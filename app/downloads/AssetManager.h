#pragma once

#include "app/downloads/AssetDownloads.h"
#include "engine/content/Config.h"
#include "engine/net/Web.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"

#include <map>
#include <set>

namespace Dodi {

class Analytics;
class InternetManager;

/// Packages of files that are not shipped with the game, by label.
class AssetPackagesConfig final : public Engine::Config {
public:
    struct Package {
        std::int64_t bytes = 0;
        std::string sha256; // packages with another digest are refused
        void Describe(Base::Fields& f) {
            f("bytes", bytes, {.atLeast = 1});
            FIELDS(f, sha256);
        }
    };
    std::string address; // of the folder with the packages: "<address>/<label>.zip"
    std::map<std::string, Package> packages;

    void Describe(Base::Fields& f) override { FIELDS(f, address, packages); }
};

/// Downloads content for rooms and features that wait for it. Unpacked packages stay on the device.
class AssetManager final : public IAssetDownloads {
public:
    /// `progress` goes from 0 to 1. The bytes are those of the current package, or -1 if it was downloaded before.
    using Progress = std::function<void(float progress, std::int64_t downloadedBytes, std::int64_t totalBytes)>;

    AssetManager(const InternetManager& internet, const Analytics& analytics);
    AssetManager(const AssetManager&) = delete;

    /// Downloads packages one after the other, until all are there: waits for a network, and repeats what has failed. A
    /// package that has arrived twice and couldn't be used is only downloaded again when the server has another one.
    /// `referenceId` is chosen by the caller. Returns false if it is known already; then, and without labels, no
    /// callback is called.
    bool DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels,
                                std::function<void()> onDone = {}, Progress progressCallback = {},
                                std::function<void()> onAttemptFailed = {});
    float GetMultiLabelProgress(const std::string& referenceId) const;
    bool IsMultiLabelDownloadCompleted(const std::string& referenceId) const;
    bool HasActiveDownloads() const;
    /// Returns true if something of this package is missing.
    bool CheckDownloadByLabel(const std::string& label) const { return GetDownloadSize({label}) > 0; }

    std::int64_t GetDownloadSize(const std::vector<std::string>& labels) const override;
    /// Returns true if the device has space for all that is missing of these packages.
    bool HasSpaceFor(const std::vector<std::string>& labels) const;
    /// Returns the bytes of these packages, including what is there already.
    std::int64_t GetTotalSize(const std::vector<std::string>& labels) const;
    /// Gives up after a failure, unlike DownloadAssetsByLabels().
    void Download(const std::vector<std::string>& labels, Engine::Completion<bool> done) override;

private:
    struct Request {
        std::string id;
        std::vector<std::string> labels;
        std::function<void()> onDone, onAttemptFailed;
        Progress progress;
    };
    struct State {
        float progress = 0;
        bool isFinished = false;
    };

    /// Returns null for content that is shipped with the game.
    const AssetPackagesConfig::Package* Find(const std::string& label) const;
    Engine::Routine DownloadAssetsWithLabels(Request request);
    std::string AddressOf(const std::string& label) const { return config->address + "/" + label + ".zip"; }
    Engine::RoutineOf<bool> DownloadLabel(std::string label, Progress progress);
    void ReportFailure(const std::string& label, const std::string& status, std::int64_t arrived) const;
    Engine::RoutineOf<bool> IsKnownAsUnusable(std::string label) const;
    /// Returns what went wrong, or an empty text.
    Engine::RoutineOf<std::string> DownloadAndUnpack(std::string label, std::int64_t size, Progress progress);
    Engine::RoutineOf<Engine::WebAnswer> DownloadFile(std::string label, std::string file, std::int64_t size,
                                                      Progress progress);
    /// Returns what went wrong, or an empty text.
    Engine::RoutineOf<std::string> Unpack(std::string label, std::string file) const;

    const InternetManager& internet;
    const Analytics& analytics;
    const std::shared_ptr<const AssetPackagesConfig> config;
    std::map<std::string, State> requests;               // by their ids
    std::map<std::string, std::int64_t> activeDownloads; // label -> bytes received
    std::set<std::string> reportedWithoutSpace;          // labels for which missing space has been reported
    struct UnusablePackage {
        std::string headers; // headers of the server's file (see FetchVersionHeaders)
        int copies = 0;      // received with these headers
    };
    std::map<std::string, UnusablePackage> unusablePackages; // packages that could not be used, by label
    Engine::OwnRoutines running;
};

} // namespace Dodi
