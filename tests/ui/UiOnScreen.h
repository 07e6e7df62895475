#pragma once

#include "engine/content/Content.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "tests/TestApplication.h"
#include "ui/RegisterUi.h"
#include "ui/frames/UiManager.h"

#include <cstdlib>

namespace Dodi {

/// Fixture that shows the UI of the game over a picture of the garden. Set the environment variable SHOWCASE to a
/// folder, and Look() saves pictures there.
struct UiOnScreen : testing::Test, IUISoundManager {
    TestApplication app{"build/content"};
    const char* folder = std::getenv("SHOWCASE");
    Engine::Window window{app, {.width = folder ? 1125 : 281, .height = folder ? 2436 : 609, .hidden = true}};
    std::string sounds;
    UiManager& ui = MakeUi();

    UiManager& MakeUi() {
        RegisterUi(app.content);
        Puzzle::Match3::RegisterWindows(app.content); // some windows use parts of the windows of levels
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        UiManager& manager = UiManager::Create(nullptr, *this);
        auto& garden = manager.Tabs->Root().AddChild("Garden").Add<Engine::Image>();
        garden.SetSprite(app.content.Load<Engine::Sprite>("backgrounds/Garden"));
        garden.Rectangle().SetSize({1125, 2436});
        return manager;
    }

    void Play(const std::string& name) override { sounds += name + ' '; }
    void Wait(double seconds = 0.1) {
        for (double time = 0; time < seconds; time += 0.02) app.RunFrame(0.02);
    }
    /// Taps a point of the screen, given as fractions of its size from the lower left corner.
    void Tap(Base::Vector2 position) {
        app.input.BeginTouch(1, position * app.screen.Size());
        Wait(0.04);
        app.input.EndTouch(1, position * app.screen.Size());
        Wait(0.04);
    }
    /// Waits for `after` seconds. Saves a picture then if SHOWCASE is set.
    void Look(const std::string& name, double after = 0.8) {
        Wait(after);
        if (folder) Engine::Files::Write(std::string(folder) + "/" + name + ".png", ToPng(*window.Device().Read()));
    }
    /// Shows a copy of a template in the layer of the windows.
    Engine::SceneObject& Open(const char* address) {
        return Engine::Copy(*app.content.Load<Engine::SceneObject>(address), &ui.Windows->Root());
    }
};

} // namespace Dodi
