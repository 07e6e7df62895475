/*
 * Measures how many new pictures per second the game makes when nobody touches it, at home, in the
 * shop, in a level and on the merge board. The fixture first clears away windows and marks the
 * merge tutorials as completed, since their hand would move. Drawing is on only inside
 * NewPictures(), and the time between measurements passes without it.
 */
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "features/merge/MergeFeatureController.h"
#include "merge/rules/TutorialsConfig.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

/// Nobody touches it: the screen may rest, and so may the battery.
struct QuietGame : GameWithFeatures {
    Engine::Window screen{app, HiddenWindow()};

    QuietGame() {
        app.drawing.isOn = false;
        game->progress.SetLevelNumber(12);
        ComeHome();
        AcceptAll();
        CloseWindows();
        // Begins with an empty record and adds each tutorial flow of the config as completed.
        auto& learned = Save<MergeFeatureSave>().Events.back().Game.State.Tutorials.emplace(); // no hand moves there
        for (auto& flow : app.content.Load<MergeGame::TutorialsConfig>("merge/TutorialsConfig")->Flows)
            learned.Save.TutorStepInfos.push_back({flow.FlowID, true});
        learned.IsMainTutorialCompleted = true;
    }
    /// Of a second's frames, on average.
    double NewPictures(double seconds) {
        constexpr int perSecond = 60;
        app.drawing.isOn = true;
        int count = 0;
        // For 3 seconds this runs 180 frames. If 45 of them bring a new picture, the result is 15
        // a second.
        for (int frame = 0; frame < seconds * perSecond; ++frame) {
            app.RunFrame(1.0 / perSecond);
            count += screen.Device().TakeNews();
        }
        app.drawing.isOn = false;
        return count / seconds;
    }
};

TEST_F(QuietGame, RestsBetweenItsPictures) {
    constexpr double most = 25;  // also while a hand shows something
    constexpr double fewest = 2; // something always breathes
    const auto look = [&](const char* place) {
        double pictures = most;
        // Measures again, up to three times, only while the result is too high. One quiet
        // measurement is enough, and otherwise the last one fails the check.
        for (int i = 0; i < 3 && pictures >= most; ++i) { // a bird may fly by
            Play(8);
            pictures = NewPictures(3);
        }
        EXPECT_LT(pictures, most) << place;
        EXPECT_GT(pictures, fewest) << place;
    };
    look("home");
    game->ui.Tabs->ShowTab("BankScreen");
    look("the shop");
    for (const GameState place : {GameState::Match3, GameState::Merge}) {
        game->states.SwitchToState(place);
        look(std::string(Base::NameOf(place)).c_str());
        // Makes sure that the game was still in this state after the measurement, and had not gone
        // elsewhere.
        EXPECT_EQ(game->states.State(), place);
    }
}

} // namespace
