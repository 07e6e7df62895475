/*
 * Collects performance samples and sends them as periodic reports. Run() starts two routines: one
 * updates the sensors in each frame, the other waits for the period and calls SendMetricsNow().
 * That evaluates tag functions and metrics, hands one report to the senders and then clears
 * sensors and stopwatches, so a report covers the samples since the one before. Metrics are
 * functions evaluated at sending time, and sensor metrics hold references to their sensors, which
 * must therefore outlive them.
 */
#include "sdk/metrics/Monitoring.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/files/Base64.h"
#include "engine/time/Clock.h"
#include "engine/time/FrameWorkTime.h"

#include <algorithm>
#include <fstream>
#include <numeric>
#include <unistd.h>

namespace Modules::General {

using Engine::App;
using Engine::Json;

// --- sensors

float AvgFloatSensorMetric(const std::vector<float>& samples) {
    // The sum starts as a double, which keeps rounding errors small over many samples. Samples
    // must not be empty; AddSensorMetric() checks this before it calls a metric.
    return static_cast<float>(std::accumulate(samples.begin(), samples.end(), 0.0) /
                              static_cast<double>(samples.size()));
}

// Dereferences the found element, so the samples must not be empty. The same holds for the
// maximum.
float MinFloatSensorMetric(const std::vector<float>& samples) { return *std::ranges::min_element(samples); }

float MaxFloatSensorMetric(const std::vector<float>& samples) { return *std::ranges::max_element(samples); }

// Expects sorted samples, at least one. For 1, 2, 4, 9 it returns (2 + 4) / 2 = 3; for 1, 2, 9 it
// returns 2.
float MedianFloatSensorMetric(const std::vector<float>& samples) {
    const std::size_t half = samples.size() / 2;
    return samples.size() % 2 ? samples[half] : (samples[half - 1] + samples[half]) / 2;
}

// Reduces 60 values to their median, so a few outliers hardly affect the result.
void FilteredFloatSensor::AddValue(float value) {
    constexpr std::size_t batchSize = 60;
    batch.push_back(value);
    if (batch.size() == batchSize) CloseBatch();
}

void FilteredFloatSensor::CloseBatch() {
    if (batch.empty()) return;
    std::ranges::sort(batch);
    const float median = MedianFloatSensorMetric(batch);
    // Inserting at the lower bound keeps `medians` sorted, as MedianFloatSensorMetric() needs when
    // it is applied to GetValues().
    medians.insert(std::ranges::lower_bound(medians, median), median);
    batch.clear();
}

// Also closes an unfinished batch: 130 values give three medians, the last from only 10 values but
// with equal weight. Further calls in the same report return the same list.
std::vector<float> FilteredFloatSensor::GetValues() {
    CloseBatch();
    return medians;
}

void FilteredFloatSensor::Clear() {
    batch.clear();
    medians.clear();
}

void CpuFrameTimeSensor::Update() {
    if (const auto seconds = App().The<Engine::FrameWorkTime>().seconds) AddValue(static_cast<float>(*seconds * 1000));
}

void GpuFrameTimeSensor::Update() {
    auto* device = App().drawing.Device();
    if (const auto seconds = device ? device->TakeFrameTime() : std::nullopt)
        AddValue(static_cast<float>(*seconds * 1000));
}

void FpsSensor::Update() {
    // A delta of 0 would divide by zero and is skipped; 0.02 seconds give 50.
    if (const float seconds = App().clock.UnscaledDelta(); seconds > 0) AddValue(1 / seconds);
}

// A negative `since` means now. Other values are on the scale of RealSinceStart(), so a
// measurement can begin in the past.
void StopwatchSensor::Start(double since) {
    secondsBeforePause = 0;
    startedAt = since < 0 ? App().clock.RealSinceStart() : since;
}

// Started at 10, paused at 13 and resumed at 20, it shows 3 + 22 - 20 = 5 at time 22. While
// paused, `startedAt` is empty and the sum stands still.
double StopwatchSensor::Seconds() const {
    return startedAt ? secondsBeforePause + App().clock.RealSinceStart() - *startedAt : secondsBeforePause;
}

void StopwatchSensor::Pause() {
    // Must come before the reset, because Seconds() needs `startedAt` for the running part. A
    // second pause changes nothing.
    secondsBeforePause = Seconds();
    startedAt.reset();
}

void StopwatchSensor::Resume() {
    if (!startedAt) startedAt = App().clock.RealSinceStart();
}

double StopwatchSensor::StopAndCollectValue() {
    Pause();
    values.push_back(static_cast<float>(secondsBeforePause));
    return secondsBeforePause;
}

// --- Monitoring

Monitoring& Monitoring::Instance() { return App().The<Monitoring>(); }

// Keeps the first value if the name is taken, whereas SetTag() replaces it.
Monitoring& Monitoring::AddTag(const std::string& name, std::string value) {
    if (!tags.try_emplace(name, std::move(value)).second)
        Engine::Log::Warning("[BrixPerfmon] Tag with name=" + name + " already added");
    return *this;
}

Monitoring& Monitoring::SetTag(const std::string& name, std::string value) {
    tags[name] = std::move(value);
    return *this;
}

bool Monitoring::RemoveTag(const std::string& name) { return tags.erase(name) > 0; }

Monitoring& Monitoring::AddTagFunction(const std::string& name, std::function<std::string()> value) {
    if (!tagFunctions.try_emplace(name, std::move(value)).second)
        Engine::Log::Warning("[BrixPerfmon] Tag function with name=" + name + " already added");
    return *this;
}

bool Monitoring::RemoveTagFunction(const std::string& name) { return tagFunctions.erase(name) > 0; }

Monitoring& Monitoring::AddMetric(const std::string& id, Json value) {
    return AddMetric(id, [value = std::move(value)] { return value; });
}

// Ids are not checked for duplicates: adding one twice puts it into the report twice.
Monitoring& Monitoring::AddMetric(const std::string& id, std::function<Json()> value) {
    metrics.emplace_back(id, std::move(value));
    return *this;
}

Monitoring& Monitoring::AddSensorMetric(SensorMetric metric, const std::string& id) {
    if (currentSensor) return AddSensorMetric(metric, id, *currentSensor);
    Engine::Log::Warning("[Brix.Perfmon] Sensor metric id=" + id +
                         " could not be added: no sensor found. Call Monitoring.AddSensor first.");
    return *this;
}

Monitoring& Monitoring::AddSensorMetric(SensorMetric metric, const std::string& id, ISensor& sensor) {
    return AddMetric(id, [metric, &sensor] {
        const auto samples = sensor.GetValues();
        // An empty Json makes Send() leave the metric out, so a sensor without samples does not
        // appear in the report.
        return samples.empty() ? Json() : Json(metric(samples));
    });
}

Monitoring& Monitoring::AddSender(Sender sender) {
    senders.push_back(std::move(sender));
    return *this;
}

Monitoring& Monitoring::SendPeriodInSeconds(float seconds) {
    if (seconds > 0)
        periodSeconds = static_cast<double>(seconds);
    else
        Engine::Log::Error(Base::Format("Metrics can't be sent every {0} seconds", seconds));
    return *this;
}

void Monitoring::Run() {
    if (sending.IsRunning() || sampling.IsRunning())
        return Engine::Log::Warning("[Brix.Perfmon] Monitoring already running");
    // Must be reset before the start, since both routines end when it is set.
    isStopping = false;
    sampling.Start([this] { return TakeSamples(); });
    sending.Start([this] { return SendPeriodically(); });
}

static void Report(const std::exception& error) {
    Engine::Log::Error(Base::Format("[Brix.Perfmon] Error:\n{0}", error.what()));
}

Engine::Routine Monitoring::TakeSamples() {
    // An exception from a sensor ends the sampling, while the sending routine goes on.
    try {
        while (!isStopping) {
            co_await Engine::NextFrame();
            for (auto& sensor : sensors) sensor->Update();
        }
    } catch (const std::exception& error) {
        Report(error);
    }
}

Engine::Routine Monitoring::SendPeriodically() {
    do {
        // If SendMetricsNow() is called from elsewhere during the period, it sets this flag and
        // the regular report of that period is skipped.
        isSent = false;
        const double endTime = App().clock.UnscaledNow() + periodSeconds;
        do co_await Engine::NextFrame(); // waits for at least one frame, even if the period is shorter
        while (App().clock.UnscaledNow() < endTime);
        if (!isSent) SendMetricsNow();
    } while (!isStopping);
}

void Monitoring::SendMetricsNow() {
    // Without senders nothing is cleared or marked as sent, so the samples are kept for a later
    // report.
    if (senders.empty()) return;
    isSent = true;
    try {
        Send();
    } catch (const std::exception& error) {
        Report(error);
    }
    // Runs after a failed report too, so its samples do not slip into the next one.
    for (auto& sensor : sensors) sensor->Clear();
    for (auto& [id, stopwatch] : stopwatches) stopwatch.Clear();
}

void Monitoring::Send() {
    // The results are stored in `tags`: they replace a tag of the same name, and the last result
    // stays there after its function is removed.
    for (auto& [name, value] : tagFunctions) tags[name] = value();
    PerformanceReport report{.tags = tags, .metrics = {}};
    for (auto& [id, value] : metrics)
        if (Json current = value(); !current.IsNone()) report.metrics.emplace_back(id, std::move(current));
    for (auto& sender : senders) Engine::Guarded("a report of performance", [&] { sender(report); });
}

// --- stopwatches

StopwatchSensor* Stopwatches::Find(const std::string& id, bool isRunning, const char* action) {
    // `isRunning` is the state that the action requires. A missing stopwatch or one in the other
    // state gives a warning and null, so callers just skip the action.
    const auto found = stopwatches.find(id);
    if (found != stopwatches.end() && found->second.IsRunning() == isRunning) return &found->second;
    if (found == stopwatches.end()) {
        Engine::Log::Warning(Base::Format("{0}Stopwatch id={1} not exists", logPrefix, id));
        return nullptr;
    }
    // The string_view makes this compare the text; two plain pointers would be compared by
    // address.
    const char* const reason = isRunning                             ? "it is not started"
                               : action == std::string_view("start") ? "it is already running"
                                                                     : "it is already started";
    Engine::Log::Warning(
        Base::Format("{0}Illegal attempt to {1} stopwatch id={2} when {3}", logPrefix, action, id, reason));
    return nullptr;
}

const StopwatchSensor* Stopwatches::GetStopwatch(const std::string& id) const {
    const auto found = stopwatches.find(id);
    return found == stopwatches.end() ? nullptr : &found->second;
}

void Stopwatches::PauseStopwatch(const std::string& id) {
    if (auto* stopwatch = Find(id, true, "pause")) stopwatch->Pause();
}

void Stopwatches::ResumeStopwatch(const std::string& id) {
    if (auto* stopwatch = Find(id, false, "resume")) stopwatch->Resume();
}

void Monitoring::StartStopwatch(const std::string& id, double since) {
    // The first start creates the stopwatch and registers its metric; the test keeps later starts
    // from registering it again. Runs of 2 and 4 seconds within one period are reported as 3. The
    // metric refers to the map's element, which must stay in place.
    if (!stopwatches.contains(id)) AddSensorMetric(AvgFloatSensorMetric, id, stopwatches[id]);
    if (auto* stopwatch = Find(id, false, "start")) stopwatch->Start(since);
}

void Monitoring::StopStopwatch(const std::string& id) {
    if (auto* stopwatch = Find(id, true, "stop")) stopwatch->StopAndCollectValue();
}

// --- memory and senders

/// Returns a value of /proc/self/statm, in bytes. `index` is its place there.
static std::int64_t ReadMemoryField(int index) {
    std::int64_t pages = 0;
    std::ifstream file("/proc/self/statm");
    // Reads up to the wanted place and keeps the last number. Index 1 takes two numbers; 2500
    // pages of 4096 bytes give 10240000. If the file cannot be opened, the result is 0.
    for (int i = 0; i <= index; ++i) file >> pages;
    return pages * sysconf(_SC_PAGESIZE);
}

std::int64_t MemoryUsed() { return ReadMemoryField(1); }
std::int64_t MemoryReserved() { return ReadMemoryField(5); }

void ConsoleReportSender::operator()(const PerformanceReport& report) const {
    std::string text = "[Brix.Perfmon]";
    for (auto& [id, value] : report.metrics) text += Base::Format(" {0}={1}", id, value.ToText());
    text += "\n<color=#7F7F7F>";
    for (auto& [name, value] : report.tags) text += Base::Format(" {0}={1}", name, value);
    Engine::Log::Message(text + "</color>");
}

// `address` serves the log messages only. The client adds the endpoint itself, provided that `url`
// begins with a slash.
TsdbReportSender::TsdbReportSender(const Settings& settings)
    : url(settings.url), address(settings.endpoint + settings.url), client(settings.endpoint) {
    client.SetBasicAuthorizationToken(Engine::ToBase64(settings.username + ":" + settings.password));
}

void TsdbReportSender::operator()(const PerformanceReport& report) const {
    // A report that comes while the device is offline is dropped, not queued; SendMetricsNow()
    // clears its samples afterwards.
    if (!App().web.IsOnline() || report.metrics.empty()) return;
    Json tags = Json::Object(), metrics = Json::List();
    for (auto& [name, value] : report.tags) tags.Set(name, value);
    // Each metric becomes an object of its own with the full set of tags.
    for (auto& [id, value] : report.metrics)
        metrics.Add(Json::Object({{"metric", id}, {"value", value}, {"tags", tags}}));
    // The address is copied into the handler because the answer arrives later, when this sender
    // may be gone.
    Http::SendAsync(client.Post(url, metrics.ToText()), [address = this->address](auto& answer) {
        if (answer) return;
        // A status other than 0 means that the server responded, so its code is logged; otherwise
        // the error text has to explain the failure.
        if (answer.status != 0)
            return Engine::Log::Warning(Base::Format(
                "[Brix.Perfmon] Send metrics to {0} failed. Server response code: {1}", address, answer.status));
        Engine::Log::Error("[Brix.Perfmon] Send metrics to " + address + " failed. See message below for details");
        Engine::Log::Error(answer.error);
    });
}

} // namespace Modules::General
