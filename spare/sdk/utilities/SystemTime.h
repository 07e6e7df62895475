#pragma once

#include "base/DateTime.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <stop_token>

namespace Modules::General {

namespace HelperClasses {

/// What the device's clock shows, in seconds, for the older sounds. Everybody else asks the application's clock.
class SystemTime {
public:
    /// Since the year 1.
    static double time() { return static_cast<double>(Engine::App().clock.LocalNow().Ticks()) * 1e-7; }
    /// Since somebody first asked.
    static double timeSinceLaunch() { return time() - Engine::App().The<Launch>().time; }

private:
    struct Launch {
        double time = SystemTime::time();
    };
};

} // namespace HelperClasses

namespace Utilities {
using EngineCancellationTokenSource = std::stop_source;
}

} // namespace Modules::General
