/*
 * Checks the windows around a level, such as the briefing, the lives offer, the booster windows,
 * the victory panel and the window of the next level, inside a whole running game. Most tests set
 * a level number that unlocks a feature, open a window from home or build it through its factory,
 * and look for objects in it by name or type. Buttons are pressed directly, or tapped at their
 * place on the screen where the input itself matters. Play lets animations and window changes
 * finish between the steps.
 */
#include "meta/screens/LevelWindows.h"

#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "engine/input/Hand.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "match3/screen/boosters/BoosterItemView.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/screens/LabelX2Control.h"
#include "meta/screens/WinStreak.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>

namespace Dodi {
namespace {

TEST_F(WholeGame, NewBoosterFliesToTheLevelButton) {
    // Makes one round through a level and back home, which is when new boosters are announced, and
    // returns the announcing window, or null if none has opened.
    const auto returnHome = [this] {
        for (const GameState state : {GameState::Match3, GameState::Design}) {
            game->states.SwitchToState(state);
            Play(3);
        }
        return game->ui.FindActiveFrame("UnlockBoosterWindow");
    };
    // Presses the button in the window that is being served, so the announcement has to be open
    // when this is called.
    const auto accept = [this] {
        game->ui.Windows->Served()->Object().FindDescendant("acceptButton")->Get<Engine::Button>()->Press();
        Play(0.5);
    };
    game->progress.SetLevelNumber(5);
    EXPECT_FALSE(returnHome()) << "the window must open only after the level that unlocks the booster";
    game->progress.SetLevelNumber(4);
    // The count is taken before the announcement opens, so a payment made by either window would
    // show in the comparison below.
    const int trowels = game->boosters.GetInGameBoosterCount(InGameBoosterType::Single);
    ASSERT_TRUE(returnHome());
    accept();
    EXPECT_TRUE(game->ui.FindActiveFrame("UnlockBoosterRewardWindow"));
    // Half a second after the press the booster is still on its way, and three seconds later the
    // chain must have ended by itself.
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing());
    Play(3);
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    EXPECT_EQ(game->boosters.GetInGameBoosterCount(InGameBoosterType::Single), trowels)
        << "the window must not pay the boosters again";
    EXPECT_FALSE(returnHome()) << "the window must open only once";
    game->progress.SetLevelNumber(28);
    game->boosters.TrySpendInGameBooster(InGameBoosterType::Horizontal);
    EXPECT_FALSE(returnHome()) << "a player who already uses the booster has no new ones to claim";

