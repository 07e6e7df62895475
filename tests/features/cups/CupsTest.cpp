/*
 * Plays the cups, and the rounds that follow the last level, in a whole simulated game. Winning a
 * level gives points in the table of a cup; when the time is over, the place in the table decides
 * about the prize, and the cup rests until its next date. Three fixtures build on each other: one
 * for the cups, one whose player has finished all levels, and one whose player is in the middle of
 * a round. Between these steps, tests let time pass, cut the network, edit the save or open the
 * game again, and some use cheats to reach an end quickly.
 */
#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "engine/input/Hand.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"
#include "features/common/PrizeView.h"
#include "features/cups/CashCup.h"
#include "features/cups/EndContent.h"
#include "features/cups/KingsCup.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "puzzle/levels/LevelRepository.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObjectCurtains.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameState.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Backdrop.h"
#include "widgets/Counter.h"

#include <limits>
#include <set>

using namespace Dodi;
using Base::DateTime;

namespace {

struct Cups : PlayerWithFingers {
    Cups() : PlayerWithFingers({"LeaderboardsConfig"}) {
        // On a Monday the Kings cup can begin, but the cash cup can't, so the tests of the cash
        // cup set a later day of the week first.
        SetClock(DateTime(2026, 12, 21, 9)); // a Monday morning
        game->progress.SetLevelNumber(50);
    }
    template <class T>
    T& Cup() {
        // Tests that open the game again call this once more afterwards instead of using the old
        // reference, since the controller belongs to the game that was closed.
        return *game->features.FindFeature<T>();
    }
    void GoHome() {
        game->CurrentHome->Enter(GameState::Match3);
        Play(8);
    }
    // The visit home is part of it, because the Kings cup is only PreStarted after the first win
    // and begins to run later, at home.
    void WinLevel() {
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
        GoHome();
    }
    std::string TextOf(const Engine::SceneObject& parent, const char* name) {
        return parent.FindDescendant(name)->GetBelow<Engine::Text>(Engine::Inactive::Too)->GetText();
    }
    // Clicks the dark area around the window, as a player does who taps outside. What this means
    // differs: it closes the table of a finished Kings cup without taking the prize, but it takes
    // the prize of the rounds.
    static void TouchBeside(const BaseFrame& window) {
        Engine::PointerEvent beside;
        window.Object().FindDescendant("Dim")->Get<Backdrop>()->OnClick(beside);
    }
    // The first visit shows the invitation, and the levels won after it let the cup begin. The
    // windows are closed after each step, so that none of them covers the next one. The player has
    // a few points afterwards, which is why tests compare with 100 and not with 0.
    void StartCup() {
        ComeHome();
        CloseWindows();
        WinLevel();
        CloseWindows();
        WinLevel();
        CloseWindows();
    }
};

TEST_F(Cups, PlayerReceivesThePrize) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    ASSERT_EQ(cup.State(), CupState::InProgress);
    EXPECT_FALSE(app.scenes.FindObject("KingsCupWidget(Clone)")->FindDescendant("Badge")->IsActive())
        << "the player has seen the invitation";
    EXPECT_FALSE(Cup<CashCupFeatureController>().IsStateInProgress());
    cup.Leaderboard()->SubmitPlayerScore(10'000);
    EXPECT_EQ(cup.PlayerPlace(), 1);
    // From Monday to Friday; the cup is over by then. The three days further below complete the
    // week, so that the next cup can begin on a Monday again.
    PassDays(4);
    Play(2);
    ASSERT_EQ(cup.State(), CupState::Completed);

    const int coins = game->currencies.GetHardCurrency();
    const auto& prize = KingsCupEventConfig::Instance()->RewardsByPlace.front().RewardInfos.front();
    cup.ShowLeaderboardWindow();
    Play(1);
    EXPECT_TRUE(IsHeard("[CC-Audio] winpopup_prize"));
    Touch("Claim");
    TryTouch("Claim");
    Play(1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + prize.Amount) << "the prize must be paid only once";
    EXPECT_EQ(cup.State(), CupState::Rest);
    EXPECT_EQ(game->storage.GetOrCreateItem<KingsCupStorage>().Wins, 1);

    CloseWindows();
    PassDays(3);
    StartCup();
    ASSERT_EQ(cup.State(), CupState::InProgress);
    cup.CompleteEvent_ByCheats();
    CloseWindows();
    Play(5);
    // No sound of a result may be heard yet, or the check after the table opens would prove
    // nothing.
    ASSERT_FALSE(IsHeard("[CC-Audio] winpopup_prize") || IsHeard("[CC-Audio] winpopup_generic"));
    cup.ShowLeaderboardWindow();
    Play(0.5);
    EXPECT_TRUE(IsHeard("[CC-Audio] winpopup_prize") || IsHeard("[CC-Audio] winpopup_generic"))
        << "the result of the next cup must be heard, too";
}

TEST_F(Cups, PlayerIsInvitedUntilALevelIsWon) {
    std::string sentEvents;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, const Engine::Json& values) {
        if (name.starts_with("event_cup_"))
            sentEvents += name.substr(10) + (name.ends_with("score") ? values["cup_score"].ToText() : "") + ' ';
    });
    for (int visit = 1; visit <= 2; ++visit) {
        ComeHome();
        EXPECT_TRUE(game->ui.FindActiveFrame("KingsCupStartWindow"));
        CloseWindows();
    }
    PlayLevel(); // and another two before the player comes home
    Cup<KingsCupEventController>().CompleteMatch3(true, 2);
    Cup<KingsCupEventController>().CompleteMatch3(true, 1);
    EXPECT_EQ(sentEvents, "start score1 input score1 score1 ");
}

TEST_F(Cups, ClosingTheGameOnTheWayHomeJoinsSilently) {
    ComeHome();
    CloseWindows();
    Cup<KingsCupEventController>().CompleteMatch3(true, 1);
    // Saves the cup while it waits for the visit home, which would normally let it begin. The game
    // is then opened again, and the cup must run without a window for its start.
    game->storage.Flush();
    Open();
    EXPECT_EQ(Cup<KingsCupEventController>().State(), CupState::InProgress);
    ComeHome();
    EXPECT_FALSE(game->ui.FindActiveFrame("KingsCupStartRewardWidnow"));
    // -1 is no possible score, so it shows that no event was sent. The lost level must report 0; a
    // 1 would mean that the first win was reported again.
    int reportedPoints = -1;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, const Engine::Json& values) {
        if (name == "event_cup_score") reportedPoints = static_cast<int>(values["cup_score"].Integer());
    });
    Cup<KingsCupEventController>().CompleteMatch3(false, 1);
    EXPECT_EQ(reportedPoints, 0) << "the first point must be reported only once";
}

