/*
 * Writes durations to the log, each with the time since the start of the program. A named
 * stopwatch is started, paused or resumed, and stopped, and Find turns away a call that does not
 * fit its present state.
 */
#include "sdk/metrics/Profiling.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"

#include <utility>

namespace Modules::General {

Profiling& Profiling::Instance() { return Engine::App().The<Profiling>(); }

static void LogDuration(const std::string& message, double seconds) {
    Engine::Log::Message(
        Base::Format("{0}\tDuration:\t{1:F}\tTime:\t{2:F}", message, seconds, Engine::App().clock.RealSinceStart()));
}

void Profiling::LogWithTime(const std::string& message) {
    const double now = Engine::App().clock.RealSinceStart();
    // The first call measures from 0, the start of the program: calls at 2.0 and 3.5 seconds log
    // 2.0 and 1.5.
    LogDuration(message, now - std::exchange(lastLogTime, now));
}

void Profiling::StartStopwatch(const std::string& id, double since) {
    // Find gives null for an unknown id, so a new stopwatch must exist first; one that exists is
    // left as it is.
    stopwatches.try_emplace(id);
    if (auto* stopwatch = Find(id, false, "start")) stopwatch->Start(since);
}

void Profiling::ResumeStopwatch(const std::string& id) {
    if (auto* stopwatch = Find(id, false, "resyne")) stopwatch->Resume(); // logs are searched for this misspelled word
}

void Profiling::StopStopwatch(const std::string& id, const std::string& message) {
    auto* const stopwatch = Find(id, true, "stop");
    if (!stopwatch) return;
    stopwatch->Pause();
    LogDuration(message, stopwatch->Seconds());
}

} // namespace Modules::General
