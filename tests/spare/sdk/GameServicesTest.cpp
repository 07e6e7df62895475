/*
 * Reads achievements, scores and profiles from JSON as the phone delivers them and checks their
 * conversion into the game's own records. The profile goes one step further: it fills the account
 * of the GpgsManager, from which the user gets its identity when it authenticates.
 */
#include "spare/sdk/gameservices/NativeRecords.h"
#include "tests/sdk/GameWithServices.h"

using namespace Modules::General;
using namespace Modules::General::GooglePlayGameServices;
using enum GooglePermission;

TEST(GameServices, ReadRecordsOfThePhone) {
    NativeAchievement builder;
    ASSERT_TRUE(Engine::FromJsonText(R"({"id": "Builder", "name": "House", "xpValue": 500, "state": 1, "type": 1,
                                         "currentSteps": 3, "totalSteps": 4, "lastUpdatedTimestamp": 86400000})",
                                     builder));
    EXPECT_EQ(
        builder.ToText(),
        "LNativeAchievement] id=Builder, name=House, description=, xpValue=500, state=Revealed, type=Incremental, "
        "lastUpdatedTimestamp=86400000, steps=3/4, revealedImageUri=, unlockedImageUri=.");
    const AchievementGpgs achievement = builder.Achievement();
    EXPECT_EQ(achievement.title, "House");
    // Progress is derived from the steps: 3 of 4 are 75 percent.
    EXPECT_EQ(achievement.percentCompleted, 75);
    // The timestamp counts milliseconds, and 86400000 of them are exactly one day after
    // 1970-01-01.
    EXPECT_EQ(achievement.lastReportedDate, Base::DateTime(1970, 1, 2));
    NativeScore score;
    ASSERT_TRUE(Engine::FromJsonText(R"({"score": 7, "playerId": "Ann", "rank": 2})", score));
    EXPECT_EQ(score.Score().userID + std::to_string(score.Score().rank), "Ann2");
    EXPECT_EQ(score.ToText(), "[NativeScore] score=7, timestampMillis=0, displayScore=, playerId=Ann, rank=2.");

    Game game;
    game.SignIn();
    NativeUserProfile ann;
    ASSERT_TRUE(Engine::FromJsonText(R"({"id": "g1", "name": "ann", "displayName": "Ann"})", ann));
    // The account must be filled before Authenticate, and the user then shows the displayName
    // "Ann", not the name "ann".
    ann.FillIn(GpgsManager::Instance().account);
    game.user.Authenticate(game.RecordResult());
    EXPECT_EQ(game.user.id + game.user.userName, "g1Ann");
}