/// Opponents begin with the player, so that a single point would otherwise bring the first prize.
TEST_F(Cups, KingsCupDoesNotBeginTooLateForALevelThatWasWonInTime) {
    ComeHome();
    CloseWindows();
    Cup<KingsCupEventController>().CompleteMatch3(true, 1); // the game is closed before the player comes home
    ASSERT_EQ(Cup<KingsCupEventController>().State(), CupState::PreStarted);
    game->storage.Flush();
    const std::string save = ReadSaveFile();
    const int rockets = game->boosters.GetStartBoostersCount(StartBoosterType::Rocket);
    for (const DateTime back : {DateTime(2026, 12, 23, 21), DateTime(2027, 1, 1, 9)}) { // near the end, and after it
        SetClock(back);
        // Starts from the old save again, not from what the first date has left. So exactly one
        // rocket more is right both times: the cup is dropped, but its reward for the start is
        // paid.
        Kill(save);
        EXPECT_EQ(Cup<KingsCupEventController>().State(), CupState::Rest) << back.ToText();
        EXPECT_EQ(game->boosters.GetStartBoostersCount(StartBoosterType::Rocket), rockets + 1)
            << "the level has earned the reward for the start";
    }
}

TEST_F(Cups, RemindOfTheirEndAndOfPrizesUnlessOpen) {
    SetClock(DateTime(2026, 12, 24, 20)); // at the hour of the game's own notification
    // Reminders are scheduled on Pause, and the game goes on with Resume, so the helper can be
    // called repeatedly. It keeps the last part of each id, such as ending, in a set; the names
    // thus come in alphabetical order, which ElementsAre relies on.
    const auto reminders = [this] {
        app.Pause();
        std::set<std::string> names;
        for (auto& notification : Modules::General::SystemNotifications::Instance().Scheduled)
            if (notification.notificationId.starts_with("cashcup"))
                names.insert(notification.notificationId.substr(notification.notificationId.rfind('.') + 1));
        app.Resume();
        return names;
    };
    EXPECT_THAT(reminders(), testing::IsEmpty());
    StartCup();
    EXPECT_THAT(reminders(), testing::ElementsAre("ending", "finish"));
    Save<CashCupSave>().EndTime -= Base::TimeSpan::FromHours(9);
    EXPECT_THAT(reminders(), testing::ElementsAre("finish"))
        << "the cup ends in the early morning, so a reminder before that would come at night";
    Save<CashCupSave>().EndTime += Base::TimeSpan::FromHours(9);
    auto& config = Changeable<CashCupFeatureConfig>().PushNotificationsConfig;
    std::erase_if(config.PushNotifications, [](auto& texts) { return texts.NotificationKey.ends_with("ending"); });
    EXPECT_THAT(reminders(), testing::ElementsAre("finish"))
        << "a notification that is missing in the config must be left out";
    Cup<CashCupFeatureController>().AddScore_Cheats(100);
    Cup<CashCupFeatureController>().EndAtPlace_Cheats(3);
    EXPECT_THAT(reminders(), testing::ElementsAre("finish_reward"));
}

TEST_F(Cups, LevelThatUnlocksACupDoesNotCount) {
    const int first = KingsCupEventConfig::Instance()->StartEventTriggerData.Match3LevelIndex;
    // The player stands one level before the cup's first. Winning it reaches the first level, but
    // the cup only announces itself; the win after that takes it out of Rest.
    game->progress.SetLevelNumber(first - 1);
    ComeHome();
    CloseWindows();
    WinLevel();
    EXPECT_EQ(Cup<KingsCupEventController>().State(), CupState::Rest);
    EXPECT_TRUE(game->ui.FindActiveFrame("KingsCupStartWindow")) << "the cup must be announced before it begins";
    Cup<KingsCupEventController>().CompleteMatch3(true, 1);
    EXPECT_NE(Cup<KingsCupEventController>().State(), CupState::Rest);
}

TEST_F(Cups, PlaceIsShownOnlyWithInternet) {
    StartCup();
    PassDays(2);
    Cup<KingsCupEventController>().ShowLeaderboardWindow();
    Play(1);
    const auto* window = game->ui.FindActiveFrame("KingsCupLeaderBoardWindow");
    ASSERT_TRUE(window);
    const auto& ownRow = *window->Object().FindDescendant("OwnRow");
    EXPECT_TRUE(ownRow.IsActive()) << "a player far behind must have a row of their own";
    const auto& button = *game->CurrentHome->Screen()->Object().FindDescendant("KingsCupWidget(Clone)");
    EXPECT_EQ(TextOf(button, "Plate"), std::to_string(Cup<KingsCupEventController>().PlayerPlace()))
        << "the button must show the same place as the table";
    Touch("OwnRow");
    Play(1);
    EXPECT_FALSE(ownRow.IsActive());
    // An open table survives the loss of the network, but it can't be opened anew. The button then
    // answers with a text, and its alpha tells whether it can be seen.
    app.web.SetReachability(Engine::Reachability::None);
    Play(2);
    EXPECT_TRUE(game->ui.FindActiveFrame("KingsCupLeaderBoardWindow"))
        << "the table must stay open when the network is lost";
    CloseWindows();
    Touch("KingsCupWidget");
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("KingsCupLeaderBoardWindow"));
    EXPECT_TRUE(game->CurrentHome->Screen()->Object().FindDescendant("noInternetText")->Get<Engine::Text>()->Alpha() >
                0);
}

