/*
 * Drives the social media buttons of the settings screen and checks their reward. The fixture puts
 * a level 6 player at home; a visit then runs from the settings tab through the page button and
 * the accept button to a tap on the dim, which takes the coins. The device's openPage function is
 * replaced in the test, so the test itself decides whether a page opens and counts how often.
 */
#include "features/socialmedia/SocialMedia.h"

#include "app/economy/Currencies.h"
#include "engine/app/Device.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "widgets/Counter.h"

using namespace Dodi;

namespace {

struct SocialMedia : GameWithFeatures {
    SocialMedia() : GameWithFeatures({"SocialMediaFeatureRemoteConfig"}) {
        game->progress.SetLevelNumber(6);
        ComeHome();
        AcceptAll();
    }
    void ShowSettings() {
        game->ui.Tabs->ShowTab("SettingsScreen", true);
        Play(0.5);
    }
};

TEST_F(SocialMedia, PaysForTheFirstVisitToEachPage) {
    const int coins = game->currencies.GetHardCurrency();
    const auto visitPage = [this] {
        ShowSettings();
        if (const auto buttons = game->ui.Object().GetAllBelow<SocialMediaButton>(); !buttons.empty())
            buttons[0]->Clicked.Raise();
        Play(0.5);
        TryTouch("acceptButton");
        Play(3);
    };
    const auto take = [this] {
        TryTouch("Dim");
        Play(5);
    };
    app.device.openPage = nullptr; // there is no browser
    visitPage();
    take();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "a page that can't be opened is no visit";

    int opened = 0;
    app.device.openPage = [&](auto&) { return ++opened > 0; };
    for (int visit = 1; visit <= 3; ++visit) {
        visitPage();
        if (visit == 1)
            EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "the reward must not be paid before it is taken";
        take();
    }
    // Of three visits two open a page and together they bring 100 coins, so the third must neither
    // open nor pay again.
    EXPECT_EQ(opened, 2);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 100);
    EXPECT_EQ(Save<SocialMediaStorage>().State, SocialMediaEventState::Completed);
}

TEST_F(SocialMedia, Pictures) {
    TakePictures({{"settings", [this] { ShowSettings(); }}});
}

} // namespace
