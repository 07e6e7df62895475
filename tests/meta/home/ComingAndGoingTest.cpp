/*
 * Runs the whole game inside the WholeGame fixture and checks what surrounds play: settings,
 * music, links, pauses, saves, purchases and quitting. The tests act from outside, by raising app
 * events, switching states or pressing buttons, and then let time pass with Play so that
 * transitions and windows can finish before the check. They share the fixture's app and game.
 * Resetting game and calling Open starts the game anew on the same app, which is how a test shows
 * that something was saved. Several tests first raise the level number and complete quests,
 * because links and the question before quitting are withheld from newcomers.
 */
#include "app/analytics/Analytics.h"
#include "app/device/MemoryUsage.h"
#include "app/economy/Currencies.h"
#include "app/log/LogTransmitter.h"
#include "app/settings/SettingsManager.h"
#include "app/shop/Shop.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Device.h"
#include "engine/files/Files.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/quests/QuestGraph.h"
#include "meta/screens/MetaButtons.h"
#include "minigames/framework/Minigame.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/analytics/AnalyticsService.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

namespace Dodi {
namespace {

TEST_F(WholeGame, VibrationFollowsTheSetting) {
    EXPECT_TRUE(app.haptics.IsOn()) << "vibration must be on from the start, not only in levels";
    // No frame is played between the change and the check, so the setting has to reach app.haptics
    // at once.
    game->settings.SetHapticActive(false);
    EXPECT_FALSE(app.haptics.IsOn());

    EXPECT_TRUE(game->match3.IsHapticAvailable());
    // The platform changes while the game runs, so IsHapticAvailable must read it at the call
    // instead of keeping the answer it gave above. The last check keeps two things apart: haptics
    // may be unavailable while the switch for them is still offered.
    app.device.platform = Engine::PlatformKind::Android;
    EXPECT_FALSE(game->match3.IsHapticAvailable());
    EXPECT_TRUE(game->match3.HasHapticSwitch()) << "the settings of a level must have the switch";
}

TEST_F(WholeGame, HomeMusicPlaysAtHome) {
    using namespace Modules::Sound;
    // Collects the clips of sources that are playing and are marked as music, so sound effects and
    // stopped sources do not count. Clips are compared by address: later the very same clip object
    // must be playing again.
    const auto music = [this] {
        std::vector<const Engine::SoundClip*> clips;
        for (const auto* sound : app.scenes.FindAll<AudioSourceWrapper>())
            if (sound->IsPlaying() && sound->TypeOfSound() == SoundType::Music)
                clips.push_back(sound->Source().clip.get());
        return clips;
    };
    while (game->meta.Quests().Completed().size() < 2) DoNextTask();
    // The reference is taken after two quests are done. With exactly one clip in it, home.front()
    // is valid below and stands for the whole music of home.
    const auto home = music();
    ASSERT_EQ(home.size(), 1u);
    const std::pair<const char*, std::function<void()>> places[] = {
        {"another screen",
         [this] {
             game->ui.Tabs->ShowTab("LocationsScreen");
             Play(3);
         }},
        {"a level",
         [this] {
             game->states.SwitchToState(GameState::Match3);
             Play(5);
         }},
        {"a craft",
         [this] {
             OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Find("LivingRoom21.Picture"));
             Play(5);
             // Without this check a craft that failed to open would leave the state at Design, and
             // the loop below would take the place for home and pass without testing anything.
             EXPECT_EQ(game->states.State(), GameState::Quon);
         }},
    };
    for (const auto& [place, go] : places) {
        go();
        const bool isHome = game->states.State() == GameState::Design;
        // The bool is compared as 1 or 0. At home the clip must play exactly once, so a second
        // copy on top of the first fails too; elsewhere it must be silent, while other music may
        // play.
        EXPECT_EQ(std::ranges::count(music(), home.front()), isHome) << place;
        // The way back depends on the place: a tab is switched, a craft is closed, a level is
        // quit. A place outside home without a minigame in the scenes is taken to be a level.
        if (isHome)
            game->ui.Tabs->ShowTab("MetaScreen");
        else if (auto* craft = app.scenes.Find<QuonMinigames::Minigame>())
            craft->Close();
        else
            game->levels.CurrentGame()->Quit();
        Play(5);
        EXPECT_EQ(game->states.State(), GameState::Design);
        // The whole list is compared, not just its first clip, so music left over from the place
        // would make it longer and fail.
        EXPECT_EQ(music(), home) << "after " << place;
    }
}

TEST_F(WholeGame, LinkOpensAScreenByName) {
    const auto open = [this](const char* name) {
        app.OpenedByLink.Raise(std::string("game://home?open=") + name);
        Play(1);
    };
    open("rooms");
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "MetaScreen") << "links must not work for newcomers";
    game->progress.SetLevelNumber(5);
    // The list of current quests is read again in both rounds, because completing a quest changes
    // what is in it.
    for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    open("rooms");
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "LocationsScreen");
    game->ui.Tabs->ShowTab("MetaScreen", true);
    open("minigames");
    // This name leads to a window and not to a tab. The assertion ends the test if there is none,
    // since the next line would follow a null pointer.
    ASSERT_TRUE(game->ui.Windows->Served());
    EXPECT_EQ(game->ui.Windows->Served()->Type(), "TasksWindow");
}

