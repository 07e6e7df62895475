/*
 * Plays a whole game against a local server and follows the weekly rating from the leaderboards
 * that the server sends to the coins paid for a place. A test sets the answers first, lets days
 * and play time pass, and then checks the saved state, the balance or the screen. Answers arrive
 * while the game plays, so tests wait for a change in the state before they rely on it. Test
 * bodies that touch the answers, the request handler or the requested paths directly hold
 * `access`, because the server uses them too. `app.web.simulated` takes the place of the network
 * until it is set to null.
 */
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/player/Players.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Content.h"
#include "engine/files/Preferences.h"
#include "engine/input/Hand.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/weeklyrating/RatingScreen.h"
#include "features/weeklyrating/WeeklyRatingFeatureController.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/screens/WinStreak.h"
#include "sdk/storage/KeyValueStorage.h"
#include "tests/features/GameWithServer.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Tooltips.h"
#include "ui/windows/MessageWindow.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

// Begins in the player's first week, in which no event runs yet, with an empty leaderboard and no
// past week to claim. Tests move on from there with the helpers below, which build on each other:
// `EndWeekOffline` needs `StartWeek` and `WinOffline`.
struct WeeklyRating : GameWithServer {
    WeeklyRating() : GameWithServer({"LeaderboardsConfig"}) {
        const std::string history = "/tournaments/history", claimed = history + "/claimed";
        answers.insert({{"/tournaments/leaderboard", "{}"}, {history, NoHistory}, {claimed, "null"}});
        answers["/tournaments/scores"] = "null";
        // Once a claim is reported, the past week is gone from the history, as on a server that
        // remembers what has been taken. The paths are captured by value because the handler
        // outlives the constructor.
        onRequest = [=, this](const std::string& path) {
            if (path == claimed) answers[history] = NoHistory;
        };
        SetClock(DateTime(2026, 12, 16, 9)); // a Wednesday
        game->progress.SetLevelNumber(43);
        // The level number must be in the storage before the game is opened again, or the new game
        // would start without it.
        game->storage.Flush();
        Open();
        WaitFor([this] { return State().AvailableSinceDate != DateTime(); }); // until the server knows the save
    }
    static constexpr const char* NoHistory = R"({"leaderboards":[]})";
    // Looks the feature up on each call, so it stays usable after `Open()` or `Kill()`. The
    // feature must exist by then, which is why tests wait for it after a `Kill()`.
    WeeklyRatingFeatureController& Rating() { return *game->features.FindFeature<WeeklyRatingFeatureController>(); }
    const BotsService& Bots() { return game->features.FindFeature<LeaderboardsManager>()->Bots(); }
    WeeklyRatingStateStorage& State() { return Save<WeeklyRatingStateStorage>(); }

