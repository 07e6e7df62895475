/*
 * Feeds rows of text from a fake provider to the typed reader, which must convert the whole table
 * or report nothing. One cell that is no number, a table without rows and a failed request all end
 * in nullopt.
 */
#include "spare/match3/editor/TypedSheets.h"

#include <gtest/gtest.h>

using namespace Puzzle::Match3;

TEST(TypedSheets, ReadNumbers) {
    struct : ISheetsProvider {
        std::optional<Rows> rows;
        // Answers before returning, so the test can count the answers right after TryGet.
        void TryGet(const std::string&, std::function<void(std::optional<Rows>)> done) override { done(rows); }
        void TryUpdate(const std::string&, const Rows&, std::function<void(bool)>) override {}
    } sheets;
    using Numbers = std::vector<std::vector<int>>;
    // An empty row between others is kept, so row indices do not shift.
    const std::pair<std::optional<ISheetsProvider::Rows>, std::optional<Numbers>> cases[] = {
        {{{{"1", "-20"}, {}, {"3"}}}, {{{1, -20}, {}, {3}}}},
        {{{{"1", "red"}}}, std::nullopt},
        {{ISheetsProvider::Rows()}, std::nullopt},
        {std::nullopt, std::nullopt}};
    for (auto& [texts, numbers] : cases) {
        sheets.rows = texts;
        int answers = 0;
        TryGet<int>(sheets, "A1:B3", [&](const std::optional<Numbers>& found) {
            ++answers;
            EXPECT_EQ(found, numbers);
        });
        EXPECT_EQ(answers, 1);
    }
}