TEST_F(Cups, PrizeMatchesThePlaceShownAtTheEnd) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    // The player leads with 10,000 points. While the network is gone, the second gets 20,000. The
    // window therefore first says #1, as the player last saw it, and #2 as soon as the network is
    // back.
    cup.SetScore_Cheats(10'000);
    app.web.SetReachability(Engine::Reachability::None);
    Play(2);
    // The player can't see this score without a network
    cup.Leaderboard()->SetScore(cup.Leaderboard()->LivePlayers()[1].userId, 20'000);
    cup.CompleteEvent_ByCheats();
    cup.ShowLeaderboardWindow();
    Play(1);
    const auto& result = *game->ui.FindActiveFrame("KingsCupLeaderBoardWindow")->Object().FindDescendant("Result");
    EXPECT_EQ(TextOf(result, "Place"), "#1");
    EXPECT_TRUE(IsHeard("[CC-Audio] winpopup_prize"));
    app.web.SetReachability(Engine::Reachability::Local);
    Play(0.1);
    EXPECT_EQ(TextOf(result, "Place"), "#2") << "the place must be corrected at once when the network is back";
    EXPECT_FALSE(IsHeard("[CC-Audio] winpopup_generic")) << "the result was announced before";
}

TEST_F(Cups, LostLeaderboardDoesNotBlockThePlayer) {
    StartCup();
    game->features.FindFeature<LeaderboardsManager>()->DisposeLeaderboard(
        KingsCupEventConfig::Instance()->LeaderboardId);
    Cup<KingsCupEventController>().ShowLeaderboardWindow();
    Play(1);
    EXPECT_FALSE(game->ui.Windows->Served()) << "an empty table must not open";
}

/// The server may have removed the table of the cup.
TEST_F(Cups, WithoutALeaderboardNoCupStartsOrStaysOpen) {
    auto& tables = Changeable<LeaderboardsConfig>().leaderboardInfos;
    // Empties the list in the config and keeps its content, which is put back for the last part.
    // There the cup must start again: the missing table may stop one cup, but not those that
    // follow.
    const auto all = std::exchange(tables, {});
    StartCup();
    EXPECT_EQ(Cup<KingsCupEventController>().State(), CupState::Rest);
    for (const int state : {1, 3}) { // the cup was about to begin, or was over
        Save<KingsCupStorage>().StateType = state;
        game->storage.Flush();
        // The state was written into the save and is read by a new game, which has to fall back to
        // Rest because it finds no table for the cup.
        Open();
        Play(1);
        EXPECT_EQ(Cup<KingsCupEventController>().State(), CupState::Rest) << state;
    }
    tables = all;
    StartCup();
    EXPECT_EQ(Cup<KingsCupEventController>().State(), CupState::InProgress);
}

TEST_F(Cups, DamagedSaveEndsTheCup) {
    for (const int state : {-1, 4, std::numeric_limits<int>::max()}) {
        Save<KingsCupStorage>().StateType = state;
        // The state is asked for without a restart, so the controller has to check the number
        // whenever it reads it. -1 and 4 lie just outside of the range from 0 to 3.
        EXPECT_EQ(Cup<KingsCupEventController>().State(), CupState::Rest) << state;
    }
    Save<EndContentEventStorage>().StateType = 3; // is a state of other cups only
    EXPECT_FALSE(Cup<EndContentEventController>().IsStateInProgress())
        << "a wrong state must not count as a running cup";

    Save<KingsCupStorage>().StateType = 0;
    StartCup();
    Cup<KingsCupEventController>().Leaderboard()->SubmitPlayerScore(10'000);
    // The cup breaks while its table still holds 10,000 points. If the table survived, the player
    // would enter the next cup with them.
    Save<KingsCupStorage>().StateType = 4;
    game->storage.Flush();
    Open();
    StartCup();
    ASSERT_EQ(Cup<KingsCupEventController>().State(), CupState::InProgress);
    EXPECT_LT(Cup<KingsCupEventController>().Leaderboard()->GetPlayer().score, 100)
        << "the next cup must begin without the old points";
}

TEST_F(Cups, OpponentsPlayUntilTheEndWhenThePlayerReturnsLater) {
    StartCup();
    // Adds up the points of the whole table, so a rise shows that someone has played, no matter
    // who. While the game is closed, it can't be the player.
    const auto points = [this] {
        int sum = 0;
        for (auto& player : Cup<KingsCupEventController>().Leaderboard()->LivePlayers()) sum += player.score;
        return sum;
    };
    const int before = points();
    game->storage.Flush();
    Close();
    // The cup ends during these eight days. The opponents can't play while the game is closed, so
    // their points have to be added when it opens again.
    SetClock((app.clock.UtcNow() + Base::TimeSpan::FromDays(8)));
    Open();
    ASSERT_EQ(Cup<KingsCupEventController>().State(), CupState::Completed);
    EXPECT_GT(points(), before);
    Open();
    EXPECT_GT(Cup<KingsCupEventController>().PlayerPlace(), 0) << "the place must be kept until the prize is taken";
}

TEST_F(Cups, OpponentsPlayInACupThatStartedAtOtherTimes) {
    const int hour = CashCupFeatureConfig::Instance()->Times.front().EventStartHour;
    SetClock(DateTime(2026, 12, 24, hour) + Base::TimeSpan::FromHours(1)); // a Thursday
    StartCup();
    const auto points = [this] {
        int sum = 0;
        for (auto& player : Cup<CashCupFeatureController>().Leaderboard()->LivePlayers()) sum += player.score;
        return sum;
    };
    const int before = points();
    // This cup runs longer than the config says, so it is still going on when the cup of the next
    // Thursday would begin. The opponents must have played on since the start of their own cup;
    // reckoned from the latest date in the config, only five minutes would have passed.
    Save<CashCupSave>().EndTime = DateTime(2027, 1, 1, 12);
    game->storage.Flush();
    Close();
    // By its config, the next cup would begin now
    SetClock(DateTime(2026, 12, 31, hour) + Base::TimeSpan::FromMinutes(5));
    Open();
    ASSERT_EQ(Cup<CashCupFeatureController>().State(), CupState::InProgress);
    EXPECT_GT(points(), before);
}

TEST_F(Cups, EachCashCupInvitesOnce) {
    SetClock(DateTime(2026, 12, 24, 18)); // a Thursday
    // Passing a week is part of the loop's step, so week two begins on the next Thursday. Unlike
    // the Kings cup, which invites again until a level is won, this one asks once per cup.
    for (int week = 1; week <= 2; ++week, PassDays(7))
        for (const bool isFirstVisit : {true, false}) {
            ComeHome();
            EXPECT_EQ(game->ui.FindActiveFrame("CashCupStartWindow") != nullptr, isFirstVisit) << "week " << week;
            CloseWindows();
        }
}

TEST_F(Cups, SomeoneIsAlwaysBetterAtTheEndOfTheCashCup) {
    SetClock(DateTime(2026, 12, 24, 18));
    StartCup();
    auto& cup = Cup<CashCupFeatureController>();
    ASSERT_EQ(cup.State(), CupState::InProgress);
    EXPECT_GT(cup.PlayerPlace(), 1) << "the player must not begin in the first place";
    cup.Leaderboard()->SubmitPlayerScore(10'000);
    // The 5 stands for the points just won, so this is the table after a level, where the player
    // may be first. The plain table opened below brings someone else to the top, which is why the
    // place is 2 at the end.
    cup.ShowLeaderboardWindow({}, 5);
    Play(1);
    EXPECT_EQ(cup.PlayerPlace(), 1) << "the player must be first after the level";
    CloseWindows();
    cup.ShowLeaderboardWindow();
    Play(1);
    const Engine::SceneObject& table = game->ui.Windows->Served()->Object();
    std::set<int> explained;
    for (const auto* row : table.GetAllBelow<LeaderboardPlayerInfoControl>())
        if (row->Prize() && row->Prize()->Get<PrizeView>()->Explain()) explained.insert(row->ShownPlace());
    EXPECT_TRUE(explained.contains(1)) << "the first prize must have an explanation";
    EXPECT_TRUE(explained.contains(4)) << "the prize of the others must have an explanation";
    CloseWindows();
    game->storage.Flush();
    Open();
    EXPECT_EQ(Cup<CashCupFeatureController>().State(), CupState::InProgress) << "the cup must be in the save";
    PassDays(4);
    Play(2);
    EXPECT_EQ(Cup<CashCupFeatureController>().State(), CupState::Completed);
    EXPECT_EQ(Cup<CashCupFeatureController>().PlayerPlace(), 2);
}

/// After the last level, the player plays rounds of former levels.
struct Rounds : Cups {
    // Levels are counted from 1, so the size of the chain is also the number of its last level.
    // With 40 levels, level 41 is the first that doesn't exist, and there the rounds take over.
    const int lastLevel = static_cast<int>(game->levels.Levels().TryGetChain("test")->Levels().size());
    // Bound once when the fixture is built, after the base class has set up the game. A test that
    // opens the game again must not use it afterwards, but call Cup() instead.
    EndContentEventController& rounds = Cup<EndContentEventController>();

    Rounds() {
        game->progress.SetLevelNumber(lastLevel + 1);
        // The level number was changed directly, so the features are asked to check again whether
        // they can start. The visit home then shows the button of the rounds.
        game->features.TryActivate([] {});
        Play(0.5);
        GoHome();
    }
    void GoToTheGate() {
        CloseWindows();
        Touch("EndContentButton");
        Play(1);
    }
    // Confirms at the gate, which is the step that really starts the rounds. A failed ASSERT
    // leaves only this helper; the test that called it goes on.
    void Begin() {
        GoToTheGate();
        Touch("playButton");
        Play(3);
        ASSERT_EQ(rounds.State(), CupState::InProgress);
    }
};

TEST_F(Rounds, StartWhenThePlayerConfirms) {
    EXPECT_TRUE(game->campaign.LevelUid(lastLevel + 1).empty());
    // This window only explains the rounds. It has a playButton like the gate, so the same touch
    // is tried at both places, and only the one at the gate may start them.
    rounds.ShowStartWindow();
    Play(1);
    Touch("playButton");
    Play(1);
    EXPECT_EQ(rounds.State(), CupState::Rest) << "the window about the rounds must not start them";
    GoToTheGate();
    EXPECT_EQ(rounds.State(), CupState::Rest) << "the rounds must not begin before the player confirms";
    app.web.SetReachability(Engine::Reachability::None);
    Touch("playButton");
    Play(3);
    EXPECT_EQ(rounds.State(), CupState::Rest) << "without a network the rounds must not begin";
    EXPECT_FALSE(game->ui.Windows->Served());
    app.web.SetReachability(Engine::Reachability::Local);
    Play(2);
    GoToTheGate();
    int begun = 0;
    const auto listening =
        game->analytics.Sent.Subscribe([&](auto& name, auto&) { begun += name == "event_grand_start"; });
    Touch("playButton");
    TryTouch("playButton");
    EXPECT_EQ(begun, 1);
    Play(3);
    EXPECT_EQ(rounds.State(), CupState::InProgress);
    Open();
    EXPECT_FALSE(game->campaign.CurrentLevelUid().empty()) << "after a restart there must be a level to play";
}

TEST_F(Rounds, AreNotSaidToBringStars) {
    // On the last level stars can still be earned, so the window gives the usual hint. One level
    // further, rounds have replaced the levels and pay no stars, so it speaks of the contest.
    for (const auto& [level, hint] : {std::pair(lastLevel, "earnstars.hint"), {lastLevel + 1, "earnstars.contest"}}) {
        game->progress.SetLevelNumber(level);
        CloseWindows();
        Press(game->CurrentHome->Screen()->StarsCounter().Object());
        Play(1);
        const BaseFrame* window = game->ui.FindActiveFrame("EarnStarsWindow");
        ASSERT_TRUE(window);
        EXPECT_EQ(window->Object().FindChild("Panel")->FindChild("Text")->Get<Engine::Text>()->GetText(),
                  Engine::Translate(hint));
    }
}

TEST_F(Rounds, DoNotStartIfAnotherWindowReplacesTheGate) {
    CloseWindows();
    Touch("EndContentButton");
    game->ui.Windows->Show("ProjectComingSoonWindow");
    Play(1);
    EXPECT_EQ(rounds.State(), CupState::Rest);
}

TEST_F(Rounds, PlayerCanStillVisitTheRoom) {
    Begin();
    // The gate stands in front of the room. So the player is in the room if there is no gate, or
    // if it isn't active.
    const auto isInRoom = [this] {
        const auto* gate = app.scenes.Find<RoomManager>()->Curtains()->EndContentStartWindowGate();
        return !gate || !gate->IsActive();
    };
    EXPECT_FALSE(isInRoom());
    game->CurrentHome->Screen()->OnTasksPressed.Raise();
    EXPECT_TRUE(isInRoom()) << "the tasks must lead into the room";
    const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("EndContentButton");
    for (const char* part : {"Title", "Glow"}) EXPECT_TRUE(button->FindDescendant(part)->IsLive()) << part;
    for (const char* part : {"Rank", "Timer"})
        EXPECT_FALSE(button->FindDescendant(part)->IsLive())
            << part << " must be hidden, since it is shown beside the room already";
    Play(1);
    CloseWindows(); // the tasks
    Touch("EndContentButton");
    EXPECT_FALSE(isInRoom());
    game->CurrentHome->Screen()->ComingSoonPressed.Raise();
    EXPECT_TRUE(isInRoom());
    Play(0.5);
    EXPECT_TRUE(game->ui.FindActiveFrame("ProjectComingSoonWindow"));
    game->ui.Windows->Hide();
    while (game->meta.Quests().Completed().size() < 2) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    Play(0.5);
    game->ui.OnBackButtonPressed.Raise();
    Play(0.5);
    EXPECT_TRUE(game->ui.FindActiveFrame("QuitGameWindow")) << "the button must lead back to the rounds";
    game->ui.Windows->Hide();
    StartLevel(*game);
    EXPECT_FALSE(isInRoom()) << "after a level the player must be at the rounds again";
    std::vector<bool> comesToRoom;
    // Looks for the room at the moment the fade-out is complete, not after the visit. A check at
    // the end would miss a short glimpse. The list must hold a single false, so it also proves
    // that home was entered just once.
    const auto listening = game->states.GameStateChangedFadeOutCompleted.Subscribe([&](auto, GameState to) {
        if (to == GameState::Design) comesToRoom.push_back(isInRoom());
    });
    ComeHome();
    EXPECT_THAT(comesToRoom, testing::ElementsAre(false)) << "the player must not see the room before the rounds";
}

TEST_F(Rounds, PrizesInTheRoomFlyToACounterOnTheScreen) {
    Begin();
    game->CurrentHome->Screen()->OnTasksPressed.Raise(); // hides the counters of the home screen
    Play(1);
    CloseWindows();
    const std::vector rewards{RewardInfo::HardCurrency(150)};
    game->rewards.ApplyRewards(rewards, "gift", false);
    RewardsWindow::Open(*game, {"room.reward", rewards});
    bool isCounted = false;
    // Waits up to ten seconds in steps of 0.1. Each tenth step touches the middle of the screen,
    // to move the window on. A counter is accepted only if at the same moment it shows the full
    // balance, its canvas is shown and it has a place on the screen, because a hidden counter may
    // have the right number, too.
    for (int i = 0; i < 100 && !isCounted; ++i) {
        Play(0.1);
        if (i % 10 == 9) TouchAt(app.screen.Size() / 2.0f);
        for (const auto* counter : app.scenes.FindAll<MetaScreenStatisticsContainer>())
            isCounted |= counter->Count() == game->currencies.GetHardCurrency() &&
                         counter->Object().GetAbove<Engine::Canvas>()->IsShown() &&
                         Engine::Hand::PlaceOf(counter->Object());
    }
    EXPECT_TRUE(isCounted);
}

TEST_F(Rounds, OtherTabsCanBeLeftAfterAVisitToTheRoom) {
    Begin();
    game->CurrentHome->Screen()->OnTasksPressed.Raise();
    Play(0.5);
    CloseWindows();
    game->ui.Tabs->ShowTab("BankScreen"); // as buttons of events do
    Play(1);
    Touch("Home");
    EXPECT_EQ(game->ui.Tabs->Served(), game->CurrentHome->Screen());
}

/// The coins of the last level arrive before the contest shows its news.
TEST_F(Rounds, ReplaceTheNextLevelAsSoonAsThePlayerIsHome) {
    CloseWindows();
    game->progress.SetLevelNumber(lastLevel);
    game->levels.LevelsChanged.Raise(); // updates the home screen
    game->states.SwitchToState(GameState::Match3);
    Play(4);
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    // Waits at most 200 * 0.3 = 60 seconds. The touches skip the celebration and what comes after
    // it, until the player is home.
    for (int i = 0; i < 200 && game->states.State() != GameState::Design; ++i) {
        TouchAt(app.screen.Size() / 2.0f);
        Play(0.3);
    }
    ASSERT_EQ(game->states.State(), GameState::Design);
    EXPECT_FALSE(game->CurrentHome->Screen()->LevelButton().Object().IsLive()) << "there is no other level";
    EXPECT_TRUE(app.scenes.FindObject("EndContentButton"));
}

TEST_F(Rounds, NewLevelsComeFirst) {
    CloseWindows();
    game->progress.SetLevelNumber(lastLevel); // as if the next one had just been published
    game->levels.LevelsChanged.Raise();
    EXPECT_TRUE(game->CurrentHome->Screen()->LevelButton().Object().IsLive());
}

TEST_F(Rounds, CanBePlayedWithAnUnknownPlaceOrWithoutAPig) {
    auto& gate = Changeable<EndContentEventConfig>().endContentStartWindowGate;
    const auto canPlay = [this] { return game->CurrentHome->Screen()->LevelButton().Object().IsLive(); };
    // Nothing can be loaded from this path. The rounds must work without a gate: the level button
    // appears, and going into the room still hides it.
    gate = "features/cups/PlaceOfTheNextVersion";
    Begin();
    EXPECT_TRUE(canPlay());
    game->CurrentHome->Screen()->OnTasksPressed.Raise();
    EXPECT_FALSE(canPlay()) << "rounds must not start while the player is in the room";
    // From the next visit on, another object serves as the gate. The test makes sure that it has
    // been loaded, and that rounds can be played and counted with it.
    gate = "rooms/Stars";
    Play(1);
    CloseWindows(); // the tasks
    Touch("EndContentButton");
    EXPECT_TRUE(canPlay());
    ASSERT_TRUE(app.scenes.Find<RoomManager>()->Curtains()->EndContentStartWindowGate());
    WinLevel();
    EXPECT_EQ(rounds.Leaderboard()->GetPlayer().score, 1);
    EXPECT_TRUE(canPlay());
}

TEST_F(Rounds, ArePlayedForKeysUntilTheTimeIsOver) {
    std::string sentEvents;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, auto&) {
        if (name.starts_with("event_grand_")) sentEvents += name.substr(12) + ' ';
    });
    Begin();
    StartLevel(*game);
    std::set<std::string> levels;
    // Thirty numbers give 29 names, because one level occurs twice. Round 31 begins again with the
    // level of round 1.
    for (int round = 1; round <= 30; ++round) levels.insert(game->campaign.LevelUid(round));
    EXPECT_EQ(levels.size(), 29u) << "30 rounds must use 29 levels, the last one is the first again";
    EXPECT_EQ(game->campaign.LevelUid(31), game->campaign.LevelUid(1));
    CloseWindows();
    const int stars = game->currencies.GetSoftCurrency();
    WinLevel();
    EXPECT_EQ(game->currencies.GetSoftCurrency(), stars) << "a round must pay no stars";
    EXPECT_EQ(rounds.Leaderboard()->GetPlayer().score, 1);
    // The rounds have a counter of their own. After one round it stands at 2, while the number of
    // the ordinary level stays where it was, so new levels can follow later.
    EXPECT_EQ(game->progress.GetActiveBranchLevelNumber(), 2);
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), lastLevel + 1);
    rounds.ShowLeaderboardWindow();
    Play(1);
    const Engine::SceneObject& standings = game->ui.Windows->Served()->Object();
    EXPECT_FALSE(standings.FindDescendant("Info")->IsActive())
        << "the button for the rules must be hidden during the rounds";
    const int firstPrize = EndContentEventConfig::Instance()->RewardsByPlace.front().RewardInfos.front().Amount;
    EXPECT_EQ(std::ranges::count(standings.GetAllBelow<Engine::Text>(), std::to_string(firstPrize),
                                 [](const Engine::Text* text) { return text->GetText(); }),
              1)
        << "a row must not show its prize twice";
    CloseWindows();
    PassDays(7);
    rounds.CompleteMatch3(true, 1);
    EXPECT_EQ(rounds.State(), CupState::Completed);
    EXPECT_EQ(rounds.Leaderboard()->GetPlayer().score, 1) << "a round after the end must not count";
    EXPECT_FALSE(game->CurrentHome->Screen()
                     ->Object()
                     .FindDescendant("EndContentWidget(Clone)")
                     ->FindDescendant("Badge")
                     ->IsActive());
    rounds.ShowLeaderboardWindow();
    Play(0.4);
    const auto* table = Window<LeaderboardWindow>("EndContentLeaderBoardWindow");
    ASSERT_TRUE(table);
    app.web.SetReachability(Engine::Reachability::None);
    TouchBeside(*table);
    Play(1);
    EXPECT_EQ(rounds.State(), CupState::Rest) << "the prize must be paid without a network, too";
    EXPECT_EQ(sentEvents, "start score finish score get ") << "wrong analytics events";
}

