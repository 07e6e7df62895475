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
    static double time() {
        Engine::App().The<Launch>();
        return Now();
    }
    /// Since somebody first asked for either.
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
