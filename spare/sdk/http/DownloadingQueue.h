#pragma once

#include "engine/time/OwnRoutine.h"
#include "sdk/http/HttpClient.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>

// Queue of downloads, for many files that are loaded one at a time.
namespace Http {

/// Result of a download. Code 200: there is a new file; 304: the file that the caller has is up to date.
struct DownloadFileResponse {
    int ResponseCode = 0; // 0 = no answer, or the file could not be written
    std::string Path;     // empty if there is no new file
    std::string ETag;
    std::string Error;
};

/// A file to download. Copies refer to the same request. Routines can `co_await` it.
class DownloadFileRequest {
public:
    /// `eTag` belongs to the version that the caller has. Keep that at another path, because the file at `path` is
    /// deleted when the download begins. After a cancellation the request is done at once, but the queue still finishes
    /// the transfer.
    DownloadFileRequest(std::string url, std::string path, std::string eTag = {}, std::stop_token cancellation = {});

    /// Sets the largest size of the file. Larger ones fail.
    const DownloadFileRequest& AtMost(std::int64_t bytes) const;
    /// Sets a callback for the progress. It is called until the request is done.
    const DownloadFileRequest& OnProgress(std::function<void(std::int64_t receivedBytes)> onProgress) const;

    bool IsDone() const;
    /// Empty until the request is done, and if it was cancelled.
    const std::optional<DownloadFileResponse>& Response() const;

private:
    friend class DownloadingQueue;
    struct Task;
    void TrySetResult(std::optional<DownloadFileResponse> response) const;

    std::shared_ptr<Task> task;
};

inline auto operator co_await(DownloadFileRequest request) {
    return Engine::Until([request = std::move(request)] { return request.IsDone(); });
}

/// Downloads files one after the other. If the server answers with an error, the download is tried a second time.
class DownloadingQueue {
public:
    explicit DownloadingQueue(EngineHttpClient httpClient) : httpClient(std::move(httpClient)) {}
    DownloadingQueue(const DownloadingQueue&) = delete;
    /// Cancels all requests that are not done.
    ~DownloadingQueue();

    void Enqueue(const DownloadFileRequest& request);
    /// Sets a token that cancels all requests. It takes effect when the queue starts the next time, not for a running
    /// one.
    void SetExecutionCancellationToken(std::stop_token token) { executionCancellationToken = std::move(token); }
    bool InProgress() const { return execution.IsRunning(); }

private:
    Engine::Routine ExecuteAsync(std::stop_token cancellation);
    void CancelAll();

    const EngineHttpClient httpClient;
    std::deque<DownloadFileRequest> queue; // the first one is being downloaded
    std::stop_token executionCancellationToken;
    Engine::OwnRoutine execution;
};

} // namespace Http
