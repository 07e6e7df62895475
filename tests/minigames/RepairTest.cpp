/*
 * Plays four repairs with one finger in the middle of the screen, where just the moment and the
 * length of a press matter. Bring starts a repair and stores its result, and Press, Release and
 * Hold drive the work. Each script gives the first part more pictures and then repeats the same
 * hold for the others. The pauses between holds let the next part arrive, so they belong to the
 * script as much as the presses do.
 */
#include "minigames/repair/MinigameGameplay.h"
#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames;
using namespace Minigames::Screws;

namespace {

/// The bench as players have it, with a finger that can be put anywhere.
struct RepairOnScreen : Potter::PotteryOnScreen {
    // Enters through the host itself and keeps the craft and its result by the two callbacks.
    // Loading may take several frames, so up to 200 are run, which is 3.3 seconds of game time.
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

    // The frame after the press lets the game see it before anything else happens; Release does
    // the same.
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
    // Pressed by hand rather than by Hold, so that a picture can be taken while the screw turns:
    // 0.7 + 1 seconds in all.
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

TEST_F(RepairOnScreen, NailsAWindowTogether) {
    Bring("Window");
    Play(1.2);
    Look("board");
    Play(1.8);
    Look("ready");
    for (int nail = 0; nail < 4; ++nail) {
        // The first nail is already in place after the waits above, so only the later three need a
        // pause.
        Play(nail ? 2.2 : 0);
        if (nail) Look("next");
        for (int blow = 0; blow < 3; ++blow) {
            Hold(0.1);
            if (nail == 0) Look("blow");
            Play(0.45);
        }
    }
    Play(0.9);
    Look("rising");
    Play(1);
    Look("done");
    Play(3);
    ASSERT_TRUE(result);
}

TEST_F(RepairOnScreen, GluesALampshade) {
    Bring("Lampshade");
    Play(1.2);
    Look("piece");
    Play(1.6);
    Look("ready");
    Press();
    Play(1.3);
    Look("gluing");
    Release();
    Play(0.1);
    Look("thread");
    Play(0.6);
    // The first seam is glued in two presses, 1.3 and then 2.6 seconds, so work has to go on after
    // a release.
    Hold(2.6);
    for (int seam = 1; seam < 4; ++seam) {
        Play(1.8);
        Look("next");
        Hold(3.4);
    }
    Play(0.6);
    Look("rising");
    Play(1.5);
    Look("done");
    Play(3);
    ASSERT_TRUE(result);
}

TEST_F(RepairOnScreen, SewsACushion) {
    Bring("Cushion");
    Play(1.2);
    Look("torn");
    Play(1.2);
    Look("ready");
    // One press lasts through both pictures: 0.2 + 1 + 1.7 = 2.9 seconds.
    Press();
    Play(0.2);
    Look("stitch");
    Play(1);
    Look("half");
    Play(1.7);
    Release();
    Look("closed");
    Play(0.8);
    Look("rising");
    Play(1.2);
    Look("done");
    Play(3);
    ASSERT_TRUE(result);
}
