/*
 * Plays the regatta and the balloon race in a running test game and checks who wins, what is paid
 * and which windows come up. A typical test brings the player home with StartRace, writes the
 * standings directly into the race's table with SetScores, and then lets levels, time, network
 * changes or touches act on the controllers and the RaceScreen. Play advances the game by seconds,
 * so the waits depend on the lengths of the animations. The clock matters as much as the scores:
 * the regatta is begun on Monday, the balloon race on Friday, and the first must be finished
 * before the second can start.
 */
#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/input/Hand.h"
#include "engine/net/Web.h"
#include "engine/window/Screen.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/races/RaceScreen.h"
#include "features/regatta/Regatta.h"
#include "match3/session/BrixMetaGame.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaScreen.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameState.h"
#include "ui/widgets/Tooltips.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

// Both days lie in the same week, at nine o'clock. Moving the clock from the first to the second
// goes from the time of the regatta to that of the balloon race.
const DateTime Monday(2026, 12, 21, 9), Friday(2026, 12, 25, 9);

// Each test begins on Monday at level 60, where both races can be started. A test of the balloon
// race has to move the clock to Friday before it calls StartRace.
struct Races : PlayerWithFingers {
    Races() : PlayerWithFingers({"LeaderboardsConfig"}) {
        SetClock(Monday);
        game->progress.SetLevelNumber(60);
    }
    // Asks the current game for the controller at each call, so Regatta() and Balloons() also work
    // after Open() has started the game anew. The feature has to exist, since the result is
    // dereferenced at once.
    template <class T>
    T& Event() {
        return *game->features.FindFeature<T>();
    }
    RegattaFeatureController& Regatta() { return Event<RegattaFeatureController>(); }
    BalloonRaceFeatureController& Balloons() { return Event<BalloonRaceFeatureController>(); }

    void GoHome() {
        game->CurrentHome->Enter(GameState::Match3);
        Play(8);
    }
    void CloseWindows() {
        // Popups are hidden before windows, and the second of play lets the next one in the queue
        // appear. The limit of nine ends the loop even if closing one window keeps bringing up
        // another.
        for (int i = 0; i < 9 && (game->ui.Windows->Served() || game->ui.Popups->Served()); ++i) {
            game->ui.Popups->Served() ? game->ui.Popups->Hide() : game->ui.Windows->Hide();
            Play(1);
        }
    }
    /// Comes home and begins a race.
    void StartRace(RaceController& event) {
        // The features are activated before the player comes home, and the windows that greet the
        // player are closed before the race begins, so that a test finds only the windows it opens
        // itself.
        game->features.TryActivate([] {});
        Play(0.5);
        game->CurrentHome->Enter(GameState::Initializing);
        Play(4);
        CloseWindows();
        // A failed ASSERT leaves only this helper, not the test that called it, and it compiles
        // only in a function that returns void.
        ASSERT_TRUE(event.StartNewRace());
    }
    /// Sets the scores of all racers; the last one is the player's.
    void SetScores(const Race& race, std::vector<int> scores) {
        // Rivals take the scores in the order in which the table lists them, whatever place the
        // player has in that list. With {3, 2, 1, 0, 5} the four rivals get 3, 2, 1 and 0, and the
        // player gets 5. at() throws if there are fewer scores than racers.
        auto* table = race.Table();
        const auto racers = table->LivePlayers();
        std::size_t next = 0;
        for (const auto& racer : racers)
            if (racer.userId != LocalLeaderboard::PlayerId()) table->SetScore(racer.userId, scores.at(next++));
        table->SetScore(LocalLeaderboard::PlayerId(), scores.at(next));
    }
    // Counts exact matches only, so a racer beyond the goal isn't counted as one at the goal.
    static int CountAt(const Race& race, int score) {
        return static_cast<int>(std::ranges::count(race.Table()->LivePlayers(), score, &LeaderboardPlayerInfo::score));
    }
};

TEST_F(Races, PodiumHasThreePlaces) {
    StartRace(Regatta());
    auto race = *Regatta().ActualRace();
    const int goal = race.Rules.goal;
    // Four rivals have reached the goal, one of them even passed it by two, but there are only
    // three places. After CheckAndFreezeBots exactly three racers may stand at the goal, and the
    // player with a score of 1 stays fifth with nothing to claim.
    SetScores(race, {goal + 2, goal, goal, goal, 1});
    race.CheckAndFreezeBots();
    EXPECT_EQ(CountAt(race, goal), 3);
    EXPECT_EQ(race.PlayerRatingInfo().position, 5);
    EXPECT_TRUE(race.IsOver());
    EXPECT_FALSE(race.CanClaim());
    PlayLevel();
    EXPECT_EQ(race.PlayerRatingInfo().score, 1) << "a level after the end must not count";
}

