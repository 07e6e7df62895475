#pragma once

#include "base/DateTime.h"
#include "base/Lifetime.h"
#include "base/Signal.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

/// Knows what time it is, whatever the player does to the clock of his device. It asks a server at the start, when the
/// game comes back and when there is a network again.
class CheckServerTimeService {
public:
    using InQueue = InitQueueService<-10000, CheckServerTimeService>;

    CheckServerTimeService();
    CheckServerTimeService(const CheckServerTimeService&) = delete;

    /// Never earlier than what the server has said at any time.
    Base::DateTime CheckedDate() const;
    /// The device's time, until the server has answered in this run.
    Base::DateTime RealUtcTime() const;

private:
    /// Each call asks for itself, whatever becomes of the others.
    void CheckServerTime();

    Base::TimeSpan cheatedTime; // how far the device's clock is ahead
    Base::Connections connections;
    Base::Lifetime lifetime;
};

} // namespace Modules::General
