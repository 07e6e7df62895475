/*
 * Checks that a Completion answers its receiver once, even if it is moved, called repeatedly or
 * dropped.
 */
#include "engine/app/Completion.h"

#include <gtest/gtest.h>

TEST(Completion, AnswersExactlyOnce) {
    std::vector<int> answers;
    const auto receive = [&](int answer) { answers.push_back(answer); };
    {
        Engine::Completion<int> first(receive, -1);
        Engine::Completion<int> second = std::move(first);
        second(1);
        second(2);
        first(3);
        // This one is not called, so the end of the block makes it answer -1.
        second = Engine::Completion<int>(receive, -1);
        EXPECT_TRUE(second);
    }
    EXPECT_EQ(answers, (std::vector{1, -1}))
        << "a completion that is dropped without a call must answer with the default";
}
