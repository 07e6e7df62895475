#include "app/configs/AbTestConfigs.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/shop/Shop.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "meta/crafts/CraftedThings.h"
#include "meta/crafts/QuonManager.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/quests/MetagameManager.h"
#include "meta/quests/QuestTaskData.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "minigames/framework/MinigameConfig.h"
#include "sdk/analytics/AnalyticsService.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

namespace Dodi {
namespace {

TEST_F(WholeGame, AnalystsKnowWhoPlays) {
    using namespace Modules::General;
    const auto& all = services.services.GetRequiredService<AnalyticsManagerSettings>().Services;
    const auto& firebase = dynamic_cast<const LocalAnalyticsService&>(*all.at(1));
    const auto property = [&](std::string_view name) {
        std::string value;
        for (const AnalyticsEvent& event : firebase.events)
            if (event.kind == AnalyticsEvent::Kind::UserProperty && event.name == name)
                value = event.parameters.find("value")->second;
        return value;
    };
    EXPECT_EQ(property("lvl_nm"), "1");
    EXPECT_EQ(property("payer"), "") << "he has not bought anything";
    EXPECT_FALSE(property("adjust_id").empty());
    game->shop.purchases.PurchaseAction({"coins_1", {RewardInfo::HardCurrency(5)}, "Test"}, [](auto...) {});
    EXPECT_EQ(property("payer"), "1");

    const auto days = [this] { return game->storage.GetOrCreateItem<Match3Storage>().OverallDaysPlayed; };
    const int before = days();
    for (const double hours : {30, 10}) {
        game.reset();
        app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromHours(hours)).Ticks());
        Open();
        EXPECT_EQ(days(), before + 1);
    }
}

TEST_F(WholeGame, StarsRainOnlyOverARoomThatHasJustBeenOpened) {
    game->ui.Tabs->ShowTab("BankScreen"); // he has hardly seen his house
    Play(5);
    game->ui.Tabs->ShowTab("MetaScreen");
    Play(2);
    std::vector<std::string> shown;
    const auto watching =
        game->ui.Popups->OnFrameShowed.Subscribe([&](const std::string& name) { shown.push_back(name); });
    const auto& lock = Screen().LevelButton().Chain().Object();
    for (int task = 0; task < 5 && (task == 0 || lock.IsActive()); ++task) {
        const auto& all = game->meta.Quests().Current(); // a craft would lead him home anew
        const auto plain =
            std::ranges::find_if(all, [](auto* one) { return !QuonManager::CanPlay(one->data->Action); });
        ASSERT_NE(plain, all.end());
        Tasks()->QuestButtonClicked.Raise(**plain);
        Play(8);
    }
    EXPECT_FALSE(lock.IsActive());
    EXPECT_THAT(shown, testing::Not(testing::Contains("RoomOpenScreen")));
}

TEST_F(WholeGame, AllReportsOfACraftHaveOneNameForIt) {
    using enum QuonEnumGames;
    for (const auto kind : {POTTER, DIGIT, FLORIST, PENDULUM, STRING_PULL, SCREWS}) {
        const std::string name = QuonManager::MinigameName(kind);
        const auto config = app.content.Load<QuonMinigames::MinigameConfig>("minigames/" + name);
        EXPECT_EQ(config->minigameID, QuonManager::MinigameId(kind)) << name;
    }
}

TEST_F(WholeGame, ANewPlayerBeginsWithWhatTheDesignerWants) {
    const auto begin = [this](StartFlowFeature::StartFlowType flow) {
        if (game) game->storage.Delete();
        game.reset();
        app.content.Load<StartFlowFeature>("meta/StartFlowFeature")->FlowType = flow;
        Open(true);
        return game->states.State();
    };
    using enum StartFlowFeature::StartFlowType;
    EXPECT_EQ(begin(Match3), GameState::Match3);
    game->states.SwitchToState(GameState::Design);
    Play(3);
    game->progress.SetLevelNumber(2);
    game->storage.Flush();
    game.reset();
    Open();
    EXPECT_EQ(game->states.State(), GameState::Design);

    EXPECT_EQ(begin(SeveralMinigames), GameState::Quon) << "he has something in his hands at once";
}

