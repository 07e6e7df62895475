/*
 * Checks Result as a return type: a function returns either its value or an Error, and the caller
 * tests which one it got before reading it.
 */
#include "base/Result.h"

#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>

using namespace Base;

TEST(Result, HoldsAValueOrAnError) {
    const auto half = [](int number) -> Result<std::unique_ptr<int>> {
        if (number % 2) return Error{"odd", "line 3"};
        return std::make_unique<int>(number / 2);
    };
    // A unique_ptr cannot be copied, so a temporary result has to let its value be moved out.
    const std::unique_ptr<int> three = *half(6);
    EXPECT_EQ(*three, 3);

    const auto failed = half(7);
    ASSERT_FALSE(failed);
    EXPECT_EQ(failed.GetError().Within("numbers.txt").ToText(), "numbers.txt: line 3: odd");
    try {
        *failed;
        FAIL() << "a failed result has no value, so reading it must throw";
    } catch (const std::runtime_error& error) {
        // Within() above left the stored error as it was.
        EXPECT_STREQ(error.what(), "line 3: odd");
    }
}

TEST(Result, CanReportSuccessWithoutAValue) {
    const auto check = [](bool good) -> Result<> {
        if (!good) return Error{"bad"};
        return {};
    };
    EXPECT_TRUE(check(true));
    EXPECT_EQ(check(false).GetError().ToText(), "bad");
}
