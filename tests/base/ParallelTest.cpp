#include "base/Parallel.h"

#include <gmock/gmock.h>

#include <atomic>
#include <stdexcept>
#include <vector>

TEST(Parallel, RunsEachPartOnceAndReportsFailures) {
    for (const std::size_t threads : {0, 1, 3, 50}) {
        std::vector<int> done(40);
        Base::InParallel(
            done.size(), [&](std::size_t i) { ++done[i]; }, threads);
        EXPECT_THAT(done, testing::Each(1)) << threads;

        std::atomic<int> tried = 0;
        const auto fail = [&](std::size_t i) {
            ++tried;
            if (i % 2) throw std::runtime_error("broken");
        };
        EXPECT_THROW(Base::InParallel(10, fail, threads), std::runtime_error);
        EXPECT_EQ(tried, 10) << "a failed part must not stop the others";
    }
}
