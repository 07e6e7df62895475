/*
 * Downloads queued files one at a time and hands each result to everyone who holds a copy of the
 * request. The copies share one Task, which the queue fills in and the waiting code polls through
 * IsDone. Enqueue starts a routine if none is running; it works from the front of the queue until
 * that is empty or the execution is cancelled. Whatever is left then is completed without a
 * response, so nobody waits forever.
 */
#include "spare/sdk/http/DownloadingQueue.h"

#include "engine/app/Application.h"

namespace Http {

using Engine::WebAnswer;

// The first four members are initialized by position from the constructor below, so their order
// must match it.
struct DownloadFileRequest::Task {
    std::string url, path, eTag;
    std::stop_token cancellation;
    std::int64_t maxBytes = AnySize;
    std::function<void(std::int64_t)> onProgress;

    bool isDone = false;
    std::optional<DownloadFileResponse> response;
};

DownloadFileRequest::DownloadFileRequest(std::string url, std::string path, std::string eTag,
                                         std::stop_token cancellation)
    : task(std::make_shared<Task>(std::move(url), std::move(path), std::move(eTag), std::move(cancellation))) {}

// Const, because the change goes to the shared task. The limit is read when the transfer begins,
// so it must be set before then.
const DownloadFileRequest& DownloadFileRequest::AtMost(std::int64_t bytes) const {
    task->maxBytes = bytes;
    return *this;
}

const DownloadFileRequest& DownloadFileRequest::OnProgress(std::function<void(std::int64_t)> onProgress) const {
    task->onProgress = std::move(onProgress);
    return *this;
}

bool DownloadFileRequest::IsDone() const { return task->isDone || task->cancellation.stop_requested(); }

const std::optional<DownloadFileResponse>& DownloadFileRequest::Response() const { return task->response; }

void DownloadFileRequest::TrySetResult(std::optional<DownloadFileResponse> response) const {
    // A response that arrives after the request was cancelled or completed is dropped.
    if (!IsDone()) task->response = std::move(response);
    task->isDone = true;
}

namespace {

DownloadFileResponse ResponseOf(const WebAnswer& answer, const std::string& path) {
    if (answer && answer.status == 200) return {200, path, ETagOf(answer)};
    if (answer && answer.status == 304) return {304, "", ETagOf(answer)};
    // An HTTP error such as 404 keeps its status in the response, while a failure without an
    // answer is reported as 0.
    const bool hasAnswered = answer || answer.result == Engine::WebResult::HttpError;
    return {hasAnswered ? answer.status : 0, "", "", answer.error};
}

} // namespace

DownloadingQueue::~DownloadingQueue() { CancelAll(); }

void DownloadingQueue::Enqueue(const DownloadFileRequest& request) {
    queue.push_back(request);
    // A running routine checks the queue again after each file, so it finds the new request by
    // itself.
    if (InProgress()) return;
    execution.Start([this, cancellation = executionCancellationToken] { return ExecuteAsync(cancellation); });
}

Engine::Routine DownloadingQueue::ExecuteAsync(std::stop_token cancellation) {
    while (!queue.empty() && !cancellation.stop_requested()) {
        // A copy, because it keeps the task alive after the queue drops its entry.
        const DownloadFileRequest request = queue.front();
        const auto& task = *request.task;
        HttpRequest download = httpClient.DownloadFile(task.url, task.path).IfNonMatch(task.eTag);
        download.AtMost(task.maxBytes).OnProgress([request](const Engine::WebHandle& transfer) {
            if (request.task->onProgress && !request.IsDone()) request.task->onProgress(transfer.BytesReceived());
        });
        // Declared before the routine that writes to it by reference, so it is destroyed after
        // that routine.
        std::optional<WebAnswer> answer;
        const Engine::OwnRoutine sending(
            SendAsync(AddUniformRepeater(download), [&](const WebAnswer& received) { answer = received; }));
        co_await Engine::Until([&] { return !sending.IsRunning() || cancellation.stop_requested(); });
        // Still running means that the execution was cancelled. The request stays in the queue,
        // and CancelAll completes it.
        if (sending.IsRunning()) break;
        queue.pop_front();
        request.TrySetResult(ResponseOf(answer.value_or(WebAnswer()), task.path));
    }
    CancelAll();
}

void DownloadingQueue::CancelAll() {
    for (auto& request : std::exchange(queue, {})) request.TrySetResult(std::nullopt);
}

} // namespace Http
