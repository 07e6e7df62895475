#include "sdk/metrics/Monitoring.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Base64.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <fstream>
#include <unistd.h>

namespace Modules::General {

using Engine::Json;

// --- FilteredSamples

namespace {

float MedianOf(std::vector<float>& values) {
    std::ranges::sort(values);
    const std::size_t half = values.size() / 2;
    return values.size() % 2 ? values[half] : (values[half - 1] + values[half]) / 2;
}

} // namespace

void FilteredSamples::Add(float value) {
    constexpr std::size_t most = 60;
    batch.push_back(value);
    if (batch.size() == most) CloseBatch();
}

void FilteredSamples::CloseBatch() {
    if (!batch.empty()) medians.push_back(MedianOf(batch));
    batch.clear();
}

std::optional<float> FilteredSamples::Median() {
    CloseBatch();
    return medians.empty() ? std::nullopt : std::optional(MedianOf(medians));
}

void FilteredSamples::Clear() {
    batch.clear();
    medians.clear();
}

// --- Monitoring

Monitoring& Monitoring::Instance() { return Engine::App().The<Monitoring>(); }

Monitoring& Monitoring::SetTag(const std::string& name, std::string value) {
    return AddTagFunction(name, [value = std::move(value)] { return value; });
}

Monitoring& Monitoring::AddTagFunction(const std::string& name, std::function<std::string()> value) {
    tags[name] = std::move(value);
    return *this;
}

Monitoring& Monitoring::AddMetric(const std::string& id, std::function<Json()> value) {
    metrics[id] = std::move(value);
    return *this;
}

Monitoring& Monitoring::AddFrameMetric(const std::string& id, std::function<float()> sample) {
    auto& samples = sampled[id];
    samples.first = std::move(sample);
    return AddMetric(id, [&samples] {
        const auto median = samples.second.Median();
        return median ? Json(*median) : Json();
    });
}

Monitoring& Monitoring::AddSender(Sender sender) {
    senders.push_back(std::move(sender));
    return *this;
}

Monitoring& Monitoring::SendPeriodInSeconds(float seconds) {
    if (seconds > 0)
        period = static_cast<double>(seconds);
    else
        Engine::Log::Error(Base::Format("Metrics can't be sent every {0} seconds", seconds));
    return *this;
}

void Monitoring::Run() {
    if (running.IsRunning()) return Engine::Log::Warning("[Brix.Perfmon] Monitoring already running");
    running = Engine::App().scenes.routines.Start([this] { return Watch(); });
}

Engine::Routine Monitoring::Watch() {
    for (;;) {
        isSent = false;
        const double end = Engine::App().clock.UnscaledNow() + period;
        do { // at least one frame passes, however short the period is
            co_await Engine::NextFrame();
            if (!senders.empty())
                for (auto& [id, samples] : sampled) samples.second.Add(samples.first());
        } while (Engine::App().clock.UnscaledNow() < end);
        if (!isSent) SendMetricsNow();
    }
}

void Monitoring::SendMetricsNow() {
    if (senders.empty()) return;
    isSent = true;
    PerformanceReport report;
    for (auto& [name, value] : tags) report.tags[name] = value();
    for (auto& [id, value] : metrics)
        if (Json now = value(); !now.IsNone()) report.metrics.emplace_back(id, std::move(now));
    for (auto& sender : senders) Engine::Guarded("a report of performance", [&] { sender(report); });
    for (auto& [id, samples] : sampled) samples.second.Clear();
    for (auto& [id, stopwatch] : stopwatches) stopwatch.total = stopwatch.runs = 0;
}

// --- stopwatches

double Monitoring::Stopwatch::Seconds() const {
    return before + (startedAt ? Engine::App().clock.RealSinceStart() - *startedAt : 0);
}

auto Monitoring::Find(const std::string& id, bool isRunning, const char* action) -> Stopwatch* {
    const auto found = stopwatches.find(id);
    if (found != stopwatches.end() && found->second.startedAt.has_value() == isRunning) return &found->second;
    if (found == stopwatches.end()) {
        Engine::Log::Warning(Base::Format("[Brix.Perfmon] Stopwatch id={0} not exists", id));
        return nullptr;
    }
    const char* const why = isRunning                              ? "it is not started"
                            : action == std::string_view("resume") ? "it is already started"
                                                                   : "it is already running";
    Engine::Log::Warning(
        Base::Format("[Brix.Perfmon] Illegal attempt to {0} stopwatch id={1} when {2}", action, id, why));
    return nullptr;
}

void Monitoring::StartStopwatch(const std::string& id, double since) {
    if (!stopwatches.contains(id)) {
        const Stopwatch& made = stopwatches[id];
        AddMetric(id, [&made] { return made.runs ? Json(static_cast<float>(made.total / made.runs)) : Json(); });
    }
    if (auto* stopwatch = Find(id, false, "start")) {
        stopwatch->before = 0;
        stopwatch->startedAt = since < 0 ? Engine::App().clock.RealSinceStart() : since;
    }
}

void Monitoring::PauseStopwatch(const std::string& id) {
    if (auto* stopwatch = Find(id, true, "pause")) {
        stopwatch->before = stopwatch->Seconds();
        stopwatch->startedAt.reset();
    }
}

void Monitoring::ResumeStopwatch(const std::string& id) {
    if (auto* stopwatch = Find(id, false, "resume")) stopwatch->startedAt = Engine::App().clock.RealSinceStart();
}

double Monitoring::StopStopwatch(const std::string& id) {
    auto* stopwatch = Find(id, true, "stop");
    if (!stopwatch) return 0;
    const double seconds = stopwatch->Seconds();
    stopwatch->startedAt.reset();
    stopwatch->total += seconds;
    ++stopwatch->runs;
    Engine::Log::Message(
        Base::Format("{0}\tDuration:\t{1:F}\tTime:\t{2:F}", id, seconds, Engine::App().clock.RealSinceStart()));
    return seconds;
}

// --- what is measured and where it goes

std::int64_t MemoryUsed() {
    std::int64_t all = 0, resident = 0; // in pages
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

void ConsoleReportSender::operator()(const PerformanceReport& report) const {
    std::string text = "[Brix.Perfmon]";
    for (auto& [id, value] : report.metrics) text += Base::Format(" {0}={1}", id, value.ToText());
    text += "\n<color=#7F7F7F>";
    for (auto& [name, value] : report.tags) text += Base::Format(" {0}={1}", name, value);
    Engine::Log::Message(text + "</color>");
}

TsdbReportSender::TsdbReportSender(const Settings& settings)
    : url(settings.url), address(settings.endpoint + settings.url), client(settings.endpoint) {
    client.SetBasicAuthorizationToken(Engine::ToBase64(settings.username + ":" + settings.password));
}

void TsdbReportSender::operator()(const PerformanceReport& report) const {
    if (!Engine::App().web.IsOnline() || report.metrics.empty()) return;
    Json tags = Json::Object(), metrics = Json::List();
    for (auto& [name, value] : report.tags) tags.Set(name, value);
    for (auto& [id, value] : report.metrics)
        metrics.Add(Json::Object({{"metric", id}, {"value", value}, {"tags", tags}}));
    Http::SendAsync(client.Post(url, metrics.ToText()), [address = this->address](auto& answer) {
        if (answer) return;
        if (answer.status != 0)
            return Engine::Log::Warning(Base::Format(
                "[Brix.Perfmon] Send metrics to {0} failed. Server response code: {1}", address, answer.status));
        Engine::Log::Error("[Brix.Perfmon] Send metrics to " + address + " failed. See message below for details");
        Engine::Log::Error(answer.error);
    });
}

} // namespace Modules::General
