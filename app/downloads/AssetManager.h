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

/// Content that is not shipped with the game: packages of files, each called by its label.
class AssetPackagesConfig final : public Engine::Config {
public:
    struct Package {
        std::int64_t bytes = 0;
        std::string sha256; // a package with another digest is none of ours
        void Describe(Base::Fields& f) {
            f("bytes", bytes, {.atLeast = 1});
            FIELDS(f, sha256);
        }
    };
    std::string address; // of the folder with them: "<address>/<label>.zip"
    std::map<std::string, Package> packages;

    void Describe(Base::Fields& f) override { FIELDS(f, address, packages); }
};

/// Brings content over the network, for rooms and features that wait for it. What has arrived stays.
class AssetManager final : public IAssetDownloads {
public:
    using Progress = std::function<void(float share, std::int64_t downloadedBytes, std::int64_t totalBytes)>;

    AssetManager(const InternetManager& internet, const Analytics& analytics);
    AssetManager(const AssetManager&) = delete;

    /// One label after the other, until all are there: without a network it waits, and after a failure it tries again.
    /// A package that was of no use comes once more when the server has another one. The id is the caller's. Who names
    /// one that is known, or no labels, is told nothing. Answers whether the id was new.
    bool DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels,
                                std::function<void()> onDone = {}, Progress progressCallback = {},
                                std::function<void()> onAttemptFailed = {});
    float GetMultiLabelProgress(const std::string& referenceId) const;
    bool IsMultiLabelDownloadCompleted(const std::string& referenceId) const;
    bool HasActiveDownloads() const;
    /// Something of it is still to come.
    bool CheckDownloadByLabel(const std::string& label) const { return GetDownloadSize({label}) > 0; }

    std::int64_t GetDownloadSize(const std::vector<std::string>& labels) const override;
    /// The device has, for all that is still to come of them.
    bool HasRoomFor(const std::vector<std::string>& labels) const;
    /// The same with all that is there already.
    std::int64_t GetWholeSize(const std::vector<std::string>& labels) const;
    /// Tries once.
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

    /// Null for what was shipped.
    const AssetPackagesConfig::Package* Find(const std::string& label) const;
    Engine::Routine DownloadAssetsWithLabels(Request request);
    std::string AddressOf(const std::string& label) const { return config->address + "/" + label + ".zip"; }
    Engine::RoutineOf<bool> DownloadLabel(std::string label, Progress progress);
    void TellFailure(const std::string& label, const std::string& status, std::int64_t arrived) const;
    Engine::RoutineOf<bool> IsKnownAsUseless(std::string label) const;
    /// Downloads and unpacks a package. Returns what went wrong, or an empty text.
    Engine::RoutineOf<std::string> Bring(std::string label, std::int64_t size, Progress progress);
    Engine::RoutineOf<Engine::WebAnswer> Receive(std::string label, std::string file, std::int64_t size,
                                                 Progress progress);
    /// Answers with what is wrong, or with nothing.
    Engine::RoutineOf<std::string> Unpack(std::string label, std::string file) const;

    const InternetManager& internet;
    const Analytics& analytics;
    const std::shared_ptr<const AssetPackagesConfig> config;
    std::map<std::string, State> requests;        // by their ids
    std::map<std::string, std::int64_t> underWay; // labels, and how much of each has come
    std::set<std::string> withoutRoom;            // what has been told of in this run
    struct Useless {
        std::string head; // what the server says of it
        int copies = 0;   // that have come with it
    };
    std::map<std::string, Useless> useless; // packages that were of no use, by label
    Engine::OwnRoutines running;
};

} // namespace Dodi
