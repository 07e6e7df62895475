/*
 * Plays a tickets tournament through its life: invitation, start gift, collecting, end, prize and
 * the rest until the next period. The fixture sets the clock to a Friday and the player to level
 * 74. The tests move time with PassDays or SetClock and then call Play or GoHome, so that the
 * controller and the windows notice it. Tickets are reported to the match3 session as events and
 * become points when a level is completed. Scores and prizes are read back from the leaderboard,
 * the save and the open windows.
 */
#include "features/tickets/TicketsTournament.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "engine/input/Hand.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/leaderboards/LeaderboardList.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/leaderboards/StandingsPanel.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/session/Match3Events.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaScreen.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Backdrop.h"

using namespace Dodi;
using Base::DateTime;

namespace {

struct TicketsTournament : GameWithFeatures {
    TicketsTournament() : GameWithFeatures({"LeaderboardsConfig"}) {
        SetClock(DateTime(2026, 12, 25, 9)); // a Friday morning
        game->progress.SetLevelNumber(74);
        GoHome();
    }
    TicketsTournamentEventController& Cup() { return *game->features.FindFeature<TicketsTournamentEventController>(); }
    void GoHome() {
        ComeHome();
        CloseWindows();
    }
    // Goes through the start window as a player does. The tournament runs when the gift has been
    // taken, not from the touch of the button, so the helper keeps tapping the dim for 8 seconds;
    // TryTouch is used because the dim may be gone by then.
    void Begin() {
        Cup().ShowStartWindow();
        Play(1);
        Touch("playButton");
        for (int i = 0; i < 4; ++i) Play(2), TryTouch("Dim"); // takes the gift
    }
    /// Starts the tournament, and returns when the gift has landed.
    void TakeGift() {
        Cup().ShowStartWindow();
        Play(1);
        Touch("playButton");
        Play(2);
        Touch("Dim");
        // Polls in steps of 0.1 seconds, for 5 seconds at most, so that the caller can act right
        // after the start, before the table opens by itself.
        for (int i = 0; i < 50 && !Cup().HasBegun(); ++i) Play(0.1);
        ASSERT_TRUE(Cup().HasBegun());
    }
    void FindTickets(int count) {
        for (; count > 0; --count) game->match3.Notify(Puzzle::Match3::CellObjectVantorre());
    }
};

TEST_F(TicketsTournament, TicketsOfWonLevelsCount) {
    ASSERT_EQ(Cup().State(), CupState::PreStarted);
    EXPECT_FALSE(game->match3.IsEnableVantorre());
    Begin();
    ASSERT_EQ(Cup().State(), CupState::InProgress);
    EXPECT_TRUE(game->match3.IsEnableVantorre());
    EXPECT_TRUE(game->lives.IsInfinityLives()) << "the gift must bring unlimited lives";

    FindTickets(7);
    const int before = Cup().Leaderboard()->GetPlayer().score;
    // The lost level throws its 7 tickets away. The next 7 are won with the factor 2, so 14 points
    // are added; had the first ones been kept, it would be 28.
    Cup().CompleteMatch3(false, 2);
    EXPECT_EQ(Cup().Leaderboard()->GetPlayer().score, before);
    FindTickets(7);
    Cup().CompleteMatch3(true, 2);
    EXPECT_EQ(Cup().Leaderboard()->GetPlayer().score, before + 14);

    // Enough points for the first place, which the prize of 300 coins and the counted win below
    // rely on. The 0.2 days are 4.8 hours, longer than the tournament runs.
    Cup().Leaderboard()->SubmitPlayerScore(10'000);
    PassDays(0.2);
    Play(2);
    ASSERT_EQ(Cup().State(), CupState::Completed);
    EXPECT_FALSE(game->match3.IsEnableVantorre());
    app.web.SetReachability(Engine::Reachability::None);
    Play(2);
    EXPECT_TRUE(game->CurrentHome->Screen()
                    ->Object()
                    .FindDescendant("TicketsWidget(Clone)")
                    ->FindDescendant("Medal 1")
                    ->IsActive())
        << "the place must be shown without a network, too";
    app.web.SetReachability(Engine::Reachability::Local);
    Play(2);
    const int coins = game->currencies.GetHardCurrency();
    CloseWindows();
    Cup().ShowLeaderboardWindow();
    Play(1);
    for (auto* row :
         game->ui.FindActiveFrame("TicketsLeaderBoardWindow")->Object().GetAllBelow<LeaderboardPlayerInfoControl>())
        EXPECT_EQ(row->Prize() != nullptr, row->ShownPlace() == 1) << row->ShownPlace();
    Touch("Info");
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("TicketsInstructionWindow"))
        << "the instructions must open after the end, too";
    game->ui.HideActiveFrame("TicketsInstructionWindow");
    Play(1);
    Touch("Claim");
    Play(1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 300);
    EXPECT_EQ(Save<TicketsTournamentStorage>().Wins, 1);
    GoHome();
    EXPECT_EQ(Cup().State(), CupState::Rest) << "a second tournament must not begin on the same day";
    // Friday 9:00 plus 0.2 and 2.2 days is Sunday, about 18:36, when the next period is open.
    PassDays(2.2); // on Sunday
    GoHome();
    EXPECT_EQ(Cup().State(), CupState::PreStarted);
}

TEST_F(TicketsTournament, ShownGiftIsPaidWithItsWholeTime) {
    Cup().ShowStartWindow();
    Play(1);
    Touch("playButton");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("TicketsStartRewardWindow"));
    // The gift is on the screen but not taken. After the day the state is Rest, yet the gift must
    // still start the tournament, and its time must run from the taking, not from the touch of the
    // button; otherwise no time would be left.
    PassDays(1); // the device is not used for a day
    Play(2);
    ASSERT_EQ(Cup().State(), CupState::Rest);
    for (int i = 0; i < 4; ++i) Play(2), TryTouch("Dim");
    EXPECT_EQ(Cup().State(), CupState::InProgress);
    EXPECT_TRUE(game->lives.IsInfinityLives());
    EXPECT_GT(Cup().TimeLeft(), Base::TimeSpan::FromMinutes(30));
}

