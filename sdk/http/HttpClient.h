#pragma once

#include "base/OrderedMap.h"
#include "engine/net/Web.h"
#include "sdk/http/HttpOperation.h"

#include <limits>
#include <memory>
#include <optional>
#include <string>

namespace Http {

/// For HttpRequest::AtMost(): no limit.
constexpr std::int64_t AnySize = std::numeric_limits<std::int64_t>::max();

using HttpHeaders = Base::OrderedMap<std::string, std::string>;

/// Returns nothing if there is no such header or parameter.
inline std::optional<std::string> ValueOf(const HttpHeaders& values, const std::string& key) {
    const auto found = values.find(key);
    return found == values.end() ? std::nullopt : std::optional(found->second);
}

/// Request of an EngineHttpClient, configured by chained calls. Can be used as an HttpOperation, and sent more than
/// once.
class HttpRequest {
public:
    /// Sets a header of the client, so that all its requests send it from now on.
    HttpRequest& SetHeader(const std::string& key, std::string value);
    /// Adds a parameter to the query of the address. Key and value must be percent-encoded already.
    HttpRequest& SetParameter(const std::string& key, std::string value);
    HttpRequest& SetParameter(const std::string& key, int value) { return SetParameter(key, std::to_string(value)); }
    /// Asks the server to answer with status 304 if the content still has this ETag. An empty tag asks for the content
    /// in any case. The tag is sent in quotes, but not for DownloadFile().
    HttpRequest& IfNonMatch(const std::string& eTag);

    /// Limits the size of the answer; larger ones fail. The default is 4 MB in memory, and no limit for files.
    HttpRequest& AtMost(std::int64_t bytes);
    /// Limits the time of the whole exchange. There is no limit by default, so set one if the player has to wait.
    HttpRequest& Within(double seconds);
    /// Calls `callback` in each frame until the exchange has ended.
    HttpRequest& OnProgress(std::function<void(const Engine::WebHandle&)> callback);

    std::string Url() const;
    const HttpHeaders& Headers() const { return *headers; }
    const HttpHeaders& Parameters() const { return parameters; }
    std::optional<std::string> GetHeader(const std::string& key) const { return ValueOf(*headers, key); }
    std::optional<std::string> GetParameter(const std::string& key) const { return ValueOf(parameters, key); }
    std::string& PostData() { return request.body; }
    const std::string& OutputPath() const { return request.file; }

    Engine::RoutineOf<Engine::WebAnswer> operator()() const;

private:
    friend class EngineHttpClient;
    HttpRequest(std::shared_ptr<HttpHeaders> headers, Engine::WebRequest request)
        : headers(std::move(headers)), request(std::move(request)) {}

    std::shared_ptr<HttpHeaders> headers;
    Engine::WebRequest request;
    HttpHeaders parameters;
    std::function<void(const Engine::WebHandle&)> onProgress;
};

/// HTTP client for one server. Addresses that begin with "/" are paths on this server, all others are complete.
class EngineHttpClient {
public:
    explicit EngineHttpClient(std::string endpoint);

    HttpHeaders& Headers() const { return *headers; }
    /// `token` must be Base64 already.
    void SetBasicAuthorizationToken(const std::string& token);

    HttpRequest Get(const std::string& url) const;
    /// Sends JSON, unless the client has a "Content-Type" header.
    HttpRequest Post(const std::string& url, std::string postData = {}) const;
    /// Saves the answer as a file. An existing file is deleted when the request is sent; the new one appears when it is
    /// complete.
    HttpRequest DownloadFile(const std::string& url, std::string outputPath) const;

private:
    std::string GetCompleteUrl(const std::string& url) const;

    std::string endpoint;
    std::shared_ptr<HttpHeaders> headers = std::make_shared<HttpHeaders>();
};

/// Returns the answer's ETag without quotes, or an empty text.
std::string ETagOf(const Engine::WebAnswer& answer);

} // namespace Http
