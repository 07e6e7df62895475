/*
 * Plays duels between the player and an opponent in a whole simulated game, and checks the state
 * of the contest, the scores and the coins. The fixture reaches a duel through the home screen, or
 * starts it directly where the windows don't matter. Levels are simulated by events, and time by
 * moving the clock and then running the game for a moment. Tests also write into the save, so that
 * a balance or an end time needs no long story, and open the game again to see what was kept.
 */
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/FeaturesManager.h"
#include "base/Random.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "features/contest/PvpContestFeature.h"
#include "features/contest/PvpContestWindows.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "match3/session/Match3Events.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/tutorials/Tips.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

struct Contest : GameWithFeatures {
    Contest() : GameWithFeatures({"LeaderboardsConfig"}) {
        SetClock(DateTime(2026, 12, 22, 9)); // a Tuesday
        game->progress.SetLevelNumber(83);
    }
    PvpContestFeature& Feature() { return *game->features.FindFeature<PvpContestFeature>(); }
    PvpFeatureState& State() { return Save<PvpFeatureState>(); }
    int Coins() { return game->currencies.GetHardCurrency(); }
    // The event is unlocked on a visit home, so the visit comes first. Closing the windows removes
    // the invitation, which could cover what a test wants to touch.
    void Begin() {
        ComeHome();
        CloseWindows();
    }
    /// Comes home up to nine times, until this window is shown. Closes all others. Returns false if it never appears.
    bool ComeHomeUntilShown(const std::string& window) {
        // One round either hides the window on top or comes home, never both, so the nine rounds
        // are shared between the two. The second of play gives the next window time to open.
        for (int i = 0; i < 9 && !game->ui.FindActiveFrame(window); ++i) {
            if (game->ui.Windows->Served())
                game->ui.Windows->Hide();
            else
                ComeHome();
            Play(1);
        }
        return game->ui.FindActiveFrame(window);
    }
    void GoHome() {
        game->CurrentHome->Enter(GameState::Match3);
        Play(6);
    }
    void StartLevel() { game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20)); }
    // The order matters: the pieces belong to the level that has been started, and they become
    // points only when the completion reward is awarded. WinLevel(0) wins a level without pieces
    // of its own.
    void WinLevel(int points) {
        StartLevel();
        game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(points));
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    }
    // After the clock has moved, the game runs for a little more than a second to notice the new
    // time. Passing 61 minutes is enough to end a duel.
    void Pass(TimeSpan time) {
        PassDays(time.TotalDays());
        Play(1.1);
    }
    /// Gives one side so many points that the other one can't win.
    void Decide(bool isPlayerBetter) {
        // The table is found by the number of the last duel, for instance local_contest_3 for the
        // id 3, so a duel must have begun before this call.
        auto& table = *game->features.FindFeature<LeaderboardsManager>()->GetLeaderboardInstance(
            Base::Format("local_contest_{0}", State().LastDuelId));
        table.SubmitScore(isPlayerBetter ? LocalLeaderboard::PlayerId() : Feature().Opponent().UserId(), 5000);
    }
};

TEST_F(Contest, PlayerPaysBetsAndWinsThePrize) {
    ComeHome();
    EXPECT_TRUE(ComeHomeUntilShown("PvpEventWindow")) << "a new event must invite the player";
    ASSERT_EQ(Feature().State(), ContestState::Waiting);
    const int coins = Coins();
    Touch("playButton");
    Play(5);
    ASSERT_EQ(Feature().State(), ContestState::Duel);
    EXPECT_EQ(Coins(), coins) << "the first duel must cost nothing";
    EXPECT_TRUE(game->match3.IsPvpEvent());
    CloseWindows();
    WinLevel(500);
    EXPECT_EQ(Feature().PlayerScore(), 500);
    Open(); // the duel must be in the save
    EXPECT_EQ(Feature().PlayerScore(), 500);
    Decide(true);
    CloseWindows();

    Pass(TimeSpan::FromMinutes(61));
    ASSERT_EQ(Feature().State(), ContestState::Finished);
    Open(); // the prize must be in the save, too
    EXPECT_TRUE(ComeHomeUntilShown("PvpDuelResults"));
    const int coinsBefore = Coins();
    const auto placeOf = [this](const char* window, const char* button) {
        return SpotOf(*game->ui.FindActiveFrame(window)->Object().FindDescendant(button))();
    };
    // Measured before the press, while the button is still there. A player who taps twice quickly
    // would hit whatever the next window has at this place.
    const auto continuePlace = placeOf("PvpDuelResults", "continueButton");
    Touch("continueButton");
    Play(1);
    EXPECT_EQ(Coins(), coinsBefore + Feature().Reward());
    AcceptAll();
    Play(3);
    ASSERT_TRUE(Window<PvpEventWindow>("PvpEventWindow")) << "the window for the next duel must open";
    EXPECT_FALSE(placeOf("PvpEventWindow", "playButton")->Overlaps(*continuePlace))
        << "a second press at the same place must not bet coins";
    // The prize is made of two equal bets: a price of 50 gives a prize of 100.
    EXPECT_EQ(Feature().DuelPrice() * 2, Feature().Reward());
}

