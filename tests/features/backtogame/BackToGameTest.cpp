/*
 * Lets a player stay away for some days and checks which presents wait at the return, when they
 * count and how long they last. StayAway closes the game, moves the time on and opens it again;
 * AcceptAll then takes the presents, and each PlayLevel uses up one additional move. Some tests
 * break this path on purpose: the game is closed before the presents are taken, the network is
 * lost, or the time server answers late. Others stop in the middle of the animation, to see that
 * presents count when they land and are paid only once.
 */
#include "features/backtogame/BackToGame.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/CommonStorage.h"
#include "engine/net/Web.h"
#include "engine/time/OwnRoutine.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/screens/LevelLabels.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;
using testing::Contains;

namespace {

struct BackToGame : GameWithFeatures {
    // Windows that wait at level 16 are accepted here, so that those seen later belong to the
    // absence under test.
    BackToGame() : GameWithFeatures({"BackToGameFeatureConfig"}) {
        game->progress.SetLevelNumber(16);
        ComeHome();
        AcceptAll();
    }
    /// Closes the game and starts it again so many days later.
    void StayAway(double days) {
        // With 0 days this is a plain restart of the game.
        app.Pause();
        app.Resume();
        Close();
        PassDays(days);
        Open();
    }
    /// Lets the player return after some days to a hard level that they have often lost, for which there are more
    /// moves.
    void ReturnToAHardLevel() {
        // The config, the difficulty and the attempts must be in place before StayAway, because
        // the game that opens there decides on the presents.
        configs.push_back("ImpassableLevelRewardConfig");
        Match3Progress::Data().CurrentLevelData.CurrentLevelDifficulty = LevelDifficulty::Hard;
        game->progress.SetCurrentLevelAttempt(8);
        StayAway(5);
    }
    int AdditionalMoves() { return game->match3.GetAdditionalMovesOnStart(); }
};

TEST_F(BackToGame, RewardsDependOnTheDaysAway) {
    // Two days away are too few for additional moves, while five days bring 3.
    StayAway(2);
    AcceptAll();
    EXPECT_EQ(AdditionalMoves(), 0);
    const int coins = game->currencies.GetHardCurrency();
    StayAway(5);
    Open(); // the player has left again without taking the rewards
    // Coins and moves are paid when the presents are accepted, not when the window opens.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    EXPECT_EQ(AdditionalMoves(), 0);
    AcceptAll();
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
    EXPECT_EQ(AdditionalMoves(), 3);
    for (const int moves : {2, 1, 0}) {
        PlayLevel(false);
        EXPECT_EQ(AdditionalMoves(), moves);
    }
}

TEST_F(BackToGame, MovesAreAnnouncedBetweenLevels) {
    StayAway(5);
    AcceptAll();
    // Gives an empty text if there is no label, as expected in the last round, when the moves are
    // used up.
    const auto announced = [](const Engine::SceneObject& window) {
        const auto* label = window.GetBelow<ExtraMovesLabel>();
        return label ? label->Object().GetBelow<Engine::Text>()->GetText() : "";
    };
    for (const char* moves : {"Moves: +3", "Moves: +2", "Moves: +1", ""}) {
        // New objects in each round, since a label from the round before would otherwise be found
        // again.
        auto &next = game->ui.Windows->Root().AddChild("Next"), &again = game->ui.Windows->Root().AddChild("Again");
        game->match3.NextLevelShown(next, 0);
        // The game gets a child, but the label is searched from its parent, so it may also be
        // placed beside that child.
        game->match3.RestartShown(again.AddChild("Above"));
        EXPECT_EQ(announced(next), moves);
        EXPECT_EQ(announced(again), moves);
        PlayLevel();
    }
}

TEST_F(BackToGame, MovesSurviveALostNetwork) {
    StayAway(5);
    AcceptAll();
    ASSERT_EQ(AdditionalMoves(), 3);
    app.web.SetReachability(Engine::Reachability::None);
    ComeHome();
    EXPECT_EQ(AdditionalMoves(), 3);
    // Tries the harder case as well: the game starts while there is no network.
    Open();
    app.web.SetReachability(Engine::Reachability::Local);
    ComeHome();
    EXPECT_EQ(AdditionalMoves(), 3) << "the moves must also survive a start of the game without a network";
}

TEST_F(BackToGame, PresentsAreNotLostIfTheTimeServerAnswersLate) {
    // The simulated server refers to this variable, so the loop below can change the delay of
    // later answers.
    double delay = 0;
    Engine::OwnRoutines answering;
    app.web.simulated = [&](auto&, auto answer) {
        answering.Start([&, answer]() -> Engine::Routine {
            co_await Engine::RealSeconds(delay);
            // The body is a JSON string, so the quotes belong to it.
            const std::string time = '"' + app.clock.UtcNow().ToText("yyyy-MM-ddTHH:mm:ss.fffZ") + '"';
            answer({.result = Engine::WebResult::Success, .status = 200, .body = time});
        });
    };
    Modules::General::TargetSettings::Instance().timeHost = "http://server";
    StayAway(0);
    AcceptAll();
    // The delays run from almost at once to 4 seconds, so that the answer arrives at different
    // stages of the start.
    for (const double seconds : {0.05, 0.2, 0.5, 1.0, 2.0, 4.0}) {
        delay = seconds;
        ReturnToAHardLevel();
        AcceptAll();
        Play(5);
        ComeHome();
        AcceptAll();
        // Five days away give 3 moves, and the hard level brings the total to 6, whenever the
        // answer comes.
        EXPECT_EQ(Save<BackToGameStorage>().AdditionalMovesCount, 6) << "answer after " << seconds << " seconds";
        // Uses up all 6 moves, so that the next round cannot pass with what is left of this one.
        for (int i = 0; i < 6; ++i) PlayLevel();
    }
    // The simulated server refers to local variables, so it must be gone before the test ends.
    app.web.simulated = nullptr;
}

TEST_F(BackToGame, MovesCountWhenTheyHaveLanded) {
    StayAway(5);
    const auto isShown = [this] { return game->ui.FindActiveFrame("BackToGameRewardWindow") != nullptr; };
    ASSERT_TRUE(isShown());
    // Each touch is followed by up to 50 × 0.04 = 2 seconds. The loops stop at the first step in
    // which the moves count, so the window can be caught while it disappears.
    for (int touch = 0; touch < 5 && AdditionalMoves() == 0; ++touch) {
        TryTouch("Dim");
        for (int i = 0; i < 50 && AdditionalMoves() == 0; ++i) Play(0.04);
    }
    EXPECT_EQ(AdditionalMoves(), 3);
    EXPECT_TRUE(isShown()) << "the window must still be disappearing";
}

TEST_F(BackToGame, LivesCountOnceWhenTheyHaveLanded) {
    StayAway(20);
    const auto isShown = [this] { return game->ui.FindActiveFrame("BackToGameRewardWindow") != nullptr; };
    ASSERT_TRUE(isShown());
    for (int touch = 0; touch < 5 && !game->lives.IsInfinityLives(); ++touch) {
        TryTouch("Dim");
        for (int i = 0; i < 50 && !game->lives.IsInfinityLives(); ++i) Play(0.04);
    }
    EXPECT_TRUE(isShown()) << "the window must still be disappearing";
    // Time goes on during AcceptAll, so the rest may shrink; it would grow if the lives were paid
    // a second time.
    const auto timeLeft = game->lives.InfinityLivesModeTimeLeft();
    AcceptAll();
    EXPECT_LE(game->lives.InfinityLivesModeTimeLeft(), timeLeft) << "lives must be paid only once";
}

TEST_F(BackToGame, MovesAreKeptIfTheWindowClosesBeforeTheyLand) {
    StayAway(5);
    // The window is closed before its presents have flown to their places, and the moves must
    // count all the same.
    CloseWindows();
    Play(1);
    EXPECT_EQ(AdditionalMoves(), 3);
}

TEST_F(BackToGame, MovesForAHardLevelLastAsLongAsTheRewards) {
    ReturnToAHardLevel();
    // The moves for the hard level are part of these presents, so their own window must not appear
    // as well.
    EXPECT_THAT(AcceptAll(), testing::Not(Contains("ImpassableLevelRewardsWindow")));
    for (const int moves : {6, 5, 4}) {
        EXPECT_EQ(Save<BackToGameStorage>().AdditionalMovesCount, moves);
        PlayLevel();
    }
}

TEST_F(BackToGame, MovesOfTwoFeaturesAreShownInFullSize) {
    ReturnToAHardLevel();
    AcceptAll();
    const auto& button = HomeScreen(*game)->LevelButton().Object();
    // The label must end at its normal scale even though two features contribute to it.
    EXPECT_EQ(button.FindDescendant("ExtraMoves")->LocalScale(), Base::Vector3::One);
}

TEST_F(BackToGame, LongAbsenceGivesAWinStreak) {
    StayAway(20);
    EXPECT_EQ(game->winStreak.GetStepIndex(), 0) << "the streak must not begin before the presents are taken";
    const auto seen = AcceptAll();
    // Twenty days give 5 moves and a win streak at step 3, whereas five days give 3 moves.
    EXPECT_EQ(Save<BackToGameStorage>().AdditionalMovesCount, 5);
    EXPECT_EQ(game->winStreak.GetStepIndex(), 3);
    EXPECT_THAT(seen, Contains("BackToGameBonusWindow"));
    EXPECT_TRUE(Window<BaseFrame>("LevelBriefingWindow")) << "the window must lead to the next level";
}

TEST_F(BackToGame, WinStreakIsNotLostIfThePlayerLeavesBeforeIt) {
    StayAway(20);
    Open(); // the player has left while the window with the presents was open
    AcceptAll();
    EXPECT_EQ(game->winStreak.GetStepIndex(), 3);
}

TEST_F(BackToGame, SchedulesNotificationsOnFreeDays) {
    Open(); // the first visit schedules no notifications
    app.Pause();
    std::string days;
    // Notifications of other features are in the same list, so they are told apart by the
    // beginning of their id.
    for (auto& notification : Modules::General::SystemNotifications::Instance().Scheduled)
        if (notification.notificationId.starts_with("backtogame"))
            days += std::to_string((notification.fireDate - app.clock.LocalNow().Date()).Days()) + ' ';
    EXPECT_EQ(days, "8 15 ") << "on days 3 and 28 the game has another notification";
}

TEST_F(BackToGame, Pictures) {
    TakePictures({{"away", [this] { StayAway(20); }}});
}

} // namespace
