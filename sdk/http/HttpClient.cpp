/*
 * Builds HTTP requests and runs them as routines. An EngineHttpClient turns an address into an
 * HttpRequest that shares the client's header map, so a header changed on either side also reaches
 * requests made earlier. Chained calls adjust the request; calling it sends a copy, waits frame by
 * frame and returns the answer.
 */
#include "sdk/http/HttpClient.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"

#include <cstdio>

namespace Http {

using Engine::WebAnswer;

HttpRequest& HttpRequest::SetHeader(const std::string& key, std::string value) {
    (*headers)[key] = std::move(value);
    return *this;
}

HttpRequest& HttpRequest::SetParameter(const std::string& key, std::string value) {
    parameters[key] = std::move(value);
    return *this;
}

HttpRequest& HttpRequest::IfNonMatch(const std::string& eTag) {
    // Not a header of the client, because the tag is valid for this address only. Replaces the tag of an earlier call.
    request.headers.clear();
    if (!eTag.empty()) request.headers.emplace_back("If-None-Match", request.file.empty() ? '"' + eTag + '"' : eTag);
    return *this;
}

HttpRequest& HttpRequest::AtMost(std::int64_t bytes) {
    request.maxBytes = bytes;
    return *this;
}

HttpRequest& HttpRequest::Within(double seconds) {
    request.timeLimit = seconds;
    return *this;
}

HttpRequest& HttpRequest::OnProgress(std::function<void(const Engine::WebHandle&)> callback) {
    onProgress = std::move(callback);
    return *this;
}

std::string HttpRequest::Url() const {
    std::string url = request.address;
    char separator = '?';
    // With parameters a=1 and b=2 this appends "?a=1&b=2": exchange() yields '?' for the first
    // pair and '&' afterwards.
    for (auto& [key, value] : parameters) url += std::exchange(separator, '&') + key + '=' + value;
    return url;
}

Engine::RoutineOf<WebAnswer> HttpRequest::operator()() const {
    // The request itself stays unchanged. If Url() were stored back into it, a second sending
    // would append the parameters twice.
    Engine::WebRequest sent = request;
    sent.address = Url();
    // The shared headers are read at the time of sending and go before the request's own.
    sent.headers.insert(sent.headers.begin(), headers->begin(), headers->end());
    if (sent.method == Engine::WebMethod::Post && !headers->contains("Content-Type"))
        sent.headers.emplace_back("Content-Type", "application/json");
    if (!sent.file.empty()) std::remove(sent.file.c_str());

    Engine::OwnWebHandle handle(Engine::App().web.Send(std::move(sent)));
    // The wait uses `onProgress` of this object, and `request` is read after it, so the
    // HttpRequest must outlive the routine.
    co_await Engine::Until([&] {
        if (onProgress && !handle.IsDone()) onProgress(handle);
        return handle.IsDone();
    });
    const WebAnswer& answer = handle.Answer();

    if (answer.status == 304 && !request.file.empty()) std::remove(request.file.c_str()); // an empty file
    // An HttpError is not logged here; the caller sees it in the answer.
    if (!answer && answer.result != Engine::WebResult::HttpError)
        Engine::Log::Error("Network exception: " + answer.error);
    co_return answer;
}

// `this->endpoint` is needed because the parameter of the same name has been moved from. Since
// paths begin with a slash, "host/" and "/a" would otherwise give "host//a".
EngineHttpClient::EngineHttpClient(std::string endpoint) : endpoint(std::move(endpoint)) {
    while (this->endpoint.ends_with('/')) this->endpoint.pop_back();
}

void EngineHttpClient::SetBasicAuthorizationToken(const std::string& token) {
    Headers()["Authorization"] = "Basic " + token;
}

std::string EngineHttpClient::GetCompleteUrl(const std::string& url) const {
    return url.starts_with('/') ? endpoint + url : url;
}

constexpr std::int64_t DefaultMaxBytes = 4 << 20;

HttpRequest EngineHttpClient::Get(const std::string& url) const {
    return {
        headers,
        {.address = GetCompleteUrl(url), .timeLimit = Engine::WebRequest::NoTimeLimit, .maxBytes = DefaultMaxBytes}};
}

HttpRequest EngineHttpClient::Post(const std::string& url, std::string postData) const {
    return {headers,
            {.address = GetCompleteUrl(url),
             .method = Engine::WebMethod::Post,
             .body = std::move(postData),
             .timeLimit = Engine::WebRequest::NoTimeLimit,
             .maxBytes = DefaultMaxBytes}};
}

HttpRequest EngineHttpClient::DownloadFile(const std::string& url, std::string outputPath) const {
    return {headers,
            {.address = GetCompleteUrl(url), .file = std::move(outputPath), .minSpeed = 0, .maxBytes = AnySize}};
}

// Turns "abc" in quotes into plain abc, to which IfNonMatch() can add quotes again.
std::string ETagOf(const WebAnswer& answer) {
    std::string_view tag = answer.Header("ETag");
    while (tag.starts_with('"')) tag.remove_prefix(1);
    while (tag.ends_with('"')) tag.remove_suffix(1);
    return std::string(tag);
}

} // namespace Http
