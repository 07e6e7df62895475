/*
 * Checks that CustomDebug writes to the engine's log only where it is enabled, and that BuildInfo
 * keeps what it has read from its file.
 */
#include "engine/files/Files.h"
#include "sdk/log/BuildInfo.h"
#include "sdk/log/CustomDebug.h"
#include "tests/TestApplication.h"

using namespace Modules::General;

TEST(CustomDebug, WritesInDebugBuildsOnly) {
    using enum Engine::LogKind;
    std::vector<std::pair<Engine::LogKind, std::string>> written;
    const auto connection = Engine::Log::Written().Subscribe(
        [&](Engine::LogKind kind, const std::string& text, const std::string&) { written.emplace_back(kind, text); });
    // Log() writes its text as it is; only the Format variants fill in the braces.
    CustomDebug::Log("{0}");
    CustomDebug::LogWarningFormat("{0} of {1}", 1, "two");
    CustomDebug::LogError("no");
    // Stays empty where CustomDebug is disabled, so the test holds in both kinds of build.
    decltype(written) expected;
    if (CustomDebug::Enable()) expected = {{Message, "{0}"}, {Warning, "1 of two"}, {Error, "no"}};
    EXPECT_EQ(written, expected);
}

TEST(BuildInfo, ReadsItsFileOnce) {
    const std::string path = TestApplication::Folder() + "/content/jenkins_build_info.json";
    {
        // Without the file a key reads as empty. This result must not outlast the application, or
        // the next one would miss the file.
        TestApplication application;
        EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BuildNumberKey), "");
    }
    TestApplication application;
    Engine::Files::Write(path, R"({"BuildNumber": "1234"})");
    EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BuildNumberKey), "1234");
    EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BranchKey), "");
    // The values must now come from memory.
    Engine::Files::Delete(path);
    EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BuildNumberKey), "1234");
}
