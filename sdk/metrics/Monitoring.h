#pragma once

#include "base/OrderedMap.h"
#include "engine/content/Json.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/http/HttpClient.h"

#include <map>
#include <memory>
#include <optional>

// Measures the performance of the game on players' devices.
namespace Modules::General {

/// Measured values, with tags that describe the device and the build.
struct PerformanceReport {
    Base::OrderedMap<std::string, std::string> tags;
    std::vector<std::pair<std::string, Engine::Json>> metrics;
};

/// Collects samples, from which metrics are computed (see SensorMetric).
class ISensor {
public:
    virtual ~ISensor() = default;
    virtual std::vector<float> GetValues() = 0;
    virtual void Clear() = 0;
    /// Called once a frame.
    virtual void Update() {}
};

/// Sensor that replaces every 60 samples by their median, so that single outliers do not count.
class FilteredFloatSensor : public ISensor {
public:
    void AddValue(float value);
    /// Ends an incomplete batch, and returns all medians in ascending order.
    std::vector<float> GetValues() override;
    void Clear() override;

private:
    void CloseBatch();
    std::vector<float> batch, medians;
};

/// CPU time of a frame, in milliseconds.
class CpuFrameTimeSensor final : public FilteredFloatSensor {
public:
    void Update() override;
};
/// GPU time of a frame, in milliseconds. Not available on all devices.
class GpuFrameTimeSensor final : public FilteredFloatSensor {
public:
    void Update() override;
};
/// Frames per second.
class FpsSensor final : public FilteredFloatSensor {
public:
    void Update() override;
};

/// Measures durations in seconds. Clear() deletes finished measurements, but a running one goes on.
class StopwatchSensor final : public ISensor {
public:
    bool IsRunning() const { return startedAt.has_value(); }
    /// Returns the duration so far, without pauses.
    double Seconds() const;
    /// Starts a new measurement. `since` is its start, in seconds since the start of the program; below 0: now.
    void Start(double since = -1);
    void Pause();
    void Resume();
    /// Returns the duration, and adds it to the values.
    double StopAndCollectValue();
    std::vector<float> GetValues() override { return values; }
    void Clear() override { values.clear(); }

private:
    std::optional<double> startedAt; // empty while paused or stopped
    double secondsBeforePause = 0;
    std::vector<float> values;
};

// Function that computes a metric from the samples of a sensor. There is at least one sample.
using SensorMetric = float (*)(const std::vector<float>& samples);
float AvgFloatSensorMetric(const std::vector<float>& samples);
float MinFloatSensorMetric(const std::vector<float>& samples);
float MaxFloatSensorMetric(const std::vector<float>& samples);
/// The samples must be in ascending order.
float MedianFloatSensorMetric(const std::vector<float>& samples);

/// Stopwatches by name. Invalid calls, such as pausing a stopwatch that is not running, log a warning.
class Stopwatches {
public:
    Stopwatches(const Stopwatches&) = delete;
    /// Returns null if this stopwatch was never started.
    const StopwatchSensor* GetStopwatch(const std::string& id) const;
    bool IsStopwatchRunning(const std::string& id) const { return GetStopwatch(id) && GetStopwatch(id)->IsRunning(); }
    void PauseStopwatch(const std::string& id);
    void ResumeStopwatch(const std::string& id);

protected:
    explicit Stopwatches(const char* logPrefix) : logPrefix(logPrefix) {}
    /// Returns null, and logs a warning, if the stopwatch does not exist, or is not in the expected state.
    StopwatchSensor* Find(const std::string& id, bool isRunning, const char* action);
    std::map<std::string, StopwatchSensor> stopwatches;

private:
    const char* const logPrefix;
};

/// Collects metrics, and sends reports at regular intervals. Sensors start anew after each report.
class Monitoring : public Stopwatches {
public:
    using Sender = std::function<void(const PerformanceReport&)>;

    Monitoring() : Stopwatches("[Brix.Perfmon] ") {}
    static Monitoring& Instance();

    /// Does nothing, and logs a warning, if the tag exists.
    Monitoring& AddTag(const std::string& name, std::string value);
    Monitoring& SetTag(const std::string& name, std::string value);
    bool RemoveTag(const std::string& name);
    bool IsTagExists(const std::string& name) const { return tags.contains(name); }
    /// Adds a tag whose value is computed for each report. Overwrites an AddTag() of the same name.
    Monitoring& AddTagFunction(const std::string& name, std::function<std::string()> value);
    bool RemoveTagFunction(const std::string& name);

    Monitoring& AddMetric(const std::string& id, Engine::Json value);
    /// The value is computed for each report.
    Monitoring& AddMetric(const std::string& id, std::function<Engine::Json()> value);
    template <class Sensor>
    Monitoring& AddSensor() {
        currentSensor = sensors.emplace_back(std::make_unique<Sensor>()).get();
        return *this;
    }
    /// Adds a metric of the sensor that was added last, or of the given one.
    Monitoring& AddSensorMetric(SensorMetric metric, const std::string& id);
    Monitoring& AddSensorMetric(SensorMetric metric, const std::string& id, ISensor& sensor);

    Monitoring& AddSender(Sender sender);
    /// Sets the time between two regular reports.
    Monitoring& SendPeriodInSeconds(float seconds);

    void Run();
    /// Stops after the next regular report.
    void Stop() { isStopping = true; }
    /// Sends a report at once. The next regular one is left out.
    void SendMetricsNow();

    /// Measures a duration. Each stopwatch is a metric: its average, in seconds.
    void StartStopwatch(const std::string& id, double since = -1);
    void StopStopwatch(const std::string& id);

private:
    Engine::Routine SendPeriodically();
    Engine::Routine TakeSamples();
    void Send();

    Base::OrderedMap<std::string, std::string> tags;
    Base::OrderedMap<std::string, std::function<std::string()>> tagFunctions;
    std::vector<std::pair<std::string, std::function<Engine::Json()>>> metrics;
    std::vector<std::unique_ptr<ISensor>> sensors;
    ISensor* currentSensor = nullptr;
    std::vector<Sender> senders;
    double periodSeconds = 30;
    bool isSent = false; // in this period
    bool isStopping = false;
    Engine::OwnRoutine sampling, sending; // separate routines: if one fails, the other goes on
};

/// Memory of this process in use, in bytes.
std::int64_t MemoryUsed();
/// Memory that this process has reserved for its data, in bytes, whether it is in use or not.
std::int64_t MemoryReserved();

/// Sends reports to a time series database. Reports that cannot be delivered are lost.
class TsdbReportSender {
public:
    struct Settings {
        std::string endpoint, url, username, password;
    };
    explicit TsdbReportSender(const Settings& settings);
    void operator()(const PerformanceReport& report) const;

private:
    std::string url, address; // path; complete address, for logs
    Http::EngineHttpClient client;
};

/// Writes reports to the log, for developers.
struct ConsoleReportSender {
    void operator()(const PerformanceReport& report) const;
};

} // namespace Modules::General