TEST_F(TicketsTournament, CanBePlayedOnceInEachPeriod) {
    // Late on the last day of a period. After the tournament the state must stay Rest through the
    // night to Monday, and must be PreStarted in the period that has begun by Friday.
    SetClock(DateTime(2026, 12, 27, 20)); // a Sunday
    Play(2);
    GoHome();
    Begin();
    Cup().EndAtPlace_Cheats(2);
    CloseWindows();
    Cup().ShowLeaderboardWindow();
    Play(1.5);
    Touch("Claim");
    Play(1);
    GoHome();
    EXPECT_EQ(Cup().State(), CupState::Rest) << "a second tournament must not begin on the same day";
    SetClock(DateTime(2026, 12, 28, 2));
    GoHome();
    EXPECT_EQ(Cup().State(), CupState::Rest) << "nothing of the period must be left for the next week";
    SetClock(DateTime(2027, 1, 1, 20)); // the next period
    GoHome();
    EXPECT_EQ(Cup().State(), CupState::PreStarted);
}

TEST_F(TicketsTournament, LowerPlacesHaveAnotherButtonAndAreStillPaid) {
    Begin();
    Cup().EndAtPlace_Cheats(2);
    Play(1.5);
    EXPECT_TRUE(IsHeard("[CC-Audio] winpopup_prize"));
    CloseWindows();
    const auto openTable = [this] {
        Cup().ShowLeaderboardWindow();
        Play(1.5);
        return &game->ui.FindActiveFrame("TicketsLeaderBoardWindow")->Object();
    };
    const Engine::SceneObject* table = openTable();
    EXPECT_EQ(table->FindDescendant("Claim")->GetBelow<Engine::Text>()->GetText(), Engine::Translate("common.exit"));
    // The click is handed straight to the backdrop, so it needs no free spot on the screen. The
    // tournament stays Completed, and the table is opened again for the prize.
    Engine::PointerEvent beside;
    table->FindDescendant("Dim")->Get<Backdrop>()->OnClick(beside);
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("TicketsLeaderBoardWindow"));
    EXPECT_EQ(Cup().State(), CupState::Completed) << "closing the table must not take the prize";
    const int coins = game->currencies.GetHardCurrency();
    openTable();
    Touch("Claim");
    Play(1);
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
    // Wins counts first places, so the paid second place leaves it at 0.
    EXPECT_EQ(Save<TicketsTournamentStorage>().Wins, 0);
}

