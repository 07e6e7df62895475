/*
 * Plays the duels of the arena from the first visit to the last shield. StartDuel leads from
 * SearchingOpponent to ActiveDuel, and enough points or the end of the time lead to DuelFinished;
 * after that comes the next search, or None when the event is over. The player's points are
 * collected by match events and credited with the reward of a won level, while the opponent's come
 * from a local leaderboard, either by Strike or by time that passes. The tests compare state,
 * save, coins and windows, often after a restart in the middle of a celebration. The last ones
 * cover the neighbouring contest and the fader of the pictures.
 */
#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/FeaturesManager.h"
#include "app/player/PlayerConfigs.h"
#include "app/player/Players.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "features/contest/PvpContestFeature.h"
#include "features/duel/PvpDuelWindow.h"
#include "features/duel/PvpFeature.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpWindows.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "match3/session/Match3Events.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>
#include <set>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

// The fixture only sets the clock and the level. The event itself starts with Begin, so a test can
// still change both before that.
struct Duels : PlayerWithFingers {
    Duels() : PlayerWithFingers({"LeaderboardsConfig"}) {
        SetClock(DateTime(2026, 12, 23, 17)); // a Wednesday afternoon
        game->progress.SetLevelNumber(31);
    }
    PvpFeature& Feature() { return *game->features.FindFeature<PvpFeature>(); }
    // There is an event in the save only after Begin, so this must not be called earlier. The
    // reference lets tests put an event into a late stage without playing up to it.
    PvpSaveModel& Event() { return *Save<PvpStorage>().ActivePvp; }
    // Enters the home screen as after a level and leaves 6 seconds for what it has to show. Unlike
    // Begin, it closes no windows.
    void GoHome() {
        game->CurrentHome->Enter(GameState::Match3);
        Play(6);
    }
    /// Begins the event, and opens the window of a duel with an unhurt opponent.
    PvpPlayerWidget& MeetOpponent() {
        // The window is opened by its name and without a duel, so nothing but the test itself
        // changes the health of the opponent. The half second lets the window appear before it is
        // searched.
        Begin();
        game->ui.Windows->Show("PvpDuelWindow");
        Play(0.5);
        PvpPlayerWidget& opponent = *Window<PvpDuelWindow>("PvpDuelWindow")->opponent;
        opponent.SetHp(80, 80);
        return opponent;
    }
    // Coming home starts the event if it is due. Windows that open on the way are closed, because
    // they would catch the touches meant for the home screen.
    void Begin() {
        ComeHome();
        CloseWindows();
    }
    // Wins a level without playing it. The order matters: the event only collects the points, and
    // the reward for the level then credits them to the duel.
    void WinLevel(int points) {
        game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(points));
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    }
    // PassDays counts in days, so an hour becomes 1/24.
    void Pass(TimeSpan time) { PassDays(time.TotalDays()); }
    int PointsToWin() { return Feature().Duel.ScoreToWin(); }
    LocalLeaderboard& Table() {
        return *game->features.FindFeature<LeaderboardsManager>()->GetLeaderboardInstance("local_duel");
    }
    /// Gives the opponent points, as a hit on the player's shield.
    void Strike(int points) {
        Table().SubmitScore(Event().Duel->Opponent.UserId, points);
        Play(1.1);
    }
};

TEST_F(Duels, AreAnnouncedUntilTheirEnd) {
    SetClock(DateTime(2026, 12, 23, 18)); // a Wednesday
    game->progress.SetLevelNumber(30);
    Begin();
    ASSERT_TRUE(TryTouch("PvpMetaWidget"));
    Play(1);
    CloseWindows();
    // It is now Friday at 18:00, and the 3 seconds after this let the home screen remove the
    // button.
    PassDays(2);
    Play(3);
    EXPECT_FALSE(TryTouch("PvpMetaWidget")) << "the button must disappear with the event";
}

/// Many players leave the game while it celebrates a victory.
TEST_F(Duels, CertainWinCountsImmediately) {
    Begin();
    Feature().Duel.StartDuel();
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(PointsToWin()));
    // The prediction comes when the level is won, before its celebration, and the award only after
    // it. The game is killed in between, so the win can be in the save only if the prediction
    // already counts it.
    game->match3.PredictCurrentLevelCompletionReward(0, 0);
    Kill();
    EXPECT_EQ(Save<PvpStorage>().Wins, 1);
}

TEST_F(Duels, OpponentsReactToThePointsOfALevel) {
    Begin();
    Feature().Duel.StartDuel();
    const auto& table = Save<LocalLeaderboardsStorage>().Leaderboards.at("local_duel");
    std::vector<std::int64_t> reportedDamage;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, const Engine::Json& values) {
        if (name == "pvp_duel_damage") reportedDamage.push_back(values["damage"].Integer());
    });
    // The points arrive in two parts, 7 before the prediction and 4 after it. The duel, the
    // opponent's table and the report all have to end at 11, and a single report of 11 is expected
    // instead of one for each part.
    PlayLevel(true, [this] {
        game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(7));
        game->match3.PredictCurrentLevelCompletionReward(0, 0);
        game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(4)); // found while the victory is celebrated
    });
    EXPECT_EQ(table.lastLocalPlayerScore, 11) << "the opponent must know the points of the whole level";
    EXPECT_EQ(Feature().Duel.PlayerScore(), 11);
    EXPECT_THAT(reportedDamage, testing::ElementsAre(11));
    const auto before = table.lastTimeRefreshedSincePlayerScore;
    // Moves the clock on, so that a refresh by the next level gets a later time than the one
    // remembered above.
    Pass(TimeSpan::FromMinutes(1));
    PlayLevel();
    EXPECT_GT(table.lastTimeRefreshedSincePlayerScore, before)
        << "opponents must wait after a level without points, too";
}