// Leaving reaches the game as two signals, lost focus and pause, and returning as two more. The
// texts are strung together in order, so one report for either direction gives "10", while a
// report for every signal would give "1100".
TEST_F(WholeGame, PauseIsReportedOnce) {
    std::string pauses;
    // The handler writes to pauses by reference. As pauses is declared first, it is destroyed
    // after the connection.
    const auto connection = game->analytics.Sent.Subscribe([&](const std::string& event, const Engine::Json& values) {
        if (event == "game_pause") pauses += values["is_paused"].Text();
    });
    app.FocusLost.Raise();
    app.Pause();
    app.FocusGained.Raise();
    app.Resume();
    EXPECT_EQ(pauses, "10");
}

TEST_F(WholeGame, LowMemoryIsCleanedUpWhenThePlayerReturns) {
    const Modules::General::AdLock noAds(Modules::General::AdModule::Interstitial, "test"); // they would stop the game
    game->progress.SetLevelNumber(5);
    // Completes a quest, so that the player is no newcomer
    game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    EXPECT_TRUE(LogTransmitter::GetAllLogNames().empty()) << "there must be no log before the first pause";
    // Set by hand in place of a real shortage. The flag has to outlast the pause, since it is the
    // return that acts on it.
    game->memory.IsNeedToCleanupResources = true;
    app.Pause();
    app.Resume();
    // Looked at before a frame is played. The game goes from Design to Design, so the state by
    // itself could not show that a switch takes place.
    EXPECT_TRUE(game->states.IsSwitchingTo(GameState::Design));
    Play(5);
    EXPECT_FALSE(game->memory.IsNeedToCleanupResources);
    EXPECT_EQ(game->states.State(), GameState::Design);
    app.Pause();
    // Two pauses have happened by now, yet exactly one log name may exist.
    EXPECT_EQ(LogTransmitter::GetAllLogNames().size(), 1u);
    app.Resume();
    EXPECT_EQ(game->states.State(), GameState::Design) << "with free memory the player must stay at home";
}