    static std::string User(const std::string& id, const char* name, int avatarType, const char* avatar, int scores) {
        using Engine::Json;
        return Json::Object({{"socialId", id},
                             {"playerName", name},
                             {"avatarType", avatarType},
                             {"avatar", avatar},
                             {"scores", scores}})
            .ToText();
    }
    // Makes a lobby of ten: the player and nine others with 3, 6, 9 and so on up to 27 points. The
    // place follows from `ownScore`: 5 gives index 8, 7 gives index 7, 25 gives index 1 and 100
    // gives index 0. Others whose number is divisible by 4 are sent as "Zoe" with another type of
    // avatar. A negative `hoursLeft` describes a week that is over.
    std::string LeaderboardJson(int ownScore, double hoursLeft) const {
        std::string users = User(game->online.Authorization().UserID(), "", 1, "avatars/Ella", ownScore);
        for (int i = 1; i <= 9; ++i)
            users += "," + User("other" + std::to_string(i), i % 4 ? "bot_1" : "Zoe", i % 4 ? 0 : 2, "77", i * 3);
        // The start is fixed when the text is made, while the time left is a duration. A text made
        // before `PassDays` can therefore still describe a running week when it arrives.
        return "{\"startTime\":" + std::to_string(game->now().Ticks()) +
               ",\"timeLeft\":" + std::to_string(TimeSpan::FromHours(hoursLeft).Ticks()) + ",\"scoredUsers\":[" +
               users + "]}";
    }
    /// Sets the leaderboards that the server sends: that of this week, and that of a past week which the player has not
    /// claimed yet.
    void SetLeaderboards(const std::string& current, const std::string& past = "") {
        LetServerSay("/tournaments/leaderboard", current);
        LetServerSay("/tournaments/history", "{\"leaderboards\":[" + past + "]}");
    }
    // Moves from Wednesday the 16th to the 23rd, past Monday the 21st, from which the event is
    // available. The player then has 5 points and index 8, with 100 hours to go. It returns only
    // when the lobby has been filled from the server's answer.
    void StartWeek() {
        SetLeaderboards(LeaderboardJson(5, 100));
        PassDays(7);
        Play(1.5);
        WaitFor([this] { return State().ActiveEvent && State().ActiveEvent->Lobby.IsInitialized(); });
    }
    /// Opens the table of a week that is over. The player has won a prize and not taken it.
    const Engine::SceneObject& OpenWonWeek() {
        ComeHome();
        CloseWindows();
        StartWeek();
        // The answers are changed before the days pass, so that the first request after the end
        // already gets the finished week with 25 points and a new one with none. Five days are 120
        // hours, more than the 100 that were left.
        SetLeaderboards(LeaderboardJson(0, 160), LeaderboardJson(25, -1));
        PassDays(5);
        Play(1.5);
        game->ui.Tabs->ShowTab("RatingScreen");
        Play(1);
        return game->ui.Tabs->Served()->Object();
    }
    /// The network is gone until `app.web.simulated` is reset.
    void WinOffline() {
        // The web has to be cut off before the level is completed, or the score could still reach
        // the server. The handler captures nothing, so it may stay in place after this method
        // returns.
        app.web.simulated = [](auto&, auto answer) { answer({.result = Engine::WebResult::NoConnection}); };
        Rating().CompleteMatch3(true, 1);
        Play(1);
    }
    /// Lets the week end after a level won offline, without which there is no prize, and shows the button for the
    /// claim.
    void EndWeekOffline() {
        ComeHome();
        CloseWindows();
        StartWeek();
        WinOffline();
        PassDays(5);
        Play(1.5);
        game->ui.Tabs->ShowTab("RatingScreen");
        Play(1);
        // With 5 points the player is ninth, as if the offline win had never happened. A prize is
        // possible only if a test makes the server count that win later. The network is still cut
        // off here, so the game can't see these answers yet.
        SetLeaderboards(LeaderboardJson(0, 160), LeaderboardJson(5, -1));
    }
    /// Claims the prize in vain. The player must be told why, and can try again afterwards.
    void ClaimInVain() {
        Touch("Claim");
        // Failure is noticed by the end of the claim and not by a change of the balance, which
        // stays as it was.
        WaitFor([this] { return !Rating().IsClaiming(); });
        Play(1);
        const auto* message = game->technicalWindows.Find(TechnicalWindow::InternetNeeded);
        // A failed assertion leaves only this method, and the calling test goes on. It keeps the
        // null pointer from being used below.
        ASSERT_TRUE(message);
        // The message has to be answered before the next attempt, which needs to touch the button
        // on the screen again.
        message->yesButton->Press();
        Play(1);
    }
    /// Lets the server answer requests to `path` differently once it has got scores.
    void ChangeWithSentScores(const std::string& path, const std::string& answer) {
        // There is one handler at a time, so this replaces the one from the constructor. From then
        // on, a reported claim no longer empties the history.
        const std::lock_guard lock(access);
        onRequest = [=, this](const std::string& requested) {
            if (requested == "/tournaments/scores") answers[path] = answer;
        };
    }
};

TEST_F(WeeklyRating, OwnPictureIsRequestedAgain) {
    LetServerSay("/saves/meta", R"({"hasSave":false})"); // otherwise the player is signed out again
    // Pictures have to be requested from the local server, since the test recognizes the request
    // by its path there. The id "me", stored below, becomes the first part of "/me/picture".
    app.content.Load<SocialPicturesConfig>("features/friends/SocialPicturesConfig")->address = server.Address("");
    Modules::Vorrel::PersistentStorage::Set("qarn_auth_uid", "me");
    Modules::Vorrel::PersistentStorage::Set("qarn_auth_by", "3");
    app.preferences.SetText("FACEBOOK_AVATAR_PREFSKEY", "me");
    game->storage.Flush();
    Open();
    WaitFor([this] {
        const std::lock_guard lock(access);
        return requestedPaths.find("/me/picture") != std::string::npos;
    });
}

