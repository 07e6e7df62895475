#include "sdk/time/CheckServerTimeService.h"

#include "engine/content/Json.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>

namespace Modules::General {
namespace {

constexpr const char* LastRealUtcTimeKey = "last_real_utc_time";

/// Names the game by what follows the second dot of "com.maker.game", and its version.
std::string WebRequestUrl() {
    const auto& settings = TargetSettings::Instance();
    const std::string& identifier = settings.applicationIdentifier;
    const auto dot = identifier.find('.', identifier.find('.') + 1);
    const std::string game = dot == identifier.npos ? "" : identifier.substr(dot + 1);
    return settings.timeHost + "/v1/info/time?build=" + game + settings.versionName;
}

} // namespace

CheckServerTimeService::CheckServerTimeService() {
    auto& application = Engine::App();
    connections += application.Resumed.Subscribe([this] { CheckServerTime(); });
    connections += application.web.ReachabilityChanged.Subscribe([this](Engine::Reachability reachability) {
        if (reachability != Engine::Reachability::None) CheckServerTime();
    });
    CheckServerTime();
}

Base::DateTime CheckServerTimeService::RealUtcTime() const { return Engine::App().clock.UtcNow() - cheatedTime; }

Base::DateTime CheckServerTimeService::CheckedDate() const {
    return std::max(RealUtcTime(), CustomPrefs::Get<Base::DateTime>(LastRealUtcTimeKey));
}

void CheckServerTimeService::CheckServerTime() {
    if (TargetSettings::Instance().timeHost.empty()) return;
    request.Abort();
    request = Engine::App().web.Send({.address = WebRequestUrl()}, [this](auto& answer) { TakeAnswer(answer); });
}

void CheckServerTimeService::TakeAnswer(const Engine::WebAnswer& answer) {
    if (answer.result == Engine::WebResult::NoConnection) CustomDebug::LogError("Check time: network problem!");
    if (answer.status != 200) return;
    const auto json = Engine::Json::Parse(answer.body);
    const auto time = Base::DateTime::FromText(json ? json->Text() : "", "yyyy-MM-ddTHH:mm:ss.fffZ");
    if (!time) return CustomDebug::LogError("Check time: Data cannot be handled");
    const Base::DateTime serverTime = time->As(Base::DateKind::Utc);
    cheatedTime = Engine::App().clock.UtcNow() - serverTime;
    CustomPrefs::Set(LastRealUtcTimeKey, serverTime);
}

} // namespace Modules::General
