/*
 * Checks that Base::Beside drops its function when the value is ready, and that work still running
 * while the process exits lets it end with code 0.
 */
#include "base/Beside.h"

#include "base/Parallel.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <memory>
#include <thread>
#include <unistd.h>
#include <vector>

TEST(Beside, ReleasesItsFunctionWhenReady) {
    const auto part = std::make_shared<int>(7);
    std::vector<Base::Beside<int>> all;
    for (int i = 0; i < 200; ++i) all.emplace_back([part] { return *part; });
    for (auto& one : all) EXPECT_EQ(one.Get(), 7);
    EXPECT_EQ(part.use_count(), 1);
}

TEST(BesideDeathTest, WorkFinishesDuringProcessExit) {
    static std::atomic<bool> isLeaving = false;
    const auto leave = [] {
        alarm(60);
        const Base::Beside<void> work([] {
            while (!isLeaving) std::this_thread::yield();
            for (int i = 0; i < 1000; ++i)
                Base::InParallel(
                    4, [](std::size_t) {}, 4);
        });
        // Releases the waiting work only once std::exit has begun; std::exit does not destroy the
        // local work object.
        std::atexit([] { isLeaving = true; });
        std::exit(0);
    };
    EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "");
}
