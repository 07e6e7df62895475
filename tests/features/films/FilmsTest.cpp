/*
 * Plays the places where a rewarded film is offered and checks what the player gets, when the
 * coins become visible and which touches may start a film. A shared fixture brings the player home
 * at level 20, finds placements in the configuration and watches a film to its end. One fixture
 * built on it deals with lives, moves, boosters, victories, tasks and the chest for watched films,
 * the other with the roulette in the bank. Tests start a film by a touch or an event, call
 * WatchFilm and compare the balance, the counters and the open windows. Balance and counters are
 * checked apart, because a prize may be paid before it is shown.
 */
#include "features/films/Films.h"

#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/shop/Shop.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/window/Screen.h"
#include "features/goldenticket/GoldenTicket.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "meta/screens/TasksWindow.h"
#include "meta/screens/WinStreak.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankRoulette.h"
#include "ui/shop/BankWindowController.h"
#include "ui/shop/PriceButton.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Counter.h"
#include "widgets/OfferStrip.h"

#include <set>

using namespace Dodi;

namespace {

struct WithFilms : PlayerWithFingers {
    explicit WithFilms(std::vector<std::string> configs) : PlayerWithFingers(std::move(configs)) {
        game->progress.SetLevelNumber(20);
        ComeHome();
        Play(2);
    }
    // Returns a reference into the loaded configuration, so changes apply to the game itself. The
    // id must exist there, because the result of the search is dereferenced without a check.
    PlacementInfo& Placement(const std::string& id) {
        auto& placements = app.content.Load<AdvertisementConfig>("shop/AdvertisementConfig")->PlacementInfos;
        return *std::ranges::find(placements, id, &PlacementInfo::placementId);
    }
    // Adds a condition to the placement under which players who have paid get no film there. It
    // takes effect in a test once a purchase has been made.
    void TakeFromPayers(const std::string& id) {
        Placement(id).placementStartingInfos.push_back({PlacementStartReason::AdsSegmentation, 0});
    }
    bool IsFilmPlaying() { return app.scenes.FindObject("LocalAd") != nullptr; }
    // A film must already be playing. Nine seconds pass before its Close button is pressed, and
    // one more lets the reward arrive. The assertion leaves only this method, not the calling
    // test, so a test without a film goes on with its own checks.
    void WatchFilm() {
        ASSERT_TRUE(IsFilmPlaying());
        Play(9);
        app.scenes.FindObject("LocalAd")->FindDescendant("Close")->Get<Engine::Button>()->Press();
        Play(1);
    }
};

struct Films : WithFilms {
    Films() : WithFilms({"FilmsConfig"}) {}
    // Returns null if the tasks contain no film. The window of the tasks must be open.
    Engine::SceneObject* FilmAmongTasks() {
        return Window<TasksWindow>("TasksWindow")->Object().FindDescendant("RewardTaskButton");
    }
    /// Watches the last film that the chest needs, and then looks at the full chest for some seconds.
    void FillChest() {
        // The chest needs ten films, so with nine counted the next one fills it.
        Save<AdvertisementStorage>().WatchedAdsForChestCount = 9;
        Press(game->CurrentHome->Screen()->LevelButton().AdsButton().Object());
        Play(1);
        WatchFilm();
        Play(3);
    }
    /// Returns the button that opens the full chest in this frame, or null if the player can't see it.
    const Engine::SceneObject* ButtonOfChest(const std::string& frame) {
        // The frame may be closed, or open with a hidden button. Both give null, so a test can ask
        // for the popup and for the window of the tasks in the same way.
        const BaseFrame* parent = game->ui.FindActiveFrame(frame);
        const auto* button = parent ? parent->Object().FindDescendant("Claim") : nullptr;
        return button && button->IsLive() ? button : nullptr;
    }
    // Opens the full chest from the given frame. The frame must close, the count of films must
    // start again at 0, and the chest must bring exactly 250 coins.
    void TakeChestFrom(const std::string& frame) {
        const int coins = game->currencies.GetHardCurrency();
        ASSERT_TRUE(ButtonOfChest(frame));
        Press(*ButtonOfChest(frame));
        Play(1);
        EXPECT_FALSE(game->ui.FindActiveFrame(frame));
        EXPECT_EQ(Save<AdvertisementStorage>().WatchedAdsForChestCount, 0);
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 250);
    }
    void ChooseFilmAmongTasks() {
        game->CurrentHome->ShowQuestsWindow();
        Play(1);
        ASSERT_TRUE(FilmAmongTasks());
        // Raises the action of the task directly instead of touching the button, so the film
        // starts wherever the task stands in the list.
        FilmAmongTasks()->Get<QuestTaskView>()->PressButtonAction.Raise();
        Play(1);
    }
};