TEST_F(Races, SoundsOfAnEventExistOnlyWithIt) {
    StartRace(Regatta());
    EXPECT_TRUE(sounds->Play("Regatta_ShipTap"));
    // Closing the game takes the event's sounds away, while the sound system itself can still be
    // asked.
    Close();
    EXPECT_FALSE(sounds->Play("Regatta_ShipTap"));
}

TEST_F(Races, WinnerOfTheRegattaTakesOneChestAndCanStartAgain) {
    StartRace(Regatta());
    const int goal = Regatta().ActualRace()->Rules.goal;
    // A rival is at the goal already and the player needs one more level. PlayLevel then makes the
    // scores equal, and the player must come second because the rival was there first.
    SetScores(*Regatta().ActualRace(), {goal, 2, 1, 0, goal - 1});
    Regatta().ActualRace()->CheckAndFreezeBots();
    // About 14 minutes pass here, so that the two racers don't reach the goal at the same moment.
    PassDays(0.01);
    PlayLevel();
    ASSERT_TRUE(Regatta().ActualRace()->CanClaim());
    EXPECT_EQ(Regatta().ActualRace()->PlayerRatingInfo().position, 2);
    // The finished race goes through a save and a new start of the game before the prize is
    // claimed, so the claim below works with loaded data.
    game->storage.Flush();
    Open();
    game->features.TryActivate([] {});
    Play(1);
    ASSERT_TRUE(Regatta().ActualRace()->CanClaim()) << "the race must be in the save";

    const int coins = game->currencies.GetHardCurrency();
    app.screen.SetSize({1536, 2048}); // a tablet
    Regatta().Open();
    Play(5);
    Touch("Claim");
    // The second tap on the same button must not pay a second time. The comparison of the coins
    // below allows for exactly one prize.
    TryTouch("Claim");
    Play(3); // until the podium has risen
    const auto& screen = Window<RaceScreen>("RegattaRaceScreen")->Object();
    EXPECT_FALSE(Engine::Hand::PlaceOf(*screen.FindDescendant("closeButton"))) << "the button must leave the screen";
    const auto& podium = *screen.FindDescendant("Podium");
    Press(*podium.FindChild("2")->FindChild("Prize")); // a tap on the prize must work like one anywhere
    TryTouch("TapArea");
    Play(2.5); // until the rest has faded out
    // PrizePlaces counts from zero, so index 1 holds the prize for the second place.
    EXPECT_EQ(game->currencies.GetHardCurrency(),
              coins + RegattaFeatureConfig::Instance()->Data.PrizePlaces[1].RewardInfos.front().Amount);
    EXPECT_FALSE(Regatta().ActualRace());
    EXPECT_EQ(Save<RegattaFeatureSave>().Wins, 0) << "only a first place must count as a victory";
    // Rewards may cover the home screen for a while. Each round taps them away and waits half a
    // second, for 15 seconds at most, until the offer of the next race is there.
    for (int i = 0; i < 30 && !game->ui.FindActiveFrame("RegattaStartWindow"); ++i) {
        TryTouch("Dim");
        Play(0.5);
    }
    Touch("playButton");
    Play(0.5);
    ASSERT_TRUE(Regatta().ActualRace());
    EXPECT_EQ(Regatta().ActualRace()->Record.Number, 2);
}

TEST_F(Races, ButtonHasABadgeUntilThePlayerHasWon) {
    StartRace(Regatta());
    const auto* widget = game->CurrentHome->Screen()->Object().FindDescendant("RegattaWidget(Clone)");
    const auto hasBadge = [&] { return widget->FindChild("Badge")->IsActive(); };
    const int goal = Regatta().ActualRace()->Rules.goal;
    // First the player alone is at the goal and can claim, so the badge must be gone. Then the
    // scores are turned round, with three rivals at the goal and the player at 1, and the badge
    // must be back. The second of play after each change gives the widget time to follow.
    SetScores(*Regatta().ActualRace(), {1, 1, 1, 0, goal});
    PassDays(0.01);
    Play(1);
    ASSERT_TRUE(Regatta().ActualRace()->CanClaim());
    EXPECT_FALSE(hasBadge());
    SetScores(*Regatta().ActualRace(), {goal, goal, goal, 0, 1});
    PassDays(0.01);
    Play(1);
    EXPECT_TRUE(hasBadge());
}

