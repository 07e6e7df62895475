/*
 * Checks that a text lookup returns the key itself when the source has no text for it, and that
 * LocalizationFail then reports this key.
 */
#include "match3/session/Localization.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

class OneText final : public ILocalizationSource {
public:
    std::string LocaleName() const override { return "English"; }
    std::optional<std::string> TryGetText(const LocalizationId& id) const override {
        return id == LocalizationId{"Play"} ? std::optional<std::string>("Play now") : std::nullopt;
    }
};

// Passing an asset id as a text key has to fail at compile time.
static_assert(!std::is_convertible_v<AssetId, LocalizationId>);

TEST(Localization, ShowsTheKeyOfAMissingText) {
    const OneText source;
    std::string missing;
    const auto connection = source.LocalizationFail.Subscribe([&](const LocalizationId& id) { missing += id.Id; });
    EXPECT_EQ(source.GetText({"Play"}), "Play now");
    EXPECT_EQ(source.GetText({"play"}), "play");
    // Keys are case-sensitive, and a found text reports nothing.
    EXPECT_EQ(missing, "play");
}

} // namespace
} // namespace Puzzle::Match3