/// The end of the rounds updates the home screen.
TEST_F(Rounds, PrizeIsCountedOnlyWhenItLands) {
    Begin();
    WinLevel();
    rounds.EndAtPlace_Cheats(2);
    rounds.ShowLeaderboardWindow();
    Play(1);
    const auto& counter = *RewardTarget::Find(RewardInfo::HardCurrency(1))->Counter();
    const int coins = game->currencies.GetHardCurrency();
    ASSERT_EQ(counter.Count(), coins);
    TouchBeside(*Window<LeaderboardWindow>("EndContentLeaderBoardWindow"));
    // For two seconds, 40 * 0.05, the counter must keep the old number, although the prize is in
    // the balance at the end. An update of the home screen that copies the balance would show the
    // coins before they land.
    for (int frame = 0; frame < 40; ++frame) {
        Play(0.05);
        EXPECT_EQ(counter.Count(), coins);
    }
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
}

TEST_F(Rounds, BringOtherLevelsInTheNextWeeks) {
    std::set<std::string> chains;
    const int weeks = EndContentEventConfig::Instance()->ChainsCount;
    for (int week = 0; week < weeks; ++week) {
        Begin();
        std::set<std::string> levels;
        for (int round = 1; round <= 30; ++round) levels.insert(game->campaign.LevelUid(round));
        EXPECT_EQ(levels.size(), 29u) << "week " << week;
        // The part of the id before the slash names the chain: a/7 belongs to a. One level is
        // enough, as a week uses one chain.
        chains.insert(levels.begin()->substr(0, levels.begin()->find('/')));
        PassDays(7);
        Play(2);
        // The prize must be taken, or the rounds would stay Completed and could not begin in the
        // next week.
        rounds.ShowLeaderboardWindow();
        Play(1);
        TouchBeside(*Window<LeaderboardWindow>("EndContentLeaderBoardWindow"));
        Play(1);
        ASSERT_EQ(rounds.State(), CupState::Rest);
        GoHome();
    }
    EXPECT_GE(weeks, 3);
    EXPECT_EQ(std::ssize(chains), weeks);
}