TEST_F(TicketsTournament, TicketsOfTheCelebrationCountInTheNextLevel) {
    Begin();
    const auto score = [this] { return Cup().Leaderboard()->GetPlayer().score; };
    // One level in the order of the game: the prediction fixes the tickets of the level, and those
    // found between it and the award are carried into the next one. With play(7, 3) the score
    // grows by 7; play(2, 0) then adds 3 + 2 = 5, which makes 12.
    const auto play = [this](int inLevel, int afterwards) {
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
        FindTickets(inLevel);
        game->match3.PredictCurrentLevelCompletionReward(0, 0);
        FindTickets(afterwards);
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    };
    int reportedScore = 0;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, const Engine::Json& values) {
        if (name == "event_vantorre_score") reportedScore += static_cast<int>(values["vantorre_score"].Integer());
    });
    const int before = score();
    play(7, 3);
    EXPECT_EQ(score(), before + 7);
    play(2, 0);
    EXPECT_EQ(score(), before + 12);
    EXPECT_EQ(reportedScore, 12);
    const auto* rules = LeaderboardsConfig::Instance()->GetLeaderboardInfo(Cup().Leaderboard()->Id());
    // With the type Last the points of a level replace the score instead of adding to it, so the
    // result is 4 and not 12 + 4. The config hands its rules out as constant, hence the cast.
    const_cast<LeaderboardInfo*>(rules)->leaderboardType = LeaderboardType::Last;
    play(4, 2);
    EXPECT_EQ(score(), 4);
}

TEST_F(TicketsTournament, CanEndWhileALevelWindowIsOpen) {
    Begin();
    CloseWindows();
    Cup().SetupBottomContent(LevelWindow::Briefing, game->ui.Object());
    auto& panel = *game->ui.Object().GetBelow<StandingsPanel>();
    const auto& button = *panel.Object().Get<Engine::Button>();
    EXPECT_FALSE(button.IsEnabled()) << "without anything to do, the panel must be no button";
    PassDays(0.2);
    Play(2);
    ASSERT_EQ(Cup().State(), CupState::Completed);
    EXPECT_FALSE(button.IsEnabled()) << "the panel must be no button, since the invitation in it has one";
    const auto& widget = *game->CurrentHome->Screen()->Object().FindDescendant("TicketsWidget(Clone)");
    EXPECT_FALSE(widget.FindDescendant("Badge")->IsActive()) << "the badge must appear only when the player comes home";
    // The button is off, so a touch would not raise the event; the test raises it itself.
    panel.Clicked.Raise();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("TicketsLeaderBoardWindow")) << "the table with the prize must open";
}

TEST_F(TicketsTournament, TapOnThePanelAfterAVictoryLeadsHome) {
    Begin();
    CloseWindows();
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    // Ends the level as won without playing it. The panel comes up some time after that, so the
    // loop looks for it once per second for up to 40 seconds.
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    for (int second = 0; second < 40 && !app.scenes.Find<StandingsPanel>(); ++second) Play(1);
    Play(2); // until the panel has arrived
    const auto* panel = app.scenes.Find<StandingsPanel>();
    ASSERT_TRUE(panel);
    const auto position = Engine::Hand::PlaceOf(panel->Object()).value();
    app.scenes.routines.Start([position] { return Engine::Hand::Tap(position); });
    Play(5);
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(TicketsTournament, PanelShowsThePlayerAtAnyPlace) {
    const auto* rules = LeaderboardsConfig::Instance()->GetLeaderboardInfo(Cup().LeaderboardId());
    // Set before the start, because the table is filled up to its capacity then; the 150 players
    // are checked below.
    const_cast<LeaderboardInfo*>(rules)->maxCapacity = 150;
    Begin();
    CloseWindows();
    auto& table = *Cup().Leaderboard();
    const auto players = table.LivePlayers();
    ASSERT_EQ(players.size(), 150u);
    // The player has 0 points and the others have 5, which makes the player the last of 150. The
    // last row of the panel must still be the player's.
    for (const auto& player : players) table.SetScore(player.userId, player.userId == table.PlayerId() ? 0 : 5);
    Cup().SetupBottomContent(LevelWindow::Briefing, game->ui.Object());
    const auto rows =
        game->ui.Object().GetBelow<StandingsPanel>()->Object().GetAllBelow<LeaderboardPlayerInfoControl>();
    ASSERT_FALSE(rows.empty());
    EXPECT_EQ(rows.back()->UserId(), table.PlayerId());
}

TEST_F(TicketsTournament, TableStaysClosedIfThePlayerBeginsALevel) {
    TakeGift();
    // TakeGift returns before the table is shown, so the level begins in between.
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    ASSERT_EQ(game->states.State(), GameState::Match3);
    EXPECT_FALSE(game->ui.FindActiveFrame("TicketsLeaderBoardWindow"));
}

TEST_F(TicketsTournament, TableStaysClosedIfThePlayerOpensTheShop) {
    TakeGift();
    Touch("Bank");
    Play(3);
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "BankScreen");
    EXPECT_FALSE(game->ui.FindActiveFrame("TicketsLeaderBoardWindow"));
}