TEST_F(Races, DistanceToTheGoalIsReadableBeforeNewWindows) {
    StartRace(Regatta());
    // The player starts three short of the goal and wins one level, so the tooltip has a remaining
    // distance of two to tell.
    SetScores(*Regatta().ActualRace(), {1, 1, 1, 0, Regatta().ActualRace()->Rules.goal - 3});
    PlayLevel();
    const auto* widget = game->CurrentHome->Screen()->Object().FindDescendant("RegattaWidget(Clone)");
    // The tooltip is hidden at first, so the search has to include inactive objects.
    const auto& tooltip = *widget->GetBelow<TextTooltip>(Engine::Inactive::Too);
    bool isOver = false;
    Regatta().PlayEndLevelAnimation(Engine::Completion<>([&] { isOver = true; }));
    // Waits up to five seconds for the tooltip. From then on the animation must hold back its
    // completion for at least 1.5 seconds, the time to read the text, and call it no later than
    // 2.5 seconds after the tooltip was seen.
    for (int i = 0; i < 50 && !tooltip.Visible(); ++i) Play(0.1);
    EXPECT_TRUE(tooltip.Visible());
    Play(1.5);
    EXPECT_FALSE(isOver);
    Play(1);
    EXPECT_TRUE(isOver);
}

TEST_F(Races, RacersKeepTheirPlacesUntilSomeoneScores) {
    StartRace(Regatta());
    // Opens the race, lets its animation end, closes it and returns the racers' ids in the order
    // of the rating. No level is played between the calls, so showing the screen must not change
    // that order by itself.
    const auto openAndClose = [this] {
        Regatta().Open();
        Play(6);
        Touch("closeButton");
        Play(2);
        std::vector<std::string> racers;
        for (const auto& racer : Regatta().ActualRace()->ActualRating()) racers.push_back(racer.userId);
        return racers;
    };
    const auto racers = openAndClose();
    for (int i = 0; i < 2; ++i) EXPECT_EQ(openAndClose(), racers);
}

TEST_F(Races, PlayerCanLeaveWhileARivalFinishes) {
    StartRace(Regatta());
    const int goal = Regatta().ActualRace()->Rules.goal;
    SetScores(*Regatta().ActualRace(), {goal, 2, 1, 0, 1});
    Regatta().Open();
    // After 1.5 seconds the rival's finish is still being shown. The request by the back button is
    // answered with false, but a press on the close button must close the screen within half a
    // second.
    Play(1.5);
    auto* screen = Window<RaceScreen>("RegattaRaceScreen");
    ASSERT_TRUE(screen);
    EXPECT_FALSE(screen->OnCloseRequestedByBackButton());
    Press(*screen->Object().FindDescendant("closeButton"));
    Play(0.5);
    EXPECT_FALSE(game->ui.FindActiveFrame("RegattaRaceScreen"));
}

TEST_F(Races, GameCanEndDuringTheAnimation) {
    StartRace(Regatta());
    SetScores(*Regatta().ActualRace(), {3, 2, 1, 0, 1});
    Regatta().Open();
    Play(1.5);
    ASSERT_TRUE(game->ui.FindActiveFrame("RegattaRaceScreen"));
    // The game ends in the middle of the boats' movement. The five seconds of play afterwards
    // would reach whatever the animation had left to run on objects that are gone.
    Close();
    Play(5); // must not crash
}

TEST_F(Races, ChestsOfRivalsAreUnknownWhileOffline) {
    StartRace(Regatta());
    const int goal = Regatta().ActualRace()->Rules.goal;
    SetScores(*Regatta().ActualRace(), {goal, 2, 1, 0, 1});
    // A rival owns the chest, and the player taps it once with a network and once without. Online
    // the screen stays open, offline the tap must have closed it. CloseWindows clears the screen
    // of the first round, so the second round opens it afresh.
    for (const auto reachability : {Engine::Reachability::Local, Engine::Reachability::None}) {
        Regatta().Open();
        Play(6);
        app.web.SetReachability(reachability);
        Touch("Claim");
        Play(1);
        EXPECT_EQ(game->ui.FindActiveFrame("RegattaRaceScreen") != nullptr, app.web.IsOnline());
        CloseWindows();
    }
}