TEST_F(WeeklyRating, WonLevelsCountUntilThePrizeIsTaken) {
    Play(2);
    EXPECT_EQ(Rating().ActiveEventStatus(), WeeklyRatingFeatureController::EventStatus::Inactive)
        << "the event must not begin in the player's first week";
    // The clock stands on Wednesday the 16th, so the next Monday is the 21st.
    EXPECT_EQ(State().AvailableSinceDate, DateTime(2026, 12, 21)) << "weeks must begin on Monday";
    WeeklyRatingEventConfig sundays;
    sundays.startDay = 0;
    // Day 0 is Sunday. The 24th is a Thursday, and the week containing it began on Sunday the
    // 20th.
    EXPECT_EQ(sundays.GetStartDate(DateTime(2026, 12, 24, 15)), DateTime(2026, 12, 20));
    StartWeek();
    ASSERT_EQ(Rating().ActiveEventStatus(), WeeklyRatingFeatureController::EventStatus::Running);
    EXPECT_EQ(Rating().GetActiveEventPlayerIndex(), 8);
    EXPECT_EQ(State().ActiveEvent->Lobby.Players[8].UserName, "Player");
    // The leader is the ninth of the others with 27 points, who was sent with the avatar "77".
    // That is not an id of the game, so it has to be replaced while the lobby is filled.
    EXPECT_TRUE(State().ActiveEvent->Lobby.Players[0].AvatarId.starts_with("avatar_"))
        << "players must have an avatar of the game";
    for (auto& player : State().ActiveEvent->Lobby.Players)
        if (player.AvatarId.starts_with("avatar_")) // and a made-up name
            EXPECT_TRUE(Bots().CanLookLike(player.UserId, player.AvatarId)) << player.UserName;
    EXPECT_EQ(State().ActiveEvent->StartTimeUtc.Year(), 2026) << "the date must be the server's";
    // The server's answer agrees with the two wins below, 5 + 2 = 7, so a refresh in between can't
    // change the result. With 7 points the player overtakes the one with 6 and moves from index 8
    // to 7.
    SetLeaderboards(LeaderboardJson(7, 100));
    Rating().CompleteMatch3(true, 1);
    Rating().CompleteMatch3(true, 1);
    EXPECT_EQ(Rating().GetActiveEventPlayerIndex(), 7) << "the place must change at once";

    SetLeaderboards(LeaderboardJson(0, 160), LeaderboardJson(25, -1));
    // 108 hours, just enough to pass the 100 that were left.
    PassDays(4.5);
    Play(1.5);
    EXPECT_EQ(Rating().ActiveEventStatus(), WeeklyRatingFeatureController::EventStatus::Finished);
    Rating().TryFetchRemote();
    WaitFor([this] { return State().NextEvent && State().NextEvent->Lobby.IsInitialized(); });
    // The 25 points come from the history and lie between 27 and 24. The current leaderboard,
    // which has 0 for the player, belongs to the next event and must not affect this place.
    EXPECT_EQ(Rating().GetActiveEventPlayerIndex(), 1);

    const int coins = game->currencies.GetHardCurrency();
    ASSERT_TRUE(Rating().TryBeginActiveEventClaim());
    // The first claim is still waiting for the server, and a second one beside it could pay twice.
    EXPECT_FALSE(Rating().TryBeginActiveEventClaim()) << "a second claim must be refused";
    WaitFor([&] { return game->currencies.GetHardCurrency() != coins; });
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 500);
    // The reward may take a while to appear, so the touch is tried several times and may find
    // nothing.
    for (int i = 0; i < 5; ++i) {
        Play(1);
        TryTouch("Dim"); // takes the reward
    }
    Play(5);
    EXPECT_EQ(Rating().ActiveEventStatus(), WeeklyRatingFeatureController::EventStatus::Running)
        << "the next week must have begun";
}

