/*
 * Checks how Monitoring gathers tags, metrics, sensor values and stopwatches into reports, and
 * when it sends them. The fixture's sender turns a report into one line, first the metrics as
 * "id=value", then the tags as "name:value", each followed by a space, and the tests compare these
 * lines. Time passes with the frames that Wait() runs, so a minute takes no real minute. Further
 * tests cover the filter of the sensors, the stopwatches that only write to the log, the sender
 * for a database and the measured memory.
 */
#include "engine/app/Log.h"
#include "sdk/metrics/Profiling.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

using namespace Modules::General;
using Engine::Json;

namespace {

TEST(FilteredFloatSensor, IgnoresOutliers) {
    FilteredFloatSensor sensor;
    EXPECT_TRUE(sensor.GetValues().empty());
    // The first 60 values, 120 to 61, have the median 90.5, the others 30.5. The lower one is
    // returned first although it was added last.
    for (int i = 120; i > 0; --i) sensor.AddValue(float(i));
    const auto medians = sensor.GetValues(); // a median of every 60 values
    EXPECT_EQ(medians, (std::vector<float>{30.5f, 90.5f}));
    EXPECT_FLOAT_EQ(AvgFloatSensorMetric(medians), 60.5f);
    EXPECT_FLOAT_EQ(MinFloatSensorMetric(medians), 30.5f);
    EXPECT_FLOAT_EQ(MaxFloatSensorMetric(medians), 90.5f);
    EXPECT_FLOAT_EQ(MedianFloatSensorMetric(medians), 60.5f);
    sensor.Clear();
    // An incomplete group gives a median as well, and the single 1000 doesn't move it.
    for (int i = 0; i < 59; ++i) sensor.AddValue(i == 7 ? 1000 : 5);
    EXPECT_EQ(sensor.GetValues(), std::vector<float>{5});
}

struct MonitoringTest : testing::Test {
    TestApplication app;
    Monitoring monitoring;
    std::vector<std::string> reports;

    MonitoringTest() {
        app.RunFrame(0);
        monitoring.AddSender([this](const PerformanceReport& report) {
            std::string text;
            for (auto& [id, value] : report.metrics) text += id + "=" + value.ToText() + " ";
            for (auto& [name, value] : report.tags) text += name + ":" + value + " ";
            reports.push_back(text);
        });
    }
    // Ten frames per second, which is also the frame rate that the sensors see.
    void Wait(int seconds) {
        for (int i = 0; i < seconds * 10; ++i) app.RunFrame(0.1);
    }
};

TEST_F(MonitoringTest, IgnoresInvalidPeriods) {
    // These values must leave the default period of 30 seconds as it is: one report in 31 seconds.
    for (const float period : {0.0f, -5.0f, std::numeric_limits<float>::quiet_NaN()})
        monitoring.SendPeriodInSeconds(period);
    monitoring.AddMetric("one", [] { return Json(1); });
    monitoring.Run();
    Wait(31);
    EXPECT_EQ(reports.size(), 1u);
}

TEST_F(MonitoringTest, ReportsPeriodically) {
    int level = 1;
    // SetTag() replaces a value, whereas AddTag() keeps the first one.
    monitoring.SetTag("device", "old").SetTag("device", "phone");
    // Called when a report is made, so the report shows level 2, set after Run().
    monitoring.AddTagFunction("level", [&] { return std::to_string(level); });
    monitoring.AddSensor<FpsSensor>().AddSensorMetric(MedianFloatSensorMetric, "fps");
    // A metric without a value is left out of the report.
    monitoring.AddMetric("nothing", [] { return Json(); });
    monitoring.Run();
    // A second Run() must not lead to a second series of reports.
    monitoring.Run();
    Wait(29);
    EXPECT_TRUE(reports.empty());
    level = 2;
    Wait(2);
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0], "fps=10.0 device:phone level:2 ");

    monitoring.SendMetricsNow();
    EXPECT_EQ(reports.size(), 2u);
    // The manual report came at 31 seconds, so the one due at 60 is left out and the next follows
    // at 90.
    Wait(30);
    EXPECT_EQ(reports.size(), 2u) << "a manual report must replace that of the period";
    Wait(30);
    EXPECT_EQ(reports.size(), 3u);
    monitoring.Stop();
    Wait(60);
    EXPECT_EQ(reports.size(), 4u) << "Stop() must send the report of the current period";
    // Monitoring can be started again after Stop(), with a new period.
    monitoring.Run();
    Wait(31);
    EXPECT_EQ(reports.size(), 5u);
}

TEST_F(MonitoringTest, ReportsContinueWithFailingSensors) {
    struct Broken final : FilteredFloatSensor {
        // Throws whenever the sensor is updated; the reports at 30 and 60 seconds must come all
        // the same.
        void Update() override { throw std::runtime_error("no eyes"); }
    };
    monitoring.AddSensor<Broken>();
    monitoring.Run();
    Wait(61);
    EXPECT_EQ(reports.size(), 2u);
}

