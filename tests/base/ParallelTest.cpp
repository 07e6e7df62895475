/*
 * Runs Base::InParallel with zero, one, a few and more threads than parts, and checks that each
 * part runs once and that a failure reaches the caller after the other parts have run.
 */
#include "base/Parallel.h"

#include <gmock/gmock.h>

#include <atomic>
#include <stdexcept>
#include <vector>

TEST(Parallel, RunsEachPartOnceAndReportsFailures) {
    for (const std::size_t threads : {0, 1, 3, 50}) {
        std::vector<int> calls(40);
        Base::InParallel(
            calls.size(), [&](std::size_t i) { ++calls[i]; }, threads);
        EXPECT_THAT(calls, testing::Each(1)) << "with " << threads << " threads";

        std::atomic<int> attempts = 0;
        const auto fail = [&](std::size_t i) {
            ++attempts;
            // The five odd indexes throw, yet the caller gets a single exception.
            if (i % 2) throw std::runtime_error("broken");
        };
        EXPECT_THROW(Base::InParallel(10, fail, threads), std::runtime_error);
        EXPECT_EQ(attempts, 10) << "a failed part must not stop the others";
    }
}