TEST_F(WholeGame, ANewPlayerSeesOneThingAfterTheOther) {
    game->storage.Delete();
    game.reset();
    Open(true);
    double filling = 0, full = 0, locked = 0; // seconds that the bar took, and when it and the chain were last seen
    const auto look = [&](double seconds) {
        filling = 0;
        for (double time = 0; time < seconds; time += 0.05) {
            app.RunFrame(0.05);
            const auto* screen = game->ui.Tabs->Find<MetaScreen>("MetaScreen");
            if (screen && screen->LevelButton().Chain().Object().IsActive()) locked = app.clock.Now();
            if (!screen || !screen->TasksButton().IsFilling()) continue;
            filling += 0.05;
            full = app.clock.Now();
            EXPECT_FALSE(game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial().IsShown());
        }
    };
    app.scenes.Find<QuonMinigames::Minigame>()->Complete({});
    look(14);
    EXPECT_NEAR(filling, 0.4, 0.06) << "after a craft";
    EXPECT_TRUE(game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial().IsShown());

    Screen().OnTasksPressed.Raise();
    Play(0.1);
    const auto& window = *game->ui.FindActiveFrame("TasksWindow");
    const auto& hand = *window.Object().FindDescendant("Finger");
    for (int frame = 0; frame < 80 && !hand.IsLive(); ++frame) Play(0.05);
    EXPECT_TRUE(hand.IsLive() && window.Object().Get<Engine::CanvasGroup>()->IsInteractable());
    window.Object().FindDescendant("LivingRoom21.Clean")->FindChild("Button")->Get<Engine::Button>()->Clicked.Raise();
    for (int frame = 0; frame < 40; ++frame, app.RunFrame(0.05)) EXPECT_FALSE(hand.IsLive() && frame > 0) << frame;
    look(10);
    while (Screen().LevelButton().Chain().Object().IsActive()) {
        Tasks()->QuestButtonClicked.Raise(*game->meta.Quests().Current().at(0));
        look(10);
        ASSERT_NEAR(filling, 0.4, 0.06);
    }
    EXPECT_GT(locked - full, 0.9) << "it takes a second to break";
}

TEST_F(WholeGame, ANewcomerWhoTurnsAwayIsBroughtBackToWhatHeIsToDo) {
    while (game->meta.Quests().Completed().size() < 2) DoNextTask();
    Tasks()->QuestButtonClicked.Raise(*game->meta.Quests().Find("LivingRoom21.Floor"));
    Play(2);
    const auto& button = Screen().TasksButton();
    for (int frame = 0; frame < 200 && !game->ui.IsShown(); ++frame) Play(0.05);
    game->ui.Tabs->ShowTab("SettingsScreen"); // while its stars fly
    for (int frame = 0; frame < 40 && !button.IsFilling(); ++frame) Play(0.05);
    Play(0.5);
    EXPECT_EQ(game->ui.Tabs->Served(), &Screen());
    EXPECT_TRUE(Screen().LevelButton().Chain().Object().IsActive()) << "he sees it break";
    Play(3);
    EXPECT_TRUE(game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial().IsShown());
}

TEST_F(WholeGame, AQuickFingerBeginsATask) {
    Engine::Hand hand;
    hand.Follow("press TasksButton press LivingRoom21.Clean/Button", "a quick finger");
    while (hand.IsBusy()) app.RunFrame(0.05);
    EXPECT_EQ(hand.Error(), "");
    Play(0.1);
    EXPECT_EQ(game->meta.Quests().StatusOf(*game->meta.Quests().Find("LivingRoom21.Clean")), QuestStatus::Started);
}

