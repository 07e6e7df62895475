/*
 * Turns request objects into web transfers, sends them, repeats failed ones and reports how they
 * ended. Client::Send starts a routine that builds a new transfer for each attempt, waits for it
 * and decides between success, final failure and another try. The end goes two ways: to the
 * request, which reads the body and calls its own callbacks, and to a signal shared by all
 * clients. Requests must be owned by a shared_ptr, because the routine keeps them alive until the
 * last attempt is over.
 */
#include "spare/sdk/http/ApiClient.h"

#include "base/ClassName.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "sdk/security/SignedData.h"

#include <cmath>
#include <stdexcept>
#include <typeinfo>

namespace Dodi::Networking {

using Engine::WebAnswer;
using Engine::WebMethod;
using Engine::WebResult;

namespace {

constexpr const char* AuthenticationPrefix = "GoogleIdentificationId"; // name of the header with the key
// Final errors, after which a request is not sent again: HTTP statuses, and codes in the body of the answer.
constexpr int RetryIgnoreErrors[] = {400, 404, 500};
constexpr int RetryIgnoreStatusCodes[] = {426};

// RequestMethod::None and values outside the enum both reach the throw. Client::Send relies on
// this to reject such a request before anything is started.
WebMethod MethodOf(const Request& request) {
    switch (request.Method()) {
    case RequestMethod::Get: return WebMethod::Get;
    case RequestMethod::Put: return WebMethod::Put;
    case RequestMethod::Post: return WebMethod::Post;
    case RequestMethod::Delete: return WebMethod::Delete;
    case RequestMethod::None: break;
    }
    throw std::invalid_argument("A request without a method");
}

std::string NameOf(const Request& request) {
    const std::string fullName = Base::ClassName(typeid(request));
    // Keeps what follows the last colon, so "A::B::Login" gives "Login". Without a colon rfind
    // returns npos, and npos + 1 wraps to 0, which keeps the whole name.
    return fullName.substr(fullName.rfind(':') + 1);
}

/// Escapes a name for a header, and puts it in quotes.
std::string Quoted(const std::string& name) {
    // A quote would end the quoted name early and a line break would end the header line, so these
    // three characters are replaced: a"b becomes "a%22b", with the outer quotes included.
    std::string quoted = "\"";
    for (const char c : name) {
        switch (c) {
        case '"': quoted += "%22"; break;
        case '\r': quoted += "%0D"; break;
        case '\n': quoted += "%0A"; break;
        default: quoted += c;
        }
    }
    return quoted + '"';
}

void FillForm(Engine::WebRequest& transfer, const BinaryFormDataRequest& form) {
    const std::string boundary = BuildLabelGenerator::GetAdditionalBuildLabel(); // unique, so no file contains it
    transfer.method = WebMethod::Post;
    transfer.headers.emplace_back("Content-Type", "multipart/form-data; boundary=" + boundary);
    // The blank line (\r\n\r\n) separates the headers of the part from the bytes of the file, and
    // the closing boundary has two more dashes at its end. The file is inserted unchanged, so it
    // may hold any bytes.
    transfer.body = "--" + boundary + "\r\nContent-Disposition: form-data; name=" + Quoted(form.FieldName()) +
                    "; filename=" + Quoted(form.FileName()) + "\r\nContent-Type: " + form.MimeType() + "\r\n\r\n" +
                    form.FileBytes() + "\r\n--" + boundary + "--\r\n";
}

// Reads the body only after an HTTP error. A success or a broken connection therefore gives the
// default statusCode of -1, which matches none of the final codes.
Client::StandartResponseData TryGetStandartResponse(const WebAnswer& answer) {
    std::optional<Client::StandartResponseData> read;
    if (answer.result == WebResult::HttpError)
        if (const auto result = Engine::FromJsonText(answer.body.empty() ? "null" : answer.body, read); !result) {
            // An empty body does not get here as a parse error of its own: it was replaced by
            // "null", which stands for an absent value.
            Engine::Log::Warning("TryGetStandartResponse: cant parse response: " + result.GetError().ToText() +
                                 ", received data: " + answer.body);
            read.reset();
        }
    Client::StandartResponseData data = read.value_or(Client::StandartResponseData());
    // Attached in each case, so listeners of the signal can examine the transfer even if the body
    // held nothing readable.
    data.WebRequest = answer;
    return data;
}

} // namespace

Request& Request::AddQuery(const std::string& key, const std::string& value) {
    // Setting a key again replaces its value, so a key occurs once in the address.
    if (!key.empty() && !value.empty()) query[key] = value;
    return *this;
}

std::string Request::GetQuery() const {
    std::string text;
    // The first pair gets the question mark and later ones an ampersand, for example "?a=1&b=2".
    // Without parameters the text stays empty, and the address ends with the path.
    for (auto& [key, value] : query) text += (text.empty() ? '?' : '&') + key + '=' + value;
    return text;
}

Request& Request::SetCallback(Callback callback) {
    onComplete.DisconnectAll();
    return AddCallback(std::move(callback));
}

Request& Request::AddCallback(Callback callback) {
    onComplete.Subscribe(std::move(callback)).Release();
    return *this;
}

Request& Request::Send(const Client& client, int retryCount, float retryDelay) {
    // shared_from_this throws std::bad_weak_ptr if no shared_ptr owns the request, for example if
    // it lives on the stack.
    client.Send(shared_from_this(), retryCount, retryDelay);
    return *this;
}

void Request::Complete(const std::string& response, bool success, WebAnswer answer) {
    // Stored before Read and the callbacks run, so that both can look at WebRequest(). Read is
    // skipped after a failed transfer, and if it returns false, a successful transfer is still
    // reported to the callbacks as a failure.
    transfer = std::move(answer);
    success = success && Read(response);
    onComplete.Raise(*this, success);
}

Base::Signal<const Client::StandartResponseData&>& Client::OnRequestFinished() {
    static Base::Signal<const StandartResponseData&> signal;
    return signal;
}

Engine::WebRequest Client::TransferOf(const Request& request) const {
    Engine::WebRequest transfer{.address = settings.baseUrl + request.Path() + request.GetQuery(),
                                .timeLimit = double(requestTimeout),
                                .maxBytes = maxAnswerBytes};
    // The signature covers the full address with its query. For other requests than forms the
    // payload is appended to it; the bytes of an uploaded file are not included.
    std::string signedText = transfer.address;
    if (const auto* form = dynamic_cast<const BinaryFormDataRequest*>(&request)) {
        FillForm(transfer, *form);
    } else {
        transfer.method = MethodOf(request);
        signedText += request.GetPayload();
        if (transfer.method == WebMethod::Put || transfer.method == WebMethod::Post) {
            transfer.body = request.GetPayload();
            // This assignment replaces the whole header list, so it has to come before the headers
            // that are added below.
            transfer.headers = {{"Content-Type", "application/json"}, {"Accept", "application/json"}};
        }
    }
    transfer.headers.emplace_back(AuthenticationPrefix, settings.authenticationKey);
    if (request.IsBuildLabelNeeded())
        for (auto& header :
             BuildLabelGenerator::GenerateBuildLabel(signedText, settings.buildLabel, settings.applicationVersion))
            transfer.headers.push_back(header);
    return transfer;
}

void Client::Send(std::shared_ptr<Request> request, int retryCount, float retryDelay) const {
    // A trial run whose result is dropped. It makes the exception reach the caller here, and not
    // later inside the routine.
    TransferOf(*request); // throws if the request has no method
    // The client is captured as a copy, so changing the caller's client later has no effect on a
    // request that is already on its way.
    Engine::App().scenes.routines.Start([client = *this, request = std::move(request), retryCount,
                                         retryDelay]() -> Engine::Routine {
        const std::string name = NameOf(*request);
        // Attempts count from 0 and retryCount counts only the repeats: with retryCount 2 there
        // are at most three transfers, with 0 just one.
        for (int attempt = 0;; ++attempt) {
            Engine::WebRequest webRequest = client.TransferOf(*request);
            // Copied for the log, because the next line moves the transfer away.
            const std::string address = webRequest.address;
            const Engine::OwnWebHandle transfer(Engine::App().web.Send(std::move(webRequest)));
            co_await transfer;
            const WebAnswer answer = transfer.Answer();
            const bool hasFailed = !answer; // also true if the transfer broke off after its status had arrived
            if (client.logging && hasFailed)
                Engine::Log::Error(Base::Format("<b>[{0}]</b> ({1}). <color=red>Error</color>: {2}. <b>URI</b>: {3}",
                                                "Client", name, answer.error, address));
            else if (client.logging)
                Engine::Log::Message(
                    Base::Format("<b>[{0}]</b> ({1}). <color=green>Success</color>. <b>URI</b>: {2}\nResponse:\n{3}",
                                 "Client", name, address, answer.body));

            const StandartResponseData data = TryGetStandartResponse(answer);
            if (!hasFailed) {
                // The callbacks run before the signal here, but after it in the failure branch
                // below. An answer that Read rejects also ends here, without another try.
                request->Complete(answer.body, true, answer);
                OnRequestFinished().Raise(data);
                co_return;
            }
            // Status 404 ends the loop at once, while 503 is tried again as long as attempts
            // remain. Code 426 counts when it stands in the body, whatever the HTTP status is.
            if (attempt >= retryCount || Base::Contains(RetryIgnoreErrors, answer.status) ||
                Base::Contains(RetryIgnoreStatusCodes, data.statusCode)) {
                OnRequestFinished().Raise(data);
                request->Complete("", false, answer);
                co_return;
            }
            // Rounds the pause down to whole milliseconds: 1.2345 seconds become 1.234.
            co_await Engine::RealSeconds(std::floor(retryDelay * 1000) / 1000);
            if (client.logging)
                Engine::Log::Warning(Base::Format("<b>[{0}]</b> ({1}). <color=yellow>Retry</color> <b>URI</b>: {2}",
                                                  "Client", name, address));
        }
    });
}

} // namespace Dodi::Networking