    game->progress.SetLevelNumber(19);
    ASSERT_TRUE(returnHome());
    // The home is entered again while the announcement is open. Accepting must still lead to the
    // reward window afterwards.
    game->states.SwitchToState(GameState::Design); // as when the player goes into another room
    Play(3);
    accept();
    EXPECT_TRUE(game->ui.FindActiveFrame("UnlockBoosterRewardWindow"));
}

TEST_F(WholeGame, PlayerWithoutLivesIsOfferedSomeBeforeALevel) {
    game->progress.SetLevelNumber(20);
    game->currencies.AddHardCurrency(5000, ExpenseType::Free, "test");
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    // Expects the briefing to be open, selects a bomb and presses Play. Since the bomb is selected
    // on each call, the check before it proves that the selection of the refused attempt was
    // dropped when the briefing came back.
    const auto play = [this] {
        auto* briefing = dynamic_cast<LevelBriefingWindow*>(game->ui.Windows->Served());
        ASSERT_TRUE(briefing);
        EXPECT_FALSE(game->boosters.IsSelected(StartBoosterType::Bomb)) << "boosters must not stay selected";
        game->boosters.SelectStartBooster(StartBoosterType::Bomb, true);
        briefing->OnPlayPressed.Raise();
        Play(1);
    };
    Screen().OnLevelPressed.Raise();
    Play(1);
    const int coins = game->currencies.GetHardCurrency();
    // The first round declines the offer, so the next press of Play must bring it up again; the
    // second round buys the lives.
    for (const char* button : {"closeButton", "Refill"}) {
        play();
        ASSERT_TRUE(game->ui.FindActiveFrame("LivesWindow"));
        game->ui.Windows->Served()->Object().FindDescendant(button)->Get<Engine::Button>()->Press();
        EXPECT_EQ(game->lives.CurrentLivesCount(), 0) << "lives must be added only after the heart has flown";
        // Long enough for the heart to arrive and for the briefing to be served again, which the
        // next call of play needs.
        Play(4);
    }
    // One refill has been paid in the two rounds: closing the offer must cost nothing.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins - game->data.LivesRefillCost);
    // With lives available the same press starts the level instead of opening the offer.
    play();
    Play(2);
    EXPECT_EQ(game->states.State(), GameState::Match3);
}

TEST_F(WholeGame, SelectionOfBoostersSurvivesBuyingCoins) {
    // Sends a touch to the place of the object on the screen instead of pressing its button, so
    // the tap takes the way of real input. An object that is missing or has no place fails the
    // test here, with its name.
    const auto tap = [this](const char* name) {
        const auto* object = game->ui.Windows->Served()->Object().FindDescendant(name);
        const auto position = object ? Engine::Hand::PlaceOf(*object) : std::nullopt;
        ASSERT_TRUE(position) << name;
        app.scenes.routines.Start([position] { return Engine::Hand::Tap(*position); });
        Play(1);
    };
    const auto tapBooster = [&](StartBoosterType type) {
        // The items are told apart by their booster type, while tap searches by name, so the
        // wanted item is renamed first.
        for (auto* item : game->ui.Windows->Served()->Object().GetAllBelow<Puzzle::Match3::BoosterItemView>())
            if (item->BoosterType() == type) item->Object().SetName("wanted");
        tap("wanted");
    };
    game->progress.SetLevelNumber(30);
    // Selecting a bomb and taking the selected boosters uses it up, and the loop repeats this
    // until none is left. Without bombs, a tap on the item leads to an offer to buy some.
    while (game->boosters.GetStartBoostersCount(StartBoosterType::Bomb) > 0) {
        game->boosters.SelectStartBooster(StartBoosterType::Bomb, true);
        game->boosters.TakeBoostersToSpawn();
    }
    // All coins are spent, so the purchase below cannot be paid and has to lead to the bank.
    game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), "test");
    Play(3); // until the windows about new things have been shown
    Screen().OnLevelPressed.Raise();
    Play(1);
    tapBooster(StartBoosterType::Rocket);
    tapBooster(StartBoosterType::Bomb);
    // The bank is left once without buying and once with new coins. Both ways must lead back to
    // the briefing, with the rocket chosen before still selected at the end.
    for (const bool buysCoins : {false, true}) {
        tap("buyButton");
        ASSERT_TRUE(game->ui.FindActiveFrame("BankScreen"));
        if (buysCoins) {
            tap("buyButton");
            Play(3);
            tap("continueButton");
        }
        // After a purchase the bank may have closed already, so its close button is tapped only if
        // it is still there.
        if (game->ui.FindActiveFrame("BankScreen")) tap("closeButton");
        ASSERT_TRUE(game->ui.FindActiveFrame("LevelBriefingWindow"));
    }
    // This time the coins are enough, and the same button must give the bombs without a visit to
    // the bank.
    tap("buyButton");
    EXPECT_GT(game->boosters.GetStartBoostersCount(StartBoosterType::Bomb), 0);
    EXPECT_TRUE(game->boosters.IsSelected(StartBoosterType::Rocket))
        << "the selection must be kept during the purchase";

    // Hiding the window and opening it again begins a new selection, unlike the way through the
    // bank, which had to keep the old one.
    game->ui.Windows->Hide();
    Screen().OnLevelPressed.Raise();
    Play(1);
    EXPECT_FALSE(game->boosters.IsSelected(StartBoosterType::Rocket));

    // The boosters are added while the window is open, so its counter has to follow the change
    // without being opened anew.
    game->boosters.AddStartBoostersCount(StartBoosterType::Rocket, 5, ExpenseType::Free, "prize taken in this window");
    for (auto* item : game->ui.Windows->Served()->Object().GetAllBelow<Puzzle::Match3::BoosterItemView>())
        if (item->BoosterType() == StartBoosterType::Rocket)
            EXPECT_EQ(item->Object().FindDescendant("counterText")->Get<Engine::Text>()->GetText(),
                      std::to_string(game->boosters.GetStartBoostersCount(StartBoosterType::Rocket)));
}