TEST_F(Races, ResultIsShownThoughTheWindowWasOpenMeanwhile) {
    StartRace(Regatta());
    Regatta().Open();
    Play(2);
    ASSERT_TRUE(game->ui.FindActiveFrame("RegattaRaceScreen"));
    const int goal = Regatta().ActualRace()->Rules.goal;
    // Three rivals reach the goal while the screen still shows the earlier state, so the race is
    // over but the player hasn't seen how it ended.
    SetScores(*Regatta().ActualRace(), {goal, goal, goal, 0, 0});
    ASSERT_TRUE(Regatta().ActualRace()->IsOver());
    // The first close must bring the screen up again with the result, and the race has to be kept
    // for that. Only the second close, after the result, removes both the screen and the race.
    for (const bool isResult : {false, true}) {
        Touch("closeButton");
        Play(2);
        EXPECT_EQ(game->ui.FindActiveFrame("RegattaRaceScreen") != nullptr, !isResult);
        EXPECT_EQ(Regatta().ActualRace().has_value(), !isResult);
    }
}

/// The boat crosses the line at the end of its last step, which takes 0.7 seconds.
TEST_F(Races, FinishingBoatMakesRoomForItsChest) {
    StartRace(Regatta());
    const int goal = Regatta().ActualRace()->Rules.goal;
    SetScores(*Regatta().ActualRace(), {3, 2, 1, 0, goal - 1});
    // The screen moves the boats from LastPresentedRating to the actual rating. Storing the rating
    // at goal - 1 and raising the score afterwards leaves exactly one step to be shown, the last
    // one.
    Regatta().ActualRace()->Record.LastPresentedRating = Regatta().ActualRace()->ActualRating();
    SetScores(*Regatta().ActualRace(), {3, 2, 1, 0, goal});
    Regatta().Open();
    // The movement begins one second after opening. At 1.65 seconds the step of 0.7 seconds is
    // almost done, so the place must still have its full size. At 2.05 seconds the boat has
    // crossed the line and the chest must have taken over.
    Play(1 + 0.65);
    const auto& line = *game->ui.Object().FindDescendant("Line 3");
    EXPECT_TRUE(line.FindDescendant("Place")->LocalScale().x == 1);
    Play(0.4);
    EXPECT_FLOAT_EQ(line.FindDescendant("Place")->LocalScale().x, 0);
    EXPECT_TRUE(line.FindChild("Claim")->IsActive());
    EXPECT_FALSE(line.FindDescendant("Buoy")->IsActive()) << "the chest takes the place of the buoy";
    EXPECT_FALSE(line.FindDescendant("Trail")->IsActive());
    EXPECT_TRUE(game->ui.Object().FindDescendant("Line 1")->FindDescendant("Trail")->IsActive())
        << "a boat that rests must have its trail";
}

TEST_F(Races, FinishingBoatMovesEvenly) {
    StartRace(Regatta());
    const int goal = Regatta().ActualRace()->Rules.goal;
    // The boat has to travel four steps in one showing, from goal - 4 to the goal, so the short
    // steps and the long last one follow each other directly.
    SetScores(*Regatta().ActualRace(), {3, 2, 1, 0, goal - 4});
    Regatta().ActualRace()->Record.LastPresentedRating = Regatta().ActualRace()->ActualRating();
    SetScores(*Regatta().ActualRace(), {3, 2, 1, 0, goal});
    Regatta().Open();
    Play(0.5);
    const auto& boat = *game->ui.Object().FindDescendant("Line 3")->FindDescendant("Mover");
    std::vector<float> movements; // movement in each frame
    for (int i = 0; i < 80; ++i) {
        const float before = boat.LocalPosition().x;
        Play(0.05);
        // Frames in which the boat rests are left out, otherwise the waiting before and after the
        // journey would count as the slowest movement.
        if (boat.LocalPosition().x != before) movements.push_back(boat.LocalPosition().x - before);
    }
    ASSERT_GT(movements.size(), 9u);
    // In the first and the last moving frame the boat may travel for only a part of the frame, so
    // both are dropped. The assertion above makes sure that enough values remain, since an empty
    // range would have no minimum to read.
    const auto [shortest, longest] = std::minmax_element(movements.begin() + 1, movements.end() - 1);
    EXPECT_LT(*longest, 2 * *shortest)
        << "the boat must move evenly up to the goal, though the last step is five times as long";
}

