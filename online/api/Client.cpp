/*
 * Turns an ApiRequest into a web request and sends it again until an answer succeeds, is final, or
 * the retries are used up. Send starts a routine that builds the request anew for each try, waits
 * for the exchange and then judges the answer. The address with its query is put together first,
 * because the signature covers it. The routine works on copies of the request and the settings, so
 * it does not need the Client while it waits.
 */
#include "online/api/Client.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/security/SignedData.h"

#include <algorithm>

namespace Dodi {

using Engine::WebMethod;
using Engine::WebRequest;

namespace {

// Works byte by byte, so a UTF-8 character of two bytes becomes two escapes. The cast to unsigned
// char keeps bytes above 127 from becoming negative numbers where char is signed.
template <class Test>
std::string Escape(std::string_view text, Test isSafe) {
    std::string escaped;
    for (const char c : text)
        if (isSafe(c))
            escaped += c;
        else
            escaped += "%" + Base::ToText(static_cast<int>(static_cast<unsigned char>(c)), "X2");
    return escaped;
}

std::string ForAddress(std::string_view text) {
    // These characters may stand unescaped in any part of an address; "a b&c" becomes "a%20b%26c".
    return Escape(text, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
               std::string_view("-._~").find(c) != std::string_view::npos;
    });
}

// Quotes and line breaks would end the header value early, so they are escaped; other bytes stay
// as they are.
std::string InQuotes(std::string_view text) {
    return '"' + Escape(text, [](char c) { return c != '"' && c != '\r' && c != '\n'; }) + '"';
}

void AddForm(WebRequest& sent, const ApiRequest::File& file) {
    // The same boundary must stand in the header and around the part, so it is fetched once.
    const std::string boundary = BuildLabelGenerator::GetAdditionalBuildLabel();
    sent.method = WebMethod::Post;
    sent.headers.emplace_back("Content-Type", "multipart/form-data; boundary=" + boundary);
    // The line break before the closing boundary belongs to the boundary and not to the file. The
    // two dashes after it end the form.
    sent.body = "--" + boundary + "\r\nContent-Disposition: form-data; name=" + InQuotes(file.fieldName) +
                "; filename=" + InQuotes(file.fileName) + "\r\nContent-Type: " + file.mimeType + "\r\n\r\n" +
                file.bytes + "\r\n--" + boundary + "--\r\n";
}

WebRequest Build(const ApiRequest& request, const Client::Settings& settings) {
    WebRequest sent{
        .address = settings.baseUrl + request.path, .method = request.method, .timeLimit = settings.requestTimeout};
    // The first pair that is written takes '?' and leaves '&' for the following ones: a=1, an
    // empty b and c=2 give "?a=1&c=2".
    char separator = '?';
    for (auto& [key, value] : request.query)
        if (!key.empty() && !value.empty())
            sent.address += std::exchange(separator, '&') + ForAddress(key) + '=' + ForAddress(value);

    // With a file, the signature covers the address alone; otherwise the payload is added below.
    std::string signedText = sent.address;
    if (request.file) {
        AddForm(sent, *request.file);
    } else {
        signedText += request.payload;
        if (sent.method != WebMethod::Get && sent.method != WebMethod::Delete) {
            sent.body = request.payload;
            // This assignment replaces the whole list, so it must come before the key and the
            // signature are appended.
            sent.headers = {{"Content-Type", "application/json"}, {"Accept", "application/json"}};
        }
    }
    sent.headers.emplace_back("GoogleIdentificationId", settings.authenticationKey);
    if (request.isSigned)
        std::ranges::move(
            BuildLabelGenerator::GenerateBuildLabel(signedText, settings.buildLabel,
                                                    Modules::General::TargetSettings::Instance().versionName),
            std::back_inserter(sent.headers));
    return sent;
}

// Decides whether another try is pointless. The code 426 is looked for in the body's statusCode,
// which stays -1 if the body has none. A status such as 503 is tried again.
bool IsFinal(int httpStatus, const ApiAnswer& answer) {
    constexpr int upgradeRequired = 426;
    return httpStatus == 400 || httpStatus == 404 || httpStatus == 500 || answer.statusCode == upgradeRequired;
}

} // namespace

Engine::RoutineHandle Client::Send(ApiRequest request, int retryCount, float retryDelay,
                                   std::function<void(const ApiAnswer&)> onComplete) const {
    return Engine::App().scenes.routines.Start([=, settings = settings]() -> Engine::Routine {
        // Attempts count from 0, so a retryCount of 2 allows up to three exchanges.
        for (int attempt = 0;; ++attempt) {
            Engine::OwnWebHandle exchange(Engine::App().web.Send(Build(request, settings)));
            co_await Engine::Until([&] { return exchange.IsDone(); });

            const Engine::WebAnswer& received = exchange.Answer();
            ApiAnswer answer{bool(received), received.body};
            if (!answer.isSuccess) {
                // Must run before IsFinal, which needs the statusCode that is read here.
                const bool saysWhy(Engine::FromJsonText(received.body, answer));
                Engine::Log::Error("[Client] (" + request.path + "). Error: " +
                                   (received.error.empty() ? std::to_string(received.status) : received.error) +
                                   (saysWhy ? " " + answer.message : ""));
            }
            if (answer.isSuccess || attempt >= retryCount || IsFinal(received.status, answer)) {
                onComplete(answer);
                co_return;
            }
            co_await Engine::RealSeconds(retryDelay);
        }
    });
}

} // namespace Dodi