/// The player may fight on after a duel, and other events must still have their turn. Only after an invitation to a new
/// event nothing else is shown.
TEST_F(Contest, OnlyAnInvitationEndsTheNewsAtHome) {
    Begin();
    State().Event->EndTime = app.clock.UtcNow(); // the next event begins
    // The second pass lives on the first: it finds the duel that was begun and decided there, so
    // it starts with Finished instead of Waiting.
    for (const bool isInvited : {true, false}) {
        std::optional<Shown> answer;
        Feature().EnterMeta(GameState::Match3);
        Play(0.1);
        ASSERT_EQ(Feature().State(), isInvited ? ContestState::Waiting : ContestState::Finished);
        Feature().Show(GameState::Match3,
                       Engine::Completion<Shown>([&](Shown shown) { answer = shown; }, Shown::Nothing));
        Play(1);
        if (!isInvited) { // first the result is shown, then the prize
            Touch("continueButton");
            Play(1);
            AcceptAll();
            Play(3);
        }
        Touch("playButton");
        Play(5);
        ASSERT_EQ(Feature().State(), ContestState::Duel);
        // When the duel begins, the invitation has answered already, but after a result the answer
        // waits until the windows are closed.
        EXPECT_EQ(answer.has_value(), isInvited);
        CloseWindows();
        EXPECT_EQ(answer, isInvited ? Shown::EndsTheChain : Shown::Something);
        Decide(true);
        // 0.05 days are 72 minutes, long enough to finish the duel for the second pass.
        PassDays(0.05);
    }
}

TEST_F(Contest, ResultsOpenWhenThePlayerIsFree) {
    for (const char* tab : {"MetaScreen", "BankScreen"}) {
        Begin();
        Feature().Show(GameState::Match3, {}); // as the home screen does when the event has its turn
        Play(1);
        CloseWindows();
        ASSERT_TRUE(Feature().TryStartDuel());
        game->ui.Windows->Show("PvpEventInfoWindow");
        Pass(TimeSpan::FromMinutes(61));
        ASSERT_EQ(Feature().State(), ContestState::Finished);
        EXPECT_FALSE(game->ui.FindActiveFrame("PvpDuelResults"));
        // The comma joins both calls into the loop's body. Both runs end on the home tab, but one
        // has visited the bank in between; only the run that stayed at home gets its results once
        // the info window is hidden.
        for (const char* next : {tab, "MetaScreen"}) game->ui.Tabs->ShowTab(next), Play(1);
        game->ui.Windows->Hide();
        Play(1);
        EXPECT_EQ(game->ui.FindActiveFrame("PvpDuelResults") != nullptr, tab == std::string("MetaScreen"));
        CloseWindows();
        Feature().TakeResults();
    }
}

TEST_F(Contest, GoingOfflineDoesNotWin) {
    Begin();
    ASSERT_TRUE(Feature().TryStartDuel());
    WinLevel(500);
    app.web.SetReachability(Engine::Reachability::None);
    Play(1.1);
    // The opponent now has 5000 points against 500. Offline the displayed scores must hide this,
    // but the result after the end still goes by the true points, so the player loses.
    Decide(false);
    EXPECT_GE(Feature().PlayerScore(), Feature().OpponentScore())
        << "without a network, the opponent must not seem to play on";
    Pass(TimeSpan::FromMinutes(61));
    ASSERT_EQ(Feature().State(), ContestState::Finished);
    EXPECT_FALSE(Feature().HasWon());
}