TEST_F(Races, ScreenCannotBeClosedWhileABalloonWins) {
    SetClock(Friday);
    StartRace(Balloons());
    // A player who opens the balloon race for the first time gets the instructions before the
    // race, which would upset the timing below.
    Save<BalloonRaceSave>().LeaderboardWindowShown = true;
    SetScores(*Balloons().ActualRace(), {1, 1, 1, 1, Balloons().ActualRace()->Rules.goal});
    Balloons().Open();
    Play(1.5);
    const auto* screen = Window<RaceScreen>("BalloonRaceLeaderboardWindow");
    ASSERT_TRUE(screen);
    const auto& close = *screen->Object().FindDescendant("closeButton");
    // Two seconds after opening the same button must do nothing, because the player's balloon is
    // still on its way to the goal. Two seconds later the flight is over and the press must close
    // the screen.
    Press(close);
    Play(0.5);
    ASSERT_TRUE(Window<RaceScreen>("BalloonRaceLeaderboardWindow"));
    Play(2);
    Press(close);
    Play(0.5);
    EXPECT_FALSE(Window<RaceScreen>("BalloonRaceLeaderboardWindow"));
}

TEST_F(Races, PrizeIsNotLostWithItsRace) {
    // The regatta comes first, and Clear_ByCheats at the end of its round also makes room for the
    // balloon race, which can't start while the other one is in progress.
    for (RaceController* event : std::initializer_list<RaceController*>{&Regatta(), &Balloons()}) {
        if (event == &Balloons()) SetClock(Friday);
        StartRace(*event);
        SetScores(*event->ActualRace(), {1, 1, 1, 0, event->ActualRace()->Rules.goal});
        // Coins and prize are read before the race is cleared, because afterwards ActualRace() no
        // longer holds a race to ask. Clearing a race that the player has won must pay its prize.
        const int coins = game->currencies.GetHardCurrency();
        const int prize = event->ActualRace()->Prize().RewardInfos.front().Amount;
        event->Clear_ByCheats();
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins + prize);
    }
}

TEST_F(Races, ScreenClosesIfItsRaceHasGone) {
    StartRace(Regatta());
    SetScores(*Regatta().ActualRace(), {1, 1, 1, 0, Regatta().ActualRace()->Rules.goal});
    Regatta().Open();
    Play(5);
    ASSERT_TRUE(Window<RaceScreen>("RegattaRaceScreen"));
    // The race disappears while its screen is open with a chest to claim. The screen must still go
    // through the podium and close, although its controller has no race any more.
    Regatta().Clear_ByCheats();
    Touch("Claim");
    Play(3); // until the podium has risen
    Touch("TapArea");
    Play(3); // until the rest has faded out
    EXPECT_FALSE(Window<RaceScreen>("RegattaRaceScreen"));
}

TEST_F(Races, LostLevelLowersTheBalloon) {
    SetClock(Friday);
    StartRace(Balloons());
    auto& balloons = Balloons();
    // The goal is 3, so a player with a score of 2 is warned of losing "2/3". A lost level then
    // takes the balloon down to 0, not just one step.
    SetScores(*balloons.ActualRace(), {1, 1, 1, 1, 2});
    EXPECT_EQ(balloons.LoseItemInfo()->Amount, "2/3");
    EXPECT_EQ(balloons.LoseItemInfo()->View, "features/balloonrace/Loss");
    PlayLevel(false);
    EXPECT_EQ(balloons.ActualRace()->PlayerRatingInfo().score, 0);

    SetScores(*balloons.ActualRace(), {1, 1, 1, 1, 2});
    // The level is started but neither won nor lost before the game is saved and opened again. The
    // next start must treat it as a defeat. After Open() the controller is fetched anew, since the
    // reference above belongs to the earlier run.
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    game->storage.Flush();
    Open(); // as if the game had been closed in the level
    game->features.TryActivate([] {});
    Play(1);
    EXPECT_EQ(Balloons().ActualRace()->PlayerRatingInfo().score, 0);

    app.web.SetReachability(Engine::Reachability::None);
    Play(2);
    // The player reaches the goal only after the network has gone, so the victory isn't settled
    // yet and can still be lost. A race that was won online keeps its score through a defeat, as
    // WonBalloonRaceIsNotLostWithoutANetwork checks.
    SetScores(*Balloons().ActualRace(), {1, 1, 1, 1, Balloons().ActualRace()->Rules.goal});
    PlayLevel(false);
    EXPECT_EQ(Balloons().ActualRace()->PlayerRatingInfo().score, 0)
        << "a defeat must count also while the winner waits for the network";
}