TEST_F(Films, GiveALife) {
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    game->CurrentHome->Screen()->OnLivesPressed.Raise();
    Play(1);
    auto* window = Window<LivesWindow>("LivesWindow");
    ASSERT_TRUE(window);
    EXPECT_FALSE(window->Object().FindDescendant("Film")->IsActive()) << "at home there must be no film for a life";
    game->ui.Windows->Hide();
    Play(1);
    // Without lives a new try is refused, and this opens the same window again, now with the film.
    // The pointer from the first opening is still used for it below.
    EXPECT_FALSE(game->match3.MayTryAgain());
    Play(1);
    // Looks the button up at each call, so the position after the film is the current one and can
    // be compared with the stored one.
    const auto pricePosition = [&] { return window->Object().FindDescendant("Refill")->Position(); };
    const auto priceBefore = pricePosition();
    Touch("Film");
    Play(1);
    WatchFilm();
    EXPECT_EQ(game->lives.CurrentLivesCount(), 1);
    EXPECT_TRUE(IsHeard("HudLivesLand"));
    EXPECT_FALSE(window->Object().FindDescendant("Film")->IsActive()) << "with a life the film must not be offered";
    EXPECT_EQ(pricePosition(), priceBefore) << "the price must not move below the finger that has started the film";
}

TEST_F(Films, LetALostLevelContinue) {
    int moves = 0;
    game->currencies.AddHardCurrency(5000, ExpenseType::Free, "test");
    const int coins = game->currencies.GetHardCurrency();
    // Stands for the level that goes on. The number of moves has to be read before the purchase,
    // because buying may change which lot is the current one.
    const auto goOn = [&] {
        moves = game->match3.GetCurrentAdditionalStepsLot().StepsNumber;
        EXPECT_TRUE(game->match3.BuyCurrentAdditionalStepsLot());
    };
    ShowOutOfMoves(goOn);
    Play(1);
    Touch("filmButton");
    Play(1);
    WatchFilm();
    EXPECT_EQ(moves, 3);
    EXPECT_EQ(game->match3.OutOfMoveCount(), 1);
    // Called by hand as if the player had run out of moves a second time in the same level. The
    // lot must still have 3 moves and leave the balance as it was.
    goOn();
    EXPECT_EQ(moves, 3) << "the next offer must have the same number of moves";
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins)
        << "after a film, further moves in this level must cost nothing";
    ShowOutOfMoves({});
    Play(1);
    Touch("purchaseButton");
    Play(0.1);
    // A touch on the button must not change the counter within a tenth of a second, since this
    // offer is still the free one.
    EXPECT_EQ(game->ui.Windows->Root().GetBelow<MetaScreenStatisticsContainer>()->Count(), coins);
    // A new level ends the free offers: the same call now gets 5 moves and takes coins for them.
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    goOn();
    EXPECT_EQ(moves, 5);
    EXPECT_LT(game->currencies.GetHardCurrency(), coins);
}

TEST_F(Films, LeaveTheWindowForMovesWithTheFirstPurchaseIfPayersGetNone) {
    // The placement, the additional configuration and the date are all prepared before Open, so
    // that the game starts with them.
    TakeFromPayers(RewardedPlacements::AddMovesMatch3Step1);
    configs.push_back("SingleOfferFeatureConfig");
    SetClock(Base::DateTime(2026, 6, 5, 10)); // a Friday with an offer
    Open();
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    // Ends the level as lost without playing it, which leads to the window for further moves.
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(false));
    Play(5);
    ASSERT_TRUE(app.scenes.FindObject("filmButton"));
    const auto* strip = app.scenes.Find<OfferStrip>();
    ASSERT_TRUE(strip && strip->Object().GetBelow<PriceButton>());
    // Buys from the strip inside the window. The player now counts as a payer, so the film must go
    // while the button for buying moves stays.
    Press(strip->Object().GetBelow<PriceButton>()->Object());
    Play(4);
    Touch("continueButton");
    Play(1);
    EXPECT_TRUE(app.scenes.FindObject("purchaseButton")) << "the player still needs moves";
    EXPECT_FALSE(app.scenes.FindObject("filmButton"));
}

TEST_F(Films, GiveABoosterForTheNextLevel) {
    using enum Puzzle::Match3::StartBoosterType;
    // One bomb is owned and selected before the film, which brings a rocket. Both must be among
    // the boosters taken for the level, so the reward must not replace the selection.
    game->boosters.AddStartBoostersCount(Bomb, 1, ExpenseType::Free, "test");
    StartLevel(*game);
    Play(1);
    game->boosters.SelectStartBooster(Bomb, true);
    Touch("Watch");
    Play(1);
    WatchFilm();
    auto* briefing = Window<LevelBriefingWindow>("LevelBriefingWindow");
    ASSERT_TRUE(briefing);
    EXPECT_FALSE(briefing->Offer().FindDescendant("Watch")->IsActive())
        << "a film must not be offered again after it was watched";
    EXPECT_THAT(game->boosters.TakeBoostersToSpawn(), testing::IsSupersetOf({Rocket, Bomb}))
        << "both the film's booster and the selected one must be used";
}