TEST_F(MonitoringTest, TagsKeepTheirFirstValue) {
    monitoring.AddTag("device", "phone").AddTag("device", "tablet").AddTag("old", "1").AddTag("state", "None");
    // A function takes precedence over a plain tag of the same name, and the first function over
    // later ones.
    monitoring.AddTagFunction("state", [] { return "Design"; }).AddTagFunction("state", [] { return "Match3"; });
    EXPECT_TRUE(monitoring.RemoveTag("old"));
    EXPECT_FALSE(monitoring.RemoveTag("old"));
    EXPECT_TRUE(monitoring.IsTagExists("device"));
    monitoring.SendMetricsNow();
    EXPECT_TRUE(monitoring.RemoveTagFunction("state"));
    monitoring.SetTag("state", "Merge").SendMetricsNow();
    EXPECT_EQ(reports, (std::vector<std::string>{"device:phone state:Design ", "device:phone state:Merge "}));
}

TEST_F(MonitoringTest, SensorsNeedMeasuredFrames) {
    // Must be ignored and not fail.
    monitoring.AddSensorMetric(MaxFloatSensorMetric, "nothing"); // a metric without a sensor
    monitoring.AddSensor<CpuFrameTimeSensor>().AddSensorMetric(MaxFloatSensorMetric, "cpu");
    monitoring.AddSensor<GpuFrameTimeSensor>().AddSensorMetric(MaxFloatSensorMetric, "gpu");
    monitoring.Run();
    Wait(1);
    monitoring.SendMetricsNow();
    EXPECT_EQ(reports.back(), "") << "frames of a given length, without drawing, must have no measured times";
    // Frames without a given length take real time, which can be measured.
    for (int i = 0; i < 3; ++i) app.RunFrame();
    monitoring.SendMetricsNow();
    EXPECT_TRUE(reports.back().starts_with("cpu=")) << reports.back();
}

TEST_F(MonitoringTest, StopwatchesExcludePauses) {
    monitoring.StopStopwatch("load"); // ignored: it was never started
    EXPECT_FALSE(monitoring.GetStopwatch("load"));
    monitoring.StartStopwatch("load");
    Wait(1);
    monitoring.PauseStopwatch("load");
    Wait(10);
    monitoring.StopStopwatch("load"); // ignored: it is paused
    EXPECT_FALSE(monitoring.IsStopwatchRunning("load"));
    // The 10 seconds of the pause don't count.
    EXPECT_NEAR(monitoring.GetStopwatch("load")->Seconds(), 1, 1e-6);
    monitoring.ResumeStopwatch("load");
    monitoring.StartStopwatch("load"); // ignored: it runs already
    Wait(2);
    monitoring.StopStopwatch("load");
    monitoring.StartStopwatch("load");
    Wait(1);
    monitoring.StopStopwatch("load");
    monitoring.SendMetricsNow();
    monitoring.SendMetricsNow();
    ASSERT_EQ(reports.size(), 2u);
    // The stopwatch ran twice, for 1 + 2 = 3 seconds and for 1 second; the report gives the
    // average. The second report is empty, as each measurement is reported once.
    EXPECT_EQ(reports[0], "load=2.0 ");
    EXPECT_EQ(reports[1], "");
}

TEST_F(MonitoringTest, DevelopersStopwatchesWriteOnlyToTheLog) {
    std::string log;
    const auto writing = Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { log += text + "\n"; });
    Profiling profiling;
    profiling.RestartStopwatch("load");
    Wait(2);
    profiling.PauseStopwatch("load");
    Wait(10);
    profiling.ResumeStopwatch("load");
    Wait(1);
    profiling.StopStopwatch("load", "All of it");
    // Restarting an unknown stopwatch logs a message but starts it nevertheless. 2 + 1 seconds
    // count, without the pause.
    EXPECT_TRUE(log.starts_with("Stopwatch id=load not exists\nAll of it\tDuration:\t3.00\tTime:\t")) << log;
    monitoring.SendMetricsNow();
    EXPECT_EQ(reports, std::vector<std::string>{""});
}

TEST_F(MonitoringTest, SendsReportsToADatabase) {
    // Set by the server's thread after `request` is written, so the test may read the text once it
    // sees the flag.
    std::atomic<bool> isReceived = false;
    std::string request;
    LocalServer server{[&](const std::string& received) {
        request = received;
        isReceived = true;
        return LocalServer::Reply(204, "");
    }};
    const TsdbReportSender send({server.Address(""), "/put", "me", "secret"});
    // A report without metrics must send nothing, or this request would arrive first.
    send({{{"device", "phone"}}, {}});
    send({{{"device", "phone"}}, {{"memory", Json(5)}, {"fps", Json(59.5f)}}});
    app.RunUntil([&] { return isReceived.load(); });
    EXPECT_TRUE(request.starts_with("POST /put "));
    EXPECT_NE(request.find("Authorization: Basic bWU6c2VjcmV0"), request.npos);
    // The database gets one entry per metric, and each repeats the tags of the report.
    EXPECT_TRUE(request.ends_with(R"([{"metric":"memory","value":5,"tags":{"device":"phone"}},)"
                                  R"({"metric":"fps","value":59.5,"tags":{"device":"phone"}}])"))
        << request;
}

TEST(MemoryUsed, IncludesAllocatedMemory) {
    const auto before = MemoryUsed();
    EXPECT_GT(before, 1 << 20);
    // Filling the memory makes the system really provide it. Only half of the 64 MB is demanded
    // below, as other memory may be released meanwhile.
    const std::vector<char> memory(64 << 20, 1);
    const char* volatile seen = memory.data(); // keeps the compiler from removing `memory`
    EXPECT_GT(MemoryUsed(), before + (32 << 20)) << *seen;
}

} // namespace
