/*
 * Lets time pass between visits to the home screen and checks when a window of dust covers the
 * room, what cleaning it pays and what it does to the screen behind. The fixture moves the clock
 * while the game is closed; some tests pause the game instead, and one answers the requests for
 * the server's time by hand. The dust is then wiped by a simulated finger or skipped with a
 * button. Absence counts from the last cleaning, so the order of returns and cleanings within a
 * test decides what its next step may expect.
 */
#include "features/cleaning/CleaningUp.h"

#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/window/Screen.h"
#include "features/cleaning/CleaningWindow.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/device/TargetSettings.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/transitions/TransitionCover.h"
#include "widgets/Counter.h"

using namespace Dodi;

namespace {

struct CleaningUp : GameWithFeatures {
    CleaningUp() : GameWithFeatures({"CleaningUpMinigameConfig"}) {
        game->progress.SetLevelNumber(10);
        Play(0.1);
    }
    CleaningWindow* DustWindow() { return Window<CleaningWindow>("CleaningWindow"); }
    void ComeBackAfter(double days) {
        // Saves first, so that the game opened below finds the progress made so far. The clock
        // moves while the game is closed, so the absence is noticed on opening. Look up windows
        // and screen objects again after this call.
        game->storage.Flush();
        Close();
        PassDays(days);
        Open();
    }
    /// Wipes from side to side, over this fraction of the screen, from the top.
    void Wipe(float fraction) {
        const Base::Vector2 size = app.screen.Size();
        app.input.BeginTouch(1, size * 0.5f);
        Play(0.05);
        // The height goes from 1 down to 1 - fraction in 20 equal steps, so Wipe(0.5) ends at half
        // height. Odd lines run backwards, which keeps the finger from jumping across the screen
        // between two lines.
        for (int line = 0; line <= 20; ++line)
            for (const float side : {0.0f, 0.5f, 1.0f}) {
                app.input.MoveTouch(1,
                                    size * Base::Vector2(line % 2 ? 1 - side : side, 1 - float(line) / 20 * fraction));
                Play(0.05);
            }
        app.input.EndTouch(1, size * 0.5f);
        Play(0.3);
    }
};

TEST_F(CleaningUp, RoomGetsDustyWhileThePlayerIsAway) {
    EXPECT_FALSE(DustWindow()) << "a new player must find no dust";
    ComeBackAfter(0.6);
    EXPECT_FALSE(DustWindow());
    ComeBackAfter(1.5);
    ASSERT_TRUE(DustWindow());
    const int coins = game->currencies.GetHardCurrency();
    Wipe(0.5);
    EXPECT_TRUE(DustWindow()->Object().GetBelow<ScratchCardMask>()->RevealProgress() > 0.3f);
    // Cleaning pays a fixed 30 coins when it is finished, and nothing for a part of the room.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    Wipe(1);
    Play(0.5);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 30);
    AcceptAll();
    EXPECT_FALSE(DustWindow());
    ComeBackAfter(1.2);
    EXPECT_FALSE(DustWindow()) << "the time must count from the last cleaning";

    // Completes quests, so that the player is no newcomer
    for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().front());
    const Modules::General::AdLock noAd(Modules::General::AdModule::Interstitial, "test"); // it would stop the game
    app.Paused.Raise();
    // With the 1.2 days before them, these 0.6 days make 1.8 since the last cleaning.
    PassDays(0.6);
    app.Resumed.Raise();
    Play(0.5);
    ASSERT_TRUE(DustWindow()) << "dust must also appear after a pause of the game";
    Touch("Skip");
    Play(1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 60) << "skipping must be paid, too";
}

TEST_F(CleaningUp, PlayerNeverSeesTheRoomWithoutItsDust) {
    int framesWithoutDust = 0;
    const auto drawing = app.drawing.AboutToDraw.Subscribe([&] {
        const auto* cover = app.scenes.Find<TransitionCover>();
        // A cover that is missing or has an alpha of 0 leaves the room in view. The check of the
        // game below is needed because this subscription stays in place while ComeBackAfter()
        // closes and opens the game.
        const bool isCovered = cover && cover->Object().Get<Engine::CanvasGroup>()->Alpha() > 0;
        if (game && game->CurrentHome && !isCovered && !DustWindow()) ++framesWithoutDust;
    });
    ComeBackAfter(1.5);
    EXPECT_TRUE(DustWindow());
    EXPECT_EQ(framesWithoutDust, 0);
}