TEST_F(Films, PlayingImmediatelyKeepsSelectedBoosters) {
    using enum Puzzle::Match3::StartBoosterType;
    game->boosters.AddStartBoostersCount(Bomb, 1, ExpenseType::Free, "test");
    StartLevel(*game);
    Play(1);
    game->boosters.SelectStartBooster(Bomb, true);
    Touch("Watch");
    Play(1);
    WatchFilm();
    // Play is raised right after the film, while windows about the reward may still be open. The
    // level must start with the bomb selected, and neither windows nor popups may remain.
    Window<LevelBriefingWindow>("LevelBriefingWindow")->OnPlayPressed.Raise();
    Play(5);
    EXPECT_EQ(game->states.State(), GameState::Match3);
    EXPECT_TRUE(game->match3.GetStartBoosterActivity().contains(Bomb));
    EXPECT_FALSE(game->ui.Windows->Served()) << "no window may stay open in the level";
    EXPECT_FALSE(game->ui.Popups->Served());
}

TEST_F(Films, FillAChestThatWaitsForATouch) {
    FillChest();
    TakeChestFrom("AdsChestPopup");
}

TEST_F(Films, FullChestDoesNotWaitOverACraft) {
    FillChest();
    // Makes sure that the chest was visible before the change of state. Without this the last
    // check would also pass if no chest had ever appeared.
    ASSERT_TRUE(ButtonOfChest("AdsChestPopup"));
    game->states.SetGameStateForced(GameState::Quon); // crafts may begin without a cover, which would hide the chest
    Play(1);
    EXPECT_FALSE(ButtonOfChest("AdsChestPopup"));
}

TEST_F(Films, FullChestCanBeOpenedAmongTheTasks) {
    const auto openTasks = [this] {
        Press(game->CurrentHome->Screen()->TasksButton().Object());
        Play(1);
    };
    openTasks();
    EXPECT_FALSE(ButtonOfChest("TasksWindow")) << "the chest is empty";
    // The window must be closed first, because the film that fills the chest is started from the
    // button at home.
    game->ui.Windows->Hide();
    FillChest();
    openTasks();
    // The popup that FillChest has left at home must give way when the tasks open, and the chest
    // must then be found in their window instead.
    EXPECT_FALSE(game->ui.FindActiveFrame("AdsChestPopup")) << "the chest must not cover a window";
    TakeChestFrom("TasksWindow");
}

TEST_F(Films, BoostersFromTheChestCanBeUsedInTheLevel) {
    using Puzzle::Match3::InGameBoosterType;
    // Ten films make a full chest, so it can be opened in the level without watching one.
    Save<AdvertisementStorage>().WatchedAdsForChestCount = 10;
    game->states.SwitchToState(GameState::Match3);
    Play(5);
    const int countBefore = game->boosters.GetInGameBoosterCount(InGameBoosterType::Single);
    game->bank.Chest.Open();
    Play(2);
    const int count = game->boosters.GetInGameBoosterCount(InGameBoosterType::Single);
    ASSERT_GT(count, countBefore);
    const Engine::SceneObject* panel = app.scenes.FindObject("BoostersPanel(Clone)");
    ASSERT_TRUE(panel);
    // The text on the panel must follow the balance. A count that changes only in the save would
    // leave the player with a booster that the panel does not show.
    EXPECT_EQ(panel->FindDescendant("Single")->FindDescendant("counterText")->Get<Engine::Text>()->GetText(),
              std::to_string(count));
}

TEST_F(Films, ChestAppearsAfterTheTasksWindowHasClosed) {
    ChooseFilmAmongTasks();
    WatchFilm();
    ASSERT_TRUE(Window<TasksWindow>("TasksWindow"));
    const auto isShown = [this] { return game->ui.FindActiveFrame("AdsChestPopup") != nullptr; };
    EXPECT_FALSE(isShown()) << "the chest must not cover the tick of the task";
    // Waits up to ten seconds in steps of a tenth. The popup has to come by itself once the window
    // of the tasks has gone, without a touch.
    for (int i = 0; i < 100 && !isShown(); ++i) Play(0.1);
    EXPECT_TRUE(isShown());
}