/// The start of the game dates the opponents' progress. TestApplication fails if that isn't marked for saving.
TEST_F(Races, ResumedRaceIsSaved) {
    SetClock(Friday);
    StartRace(Balloons());
    PassDays(0.1);
    // This hook saves while the game is still starting. Progress that the start adds after that
    // save must mark the data as changed again, or the save at the end of the test would find an
    // unmarked difference.
    testFeatures.addFeatures = [](MainManager& manager) { manager.storage.Save(); }; // as with an online account
    Open();
    ASSERT_TRUE(Balloons().ActualRace());
    game->storage.Save();
}

TEST_F(Races, WonBalloonRaceIsNotLostWithoutANetwork) {
    SetClock(Friday);
    StartRace(Balloons());
    const int goal = Balloons().ActualRace()->Rules.goal;
    SetScores(*Balloons().ActualRace(), {1, 1, 1, 1, goal - 1});
    // The deciding level is won online, so the race is over at once and the prize can be claimed
    // before the network goes away.
    PlayLevel();
    ASSERT_TRUE(Balloons().ActualRace()->CanClaim());
    app.web.SetReachability(Engine::Reachability::None);
    EXPECT_FALSE(Balloons().LoseItemInfo()) << "a defeat must not threaten the victory";
    PlayLevel(false);
    EXPECT_EQ(Balloons().ActualRace()->PlayerRatingInfo().score, goal);

    // A level that is broken off by closing the game counts as a defeat in a running race. Here
    // the race is won already, so the victory must outlast both the offline start and the return
    // of the network.
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    game->storage.Flush();
    Open(); // as if the game had been closed in the level
    game->features.TryActivate([] {});
    Play(1);
    app.web.SetReachability(Engine::Reachability::Local);
    Play(2);
    EXPECT_TRUE(Balloons().ActualRace()->CanClaim());
}

TEST_F(Races, FirstBalloonWinsAndContinues) {
    auto& stages = Changeable<BalloonRaceFeatureConfig>().StageConfigs;
    std::ranges::reverse(stages); // the order in the config must not matter, only the stages' numbers
    SetClock(Friday);
    StartRace(Balloons());
    // The player and one rival both need one more step to the goal of 3. Two levels won offline
    // would make 4, but the score must stop at 3, and when the network returns the race must go to
    // the player alone.
    SetScores(*Balloons().ActualRace(), {1, 1, 2, 1, 2});
    app.web.SetReachability(Engine::Reachability::None);
    for (int i = 0; i < 2; ++i) PlayLevel();
    EXPECT_FALSE(Balloons().ActualRace()->IsOver()) << "a race must not end without a network";
    EXPECT_EQ(Balloons().ActualRace()->PlayerRatingInfo().score, 3) << "the winner must wait at the goal";
    app.web.SetReachability(Engine::Reachability::Local);
    Play(2);
    ASSERT_TRUE(Balloons().ActualRace()->CanClaim());
    EXPECT_EQ(CountAt(*Balloons().ActualRace(), 3), 1) << "there must be only one winner";
    Balloons().Open();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("BalloonRaceInstructionWindow"))
        << "the instructions must be shown the first time";
    Play(1); // until all instructions are shown
    Touch("clickArea");
    Play(5);
    std::string sentEvents;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, const Engine::Json& values) {
        // The prefix has 19 characters, so substr(19) leaves names such as "reward" and
        // "tournament_finish". The subscription starts just before the claim and therefore gathers
        // only what the claim sends.
        if (name.starts_with("event_balloon_race_")) sentEvents += name.substr(19) + values.ToText();
    });
    Touch("Claim");
    Play(1);
    // MatchesRegex has to fit the whole text, so the reward must be reported first and the end of
    // the tournament after it. The dot after each final 1 stands for the single character that
    // closes the event's values.
    EXPECT_THAT(sentEvents,
                testing::MatchesRegex("reward.*balloonrace_stage_id\":1.tournament_finish.*balloonrace_speadlvl\":1,"
                                      "\"balloonrace_finalscore\":3,\"balloonrace_result\":1."));
    EXPECT_EQ(Save<BalloonRaceSave>().Wins, 0);
    for (int i = 0; i < 30 && !game->ui.FindActiveFrame("BalloonRaceStartWindow"); ++i) TryTouch("Dim"), Play(0.5);
    EXPECT_EQ(Save<BalloonRaceSave>().Wins, 1) << "the victory must count after all rewards were taken";
    EXPECT_EQ(Balloons().GetNextStageNumber(), 2);
    EXPECT_EQ(Balloons().LastCompletedStageNumber(), 1);
    std::ranges::reverse(stages);
}

