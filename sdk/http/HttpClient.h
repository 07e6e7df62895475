#pragma once

#include "base/OrderedMap.h"
#include "engine/net/Web.h"
#include "sdk/http/HttpOperation.h"

#include <limits>
#include <memory>
#include <optional>
#include <string>

namespace Http {

/// For files that are taken however large they are.
constexpr std::int64_t AnySize = std::numeric_limits<std::int64_t>::max();

using HttpHeaders = Base::OrderedMap<std::string, std::string>;

/// None when there is no such header or parameter.
inline std::optional<std::string> ValueOf(const HttpHeaders& values, const std::string& key) {
    const auto found = values.find(key);
    return found == values.end() ? std::nullopt : std::optional(found->second);
}

/// A request that a client has made. It is an HttpOperation and can be sent more than once.
class HttpRequest {
public:
    /// Stays with the client and goes out with all its requests.
    HttpRequest& SetHeader(const std::string& key, std::string value);
    /// Key and value are written into the address as they are.
    HttpRequest& SetParameter(const std::string& key, std::string value);
    HttpRequest& SetParameter(const std::string& key, int value) { return SetParameter(key, std::to_string(value)); }
    /// Asks for an answer only if it is another one than that with this tag; nothing is asked with an empty one. Where
    /// files are downloaded, the tag goes without quotes.
    HttpRequest& IfNonMatch(const std::string& eTag);

    /// A larger answer is broken off: one that is read into memory at 4 MB unless this says otherwise, a file at none.
    HttpRequest& AtMost(std::int64_t bytes);
    /// For the whole exchange. Otherwise it takes as long as it takes: whoever has the player wait says this.
    HttpRequest& Within(double seconds);
    /// Told in every frame, for as long as the exchange goes on.
    HttpRequest& OnProgress(std::function<void(const Engine::WebHandle&)> tell);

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

/// Makes requests to one server. An address that begins with "/" is a place on it, any other stands for itself.
class EngineHttpClient {
public:
    explicit EngineHttpClient(std::string endpoint);

    HttpHeaders& Headers() const { return *headers; }
    /// The token is encoded already.
    void SetBasicAuthorizationToken(const std::string& token);

    HttpRequest Get(const std::string& url) const;
    /// JSON, unless the client has another "Content-Type".
    HttpRequest Post(const std::string& url, std::string postData = {}) const;
    /// From the moment it is sent there is no file under this path, until a whole new one has arrived.
    HttpRequest DownloadFile(const std::string& url, std::string outputPath) const;

private:
    std::string GetCompleteUrl(const std::string& url) const;

    std::string endpoint;
    std::shared_ptr<HttpHeaders> headers = std::make_shared<HttpHeaders>();
};

/// What the server calls this state of its answer, without quotes; empty when it does not say.
std::string ETagOf(const Engine::WebAnswer& answer);

} // namespace Http
