#include "tests/match3/rules/movement/Stones.h"

#include <gtest/gtest.h>

namespace Stones {
namespace {

TEST(Gravity, FillsTheBoardAndComesToRest) {
    Table table({"***", "...", "...", "..."});
    EXPECT_LT(table.Settle(), 5000);
    EXPECT_EQ(table.Rows(), "ooo/ooo/ooo/ooo");
}

} // namespace
} // namespace Stones
