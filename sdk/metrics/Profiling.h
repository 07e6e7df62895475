#pragma once

#include "sdk/metrics/Monitoring.h"

namespace Modules::General {

/// Measures durations for developers, and writes them to the log, together with the time since the start of the
/// program.
class Profiling final : public Stopwatches {
public:
    Profiling() : Stopwatches("") {}
    static Profiling& Instance();

    /// Logs a message with the time since the previous call.
    void LogWithTime(const std::string& message);

    void StartStopwatch(const std::string& id, double since = -1);
    void ResumeStopwatch(const std::string& id);
    void StopStopwatch(const std::string& id, const std::string& message = "");
    void RestartStopwatch(const std::string& id, const std::string& message = "") {
        StopStopwatch(id, message);
        StartStopwatch(id);
    }

private:
    double lastLogTime = 0;
};

} // namespace Modules::General