TEST_F(Duels, LevelThatWinsADuelCountsCompletely) {
    Begin();
    Feature().Duel.StartDuel();
    std::int64_t reportedDamage = 0;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, const Engine::Json& values) {
        // Adds the reports up instead of listing them: here the hit that wins may be reported
        // before the late points, as long as the sum is right.
        if (name == "pvp_duel_damage") reportedDamage += values["damage"].Integer();
    });
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(PointsToWin()));
    game->match3.PredictCurrentLevelCompletionReward(0, 0);
    ASSERT_EQ(Feature().State(), PvpState::DuelFinished);
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(4)); // found while the victory is celebrated
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    // The duel is already finished when the last 4 points arrive, and they still belong to it.
    EXPECT_EQ(Feature().Duel.PlayerScore(), PointsToWin() + 4);
    EXPECT_EQ(reportedDamage, PointsToWin() + 4);
}

TEST_F(Duels, SwitchedOffEventLeavesNothingOpen) {
    Begin();
    // Otherwise the first touch on the button would open the rules instead of the duel.
    Save<PvpStorage>().IsFirstInfoWindowShown = true;
    Feature().Duel.StartDuel();
    WinLevel(PointsToWin());
    Touch("PvpMetaWidget(Clone)");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("PvpDuelWindow"));
    Feature().TryDeactivate({}, true);
    // No time is played before this check: the window has to be gone at once.
    EXPECT_FALSE(game->ui.FindActiveFrame("PvpDuelWindow"));
    // Gives routines that were still running for the closed window the time to touch something
    // that no longer exists.
    Play(5);
}

/// The duel must be won in each save that is written during the celebration: any of them may be the last one.
TEST_F(Duels, WinIsInEverySaveAfterTheLastLevel) {
    Begin();
    Feature().Duel.StartDuel();
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(PointsToWin()));
    int saves = 0;
    // Subscribes after the points were collected but before the prediction, so that the checks
    // cover the saves from the moment of the win onwards.
    const auto saving = game->storage.StorageSaved.Subscribe([&](auto& text) {
        ++saves;
        EXPECT_EQ((*Engine::Json::Parse(text))["Pvp"]["Wins"].Integer(), 1) << saves;
    });
    game->match3.PredictCurrentLevelCompletionReward(0, 0);
    Play(8); // during the celebration
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    GoHome();
    // Forces a save, as the check inside the subscription proves nothing if it is never called.
    game->storage.Flush();
    EXPECT_GT(saves, 0);
}

/// The player leaves the game while they are ahead. The further ahead they are, the more often they must not have lost
/// when they return.
TEST_F(Duels, LeadBecomesAFairChanceWhileThePlayerIsAway) {
    Begin();
    constexpr int duels = 60;
    // A row holds the lead in points, the hours of absence, and the least and greatest number of
    // the 60 duels that may end without a loss. The ranges are wide because the opponent plays by
    // chance. The upper limits matter too: 50 points ahead for 10.1 hours must not be a certain
    // win, so at most 59 are allowed.
    for (auto [lead, hours, atLeast, atMost] :
         {std::tuple{50, 4.0, 50, 60}, {20, 10.1, 18, 44}, {40, 10.1, 20, 46}, {50, 10.1, 30, 59}}) {
        int notLost = 0;
        for (int i = 0; i < duels; ++i) {
            // Gives each duel the same start. Without this, later duels would have other settings,
            // the shields would run out, and the event would end, since 60 absences of 10.1 hours
            // are more than 25 days.
            Event().MetaGameWinsTimesCount = Event().DuelIndex = 0;
            Event().LivesCount = 3;
            Event().EndTime = game->now() + TimeSpan::FromDays(1);
            Feature().Duel.StartDuel();
            game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(lead));
            game->match3.AwardCurrentLevelCompletionReward(0, 0);
            Pass(TimeSpan::FromHours(hours));
            Play(1.1);
            // A tie counts as not lost, in line with the rule that the player wins it.
            notLost += Feature().Duel.PlayerScore() >= Feature().Duel.OpponentScore();
            // A duel that is still running after the absence is ended here, because only then can
            // the next one be set up.
            if (Feature().State() == PvpState::ActiveDuel) Feature().Duel.FinishDuel_ByCheats(true);
            Feature().Duel.SetNextDuel();
        }
        std::printf("%d points ahead for %.0f hours: %d of %d not lost\n", lead, hours, notLost, duels);
        EXPECT_GE(notLost, atLeast) << lead << " points ahead for " << hours << " hours";
        EXPECT_LE(notLost, atMost) << lead << " points ahead for " << hours << " hours";
    }
}