TEST_F(WholeGame, SecondTapOnTheBoughtBoosterDoesNotStartTheLevel) {
    game->progress.SetLevelNumber(30);
    // The bombs are used up so that pressing their item opens the offer, and the coins set below
    // are enough to accept it.
    while (game->boosters.GetStartBoostersCount(StartBoosterType::Bomb) > 0) {
        game->boosters.SelectStartBooster(StartBoosterType::Bomb, true);
        game->boosters.TakeBoostersToSpawn();
    }
    game->currencies.SetHardCurrency(10000);
    Play(3); // until the windows about new things have been shown
    Screen().OnLevelPressed.Raise();
    Play(1);
    const auto find = [this](const char* name) -> const Engine::SceneObject& {
        return *game->ui.Windows->Served()->Object().FindDescendant(name);
    };
    for (auto* item : find("Panel").GetAllBelow<Puzzle::Match3::BoosterItemView>())
        if (item->BoosterType() == StartBoosterType::Bomb) item->Object().Get<Engine::Button>()->Press();
    Play(1);
    const Engine::SceneObject& price = find("buyButton");
    // The point is worked out in the button's own coordinates: its middle across, and a fifth of
    // its height from the edge at y. For y = -50 and a height of 100 that is -50 + 20 = -30.
    const Base::Rect rect = price.Rectangle()->OwnRect();
    const auto place = Engine::Hand::PlaceOf(price, {rect.Center().x, rect.y + rect.height * 0.2f}); // over "Play"
    ASSERT_TRUE(place);
    // The first tap buys the bombs. The second comes 0.45 later at the same point, where the
    // button of the briefing can now be, and must not count as a wish to play.
    for (int i = 0; i < 2; ++i) {
        app.scenes.routines.Start([place] { return Engine::Hand::Tap(*place); });
        Play(0.45);
    }
    // Time for a level to start if the second tap had been accepted; the briefing must still be
    // open after it.
    Play(2);
    EXPECT_GT(game->boosters.GetStartBoostersCount(StartBoosterType::Bomb), 0);
    EXPECT_TRUE(game->ui.FindActiveFrame("LevelBriefingWindow"));
}

TEST_F(WholeGame, TutorialExplainsTheSelectionOfBoosters) {
    game->progress.SetLevelNumber(BaseDataConfig::Instance()->LevelThatActivatesBoostersSelection);
    // The hint belongs to the first opening. Closing the window ends it and reports the end once,
    // and the second opening must neither show it nor report anything.
    for (const bool isFirstTime : {true, false}) {
        Screen().OnLevelPressed.Raise();
        Play(1);
        auto* window = dynamic_cast<LevelBriefingWindow*>(game->ui.Windows->Served());
        ASSERT_TRUE(window);
        int ends = 0;
        const auto connection = window->OnBoosterTutorialFinish.Subscribe([&] { ++ends; });
        EXPECT_EQ(window->Object().FindDescendant("tutorial")->Get<StaticTooltip>()->Visible(), isFirstTime);
        // The first call returns the action for the back button, and the second pair of brackets
        // runs it.
        window->OnCloseRequestedByBackButton()();
        Play(1);
        EXPECT_EQ(ends, isFirstTime ? 1 : 0);
    }
}

TEST_F(WholeGame, LevelWindowShowsTheWinStreak) {
    // Opens the briefing, counts the streak stages whose given part is active, and closes the
    // window again so that the next call starts from home. Inactive stages are searched too, so a
    // hidden one is not missed.
    const auto countActive = [this](const char* part) {
        Screen().OnLevelPressed.Raise();
        Play(1);
        int active = 0;
        for (const auto* stage :
             game->ui.Windows->Served()->Object().GetAllBelow<WinStreakStage>(Engine::Inactive::Too))
            active += stage->Object().FindDescendant(part)->IsActive();
        game->ui.Windows->Hide();
        Play(0.5);
        return active;
    };
    game->progress.SetLevelNumber(game->data.AnnounceLevelForWinStreak);
    EXPECT_EQ(countActive("Lock"), game->winStreak.StepCount()) << "all steps must be shown as locked";
    game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents);
    // Two steps are given directly instead of being won; the same number of stages must be marked
    // as reached, with no lock left.
    game->winStreak.GiveStreak(2);
    EXPECT_EQ(countActive("Reached"), 2);
    EXPECT_EQ(countActive("Lock"), 0);
    EXPECT_EQ(game->match3.GetLosses().size(), 1u) << "the streak must be among the losses";
}

TEST_F(WholeGame, LossOfTheWinStreakIsShownOnlyIfUnlocked) {
    for (const bool isUnlocked : {false, true}) {
        // The level is one below the unlocking one in the first round and exactly on it in the
        // second, which tests both sides of the limit.
        game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents - (isUnlocked ? 0 : 1));
        // Each round gets a fresh parent, so a panel found below it can come from that round
        // alone.
        auto& above = game->ui.Windows->Root().AddChild("Window").AddChild("Above");
        game->match3.RestartShown(above);
        EXPECT_EQ(above.GetBelow<WinStreakPanel>() != nullptr, isUnlocked);
    }
}