/// The game tells the player that only one level is missing, so the race must rarely be lost over night.
TEST_F(Races, RaceCloseToItsGoalIsUsuallyDecidedOvernight) {
    SetClock(Friday);
    StartRace(Balloons());
    constexpr int nights = 60;
    int begun = 0, lost = 0;
    // A race that is over before the evening doesn't count as a night, so there are up to 600
    // attempts to gather 60 nights. At most 15 of these may be lost.
    for (int i = 0; i < 10 * nights && begun < nights; ++i) {
        if (!Balloons().ActualRace()) ASSERT_TRUE(Balloons().StartNewRace());
        const int goal = Balloons().ActualRace()->Rules.goal;
        // Levels are reported directly to the controller, up to one short of the goal. The 11
        // hours that follow are the night in which a rival could decide the race.
        for (int level = 1; level < goal; ++level) Balloons().CompleteMatch3(true, 1);
        if (!Balloons().ActualRace()->IsOver()) {
            ++begun;
            PassDays(11.0 / 24);
            lost += Balloons().ActualRace()->IsDecided();
        }
        Balloons().Clear_ByCheats();
        // The clock goes back after each night. Otherwise the nights would add up to weeks and the
        // event would no longer be open for the next race.
        SetClock(Friday);
        game->CurrentHome->Enter(GameState::Initializing);
        Play(0.5);
    }
    std::printf("%d of %d flights lost over night\n", lost, begun);
    EXPECT_EQ(begun, nights);
    EXPECT_LE(lost, nights / 4);
}

TEST_F(Races, BalloonRaceIsOfferedAfterTheResultOfTheRegatta) {
    StartRace(Regatta());
    // 3.4 days after Monday at nine it is Thursday, 18:36.
    PassDays(3.4); // on Thursday evening
    const auto isOffered = [this] {
        // One visit to the home screen: open windows are closed for up to 15 seconds until the
        // offer shows up. The first visit is taken up by the regatta's result, so only the second
        // may bring the offer.
        ComeHome();
        for (int i = 0; i < 30 && !game->ui.FindActiveFrame("BalloonRaceStartWindow"); ++i) {
            TryTouch({"closeButton", "acceptButton"});
            Play(0.5);
        }
        return game->ui.FindActiveFrame("BalloonRaceStartWindow") != nullptr;
    };
    EXPECT_FALSE(isOffered());
    EXPECT_TRUE(isOffered()) << "the race must be offered at the next visit";
}

/// Another window may replace the instructions.
TEST_F(Races, ContinueHoweverTheRulesAreClosed) {
    SetClock(Friday);
    CommonSavedData::SetProfileName("");
    ComeHome();
    CloseWindows();
    Balloons().Open();
    Play(1);
    Touch("playButton");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("BalloonRaceInstructionWindow"));
    EXPECT_FALSE(game->ui.Windows->Served()) << "no other window may be open";
    // Hides the instructions from outside instead of tapping them. The steps after them must
    // follow all the same.
    game->ui.Popups->Hide();
    Play(2);
    EXPECT_TRUE(game->ui.FindActiveFrame("ChooseAvatarWindow")) << "the player must be asked for an avatar";
}

TEST_F(Races, OnlyOneOfTheTwoRuns) {
    SetClock(DateTime(2026, 12, 21, 9)); // on the first day of the regatta
    StartRace(Regatta());
    // On Friday the regatta's time is over, but it stays in progress and blocks the balloon race
    // until its screen has been opened and closed.
    SetClock(Friday);
    Play(2);
    EXPECT_TRUE(Regatta().IsInProgressState()) << "the regatta must go on until the player has seen the result";
    EXPECT_FALSE(Balloons().IsEventCanBeStarted());
    Regatta().Open();
    Play(2);
    Touch("closeButton");
    Play(2);
    EXPECT_FALSE(Regatta().IsInProgressState());
    EXPECT_TRUE(Balloons().IsEventCanBeStarted());
}

