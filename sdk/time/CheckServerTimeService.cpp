/*
 * Keeps the difference between the device's clock and the server's, and takes it off the device's
 * clock whenever the time is read. Each answer that arrives replaces both this difference and the
 * stored server time.
 */
#include "sdk/time/CheckServerTimeService.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/time/ServerTime.h"

#include <algorithm>

namespace Modules::General {
namespace {

constexpr const char* LastRealUtcTimeKey = "last_real_utc_time";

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
    // With 12:00 stored and the device set back to 09:00, the result stays 12:00 while no answer
    // has come in this run.
    return std::max(RealUtcTime(), CustomPrefs::Get<Base::DateTime>(LastRealUtcTimeKey));
}

void CheckServerTimeService::CheckServerTime() {
    const auto compare = [this](std::optional<Base::DateTime> serverTime) {
        if (!serverTime) return;
        // A device at 12:10 and a server at 12:00 give ten minutes, which RealUtcTime() subtracts
        // again.
        cheatedTime = Engine::App().clock.UtcNow() - *serverTime;
        CustomPrefs::Set(LastRealUtcTimeKey, *serverTime);
    };
    AskServerTime(lifetime.Guard(compare), Engine::WebRequest::NoTimeLimit);
}

} // namespace Modules::General
