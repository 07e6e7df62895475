/*
 * Checks the host that keeps the player's progress, money, boosters and settings between levels.
 * The fixture gives it a chain of levels from the content; the tests then award wins, send events
 * or change settings and read the state back. Several tests make a second host to show that a
 * value was stored and not just kept in the first one. Level indexes start at 0 and level numbers
 * at 1, which explains the differences of one in the expected values.
 */
#include "match3/screen/host/MetaGame.h"

#include "engine/drawing/Sprite.h"
#include "engine/files/Files.h"
#include "match3/rules/composition/Rules.h"
#include "match3/session/Match3Events.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "puzzle/levels/LevelRepository.h"
#include "serializer/DataClasses.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

// `host` is declared after `levels`, so it is destroyed before the repository that the constructor
// hands to it.
struct MetaGameTest : testing::Test {
    TestApplication app;
    OrderedSerializer::DataClasses classes;
    LevelRepository levels{std::make_shared<FileBasedRepositoryBackend>("build/content/levels", false),
                           DataSerializer(classes)};
    MetaGame host{std::make_shared<MetaGameSettings>()};

    MetaGameTest() { host.SetupLevelRepository(levels, "test"); }
};

} // namespace

TEST_F(MetaGameTest, WonLevelsLeadToTheNextUpToTheLast) {
    ASSERT_GE(host.CountLevels(), 10);
    EXPECT_EQ(host.CurrentLevelData().LevelName, "Level 1");
    EXPECT_FALSE(host.AllowFinishSequence());
    // Three wins more than there are levels: the index has to stop at the last level, but each win
    // still pays its 105.
    for (int i = 0; i < host.CountLevels() + 3; ++i) host.AwardCurrentLevelCompletionReward(99, 5);
    EXPECT_EQ(host.CurrentLevelIndex(), host.CountLevels() - 1);
    EXPECT_TRUE(host.AllowFinishSequence());
    EXPECT_EQ(host.Money(), 105 * (host.CountLevels() + 3)) << "an unknown difficulty has to pay like the first one";
    host.SetCurrentLevel(levels.TryGetChain("test")->Levels()[3].Uid());
    EXPECT_EQ(host.CurrentLevelData().LevelNumber, 4);
    // The last level of the long chain lies beyond the end of "rounds_1", so there the current
    // level becomes that chain's last one.
    host.SetCurrentLevelIndex(host.CountLevels() - 1);
    host.SetupLevelRepository(levels, "rounds_1");
    EXPECT_EQ(host.CurrentLevelData().LevelNumber, host.CountLevels())
        << "the index must be limited in a shorter chain";
    // Levels are counted from 0, so this index is one past the end of the short chain and can't be
    // reached in it.
    host.SetBoosterAccessibility(InGameBoosterType::Single, host.CountLevels());
    EXPECT_FALSE(host.IsInGameBoosterAvailable(InGameBoosterType::Single))
        << "levels of another chain must not unlock boosters";
    host.SetupLevelRepository(levels, "test");
    // Back in the long chain, its last level is current again. The limit of the shorter chain must
    // therefore apply only when the index is read and never replace the stored one.
    EXPECT_EQ(host.CurrentLevelIndex(), host.CountLevels() - 1);
    // An unknown level leads back to the first one.
    host.SetCurrentLevel("nowhere");
    EXPECT_EQ(host.CurrentLevelIndex(), 0);
}

TEST_F(MetaGameTest, MissingFileOfTheCurrentLevelLeavesTheUsualBackground) {
    const std::string folder = app.settings.dataFolder + "/levels";
    Engine::Files::Write(folder + "/test/0001.bytes", "level");
    LevelRepository ownLevels{std::make_shared<FileBasedRepositoryBackend>(folder, true), DataSerializer(classes)};
    const auto settings = std::make_shared<MetaGameSettings>();
    // The two backgrounds are separate objects, so the comparison at the end can tell which of
    // them was chosen.
    settings->backgroundSprites = {std::make_shared<Engine::Sprite>()};
    settings->bankRobberyBackground = std::make_shared<Engine::Sprite>();
    MetaGame other(settings);
    other.SetupLevelRepository(ownLevels, "test");
    // The level disappears only after the repository has been set up, so the host knows of it but
    // can't read it when asked for the background.
    Engine::Files::Delete(folder + "/test/0001.bytes"); // by another program
    EXPECT_EQ(other.GetCurrentLevelBackground(), settings->backgroundSprites.front());
}

