#pragma once

#include "engine/time/OwnRoutine.h"
#include "sdk/http/HttpClient.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>

/// For who has many files to bring, one at a time.
namespace Http {

/// What came of a download: 200 has brought a new file; 304 says that the copy with the tag is still the newest.
struct DownloadFileResponse {
    int ResponseCode = 0; // 0 without an answer, or when the file had no place
    std::string Path;     // empty when there is no new file
    std::string ETag;
    std::string Error;
};

/// A file for the queue. Copies are the same request. A routine can await it.
class DownloadFileRequest {
public:
    /// The tag is that of the copy which the caller has, in another place: while the new one comes there is no file
    /// under this path. Who cancels is answered at once; the queue goes on with the file.
    DownloadFileRequest(std::string url, std::string path, std::string eTag = {}, std::stop_token cancellation = {});

    /// A larger file is not taken.
    const DownloadFileRequest& AtMost(std::int64_t bytes) const;
    /// Told of each piece that arrives, until the request is done.
    const DownloadFileRequest& OnProgress(std::function<void(std::int64_t receivedBytes)> tell) const;

    bool IsDone() const;
    /// None when it was cancelled.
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

/// Downloads files one after the other, and tries each a second time when the server answers with an error.
class DownloadingQueue {
public:
    explicit DownloadingQueue(EngineHttpClient httpClient) : httpClient(std::move(httpClient)) {}
    DownloadingQueue(const DownloadingQueue&) = delete;
    /// What has not been downloaded is cancelled.
    ~DownloadingQueue();

    void Enqueue(const DownloadFileRequest& request);
    /// Whoever stops it cancels all requests at once. It counts from the next time that the queue begins to work.
    void SetExecutionCancellationToken(std::stop_token token) { executionCancellationToken = std::move(token); }
    bool InProgress() const { return execution.IsRunning(); }

private:
    Engine::Routine ExecuteAsync(std::stop_token cancellation);
    void CancelAll();

    const EngineHttpClient httpClient;
    std::deque<DownloadFileRequest> queue; // the first is under way
    std::stop_token executionCancellationToken;
    Engine::OwnRoutine execution;
};

} // namespace Http
