/*
 * Downloads the packages that a screen needs, the labels of one download in turn, and repeats
 * failures until they succeed. The first call for a name creates its entry in downloadProcessMap
 * and starts the routine; later calls add their callbacks, or are answered at once if the download
 * is done. The routine writes its progress into the entry and runs the waiting callbacks after the
 * last label. Entries stay in the map, so a finished name remains finished.
 */
#include "app/downloads/AssetBundleManager.h"

#include "app/downloads/AssetDownloads.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/net/Web.h"

#include <algorithm>
#include <optional>

namespace Dodi {

static void LogCall(const char* method, const std::string& message) {
    Engine::Log::Message(Base::Format("AssetBundleManager: method={0}, message=[{1}]", method, message));
}

std::shared_ptr<DownloadHandle> IAssetBundleManager::DownloadAssetsByLabels(const std::string& referenceId,
                                                                            const std::vector<std::string>& labels) {
    // Both callbacks share ownership of the handle, so it lives until the download lets go of
    // them, even if the caller drops it.
    auto handle = std::make_shared<DownloadHandle>();
    handle->Id = referenceId;
    const auto finish = [handle] {
        handle->Finished = true;
        handle->Done.Raise();
    };
    DownloadAssetsByLabels(referenceId, labels, finish, [handle](float progress) { handle->Progress.Raise(progress); });
    return handle;
}

bool AssetBundleManager::HasActiveDownloads() const {
    return std::ranges::any_of(downloadProcessMap, [](auto& process) { return !process.second.finished; });
}

bool AssetBundleManager::WasDownloadStartedOnce(const std::string& referenceId) const {
    return downloadProcessMap.contains(referenceId);
}

bool AssetBundleManager::IsDownloadFinished(const std::string& referenceId) const {
    const auto process = downloadProcessMap.find(referenceId);
    return process != downloadProcessMap.end() && process->second.finished;
}

float AssetBundleManager::GetMultiLabelProgress(const std::string& referenceId) const {
    const auto process = downloadProcessMap.find(referenceId);
    return process == downloadProcessMap.end() ? 0 : process->second.progress;
}

void AssetBundleManager::DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels,
                                                Callback onDone, ProgressCallback progressCallback) {
    static constexpr const char* Method = "DownloadAssetsByLabels";
    LogCall(Method,
            Base::Format("referenceId={0}, labels.Count={1}, WasDownloadStartedOnce={2}, IsDownloadFinished={3}",
                         referenceId, labels.size(), WasDownloadStartedOnce(referenceId),
                         IsDownloadFinished(referenceId)));
    // The reference to the entry stays valid while other downloads are added, because a std::map
    // doesn't move its elements. The routine relies on this as well.
    const auto [process, isNew] = downloadProcessMap.try_emplace(referenceId);
    BundleDownloadInfo& info = process->second;
    // Without labels there is nothing to wait for. This also keeps the routine from dividing by a
    // count of zero.
    if (labels.empty()) {
        info.progress = 1;
        info.finished = true;
    } else {
        const char* const status = isNew           ? "Start new"
                                   : info.finished ? "Already finished"
                                                   : "Append to current process";
        LogCall(Method, Base::Format("{0}: referenceId={1}, progress={2}, =lLoadFinished={3}", status, referenceId,
                                     info.progress, info.finished));
    }
    if (info.finished) {
        if (progressCallback) progressCallback(1);
        if (onDone) onDone();
        return;
    }
    if (onDone) info.doneCallbacks.push_back(std::move(onDone));
    if (progressCallback) info.progressCallbacks.push_back(std::move(progressCallback));
    // The name and the labels are captured by value, since the routine outlives this call.
    if (isNew) running.Start([=, this] { return DownloadAssetsWithLabels(referenceId, labels); });
}

Engine::Routine AssetBundleManager::DownloadAssetsWithLabels(std::string referenceId, std::vector<std::string> labels) {
    BundleDownloadInfo& info = downloadProcessMap[referenceId];
    // With four labels each is worth 0.25, so the second one at half its size gives 0.25 + 0.25 *
    // 0.5 = 0.375.
    const float progressOfLabel = 1 / static_cast<float>(labels.size());
    float finishedProgress = 0;
    const auto reportProgress = [&](float progress) {
        info.progress = finishedProgress + progressOfLabel * progress;
        // Loops over a copy, because a callback may ask for the same download again and so add to
        // the list.
        for (const auto& callback : std::vector(info.progressCallbacks)) callback(info.progress);
    };
    for (const std::string& label : labels) {
        const auto note = [&](const std::string& message) {
            LogCall("DownloadAssetsWithLabels", Base::Format("{0}. [{1}, {2}]", message, referenceId, label));
        };
        note("Start download");
        bool isDownloaded = (co_await DownloadLabel(label, reportProgress)).value_or(false);
        while (!isDownloaded) {
            note(Base::Format("Fail download. {0} |||",
                              Engine::App().web.IsOnline() ? "The server has not sent it" : "There is no network"));
            co_await Engine::Until([] { return Engine::App().web.IsOnline(); });
            note("Internet update. Download again");
            isDownloaded = (co_await DownloadLabel(label, reportProgress)).value_or(false);
            // The first repeat comes as soon as there is a network. This pause applies only when
            // the repeat has failed too, so that a server that keeps refusing isn't asked without
            // a gap.
            if (!isDownloaded) co_await Engine::Seconds(1);
        }
        note("DOWNLOADED");
        info.progress = finishedProgress += progressOfLabel;
    }
    info.progress = 1;
    // Set before the callbacks run, so that one that asks for the same name again is answered at
    // once instead of being added to a list that nobody will call.
    info.finished = true;
    for (const auto& callback : std::exchange(info.doneCallbacks, {})) callback();
}

/// Reports progress only when it has grown by a tenth of the last reported value.
Engine::RoutineOf<bool> AssetBundleManager::DownloadLabel(std::string label, ProgressCallback reportProgress) {
    const std::int64_t size = downloads.GetDownloadSize({label});
    if (size < 1) {
        reportProgress(1);
        co_return true;
    }
    // Shared with the completion, which may still be called when this routine is gone.
    const auto result = std::make_shared<std::optional<bool>>();
    downloads.Download({label},
                       Engine::Completion<bool>([result](bool isDownloaded) { *result = isDownloaded; }, false));
    for (float reported = 0; !*result; co_await Engine::NextFrame()) {
        const auto missingBytes = static_cast<float>(downloads.GetDownloadSize({label}));
        // The missing bytes shrink while the package arrives: 700 of 1000 missing means 0.3.
        const float progress = 1 - missingBytes / static_cast<float>(size);
        // After 0.5 the next report needs more than 0.55. After about 0.91 none can follow, as
        // progress ends at 1; the caller sets the full share of the label itself.
        if (progress > reported * 1.1f) reportProgress(reported = progress);
    }
    co_return **result;
}

} // namespace Dodi