TEST_F(MetaGameTest, SettingsAndAttemptsAreSaved) {
    EXPECT_TRUE(host.IsMusicMuted() && host.IsSFXMuted()) << "sound has to be off by default";
    host.Notify(MuteSFXEvent(false));
    host.Notify(LevelLoseEvent());
    host.Notify(LevelLoseEvent());
    const MetaGame reloaded(std::make_shared<MetaGameSettings>());
    EXPECT_TRUE(reloaded.IsMusicMuted());
    EXPECT_FALSE(reloaded.IsSFXMuted());
    EXPECT_EQ(reloaded.LevelAttempts(), 2);
    // `reloaded` already exists and is never told of the win, yet it has to see the reset. The
    // number must be read from the shared storage each time and not be copied when a host is made.
    host.Notify(LevelWinEvent());
    EXPECT_EQ(reloaded.LevelAttempts(), 0);
    host.SetCustomSimplifyFactor(150);
    // The factor is limited to 99.
    EXPECT_EQ(reloaded.CustomSimplifyFactor(), 99);
}

TEST_F(MetaGameTest, MoreMovesGetMoreExpensiveUntilTheLevelEnds) {
    for (int i = 0; i < 9; ++i) EXPECT_TRUE(host.BuyCurrentAdditionalStepsLot());
    EXPECT_EQ(host.GetCurrentAdditionalStepsLot().StepsNumber, 50);
    // Leaving with "pause" isn't the end of the level, so the price that nine purchases have
    // driven up has to stay. Only the exit with "game" brings it back to 900.
    host.Notify(FinishLevelEvent(1, 0, 0, 0, 0, "pause"));
    EXPECT_EQ(host.GetCurrentAdditionalStepsLot().Price, 3800);
    host.Notify(FinishLevelEvent(1, 0, 0, 0, 0, "game"));
    EXPECT_EQ(host.GetCurrentAdditionalStepsLot().Price, 900);
}

TEST_F(MetaGameTest, ToolsAreBoughtAndUsed) {
    // The player starts with three tools of this kind, so the fourth can't be spent. A purchase
    // brings three more and refreshes the view once.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(host.SpendInGameBooster(InGameBoosterType::Single));
    EXPECT_FALSE(host.SpendInGameBooster(InGameBoosterType::Single));
    int refreshes = 0;
    const auto refreshed = host.NeedRefresh.Subscribe([&] { ++refreshes; });
    EXPECT_TRUE(host.BuyInGameBooster(InGameBoosterType::Single));
    EXPECT_EQ(host.GetInGameBoosterNumber(InGameBoosterType::Single), 3);
    EXPECT_EQ(refreshes, 1);
    EXPECT_FALSE(host.SpendStartBooster(StartBoosterType::Bomb));
    host.AwardStartBoosterPresent(StartBoosterType::Bomb);
    // There was no bomb before the present. It brings three, of which two are left after this one.
    EXPECT_TRUE(host.SpendStartBooster(StartBoosterType::Bomb));
    EXPECT_EQ(host.GetStateBoostersNumber(StartBoosterType::Bomb), 2);
}

TEST_F(MetaGameTest, DeveloperSettingsTakeEffect) {
    using enum InGameBoosterType;
    host.SetPersonalRewardReduceMoves(2);
    EXPECT_EQ(host.GetReducedMovesOnStart(), 2);
    // The 3 is an index, so the tool opens at level number 4. The host starts at index 0, where it
    // is still locked.
    host.SetBoosterAccessibility(Single, 3);
    EXPECT_FALSE(host.IsInGameBoosterAvailable(Single));
    EXPECT_EQ(host.GetInGameBoosterAccessibilityLevel(Single).LevelNumber, 4);
    host.SetCurrentLevelIndex(3);
    EXPECT_TRUE(host.IsInGameBoosterAvailable(Single));
    const int before = host.GetInGameBoosterNumber(Single);
    host.AwardInGameBoosterPresent(Single);
    EXPECT_EQ(host.GetInGameBoosterNumber(Single), before + 3);
    const auto picture = std::make_shared<Engine::Sprite>();
    host.SetCustomBackground(picture);
    EXPECT_EQ(host.GetCurrentLevelBackground(), picture);
    host.SetIsHighLevelDevice(false);
    EXPECT_FALSE(MetaGame(std::make_shared<MetaGameSettings>()).IsHighLevelDevice()) << "the setting has to be stored";
}