/// The player is in a round when the time of the contest is over, or soon before.
struct LastRound : Rounds {
    static constexpr const char* VictoryWindow = "VictoryPanel(Clone)";

    LastRound() {
        Begin();
        game->states.SwitchToState(GameState::Match3);
        Play(4);
    }
    // Moves the clock past the end, since the rounds last less than a week. The tests decide at
    // which point of a round to call it, and this order makes the difference between them.
    void LetTimeEnd() { PassDays(7); }
    /// Wins or loses the round. Skips the celebration, or declines the offer of more moves.
    void End(bool isWon) {
        game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(isWon));
        Play(3);
        // A lost round first offers more moves, and closeButton declines them. There is no
        // celebration to wait for, so the helper is done.
        if (!isWon) return Press("closeButton");
        Press("backButton");
        // Waits up to 30 seconds and stops at the window of the victory. If it doesn't come, the
        // loop ends without an error and the test's own checks have to notice it.
        for (int i = 0; i < 30 && !IsShown(VictoryWindow); ++i) Play(1); // the celebration
    }
    bool IsShown(const char* name) { return app.scenes.FindObject(name) != nullptr; }
    // Hides the Press of the base class, which takes an object, so that one is called with its
    // full name. The check comes first, because a missing button would be a null pointer in the
    // next line.
    void Press(const char* button) {
        ASSERT_TRUE(IsShown(button)) << button;
        PlayerWithFingers::Press(*app.scenes.FindObject(button));
        Play(5);
    }
    /// Waits up to ten seconds. Returns whether the player is home then.
    bool WaitForHome() {
        for (int i = 0; i < 10 && game->states.State() != GameState::Design; ++i) Play(1);
        return game->states.State() == GameState::Design;
    }
};

