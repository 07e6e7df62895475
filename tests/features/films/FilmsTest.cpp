#include "features/films/Films.h"

#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "features/common/EventWidget.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "meta/home/Home.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaScreen.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;

namespace {

struct Films : GameWithFeatures {
    Films() : GameWithFeatures({"FilmsConfig"}) {
        game->progress.SetLevelNumber(20);
        ComeHome();
        Play(2);
    }
    bool IsPlaying() { return app.scenes.FindObject("LocalAd") != nullptr; }
    void WatchFilm() {
        ASSERT_TRUE(IsPlaying());
        Play(9);
        app.scenes.FindObject("LocalAd")->FindDescendant("Close")->Get<Engine::Button>()->Press();
        Play(1);
    }
};

TEST_F(Films, BringALife) {
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    game->CurrentHome->Screen()->OnLivesPressed.Raise();
    Play(1);
    auto* window = Window<LivesWindow>("LivesWindow");
    ASSERT_TRUE(window);
    ASSERT_EQ(window->Offers().ChildCount(), 1u);
    Touch("Watch");
    Play(1);
    WatchFilm();
    EXPECT_EQ(game->lives.CurrentLivesCount(), 1);
    EXPECT_FALSE(Window<LivesWindow>("LivesWindow"));
}

TEST_F(Films, LetALostLevelGoOn) {
    using namespace Puzzle::Match3;
    ContentRepository assets;
    LanguageSource texts;
    ObjectIconFactory icons;
    Match3UIWindowFactory windows(game->ui.Windows->Root(), game->match3, assets, texts);
    auto* window = static_cast<IUIWindowFactory&>(windows).Construct<IOutOfMovesWindowControl>(
        Match3UIWindowKeys::OutOfMovesWindow);
    int moves = 0;
    const int coins = game->currencies.GetHardCurrency();
    window->Setup(
        {}, icons, nullptr,
        [&] {
            moves = game->match3.GetCurrentAdditionalStepsLot().StepsNumber;
            EXPECT_TRUE(game->match3.BuyCurrentAdditionalStepsLot());
        },
        nullptr);
    window->Show();
    Play(1);
    Touch("Watch");
    Play(1);
    WatchFilm();
    EXPECT_EQ(moves, 3);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
}

TEST_F(Films, AreOfferedBesideTheRoomNowAndThen) {
    const auto widgets = [this] { return game->CurrentHome->Screen()->Object().GetAllBelow<EventWidget>(); };
    ASSERT_EQ(widgets().size(), 2u);
    const int coins = game->currencies.GetHardCurrency();
    widgets()[0]->Clicked.Raise();
    Play(1);
    WatchFilm();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 50);
    EXPECT_EQ(widgets().size(), 1u) << "until the next one";
}

TEST_F(Films, Pictures) {
    TakePictures({{"lives", [this] {
                       game->lives.DecrementLivesCount();
                       game->CurrentHome->Screen()->OnLivesPressed.Raise();
                   }}});
}

} // namespace
