#pragma once

#include "base/OrderedMap.h"
#include "engine/content/JsonFields.h"
#include "engine/net/Web.h"

#include <optional>

namespace Dodi {

/// A request to the maker's web API.
struct ApiRequest {
    struct File {
        std::string fieldName, fileName, bytes, mimeType;
    };

    std::string path;
    Engine::WebMethod method = Engine::WebMethod::Get;
    Base::OrderedMap<std::string, std::string> query = {}; // empty values are left out
    std::string payload = {};                              // JSON, for Put and Post
    std::optional<File> file = {};                         // is posted as a form
    bool isSigned = true;
};

struct ApiAnswer {
    bool isSuccess = false;
    std::string body;
    // What the server says of an error.
    int statusCode = -1;
    std::string message;

    void Describe(Base::Fields& f) { f("statusCode", statusCode)("message", message); }
};

/// Sends requests to one address of the API, and again when they fail, unless the server's answer is final.
class Client {
public:
    struct Settings {
        std::string baseUrl;
        std::string authenticationKey; // names the game to the API
        std::string buildLabel;        // the key string of signatures
        float requestTimeout = 3;
    };
    explicit Client(Settings settings) : settings(std::move(settings)) {}

    /// The handler gets the last answer, unless the routine is stopped.
    Engine::RoutineHandle Send(ApiRequest request, int retryCount, float retryDelay,
                               std::function<void(const ApiAnswer&)> onComplete) const;
    /// For answers that are a record; none after a failure.
    template <class Record>
    Engine::RoutineHandle Send(ApiRequest request, int retryCount, float retryDelay,
                               std::function<void(std::optional<Record>)> onComplete) const {
        return Send(
            std::move(request), retryCount, retryDelay,
            std::function<void(const ApiAnswer&)>([onComplete = std::move(onComplete)](const ApiAnswer& answer) {
                std::optional<Record> record(std::in_place);
                if (!answer.isSuccess || !Engine::FromJsonText(answer.body, *record)) record.reset();
                onComplete(std::move(record));
            }));
    }

private:
    const Settings settings;
};

} // namespace Dodi