TEST_F(TicketsTournament, InvitesToEachTournamentOncePerSession) {
    GoHome(); // the player is told about the cup and the balloons first
    int invitations = 0;
    const auto seeing = game->ui.Windows->OnFrameShowed.Subscribe(
        [&](const std::string& name) { invitations += name == "TicketsStartWindow"; });
    GoHome();
    EXPECT_EQ(invitations, 0) << "an invitation must not be repeated";
    SetClock(DateTime(2027, 1, 1, 9)); // the next Friday
    Play(2);
    for (int i = 0; i < 3; ++i) GoHome(); // other windows may be shown first
    EXPECT_EQ(invitations, 1);
    // The save is written before Open starts a new session from it. The same tournament is
    // announced again there, so a past invitation holds for its session and not for the next one.
    game->storage.Flush();
    Open();
    EXPECT_TRUE(game->ui.FindActiveFrame("TicketsStartWindow"));
}

TEST_F(TicketsTournament, EndsSilentlyIfThePlayerDoesNotStart) {
    PassDays(1);
    Play(2);
    EXPECT_EQ(Cup().State(), CupState::Rest);
    EXPECT_TRUE(Save<TicketsTournamentStorage>().IsFinishSent);
    EXPECT_EQ(Save<TicketsTournamentStorage>().EventId, 1);
}

/// An update may let the event begin at a later level than before.
TEST_F(TicketsTournament, RunningOneIsPaidBelowTheFirstLevel) {
    Begin();
    Cup().Leaderboard()->SubmitPlayerScore(10'000);
    // Level 65 is too low for a new tournament. The started one must survive the reload, pay its
    // 300 coins, and take its widget away once it is paid.
    game->progress.SetLevelNumber(65);
    Open();
    GoHome();
    ASSERT_EQ(Cup().State(), CupState::InProgress);
    PassDays(0.2);
    Play(2);
    ASSERT_EQ(Cup().State(), CupState::Completed);
    const int coins = game->currencies.GetHardCurrency();
    CloseWindows();
    Cup().ShowLeaderboardWindow();
    Play(1);
    Touch("Claim");
    Play(1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 300);
    GoHome();
    EXPECT_FALSE(TryTouch("TicketsWidget"));
}

TEST_F(TicketsTournament, Pictures) {
    TakePictures({{"start", [this] { Cup().ShowStartWindow(); }},
                  {"table", [this] { Cup().ShowLeaderboardWindow(); }},
                  {"briefing", [this] { StartLevel(*game); }},
                  {"lead", [this] { Cup().Leaderboard()->SubmitPlayerScore(10'000); }},
                  {"second",
                   [this] {
                       Begin();
                       Cup().EndAtPlace_Cheats(2);
                   }},
                  {"win", [this] {
                       // No level is played here: tickets, award and the return from Match3 are
                       // triggered one after the other.
                       FindTickets(9);
                       game->match3.AwardCurrentLevelCompletionReward(0, 0);
                       game->CurrentHome->Enter(GameState::Match3);
                   }}});
}

} // namespace
