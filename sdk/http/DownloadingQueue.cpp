#include "sdk/http/DownloadingQueue.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"

namespace Http {

void DownloadingQueue::Entry::Answer(const DownloadFileResponse& response) const {
    answered.RaiseGuarded([] { Engine::Log::Exception("the handler of a downloaded file"); }, response);
}

Base::Connection DownloadingQueue::Enqueue(DownloadFileRequest request, Handler handler) {
    auto& entry = *queue.emplace_back(std::make_unique<Entry>(std::move(request)));
    auto connection = entry.answered.Subscribe(std::move(handler));
    if (!InProgress()) running = Engine::App().scenes.routines.Start([this] { return Execute(); });
    return connection;
}

Engine::Routine DownloadingQueue::Execute() {
    while (!queue.empty()) {
        const auto& [url, path, eTag] = queue.front()->request;
        const HttpOperation operation = AddUniformRepeater(httpClient.DownloadFile(url, path).IfNonMatch(eTag));
        Engine::WebAnswer answer;
        co_await operation(answer);

        DownloadFileResponse response;
        if (answer || answer.result == Engine::WebResult::HttpError) response.ResponseCode = answer.status;
        if (answer) response.ETag = ETagOf(answer);
        if (response.ResponseCode == 200) response.Path = path;
        const auto finished = std::move(queue.front());
        queue.pop_front();
        finished->Answer(response);
        co_await Engine::NextFrame(); // does not return if the handler has ended this queue
    }
}

void DownloadingQueue::Cancel() {
    running.Stop();
    for (auto& entry : std::exchange(queue, {})) entry->Answer({.IsCanceled = true});
}

} // namespace Http
