/*
 * Runs tournaments that the player pays to join, from the fee to the prize and the history. A test
 * joins either on the screen through Join, which shows and pays like a player, or directly through
 * PlayTournament, which skips the windows. Levels are reported with CompleteMatch3, time is moved
 * with PassMinutes or PassDays, and results are read from the save, the board and the open
 * windows. A tournament first has a time for playing, then goes on among the opponents, and is
 * completed later with or without a prize. The TournamentRecords tests check plain records without
 * a game.
 */
#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/tournaments/TournamentDtoMapper.h"
#include "features/tournaments/TournamentEventFeatureController.h"
#include "features/tournaments/TournamentWindows.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Counter.h"

using namespace Dodi;
using Base::DateTime;

namespace {

struct TournamentsTest : PlayerWithFingers {
    TournamentsTest() : PlayerWithFingers({"LeaderboardsConfig"}) {
        SetClock(DateTime(2026, 12, 26, 9)); // a Saturday morning
        game->progress.SetLevelNumber(55);
        game->currencies.AddHardCurrency(1000, ExpenseType::Free, "test");
        ComeHome();
        CloseWindows();
    }
    TournamentEventFeatureController& Feature() {
        return *game->features.FindFeature<TournamentEventFeatureController>();
    }
    TournamentManager& Tournaments() { return Feature().Tournaments; }
    // The id must be one of the config, since the result is dereferenced. The tests use 1, which
    // is free, 2 and 3.
    const TournamentModel& Model(int id) { return *TournamentFeatureConfig::Instance()->FindTournament(id); }
    // Turns minutes into days, so 30 become about 0.0208, and then plays a second in which the
    // features notice the new time. Negative minutes set the clock back.
    void PassMinutes(double minutes) {
        PassDays(minutes / 24 / 60);
        Play(1);
    }
    // Joins on the screen. The fee is taken when its coins have flown, so the 6 seconds are needed
    // before the tournament exists.
    void Join(int id) {
        Feature().Screen.ShowScreen();
        Play(1);
        Feature().Screen.TryPlayTournament(Model(id));
        Play(6);
    }
    // Works on an open tournament screen; without a toggle named History nothing happens.
    void ShowHistory() const {
        for (auto* toggle : game->ui.Object().GetAllBelow<Engine::Toggle>())
            if (toggle->Object().Name() == "History") toggle->SetOn(true);
    }
};

TEST_F(TournamentsTest, PlayerPaysPlaysAndTakesThePrize) {
    const char* const fanfare = "[CC-Audio] winpopup_prize";
    const int coins = game->currencies.GetHardCurrency();
    Join(2);
    const auto* tournament = Tournaments().GetCurrentPlayingTournament();
    ASSERT_TRUE(tournament);
    // Open loads the game anew from the save, so the id is kept to find the tournament again
    // instead of the pointer.
    const int id = tournament->TournamentInstanceId;
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins - 50);
    EXPECT_FALSE(Tournaments().IsTournamentAvailableToStart(Model(2)));

