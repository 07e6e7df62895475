/*
 * Checks that Base::BackgroundResult lets go of its function once the result is ready, and that
 * unfinished work neither blocks nor crashes a process that is exiting.
 */
#include "base/BackgroundResult.h"

#include "base/Parallel.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <memory>
#include <thread>
#include <unistd.h>
#include <vector>

TEST(BackgroundResult, ReleasesItsFunctionWhenReady) {
    const auto value = std::make_shared<int>(7);
    std::vector<Base::BackgroundResult<int>> calculations;
    for (int i = 0; i < 200; ++i) calculations.emplace_back([value] { return *value; });
    for (auto& calculation : calculations) EXPECT_EQ(calculation.Get(), 7);
    // The calculations still exist here, so a count of 1 proves that their copies of the pointer
    // went with the functions.
    EXPECT_EQ(value.use_count(), 1);
}

TEST(BackgroundResultDeathTest, WorkFinishesDuringProcessExit) {
    // Static, so that the handler given to atexit can use it without a capture.
    static std::atomic<bool> isExiting = false;
    const auto exitDuringWork = [] {
        alarm(60); // ends the process if it hangs
        const Base::BackgroundResult<void> work([] {
            while (!isExiting) std::this_thread::yield();
            // Begins more work on other threads while the process exits.
            for (int i = 0; i < 1000; ++i)
                Base::InParallel(
                    4, [](std::size_t) {}, 4);
        });
        std::atexit([] { isExiting = true; });
        std::exit(0);
    };
    EXPECT_EXIT(exitDuringWork(), testing::ExitedWithCode(0), "");
}
