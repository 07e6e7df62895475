#pragma once

#include "app/downloads/AssetBundleManager.h"

namespace Dodi {

/// Used by screens that need no downloads. Calls the callbacks of each download at once, but the other functions report
/// that nothing was downloaded.
class AssetBundleManagerStub final : public IAssetBundleManager {
public:
    bool HasActiveDownloads() const override { return false; }
    bool WasDownloadStartedOnce(const std::string&) const override { return false; }
    bool IsDownloadFinished(const std::string&) const override { return false; }
    float GetMultiLabelProgress(const std::string&) const override { return 0; }
    void DownloadAssetsByLabels(const std::string&, const std::vector<std::string>&, Callback onDone,
                                ProgressCallback progressCallback) override {
        if (onDone) onDone();
        if (progressCallback) progressCallback(1);
    }
    using IAssetBundleManager::DownloadAssetsByLabels;
};

} // namespace Dodi
