/*
 * Checks how debug messages of the simulation reach the engine log while an application holds a
 * SimulationLog. Both tests collect the written lines in a string and compare it with the exact
 * text expected.
 */
#include "match3/session/SimulationLog.h"

#include "base/Parallel.h"
#include "engine/app/Log.h"
#include "puzzle/diagnostics/Debug.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

TEST(SimulationLog, ContainsErrorsFromLevels) {
    std::string log;
    const auto written = Engine::Log::Written().Subscribe(
        [&](Engine::LogKind, const std::string& text, const std::string&) { log += text + "\n"; });
    {
        TestApplication app{"content"};
        // A second user must not make it log everything twice.
        for (int users = 0; users < 2; ++users) app.The<Puzzle::Match3::SimulationLog>();
        Puzzle::Debug::Warning("no feature");
        Puzzle::Debug::Exception(std::runtime_error("a bad cell"));
    }
    // The application has ended while the subscription to the engine log still lives, so a
    // forwarded message would show up in the string.
    Puzzle::Debug::Error("nobody listens");
    EXPECT_EQ(log, "FId=1 no feature\nFId=1 a bad cell\n");
}

TEST(SimulationLog, ReceivesAllThreadsAndFilters) {
    std::string log;
    const auto written = Engine::Log::Written().Subscribe(
        [&](Engine::LogKind, const std::string& text, const std::string&) { log += text + "\n"; });
    TestApplication app{"content"};
    app.The<Puzzle::Match3::SimulationLog>().LeaveOutMessages();
    Base::InParallel(
        200,
        [](std::size_t) {
            Puzzle::Debug::Log("a turn");
            Puzzle::Debug::Error("a hole");
        },
        8);
    app.RunFrame(0.1); // the log delivers messages of other threads
    std::string expected;
    // All expected lines are equal, so the order in which threads finish doesn't matter, but a
    // lost or doubled message does.
    for (int i = 0; i < 200; ++i) expected += "FId=1 a hole\n";
    EXPECT_EQ(log, expected);
}
