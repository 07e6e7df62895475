#include "engine/scene/Scenes.h"
#include "features/merge/MergeFeatureController.h"
#include "merge/window/MainWindow.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;

namespace {

struct MergeEvent : GameWithFeatures {
    MergeEvent() : GameWithFeatures({"MergeFeatureConfig"}) {
        game->progress.SetLevelNumber(10);
        ComeHome();
    }
    MergeEventSave& Save() { return game->storage.GetOrCreateItem<MergeFeatureSave>().Events.back(); }
    MergeGame::MergeController* Board() { return app.scenes.Find<MergeGame::MergeController>(); }
    void Visit() {
        game->states.SwitchToState(GameState::Merge);
        Play(3);
    }
};

TEST_F(MergeEvent, KeepsTheBoardWhileThePlayerIsAway) {
    Visit();
    ASSERT_EQ(game->states.State(), GameState::Merge);
    const std::size_t count = Board()->Board().ObjectsList().size();
    MergeGame::ObjectLogic& gone = *Board()->Board().ObjectsList().front();
    Board()->Board().DeleteObject(gone, {});
    Window<MergeGame::MainWindow>("MergeScreen")->OnExitRequest.Raise();
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Design);
    EXPECT_FALSE(Board());

    Open();
    ComeHome();
    Visit();
    EXPECT_EQ(Board()->Board().ObjectsList().size(), count - 1);
}

TEST_F(MergeEvent, EnergyComesBackWithTime) {
    Visit();
    game->states.SwitchToState(GameState::Design);
    Play(3);
    Save().energy = 10;
    PassDays(1.0 / 24);
    Visit();
    EXPECT_EQ(Save().energy, 10 + 30) << "one every two minutes";
    game->states.SwitchToState(GameState::Design);
    Play(3);
    PassDays(1);
    Visit();
    EXPECT_EQ(Save().energy, 100);
}

TEST_F(MergeEvent, Pictures) {
    TakePictures({{"merge", [this] { Visit(); }}});
}

} // namespace
