#pragma once

#include "base/EnumNames.h"
#include "base/OrderedMap.h"
#include "base/Signal.h"
#include "base/TypeName.h"
#include "engine/app/Log.h"
#include "engine/net/Web.h"
#include "spare/sdk/utilities/JsonSerializationTool.h"

#include <memory>
#include <optional>

// Client for web services of the game's company. The game's own server is called through online/network.
namespace Dodi::Networking {

class Client;

enum class RequestMethod { None, Get, Put, Post, Delete };
ENUM_NAMES(RequestMethod, None, Get, Put, Post, Delete);

/// Request to one endpoint. Each endpoint has its own derived class.
class Request : public std::enable_shared_from_this<Request> {
public:
    virtual ~Request() = default;

    virtual RequestMethod Method() const = 0;
    virtual std::string Path() const = 0;
    /// Whether the request is signed.
    virtual bool IsBuildLabelNeeded() const { return true; }

    /// Adds a parameter to the address, without escaping. Ignores empty keys and values.
    Request& AddQuery(const std::string& key, const std::string& value);
    std::string GetQuery() const;

    void SetPayload(std::string text) { payload = std::move(text); }
    template <class Record>
    requires(!std::is_convertible_v<const Record&, std::string>)
    void SetPayload(const Record& record) {
        payload = JsonSerializationTool::SerializeObject(record, JsonSerializationTool::TypeNameHandlingAll);
        if (payload == "null") payload.clear(); // null means no payload
    }
    const std::string& GetPayload() const { return payload; }

    using Callback = std::function<void(Request& request, bool success)>;
    /// Replaces all callbacks.
    Request& SetCallback(Callback callback);
    Request& AddCallback(Callback callback);

    Request& Send(const Client& client, int retryCount, float retryDelay);

    /// Returns the last transfer. Valid when the request is complete.
    const Engine::WebAnswer& WebRequest() const { return transfer; }

protected:
    /// Reads the answer, and returns whether it was usable.
    virtual bool Read(const std::string& /*response*/) { return true; }

private:
    friend class Client;
    void Complete(const std::string& response, bool success, Engine::WebAnswer answer);

    Base::OrderedMap<std::string, std::string> query;
    std::string payload;
    Base::Signal<Request&, bool> onComplete;
    Engine::WebAnswer transfer;
};

/// Request whose answer is a T as JSON.
template <class T>
class RequestOf : public Request {
public:
    /// Empty before a success, and if the answer was empty.
    const std::optional<T>& Result() const { return result; }

protected:
    bool Read(const std::string& response) override {
        result.reset();
        auto read = JsonSerializationTool::DeserializeObject<std::optional<T>>(
            response.empty() ? "null" : response, JsonSerializationTool::TypeNameHandlingNone);
        if (read)
            result = *std::move(read);
        else
            Engine::Log::Error(read.GetError().ToText());
        return bool(read);
    }

private:
    std::optional<T> result;
};

/// Request that uploads a file as a part of a form.
class BinaryFormDataRequest : public Request {
public:
    virtual std::string FieldName() const = 0;
    virtual std::string FileName() const = 0;
    virtual std::string FileBytes() const = 0;
    virtual std::string MimeType() const = 0;
};

/// Sends requests to one server.
class Client {
public:
    struct Settings {
        std::string baseUrl;
        std::string authenticationKey;  // sent with each request
        std::string buildLabel;         // key for signing requests
        std::string applicationVersion; // sent with signed requests
    };
    struct StandartResponseData {
        int statusCode = -1;
        std::string message;
        Engine::WebAnswer WebRequest;
        void Describe(Base::Fields& f) { FIELDS(f, statusCode, message); }
    };

    explicit Client(Settings settings) : settings(std::move(settings)) {}

    void SetRequestTimeout(int seconds) { requestTimeout = seconds; }
    /// Sets the largest size of an answer, one megabyte by default. Larger answers are cut off and count as failed.
    void SetMaxAnswerSize(std::int64_t bytes) { maxAnswerBytes = bytes; }
    /// Sends the request. After a failure it is sent again, up to `retryCount` times with pauses of `retryDelay`
    /// seconds, unless the error is final, such as 404. Its callbacks are called once, at the end. Throws if the
    /// request has no method.
    void Send(std::shared_ptr<Request> request, int retryCount, float retryDelay) const;

    /// Raised once for each finished request, of all clients.
    static Base::Signal<const StandartResponseData&>& OnRequestFinished();

    bool logging = true;

private:
    Engine::WebRequest TransferOf(const Request& request) const;

    Settings settings;
    int requestTimeout = 3;          // seconds
    std::int64_t maxAnswerBytes = 0; // 0 = default of Engine::WebRequest
};

} // namespace Dodi::Networking