TEST_F(Contest, InvitesOfflineButTakesNoBet) {
    app.web.SetReachability(Engine::Reachability::None);
    ComeHome();
    ASSERT_TRUE(ComeHomeUntilShown("PvpEventWindow"));
    Touch("playButton");
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("PvpEventWindow"));
    EXPECT_EQ(Feature().State(), ContestState::Waiting);
}

TEST_F(Contest, ShopDoesNotOpenWhenTheConfigHasNoRules) {
    ComeHome();
    ASSERT_TRUE(ComeHomeUntilShown("PvpEventWindow"));
    // Changed only after the invitation is open, so that the press fails for a reason other than
    // missing coins. The shop would be a wrong answer to that.
    Changeable<PvpContestConfig>().DuelConfig.LeaderboardId = "RulesOfTheNextVersion";
    Touch("playButton");
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("BankScreen"));
}

TEST_F(Contest, PlayerWhoCannotPayIsRefused) {
    Begin();
    State().CompletedDuelsCount = 1;
    const int balance = State().GoldBalance, price = Feature().DuelPrice();
    ASSERT_TRUE(game->currencies.TrySpendHardCurrency(Coins(), "test"));
    EXPECT_FALSE(Feature().TryStartDuel());
    EXPECT_EQ(State().GoldBalance, balance);
    // Adds exactly one price. With a price of 50 the coins go from 0 to 50 and back to 0, while
    // the contest's own balance ignores the gift and falls by 50.
    game->currencies.AddHardCurrency(price, ExpenseType::Free, "test", true);
    EXPECT_TRUE(Feature().TryStartDuel());
    EXPECT_EQ(Coins(), 0);
    EXPECT_EQ(State().GoldBalance, balance - price);
    EXPECT_FALSE(Feature().TryStartDuel()) << "a second duel must not begin during the first";
}

TEST_F(Contest, BetIsReturnedIfTheLeaderboardIsLost) {
    Begin();
    State().CompletedDuelsCount = 1; // only the first duel is free
    game->currencies.SetHardCurrency(Feature().DuelPrice());
    ASSERT_TRUE(Feature().TryStartDuel());
    ASSERT_EQ(Coins(), 0);
    const int bet = Feature().DuelPrice();
    // The running duel loses its rules between two starts of the game, so its table can't be
    // restored. After the time of the duel the bet must come back.
    Changeable<PvpContestConfig>().DuelConfig.LeaderboardId = "RulesOfTheNextVersion";
    Open();
    Pass(TimeSpan::FromMinutes(61));
    EXPECT_EQ(Coins(), bet);
}

TEST_F(Contest, OnlyWonLevelsCount) {
    Begin();
    ASSERT_TRUE(Feature().TryStartDuel());
    StartLevel();
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(12));
    game->match3.Notify(Puzzle::Match3::LevelLoseEvent());
    EXPECT_EQ(Feature().PlayerScore(), 0);
    WinLevel(3);
    EXPECT_EQ(Feature().PlayerScore(), 3) << "pieces of a lost level must not count";
    StartLevel();
    // This is the moment of victory: the points of the level are fixed here. The 4 that are found
    // later wait for the next level, so the score stays 3 and then becomes 3 + 0 + 4 = 7.
    game->match3.PredictCurrentLevelCompletionReward(0, 0);
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(4)); // found while the victory is celebrated
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    EXPECT_EQ(Feature().PlayerScore(), 3);
    WinLevel(0);
    EXPECT_EQ(Feature().PlayerScore(), 7) << "pieces of the celebration must count with the next level";
    game->multiplier.StartOrExtendMultiplierMode(TimeSpan::FromHours(1));
    // The doubled level brings 2 * 7 = 14, and 7 + 14 = 21.
    WinLevel(7);
    EXPECT_EQ(Feature().PlayerScore(), 21);
    EXPECT_EQ(State().WonMatchesCount, 4);
}