TEST_F(Films, OffersDoNotCoverOtherPartsOfLevelWindows) {
    // Gives the area of an object in the coordinates of the canvas, so that objects with different
    // parents and scales can be compared. Two opposite corners are converted, and their difference
    // is the size: corners at (10, 20) and (110, 70) give 100 by 50.
    const auto areaOf = [this](const Engine::SceneObject& object) {
        const Base::Rect localRect = object.Rectangle()->OwnRect();
        const auto toCanvas = [&](Base::Vector2 corner) {
            return game->ui.Object().WorldToLocal(object.LocalToWorld(Base::Vector3(corner))).XY();
        };
        const Base::Vector2 from = toCanvas({localRect.x, localRect.y}), size = toCanvas(localRect.Max()) - from;
        return Base::Rect(from.x, from.y, size.x, size.y);
    };
    // A streak must exist before the victory, or its panel would not be there to be compared with
    // the offer.
    game->winStreak.GiveStreak(2);
    ShowVictory();
    for (const float notch : {0.0f, 132.0f}) {
        // The notch is taken off at both ends. With 132 the usable height is 2436 - 264 = 2172,
        // which leaves the offer and the streak less room.
        app.screen.SetSafeArea({0, notch, 1125, 2436 - 2 * notch});
        Play(4);
        const auto* streak = app.scenes.Find<WinStreakPanel>();
        ASSERT_TRUE(streak);
        EXPECT_FALSE(areaOf(app.scenes.Find<FilmOffer>()->Object()).Overlaps(areaOf(streak->Object()))) << notch;
    }

    game->progress.SetLevelNumber(29); // a hard level, whose victory pays more
    StartLevel(*game);
    Play(3);
    const auto* briefing = Window<LevelBriefingWindow>("LevelBriefingWindow");
    ASSERT_TRUE(briefing);
    const auto prize = areaOf(*briefing->Object().FindDescendant("coinReward"));
    const auto& goals = briefing->Object().FindDescendant("goalsRoot")->Children();
    // The loop below would pass without checking anything if there were no goals.
    ASSERT_FALSE(goals.empty());
    for (const auto& goal : goals) EXPECT_FALSE(areaOf(*goal).Overlaps(prize));
    Touch("Info");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("WinStreakInfoWindow"));
    game->ui.Windows->Hide();
    Play(1);
    EXPECT_TRUE(app.scenes.Find<FilmOffer>()) << "the film must still be offered after the window about the streak";
}

/// Impatient players tap on while they wait for the prize.
TEST_F(Films, PrizeForAVictoryIsShownToPlayersWhoKeepTapping) {
    game->progress.SetLevelNumber(24); // a chest follows every fifth level
    game->states.SwitchToState(GameState::Match3);
    Play(6);
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    // The middle of the width at 97 percent of the height, where a touch hits no button but still
    // counts as a tap to continue.
    const Base::Vector2 besideAll = app.screen.Size() * Base::Vector2(0.5f, 0.97f);
    // One tap per second, until the window after the victory offers the film. The number of rounds
    // is limited so that a missing offer fails the test instead of blocking it.
    for (int i = 0; i < 20 && !app.scenes.Find<FilmOffer>(); ++i) {
        TouchAt(besideAll);
        Play(1);
    }
    Play(2);
    ASSERT_TRUE(app.scenes.Find<FilmOffer>());
    Press(*app.scenes.Find<FilmOffer>()->Object().FindDescendant("Watch"));
    Play(1);
    WatchFilm();
    const auto isPrizeShown = [this] { return game->ui.FindActiveFrame("VictoryChestWindow") != nullptr; };
    // There is no pause between these taps, so they follow each other as fast as TouchAt allows.
    // They may hurry the way to the prize but must not skip it or leave the level.
    for (int i = 0; i < 50 && !isPrizeShown(); ++i) TouchAt(besideAll);
    Play(0.5);
    EXPECT_TRUE(isPrizeShown());
    EXPECT_EQ(game->states.State(), GameState::Match3) << "the touches must not lead home";
}

/// The offer of a film falls on the place where many players rest their thumb.
TEST_F(Films, DoNotStartWhenThePlayerOnlyContinuesAfterAWin) {
    // Presses the button wherever it is at that moment, even while it falls, and then waits a
    // second. The offer must exist when this is called.
    const auto touchFilm = [this] {
        Press(*app.scenes.Find<FilmOffer>()->Object().FindDescendant("Watch"));
        Play(1);
    };
    ShowVictory();
    // The two waits lie on either side of the landing. After 0.8 seconds the offer still falls and
    // a touch means to continue, while after 1 second it has landed but its button does not react
    // yet. The second that touchFilm waits is enough for the next touch to start the film.
    Play(0.8);
    touchFilm();
    EXPECT_FALSE(IsFilmPlaying());
    EXPECT_FALSE(app.scenes.Find<FilmOffer>()) << "a touch must close the window while the offer falls";
    ShowVictory();
    Play(1);
    touchFilm();
    EXPECT_FALSE(IsFilmPlaying());
    ASSERT_TRUE(app.scenes.Find<FilmOffer>()) << "players who want the film must not lose it by a quick touch";
    touchFilm();
    EXPECT_TRUE(IsFilmPlaying());
}