TEST_F(LastRound, LeadsHomeIfItIsWonTooLate) {
    LetTimeEnd();
    End(true);
    EXPECT_TRUE(IsShown("Bloom")) << "the window must not show a key, because the round has brought none";
    EXPECT_FALSE(IsShown("playNextLevelButton"));
    PlayerWithFingers::Press(*app.scenes.FindObject(VictoryWindow)->FindDescendant("Background"));
    EXPECT_TRUE(WaitForHome());
    EXPECT_TRUE(IsShown("EndContentButton")) << "the home screen must not offer another round";
}

TEST_F(LastRound, LeadsHomeIfItIsLostTooLate) {
    LetTimeEnd();
    End(false);
    EXPECT_TRUE(WaitForHome()) << "another try would bring nothing";
}

TEST_F(LastRound, IsNotFollowedByAnotherAfterTheTime) {
    End(true);
    EXPECT_FALSE(IsShown("Bloom")) << "the window must show a key";
    Press("playNextLevelButton");
    // The order is the point here: the round is won in time, and the window for the next one is
    // already open when the time ends. Its button must lead home instead of into another round.
    LetTimeEnd();
    Press("playButton");
    EXPECT_TRUE(WaitForHome());
}

TEST_F(LastRound, CannotBeTriedAgainAfterTheTime) {
    End(false);
    LetTimeEnd();
    Press("playButton");
    EXPECT_TRUE(WaitForHome());
}

TEST_F(LastRound, Pictures) {
    TakePictures({{"over", [this] { LetTimeEnd(); }},
                  {"win", [this] { End(true); }},
                  {"lose", [this] {
                       // Sends the command directly instead of calling End(false), which would
                       // decline the offer of more moves before the picture is taken.
                       game->levels.CurrentGame()->Action(
                           std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(false));
                   }}});
}

TEST_F(Rounds, CannotBeginAfterTheTime) {
    Begin();
    StartLevel(*game);
    Play(1);
    PassDays(7);
    Play(2);
    // The window was opened before the time ended. It may have closed since, so this touch is
    // allowed to miss; in both cases no round may begin.
    TryTouch("playButton");
    Play(4);
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(Cups, DevelopersCanEndThemAtAnyPlace) {
    ComeHome();
    CloseWindows();
    auto& cup = Cup<KingsCupEventController>();
    for (const int place : {2, 7, 50}) {
        cup.ForceStart();
        ASSERT_EQ(cup.State(), CupState::InProgress);
        cup.AddScore_Cheats(20);
        cup.EndAtPlace_Cheats(place);
        EXPECT_EQ(cup.State(), CupState::Completed);
        EXPECT_EQ(cup.PlayerPlace(), place);
        cup.Reset_ByCheats();
        CloseWindows();
    }
    auto& rounds = Cup<EndContentEventController>();
    const int startLevel = rounds.GetStartLevel();
    rounds.SetStartLevel(5);
    Open();
    EXPECT_EQ(Cup<EndContentEventController>().GetStartLevel(), 5) << "the level must be in the save";
    // 0 removes the developer's choice, and the usual start level counts again. The new game has
    // just read the 5 from the save, so this also shows that a saved choice can be taken back.
    Cup<EndContentEventController>().SetStartLevel(0);
    EXPECT_EQ(Cup<EndContentEventController>().GetStartLevel(), startLevel);
}

TEST_F(Cups, LeaderboardShowsHowALevelMovesThePlayerUp) {
    SetClock(DateTime(2026, 12, 24, 18));
    StartCup();
    auto& cup = Cup<CashCupFeatureController>();
    bool isOver = false;
    cup.ShowLeaderboardWindow([&] { isOver = true; }, 7);
    Play(1);
    ASSERT_TRUE(Window<LeaderboardWindow>("CashCupLeaderboardsWindow"));
    const auto rows = game->ui.Windows->Served()->Object().GetAllBelow<LeaderboardPlayerInfoControl>();
    std::set<std::string> counted;
    // Looks every 0.05 seconds, for at most twelve seconds, and collects the different numbers in
    // the player's own row. Seven points must give at least seven numbers; a jump from the old to
    // the new score would give only two. The loop stops as soon as the window reports that it is
    // over.
    for (double time = 0; time < 12 && !isOver; time += 0.05) {
        Play(0.05);
        for (const auto* row : rows)
            if (row->Object().IsLive() && row->Object().FindChild("Own")->IsActive())
                counted.insert(row->Object().FindChild("Points")->GetBelow<Engine::Text>()->GetText());
    }
    EXPECT_GE(counted.size(), 7u) << "the points must be counted one by one";
    EXPECT_TRUE(isOver) << "the window must close by itself";
}

TEST_F(Cups, PlayerClimbsBackToAPlaceLostAtHome) {
    SetClock(DateTime(2026, 12, 24, 18));
    StartCup();
    auto& cup = Cup<CashCupFeatureController>();
    LocalLeaderboard& table = *cup.Leaderboard();
    table.SubmitPlayerScore(1000);
    // After the player has looked at the table, someone else is ahead. This makes the player
    // second, between leader and rival, which the next steps need.
    cup.ShowLeaderboardWindow();
    Play(1);
    CloseWindows();
    ASSERT_EQ(cup.PlayerPlace(), 2);
    const std::string leader = table.LivePlayers()[0].userId, rival = table.LivePlayers()[2].userId;
    // Sets a score relative to the player's current one, so the order is certain whatever the
    // opponents have won. With 1000 points for the player, the leader gets 1100 and the rival
    // 1001, which pushes the player to place 3.
    const auto setLead = [&](const std::string& id, int points) {
        table.SetScore(id, table.GetPlayer().score + points);
    };
    setLead(leader, 100);
    setLead(rival, 1);
    ASSERT_EQ(cup.PlayerPlace(), 3);
    // The level brings 2 points, so 1002 against 1001 is place 2 again. The next line sets the
    // rival to 1001 once more, in case they have played on.
    cup.CompleteMatch3(true, 2);
    setLead(rival, -1); // whatever the opponents have won in the meantime
    ASSERT_EQ(cup.PlayerPlace(), 2);
    cup.CheckExtraStep({});
    Play(1);
    std::map<std::string, int> places;
    // Reads the table one second after it opens, at the start of the climb. It must still show the
    // order from before the level: the rival second, the player third.
    for (const auto* row : game->ui.Windows->Served()->Object().GetAllBelow<LeaderboardPlayerInfoControl>())
        places[row->UserId()] = row->ShownPlace();
    EXPECT_EQ(places[rival], 2) << "the player does not have the new points yet";
    EXPECT_EQ(places[LocalLeaderboard::PlayerId()], 3);
}

TEST_F(Cups, CoinsForTakingPartArePaidOnce) {
    SetClock(DateTime(2026, 12, 24, 18));
    Configure<CashCupFeatureConfig>(
        R"({"StartEventRewards": {"RewardInfos": [{"Type": "Currency", "Subtype": "Hard", "Amount": 50}]}})");
    ComeHome();
    CloseWindows();
    const auto& counter =
        *game->CurrentHome->Screen()->Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>();
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    ASSERT_EQ(Cup<CashCupFeatureController>().State(), CupState::InProgress);
    game->CurrentHome->Enter(GameState::Match3);
    // Notes each change of the counter. If coins were shown and taken back, the list would go
    // down; if they were counted twice, it would end above the balance.
    std::vector<int> seen{counter.Count()};
    for (int i = 0; i < 300; ++i) {
        Play(0.1);
        if (counter.Count() != seen.back()) seen.push_back(counter.Count());
        // Every 20 steps, that is every two seconds, a touch beside a window lets the next one
        // have its turn. It may also miss, when no window is open.
        if (i % 20 == 0) TryTouch("Dim");
    }
    EXPECT_TRUE(Save<CashCupSave>().StartRewardsPresented);
    EXPECT_EQ(seen.back(), game->currencies.GetHardCurrency());
    EXPECT_TRUE(std::ranges::is_sorted(seen)) << testing::PrintToString(seen);
}

TEST_F(Cups, RowsSlideToTheirNewPlaces) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    cup.AddScore_Cheats(20);
    cup.ShowLeaderboardWindow();
    Play(1);
    auto& list = *Window<LeaderboardWindow>("KingsCupLeaderBoardWindow")->Object().GetBelow<LeaderboardList>();
    std::map<std::string, const LeaderboardPlayerInfoControl*> rows;
    for (const auto* row : list.Object().GetAllBelow<LeaderboardPlayerInfoControl>(Engine::Inactive::Too))
        rows[row->UserId()] = row;
    const auto& playerRow = *rows.at(LocalLeaderboard::PlayerId());
    const int place = cup.PlayerPlace();
    const auto height = [&] { return playerRow.Object().Rectangle()->AnchoredPosition().y; };
    const float finalHeight = height();
    // Shows the player four places lower than now and lets the row climb. With place 3, it starts
    // at 7. After 0.4 seconds it has the old number and lies below its goal; after 0.6 seconds the
    // number has changed.
    list.SwitchPosition(place + 4);
    Play(0.4);
    EXPECT_EQ(playerRow.ShownPlace(), place + 4);
    EXPECT_LT(height(), finalHeight);
    Play(0.2);
    EXPECT_EQ(playerRow.ShownPlace(), place) << "all rows must have their new numbers at once";
    list.Fill(cup.Leaderboard()->GetLeaderboard(0, 100), {}, nullptr);
    EXPECT_EQ(height(), finalHeight);
}

