#include "minigames/repair/MinigameGameplay.h"
#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames;
using namespace Minigames::Screws;

namespace {

/// The bench as players have it, with a finger that can be put anywhere.
struct RepairOnScreen : Potter::PotteryOnScreen {
    void Bring(const std::string& thing) {
        OpenWindow();
        host.EnterMinigame({.minigameId = "Repair",
                            .environmentId = thing,
                            .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                            .onClosed = [this](MinigameResult made) { result = std::move(made); }});
        for (int i = 0; i < 200 && !minigame; ++i) app.RunFrame(1 / 60.0);
        ASSERT_TRUE(minigame);
    }
    MinigameGameplay& Game() const { return *minigame->Object().Get<MinigameGameplay>(); }

    void Press() {
        app.input.MoveMouse(app.screen.Size() / 2);
        app.input.PressMouse();
        app.RunFrame(1 / 60.0);
    }
    void Release() {
        app.input.ReleaseMouse();
        app.RunFrame(1 / 60.0);
    }
    void Hold(double seconds) {
        Press();
        Play(seconds);
        Release();
    }
};

} // namespace

TEST_F(RepairOnScreen, ScrewsTheLegsToATable) {
    Bring("Table");
    Play(1.2);
    Look("leg");
    Play(1.6);
    Look("ready");
    Press();
    Play(0.7);
    Look("drilling");
    Play(1);
    Release();
    Look("tight");
    for (int i = 0; i < 3; ++i) {
        Play(2.2);
        Look("next");
        Hold(2);
    }
    Play(0.5);
    Look("turning");
    Play(0.8);
    Look("done");
    Play(3);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
}