TEST_F(Films, AreNotLostByATouchBesideTheirButton) {
    ShowVictory();
    Play(2);
    // The reference is tested again after each touch and turns false when the offer is gone, which
    // a plain pointer could not tell.
    const Engine::Ref offer(app.scenes.Find<FilmOffer>());
    ASSERT_TRUE(offer);
    const Base::Vector2 screen = app.screen.Size();
    // The swipe stays close to the edge of the screen, so it passes beside the window and hits
    // none of its parts.
    RunRoutine([=] { return Engine::Hand::Swipe(screen * 0.03f, {screen.x * 0.03f, screen.y * 0.6f}); });
    Play(1);
    ASSERT_TRUE(offer) << "a swipe beside the window must not lead home";
    Press(*offer->Object().FindDescendant("Title"));
    Play(1);
    ASSERT_TRUE(offer) << "a touch on its title must not lead home";
    Press(*offer->Object().FindDescendant("Film"));
    Play(1);
    EXPECT_TRUE(offer && !IsFilmPlaying()) << "a touch on the picture must neither lead home nor start an ad";
}

TEST_F(Films, CanFollowAWin) {
    ShowVictory();
    Play(1.5); // until the offer can be touched
    const auto* counter = game->ui.Object().FindDescendant("Money")->Get<MetaScreenStatisticsContainer>();
    // The balance after the victory but before the film, and so the number at which the counter
    // must stay until the chest has been opened.
    const int coins = game->currencies.GetHardCurrency();
    Touch("Watch");
    Play(1);
    WatchFilm();
    game->ui.Popups->Hide(); // closes the window that counts the ads
    Play(2);
    EXPECT_TRUE(Window<RewardsWindow>("VictoryChestWindow"));
    EXPECT_EQ(counter->Count(), coins) << "coins must be counted only after their chest was opened";
    // Touches the background up to eight times to open the chest and close what follows. TryTouch
    // is used because the number of steps is not fixed and the background may already be gone.
    for (int touch = 0; touch < 8; ++touch) TryTouch("Dim"), Play(1);
    EXPECT_EQ(counter->Count(), coins + 30);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 30);
}

/// Players often tap twice beside a window to close it.
TEST_F(Films, BeginWithNoTapThatClosesAWindow) {
    // Remembered as a point on the screen while home is uncovered. The same point lies beside the
    // window later, so one place serves both to close it and to hit the button for the film.
    const Base::Vector2 place = *Engine::Hand::PlaceOf(game->CurrentHome->Screen()->LevelButton().AdsButton().Object());
    // A quick double tap and a slower one: after both pauses the second tap must still count as
    // part of closing the window.
    for (const double pause : {0.15, 0.45}) {
        game->CurrentHome->Screen()->OnGemsPressed.Raise();
        Play(2);
        ASSERT_TRUE(game->ui.FindActiveFrame("EarnStarsWindow"));
        TouchAt(place);
        EXPECT_FALSE(game->ui.FindActiveFrame("EarnStarsWindow"));
        Play(pause);
        TouchAt(place);
        Play(1);
        EXPECT_FALSE(IsFilmPlaying()) << pause;
    }
    // More than a second has passed since the last tap and no window was open, so the same touch
    // must now start the film. This proves that the point really hits the button.
    TouchAt(place);
    Play(1);
    EXPECT_TRUE(IsFilmPlaying());
}

TEST_F(Films, AreOfferedForTheNextLevelAndAmongTheTasks) {
    const auto& doublingButton = game->CurrentHome->Screen()->LevelButton().AdsButton();
    EXPECT_TRUE(doublingButton.Object().IsActive());
    const int coins = game->currencies.GetHardCurrency();
    ChooseFilmAmongTasks();
    WatchFilm();
    // The task pays 50 coins as soon as the film has ended, before the windows about the reward
    // are closed.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 50);
    for (int touch = 0; touch < 8; ++touch) TryTouch("Dim"), Play(1);
    game->CurrentHome->ShowQuestsWindow();
    Play(1);
    EXPECT_FALSE(FilmAmongTasks()) << "the film must not be offered again at once";
}

