#pragma once

#include "base/DateTime.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <stop_token>

namespace Modules::General {

namespace HelperClasses {

/// Local time of the device in seconds, for the old sound system. Other code uses Engine::App().clock.
class SystemTime {
public:
    /// Seconds since the year 1.
    static double time() {
        Engine::App().The<Launch>(); // the first call stores its time
        return Now();
    }
    /// Seconds since the first call of either function.
    static double timeSinceLaunch() { return time() - Engine::App().The<Launch>().time; }

private:
    static double Now() { return static_cast<double>(Engine::App().clock.LocalNow().Ticks()) * 1e-7; }
    struct Launch {
        double time = Now();
    };
};

} // namespace HelperClasses

namespace Utilities {
using EngineCancellationTokenSource = std::stop_source;
}

} // namespace Modules::General
