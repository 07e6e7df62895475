#pragma once

#include "base/Signal.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Dodi {

/// Returns "Loading... (1.20/3.40mb)", without the numbers if one of them is unknown (negative).
std::string LoadingText(std::int64_t downloaded, std::int64_t total);
/// Returns "Downloading 1.2 / 3.4 MB".
std::string DownloadingText(std::int64_t downloaded, std::int64_t total);

/// Progress of something that takes a while. If it has parts, the progress is theirs, by their weights.
class LoadingTask {
public:
    static constexpr std::int64_t Unknown = -1; // bytes

    explicit LoadingTask(float weight = 1) : weight(weight) {}
    LoadingTask(const LoadingTask&) = delete;

    // Also raised for changes in a part.
    Base::Signal<> ProgressChanged;
    Base::Signal<> NetworkFailed; // a download has failed, and will be repeated

    LoadingTask& AddPart(float partWeight);
    /// Sets the part whose name is shown; null = none.
    void SetActivePart(const LoadingTask* part) { activePart = part; }

    /// Returns what is being done at the moment, or an empty text.
    std::string Name() const;
    float Progress() const;
    std::int64_t DownloadedBytes() const { return Sum(&LoadingTask::downloadedBytes); }
    std::int64_t TotalBytes() const { return Sum(&LoadingTask::totalBytes); }

    /// Sets the name by the key of a localized text.
    void SetNameKey(const std::string& key);
    /// Does nothing after the progress has reached 1.
    void SetProgress(float value, std::int64_t downloaded = Unknown, std::int64_t total = Unknown);
    void ReportNetworkFail();

private:
    std::int64_t Sum(std::int64_t LoadingTask::* bytes) const;

    const float weight;
    LoadingTask* parent = nullptr;
    std::vector<std::unique_ptr<LoadingTask>> parts;
    const LoadingTask* activePart = nullptr;
    std::string name;
    float progress = 0;
    std::int64_t downloadedBytes = Unknown, totalBytes = Unknown;
};

} // namespace Dodi
