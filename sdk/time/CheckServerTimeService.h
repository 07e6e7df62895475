#pragma once

#include "base/DateTime.h"
#include "base/Lifetime.h"
#include "base/Signal.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

/// Clock that does not depend on the device's clock, which the player can change. Asks a server for the time at the
/// start, when the game is resumed and when the network is back.
class CheckServerTimeService {
public:
    using InQueue = InitQueueService<-10000, CheckServerTimeService>;

    CheckServerTimeService();
    CheckServerTimeService(const CheckServerTimeService&) = delete;

    /// Returns RealUtcTime(), but never less than the server's last answer, also that of an earlier run.
    Base::DateTime CheckedDate() const;
    /// Returns the server's time. Until the server has answered in this run, this is the device's time.
    Base::DateTime RealUtcTime() const;

private:
    /// Sends a request. Several requests may run at once.
    void CheckServerTime();

    Base::TimeSpan cheatedTime; // how far the device's clock is ahead of the server's
    Base::Connections connections;
    Base::Lifetime lifetime;
};

} // namespace Modules::General