TEST_F(WeeklyRating, LevelsWonOfflineAreSentBeforeTheRatingIsLoaded) {
    StartWeek(); // the player has 5 points
    const auto score = [this] {
        const auto& players = State().ActiveEvent->Lobby.Players;
        return players.at(static_cast<std::size_t>(Rating().GetActiveEventPlayerIndex())).Score;
    };
    WinOffline();
    EXPECT_EQ(score(), 6);

    SetLeaderboards(LeaderboardJson(5, 90));
    // The server counts 5 points until it has received scores, and 6 afterwards. If the
    // leaderboard were loaded first, its 5 would replace the 6 that the player has already seen.
    ChangeWithSentScores("/tournaments/leaderboard", LeaderboardJson(6, 90));
    app.web.simulated = nullptr;
    Rating().TryFetchRemote();
    // About 100 hours were left before, so an end less than 91 hours away shows that the new
    // answer with its 90 has arrived. The score can't show this, because it is 6 both before and
    // after.
    WaitFor([this] { return State().ActiveEvent->EndTimeUtc < game->now() + TimeSpan::FromHours(91); });
    EXPECT_EQ(score(), 6);
}

TEST_F(WeeklyRating, LevelsWonOfflineCountForThePrize) {
    EndWeekOffline();
    // The prize depends on the order of requests: history asked for before the scores are sent has
    // 5 points and index 8, and afterwards 25 points and index 1, which pays 500.
    ChangeWithSentScores("/tournaments/history", R"({"leaderboards":[)" + LeaderboardJson(25, -1) + "]}");
    const int coins = game->currencies.GetHardCurrency();
    // Three ways to fail: no connection, an error status, and a page that arrives with status 200
    // but isn't the expected data, as from a network that wants a login. Each is tried twice to
    // show that a failed claim leaves the button usable.
    const Engine::WebAnswer faults[] = {{.result = Engine::WebResult::NoConnection},
                                        {.result = Engine::WebResult::HttpError, .status = 503},
                                        {.result = Engine::WebResult::Success, .status = 200, .body = "<html>Log in"}};
    for (auto& fault : faults) {
        app.web.simulated = [&](auto&, auto answer) { answer(fault); };
        for (int attempt = 0; attempt < 2; ++attempt) ClaimInVain();
    }
    app.web.simulated = nullptr;
    Touch("Claim");
    WaitFor([this] { return !State().ActiveEvent; });
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 500);
}

TEST_F(WeeklyRating, LevelsWonOfflineAreSentAgainIfTheyGetLost) {
    EndWeekOffline();
    {
        const std::lock_guard lock(access);
        answers.erase("/tournaments/scores");
        const std::string history = R"({"leaderboards":[)" + LeaderboardJson(25, -1) + "]}";
        // The first request with scores only sets `hasGotLost` and finds no answer. From the
        // second on, the server accepts them and reports 25 points. The lambda is mutable because
        // it keeps this flag between requests.
        onRequest = [this, history, hasGotLost = false](const std::string& path) mutable {
            if (path != "/tournaments/scores" || !std::exchange(hasGotLost, true)) return;
            answers[path] = "null";
            answers["/tournaments/history"] = history;
        };
    }
    const int coins = game->currencies.GetHardCurrency();
    app.web.simulated = nullptr;
    Touch("Claim");
    WaitFor([this] { return !State().ActiveEvent; });
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 500);
}

TEST_F(WeeklyRating, RefusedLevelsDoNotBlockTheClaim) {
    EndWeekOffline();
    {
        const std::lock_guard lock(access);
        // Without an entry for this path, no attempt to send the scores can succeed, unlike in the
        // test above. The claim must still come to an end, and the player must not be told that
        // the internet is missing.
        answers.erase("/tournaments/scores");
    }
    app.web.simulated = nullptr;
    Touch("Claim");
    WaitFor([this] { return !State().ActiveEvent; });
    EXPECT_FALSE(game->technicalWindows.Find(TechnicalWindow::InternetNeeded));
}