// Buys twice by different ways, from the bank tab at home and from the bank window that levels
// use, and compares the balance after either purchase and after a restart.
TEST_F(WholeGame, CoinsAreSoldAtHomeAndInLevels) {
    // Works for both banks, since either frame has a descendant named buyButton. Four seconds let
    // the purchase go through; by then the served window must be the one with the continueButton.
    const auto buy = [this](const BaseFrame* bank) {
        bank->Object().FindDescendant("buyButton")->Get<Engine::Button>()->Press();
        Play(4);
        game->ui.Windows->Served()->Object().FindDescendant("continueButton")->Get<Engine::Button>()->Press();
        Play(0.5);
    };
    const int coins = game->currencies.GetHardCurrency();
    Screen().OnCoinsPressed.Raise();
    Play(1);
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "BankScreen");
    buy(game->ui.Tabs->Served());
    // The base for the second purchase: buying in the level must raise this sum, not just the one
    // from the start.
    const int coinsAfterFirst = game->currencies.GetHardCurrency();
    EXPECT_GT(coinsAfterFirst, coins);
    game->ui.Windows->Hide();
    game->ui.Tabs->ShowTab("MetaScreen", true);

    game->states.SwitchToState(GameState::Match3);
    Play(3);
    // The window comes from the factory of the levels, used through its interface. assets and
    // texts are declared before the factory and so live longer than it does.
    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    Puzzle::Match3::Match3UIWindowFactory factory(app.scenes.Add("Level"), game->match3, assets, texts);
    Puzzle::Match3::IUIWindowFactory& windows = factory;
    auto* bank = windows.Construct<Puzzle::Match3::IBankWindowControl>("BankWindow");
    bool isClosed = false;
    // The callback is watched twice: it must stay silent through a purchase and run once the
    // window is closed by its button.
    bank->Setup(nullptr, [&] { isClosed = true; });
    bank->Show();
    Play(0.5);
    buy(game->ui.Windows->Served());
    EXPECT_GT(game->currencies.GetHardCurrency(), coinsAfterFirst);
    EXPECT_FALSE(isClosed);
    game->ui.Windows->Served()->Object().FindDescendant("closeButton")->Get<Engine::Button>()->Press();
    Play(1);
    EXPECT_TRUE(isClosed);
    // Read before the reset, which destroys the game. The sums must be equal, so a restart may
    // neither lose a purchase nor grant it a second time.
    const int coinsAfterSecond = game->currencies.GetHardCurrency();
    game.reset();
    Open();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coinsAfterSecond);
}

TEST_F(WholeGame, AnalyticsReceiveProfileOfThePlayer) {
    using namespace Modules::General;
    const auto& analyticsServices = services.services.GetRequiredService<AnalyticsManagerSettings>().Services;
    // The service at index 1 must be the local one, which keeps its events for reading. The cast
    // to a reference throws if another kind stands there.
    const auto& firebase = dynamic_cast<const LocalAnalyticsService&>(*analyticsServices.at(1));
    // Goes through the events in order and lets later values replace earlier ones, so the result
    // is the latest report. It is empty if the property was not reported at all.
    const auto property = [&](std::string_view name) {
        std::string value;
        for (const AnalyticsEvent& event : firebase.events)
            if (event.kind == AnalyticsEvent::Kind::UserProperty && event.name == name)
                value = event.parameters.find("value")->second;
        return value;
    };
    EXPECT_EQ(property("lvl_nm"), "1");
    EXPECT_EQ(property("payer"), "") << "a player without purchases must not be reported as a payer";
    EXPECT_FALSE(property("adjust_id").empty());
    game->shop.purchases.PurchaseAction({"coins_1", {RewardInfo::HardCurrency(5)}, "Test"}, [](auto...) {});
    EXPECT_EQ(property("payer"), "1");

    // Asks the storage of the present game at every call, so it still works after game has been
    // replaced below.
    const auto days = [this] { return game->storage.GetOrCreateItem<Match3Storage>().OverallDaysPlayed; };
    const int before = days();
    // The clock is moved while no game exists, and both rounds expect the same number: 30 hours
    // bring one more day, and the 10 hours after them must not add another.
    for (const double hours : {30, 10}) {
        game.reset();
        app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromHours(hours)).Ticks());
        Open();
        EXPECT_EQ(days(), before + 1);
    }
}

