/*
 * Tests that messages reach only listeners of their own channel, and that a message given as a
 * function isn't built while nobody listens.
 */
#include "puzzle/diagnostics/Debug.h"

#include <gtest/gtest.h>

#include <string>

using Puzzle::Debug;

TEST(Debug, BuildsMessagesOnlyForListeners) {
    int built = 0;
    const auto text = [&] { return "lazy" + std::to_string(++built); };
    Debug::Warning(text);
    EXPECT_EQ(built, 0);

    std::string messages;
    const auto first = Debug::OnWarning.Subscribe([&](std::string_view m) { messages += "1:" + std::string(m) + " "; });
    {
        const auto second = Debug::OnWarning.Subscribe([&](std::string_view m) { messages += "2:" + std::string(m); });
        // Both listeners get "lazy1": the text is built once per message, not once per listener.
        Debug::Warning(text);
    }
    Debug::Error("not on this channel");
    EXPECT_EQ(messages, "1:lazy1 2:lazy1");

    messages.clear();
    // Reset also cuts connections that are still held, so first is no longer connected.
    Debug::Reset();
    Debug::Warning(text);
    EXPECT_EQ(messages, "");
    EXPECT_FALSE(first.IsConnected());
}

TEST(Debug, ReportsAFailedAssertionBeforeThrowing) {
    std::string messages;
    const auto connection = Debug::OnError.Subscribe([&](std::string_view m) { messages = m; });
    Debug::Assert(true, "fine");
    EXPECT_EQ(messages, "");
    EXPECT_THROW(Debug::Assert(false, "broken"), std::runtime_error);
    EXPECT_EQ(messages, "broken");
}