TEST_F(Films, AreTheOnlyTasksInAFinishedRoom) {
    while (!game->meta.Quests().Current().empty()) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    const auto goToTasks = [this] { // through the window that explains the chest for watched films
        for (int i = 0; i < 50 && !TryTouch("Info"); ++i) Play(0.1);
        Play(1);
        Touch("acceptButton");
        Play(1);
    };
    Press(game->CurrentHome->Screen()->LevelButton().AdsButton().Object());
    Play(1);
    WatchFilm();
    goToTasks();
    ASSERT_TRUE(Window<TasksWindow>("TasksWindow"));
    // With the room finished, the film must still be among the tasks. It is started from there
    // this time, and after that it must be gone.
    Press(FilmAmongTasks()->Get<QuestTaskView>()->Button().Object());
    Play(1);
    WatchFilm();
    goToTasks();
    ASSERT_TRUE(Window<TasksWindow>("TasksWindow"));
    EXPECT_FALSE(FilmAmongTasks()) << "the film must not be offered again at once";
}

TEST_F(Films, GiveAllConfiguredRewardsForTheNextLevel) {
    using namespace RewardedPlacements;
    for (const bool isInWindow : {false, true}) {
        // Two rewards of 5 coins replace the configured ones. A balance that grows by 10 shows
        // that both were paid, while 5 would mean that only the first one counted.
        Placement(isInWindow ? BoostersLevelBriefingStep1 : MultiX2PlayButton)
            .placementRewardInfos.assign(2, {1, "", RewardInfo::HardCurrency(5)});
        const int coins = game->currencies.GetHardCurrency();
        if (isInWindow)
            StartLevel(*game);
        else
            game->CurrentHome->Screen()->OnAdsLevelPressed.Raise();
        Play(1);
        if (isInWindow) Touch("Watch");
        Play(1);
        WatchFilm();
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 10) << isInWindow;
        // Closes the windows about the reward, so that the second round begins at home again.
        for (int touch = 0; touch < 8; ++touch) TryTouch("Dim"), Play(1);
    }
}

TEST_F(Films, PayAfterThePlayerHasLeftHome) {
    const int coins = game->currencies.GetHardCurrency();
    ChooseFilmAmongTasks();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    // The film outlasts the change of state, so its reward arrives when neither the home screen
    // nor its tasks exist. The payment must not depend on them.
    ASSERT_FALSE(game->CurrentHome);
    WatchFilm();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 50);
}

// Adds the roulette, the packs of the bank and the golden ticket to the player at home. The
// helpers prepare the ticket and the prize, or buy a pack and confirm the message about it.
struct Roulette : WithFilms {
    Roulette()
        : WithFilms({"RouletteFeatureConfig", "ContextDailyBankOffersRemoteConfig", "GoldenTicketEnableRemoteConfig"}) {
    }

    void UseGoldenTicket() {
        auto& ticket = Save<GoldenTicketStateStorage>();
        // The ticket is valid for an hour of game time, counted from the clock at the moment of
        // the call. A test that moves the clock must do so before this.
        ticket.EndTime = game->now() + Base::TimeSpan::FromHours(1);
        ticket.SegmentId = "others";
        ticket.IsTicketScratched = ticket.IsTicketActivatied = true;
    }
    /// Lets the roulette bring 30 coins, whatever wins.
    void OfferOnlyCoins() {
        Placement(RewardedPlacements::RouletteBank)
            .placementRewardInfos.assign(2, {50, "", RewardInfo::HardCurrency(30)});
    }
    // Buys a visible pack and closes the message that follows. This takes about 4.5 seconds of
    // game time, which matters to tests in which the roulette spins meanwhile.
    void Buy(const char* pack) {
        Press(*InBank(pack)->FindDescendant("buyButton"));
        Play(4);
        const auto* message = game->ui.FindActiveFrame("MessageWindow");
        ASSERT_TRUE(message) << pack;
        Press(*message->Object().FindDescendant("continueButton"));
        Play(0.5);
    }
    /// Returns the part of the bank with this name, or null if it isn't visible.
    const Engine::SceneObject* InBank(const std::string& name) {
        const auto* part = game->ui.Tabs->Find("BankScreen")->Object().FindDescendant(name);
        return part && part->IsLive() ? part : nullptr;
    }
};

TEST_F(Roulette, CanBeFoundFromHome) {
    auto& levelForAds = game->shop.ads.PlayerNumbers[PlacementStartReason::Match3Level];
    // The films are told that the player is at level 1 while the bank builds its items, so the
    // roulette is left out. With the real level back, the touch at home must still lead to a bank
    // that has the wheel.
    const auto realLevel = std::exchange(levelForAds, [] { return 1; });
    game->bank.RefreshItems();
    levelForAds = realLevel; // from now on films are available
    Touch("RouletteWidget(Clone)");
    Play(1);
    const BaseFrame* bank = game->ui.Tabs->Served();
    ASSERT_EQ(bank->Type(), "BankScreen");
    const auto* roulette = bank->Object().GetBelow<BankRoulette>();
    ASSERT_TRUE(roulette);
    // The height of the wheel relative to the bank screen. A large distance from 0 would mean that
    // the tab has opened at another place in its list.
    const float height = bank->Object().WorldToLocal(roulette->Object().Position()).y;
    EXPECT_LT(std::abs(height), 900) << "the tab must open at the wheel";
    game->ui.Tabs->ShowTab("MetaScreen");
    app.web.SetReachability(Engine::Reachability::None);
    Play(2);
    const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("RouletteWidget(Clone)");
    EXPECT_TRUE(button && button->IsActive()) << "the button must stay without a network";
}