TEST(AnimationCurves, KeepTheirValueAfterTheLastKey) {
    // The 20 keys lie 1/20 apart, so the last one is at 0.95, and its value holds until 1. For
    // InCirc this is 1 - sqrt(1 - 0.95 * 0.95) = 0.688, and for OutBack 1.004. A further key at 1
    // would give 1 for both curves.
    EXPECT_NEAR(AnimationCurveFiller::Get(Engine::Ease::InCirc, 20).At(1), 0.688, 0.001);
    EXPECT_NEAR(AnimationCurveFiller::Get(Engine::Ease::OutBack, 20).At(1), 1.004, 0.001);
}

TEST_F(Cups, Pictures) {
    TakePictures({{"friday", [this] { SetClock(DateTime(2026, 12, 25, 9)); }},
                  {"enter", [this] { ComeHome(); }},
                  {"win", [this] { WinLevel(); }},
                  {"gohome", [this] { GoHome(); }},
                  {"kings", [this] { Cup<KingsCupEventController>().ShowLeaderboardWindow(); }},
                  {"fifth",
                   [this] {
                       StartCup();
                       Cup<KingsCupEventController>().EndAtPlace_Cheats(5);
                   }},
                  {"thirtieth", // without a prize
                   [this] {
                       StartCup();
                       Cup<KingsCupEventController>().EndAtPlace_Cheats(30);
                   }},
                  {"cash", [this] { Cup<CashCupFeatureController>().ShowLeaderboardWindow(); }},
                  {"climb", [this] { Cup<CashCupFeatureController>().ShowLeaderboardWindow({}, 4); }},
                  {"rise", [this] { Cup<CashCupFeatureController>().ShowDebugMatch3Flow(9, 4, 3); }},
                  {"lead", [this] { Cup<CashCupFeatureController>().ShowDebugMatch3Flow(3, 1, 1); }},
                  {"double", [this] { game->multiplier.StartOrExtendMultiplierMode(Base::TimeSpan::FromHours(1)); }},
                  {"gate", [this] { Touch("EndContentButton"); }},
                  {"begin", [this] { Touch("playButton"); }},
                  {"keys", [this] { Cup<EndContentEventController>().ShowLeaderboardWindow(); }},
                  {"last",
                   [this] {
                       game->progress.SetLevelNumber(
                           static_cast<int>(game->levels.Levels().TryGetChain("test")->Levels().size()) + 1);
                       game->features.TryActivate([] {});
                   }},
                  {"grand", [this] { Cup<EndContentEventController>().ShowStartWindow(); }},
                  {"cashinfo", [this] { Cup<CashCupFeatureController>().ShowStartWindow(); }},
                  {"points", [this] {
                       for (CupController* cup : std::initializer_list<CupController*>{
                                &Cup<KingsCupEventController>(), &Cup<CashCupFeatureController>()})
                           if (cup->Leaderboard()) cup->Leaderboard()->SubmitPlayerScore(30);
                   }}});
}

TEST_F(Cups, AllPlayersStartTheNextCupWithoutPoints) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    cup.Leaderboard()->SubmitPlayerScore(10'000);
    PassDays(4);
    Play(2);
    cup.ShowLeaderboardWindow();
    Play(1);
    Touch("Claim");
    Play(1);
    ASSERT_EQ(cup.State(), CupState::Rest);
    CloseWindows();
    PassDays(3);
    StartCup();
    ASSERT_EQ(cup.State(), CupState::InProgress);
    EXPECT_LT(cup.Leaderboard()->GetPlayer().score, 100);
}