TEST_F(CleaningUp, RoomGetsDustyByTheTimeOfTheServer) {
    ComeBackAfter(0);
    const Modules::General::AdLock noAd(Modules::General::AdModule::Interstitial, "test"); // it would stop the game
    std::vector<Engine::Web::Handler> requests;
    // Keeps the handlers instead of answering, so the test decides when a reply comes and whether
    // it fails.
    app.web.simulated = [&](auto&, auto answer) { requests.push_back(answer); };
    Modules::General::TargetSettings::Instance().timeHost = "http://server";
    for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().front());
    const auto leaveFor = [&](double days) {
        app.Pause();
        app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromDays(days)).Ticks());
        app.Resume();
        Play(0.5);
    };
    const auto answerAll = [&] {
        const std::string time = '"' + app.clock.UtcNow().ToText("yyyy-MM-ddTHH:mm:ss.fffZ") + '"';
        // The list is emptied before the handlers run, so a request sent by one of them lands in
        // the new list and doesn't disturb this loop.
        for (auto& answer : std::exchange(requests, {}))
            answer({.result = Engine::WebResult::Success, .status = 200, .body = time});
        Play(0.5);
    };
    const auto failOnce = [&] { // the network may need a moment
        for (auto& answer : std::exchange(requests, {})) answer({.result = Engine::WebResult::NoConnection});
        // Leaves time for another request. Without one, the next answerAll() would have nothing to
        // answer, and the dust would not come.
        Play(6);
        EXPECT_FALSE(DustWindow());
    };
    leaveFor(0);
    answerAll();
    EXPECT_FALSE(DustWindow());
    leaveFor(1.8);
    failOnce();
    answerAll();
    ASSERT_TRUE(DustWindow()) << "the dust must not wait for the next return";
    Touch("Skip");
    Play(3);

    ComeBackAfter(1.8);
    failOnce();
    answerAll();
    ASSERT_TRUE(DustWindow()) << "the dust must not wait for the next start";
    Touch("Skip");
    Play(3);

    ComeBackAfter(1.8);
    Play(20);
    answerAll();
    EXPECT_FALSE(DustWindow()) << "the dust must not interrupt the player";
    // The callback refers to the local list of requests, so it must go before that list does.
    app.web.simulated = nullptr;
}

TEST_F(CleaningUp, DustReturnsAfterTheClockWasAhead) {
    ComeBackAfter(300);
    ASSERT_TRUE(DustWindow());
    Touch("Skip");
    AcceptAll();
    // The cleaning now lies 300 days in the future. Dust must return 1.8 days after this visit,
    // not when the clock has caught up with that date.
    ComeBackAfter(-300);
    EXPECT_FALSE(DustWindow());
    ComeBackAfter(1.8);
    EXPECT_TRUE(DustWindow());
}

TEST_F(CleaningUp, NoDustComesBecauseTheDateWasLost) {
    ComeBackAfter(1.8);
    Touch("Skip");
    AcceptAll();
    for (const int days : {-20'000, 20'000}) { // the device shows a date before 1980, and then the right one
        ComeBackAfter(days);
        EXPECT_FALSE(DustWindow()) << "the clock was changed by " << days << " days";
    }
}

TEST_F(CleaningUp, CounterWaitsForFlyingCoins) {
    ComeBackAfter(1.8);
    const int coins = game->currencies.GetHardCurrency();
    const auto* counter = game->CurrentHome->Screen()->Object().FindDescendant("Coins");
    Touch("Skip");
    // The balance is raised by the end of this second, but the number on the screen must still be
    // the old one.
    for (int i = 0; i < 20; ++i) {
        Play(0.05);
        EXPECT_EQ(counter->Get<MetaScreenStatisticsContainer>()->Count(), coins) << i;
    }
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 30);
}

/// New levels are often downloaded while the player cleans the room.
TEST_F(CleaningUp, ButtonsStayHiddenWhenNewLevelsArrive) {
    ComeBackAfter(1.8);
    ASSERT_TRUE(DustWindow());
    const auto& button = game->CurrentHome->Screen()->LevelButton().Object();
    game->levels.LevelsChanged.Raise();
    EXPECT_FALSE(button.IsLive()) << "only the room may be visible behind the dust";
    Touch("Skip");
    Play(5);
    EXPECT_TRUE(button.IsLive());
}

TEST_F(CleaningUp, Pictures) {
    TakePictures({{"away", [this] { ComeBackAfter(1.8); }}, {"wipe", [this] { Wipe(0.5); }}});
}

} // namespace