TEST_F(Duels, PlayerFindsAndBeatsAnOpponent) {
    Begin();
    ASSERT_EQ(Feature().State(), PvpState::SearchingOpponent);
    Touch("PvpMetaWidget(Clone)");
    Play(2.5);
    EXPECT_TRUE(Window<PvpInfoWindow>("PvpInfoWindow")) << "the rules must be shown the first time";
    Touch("Fade");
    Play(1);
    Touch("playButton");
    // Long enough for the search for an opponent, which takes about 3 seconds.
    Play(4);
    ASSERT_EQ(Feature().State(), PvpState::ActiveDuel);
    EXPECT_TRUE(game->match3.IsPvpEvent());

    CloseWindows();
    WinLevel(PointsToWin());
    ASSERT_EQ(Feature().State(), PvpState::DuelFinished);
    // Read after the level was won, so that the difference below contains only what the window
    // pays.
    const int coins = game->currencies.GetHardCurrency();
    Touch("PvpMetaWidget(Clone)");
    Play(1);
    const int paid = game->currencies.GetHardCurrency();
    EXPECT_GE(paid, coins + 90) << "the prize and the first chest must be paid before they are shown";
    Open(); // the player closes the game before the celebration ends
    EXPECT_EQ(Feature().State(), PvpState::SearchingOpponent);
    // The restart has moved on to the second duel, although the player never saw the end of the
    // first celebration.
    EXPECT_EQ(Event().DuelIndex, 1);
    GoHome();
    CloseWindows();
    EXPECT_EQ(game->currencies.GetHardCurrency(), paid) << "the prize must be paid only once";
}

TEST_F(Duels, NamesOfOpponentsFitTheirFaces) {
    const BotsService& bots = game->features.FindFeature<LeaderboardsManager>()->Bots();
    for (std::size_t i = 0; i < bots.BotNameCount(); ++i) {
        // The number serves as the id of the bot, so this goes through as many bots as there are
        // names.
        const BotPlayer bot = bots.GetOrCreateBot(std::to_string(i));
        EXPECT_TRUE(bots.CanLookLike(bot.UserId(), bot.AvatarId())) << bot.Name() << " looks like " << bot.AvatarId();
    }
    Begin();
    std::set<std::string> women, men, faces;
    for (int i = 0; i < 100; ++i) {
        // Starting and disposing a duel 100 times draws 100 opponents without playing against
        // them. Whether one counts as a woman is decided by the picture, not by the name.
        Feature().Duel.StartDuel();
        const BotPlayer opponent = Feature().Duel.Opponent();
        const bool isWoman = Base::Contains(AvatarsConfig::Instance().Women, opponent.AvatarId());
        (isWoman ? women : men).insert(opponent.Name());
        faces.insert(opponent.AvatarId());
        Feature().Duel.Dispose();
    }
    for (const char* name : {"Elise", "Rita", "Karen"}) EXPECT_FALSE(men.contains(name)) << name;
    std::vector<std::string> both;
    // The algorithm needs sorted input, which the sets provide by their order.
    std::ranges::set_intersection(women, men, std::back_inserter(both));
    EXPECT_THAT(both, testing::IsEmpty()) << "no name may belong to a woman and to a man";
    // The lower limits keep the checks above from passing merely because the same few opponents
    // come again and again.
    EXPECT_GT(women.size(), 25u);
    EXPECT_GT(men.size(), 25u);
    EXPECT_GT(faces.size(), 35u);
}

/// Changes would let the save of an unused device look newer than the one that the player plays on.
TEST_F(Duels, WatchingCausesNoSaves) {
    Begin();
    // Writes what Begin has changed, so that the count starts with nothing pending.
    game->storage.Flush();
    int changes = 0;
    const auto counting = game->storage.StorageMarkedForSaving.Subscribe([&] { ++changes; });
    Play(60);
    EXPECT_EQ(changes, 0);
}

TEST_F(Duels, OnlyWonLevelsCount) {
    Begin();
    Feature().Duel.StartDuel();
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(12));
    // The defeat drops the 12 points collected before it, so the empty win that follows has
    // nothing to credit.
    game->match3.Notify(Puzzle::Match3::LevelLoseEvent());
    WinLevel(0);
    Feature().Duel.AddScoreForLocalPlayer(false, 12, 1, true);
    EXPECT_EQ(Feature().Duel.PlayerScore(), 0);
    game->multiplier.StartOrExtendMultiplierMode(TimeSpan::FromHours(1));
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(5));
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(7));
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    // The multiplier doubles the whole level: (5 + 7) * 2 = 24.
    EXPECT_EQ(Feature().Duel.PlayerScore(), 24);
    Open();
    EXPECT_EQ(Feature().State(), PvpState::ActiveDuel);
    EXPECT_EQ(Feature().Duel.PlayerScore(), 24) << "the points must be in the save";
}

