/*
 * Stores a table of texts as JSON and reads it into a second table, which must then hold the same
 * data.
 */
#include "match3/session/Localization.h"

#include "engine/content/JsonFields.h"
#include "spare/match3/session/HostData.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

// Checked while compiling: an asset id cannot be passed by mistake where a text id is expected.
static_assert(!std::is_convertible_v<AssetId, LocalizationId>);

TEST(Localization, TableOfTextsCanBeStored) {
    LocalizationData table, again;
    // A new table has no data until UpdateData is called.
    EXPECT_FALSE(table.TryGetData());
    table.UpdateData({{"play", "Play now"}, {"quit", "Leave"}});
    ASSERT_TRUE(Engine::FromJsonText(Engine::ToJson(table).ToText(), again));
    EXPECT_EQ(again.TryGetData(), table.TryGetData());
}

} // namespace
} // namespace Puzzle::Match3
