/*
 * Builds the texts of a loading display, and adds up progress in a tree of tasks. Tasks without
 * parts store what is reported to them; the others work out progress and bytes from their parts on
 * each call. Changes travel the other way: signals go from a task up through its parents.
 */
#include "ui/states/LoadingTask.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/text/Languages.h"
#include "sdk/device/Culture.h"

#include <algorithm>

namespace Dodi {

static std::string Megabytes(std::int64_t bytes, std::string_view format) {
    return Base::ToText(static_cast<double>(bytes) / (1 << 20), format, NumbersExtensions::Culture());
}

std::string LoadingText(std::int64_t downloaded, std::int64_t total) {
    const std::string text = Engine::Translate("main.loading") + "...";
    if (downloaded < 0 || total < 0) return text;
    return text + " (" + Megabytes(downloaded, "F2") + "/" + Megabytes(total, "F2") + "mb)";
}

std::string DownloadingText(std::int64_t downloaded, std::int64_t total) {
    return Base::Format("{0} {1} / {2} MB", Engine::Translate("ui.screen.journal.downloading"),
                        Megabytes(downloaded, "F1"), Megabytes(total, "F1"));
}

// Each part is allocated on its own, so the returned reference and the parent pointers of its
// parts stay valid while the vector grows.
LoadingTask& LoadingTask::AddPart(float partWeight) {
    parts.push_back(std::make_unique<LoadingTask>(partWeight));
    parts.back()->parent = this;
    return *parts.back();
}

std::string LoadingTask::Name() const {
    const std::string partName = activePart ? activePart->Name() : "";
    return partName.empty() ? name : partName;
}

// Weights 1 and 3 with progress 1 and 0.5 give 2.5 / 4 = 0.625. Parts without any weight count as
// done, which avoids dividing by zero.
float LoadingTask::Progress() const {
    if (parts.empty()) return progress;
    float doneWeight = 0, totalWeight = 0;
    for (auto& part : parts) {
        doneWeight += part->Progress() * part->weight;
        totalWeight += part->weight;
    }
    return totalWeight > 0 ? doneWeight / totalWeight : 1;
}

std::int64_t LoadingTask::Sum(std::int64_t LoadingTask::* bytes) const {
    if (parts.empty()) return this->*bytes;
    std::int64_t sum = 0;
    // An unknown size is -1 and would falsify the sum, so it counts as 0 here: 300 and -1 give
    // 300.
    for (auto& part : parts) sum += std::max<std::int64_t>(part->Sum(bytes), 0);
    return sum > 0 ? sum : Unknown;
}

void LoadingTask::SetNameKey(const std::string& key) { name = key.empty() ? "" : Engine::Translate(key); }

void LoadingTask::SetProgress(float value, std::int64_t downloaded, std::int64_t total) {
    if (progress >= 1) return;
    progress = std::clamp(value, 0.0f, 1.0f);
    downloadedBytes = downloaded;
    totalBytes = total;
    for (const LoadingTask* task = this; task; task = task->parent) task->ProgressChanged.Raise();
}

void LoadingTask::ReportNetworkFail() {
    for (const LoadingTask* task = this; task; task = task->parent) task->NetworkFailed.Raise();
}

} // namespace Dodi
