/*
 * Evaluates textual conditions over match-3 level variables and compares the answers with a
 * progress that the tests drive by hand. The fixture binds one progress and one set of variables
 * into LevelVariables, so a change of the level number or a recorded attempt shows up in the next
 * call of Holds. Time is a plain field that moves when Play adds hours, which makes the daily and
 * six-hour limits repeatable.
 */
#include "meta/match3/LevelVariables.h"

#include "app/storage/StorageManager.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using Base::TimeSpan;

namespace {

struct LevelVariablesTest : testing::Test {
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    Base::DateTime now{2026, 6, 30, 12};
    Match3Progress progress;
    ConditionVariables variables;
    std::optional<LevelVariables> levels;

    LevelVariablesTest() {
        storage.RegisterStorageType<Match3Storage>();
        storage.RegisterStorageType<TriggersStorage>();
        using enum Puzzle::Match3::DifficultyType;
        // Level 2 is the sole super hard one, so levels 2 and 3 are the places where the "before"
        // and "after" announcements are due.
        levels.emplace(variables, progress, [](int level) { return level == 2 ? SuperHard : Normal; });
    }
    // Checks the error code as well as the value, because a condition that could not be evaluated
    // might otherwise pass for a false one.
    bool Holds(const std::string& condition, const std::string& trigger = "") const {
        const auto result = ConditionsChecker(variables).Check(condition, {.triggerId = trigger});
        EXPECT_EQ(result.Code, ExpressionProcessorErrorCode::Ok) << condition;
        return result.IsTrue;
    }
    void Play(LevelDifficulty difficulty, bool hasWon, double hoursLater = 0) {
        now += TimeSpan::FromHours(hoursLater);
        progress.AddCurrentLevelData(static_cast<int>(difficulty), now, hasWon);
    }
};

TEST_F(LevelVariablesTest, KnowTheResultOfTheLastLevel) {
    EXPECT_TRUE(Holds("M3LevelLoss and M3SimpleLevelLoss and not M3FirstLossOfTheDay"))
        << "before the first level, the last one must count as lost";
    Play(LevelDifficulty::Hard, false);
    EXPECT_TRUE(Holds("M3LevelLoss and M3DifficultLevelLoss and M3FirstLossOfTheDay and M3FirstLossOf6Hours"));
    EXPECT_TRUE(Holds("M3DifficultLevelFirstLossOfTheDay and not M3SimpleLevelLoss and not M3SuperDifficultLevelLoss"));
    // Seven hours after noon is 19:00 of the same day: past the six-hour limit, but not yet a new
    // day.
    Play(LevelDifficulty::Hard, false, 7);
    EXPECT_TRUE(Holds("M3LevelLoss and M3FirstLossOf6Hours and not M3FirstLossOfTheDay"));
    Play(LevelDifficulty::Hard, true);
    EXPECT_FALSE(Holds("M3LevelLoss or M3FirstLossOf6Hours"));
}

TEST_F(LevelVariablesTest, AnnounceASuperHardLevelOnce) {
    const std::string before = "M3BeforeSuperDifficultLevel", after = "M3AfterSuperDifficultLevel";
    EXPECT_FALSE(Holds(before + " or " + after));
    progress.SetLevelNumber(2);
    EXPECT_TRUE(Holds(before + " and M3CurrentLevel == 2"));
    EXPECT_TRUE(Holds(before, "offer"));
    EXPECT_FALSE(Holds(before, "offer"));
    storage.GetOrCreateItem<TriggersStorage>().RemoveTriggersDataById("offer");
    EXPECT_TRUE(Holds(before, "offer")) << "a removed trigger must fire again";
    EXPECT_TRUE(Holds(before, "other"));
    progress.SetLevelNumber(3);
    // The same trigger has already fired for the "before" announcement, and that must not use up
    // the "after" one.
    EXPECT_TRUE(Holds(after + " and not " + before, "offer"));
    progress.SetLevelNumber(5);
    EXPECT_FALSE(Holds(before + " or " + after));
}

} // namespace