TEST_F(WeeklyRating, NewTooltipReplacesTheLastOne) {
    ComeHome();
    CloseWindows();
    auto& tab = *game->ui.Screens->Find("MetaHudScreen")->Object().FindDescendant("Rating");
    for (const char* text : {"weekly_rating.lead", "weekly_rating.lost"}) {
        // Each tooltip would last 5 seconds and the second follows after 1, so both would be there
        // if the first weren't removed.
        TextTooltip::ShowFor(5, tab, text, TooltipAlign::Up);
        Play(1);
    }
    EXPECT_EQ(tab.GetAllBelow<TextTooltip>().size(), 1u);
}

TEST_F(WeeklyRating, NewPlaceIsAnnouncedWhenNothingCoversTheButton) {
    ComeHome();
    CloseWindows();
    StartWeek();
    CloseWindows();
    const auto& tab = *game->ui.Screens->Find("MetaHudScreen")->Object().FindDescendant("Rating");
    // The window is opened before the place changes from index 8 to 0. The announcement must wait
    // and not get lost, as it is expected once the window is closed.
    MessageWindow::Open(MessageType::NoInternetConnection, [] {});
    SetLeaderboards(LeaderboardJson(100, 100));
    Rating().TryFetchRemote();
    WaitFor([this] { return Rating().GetActiveEventPlayerIndex() == 0; });
    Play(2);
    EXPECT_FALSE(tab.GetBelow<TextTooltip>()) << "a window covers the button";
    CloseWindows();
    Play(2);
    EXPECT_TRUE(tab.GetBelow<TextTooltip>());
}

TEST_F(WeeklyRating, TooltipDoesNotCoverTheButtonsOfTheScreen) {
    ComeHome();
    StartWeek();
    CloseWindows();
    game->ui.Tabs->ShowTab("RatingScreen", true);
    auto& tab = *game->ui.Screens->Find("MetaHudScreen")->Object().FindDescendant("Rating");
    const auto& page = *game->ui.Tabs->Find("RatingScreen")->Object().FindDescendant("Week");
    for (const char* name : {"LogIn", "Claim"}) {
        Play(2);
        TextTooltip::ShowFor(5, tab, Engine::Translate("weekly_rating.lost"), TooltipAlign::Up);
        Play(1);
        const auto& button = *page.FindChild(name);
        const auto place = Engine::Hand::PlaceOf(button);
        ASSERT_TRUE(place) << name;
        EXPECT_TRUE(Engine::Hand::CanPress(button, *place)) << name;
        // Ending the week turns the page from "LogIn" to "Claim" for the second round. After that
        // round the line has no further effect on the test.
        State().ActiveEvent->EndTimeUtc = game->now(); // shows the other button
    }
}

TEST_F(WeeklyRating, ChangedPlaceIsShownWhenThePlayerOpensTheWeek) {
    ComeHome();
    CloseWindows();
    StartWeek();
    CloseWindows();
    game->ui.Tabs->ShowTab("RatingScreen", true);
    Play(1);
    const auto choose = [this](const char* page) {
        const auto& tabs = *game->ui.Tabs->Find("RatingScreen")->Object().FindDescendant("Tabs");
        tabs.FindChild(page)->Get<Engine::Toggle>()->SetOn(true);
        Play(1.1);
    };
    const auto* badge = game->ui.Screens->Find("MetaHudScreen")->Object().FindDescendant("Rating")->FindChild("Badge");
    // The week must be out of sight when the place changes, since opening its page is what removes
    // the badge.
    choose("World");
    EXPECT_FALSE(badge->IsActive());
    SetLeaderboards(LeaderboardJson(7, 100));
    Rating().CompleteMatch3(true, 1);
    Rating().CompleteMatch3(true, 1);
    Play(1.1);
    EXPECT_TRUE(badge->IsActive());
    choose("Week");
    EXPECT_FALSE(badge->IsActive());
    // Three more wins make 10 points, which beats the 9 of another player and moves the index from
    // 7 to 6. The page of the week is already open this time, and being open alone must not remove
    // the badge.
    SetLeaderboards(LeaderboardJson(10, 100));
    for (int i = 0; i < 3; ++i) Rating().CompleteMatch3(true, 1);
    Play(1.1);
    EXPECT_TRUE(badge->IsActive()) << "the badge must stay until the player opens the week";
}