TEST_F(WholeGame, TheButtonOfTheTasksGoesByWhatThePlayerHasAndWaitsForANewThing) {
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency());
    const MetaScreenTasksButton& button = Screen().TasksButton();
    const auto& badge = *button.Object().FindDescendant("Badge");
    EXPECT_FALSE(badge.IsActive());
    game->currencies.AddSoftCurrency(1, false);
    game->CurrentHome->Display().RefreshCounters();
    EXPECT_TRUE(badge.IsActive()) << "though his star may still fly";

    game->currencies.AddSoftCurrency(20);
    const auto number = [&] { return badge.GetBelow<Engine::Text>()->GetText(); };
    const auto tasks = [&] { return std::to_string(game->meta.GetQuestsCountReadyToComplete()); };
    const std::string before = number();
    Tasks()->QuestButtonClicked.Raise(*game->meta.Quests().Find("LivingRoom21.Clean"));
    for (int frame = 0; frame < 200 && !button.IsFilling(); ++frame, Play(0.05)) {
        game->CurrentHome->Display().RefreshCounters();
        if (!button.IsFilling()) ASSERT_EQ(number(), before) << frame;
    }
    EXPECT_NE(tasks(), before);
    EXPECT_EQ(number(), tasks());
}

TEST_F(WholeGame, ABoxIsDoneAtOnceAndNothingCoversWhatHasComeOutOfIt) {
    game->currencies.AddSoftCurrency(9);
    const Quest& plant = *game->meta.Quests().Find("LivingRoom21.Plant");
    Tasks()->QuestButtonClicked.Raise(plant);
    Play(4);
    dynamic_cast<TutorialWindow&>(*game->ui.Tutorials->Served()).Skip().Clicked.Raise();
    EXPECT_EQ(game->meta.Quests().StatusOf(plant), QuestStatus::Completed);
    for (int frame = 0; frame < 20; ++frame, app.RunFrame(0.05)) ASSERT_FALSE(game->ui.IsShown()) << frame;
    Play(5);
    EXPECT_TRUE(game->ui.IsShown());
}

TEST_F(WholeGame, WhoBeginsWithTasksAndHasNoStarsMayPlayALevel) {
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency() - 1);
    EXPECT_TRUE(game->CurrentHome->Tutorials().IsLevelLocked());
    DoNextTask();
    ASSERT_EQ(game->meta.GetQuestsCountReadyToComplete(), 0);
    const Tips& tips = game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial();
    Play(5);
    EXPECT_TRUE(tips.IsShown());
    Screen().OnLevelPressed.Raise();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("Match3PromoBriefingWindow"));
    game->ui.Windows->Hide();
    Play(1);
    EXPECT_FALSE(tips.IsShown()) << "he may look around first";
}

TEST_F(WholeGame, WhoHasTooFewStarsLearnsWhatBringsThemAlsoWhileHeHasBegunSomething) {
    while (game->meta.Quests().Completed().size() < 3) DoNextTask();
    game->progress.SetLevelNumber(2);
    const Quest& picture = *game->meta.Quests().Find("LivingRoom21.Picture");
    game->currencies.AddSoftCurrency(picture.Price);
    ASSERT_TRUE(game->meta.TryStartQuest(picture)); // and the game ended while he was at it
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency());
    const auto current = game->meta.Quests().Current();
    const auto other = std::ranges::find_if(current, [&](auto* quest) { return quest->Id() != picture.Id(); });
    Tasks()->QuestButtonClicked.Raise(**other);
    Play(0.5);
    EXPECT_TRUE(game->ui.FindActiveFrame("EarnStarsWindow"));
}

TEST_F(WholeGame, NewcomersAreLedAlsoAfterARestartAndAfterALostLevel) {
    const auto isLed = [this] {
        const auto* bar = game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen");
        return bar && bar->Tutorial().IsShown();
    };
    const auto restart = [this] {
        game->storage.Flush();
        game.reset();
        Open();
    };
    const auto lose = [this] {
        for (const GameState state : {GameState::Match3, GameState::Design}) game->states.SwitchToState(state), Play(4);
    };
    ASSERT_EQ(game->states.State(), GameState::Design);
    EXPECT_TRUE(isLed()) << "to his tasks";
    EXPECT_TRUE(Screen().LevelButton().Object().IsLive());
    Screen().OnLevelPressed.Raise();
    Play(0.5);
    EXPECT_FALSE(game->ui.Windows->Served()) << "the chain only rattles";
    restart();
    Play(5);
    EXPECT_TRUE(isLed());
    lose();
    EXPECT_TRUE(isLed());

    game->progress.SetLevelNumber(2);
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency() - 1);
    restart();
    EXPECT_TRUE(game->ui.FindActiveFrame("TasksWindow")) << "his tasks open by themselves";
    lose();
    EXPECT_TRUE(game->ui.FindActiveFrame("TasksWindow"));
}

