/*
 * Fetches the UTC time with a web request whose address is built from TargetSettings. ReadAnswer()
 * turns the reply into a date or nothing, so the caller's handler does not see why a request
 * failed.
 */
#include "sdk/time/ServerTime.h"

#include "engine/app/Application.h"
#include "engine/content/Json.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::General {
namespace {

/// Returns the address of the request. It names the game by the part of its identifier after the second dot
/// ("com.maker.game"), and by its version.
std::string WebRequestUrl() {
    const auto& settings = TargetSettings::Instance();
    const std::string& identifier = settings.applicationIdentifier;
    // The inner search finds the first dot, the outer one starts behind it: positions 3 and 9 in
    // "com.maker.game". Without a dot, npos + 1 wraps to 0 and the outer search finds nothing
    // either.
    const auto dot = identifier.find('.', identifier.find('.') + 1);
    const std::string game = dot == identifier.npos ? "" : identifier.substr(dot + 1);
    return settings.timeHost + "/v1/info/time?build=" + game + settings.versionName;
}

std::optional<Base::DateTime> ReadAnswer(const Engine::WebAnswer& answer) {
    if (answer.result == Engine::WebResult::NoConnection) CustomDebug::LogError("Check time: network problem!");
    if (answer.status != 200) return {};
    const auto json = Engine::Json::Parse(answer.body);
    // The pattern fits a text such as "2024-05-01T08:30:00.250Z", with exactly three digits of
    // milliseconds.
    const auto time = Base::DateTime::FromText(json ? json->Text() : "", "yyyy-MM-ddTHH:mm:ss.fffZ");
    if (!time) CustomDebug::LogError("Check time: Data cannot be handled");
    return time ? std::optional(time->As(Base::DateKind::Utc)) : std::nullopt;
}

} // namespace

Engine::WebHandle AskServerTime(std::function<void(std::optional<Base::DateTime>)> handler, double timeLimit) {
    // Here the handler runs before this function returns, so whatever it uses must be ready before
    // the call.
    if (TargetSettings::Instance().timeHost.empty()) {
        handler({});
        return {};
    }
    return Engine::App().web.Send({.address = WebRequestUrl(), .timeLimit = timeLimit},
                                  [handler = std::move(handler)](auto& answer) { handler(ReadAnswer(answer)); });
}

} // namespace Modules::General
