#pragma once

#include "base/OrderedMap.h"
#include "engine/content/Json.h"
#include "engine/time/Routine.h"
#include "sdk/http/HttpClient.h"

#include <map>
#include <optional>

/// How the game runs on players' devices.
namespace Modules::General {

/// Figures, and what describes the device and the build that they come from.
struct PerformanceReport {
    Base::OrderedMap<std::string, std::string> tags;
    std::vector<std::pair<std::string, Engine::Json>> metrics;
};

/// Many samples, reduced to the medians of 60 at a time, so that a hitch does not count.
class FilteredSamples {
public:
    void Add(float value);
    /// None without samples.
    std::optional<float> Median();
    void Clear();

private:
    void CloseBatch();
    std::vector<float> batch, medians;
};

/// Measures, and sends a report now and then. What is measured over time covers the time since the last report.
class Monitoring {
public:
    using Sender = std::function<void(const PerformanceReport&)>;

    Monitoring() = default;
    Monitoring(const Monitoring&) = delete;
    ~Monitoring() { Stop(); }
    static Monitoring& Instance();

    Monitoring& SetTag(const std::string& name, std::string value);
    /// Asked for each report.
    Monitoring& AddTagFunction(const std::string& name, std::function<std::string()> value);
    Monitoring& AddMetric(const std::string& id, std::function<Engine::Json()> value);
    /// Sampled every frame.
    Monitoring& AddFrameMetric(const std::string& id, std::function<float()> sample);
    Monitoring& AddSender(Sender sender);
    Monitoring& SendPeriodInSeconds(float seconds);

    void Run();
    void Stop() { running.Stop(); }
    /// The one that is due at the end of this period is left out then.
    void SendMetricsNow();

    // Each stopwatch is a metric: the average of its runs, in seconds. One that is asked for the impossible is logged.

    /// Since so many seconds after the program has begun; below 0: since now.
    void StartStopwatch(const std::string& id, double since = -1);
    void PauseStopwatch(const std::string& id);
    void ResumeStopwatch(const std::string& id);
    /// Answers how long this run was.
    double StopStopwatch(const std::string& id);

private:
    struct Stopwatch {
        std::optional<double> startedAt; // while it runs
        double before = 0;               // this run's time until the last pause
        double total = 0;
        int runs = 0; // that are complete

        double Seconds() const;
    };
    /// None, and a line in the log, when it isn't there or not in this state.
    Stopwatch* Find(const std::string& id, bool isRunning, const char* action);
    Engine::Routine Watch();

    Base::OrderedMap<std::string, std::function<std::string()>> tags;
    Base::OrderedMap<std::string, std::function<Engine::Json()>> metrics;
    std::map<std::string, std::pair<std::function<float()>, FilteredSamples>> sampled;
    std::map<std::string, Stopwatch> stopwatches;
    std::vector<Sender> senders;
    double period = 30;
    bool isSent = false; // in this period
    Engine::RoutineHandle running;
};

/// In bytes, of this program.
std::int64_t MemoryUsed();

/// Posts reports to a database of figures over time. One that doesn't arrive is lost.
class TsdbReportSender {
public:
    struct Settings {
        std::string endpoint, url, username, password;
    };
    explicit TsdbReportSender(const Settings& settings);
    void operator()(const PerformanceReport& report) const;

private:
    std::string url, address; // the second one is whole
    Http::EngineHttpClient client;
};

/// Writes reports into the log, for those who make the game.
struct ConsoleReportSender {
    void operator()(const PerformanceReport& report) const;
};

} // namespace Modules::General
