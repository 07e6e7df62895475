/*
 * Plays through sign-in, permissions, saved progress, achievements and leaderboards, using the
 * account held by GpgsManager, which the tests also read and change directly. A Game bundles the
 * application with the services; its RecordResult() makes callbacks that append "yes " or "no " to
 * one string, so a single comparison covers the number, order and outcome of the answers.
 * Questions to the player stay open until Press() answers them, 0 to refuse and 1 to agree.
 * Signing in comes first, since saving and reporting scores fail without it.
 */
#include "base/Text.h"
#include "engine/files/Files.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/gameservices/GpgsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"
#include "tests/sdk/GameWithServices.h"

using namespace Modules::General;
using namespace Modules::General::GooglePlayGameServices;
using enum GooglePermission;

TEST(GameServices, SignInSucceedsOrFails) {
    Game game;
    auto& [application, root, user, social, savedGames, results] = game;
    application.web.SetReachability(Engine::Reachability::None);
    // Without a network the answer is "no" at once, with no question; the single Press(0) below
    // belongs to the second attempt.
    user.Authenticate(game.RecordResult());
    application.web.SetReachability(Engine::Reachability::Local);
    user.Authenticate(game.RecordResult());
    game.Press(0);
    EXPECT_EQ(results, "no no ");
    EXPECT_EQ(user.id, "");
    EXPECT_FALSE(user.IsAuthenticated());

    user.Authenticate(game.RecordResult());
    game.Press(1);
    user.Authenticate(game.RecordResult()); // already signed in: no question
    EXPECT_EQ(results, "no no yes yes ");
    EXPECT_EQ(user.userName, "Player");
    EXPECT_EQ(user.id, GpgsManager::Instance().account.id);
    EXPECT_TRUE(social.HasPermission(Profile));

    // The account does have a code now, so the empty result isn't due to a missing one.
    GpgsManager::Instance().account.serverAuthCode = "code";
    EXPECT_EQ(social.GetServerAuthCode(), "") << "the code for servers must stay unused";

    // Signing in grants Profile only. GamesLite needs a question of its own, and refusing it
    // leaves the player signed in until SignOut(), which also takes back Profile.
    social.RequestPermission(GamesLite, game.RecordResult());
    game.Press(0);
    EXPECT_FALSE(social.HasPermission(GamesLite));
    social.SignOut();
    EXPECT_FALSE(user.IsAuthenticated() || social.HasPermission(Profile));
}

// A first game saves values of several types, then a second one loads them and reads them back,
// partly as other types.
TEST(GameServices, SavedGameIsLoadedAgain) {
    const Base::DateTime date(2025, 3, 1, 12);
    const std::string file = TestApplication::Folder() + "/GameServices.json";
    std::string savedFile;
    {
        // The block ends the first game before the second begins, so nothing can be passed on in
        // its memory.
        Game game;
        auto& saved = game.savedGames;
        saved.Set("level", 1, true); // not saved: the player has not signed in
        EXPECT_FALSE(Engine::Files::Exists(file));
        game.SignIn();
        saved.Initialize();
        const auto connection = saved.OnProgressSaved.Subscribe(game.RecordResult());
        saved.Set("name", std::string("Ann"));
        saved.Set("date", date);
        saved.Set("share", 5.7);
        saved.Set("isDone", true);
        // The third argument asks for a save. The values set before without it must be in the file
        // as well afterwards.
        saved.Set("level", 5, true);
        EXPECT_EQ(game.results, "yes yes yes yes ");

        game.application.web.SetReachability(Engine::Reachability::None);
        saved.Set("level", 6, true);
        EXPECT_EQ(game.results, "yes yes yes yes no ");
        EXPECT_EQ(saved.Get("name", std::string()), "Ann"); // a failed save keeps all values for the next one
        // Taken after the failed save, so it must still hold level 5 and not 6. It is written back
        // below, which makes the second game independent of what the end of the first does to the
        // folder.
        savedFile = *Engine::Files::Read(file);
    }
    Engine::Files::Write(file, savedFile);
    Game game;
    auto& saved = game.savedGames;
    saved.Initialize();
    const auto connection = saved.OnProgressLoad.Subscribe([&, answer = game.RecordResult()](bool isDocument) {
        EXPECT_FALSE(saved.IsLoaded()) << "IsLoaded() must stay false until all handlers were called";
        answer(isDocument);
    });
    saved.LoadGameProgress();
    EXPECT_EQ(game.results, "yes ");
    EXPECT_TRUE(saved.IsLoaded());
    EXPECT_EQ(saved.Get("level", 0), 5);
    // Values are converted to the type of the default: a number to its text, 5.7 to the nearest
    // integer 6, true to 1 or "True".
    EXPECT_EQ(saved.Get("level", std::string()), "5");
    EXPECT_EQ(saved.Get("date", Base::DateTime()), date);
    EXPECT_EQ(saved.Get("name", 7), 7) << "a text that is no number must read as the default";
    EXPECT_EQ(saved.Get("share", 0), 6);
    EXPECT_EQ(saved.Get("isDone", 0.5), 1);
    EXPECT_EQ(saved.Get("isDone", std::string()), "True");
    // Dates are the exception: a number can't be read as one, and this throws instead of returning
    // the default.
    EXPECT_THROW((void)saved.Get("level", date), std::invalid_argument);
    EXPECT_TRUE(saved.Get("missing", true));
    saved.DeleteKey("share");
    EXPECT_FALSE(saved.HasKey("share"));

    // Loading after the deletion answers "no" and must not leave the old values in memory.
    saved.DeleteGameProgress();
    saved.LoadGameProgress();
    EXPECT_EQ(game.results, "yes no ");
    EXPECT_FALSE(saved.IsLoaded() || saved.HasKey("level"));
}

