#include "features/socialmedia/SocialMedia.h"

#include "engine/window/Links.h"
#include "tests/features/GameWithFeatures.h"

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
    for (int visit = 1; visit <= 3; ++visit) {
        ShowSettings();
        if (const auto buttons = game->ui.Object().GetAllBelow<SocialMediaButton>(); !buttons.empty())
            buttons[0]->Clicked.Raise();
        Play(0.5);
        Touch("acceptButton");
        Play(8);
    }
    EXPECT_EQ(Engine::OpenedLinks().size(), 2u);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 100);
    EXPECT_EQ(Save<SocialMediaStorage>().State, SocialMediaEventState::Completed);
}

TEST_F(SocialMedia, Pictures) {
    TakePictures({{"settings", [this] { ShowSettings(); }}});
}

} // namespace