// Writes a save that holds a plain count of 70 with the mark that its paid and free shares are
// still to be defined. On loading, a payer's 70 must become 70 paid and 0 free, another player's 0
// paid and 70 free.
TEST_F(WholeGame, ContentsOfOldSavesCountAsPaidForPayers) {
    for (const bool isPayer : {false, true}) {
        // Both records start from fresh objects, so the second round does not inherit the shares
        // that the first one has worked out.
        PurchasesStorage purchases;
        purchases.IsPayer = isPayer;
        game->storage.SetItem(purchases);
        ConsumableContainersStorage containers;
        containers.Of(ConsumableType::HardCurrency).Count = 70;
        containers.IsNeedDefine = true;
        game->storage.SetItem(containers);
        // Written out before the reset, because the shares are to be defined by the next game,
        // from what it loads.
        game->storage.Save();
        game.reset();
        Open();
        auto& held = game->storage.GetOrCreateItem<ConsumableContainersStorage>().Of(ConsumableType::HardCurrency);
        EXPECT_EQ(held.PaidContentCount, isPayer ? 70 : 0);
        EXPECT_EQ(held.FreeContentCount, isPayer ? 0 : 70);
    }
}

TEST_F(WholeGame, UnsignedFileGivesNoCoins) {
    // The order matters: deleting needs the storage of the running game, and the file is written
    // after that game is gone, so that the game cannot save over it.
    game->storage.Delete();
    game.reset();
    // Two billion still fits into a 32-bit int, whose largest value is 2,147,483,647, so an
    // overflow cannot be what keeps the number out.
    Engine::Files::Write(app.settings.dataFolder + "/save.json",
                         R"({"user_id":"u1","hard_currency_count":2000000000})");
    Open();
    // A bound and not zero, as a new player may begin with some coins.
    EXPECT_LT(game->currencies.GetHardCurrency(), 10000);
}

// Goes beyond the test of links by name: it compares the frames themselves, puts another parameter
// before open, and follows a link while a window is in the way.
TEST_F(WholeGame, LinksOpenTheirScreens) {
    game->currencies.AddSoftCurrency(100);
    game->progress.SetLevelNumber(5);
    // At most 8 tasks are tried, so the loop ends even if tasks stop completing quests.
    for (int i = 0; i < 8 && game->meta.Quests().Completed().size() < 2; ++i)
        DoNextTask(); // completes quests, so that the player is no newcomer
    // Windows are hidden before and after the switch home, because a window that is still open
    // would keep the first link from working.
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
    // Here open stands behind another parameter, so it has to be found by its name and not by its
    // place after the question mark.
    app.OpenedByLink.Raise("game://home?x=1&open=minigames");
    Play(1);
    EXPECT_TRUE(dynamic_cast<TasksWindow*>(game->ui.Windows->Served()));
    app.OpenedByLink.Raise("game://home?open=rooms"); // must not work while a window is open
    Play(2);
    EXPECT_TRUE(dynamic_cast<TasksWindow*>(game->ui.Windows->Served()));
}

TEST_F(WholeGame, AsksBeforeQuitting) {
    bool isQuitting = false;
    const auto quitting = app.Quitting.Subscribe([&] { isQuitting = true; });
    bool isSaved = false;
    const auto saving = game->storage.StorageSaved.Subscribe([&](auto&) { isSaved = true; });
    Play(5); // until the player has seen the room
    // Still a newcomer at this point, so the back button must bring up no window.
    game->ui.OnBackButtonPressed.Raise();
    Play(0.5);
    EXPECT_FALSE(game->ui.Windows->Served()) << "newcomers must not be asked whether they want to leave";
    game->progress.SetLevelNumber(20);
    while (game->meta.Quests().Completed().size() < 2) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    // The order matters: closeButton comes first and must leave the game running, which the check
    // at the head of the second round confirms. acceptButton then ends it, which is checked after
    // the loop.
    for (const char* button : {"closeButton", "acceptButton"}) {
        EXPECT_FALSE(isQuitting);
        game->ui.OnBackButtonPressed.Raise();
        Play(0.5);
        ASSERT_TRUE(game->ui.FindActiveFrame("QuitGameWindow"));
        game->ui.Windows->Served()->Object().FindDescendant(button)->Get<Engine::Button>()->Press();
        Play(0.5);
    }
    EXPECT_TRUE(isQuitting);
    EXPECT_TRUE(isSaved);
}

} // namespace
} // namespace Dodi