TEST_F(Roulette, PaysItsPrizeInTheShop) {
    Touch("RouletteWidget(Clone)");
    Play(1);
    const BaseFrame* bank = game->ui.Tabs->Served();
    bank->Object().GetBelow<BankRoulette>()->OnWatchPressed.Raise();
    Play(1);
    WatchFilm();
    // A tick counts if its sound began less than 0.05 seconds ago. That is the step of the loop
    // below, so each tick is noticed about when it starts.
    const auto ticks = [this] {
        return std::ranges::any_of(app.scenes.FindAll<Modules::Sound::AudioSourceWrapper>(), [](const auto* sound) {
            return sound->Object().Name() == "ui_meta_roulette_tick" && sound->Time() < 0.05f;
        });
    };
    double time = 0, silence = 0, longestSilence = 0;
    for (; time < 30 && !game->ui.FindActiveFrame("RouletteRewardWindow"); time += 0.05) {
        Play(0.05);
        // Adds up the time since the last tick and keeps the longest gap, including the one
        // between the last tick and the prize. Ticks at 2.0 and 3.0 seconds give a gap of about
        // one second.
        silence = ticks() ? 0 : silence + 0.05;
        longestSilence = std::max(longestSilence, silence);
    }
    ASSERT_TRUE(game->ui.FindActiveFrame("RouletteRewardWindow"));
    EXPECT_LT(time, 12);
    EXPECT_LT(longestSilence, 1.6) << "the roulette must tick until it stands, just before it shows the prize";
    EXPECT_TRUE(IsHeard("ui_meta_roulette_reward")) << "the prize must be celebrated when the roulette stands";
    Play(2);
    Touch("Dim");
    Play(5); // coins fly longer than other prizes
    EXPECT_FALSE(game->ui.FindActiveFrame("RouletteRewardWindow"));
    // The same frame as before the spin must be served, so closing the prize must not lead to
    // another tab.
    EXPECT_EQ(game->ui.Tabs->Served(), bank) << "the bank must stay open";
    const auto* counter = bank->Object().FindChild("Coins")->Get<MetaScreenStatisticsContainer>();
    EXPECT_EQ(counter->Count(), game->currencies.GetHardCurrency());
}

TEST_F(Roulette, PurchasesChangeTheBankAtOnceWhileItSpins) {
    SetClock(Base::DateTime(2026, 6, 6, 12)); // a Saturday, with a pack of the day
    game->progress.SetLevelNumber(31);
    OfferOnlyCoins();
    // The player comes home again so that the changed date, level and prize are taken up before
    // the bank is opened.
    ComeHome();
    UseGoldenTicket();
    Touch("RouletteWidget(Clone)");
    Play(1);
    const auto* roulette = InBank("BankRoulette(Clone)");
    ASSERT_TRUE(roulette && InBank("BankTimer(Clone)") && InBank("BundleOfPlayer(Clone)"));
    EXPECT_FALSE(InBank("BundleHuge(Clone)"));
    Press(*roulette->FindDescendant("watchButton"));
    Play(1);
    WatchFilm();

    Buy("BundleOfPlayer(Clone)");
    EXPECT_FALSE(InBank("BundleOfPlayer(Clone)")) << "the pack of the day is sold only once";
    ASSERT_TRUE(InBank("BundleHuge(Clone)")) << "the bank must show the packs for players who have paid";
    Buy("BundleHuge(Clone)");
    EXPECT_FALSE(InBank("BankTimer(Clone)")) << "the ticket is used";
    // The pointer must be the same as before: both purchases rebuild parts of the bank, but the
    // wheel must not be replaced in the middle of its spin.
    EXPECT_EQ(InBank("BankRoulette(Clone)"), roulette);
    // The purchases and the end of the film have taken about ten seconds, and the wheel must still
    // turn after them. A much shorter spin would break this check.
    EXPECT_FALSE(game->ui.FindActiveFrame("RouletteRewardWindow"));
    const auto& counter = *InBank("Coins")->Get<MetaScreenStatisticsContainer>();
    // The 30 coins are already in the balance while the wheel turns, but the counter has to wait
    // for the prize window.
    EXPECT_EQ(counter.Count(), game->currencies.GetHardCurrency() - 30) << "the counter must not reveal the prize";
    for (int i = 0; i < 60 && !game->ui.FindActiveFrame("RouletteRewardWindow"); ++i) Play(0.5);
    EXPECT_TRUE(game->ui.FindActiveFrame("RouletteRewardWindow")) << "the roulette must spin to its end";
}

