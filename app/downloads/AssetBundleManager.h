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

/// Somebody waits for packages.
struct DownloadHandle {
    std::string Id;
    bool Finished = false; // perhaps from the beginning: then nobody hears of it any more
    Base::Signal<> Done;
    Base::Signal<float> Progress;
};

/// Brings the packages that a screen can't open without, under a name by which any number of callers wait for the same.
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
    /// Either callback may be missing. A name that is known keeps its first labels.
    virtual void DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels,
                                        Callback onDone, ProgressCallback progressCallback) = 0;
    std::shared_ptr<DownloadHandle> DownloadAssetsByLabels(const std::string& referenceId,
                                                           const std::vector<std::string>& labels);
};

/// The player may stand before the closed screen: it tries again at once and never gives up. Where nobody waits yet,
/// the AssetManager takes its time, and says what has failed.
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
        std::vector<Callback> onDone;
        std::vector<ProgressCallback> progressCallback;
    };
    Engine::Routine DownloadAssetsWithLabels(std::string referenceId, std::vector<std::string> labels);
    Engine::RoutineOf<bool> DownloadLabel(std::string label, ProgressCallback tell);

    IAssetDownloads& downloads;
    std::map<std::string, BundleDownloadInfo> downloadProcessMap;
    Engine::OwnRoutines running;
};

} // namespace Dodi
