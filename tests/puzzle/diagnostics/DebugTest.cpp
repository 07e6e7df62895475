#include "puzzle/diagnostics/Debug.h"

#include <gtest/gtest.h>

#include <string>

using Puzzle::Debug;

TEST(Debug, BuildsMessagesOnlyForListeners) {
    int built = 0;
    const auto text = [&] { return "lazy" + std::to_string(++built); };
    Debug::Warning(text);
    EXPECT_EQ(built, 0);

    std::string heard;
    const auto first = Debug::OnWarning.Subscribe([&](std::string_view m) { heard += "1:" + std::string(m) + " "; });
    {
        const auto second = Debug::OnWarning.Subscribe([&](std::string_view m) { heard += "2:" + std::string(m); });
        Debug::Warning(text);
    }
    Debug::Error("not on this channel");
    EXPECT_EQ(heard, "1:lazy1 2:lazy1");

    heard.clear();
    Debug::Reset();
    Debug::Warning(text);
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(first.IsConnected());
}

TEST(Debug, ReportsAFailedAssertionBeforeThrowing) {
    std::string heard;
    const auto connection = Debug::OnError.Subscribe([&](std::string_view m) { heard = m; });
    Debug::Assert(true, "fine");
    EXPECT_EQ(heard, "");
    EXPECT_THROW(Debug::Assert(false, "broken"), std::runtime_error);
    EXPECT_EQ(heard, "broken");
}