TEST_F(Contest, LastLevelCanEndAfterTheDuel) {
    Begin();
    ASSERT_TRUE(Feature().TryStartDuel());
    State().Event->EndTime = app.clock.UtcNow() + TimeSpan::FromMinutes(30);
    // The level begins before the time is over. As long as it runs, the duel stays open, even two
    // hours later and after the end of the event itself.
    StartLevel();
    Pass(TimeSpan::FromHours(2));
    EXPECT_EQ(Feature().State(), ContestState::Duel);
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(20000));
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    Play(1.1);
    EXPECT_EQ(Feature().State(), ContestState::Finished);
    EXPECT_TRUE(Feature().HasWon());
    EXPECT_EQ(State().LastEventId, 2) << "the next event must have begun";
    const auto standing = [this] { // the key of its text in the window of a victory
        // Each call gets a fresh object, so GetBelow finds a text from this call only. No text at
        // all becomes an empty key.
        auto& windowContent = game->ui.Object().AddChild("above");
        Feature().ShowStanding(windowContent);
        const auto* text = windowContent.GetBelow<Engine::TermText>();
        return text ? text->Term() : "";
    };
    EXPECT_EQ(standing(), "pvpnew.won");
    EXPECT_EQ(Feature().PlayerScore(), 20000);
    StartLevel();
    EXPECT_EQ(standing(), "") << "a level that began after the duel must not show its standing";
}

TEST_F(Contest, StrengthOfOpponentsFollowsTheConfig) {
    Begin();
    int wins[2] = {}, duels[2] = {};
    for (int i = 0; i < 24; ++i) {
        const int balance = State().GoldBalance - Feature().DuelPrice();
        // The opponents aim at a balance of 200. A win is meant if the prize would bring the
        // balance closer to 200 than a defeat. Take a price of 50 and a prize of 100: a balance of
        // 150 falls to 100 by the bet, and the prize makes it exactly 200, so a win is meant. From
        // 200 it falls to 150, and 250 is just as far away as 150, so no win is meant.
        const bool isMeantToWin = std::abs(200 - balance - Feature().Reward()) < std::abs(200 - balance);
        game->currencies.AddHardCurrency(100, ExpenseType::Free, "test", true);
        ASSERT_TRUE(Feature().TryStartDuel());
        // A duel takes 4 * 14 + 10 = 66 minutes here, so 24 of them need more than 26 hours. The
        // end of the event is pushed back each time, or it could stop the series.
        State().Event->EndTime = app.clock.UtcNow() + TimeSpan::FromDays(1);
        for (int level = 0; level < 4; ++level) {
            WinLevel(8 + level);
            Pass(TimeSpan::FromMinutes(14));
        }
        Pass(TimeSpan::FromMinutes(10));
        ASSERT_EQ(Feature().State(), ContestState::Finished);
        ++duels[isMeantToWin];
        wins[isMeantToWin] += Feature().HasWon();
        Feature().TakeResults();
    }
    // More than 70 percent of the duels meant to be won must be won, and fewer than 50 percent of
    // the others. Multiplying avoids the rounding of integers. If one kind never occurred, its
    // check would fail, since 0 is neither greater nor less than 0.
    EXPECT_GT(wins[1] * 10, duels[1] * 7);
    EXPECT_LT(wins[0] * 10, duels[0] * 5);
}

TEST_F(Contest, MuchAndGoodPlayCanWinEveryDuel) {
    Begin();
    const struct {
        const char* player;
        int duels, levels, lowestPoints, highestPoints, minWins, maxWins;
    } cases[] = {{"plays little", 20, 2, 20, 60, 0, 5},
                 {"plays badly", 5, 10, 0, 20, 0, 1},
                 {"plays much and well", 5, 10, 20, 60, 4, 5}};
    for (auto& [player, duels, levels, lowestPoints, highestPoints, minWins, maxWins] : cases) {
        int wins = 0;
        for (int duel = 0; duel < duels; ++duel) {
            game->currencies.AddHardCurrency(100, ExpenseType::Free, "test", true);
            State().GoldBalance = 1000; // the player has won so much that they should lose
            ASSERT_TRUE(Feature().TryStartDuel());
            State().Event->EndTime = app.clock.UtcNow() + TimeSpan::FromDays(1);
            for (int level = 0; level < levels; ++level) {
                WinLevel(app.random.Integer(lowestPoints, highestPoints + 1));
                // Ten levels at five minutes take 50 minutes, so they all fit into the duel. The
                // hour that follows ends it.
                PassDays(TimeSpan::FromMinutes(5).TotalDays());
            }
            Pass(TimeSpan::FromHours(1));
            ASSERT_EQ(Feature().State(), ContestState::Finished);
            wins += Feature().HasWon();
            Feature().TakeResults();
        }
        EXPECT_GE(wins, minWins) << "a player who " << player;
        EXPECT_LE(wins, maxWins) << "a player who " << player;
    }
}