TEST_F(WeeklyRating, ReplacesTheWinStreakAfterAWinIfTheConfigWantsIt) {
    ComeHome();
    CloseWindows();
    StartWeek();
    game->winStreak.GiveStreak(2);
    SetLeaderboards(LeaderboardJson(7, 100));
    // Two won levels raise 5 points to 7. That is index 7 among the ten rows and is shown as place
    // 8, because places are counted from 1.
    for (int i = 0; i < 2; ++i) PlayLevel();
    ShowVictory();
    Play(3);
    EXPECT_FALSE(app.scenes.Find<WinStreakPanel>());
    auto* table = app.scenes.Find<WeeklyRatingVictoryPanelWidget>();
    ASSERT_TRUE(table) << "with the shipped config the standings must be shown";
    const auto rows = table->Object().GetAllBelow<LeaderboardPlayerInfoControl>();
    ASSERT_EQ(rows.size(), 10u);
    EXPECT_EQ(rows[7]->UserId(), LocalLeaderboard::PlayerId());
    EXPECT_EQ(rows[7]->Object().FindDescendant("Place")->Get<Engine::Text>()->GetText(), "8");
    // The place is computed before the routine starts, so the routine doesn't depend on the row,
    // which disappears with the window.
    app.scenes.routines.Start(
        [place = Engine::Hand::PlaceOf(rows[6]->Object()).value()] { return Engine::Hand::Tap(place); });
    Play(1);
    ASSERT_FALSE(app.scenes.Find<WeeklyRatingVictoryPanelWidget>()) << "a tap anywhere must end the window";

    // With priority 0 the win streak has to come back, which shows that the config decides and not
    // the state of the rating.
    Changeable<WeeklyRatingEventConfig>().bottomContentConfig.PriorityRatingVictory = 0;
    ShowVictory();
    Play(3);
    EXPECT_TRUE(app.scenes.Find<WinStreakPanel>());
    EXPECT_FALSE(app.scenes.Find<WeeklyRatingVictoryPanelWidget>());
}

TEST_F(WeeklyRating, NothingIsPaidWithoutAnAnswerOfTheServer) {
    StartWeek();
    // Both answers are valid JSON, but numbers stand where objects are expected.
    SetLeaderboards("5", "5");
    WaitFor([this] { // until answers from before have arrived
        Rating().TryFetchRemote();
        const std::lock_guard lock(access);
        return requestedPaths.find("/history") != std::string::npos;
    });
    PassDays(5);
    Play(1.5);
    const int coins = game->currencies.GetHardCurrency();
    ASSERT_TRUE(Rating().TryBeginActiveEventClaim());
    // A new claim can begin only after the first has ended, so its success shows that the failure
    // was handled. It also starts a second claim, which must not pay either.
    WaitFor([this] { return Rating().TryBeginActiveEventClaim(); });
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    EXPECT_TRUE(State().ActiveEvent) << "the event must stay, so that the player can try again";
}

TEST_F(WeeklyRating, SeenPrizeIsPaidHoweverTheGameEnds) {
    StartWeek();
    SetLeaderboards(LeaderboardJson(0, 160), LeaderboardJson(25, -1));
    PassDays(5);
    Play(1.5);
    const int coins = game->currencies.GetHardCurrency();
    ASSERT_TRUE(Rating().TryBeginActiveEventClaim());
    WaitFor([&] { return game->currencies.GetHardCurrency() != coins; });
    // The game ends after the coins have been added but before the reward is taken on the screen.
    // The balance must already be saved by then, together with the fact that it was paid.
    Kill();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 500);
    WaitFor([this] { return game->features.FindFeature<WeeklyRatingFeatureController>() != nullptr; });
    EXPECT_FALSE(Rating().TryBeginActiveEventClaim()) << "the prize must be paid only once";
}

