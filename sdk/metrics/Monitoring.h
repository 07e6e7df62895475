#pragma once

#include "base/OrderedMap.h"
#include "engine/content/Json.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/http/HttpClient.h"

#include <map>
#include <memory>
#include <optional>

/// How the game runs on players' devices.
namespace Modules::General {

/// Figures, and what describes the device and the build that they come from.
struct PerformanceReport {
    Base::OrderedMap<std::string, std::string> tags;
    std::vector<std::pair<std::string, Engine::Json>> metrics;
};

/// Takes samples, which metrics sum up.
class ISensor {
public:
    virtual ~ISensor() = default;
    virtual std::vector<float> GetValues() = 0;
    virtual void Clear() = 0;
    /// Once a frame.
    virtual void Update() {}
};

/// Many samples, reduced to the medians of 60 at a time, so that a hitch does not count.
class FilteredFloatSensor : public ISensor {
public:
    void AddValue(float value);
    /// In ascending order. A batch that is not full yet counts, too.
    std::vector<float> GetValues() override;
    void Clear() override;

private:
    void CloseBatch();
    std::vector<float> batch, medians;
};

/// How long the game works on a frame, in milliseconds.
class CpuFrameTimeSensor final : public FilteredFloatSensor {
public:
    void Update() override;
};
/// How long the graphics chip does. Not every chip tells.
class GpuFrameTimeSensor final : public FilteredFloatSensor {
public:
    void Update() override;
};
/// Frames a second.
class FpsSensor final : public FilteredFloatSensor {
public:
    void Update() override;
};

/// Its runs, in seconds. They go on while samples are cleared.
class StopwatchSensor final : public ISensor {
public:
    bool IsRunning() const { return startedAt.has_value(); }
    /// Of this run, without its pauses.
    double Seconds() const;
    /// Since so many seconds after the program has begun; below 0: since now.
    void Start(double since = -1);
    void Pause();
    void Resume();
    /// Answers how long this run was.
    double StopAndCollectValue();
    std::vector<float> GetValues() override { return values; }
    void Clear() override { values.clear(); }

private:
    std::optional<double> startedAt; // while it runs
    double before = 0;               // this run's time until the last pause
    std::vector<float> values;
};

// What a metric makes of a sensor's samples, of which there is at least one.
using SensorMetric = float (*)(const std::vector<float>& samples);
float AvgFloatSensorMetric(const std::vector<float>& samples);
float MinFloatSensorMetric(const std::vector<float>& samples);
float MaxFloatSensorMetric(const std::vector<float>& samples);
/// Of samples in ascending order.
float MedianFloatSensorMetric(const std::vector<float>& samples);

/// Stopwatches by name. Whoever asks one for the impossible finds it in the log.
class Stopwatches {
public:
    Stopwatches(const Stopwatches&) = delete;
    /// None when nobody has started it yet.
    const StopwatchSensor* GetStopwatch(const std::string& id) const;
    bool IsStopwatchRunning(const std::string& id) const { return GetStopwatch(id) && GetStopwatch(id)->IsRunning(); }
    void PauseStopwatch(const std::string& id);
    void ResumeStopwatch(const std::string& id);

protected:
    /// What each line in the log begins with.
    explicit Stopwatches(const char* logs) : logs(logs) {}
    /// None when it isn't there or not in this state.
    StopwatchSensor* Find(const std::string& id, bool isRunning, const char* action);
    std::map<std::string, StopwatchSensor> stopwatches;

private:
    const char* const logs;
};

/// Measures, and sends a report now and then. What sensors measure covers the time since the last report. Whoever asks
/// for the impossible finds it in the log.
class Monitoring : public Stopwatches {
public:
    using Sender = std::function<void(const PerformanceReport&)>;

    Monitoring() : Stopwatches("[Brix.Perfmon] ") {}
    static Monitoring& Instance();

    /// One that is there keeps its value.
    Monitoring& AddTag(const std::string& name, std::string value);
    Monitoring& SetTag(const std::string& name, std::string value);
    bool RemoveTag(const std::string& name);
    bool IsTagExists(const std::string& name) const { return tags.contains(name); }
    /// Asked for each report, in place of the tag of that name.
    Monitoring& AddTagFunction(const std::string& name, std::function<std::string()> value);
    bool RemoveTagFunction(const std::string& name);

    Monitoring& AddMetric(const std::string& id, Engine::Json value);
    /// Asked for each report.
    Monitoring& AddMetric(const std::string& id, std::function<Engine::Json()> value);
    template <class Sensor>
    Monitoring& AddSensor() {
        currentSensor = sensors.emplace_back(std::make_unique<Sensor>()).get();
        return *this;
    }
    /// Of the sensor that was added last, or of another one.
    Monitoring& AddSensorMetric(SensorMetric metric, const std::string& id);
    Monitoring& AddSensorMetric(SensorMetric metric, const std::string& id, ISensor& sensor);

    Monitoring& AddSender(Sender sender);
    Monitoring& SendPeriodInSeconds(float seconds);

    void Run();
    /// After the report that is due at the end of this period.
    void Stop() { isStopping = true; }
    /// The one that is due at the end of this period is left out then.
    void SendMetricsNow();

    /// Each stopwatch is a metric: the average of its runs, in seconds.
    void StartStopwatch(const std::string& id, double since = -1);
    void StopStopwatch(const std::string& id);

private:
    Engine::Routine SendInTime();
    Engine::Routine TakeSamples();
    void Send();

    Base::OrderedMap<std::string, std::string> tags;
    Base::OrderedMap<std::string, std::function<std::string()>> tagFunctions;
    std::vector<std::pair<std::string, std::function<Engine::Json()>>> metrics;
    std::vector<std::unique_ptr<ISensor>> sensors;
    ISensor* currentSensor = nullptr;
    std::vector<Sender> senders;
    double period = 30;
    bool isSent = false; // in this period
    bool isStopping = false;
    Engine::OwnRoutine sampling, sending; // each goes on when the other has failed
};

/// In bytes, of this program.
std::int64_t MemoryUsed();
/// With what it has asked for and not touched yet.
std::int64_t MemoryReserved();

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