TEST_F(WholeGame, WinStreakAppearsAfterTheVictoryAnimation) {
    game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents + 1);
    game->winStreak.GiveStreak(1);
    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    Puzzle::Match3::Match3UIWindowFactory factory(game->ui.Windows->Root(), game->match3, assets, texts);
    Puzzle::Match3::IUIWindowFactory& windows = factory;
    auto& victory = *windows.Construct<Puzzle::Match3::IVictoryWindowControl>("VictoryPanel");
    victory.Setup(50, 1, nullptr, nullptr);
    victory.Show();
    // The panel is looked up anew on each call, because it is created some time after the window
    // is shown.
    const auto isShown = [&] { return victory.Root()->GetBelow<WinStreakPanel>() != nullptr; };
    Play(0.5);
    EXPECT_FALSE(isShown());
    // With the game clock stopped, the remaining wait can pass in real time only. The panel must
    // appear between 0.5 and 1 second after the window is shown.
    app.clock.SetScale(0); // the window must not depend on the speed of the game
    Play(0.5);
    EXPECT_TRUE(isShown());
}

TEST_F(WholeGame, BoosterWindowsShowTheConfiguredTexts) {
    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    Puzzle::Match3::Match3UIWindowFactory factory(game->ui.Windows->Root(), game->match3, assets, texts);
    Puzzle::Match3::IUIWindowFactory& windows = factory;
    // The settings are read-only to other code, so the test changes the object held by the booster
    // manager in place. A name that differs from the usual one shows whether the window takes its
    // text from the settings.
    auto& settings =
        const_cast<BoosterSettings<StartBoosterType>&>(*game->boosters.Settings.Find(StartBoosterType::Bomb));
    settings.NameTerm = "booster_row_title";
    auto& offer = *windows.Construct<Puzzle::Match3::IBuyStartBoosterWindowControl>();
    offer.Setup(StartBoosterType::Bomb, nullptr, nullptr);
    const auto hasText = [&](const std::string& term) {
        // Compares translated texts, as the settings hold terms and the window shows their
        // translation. Inactive texts count too.
        return std::ranges::any_of(offer.Root()->GetAllBelow<Engine::Text>(Engine::Inactive::Too),
                                   [&](auto* text) { return text->GetText() == Engine::Translate(term); });
    };
    EXPECT_TRUE(hasText(settings.NameTerm));
    EXPECT_TRUE(hasText(settings.DescriptionTerm));
}

TEST_F(WholeGame, NextLevelWindowShowsWhatTheLevelBrings) {
    game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents);
    auto& window = game->ui.Windows->Root().AddChild("Window");
    // A super hard level must bring the doubling label and the coin reward, while the streak panel
    // depends on the level number set above.
    game->match3.NextLevelShown(window, static_cast<int>(LevelDifficulty::SuperHard));
    EXPECT_TRUE(window.GetBelow<WinStreakPanel>());
    ASSERT_TRUE(window.GetBelow<LabelX2Control>());
    EXPECT_TRUE(window.FindDescendant("coinReward")->IsActive());
}

TEST_F(WholeGame, NextLevelWindowExplainsTheSelectionOfBoosters) {
    std::vector<std::string> events;
    const auto connection = game->analytics.Sent.Subscribe([&](auto& name, auto&) {
        // Other analytics events are left out, so the list can be compared exactly at the end.
        if (name.starts_with("level_boost")) events.push_back(name);
    });
    game->progress.SetLevelNumber(BaseDataConfig::Instance()->LevelThatActivatesBoostersSelection);
    auto& window = game->ui.Windows->Root().AddChild("Window");
    for (int opened = 0; opened < 2; ++opened) // the second time, as after a window about a booster
        game->match3.NextLevelShown(window, static_cast<int>(LevelDifficulty::Simple));
    const auto hints = window.GetAllBelow<StaticTooltip>();
    // Both openings used the same window, so a second hint or a second start event would mean that
    // the tutorial was begun twice.
    ASSERT_EQ(hints.size(), 1u);
    Play(1);
    EXPECT_TRUE(hints[0]->Visible());
    // Hiding the hint is what ends the tutorial, and the short wait lets the finish event be sent
    // before the list is compared.
    hints[0]->Hide();
    Play(0.1);
    EXPECT_EQ(events, (std::vector<std::string>{"level_boost_tutorial_start", "level_boost_tutorial_finish"}));
}

} // namespace
} // namespace Dodi