TEST_F(Races, PlayerIsToldThatNoRaceFollowsTheLast) {
    // Loses a race so late that no other can follow, looks at the result and closes it. The
    // optional tap on "clickArea" dismisses the instructions, which come up only at the first
    // balloon race.
    const auto loseLate = [this](RaceController& event, double days) {
        StartRace(event);
        auto race = *event.ActualRace();
        const int goal = days > 2.9 ? 1 : race.Rules.goal; // over 2.9 days, time runs out with no racer at the goal
        SetScores(race, {goal, goal, goal, 0, 1});
        race.CheckAndFreezeBots();
        PassDays(days);
        event.Open();
        Play(1.5);
        TryTouch("clickArea");
        Play(5); // until the balloons have risen
        Touch("closeButton");
        Play(1);
        EXPECT_FALSE(event.IsInProgressState());
    };
    // The first round lets three rivals win, with 1.5 days for the regatta and 2.1 for the
    // balloons. The second passes 3.5 and 3 days, both above the limit of 2.9 in loseLate, so
    // those races end by time. Both events are cleared after each round to let the next one begin.
    for (const double days : {1.5, 3.5}) {
        SetClock(Monday);
        loseLate(Regatta(), days);
        EXPECT_TRUE(game->ui.FindActiveFrame("RegattaEndWindow")) << "after " << days << " days";
        CloseWindows();
        SetClock(Friday);
        loseLate(Balloons(), days > 2 ? 3 : 2.1);
        EXPECT_TRUE(game->ui.FindActiveFrame("BalloonRaceEndWindow"));
        CloseWindows();
        Regatta().Clear_ByCheats();
        Balloons().Clear_ByCheats();
    }
}

TEST_F(Races, OpponentsStayInPlaceWhileOffline) {
    StartRace(Regatta());
    const int goal = Regatta().ActualRace()->Rules.goal;
    SetScores(*Regatta().ActualRace(), {1, 1, 1, 0, 1});
    app.web.SetReachability(Engine::Reachability::None);
    Play(1);
    // The rivals get to the goal while the game is offline, and the race must stay open. The
    // player's next level therefore still counts, from 1 to 2. The race ends only when the network
    // is back.
    SetScores(*Regatta().ActualRace(), {goal, goal, goal, 0, 1});
    EXPECT_FALSE(Regatta().ActualRace()->IsOver());
    PlayLevel();
    EXPECT_EQ(Regatta().ActualRace()->PlayerRatingInfo().score, 2);
    app.web.SetReachability(Engine::Reachability::Local);
    Play(2);
    EXPECT_TRUE(Regatta().ActualRace()->IsOver());
}

TEST_F(Races, ScheduleReminders) {
    game->progress.SetLevelNumber(74);
    StartRace(Regatta());
    PassDays(0.4); // the player leaves at another hour than that of the game's own notification
    // Pausing the app is what schedules the reminders. Their ids are joined into one text, so that
    // a failure prints the whole list.
    app.Pause();
    std::string reminders;
    for (auto& notification : Modules::General::SystemNotifications::Instance().Scheduled)
        reminders += notification.notificationId + ' ';
    EXPECT_THAT(reminders, testing::HasSubstr("regata.pushnotification.fast"));
    EXPECT_THAT(reminders, testing::Not(testing::HasSubstr("regata.pushnotification.event_started")))
        << "there must be no notification about a next race in the same week";
    for (const char* event : {"balloon-race", "vintorre"})
        EXPECT_THAT(reminders, testing::HasSubstr(event + std::string(".pushnotification.event_started")));
}

TEST_F(Races, Pictures) {
    // Returns an action that puts the first rival one short of the goal in each race that is
    // running, and skips an event without a race. Without a given score the player is one short as
    // well, so the next "win" finishes the race.
    const auto prepareRaces = [this](std::optional<int> playerScore) { // nullopt: one level before the goal
        return [this, playerScore] {
            for (RaceController* event : std::initializer_list<RaceController*>{&Regatta(), &Balloons()})
                if (auto race = event->ActualRace())
                    SetScores(*race, {race->Rules.goal - 1, 2, 1, 0, playerScore.value_or(race->Rules.goal - 1)});
        };
    };
    // Each name stands for an action that can be combined with others to reach a picture. "invite"
    // shows the balloon race's offer if that event is in progress and the regatta's otherwise.
    TakePictures(
        {{"friday", [this] { SetClock(Friday); }},
         {"enter", [this] { game->features.TryActivate([] {}), Play(0.5), GoHome(); }},
         {"close", [this] { CloseWindows(); }},
         {"gohome", [this] { GoHome(); }},
         {"win", [this] { PlayLevel(); }},
         {"few", prepareRaces(1)},
         {"most", prepareRaces({})},
         {"brief", [this] { StartLevel(*game); }},
         {"sail", [this] { Regatta().StartNewRace(); }},
         {"fly", [this] { Balloons().StartNewRace(); }},
         {"invite",
          [this] { Balloons().IsInProgressState() ? Balloons().ShowStartWindow() : Regatta().ShowStartWindow(); }},
         {"regatta", [this] { Regatta().Open(); }},
         {"balloons", [this] { Balloons().Open(); }}});
}

} // namespace
