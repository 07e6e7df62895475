#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Texture.h"
#include "engine/window/Surface.h"
#include "engine/window/Window.h"
#include "minigames/framework/QuonEnvironment.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/services/Services.h"
#include "tests/meta/home/WholeGame.h"

namespace Dodi {
namespace {

/// A phone may drop all textures from the graphics chip while the player uses another app.
struct NewContext : WholeGame {
    std::vector<std::unique_ptr<Engine::Surface>> contexts; // kept until the window is destroyed
    Engine::Window window{app, {.width = 225, .height = 487, .hidden = true}};

    void ExpectNoDifference(const char* where) {
        const auto draw = [&](double seconds) {
            app.RunFrame(seconds);
            return window.Device().Read()->Pixels();
        };
        constexpr double Pause = 0.06; // seconds
        draw(Pause);                   // lets objects settle that were loaded behind a cover
        const auto before = draw(Pause);
        app.Pause();
        contexts.push_back(Engine::MakeHiddenSurface());
        window.RenewDevice();
        app.Resume();
        EXPECT_TRUE(draw(0) == before) << where;
    }
};

} // namespace

TEST_F(NewContext, ShowsTheSamePicture) {
    using namespace Modules::General;
    Services::AdvertisingManager()->LockAd(AdModule::Interstitial, "pictures"); // no ad may cover the picture
    ExpectNoDifference("at home");
    game->states.SwitchToState(GameState::Match3);
    Play(4);
    ExpectNoDifference("in a level");
    QuonMinigames::QuonEnvironment crafts({});
    crafts.EnterMinigame({.minigameId = "Repair", .environmentId = "Table"});
    Play(3);
    ExpectNoDifference("in a craft");
}

} // namespace Dodi
