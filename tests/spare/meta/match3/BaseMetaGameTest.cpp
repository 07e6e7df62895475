/*
 * Checks the small host that lets a level run without the rest of the game: which start boosters
 * it offers, when it asks to be closed, and which reward it names.
 */
#include "spare/meta/match3/BaseMetaGame.h"

#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/Match3Events.h"
#include "meta/MainManager.h"
#include "tests/meta/home/WholeGame.h"

namespace Dodi {
namespace {

TEST_F(WholeGame, LevelCanBePlayedWithoutTheRestOfTheGame) {
    BoostersSettings settings;
    // The first allowed level is inclusive: at level 1 the bomb with 1 is available, and the
    // rocket with 2 is not.
    settings.StartBoostersSettings = {{.BoosterType = StartBoosterType::Bomb, .LevelAllowedFrom = 1},
                                      {.BoosterType = StartBoosterType::Rocket, .LevelAllowedFrom = 2}};
    DummyBrixMetaGame host(game->levels.Levels(), settings, nullptr);
    EXPECT_TRUE(host.IsStartBoosterAvailable(StartBoosterType::Bomb));
    EXPECT_FALSE(host.IsStartBoosterAvailable(StartBoosterType::Rocket)) << "the host stays at the first level";
    EXPECT_EQ(host.GetStartBoosterAccessibilityLevel(StartBoosterType::Rocket).LevelName, "Level 2");
    EXPECT_TRUE(host.IsStartBoosterAvailable(StartBoosterType::Seeker))
        << "boosters without settings are available from the start";

    int closed = 0;
    const auto closing = host.OnMatch3WantsClose.Subscribe([&] { ++closed; });
    host.Notify(Puzzle::Match3::LevelWinEvent());
    // A second event of another kind shows that spending moves does not ask to close; the count
    // must stay at 1.
    host.Notify(Puzzle::Match3::MoveSpentEvent(3));
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(host.GetCurrentLevelCompletionReward(0).Money, 100);
}

} // namespace
} // namespace Dodi
