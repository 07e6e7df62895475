#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Dodi {

class IAssetDownloads;

/// Download that a caller waits for.
struct DownloadHandle {
    std::string Id;
    bool Finished = false; // may be true from the start: then `Done` was raised before
    Base::Signal<> Done;
    Base::Signal<float> Progress;
    Base::Signal<const std::string& /*why*/> Error; // never raised by AssetBundleManager, which doesn't give up

    /// Must be called by a manager that gives up the download.
    void OnError(const std::string& why) {
        Finished = true;
        Error.Raise(why);
    }
};

/// Downloads packages without which a screen can't open. Each download has a name, under which any number of callers
/// can wait for it.
class IAssetBundleManager {
public:
    using Callback = std::function<void()>;
    using ProgressCallback = std::function<void(float)>;

    virtual ~IAssetBundleManager() = default;
    virtual bool HasActiveDownloads() const = 0;
    virtual bool WasDownloadStartedOnce(const std::string& referenceId) const = 0;
    virtual bool IsDownloadFinished(const std::string& referenceId) const = 0;
    bool IsMultiLabelDownloadCompleted(const std::string& referenceId) const { return IsDownloadFinished(referenceId); }
    virtual float GetMultiLabelProgress(const std::string& referenceId) const = 0;
    /// Both callbacks may be empty. A download that is known already keeps its first labels.
    virtual void DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels,
                                        Callback onDone, ProgressCallback progressCallback) = 0;
    std::shared_ptr<DownloadHandle> DownloadAssetsByLabels(const std::string& referenceId,
                                                           const std::vector<std::string>& labels);
};

/// Repeats failed downloads almost at once and never gives up, because the player may be waiting for the screen.
/// Downloads in the background use the AssetManager, which pauses after a failure and reports it.
class AssetBundleManager final : public IAssetBundleManager {
public:
    explicit AssetBundleManager(IAssetDownloads& downloads) : downloads(downloads) {}
    AssetBundleManager(const AssetBundleManager&) = delete;

    bool HasActiveDownloads() const override;
    bool WasDownloadStartedOnce(const std::string& referenceId) const override;
    bool IsDownloadFinished(const std::string& referenceId) const override;
    float GetMultiLabelProgress(const std::string& referenceId) const override;
    void DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels, Callback onDone,
                                ProgressCallback progressCallback) override;
    using IAssetBundleManager::DownloadAssetsByLabels;

private:
    struct BundleDownloadInfo {
        bool finished = false;
        float progress = 0;
        std::vector<Callback> doneCallbacks;
        std::vector<ProgressCallback> progressCallbacks;
    };
    Engine::Routine DownloadAssetsWithLabels(std::string referenceId, std::vector<std::string> labels);
    Engine::RoutineOf<bool> DownloadLabel(std::string label, ProgressCallback reportProgress);

    IAssetDownloads& downloads;
    std::map<std::string, BundleDownloadInfo> downloadProcessMap;
    Engine::OwnRoutines running;
};

} // namespace Dodi