TEST_F(Contest, SchedulesReminders) {
    Begin();
    // The lives are full, and the game's own notification has another hour than that of the event
    Pass(TimeSpan::FromHours(5.5));
    ASSERT_TRUE(Feature().TryStartDuel());
    const DateTime end = State().Event->Duel->EndTime;
    app.Pause();
    std::map<std::string, DateTime> times;
    for (auto& notification : Modules::General::SystemNotifications::Instance().Scheduled)
        times[notification.notificationId] = notification.fireDate;
    EXPECT_LT(times["pvp.pushnotification.duel_refreshed"].ToUtc(), end)
        << "the notification must come before the end of the duel";
    EXPECT_EQ(times["pvp.pushnotification.event_started"].ToUtc(), DateTime(2026, 12, 26, 10))
        << "the notification must come in the morning of the next event's day";
}

TEST_F(Contest, LockedButtonShowsItsLevel) {
    game->progress.SetLevelNumber(81);
    Begin();
    EXPECT_EQ(Feature().State(), ContestState::Locked);
    Touch("PvpMetaShieldWidget");
    Play(1);
    ASSERT_TRUE(Window<PvpEventWindow>("PvpEventWindow"));
    const auto& price = *Window<PvpEventWindow>("PvpEventWindow")->Object().FindDescendant("Price");
    EXPECT_TRUE(price.IsActive());
    EXPECT_EQ(price.FindChild("Text")->Get<Engine::Text>()->GetText(), "50");
    CloseWindows();
    game->progress.SetLevelNumber(83);
    Play(1.1);
    EXPECT_EQ(Feature().State(), ContestState::Locked) << "the event must be unlocked only while the player is at home";
    GoHome();
    EXPECT_EQ(Feature().State(), ContestState::Waiting);
    CloseWindows();
    PassDays(2); // on Thursday
    Play(1.1);
    EXPECT_EQ(Feature().State(), ContestState::None);
}

/// An update may let the event begin at a later level than before.
TEST_F(Contest, RunningDuelIsPaidBelowTheFirstLevel) {
    Begin();
    ASSERT_TRUE(Feature().TryStartDuel());
    Decide(true);
    // The player falls below the first level in the middle of a duel. The result and the prize
    // must still come; the button has to be gone once the event is over.
    game->progress.SetLevelNumber(70);
    Open();
    Begin();
    Pass(TimeSpan::FromMinutes(61));
    EXPECT_TRUE(ComeHomeUntilShown("PvpDuelResults"));
    const int coins = Coins();
    Touch("continueButton");
    Play(1);
    EXPECT_EQ(Coins(), coins + Feature().Reward());
    AcceptAll();
    CloseWindows();
    PassDays(2);
    GoHome();
    EXPECT_FALSE(TryTouch("PvpMetaShieldWidget"));
}

TEST_F(Contest, EndsOnce) {
    Begin();
    SetClock(State().Event->EndTime); // at this moment others may still join
    Play(1.1);
    EXPECT_EQ(Feature().State(), ContestState::None);
    EXPECT_EQ(State().LastEventId, 1);
}

TEST_F(Contest, Pictures) {
    // These steps only set up scenes and check nothing. Some need others before them: Decide looks
    // up the table of the last duel, for instance.
    TakePictures({{"begin", [this] { Begin(); }},
                  {"gohome", [this] { GoHome(); }},
                  {"duel", [this] { Feature().TryStartDuel(); }},
                  {"play", [this] { game->states.SwitchToState(GameState::Match3); }},
                  {"win", [this] { WinLevel(25); }},
                  {"better", [this] { Decide(true); }},
                  {"worse", [this] { Decide(false); }},
                  {"hour", [this] { Pass(TimeSpan::FromMinutes(61)); }},
                  {"newcomer",
                   [this] {
                       game->progress.SetLevelNumber(81);
                       State() = {};
                   }},
                  {"rich", [this] { game->currencies.AddHardCurrency(500, ExpenseType::Free, "test", true); }},
                  {"versus", [this] { game->match3.ShowPvpEvent([] {}); }}});
}

} // namespace