TEST_F(WholeGame, WhatAnOlderSaveHasCountedWasPaidForIfHeHasPaid) {
    for (const bool isPayer : {false, true}) {
        PurchasesStorage purchases;
        purchases.IsPayer = isPayer;
        game->storage.SetItem(purchases);
        ConsumableContainersStorage older;
        older.Of(ConsumableType::HardCurrency).Count = 70;
        older.IsNeedDefine = true;
        game->storage.SetItem(older);
        game->storage.Save();
        game.reset();
        Open();
        auto& held = game->storage.GetOrCreateItem<ConsumableContainersStorage>().Of(ConsumableType::HardCurrency);
        EXPECT_EQ(held.PaidContentCount, isPayer ? 70 : 0);
        EXPECT_EQ(held.FreeContentCount, isPayer ? 0 : 70);
    }
}

TEST_F(WholeGame, AFileThatAnybodyCanWriteGivesNobodyCoins) {
    game->storage.Delete();
    game.reset();
    Engine::Files::Write(app.settings.dataFolder + "/save.json",
                         R"({"user_id":"u1","hard_currency_count":2000000000})");
    Open();
    EXPECT_LT(game->currencies.GetHardCurrency(), 10000);
}

TEST_F(WholeGame, LinksLeadToTheirPlace) {
    game->currencies.AddSoftCurrency(100);
    game->progress.SetLevelNumber(5);
    for (int i = 0; i < 8 && game->meta.Quests().Completed().size() < 2; ++i)
        DoNextTask(); // newcomers are left in peace
    game->ui.Windows->Hide();
    game->states.SwitchToState(GameState::Design);
    Play(6);
    game->ui.Windows->Hide();
    Play(1);
    app.OpenedByLink.Raise("game://home?open=rooms");
    Play(1);
    EXPECT_EQ(game->ui.Tabs->Served(), game->ui.Tabs->Find<BaseFrame>("LocationsScreen"));
    game->ui.Tabs->ShowTab("MetaScreen");
    Play(1);
    app.OpenedByLink.Raise("game://home?x=1&open=minigames");
    Play(1);
    EXPECT_TRUE(dynamic_cast<TasksWindow*>(game->ui.Windows->Served()));
    app.OpenedByLink.Raise("game://home?open=rooms"); // not now
    Play(2);
    EXPECT_TRUE(dynamic_cast<TasksWindow*>(game->ui.Windows->Served()));
}

TEST_F(WholeGame, AsksBeforeThePlayerLeaves) {
    bool isOver = false;
    const auto quitting = app.Quitting.Subscribe([&] { isOver = true; });
    bool isSaved = false;
    const auto saving = game->storage.StorageSaved.Subscribe([&](auto&) { isSaved = true; });
    Play(5); // he has seen his house
    game->ui.OnBackButtonPressed.Raise();
    Play(0.5);
    EXPECT_FALSE(game->ui.Windows->Served()) << "a newcomer stays";
    game->progress.SetLevelNumber(20);
    while (game->meta.Quests().Completed().size() < 2) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    for (const char* button : {"closeButton", "acceptButton"}) {
        EXPECT_FALSE(isOver);
        game->ui.OnBackButtonPressed.Raise();
        Play(0.5);
        ASSERT_TRUE(game->ui.FindActiveFrame("QuitGameWindow"));
        game->ui.Windows->Served()->Object().FindDescendant(button)->Get<Engine::Button>()->Press();
        Play(0.5);
    }
    EXPECT_TRUE(isOver);
    EXPECT_TRUE(isSaved);
}

} // namespace
} // namespace Dodi