/// The packs for players who have paid slide in, and a frame later those without the ticket.
TEST_F(Roulette, PacksSlideInWithOneSoundAfterAFirstPurchaseWithATicket) {
    game->progress.SetLevelNumber(31);
    ComeHome();
    UseGoldenTicket();
    game->ui.Tabs->ShowTab("BankScreen");
    Play(2);
    Press(*InBank("BundleSmall(Clone)")->FindDescendant("buyButton"));
    std::set<const Modules::Sound::AudioSourceWrapper*> slidingSounds;
    for (int frame = 0; frame < 250; ++frame) {
        // Runs single frames, 250 of them or about 4.2 seconds, and looks for sounds after each
        // one. The second group of packs follows only a frame after the first, so larger steps
        // could miss a separate sound.
        app.RunFrame(1.0 / 60);
        for (const auto* sound : app.scenes.FindAll<Modules::Sound::AudioSourceWrapper>())
            if (sound->Object().Name() == "BankWindowAnimationShow") slidingSounds.insert(sound);
    }
    EXPECT_EQ(slidingSounds.size(), 1u);
    EXPECT_FALSE(InBank("BankTimer(Clone)")) << "the ticket is used";
}

TEST_F(Roulette, BringsItsPrizeHomeIfThePlayerLeaves) {
    TakeFromPayers(RewardedPlacements::RouletteBank);
    OfferOnlyCoins();
    // The placement and the prize have changed since the bank was built, so its items are built
    // anew before the player opens it.
    game->bank.RefreshItems();
    Touch("RouletteWidget(Clone)");
    Play(1);
    Press(*InBank("BankRoulette(Clone)")->FindDescendant("watchButton"));
    Play(1);
    WatchFilm();
    Buy("BundleSmall(Clone)"); // the roulette leaves after its spin, because payers get none here
    Play(1);
    // Kept while the bank is still open, because the position is compared after the change of tab.
    const auto& pack = *InBank("BundleHuge(Clone)");
    const Base::Vector3 position = pack.LocalPosition();
    game->ui.Tabs->ShowTab("MetaScreen");
    const auto& counter =
        *game->CurrentHome->Screen()->Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>();
    EXPECT_EQ(counter.Count(), game->currencies.GetHardCurrency() - 30) << "the counter must not reveal the prize";
    // A tenth of a second later the tabs are still sliding, so a bank that closed the gap of the
    // roulette now would visibly jump. The wheel may go only after that, as the last check
    // demands.
    Play(0.1);
    EXPECT_EQ(pack.LocalPosition(), position) << "the packs must not move while the player still sees them";
    Play(2);
    Touch("Dim");
    Play(4);
    // After the prize has been closed at home and the coins have landed, the counter has caught up
    // with the balance.
    EXPECT_EQ(counter.Count(), game->currencies.GetHardCurrency());
    EXPECT_FALSE(InBank("BankRoulette(Clone)"));
}

TEST_F(Roulette, Pictures) {
    // The steps can be combined freely for pictures of the bank. The first one makes the films see
    // level 20, whatever level the player has, and the last one ends the ticket at the current
    // time.
    TakePictures(
        {{"films", [this] { game->shop.ads.PlayerNumbers[PlacementStartReason::Match3Level] = [] { return 20; }; }},
         {"watch", [this] { WatchFilm(); }},
         {"ticket", [this] { UseGoldenTicket(); }},
         {"expire", [this] { Save<GoldenTicketStateStorage>().EndTime = game->now(); }}});
}

TEST_F(Films, Pictures) {
    // Some steps depend on others: watch needs a film that is playing, and task needs the open
    // window of the tasks. The steps last and watch together give a full chest.
    TakePictures(
        {{"films", [this] { game->shop.ads.PlayerNumbers[PlacementStartReason::Match3Level] = [] { return 20; }; }},
         {"film", [this] { game->CurrentHome->Screen()->OnAdsLevelPressed.Raise(); }},
         {"task", [this] { Window<TasksWindow>("TasksWindow")->FilmClicked.Raise(); }},
         {"watch", [this] { WatchFilm(); }},
         {"last", [this] { Save<AdvertisementStorage>().WatchedAdsForChestCount = 9; }}, // the next one fills the chest
         {"open", [this] { game->bank.Chest.Open(); }},
         {"chest", [this] { game->CurrentHome->ShowQuestsWindow(); }},
         {"lives", [this] {
              game->lives.DecrementLivesCount();
              game->CurrentHome->Screen()->OnLivesPressed.Raise();
          }}});
}

} // namespace