TEST_F(WeeklyRating, PlayerMayLeaveWhileThePrizeRises) {
    const Engine::SceneObject& screen = OpenWonWeek();
    const int coins = game->currencies.GetHardCurrency();
    Touch("Claim");
    EXPECT_FALSE(screen.FindDescendant("Claim")->Get<Engine::Button>()->CanBeUsed())
        << "the server has not answered yet";
    WaitFor([&] { return game->currencies.GetHardCurrency() != coins; });
    // A short moment is enough for the rewards to be on their way and not yet gone, which is when
    // the player leaves below.
    Play(0.1);
    EXPECT_TRUE(screen.GetBelow<RewardListTooltip>()->Visible()) << "the rising rewards are gone too soon to be read";
    game->ui.Tabs->ShowTab("MetaScreen");
    Play(3);
    // The lists are searched even when inactive, because the screen is hidden now. None may be
    // left locked by the interrupted animation.
    for (const auto* list : screen.GetAllBelow<Engine::ScrollView>(Engine::Inactive::Too))
        EXPECT_TRUE(list->dragEnabled) << list->Object().Name();
}

TEST_F(WeeklyRating, PrizeIsSeenFromTheOtherLeaderboards) {
    OpenWonWeek();
    Touch("Claim");
    // The player changes the page while the claim is still waiting for its answer, so the reward
    // has to appear without the page of the week.
    game->ui.Tabs->Find("RatingScreen")
        ->Object()
        .FindDescendant("Tabs")
        ->FindChild("World")
        ->Get<Engine::Toggle>()
        ->SetOn(true);
    WaitFor([this] { return game->ui.FindActiveFrame("RewardsWindow") != nullptr; });
}

TEST_F(WeeklyRating, ListOfPrizesDisappearsWithItsWeek) {
    const Engine::SceneObject& screen = OpenWonWeek();
    const int coins = game->currencies.GetHardCurrency();
    Touch("Claim");
    WaitFor([&] { return game->currencies.GetHardCurrency() != coins; });
    const auto& podium = *screen.FindDescendant("Podium");
    const float restX = podium.LocalPosition().x;
    // Advances in small steps, for at most 4 seconds, to stop just after the podium has begun to
    // move. The list of prizes has to be opened while the old week is still on its way out.
    for (int i = 0; i < 100 && podium.LocalPosition().x == restX; ++i) Play(0.04);
    ASSERT_LT(podium.LocalPosition().x, restX) << "the old week must fly out";
    Touch("Prize");
    ASSERT_TRUE(screen.GetBelow<RewardListTooltip>()->Visible());
    Play(2);
    EXPECT_FALSE(screen.GetBelow<RewardListTooltip>()->Visible());
}

TEST_F(WeeklyRating, LateAnswerDoesNotRestoreAPaidWeek) {
    StartWeek();
    const std::string past = LeaderboardJson(25, -1);
    SetLeaderboards(LeaderboardJson(0, 160), past);
    PassDays(5);
    Play(1.5);
    WaitFor([this] { return State().NextEvent && State().NextEvent->Lobby.IsInitialized(); });
    Engine::Web::Handler respondLate;
    // Keeps the handler of a request instead of answering it, so that the test can answer when it
    // likes. The network is restored only when a request has been caught, and the claim then runs
    // normally.
    app.web.simulated = [&](auto&, auto answer) { respondLate = answer; };
    Rating().TryFetchRemote();
    WaitFor([&] { return bool(respondLate); });
    app.web.simulated = nullptr;
    ASSERT_TRUE(Rating().TryBeginActiveEventClaim());
    WaitFor([this] { return !State().ActiveEvent; });
    for (int i = 0; i < 5; ++i) Play(1), TryTouch("Dim"); // takes the reward
    Play(5);
    ASSERT_EQ(Rating().ActiveEventStatus(), WeeklyRatingFeatureController::EventStatus::Running);
    // The answer still contains the week that has been paid. It must not take the place of the
    // running one. The handler is called directly, so the body needs the outer object with
    // "isSuccess" and "data", which the texts for `LetServerSay` don't have.
    respondLate({.result = Engine::WebResult::Success,
                 .status = 200,
                 .body = R"({"isSuccess":true,"data":{"leaderboards":[)" + past + "]}}"});
    Play(1);
    EXPECT_EQ(Rating().ActiveEventStatus(), WeeklyRatingFeatureController::EventStatus::Running);
}