TEST_F(Cups, DoubledLevelCountsTwice) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    game->multiplier.StartOrExtendMultiplierMode(Base::TimeSpan::FromHours(1));
    const int before = cup.Leaderboard()->GetPlayer().score;
    cup.CompleteMatch3(true, game->levelRewards.PointsFactor(0));
    EXPECT_EQ(cup.Leaderboard()->GetPlayer().score, before + 2);
}

TEST_F(Cups, LastPlaceWithAPrizeIsPaid) {
    ComeHome();
    CloseWindows();
    auto& cup = Cup<KingsCupEventController>();
    cup.ForceStart();
    cup.AddScore_Cheats(20);
    // The list has one entry per place, so its size is the last place that gets a prize. With 10
    // entries this is place 10.
    cup.EndAtPlace_Cheats(static_cast<int>(KingsCupEventConfig::Instance()->RewardsByPlace.size()));
    int paid = 0;
    const auto paying =
        game->consumables.Changed.Subscribe([&](auto& change) { paid += change.Reason == "kings_cup_completed"; });
    cup.ShowLeaderboardWindow();
    Play(1);
    Touch("Claim");
    Play(2);
    EXPECT_GT(paid, 0);
    EXPECT_TRUE(game->ui.FindActiveFrame("KingsCupRewardWindow"));
    EXPECT_FALSE(game->ui.FindActiveFrame("KingsCupLeaderBoardWindow")) << "the table must not return after the prize";
}

TEST_F(Cups, EndShowsThePlaceAndOneButton) {
    ComeHome();
    CloseWindows();
    auto& cup = Cup<KingsCupEventController>();
    // Place 2 has a prize and place 30 has none. The glow and the text of the button differ, but
    // in both cases the same button must lead the cup to Rest.
    for (const auto& [place, text] : {std::pair(2, "buyboosterswindow.claim"), {30, "common.exit"}}) {
        cup.ForceStart();
        cup.AddScore_Cheats(20);
        cup.EndAtPlace_Cheats(place);
        const auto* widget = game->CurrentHome->Screen()->Object().FindDescendant("KingsCupWidget(Clone)");
        EXPECT_EQ(widget->FindChild("Calling")->IsActive(), cup.HasPrize(place)) << "only a prize may glow";
        cup.ShowLeaderboardWindow();
        Play(1.5);
        const auto& table = Window<LeaderboardWindow>("KingsCupLeaderBoardWindow")->Object();
        EXPECT_EQ(TextOf(table, "Place"), "#" + std::to_string(place));
        EXPECT_EQ(TextOf(table, "Claim"), Engine::Translate(text));
        PressBack();
        for (const char* button : {"closeButton", "Info"})
            EXPECT_FALSE(table.FindDescendant(button)->IsActive()) << button;
        EXPECT_TRUE(table.IsActive());
        Press(*table.FindDescendant("Claim"));
        Play(1);
        EXPECT_EQ(cup.State(), CupState::Rest) << place;
        AcceptAll();
        CloseWindows();
    }
}

TEST_F(Cups, PrizeCanBeTakenLaterAndOffline) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    cup.EndAtPlace_Cheats(2);
    cup.ShowLeaderboardWindow();
    Play(1.5);
    ASSERT_TRUE(Window<LeaderboardWindow>("KingsCupLeaderBoardWindow"));
    TouchBeside(*game->ui.Windows->Served());
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("KingsCupLeaderBoardWindow"));
    EXPECT_EQ(cup.State(), CupState::Completed);

    const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("KingsCupWidget(Clone)");
    cup.ShowLeaderboardWindow();
    Play(1.5);
    app.web.SetReachability(Engine::Reachability::None);
    Play(1.5);
    // Without a network the button closes the table but leaves the cup Completed. The widget is
    // hidden meanwhile and returns with the network, so the prize is still waiting for the player.
    Touch("Claim");
    Play(1.5);
    EXPECT_FALSE(game->ui.FindActiveFrame("KingsCupLeaderBoardWindow"));
    EXPECT_EQ(cup.State(), CupState::Completed);
    EXPECT_FALSE(button->IsActive());
    app.web.SetReachability(Engine::Reachability::Local);
    Play(1.5);
    EXPECT_TRUE(button->IsActive());
}

/// A level that the player wins before the invitation would not count.
TEST_F(Cups, NextCupIsAnnouncedAfterALatePrize) {
    StartCup();
    // A whole week later it is Monday again. The next cup could begin, but the prize of the old
    // one is still waiting and comes first.
    PassDays(7);
    GoHome();
    CloseWindows();
    auto& cup = Cup<KingsCupEventController>();
    ASSERT_EQ(cup.State(), CupState::Completed);
    const auto& button = *game->CurrentHome->Screen()->Object().FindDescendant("KingsCupWidget(Clone)");
    const auto& badge = *button.FindDescendant("Badge");
    EXPECT_TRUE(badge.IsActive());
    Touch("KingsCupWidget");
    Play(1.5);
    EXPECT_FALSE(badge.IsActive()) << "the badge must disappear when the player opens the table";
    Touch("Claim");
    Play(1);
    ASSERT_EQ(cup.State(), CupState::Rest);
    // The return of the network also brings back the widget of a finished cup. With the cup at
    // rest, the widget must stay hidden in both cases.
    for (const auto network : {Engine::Reachability::None, Engine::Reachability::Local}) {
        app.web.SetReachability(network);
        Play(1.5);
        EXPECT_FALSE(button.IsActive());
    }
    AcceptAll();
    CloseWindows();
    GoHome();
    EXPECT_TRUE(game->ui.FindActiveFrame("KingsCupStartWindow"));
    EXPECT_TRUE(badge.IsLive());
}

TEST_F(Cups, DevelopersCanWatchAClimbWithoutALimit) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    for (const bool isOver : {false, true}) {
        if (isOver) cup.EndAtPlace_Cheats(3);
        cup.ShowDebugMatch3Flow(20, 10, 5);
        // Fifteen seconds are enough for the climb to end. The table must still be open then,
        // unlike after a real level, where it closes by itself.
        Play(15);
        const auto* table = Window<LeaderboardWindow>("KingsCupLeaderBoardWindow");
        ASSERT_TRUE(table);
        EXPECT_FALSE(table->Object().FindDescendant("Claim")->IsActive())
            << "a table that developers look at must have no button for the prize";
        Touch("closeButton");
        Play(1);
        EXPECT_FALSE(table->IsActive()) << "the cross must close the table " << (isOver ? "after" : "during")
                                        << " the cup";
    }
}

TEST_F(Cups, EndIsShownWhileTheRulesAreOpen) {
    StartCup();
    auto& cup = Cup<KingsCupEventController>();
    cup.ShowLeaderboardWindow();
    Play(1);
    Touch("Info");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("KingsCupStartWindow"));
    PassDays(4);
    Play(2);
    ASSERT_EQ(cup.State(), CupState::Completed);
    // The cup has ended while the rules covered the table. Claim can be touched only if the rules
    // have made way for the result, so this touch checks that, too.
    Touch("Claim");
    Play(1);
    EXPECT_EQ(cup.State(), CupState::Rest);
}

} // namespace