TEST_F(Duels, LatePointsCountInTheNextDuel) {
    Begin();
    Feature().Duel.StartDuel();
    const auto hit = [this] { game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(12)); };
    // The opponent wins while the level is still running, so the player's 12 points come too late
    // for this duel.
    PlayLevel(true, [&] {
        hit();
        Strike(PointsToWin());
    });
    ASSERT_EQ(Feature().State(), PvpState::DuelFinished);
    Feature().Duel.SetNextDuel();
    Feature().Duel.StartDuel();
    PlayLevel(true, hit);
    // 12 late points and 12 from this level. The next level brings 12 more and not 24, which shows
    // that the late points are carried over only once.
    EXPECT_EQ(Feature().Duel.PlayerScore(), 24);
    PlayLevel(true, hit);
    EXPECT_EQ(Feature().Duel.PlayerScore(), 36);
}

TEST_F(Duels, OpponentPlaysWhileThePlayerIsAway) {
    Begin();
    Feature().Duel.StartDuel();
    int hits = 0;
    const auto counting = Feature().Duel.OnOpponentDealDamage.Subscribe([&](int, int) { ++hits; });
    ASSERT_TRUE(Feature().Duel.NextDamage());
    Pass(TimeSpan::FromMinutes(60));
    Play(1);
    EXPECT_GT(Feature().Duel.OpponentScore(), 0);
    EXPECT_GT(hits, 0);
    game->storage.Flush();
    // Copied before the game is closed, because the event belongs to the running game.
    const DateTime end = Event().Duel->EndTime;
    Close();
    // The end falls into the time when the game is closed, so the loss has to be worked out at the
    // next start.
    SetClock(end + TimeSpan::FromMinutes(1));
    Open();
    EXPECT_TRUE(Event().IsLastLose) << "a duel whose time ran out with the opponent ahead must be lost";
    EXPECT_EQ(Event().LivesCount, PvpConfig::Instance()->EventInfo.MaxLives - 1);
}

TEST_F(Duels, HitsDuringAnAbsenceAreReportedOnce) {
    // Searches the text anew at each call, because opening the game again builds another home
    // screen.
    const auto hint = [this]() -> Engine::Text& {
        return *game->CurrentHome->Screen()
                    ->Object()
                    .FindDescendant("Damage")
                    ->FindDescendant("Text")
                    ->Get<Engine::Text>();
    };
    Begin();
    Feature().Duel.StartDuel();
    game->storage.Flush();
    Close();
    // Written with 1.0, as 1 / 24 would be a division of integers and give 0.
    PassDays(1.0 / 24);
    Open();
    ASSERT_GT(Feature().Duel.OpponentScore(), 0);
    ASSERT_EQ(Feature().State(), PvpState::ActiveDuel);
    EXPECT_EQ(hint().GetText(), Engine::Translate("pvpnew.damaged"));
    // An empty text serves as a marker: if the next visit home reported the old hits again, it
    // would be overwritten.
    hint().SetText("");
    Begin();
    EXPECT_EQ(hint().GetText(), "") << "the text must be shown only once";
    EXPECT_FALSE(game->CurrentHome->Screen()
                     ->Object()
                     .FindDescendant("PvpMetaWidget(Clone)")
                     ->FindDescendant("Badge")
                     ->IsActive())
        << "without new hits there must be no badge";
}

TEST_F(Duels, HitsThatThePlayerHasLookedAtAreNotReportedAgain) {
    Begin();
    Feature().Duel.StartDuel();
    Play(1);
    const auto& badge =
        *game->CurrentHome->Screen()->Object().FindDescendant("PvpMetaWidget(Clone)")->FindDescendant("Badge");
    Strike(10);
    EXPECT_TRUE(badge.IsActive());
    // Opening the window counts as having looked at the hit, which clears the badge until a new
    // one comes.
    Touch("PvpMetaWidget");
    Play(3);
    CloseWindows();
    EXPECT_FALSE(badge.IsActive());
    GoHome();
    EXPECT_FALSE(badge.IsActive());
    Strike(20);
    EXPECT_TRUE(badge.IsActive());
}

