#include "match3/session/SimulationLog.h"

#include "engine/app/Log.h"
#include "puzzle/diagnostics/Debug.h"

#include <gtest/gtest.h>

TEST(SimulationLog, HasWhatGoesWrongInLevels) {
    std::string log;
    const auto written = Engine::Log::Written().Subscribe(
        [&](Engine::LogKind, const std::string& text, const std::string&) { log += text + "\n"; });
    {
        const Puzzle::Match3::SimulationLog simulation;
        Puzzle::Debug::Warning("no feature");
        Puzzle::Debug::Exception(std::runtime_error("a bad cell"));
    }
    Puzzle::Debug::Error("nobody listens");
    EXPECT_EQ(log, "no feature\nIn the simulation: a bad cell\n");
}
