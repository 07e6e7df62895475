#pragma once

#include "sdk/metrics/Monitoring.h"

namespace Modules::General {

/// Tells developers how long something takes: in the log alone, with the time since the program has begun.
class Profiling final : public Stopwatches {
public:
    Profiling() : Stopwatches("") {}
    static Profiling& Instance();

    /// With the time since it was last called.
    void LogWithTime(const std::string& message);

    void StartStopwatch(const std::string& id, double since = -1);
    void ResumeStopwatch(const std::string& id);
    void StopStopwatch(const std::string& id, const std::string& message = "");
    void RestartStopwatch(const std::string& id, const std::string& message = "") {
        StopStopwatch(id, message);
        StartStopwatch(id);
    }

private:
    double lastLogged = 0;
};

} // namespace Modules::General
