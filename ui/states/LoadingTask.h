#pragma once

#include "base/Signal.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Dodi {

/// "Loading... (1.20/3.40mb)"; without the numbers when one of them is unknown.
std::string LoadingText(std::int64_t downloaded, std::int64_t total);
/// "Downloading 1.2 / 3.4 MB"
std::string DownloadingText(std::int64_t downloaded, std::int64_t total);

/// How far something is that takes a while. It may have parts, and then goes by them: by their weights.
class LoadingTask {
public:
    static constexpr std::int64_t Unknown = -1; // bytes

    explicit LoadingTask(float weight = 1) : weight(weight) {}
    LoadingTask(const LoadingTask&) = delete;

    // Here or in a part.
    Base::Signal<> ProgressChanged;
    Base::Signal<> NetworkFailed; // it will be tried again

    LoadingTask& AddPart(float partWeight);
    /// The part whose name is shown; null: none.
    void SetActive(const LoadingTask* part) { active = part; }

    /// What is done at the moment; empty when it has no name.
    std::string Name() const;
    float Progress() const;
    std::int64_t DownloadedBytes() const { return Sum(&LoadingTask::downloadedBytes); }
    std::int64_t TotalBytes() const { return Sum(&LoadingTask::totalBytes); }

    /// A text of the game.
    void SetNameKey(const std::string& key);
    /// What is done stays done.
    void SetProgress(float value, std::int64_t downloaded = Unknown, std::int64_t total = Unknown);
    void ReportNetworkFail();

private:
    std::int64_t Sum(std::int64_t LoadingTask::* bytes) const;

    const float weight;
    LoadingTask* whole = nullptr;
    std::vector<std::unique_ptr<LoadingTask>> parts;
    const LoadingTask* active = nullptr;
    std::string name;
    float progress = 0;
    std::int64_t downloadedBytes = Unknown, totalBytes = Unknown;
};

} // namespace Dodi
