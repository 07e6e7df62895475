#include "app/downloads/AssetBundleManager.h"

#include "app/downloads/AssetDownloads.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/net/Web.h"

#include <algorithm>
#include <optional>

namespace Dodi {

static void Note(const char* method, const std::string& message) {
    Engine::Log::Message(Base::Format("AssetBundleManager: method={0}, message=[{1}]", method, message));
}

std::shared_ptr<DownloadHandle> IAssetBundleManager::DownloadAssetsByLabels(const std::string& referenceId,
                                                                            const std::vector<std::string>& labels) {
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
    return std::ranges::any_of(downloadProcessMap, [](auto& known) { return !known.second.finished; });
}

bool AssetBundleManager::WasDownloadStartedOnce(const std::string& referenceId) const {
    return downloadProcessMap.contains(referenceId);
}

bool AssetBundleManager::IsDownloadFinished(const std::string& referenceId) const {
    const auto known = downloadProcessMap.find(referenceId);
    return known != downloadProcessMap.end() && known->second.finished;
}

float AssetBundleManager::GetMultiLabelProgress(const std::string& referenceId) const {
    const auto known = downloadProcessMap.find(referenceId);
    return known == downloadProcessMap.end() ? 0 : known->second.progress;
}

void AssetBundleManager::DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels,
                                                Callback onDone, ProgressCallback progressCallback) {
    static constexpr const char* Method = "DownloadAssetsByLabels";
    Note(Method, Base::Format("referenceId={0}, labels.Count={1}, WasDownloadStartedOnce={2}, IsDownloadFinished={3}",
                              referenceId, labels.size(), WasDownloadStartedOnce(referenceId),
                              IsDownloadFinished(referenceId)));
    const auto [known, isNew] = downloadProcessMap.try_emplace(referenceId);
    BundleDownloadInfo& info = known->second;
    if (labels.empty()) {
        info.progress = 1;
        info.finished = true;
    } else {
        const char* const way = isNew ? "Start new" : info.finished ? "Already finished" : "Append to current process";
        Note(Method, Base::Format("{0}: referenceId={1}, progress={2}, =lLoadFinished={3}", way, referenceId,
                                  info.progress, info.finished));
    }
    if (info.finished) {
        if (progressCallback) progressCallback(1);
        if (onDone) onDone();
        return;
    }
    if (onDone) info.onDone.push_back(std::move(onDone));
    if (progressCallback) info.progressCallback.push_back(std::move(progressCallback));
    if (isNew) running.Start([=, this] { return DownloadAssetsWithLabels(referenceId, labels); });
}

Engine::Routine AssetBundleManager::DownloadAssetsWithLabels(std::string referenceId, std::vector<std::string> labels) {
    BundleDownloadInfo& info = downloadProcessMap[referenceId];
    const float step = 1 / static_cast<float>(labels.size());
    float overall = 0;
    const auto tell = [&](float share) {
        info.progress = overall + step * share;
        for (const auto& listener : std::vector(info.progressCallback)) listener(info.progress);
    };
    for (const std::string& label : labels) {
        const auto note = [&](const std::string& message) {
            Note("DownloadAssetsWithLabels", Base::Format("{0}. [{1}, {2}]", message, referenceId, label));
        };
        note("Start download");
        bool isThere = (co_await DownloadLabel(label, tell)).value_or(false);
        while (!isThere) {
            note(Base::Format("Fail download. {0} |||",
                              Engine::App().web.IsOnline() ? "The server has not sent it" : "There is no network"));
            co_await Engine::Until([] { return Engine::App().web.IsOnline(); });
            note("Internet update. Download again");
            isThere = (co_await DownloadLabel(label, tell)).value_or(false);
            if (!isThere) co_await Engine::Seconds(1);
        }
        note("DOWNLOADED");
        info.progress = overall += step;
    }
    info.progress = 1;
    info.finished = true;
    for (const auto& listener : std::exchange(info.onDone, {})) listener();
}

/// Reports progress only when it has grown by a tenth.
Engine::RoutineOf<bool> AssetBundleManager::DownloadLabel(std::string label, ProgressCallback tell) {
    const std::int64_t size = downloads.GetDownloadSize({label});
    if (size < 1) {
        tell(1);
        co_return true;
    }
    const auto answer = std::make_shared<std::optional<bool>>();
    downloads.Download({label}, Engine::Completion<bool>([answer](bool isThere) { *answer = isThere; }, false));
    for (float told = 0; !*answer; co_await Engine::NextFrame()) {
        const auto left = static_cast<float>(downloads.GetDownloadSize({label}));
        const float share = 1 - left / static_cast<float>(size);
        if (share > told * 1.1f) tell(told = share);
    }
    co_return **answer;
}

} // namespace Dodi