// The parameter tells whether the next week has ended as well before the game is started again.
struct LostResponses : WeeklyRating, testing::WithParamInterface<bool> {};

TEST_P(LostResponses, DoNotLosePrizes) {
    StartWeek();
    SetLeaderboards(LeaderboardJson(0, 160), LeaderboardJson(25, -1));
    PassDays(5);
    Play(1.5);
    {
        const std::lock_guard lock(access);
        // The request still reaches the server, whose handler empties the history, but the game
        // gets no proper answer. The server then regards the prize as taken while the game hasn't
        // paid it, so the prize can come only from what the game has saved.
        answers.erase("/tournaments/history/claimed");
    }
    ASSERT_TRUE(Rating().TryBeginActiveEventClaim());
    WaitFor([this] {
        const std::lock_guard lock(access);
        return answers["/tournaments/history"] == NoHistory;
    });
    const bool isNextWeekOver = GetParam();
    if (isNextWeekOver) {
        PassDays(7);
        // This must follow the wait above, or the handler would empty the new history as well.
        // Seven days are 168 hours, more than the 160 of the next week. Its 0 points put the
        // player last, so the 500 coins expected below can belong only to the earlier week.
        SetLeaderboards(LeaderboardJson(0, 160), LeaderboardJson(0, -1)); // a week in which the player hasn't played
    }
    Kill();
    WaitFor([this] { return game->features.FindFeature<WeeklyRatingFeatureController>() != nullptr; });
    const int coins = game->currencies.GetHardCurrency();
    Rating().TryFetchRemote();
    WaitFor([this] { return State().NextEvent && State().NextEvent->Lobby.IsInitialized(); });
    ASSERT_TRUE(Rating().TryBeginActiveEventClaim());
    WaitFor([&] { return !State().ActiveEvent || State().ActiveEvent->RewardsReceived; });
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 500);
}

INSTANTIATE_TEST_SUITE_P(All, LostResponses, testing::Bool(),
                         [](const auto& info) { return info.param ? "WhenTheNextWeekIsOverToo" : "InTheSameWeek"; });

TEST(WeeklyRatingRules, PlayersWithoutWinsGetNoPrize) {
    WeeklyRatingEventConfig config;
    config.rewards.resize(3);
    const auto prizes = static_cast<int>(config.Prizes().size());
    WeeklyRatingEventLobby lobby;
    for (const char* id : {"me", "a", "b", "c", "d"}) lobby.Players.push_back({id});
    // Copied before sorting, so that the small lobby still starts with "me", followed by two
    // others.
    auto small = lobby;
    small.Players.resize(3);
    lobby.Sort("me", prizes);
    EXPECT_EQ(lobby.FindPlayerIndex("me"), prizes) << "the player must be on the first place without a prize";
    // The point goes to whoever is last after the first sort, and the checks below count on that
    // being "d".
    lobby.Players.back().Score = 1;
    lobby.Sort("d", prizes);
    EXPECT_EQ(lobby.FindPlayerIndex("d"), 0) << "with a won level the player must keep the prize";
    small.Sort("me", prizes);
    EXPECT_EQ(small.FindPlayerIndex("me"), 0) << "the player must be first when nobody else is there";
}

TEST_F(WeeklyRating, Pictures) {
    // The steps run in one game and build on each other, so their order matters.
    TakePictures({{"week", [this] { StartWeek(); }},
                  {"silence", // the server doesn't know yet who takes part
                   [this] {
                       PassDays(7);
                       Play(1.5);
                   }},
                  {"rating", [this] { game->ui.Tabs->ShowTab("RatingScreen", true); }},
                  {"meta", [this] { game->ui.Tabs->ShowTab("MetaScreen", true); }},
                  {"win",
                   [this] {
                       for (int i = 0; i < 20; ++i) Rating().CompleteMatch3(true, 1);
                   }},
                  {"claim",
                   [this] {
                       Rating().TryBeginActiveEventClaim();
                       WaitFor([this] { return !State().ActiveEvent; });
                   }},
                  {"over", [this] {
                       SetLeaderboards(LeaderboardJson(0, 160), LeaderboardJson(25, -1));
                       PassDays(5);
                       Play(2);
                   }}});
}

} // namespace
