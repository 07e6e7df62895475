/*
 * Checks which log files are kept, when buffered lines reach the file, and how they read back.
 */
#include "app/log/LogTransmitter.h"

#include "engine/app/Log.h"
#include "engine/files/Files.h"
#include "tests/TestApplication.h"

using namespace Dodi;

TEST(LogTransmitter, WritesInBlocksAndErrorsImmediately) {
    TestApplication app;
    const std::string folder = LogTransmitter::GetDirectoryPath();
    // Of these six, the four with the highest numbers must remain.
    for (const char* old : {"1", "2", "3", "4", "5", "6"}) Engine::Files::Write(folder + "/Log_" + old, "old");

    LogTransmitter log;
    LogTransmitter::RemoveOldLogFiles();
    EXPECT_EQ(LogTransmitter::GetAllLogNames(), (std::vector<std::string>{"Log_6", "Log_5", "Log_4", "Log_3"}));
    Engine::Log::Warning("low fuel");
    EXPECT_EQ(LogTransmitter::GetAllLogNames().size(), 4u);
    // The warning above stayed in memory, so there were still 4 files. An exception is written at
    // once, together with the waiting warning, which makes the fifth.
    Engine::Guarded("a flight", [] { throw std::runtime_error("no fuel"); });
    ASSERT_EQ(LogTransmitter::GetAllLogNames().size(), 5u);

    const auto newest = [] {
        // The planted files have no extension, so the suffix picks out the new one.
        for (auto& name : LogTransmitter::GetAllLogNames())
            if (name.ends_with(".txt")) return LogTransmitter::LoadLog(name);
        return std::string();
    };
    const std::string text = newest();
    EXPECT_TRUE(text.starts_with("[Warning][")) << text;
    EXPECT_NE(text.find("] low fuel\n[Exception]["), text.npos) << text;
    EXPECT_NE(text.find("a flight"), text.npos) << text;

    // This makes 20,000 characters, and no error follows that would force writing.
    for (int i = 0; i < 40; ++i) Engine::Log::Message(std::string(500, 'x'));
    EXPECT_GT(newest().size(), 16'000u) << "a full buffer must have been written to the file";
    EXPECT_EQ(LogTransmitter::LoadLog("../storage.json"), "");
}
