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

/// For who wants to ask the maker's web services; the game's own server is asked through online/network.
namespace Dodi::Networking {

class Client;

enum class RequestMethod { None, Get, Put, Post, Delete };
ENUM_NAMES(RequestMethod, None, Get, Put, Post, Delete);

/// What is asked of one endpoint, which has a class of its own.
class Request : public std::enable_shared_from_this<Request> {
public:
    virtual ~Request() = default;

    virtual RequestMethod Method() const = 0;
    virtual std::string Path() const = 0;
    /// Whether it is signed.
    virtual bool IsBuildLabelNeeded() const { return true; }

    /// Written into the address as they are; what is empty is left out.
    Request& AddQuery(const std::string& key, const std::string& value);
    std::string GetQuery() const;

    void SetPayload(std::string text) { payload = std::move(text); }
    template <class Record>
    requires(!std::is_convertible_v<const Record&, std::string>)
    void SetPayload(const Record& record) {
        payload = JsonSerializationTool::SerializeObject(record, JsonSerializationTool::TypeNameHandlingAll);
        if (payload == "null") payload.clear(); // there is none
    }
    const std::string& GetPayload() const { return payload; }

    using Callback = std::function<void(Request& request, bool success)>;
    /// In place of all others.
    Request& SetCallback(Callback callback);
    Request& AddCallback(Callback callback);

    Request& Send(const Client& client, int retryCount, float retryDelay);

    /// The last transfer, once the request is complete.
    const Engine::WebAnswer& WebRequest() const { return transfer; }

protected:
    /// Takes the answer, and says whether it could be used.
    virtual bool Read(const std::string& /*response*/) { return true; }

private:
    friend class Client;
    void Complete(const std::string& response, bool success, Engine::WebAnswer answer);

    Base::OrderedMap<std::string, std::string> query;
    std::string payload;
    Base::Signal<Request&, bool> onComplete;
    Engine::WebAnswer transfer;
};

/// One that is answered with a T, as JSON.
template <class T>
class RequestOf : public Request {
public:
    /// None before a success, or when the answer was empty.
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

/// Sends a file, as a form does.
class BinaryFormDataRequest : public Request {
public:
    virtual std::string FieldName() const = 0;
    virtual std::string FileName() const = 0;
    virtual std::string FileBytes() const = 0;
    virtual std::string MimeType() const = 0;
};

class Client {
public:
    struct Settings {
        std::string baseUrl;
        std::string authenticationKey;  // goes out with each request
        std::string buildLabel;         // signs them
        std::string applicationVersion; // which they name
    };
    struct StandartResponseData {
        int statusCode = -1;
        std::string message;
        Engine::WebAnswer WebRequest;
        void Describe(Base::Fields& f) { FIELDS(f, statusCode, message); }
    };

    explicit Client(Settings settings) : settings(std::move(settings)) {}

    void SetRequestTimeout(int seconds) { requestTimeout = seconds; }
    /// A larger answer is broken off, and counts as failed: one of more than a megabyte unless this says otherwise.
    void SetGreatestAnswer(std::int64_t bytes) { greatestAnswer = bytes; }
    /// Tries it again so many times, after pauses in seconds, unless an error is final. It is answered once; only one
    /// without a method is refused at once.
    void Send(std::shared_ptr<Request> request, int retryCount, float retryDelay) const;

    /// Once a request of any client.
    static Base::Signal<const StandartResponseData&>& OnRequestFinished();

    bool logging = true;

private:
    Engine::WebRequest TransferOf(const Request& request) const;

    Settings settings;
    int requestTimeout = 3;
    std::int64_t greatestAnswer = 0; // the usual one
};

} // namespace Dodi::Networking