TEST(GameServices, ListsAchievementsAndScores) {
    Game game;
    auto& social = game.social;
    social.ReportScore(10, "stars", {}); // without a callback
    game.SignIn();
    // Signing in has recorded answers too.
    game.results.clear();
    // An achievement of this kind is either reached or not, so 99.5 percent is refused and only
    // 100 is listed.
    social.ReportProgress("Builder", 99.5, game.RecordResult());
    social.ReportProgress("Builder", 100, game.RecordResult());
    EXPECT_EQ(game.results, "no yes ");
    social.LoadAchievements([](auto& achievements) {
        ASSERT_EQ(achievements.size(), 1u);
        EXPECT_EQ(achievements[0].percentCompleted, 100);
    });
    // 3 of 4 steps are 75 percent.
    const AchievementGpgs inSteps{.type = AchievementType::Incremental, .currentSteps = 3, .totalSteps = 4};
    EXPECT_EQ(inSteps.CountPercent(), 75);

    game.results.clear();
    AchievementGpgs gardener = social.CreateAchievement();
    gardener.id = "Gardener";
    gardener.ReportProgress(game.RecordResult());
    gardener.percentCompleted = 100;
    gardener.ReportProgress(game.RecordResult());
    AchievementGpgs{.percentCompleted = 100}.ReportProgress(game.RecordResult());
    EXPECT_EQ(game.results, "no yes no ") << "an achievement without an id must be refused";
    // Progress in steps can't be reported as a percentage; this is treated as a programming error
    // and not answered with "no".
    EXPECT_THROW(inSteps.ReportProgress({}), std::logic_error);
    // The score sends itself through the service it points to. The one without a service and
    // leaderboard below answers "no".
    ScoreGpgs{.value = 3, .leaderboardID = "moons", .socialGpgs = &social}.ReportScore(game.RecordResult());
    ScoreGpgs{}.ReportScore(game.RecordResult());
    EXPECT_EQ(game.results, "no yes no yes no ");
    // Empty callbacks must be accepted here as well.
    social.LoadAchievements({});
    social.LoadScores("moons", {});

    auto& clock = game.application.clock;
    auto& board = GpgsManager::Instance().account.leaderboards["stars"];
    // The rivals have 10, 20, up to 60 points, reached 2, 4, up to 12 days ago.
    for (int i = 1; i <= 6; ++i)
        board.push_back({"rival" + std::to_string(i), i * 10, clock.UtcNow() - Base::TimeSpan::FromDays(i * 2)});
    // Both scores stay on the board, but a list shows each player once, with the best score. So
    // the player appears with 35, and all lists of the full board have 7 entries.
    for (const int score : {35, 5}) social.ReportScore(score, "stars", game.RecordResult());
    const auto load = [&](LeaderboardType type, LeaderboardTimeSpan timeSpan, int count) {
        std::string list;
        social.LoadScores("stars", type, timeSpan, count, [&](auto& scores) {
            for (auto& score : scores) list += Base::Format("{0}:{1} ", score.rank, score.value);
        });
        return list;
    };
    using enum LeaderboardType;
    using enum LeaderboardTimeSpan;
    EXPECT_EQ(load(Top, AllTime, 2), "1:60 2:50 ");
    // The player has rank 4, so three places around it are 3 to 5.
    EXPECT_EQ(load(Centered, AllTime, 3), "3:40 4:35 5:30 ");
    EXPECT_EQ(load(CurrentPlayer, AllTime, 0), "4:35 ");
    // Ranks are counted within the time span. Only the rivals of 2, 4 and 6 days ago are in the
    // week, so the player's 35 points lead; within a day the player is alone.
    EXPECT_EQ(load(Top, Weekly, 0), "1:35 2:30 3:20 4:10 ");
    EXPECT_EQ(load(Top, Daily, 0), "1:35 ");

    // These settings apply to the leaderboard objects below, whose LoadScores() takes only a
    // callback. A count of 0 means no limit.
    social.LeaderboardConfiguration = {Top, AllTime, 0};
    auto stars = social.CreateLeaderboard("stars"), suns = social.CreateLeaderboard("suns");
    game.results.clear();
    stars.LoadScores(game.RecordResult());
    suns.LoadScores(game.RecordResult());
    EXPECT_EQ(game.results, "yes no ");
    // A second object for the same leaderboard must not empty the first one. The calls on "suns"
    // check that a board without scores copes with empty callbacks.
    auto starsAgain = social.CreateLeaderboard("stars");
    starsAgain.LoadScores({});
    suns.LoadScores({});
    suns.LoadLocalUserScore({});
    EXPECT_EQ(starsAgain.Scores().size(), 7u);
    EXPECT_EQ(stars.Scores().size(), 7u);
    EXPECT_EQ(stars.LocalUserScore()->rank, 4);
    std::erase_if(board, [](auto& score) { return score.value == 35; }); // leaves the player with 5, the last place
    // Nobody is below the last place, so the window moves up to ranks 5 to 7 and keeps its size.
    EXPECT_EQ(load(Centered, AllTime, 3), "5:20 6:10 7:5 ");
    EXPECT_EQ(load(Centered, AllTime, 0), load(Top, AllTime, 0));
    social.ShowAchievementsUI();
    game.Press(0); // closes the list
    social.ShowLeaderboardUI();
    game.Press(0);
}
