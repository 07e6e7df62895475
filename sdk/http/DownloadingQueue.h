#pragma once

#include "base/Signal.h"
#include "engine/time/Routine.h"
#include "sdk/http/HttpClient.h"

#include <deque>

namespace Http {

struct DownloadFileRequest {
    std::string Url, Path;
    /// Of the copy that the caller has, under another path.
    std::string ETag;
};

struct DownloadFileResponse {
    /// 200: there is a new file. 304: the caller's copy is still the right one. 0: no whole answer came.
    int ResponseCode = 0;
    std::string Path, ETag;
    bool IsCanceled = false;
};

/// Downloads files one after another. Where the server answers with an error, it is asked once more.
class DownloadingQueue {
public:
    using Handler = std::function<void(const DownloadFileResponse&)>;

    explicit DownloadingQueue(EngineHttpClient httpClient) : httpClient(std::move(httpClient)) {}
    DownloadingQueue(const DownloadingQueue&) = delete;
    ~DownloadingQueue() { Cancel(); }

    bool InProgress() const { return running.IsRunning(); }

    /// The handler gets the response, once, for as long as the connection is kept. The file is downloaded in any case.
    Base::Connection Enqueue(DownloadFileRequest request, Handler handler);
    /// Breaks off the download and drops those that wait; all are told.
    void Cancel();

private:
    struct Entry {
        DownloadFileRequest request;
        Base::Signal<const DownloadFileResponse&> answered;
        void Answer(const DownloadFileResponse& response) const;
    };
    Engine::Routine Execute();

    const EngineHttpClient httpClient;
    std::deque<std::unique_ptr<Entry>> queue; // the first is being downloaded
    Engine::RoutineHandle running;
};

} // namespace Http