TEST_F(Duels, ShieldBreaksAndHealsOnlyWhileVisible) {
    // Completes quests, so that the player is no newcomer
    for (int i = 0; i < 3; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    Begin();
    Save<PvpStorage>().IsFirstInfoWindowShown = true;
    const auto& button = *game->CurrentHome->Screen()->Object().FindDescendant("PvpMetaWidget(Clone)");
    // Recognizes the state of the shield by its picture: it is whole as long as the icon shows the
    // same sprite that is loaded here.
    const auto isShieldWhole = [&] {
        const auto wholeShield = app.content.Load<Engine::Sprite>("features/duel/Arena");
        return button.FindChild("Icon")->Get<Engine::Image>()->GetSprite() == wholeShield;
    };
    Feature().Duel.StartDuel();
    game->progress.SetLevelNumber(1); // a level that exists
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    Strike(20);
    Play(2);
    EXPECT_TRUE(isShieldWhole()) << "the shield must not break while the player is in a level";
    // With 5 points against 20 the player is still behind, so coming home has to show the break
    // that was held back during the level.
    WinLevel(5);
    game->states.SwitchToState(GameState::Design);
    Play(9);
    EXPECT_FALSE(isShieldWhole());
    CloseWindows();
    // Now the player has 35 points against 20 and leads.
    WinLevel(30);
    GoHome();
    EXPECT_TRUE(isShieldWhole()) << "the shield must be whole when the player is ahead again";
    CloseWindows();
    Strike(PointsToWin());
    ASSERT_EQ(Feature().State(), PvpState::DuelFinished);
    // The state changes at once, but the picture follows only with the animation of the hit.
    EXPECT_TRUE(isShieldWhole()) << "the shield must not break before the hit is shown";
    bool wasBroken = false;
    // Watches about 10 seconds in small steps, because the shield may be broken for only a moment
    // before the window with the result opens.
    for (int i = 0; i < 99 && !game->ui.FindActiveFrame("PvpDuelWindow"); ++i) {
        Play(0.1);
        wasBroken |= !isShieldWhole();
    }
    EXPECT_TRUE(wasBroken);
    EXPECT_TRUE(game->ui.FindActiveFrame("PvpDuelWindow")) << "the result must be shown after the hit";
}

TEST_F(Duels, SchedulesReminders) {
    Begin();
    Feature().Duel.StartDuel();
    // Multiplies first, since 7 / 10 alone would be 0 in integers. At 70 percent of the points the
    // duel is still open and gives a reason for reminders.
    WinLevel(PointsToWin() * 7 / 10);
    const std::string opponent = Feature().Duel.Opponent().Name();
    PassDays(4.0 / 24); // the player leaves at another hour than that of the game's own notification
    // The reminders are scheduled when the game goes into the background, so the list is read only
    // after this.
    app.Pause();
    std::vector<std::string> titles;
    for (auto& notification : Modules::General::SystemNotifications::Instance().Scheduled)
        if (notification.notificationId.starts_with("arena.")) titles.push_back(notification.notificationTitle);
    EXPECT_THAT(titles, testing::Contains(opponent + " strikes!"));
    EXPECT_THAT(titles, testing::Contains("The arena closes soon"));
}

TEST_F(Duels, PlayerWithoutAShieldWaitsForTheNextEvent) {
    Begin();
    Save<PvpStorage>().IsFirstInfoWindowShown = true;
    // Loses one duel per round. The touch on the button shows the result, and the 9 seconds let it
    // play to its end, after which there is another search or, without shields, no event at all.
    while (Feature().State() != PvpState::None) {
        Feature().Duel.StartDuel();
        Strike(PointsToWin());
        ASSERT_EQ(Feature().State(), PvpState::DuelFinished);
        CloseWindows();
        Touch("PvpMetaWidget(Clone)");
        Play(9);
    }
    EXPECT_FALSE(Window<PvpFinishWindow>("PvpFinishWindow")) << "the window about the end must wait for the player";
    // The event is already over at this point, but the window that says so opens only after this
    // touch.
    Touch("playButton");
    Play(1);
    EXPECT_TRUE(Window<PvpFinishWindow>("PvpFinishWindow"));
    Begin();
    EXPECT_EQ(Feature().State(), PvpState::None) << "the event must not begin again";
    EXPECT_EQ(Save<PvpStorage>().EventId, 1);
    PassDays(3); // on Saturday
    game->features.TryActivate([] {});
    Begin();
    EXPECT_EQ(Feature().State(), PvpState::SearchingOpponent);
    EXPECT_EQ(Event().LivesCount, PvpConfig::Instance()->EventInfo.MaxLives);
}

TEST_F(Duels, DuelCanLastLongerThanTheEvent) {
    Begin();
    // Goes to one hour before the end of the event. The duel then begins in time, and 2 hours
    // later the event has been over for an hour while the duel still runs.
    Pass(Event().EndTime - app.clock.UtcNow() - TimeSpan::FromHours(1));
    Feature().Duel.StartDuel();
    Pass(TimeSpan::FromHours(2));
    Play(2);
    EXPECT_EQ(Feature().State(), PvpState::ActiveDuel);
    EXPECT_TRUE(Feature().IsEventTimeout());
    WinLevel(PointsToWin());
    EXPECT_EQ(Feature().GetFinishType(true), PvpFeature::FinishType::TimeOut);
    // Read after the win, so that coins for the level itself can't hide a missing prize.
    const int coins = game->currencies.GetHardCurrency();
    Open();
    EXPECT_GT(game->currencies.GetHardCurrency(), coins)
        << "the prize of a duel that ends after its event must be paid";
}

TEST_F(Duels, ProgressBarReachesAChestWhenItIsWon) {
    Begin();
    game->ui.Windows->Show("PvpAnnounceWindow");
    Play(0.5);
    auto& track =
        *Window<PvpAnnounceWindow>("PvpAnnounceWindow")->Object().GetAllBelow<PvpProgressRewardsController>()[0];
    // Uses its own chests at 3, 5 and 10 wins, so that the result doesn't depend on the config.
    // Four wins are halfway between the first two chests and fill half of the bar; 12 wins are
    // beyond the last chest and stay at 1.
    track.Show({{3, {}}, {5, {}}, {10, {}}}, 0, 0);
    EXPECT_EQ(track.CalculatePercent(0), 0);
    EXPECT_GT(track.CalculatePercent(3), 0.2f);
    EXPECT_LT(track.CalculatePercent(3), 1.0f / 3);
    EXPECT_FLOAT_EQ(track.CalculatePercent(4), 0.5f);
    EXPECT_EQ(track.CalculatePercent(12), 1);
}

TEST_F(Duels, InterruptedHitDoesNotHurtTheNextOpponent) {
    PvpPlayerWidget& opponent = MeetOpponent();
    opponent.ChangeHp(0, 80);
    Play(0.1);
    // Sets the health while the fall to 0 is still running. That fall has to stop here, or it
    // would go on and hurt the new opponent.
    opponent.SetHp(80, 80);
    Play(1);
    EXPECT_EQ(opponent.Hp(), 80);
}

TEST_F(Duels, LightningStrikesWhenTheHealthFalls) {
    PvpPlayerWidget& opponent = MeetOpponent();
    // The hit is a routine, so it does nothing until the widget runs it.
    opponent.StartRoutine(opponent.Strike(20, 80));
    const auto& lightning = *opponent.Object().FindDescendant("Lightning");
    const auto& number = *opponent.Object().FindDescendant("Health")->FindDescendant("Text")->Get<Engine::Text>();
    for (int i = 0; i < 60 && !lightning.IsActive(); ++i) Play(0.05);
    ASSERT_TRUE(lightning.IsActive());
    // The number is still the old one when the lightning appears, and a quarter of a second later
    // it has begun to fall.
    EXPECT_EQ(number.GetText(), "80");
    Play(0.25);
    EXPECT_NE(number.GetText(), "80");
}

TEST_F(Duels, Pictures) {
    // The steps are small and have names, so that they can be put together to different scenes.
    // Some need others before them: a strike, for example, needs a duel.
    TakePictures(
        {{"begin", [this] { Begin(); }},
         {"gohome", [this] { GoHome(); }},
         {"away",
          [this] {
              // The order counts: the running duel is written first, then an hour passes while the
              // game is closed, and the next start finds the hits of that hour.
              game->storage.Flush(), Close(), PassDays(1.0 / 24), Open();
              game->CurrentHome->Enter(GameState::Initializing);
          }},
         {"known", [this] { Save<PvpStorage>().IsFirstInfoWindowShown = true; }},
         {"close", [this] { CloseWindows(); }},
         {"duel", [this] { Feature().Duel.StartDuel(); }},
         {"win", [this] { WinLevel(60); }},
         {"beat", [this] { WinLevel(500); }},
         {"last",
          [this] { Event().DuelIndex = 4, Event().DuelWinsCount = 4, Event().ClaimedProgressRewardsCount = 2; }},
         {"play", [this] { game->states.SwitchToState(GameState::Match3); }},
         {"strike", [this] { Strike(25); }},
         {"kill", [this] { Strike(500); }}});
}

TEST_F(Duels, FirstWinOpensTheFirstChest) {
    Begin();
    Feature().Duel.StartDuel();
    WinLevel(PointsToWin());
    const int coins = game->currencies.GetHardCurrency(); // with the coins for the level
    Play(0.1);
    const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("PvpMetaWidget(Clone)");
    EXPECT_FALSE(button->FindDescendant("Badge")->IsActive()) << "a victory must show no badge, it is for hits";
    Touch("PvpMetaWidget(Clone)");
    Play(1);
    // The exact sum of the prize and the first chest, paid within a second of the touch.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 100);
}

TEST_F(Duels, RewardsOfAWinAreShownBrightly) {
    Begin();
    Feature().Duel.StartDuel();
    Save<PvpStorage>().IsFirstInfoWindowShown = true;
    Touch("PvpMetaWidget(Clone)");
    Play(1);
    const auto* window = Window<PvpDuelWindow>("PvpDuelWindow");
    ASSERT_TRUE(window);
    const auto* shield = window->lives->Object().GetBelow<Engine::Image>();
    // A copy of the colour, taken before the win, to which later colours are compared.
    const auto normalColor = shield->GetColor();
    WinLevel(PointsToWin());
    bool wasDark = false;
    for (int i = 0; i < 200 && !game->ui.FindActiveFrame("PvpDuelRewardWindow"); ++i) {
        Play(0.05);
        // Searched again in each step, so that the check doesn't hold on to a picture that the
        // window may have replaced.
        shield = window->lives->Object().GetBelow<Engine::Image>();
        wasDark |= shield->GetColor() != normalColor;
    }
    EXPECT_TRUE(wasDark) << "the rest of the window must be dark while the winner is shown";
    Play(0.6);
    EXPECT_EQ(shield->GetColor(), normalColor);
    EXPECT_TRUE(window->Object().FindDescendant("Won")->IsActive());
}

TEST_F(Duels, LoserCanContinueAfterTheAnimation) {
    Begin();
    Feature().Duel.StartDuel();
    Save<PvpStorage>().IsFirstInfoWindowShown = true;
    Strike(PointsToWin());
    CloseWindows();
    Touch("PvpMetaWidget(Clone)");
    // The shield is lost with the duel and not with the animation, so the number read here has to
    // be the same at the end.
    const int shields = Event().LivesCount;
    double seconds = 0;
    Play(0.5);
    const auto& block = *Window<PvpDuelWindow>("PvpDuelWindow")->Object().FindDescendant("Block");
    // The block keeps the player from going on while the animation runs. The limit of 9 seconds
    // only ends the loop; the check below demands less than 5.
    for (; seconds < 9 && block.IsActive(); seconds += 0.1) Play(0.1);
    EXPECT_LT(seconds, 5);
    EXPECT_EQ(Event().LivesCount, shields);
}

TEST_F(Duels, WinnerSeesTheWholeAnimationFirst) {
    Begin();
    Save<PvpStorage>().IsFirstInfoWindowShown = true;
    Feature().Duel.StartDuel();
    WinLevel(PointsToWin());
    Touch("PvpMetaWidget(Clone)");
    Play(0.3);
    const auto& window = *Window<PvpDuelWindow>("PvpDuelWindow");
    const auto& playButton = *window.Object().FindDescendant("playButton");
    const auto& purse = *window.Object().FindDescendant("Purse");
    for (double waited = 0; !game->ui.FindActiveFrame("PvpDuelRewardWindow"); waited += 0.5) {
        ASSERT_LT(waited, 6);
        EXPECT_FALSE(playButton.IsActive());
        EXPECT_FALSE(purse.IsActive()) << "the place for the prize must not give away the victory";
        // Tries to leave by both ways, the button and the back key, every half second. Neither may
        // close the window before the reward is shown.
        Press(*window.Object().FindDescendant("closeButton"));
        PressBack();
        Play(0.5);
        ASSERT_TRUE(window.IsActive()) << waited;
    }
    EXPECT_TRUE(purse.IsActive()) << "the prize must not fly into nothing";
    // Touches away the rewards, for 15 seconds at most, until the window offers the next duel.
    for (int i = 0; i < 30 && !playButton.IsActive(); ++i) TryTouch("Fade"), TryTouch("Dim"), Play(0.5);
    for (double waited = 0; Feature().State() != PvpState::ActiveDuel; waited += 0.5) {
        ASSERT_LT(waited, 9) << "the next duel must begin within 9 seconds, 3 of them for the search";
        Press(playButton);
        Play(0.5);
    }
}

TEST_F(Duels, LastChestPaysBeforeTheArenaCloses) {
    Begin();
    Save<PvpStorage>().IsFirstInfoWindowShown = true;
    // Skips to the fifth duel, with four wins and two chests already claimed, so that this win
    // opens the last one.
    Event().DuelIndex = Event().DuelWinsCount = 4;
    Event().ClaimedProgressRewardsCount = 2;
    Feature().Duel.StartDuel();
    WinLevel(PointsToWin());
    Touch("PvpMetaWidget(Clone)");
    bool wasOpened = false;
    for (int i = 0; i < 600 && !game->ui.FindActiveFrame("PvpFinishWindow"); ++i) {
        wasOpened |= game->ui.FindActiveFrame("PvpChestRewardWindow") != nullptr;
        // Touches only every half second, so that each window is on the screen for some steps and
        // the check for the chest can see it.
        if (i % 10 == 0) TryTouch("Fade"), TryTouch("Dim");
        Play(0.05);
    }
    EXPECT_TRUE(wasOpened);
    EXPECT_TRUE(game->ui.FindActiveFrame("PvpFinishWindow"));
    EXPECT_FALSE(game->ui.FindActiveFrame("PvpChestRewardWindow"));
}

TEST_F(Duels, EndAtTheCurrentlyConfiguredScore) {
    Begin();
    Feature().Duel.StartDuel();
    const int score = PointsToWin();
    auto& duels = Changeable<PvpConfig>().EventInfo.DuelSettings;
    // Lowers the limit while the duel is running. If it was 100, it is now 90, and the 95 points
    // below end the duel, which they wouldn't do with the limit it began with.
    duels.front().WinScoreAmount = score - 10;
    WinLevel(score - 5);
    EXPECT_EQ(Feature().State(), PvpState::DuelFinished);
    // Puts the score back, so that the change doesn't outlast this test. The check above is an
    // EXPECT, which lets this line run even after a failure.
    duels.front().WinScoreAmount = score;
}

TEST_F(Duels, StandingAfterALevelTellsALeadFromAWin) {
    const auto term = [this] { // of the text in the window of a victory
        // Each call gets fresh content, so the text found below it can't be one from an earlier
        // call.
        auto& windowContent = game->ui.Object().AddChild("above");
        Feature().ShowStanding(windowContent);
        const auto* text = windowContent.GetBelow<Engine::TermText>();
        return text ? text->Term() : "";
    };
    Begin();
    Feature().Duel.StartDuel();
    WinLevel(1);
    EXPECT_EQ(term(), "pvpnew.leading");
    Strike(2);
    EXPECT_EQ(term(), "pvpnew.losing");
    Strike(PointsToWin());
    EXPECT_EQ(term(), "pvpnew.lost");
    Feature().Duel.SetNextDuel();
    Feature().Duel.StartDuel();
    WinLevel(PointsToWin());
    EXPECT_EQ(term(), "pvpnew.won");
}

TEST_F(Duels, TieIsAWinForThePlayer) {
    Begin();
    Feature().Duel.StartDuel();
    // Lets the duel run out at once, while both sides still have 0 points.
    Event().Duel->EndTime = game->now();
    Play(2);
    ASSERT_EQ(Feature().State(), PvpState::DuelFinished);
    ASSERT_EQ(Feature().Duel.PlayerScore(), Feature().Duel.OpponentScore());
    EXPECT_FALSE(Event().IsLastLose);
    EXPECT_TRUE(Feature().HasEndLevelAnimation()) << "the shield must show the end of the duel after a level";
}

struct BothDuels : GameWithFeatures {
    BothDuels() : GameWithFeatures({"LeaderboardsConfig"}) {}
};

/// A duel may begin in the last minute of its event, so it may end later than the event.
TEST_F(BothDuels, TakePlaceAtDifferentTimes) {
    const auto& arena = *PvpConfig::Instance();
    const auto& contest = *PvpContestConfig::Instance();
    int longest = 0;
    // Takes the longest duel of the arena as the worst case, as any of them could begin just
    // before the event ends.
    for (auto& duel : arena.EventInfo.DuelSettings) longest = std::max(longest, duel.DurationTime);
    // Goes through one week, Monday to Sunday, in steps of half an hour, which makes 336 moments.
    for (DateTime now(2026, 12, 21); now < DateTime(2026, 12, 28); now += TimeSpan::FromMinutes(30)) {
        const DateTime arenaEnd = arena.CurrentWindow(now).End() + TimeSpan::FromMinutes(longest);
        const DateTime contestEnd = GetStartEventTimeInfo(contest.Times(), now).End() +
                                    TimeSpan::FromMinutes(contest.DuelConfig.DurationInMinutes);
        // Both events occupy a moment if it lies before both ends, each of which includes a duel
        // that was begun last.
        EXPECT_FALSE(now < arenaEnd && now < contestEnd) << now.ToText();
    }
}

/// Since a duel may end after its event, a server's config can let the other event begin before that.
TEST_F(BothDuels, BothReceiveThePointsOfALevel) {
    SetClock(DateTime(2026, 12, 25, 14, 30)); // a Friday
    game->progress.SetLevelNumber(83);
    ComeHome();
    CloseWindows();
    auto& arena = *game->features.FindFeature<PvpFeature>();
    auto& contest = *game->features.FindFeature<PvpContestFeature>();
    auto& duels = Changeable<PvpConfig>().EventInfo.DuelSettings;
    // Copies of the shipped settings, which are put back at the end of the test, because both
    // configs are changed in place.
    const auto shipped = duels;
    for (auto& duel : duels) duel.WinScoreAmount *= 10; // so that the opponent doesn't win meanwhile
    arena.Duel.StartDuel();
    auto& times = const_cast<PvpContestConfig&>(*PvpContestConfig::Instance()).PvpEventConfig.StartEventTimeInfos;
    // Moves the start of the contest to Friday at 15:00, half an hour after the arena duel begins.
    // Nine hours later it is 23:30, and both are running.
    const auto shippedTimes =
        std::exchange(times, {{.EventStartDayOfWeek = 5, .EventStartHour = 15, .EventDurationTime = 720}});
    PassDays(9.0 / 24);
    ComeHome();
    CloseWindows();
    ASSERT_TRUE(contest.TryStartDuel());
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(12));
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    // One event of 12 points is credited in full to both duels and not shared between them.
    EXPECT_EQ(arena.Duel.PlayerScore(), 12);
    EXPECT_EQ(contest.PlayerScore(), 12);
    times = shippedTimes;
    duels = shipped;
}

TEST(PvpGraphicFader, NewFadeReplacesTheRunningOne) {
    TestApplication app;
    Engine::SceneObject& side = app.scenes.Add("side");
    const auto& picture = side.Add<Engine::Image>();
    auto& fader = side.Add<PvpGraphicFader>();
    const Base::Color normalColor = picture.GetColor();
    const auto play = [&app](int frames) {
        // A frame lasts 0.05 seconds, so 20 frames are a second, and 3 are only the beginning of a
        // fade.
        for (; frames > 0; --frames) app.RunFrame(0.05);
    };
    fader.FadeTo(0.4f, 0.4f);
    // Has to cancel the fade that was started just before. Otherwise the picture would turn dark
    // within the second that follows.
    fader.SetFade(0); // as at the start of the next duel
    play(20);
    EXPECT_EQ(picture.GetColor(), normalColor);
    fader.FadeTo(0.4f);
    play(3);
    EXPECT_NE(picture.GetColor(), normalColor);
    fader.FadeTo(0);
    play(20);
    EXPECT_EQ(picture.GetColor(), normalColor);
}

} // namespace