    PassMinutes(1);
    Tournaments().CompleteMatch3(true, 10'000, 1);
    Tournaments().CompleteMatch3(false, 10'000, 1);
    EXPECT_EQ(Tournaments().Board(*tournament)->GetPlayer().score, 10'000);
    game->storage.Flush();
    Open();
    ASSERT_TRUE(Tournaments().GetCurrentPlayingTournament()) << "the tournament must be in the save";

    // 31 minutes after joining, the player can no longer play and may join tournament 2 again. The
    // result is looked up after 91 minutes, when the opponents have finished too.
    PassMinutes(30);
    EXPECT_FALSE(Tournaments().GetCurrentPlayingTournament()) << "the time for playing must be over";
    EXPECT_TRUE(Tournaments().IsTournamentAvailableToStart(Model(2)));
    PassMinutes(60);
    const auto& over = *Save<TournamentsStorage>().FindTournament(id);
    ASSERT_TRUE(over.Completed());
    ASSERT_TRUE(over.Reward.CanClaim());
    CloseWindows();
    Feature().Rating.Show(id);
    Play(1);
    EXPECT_TRUE(IsHeard(fanfare));
    Touch("closeButton"); // leaves the prize
    Play(1);
    EXPECT_FALSE(game->ui.FindActiveFrame("TournamentRatingWindow"));
    Feature().Show(GameState::Match3, {});
    Play(1);
    EXPECT_FALSE(TryTouch("closeButton")) << "the table must have no cross when it opens for a prize";
    const auto& rating = Window<LeaderboardWindow>("TournamentRatingWindow")->Object();
    for (const auto* row : rating.GetAllBelow<LeaderboardPlayerInfoControl>())
        EXPECT_FALSE(row->Object().Get<Engine::Button>()->IsEnabled()) << "rows must not open profiles here";
    EXPECT_FALSE(rating.GetBelow<MetaScreenStatisticsContainer>()->Button()->CanBeUsed())
        << "the counter must not open the bank here";
    // The second touch comes while the first payment is still being shown. The balance is the
    // start less the fee of 50 plus the prize of 140.
    Touch("Claim");
    TryTouch("Claim");
    Play(0.6);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins - 50 + 140) << "the prize must be paid only once";
    Touch("clickBlocker"); // skips the flight of the coins
    Play(0.1);
    EXPECT_FALSE(TryTouch("clickBlocker"));
    CloseWindows();
    Play(2);
    Feature().Rating.Show(id);
    Play(1);
    EXPECT_FALSE(IsHeard(fanfare) || IsHeard("[CC-Audio] winpopup_generic")) << "this result is old";
}

TEST_F(TournamentsTest, LastLevelMayEndLate) {
    const auto* tournament = Tournaments().PlayTournament(Model(2));
    // The level is begun while the tournament can still be played and ends a minute after that
    // time. Its points must count, since the player was in a level the whole time.
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    PassMinutes(Model(2).CalibrationDurationSeconds / 60 + 1);
    Tournaments().CompleteMatch3(true, 10'000, 1);
    EXPECT_EQ(Tournaments().Board(*tournament)->GetPlayer().score, 10'000);
}

TEST_F(TournamentsTest, TournamentWithoutAPrizeAppearsInTheHistory) {
    ASSERT_TRUE(Tournaments().PlayTournament(Model(2)));
    PassMinutes(120);
    const auto& over = Save<TournamentsStorage>().Tournaments.front();
    ASSERT_TRUE(over.Completed());
    ASSERT_FALSE(over.Reward.RewardInfo);
    const auto opensTable = [this] {
        // Acts as if the player came home from a level and gives the table 8 seconds to open by
        // itself. It must not, since there is nothing to take; the tournament is found in the
        // history instead.
        game->CurrentHome->Enter(GameState::Match3);
        for (int i = 0; i < 8; ++i) {
            Play(1);
            if (Window<LeaderboardWindow>("TournamentRatingWindow")) return true;
        }
        return false;
    };
    CloseWindows();
    EXPECT_FALSE(opensTable());
    CloseWindows();
    Feature().Screen.ShowScreen();
    Play(1);
    ShowHistory();
    Play(0.5);
    EXPECT_EQ(game->ui.Object().GetAllBelow<TournamentCard>().size(), 1u);
}

TEST_F(TournamentsTest, HistoryFollowsWhenATournamentEnds) {
    ASSERT_TRUE(Tournaments().PlayTournament(Model(2)));
    Tournaments().CompleteMatch3(true, 10'000, 1);
    Feature().Screen.ShowScreen();
    Play(1);
    ShowHistory();
    Play(0.5);
    // The same window is watched before and after the end. The card has no button text while the
    // tournament runs and must gain the one for taking the prize without the screen being opened
    // again.
    const auto& screen = Window<TournamentScreen>("TournamentScreen")->Object();
    EXPECT_TRUE(screen.GetBelow<TournamentCard>()->Data().button.empty()) << "the tournament must still run";
    PassMinutes(120);
    ASSERT_TRUE(Save<TournamentsStorage>().FindUnclaimed());
    EXPECT_EQ(screen.GetBelow<TournamentCard>()->Data().button, Engine::Translate("m3_get"));
}

/// Both from the table and from the list of all tournaments.
TEST_F(TournamentsTest, SkippedCoinAnimationStillPays) {
    // The order fixes the records: all[0] is tournament 3 and all[1] is tournament 2. The won
    // level counts for both, so there are two prizes, one for each way of taking them.
    ASSERT_TRUE(Tournaments().PlayTournament(Model(3)));
    ASSERT_TRUE(Tournaments().PlayTournament(Model(2)));
    Tournaments().CompleteMatch3(true, 10'000, 1);
    PassMinutes(120);
    // -1 stands for no change yet. The listener stores the balance at the moment of the event, so
    // the test sees both that nothing is announced during the flight and that the back button
    // announces the full amount.
    int countedCoins = -1;
    const auto listening = game->currencies.CurrencyChanged.Subscribe(
        [&](auto, int) { countedCoins = game->currencies.GetHardCurrency(); });
    const auto expectPaid = [&](const char* window, const auto& take) {
        Play(1);
        countedCoins = -1;
        take();
        Play(0.3);
        EXPECT_EQ(countedCoins, -1) << "coins must not be counted while they fly";
        PressBack();
        EXPECT_EQ(countedCoins, game->currencies.GetHardCurrency());
        EXPECT_FALSE(game->ui.FindActiveFrame("TournamentRewardWindow"));
        EXPECT_FALSE(game->ui.FindActiveFrame(window)) << "the back button must close the window";
        CloseWindows();
    };
    const auto& all = Save<TournamentsStorage>().Tournaments;
    CloseWindows();
    Feature().Rating.Show(all[0].TournamentInstanceId);
    expectPaid("TournamentRatingWindow",
               [&] { Press(*Window<LeaderboardWindow>("TournamentRatingWindow")->Object().FindDescendant("Claim")); });
    Feature().Screen.ShowScreen();
    Play(1);
    ShowHistory();
    expectPaid("TournamentScreen",
               [&] { Window<TournamentScreen>("TournamentScreen")->ActionClicked.Raise(all[1].TournamentInstanceId); });
}

TEST_F(TournamentsTest, LeaderboardReturnsToTheScreenThatOpenedIt) {
    PassDays(1.55); // on Sunday night no race is shown in the window for the level
    Join(2);
    CloseWindows();
    // Checks the table and hides it, so that the caller can see which window comes back from below
    // it.
    const auto expectTable = [this] {
        Play(1);
        EXPECT_TRUE(game->ui.FindActiveFrame("TournamentRatingWindow"));
        game->ui.Windows->Hide();
        Play(1);
    };
    auto& data = Changeable<BaseDataConfig>();
    // So that the streak doesn't take its place
    data.AnnounceLevelForWinStreak = data.LevelThatActivatesWinstreakEvents = 1000;
    StartLevel(*game);
    Play(1);
    app.scenes.Find<StandingsPanel>()->Clicked.Raise();
    expectTable();
    EXPECT_TRUE(game->ui.FindActiveFrame("LevelBriefingWindow"));
    CloseWindows();
    Feature().Screen.ShowScreen();
    Play(1);
    ShowHistory();
    Window<TournamentScreen>("TournamentScreen")
        ->CardClicked.Raise(Save<TournamentsStorage>().Tournaments[0].TournamentInstanceId);
    expectTable();
    EXPECT_TRUE(game->ui.FindActiveFrame("TournamentScreen"));
}

/// A visit to the tournaments must not count as one of the windows that are shown at home.
TEST_F(TournamentsTest, OtherFeaturesFollowWhenTheWindowIsClosed) {
    for (const bool opensLevel : {false, true}) {
        Save<TournamentsStorage>().LastPresentedTournamentId = -1;
        std::optional<Shown> answer;
        // The answer is given when the windows are closed, not when they open. It must be Nothing,
        // so that home goes on with the next feature, even though the player has seen the
        // tournaments.
        Feature().Show(GameState::Match3,
                       Engine::Completion<Shown>([&](Shown what) { answer = what; }, Shown::Nothing));
        Play(1);
        Touch("acceptButton");
        Play(2);
        if (opensLevel) {
            Feature().Screen.TryPlayTournament(Model(2));
            Play(6);
            Touch("Claim"); // begins the level
            Play(1);
            ASSERT_TRUE(game->ui.FindActiveFrame("LevelBriefingWindow"));
        }
        EXPECT_FALSE(answer);
        game->ui.Windows->Hide();
        Play(0.1);
        EXPECT_EQ(answer, Shown::Nothing)
            << (opensLevel ? "after the window of a level" : "after the list of tournaments");
        CloseWindows();
    }
}

TEST_F(TournamentsTest, CardsShowDetailsWhenTouched) {
    Feature().Screen.ShowScreen();
    Play(1);
    const auto& card = Window<TournamentScreen>("TournamentScreen")->Object().GetBelow<TournamentCard>()->Object();
    EXPECT_FALSE(card.Get<Engine::Button>()->CanBeUsed());
    Press(*card.FindChild("Info"));
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("PlayTournamentPopup"));
}

TEST_F(TournamentsTest, PlayerIsLastInALongLeaderboard) {
    ASSERT_TRUE(Tournaments().PlayTournament(Model(2)));
    Feature().Rating.Show(Save<TournamentsStorage>().Tournaments.front().TournamentInstanceId);
    Play(1);
    auto& window = *Window<LeaderboardWindow>("TournamentRatingWindow");
    // With place 28 the table can be scrolled so that the player is the lowest visible row, and no
    // row of a later place may be seen. With place 3 just two rows lie above, too few to fill the
    // view, so later rows must be visible.
    for (const int place : {28, 3}) {
        LeaderboardPage page{.timeLeft = [] { return ""; }, .begins = LeaderboardPage::Begins::WithThePlayerLast};
        for (int i = 1; i <= 50; ++i)
            page.players.push_back(
                {.userId = i == place ? LocalLeaderboard::PlayerId() : std::to_string(i), .position = i});
        window.Show(page);
        int below = 0;
        const auto& scroll = *window.Object().GetBelow<Engine::ScrollView>();
        for (const auto* row : window.Object().GetAllBelow<LeaderboardPlayerInfoControl>(Engine::Inactive::Too))
            below += row->ShownPlace() > place && row->Object().Position().y > scroll.Viewport().WorldCorners()[0].y;
        EXPECT_EQ(below > 0, place == 3) << place;
    }
}

TEST_F(TournamentsTest, PlayerWithoutCoinsIsLedToTheShop) {
    // Leaves 49 coins, one less than the fee of tournament 2.
    game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency() - 49, "test");
    Join(2);
    EXPECT_FALSE(Tournaments().GetCurrentPlayingTournament());
    EXPECT_EQ(game->currencies.GetHardCurrency(), 49);
    EXPECT_TRUE(game->ui.FindActiveFrame("BankWindow") || game->ui.FindActiveFrame("BankScreen"));
}

/// A server may have taken its rules away.
TEST_F(TournamentsTest, NobodyPaysWithoutOpponents) {
    const int coins = game->currencies.GetHardCurrency();
    auto& tables = Changeable<LeaderboardsConfig>().leaderboardInfos;
    // Empties the shared config and puts it back in the last line. The checks between are EXPECT
    // and not ASSERT, so a failed one can't skip that line.
    const auto all = std::exchange(tables, {});
    EXPECT_FALSE(Tournaments().PlayTournament(Model(2)));
    EXPECT_THAT(Tournaments().AvailableTournaments(), testing::IsEmpty());
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    tables = all;
}

TEST_F(TournamentsTest, ClosingWhileCoinsFlyPaysNothing) {
    const int coins = game->currencies.GetHardCurrency();
    Feature().Screen.ShowScreen();
    Play(1);
    Feature().Screen.TryPlayTournament(Model(2));
    // Hidden at once, before Play has moved a coin. The 6 seconds after it are the ones a join
    // takes, so a late payment would be noticed.
    game->ui.Windows->Hide();
    Play(6);
    EXPECT_FALSE(Tournaments().GetCurrentPlayingTournament());
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
}

TEST_F(TournamentsTest, StayingAwayDoesNotWin) {
    for (int i = 0; i < 10; ++i) { // after each lost tournament the opponents are weaker
        auto* tournament = Tournaments().PlayTournament(Model(2));
        ASSERT_TRUE(tournament);
        tournament->WaitingFastAddingFakes = 3;
        // The player leaves the first tournament at once, the others when opponents have joined.
        while (i > 0 && tournament->WaitingFastAddingFakes > 0) {
            // Setting the timer to zero lets the next opponent join without the usual wait, so the
            // loop ends soon after the 3 are added.
            tournament->FastFakeAdditionTimer = 0;
            Play(0.5);
        }
        PassMinutes(120);
        const auto& over = Save<TournamentsStorage>().Tournaments.back();
        ASSERT_TRUE(over.Completed());
        EXPECT_GE(over.ActivePlayers.size(), 4u);
        EXPECT_FALSE(over.Reward.RewardInfo) << "a player who stays away must not win, tournament " << i;
    }
}

/// The device's clock is a year ahead when the player joins, and is then set right.
TEST_F(TournamentsTest, WrongClockStopsNoLaterTournament) {
    // Minutes of a week, 10'080. Moving by 52 whole weeks keeps the weekday, so the clock stands
    // on a Saturday morning both before and after the correction, with the event running.
    constexpr int week = 7 * 24 * 60;
    PassMinutes(52 * week);
    Join(2);
    ASSERT_TRUE(Tournaments().GetCurrentPlayingTournament());
    PassMinutes(-52 * week);
    EXPECT_TRUE(Tournaments().GetCurrentPlayingTournament()) << "the player must still have time to play";
    PassMinutes(120);
    const auto& over = Save<TournamentsStorage>().Tournaments.front();
    ASSERT_TRUE(over.Completed());
    EXPECT_FALSE(over.Reward.RewardInfo) << "a player who stays away must not win";
    PassMinutes(week);
    EXPECT_TRUE(Tournaments().Event.IsActiveEvent()) << "the next tournaments must begin";
    Join(2);
    EXPECT_TRUE(Tournaments().GetCurrentPlayingTournament());
}

TEST_F(TournamentsTest, WaitingForOpponentsIsSaved) {
    ASSERT_TRUE(Tournaments().PlayTournament(Model(2)));
    for (int minute = 0; minute < 20; ++minute) {
        PassDays(1.0 / 24 / 60);
        Play(1);
        game->storage.Save(); // the test fails if a change was not marked for saving
    }
}

TEST_F(TournamentsTest, FreeTournamentIsOfferedOnce) {
    Feature().Screen.ShowScreen();
    Play(1);
    Window<TournamentScreen>("TournamentScreen")->CardClicked.Raise(1); // joins from the window with the details
    Play(1);
    Touch("playButton");
    Play(6);
    ASSERT_TRUE(Tournaments().GetCurrentPlayingTournament());
    PassMinutes(60);
    // Tournament 1 costs nothing. Unlike tournament 2, which can be joined again after its playing
    // time, it stays closed after 60 minutes.
    EXPECT_FALSE(Tournaments().IsTournamentAvailableToStart(Model(1)));
}

TEST_F(TournamentsTest, WeekEndsWhenAllPrizesAreTaken) {
    ASSERT_TRUE(Tournaments().PlayTournament(Model(3)));
    ASSERT_TRUE(Tournaments().PlayTournament(Model(2)));
    // Reported to the feature, not to its manager, so that the animation at the end of the level
    // has points to show as well.
    Feature().CompleteMatch3(true, 10'000);
    EXPECT_TRUE(Feature().HasEndLevelAnimation());
    Feature().Screen.ShowScreen();
    Play(1);
    Window<TournamentScreen>("TournamentScreen")->CardClicked.Raise(1);
    Play(1);
    const auto* popup = game->ui.FindActiveFrame("PlayTournamentPopup");
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->Object().FindDescendant("playButton")->GetBelow<Engine::Text>()->GetText(), "0");
    // On Wednesday the event is over, but two prizes are untaken, so it waits for them and accepts
    // no new player. Taking them ends it, and 3 days later, on Saturday, the next one is active.
    PassDays(4);
    Play(2);
    EXPECT_FALSE(game->ui.FindActiveFrame("PlayTournamentPopup")) << "the window must close when the event ends";
    EXPECT_TRUE(Tournaments().Event.IsWaitingForDeactivation());
    const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("TournamentWidget(Clone)");
    ASSERT_TRUE(button);
    EXPECT_FALSE(button->FindDescendant("Badge")->IsActive()) << "after the week there must be no badge";
    EXPECT_FALSE(Tournaments().PlayTournament(Model(2)));
    EXPECT_EQ(Tournaments().ClaimRewards(-1).size(), 2u) << "both prizes must be paid at once";
    Play(1);
    EXPECT_FALSE(Tournaments().Event.IsInProcess());
    PassDays(3);
    Play(1);
    ASSERT_TRUE(Tournaments().Event.IsActiveEvent());
    EXPECT_FALSE(Feature().HasEndLevelAnimation()) << "points of last week must not be shown";
}

TEST_F(TournamentsTest, ButtonAnswersWhileOnlyOpponentsPlay) {
    PassDays(2.12); // to ten minutes before the end of the event
    ASSERT_TRUE(Tournaments().PlayTournament(Model(2)));
    // After 33 minutes the player's time and the event are both over while the opponents still
    // play. The button has no table to offer yet and explains the wait in a tooltip.
    PassMinutes(33);
    ASSERT_FALSE(Tournaments().GetCurrentPlayingTournament());
    ASSERT_TRUE(Tournaments().Event.IsWaitingForDeactivation());
    CloseWindows();
    const auto& button = *game->CurrentHome->Screen()->Object().FindDescendant("TournamentWidget(Clone)");
    Press(button);
    Play(0.5);
    const auto* tooltip = button.GetBelow<TextTooltip>();
    ASSERT_TRUE(tooltip);
    EXPECT_EQ(tooltip->Object().GetBelow<Engine::Text>()->GetText(), Engine::Translate("tournament.waiting"));
}

TEST(TournamentRecords, StrengthOfOpponentsFollowsTheBalance) {
    TournamentModel model{.GoldBalance = 1000};
    for (int amount : {100, 50, 20}) model.PrizePlaceRewards.push_back(RewardInfo::HardCurrency(amount));
    // 960 lacks 40 coins to the balance of 1000. The 50 of place 2 cover that, the 20 of place 3
    // don't. At 1000 nothing is lacking, so the result is 3 prizes + 1 = 4.
    EXPECT_EQ(model.FindGoldPlace(960), 2);
    EXPECT_EQ(model.FindGoldPlace(1000), 4)
        << "without a better prize, the place behind the last prize must be returned";
}

TEST(TournamentRecords, ViewsReceiveTheirData) {
    const TournamentInfo::RewardState none{.Claimed = true};
    EXPECT_FALSE(TournamentDtoMapper::ToDto(none).RewardInfo);
    EXPECT_TRUE(TournamentDtoMapper::ToDto(none).Claimed);
    const std::vector rewards{RewardInfo::HardCurrency(5), RewardInfo::HardCurrency(7)};
    const auto shown = TournamentDtoMapper::ToDto(rewards);
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_EQ(shown[1].Amount, 7);
}

TEST(TournamentRecords, OldRecordsAreDeletedExceptUnpaidPrizes) {
    TournamentsStorage save;
    // Ids 0 and 1 have no end yet. The others ended at 98 for id 2 down to 94 for id 6, so a
    // higher id is older here.
    for (int id = 0; id < 7; ++id)
        save.Tournaments.push_back({.TournamentInstanceId = id,
                                    .LeaderboardId = std::to_string(id),
                                    .EndDateTimeTicks = id < 2 ? 0 : 100 - id});
    save.Tournaments[6].Reward.RewardInfo = RewardInfo::HardCurrency(5);
    // Five of the seven records may stay. Id 6 is the oldest, but its prize is unpaid, so 5 and
    // then 4 go, and their leaderboard ids are returned. The next id is the highest one plus 1, so
    // 6 gives 7, and an empty save gives 0.
    EXPECT_EQ(save.ClearOldestHistory(5), (std::vector<std::string>{"5", "4"}));
    EXPECT_EQ(save.GetNextTournamentInstanceID(), 7);
    EXPECT_EQ(save.FindUnclaimed()->TournamentInstanceId, 6);
    EXPECT_EQ(TournamentsStorage().GetNextTournamentInstanceID(), 0);
}

TEST_F(TournamentsTest, Pictures) {
    // The steps for details and history act on a tournament screen that is already open, so the
    // order of the steps matters.
    TakePictures({{"screen", [this] { Feature().Screen.ShowScreen(); }},
                  {"join", [this] { Feature().Screen.TryPlayTournament(Model(2)); }},
                  {"details", [this] { Window<TournamentScreen>("TournamentScreen")->CardClicked.Raise(1); }},
                  {"win", [this] { Tournaments().CompleteMatch3(true, 30, 1); }},
                  {"lead", [this] { Tournaments().CompleteMatch3(true, 10'000, 1); }},
                  {"briefing", [this] { StartLevel(*game); }},
                  {"minutes", [this] { PassMinutes(35); }},
                  {"prize", [this] { Feature().Show(GameState::Match3, {}); }},
                  {"history", [this] { ShowHistory(); }}});
}

} // namespace
