#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

#include <vector>

namespace Stones {
namespace {

using testing::ElementsAre;

TEST(Gravity, BringsEveryBoardToRest) {
    const struct {
        const char* what;
        std::vector<std::string_view> before;
        const char* after;
    } boards[] = {
        {"spawners fill the columns below them", {"***", "...", "..."}, "ooo/ooo/ooo"},
        {"pieces fall, and slide into what nothing else can reach", {"o.o", "o..", "..."}, ".../.../ooo"},
        {"pieces rest on blocks and over holes", {"oo", "# "}, "oo/#."},
        {"pieces slide under a block", {"o#.", "o..", "o.."}, ".#./o../oo."},
        {"spawners fill all that can be reached from the side", {"*#*", "...", "..."}, "o#o/ooo/ooo"},
        {"pieces go where the flow of their cell leads", {"-.o", "^<<"}, "o../..."},
        {"pieces enter a cell without flow and stay there", {"o", "-", "."}, "./o/."},
    };
    for (const auto& board : boards) {
        Table table(board.before);
        EXPECT_LT(table.Settle(), 10'000) << board.what;
        EXPECT_EQ(table.Rows(), board.after) << board.what;
    }
}

} // namespace
} // namespace Stones
