#pragma once

#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "minigames/RegisterMinigames.h"
#include "minigames/framework/GameplayState.h"
#include "minigames/framework/QuonEnvironment.h"
#include "sdk/RegisterSdk.h"
#include "tests/TestApplication.h"
#include "ui/RegisterUi.h"
#include "widgets/RegisterWidgets.h"

#include <cstdlib>

namespace QuonMinigames {

/// Fixture: a craft as players have it, driven by touches. Set PICTURES to a folder to get a picture of each step, and
/// EVERY to a number of seconds to get smaller pictures that often, too.
struct CraftOnScreen : testing::Test {
    TestApplication app{"build/content"};
    std::vector<std::pair<std::string, EventData>> events;
    bool isCovered = false; // whether the host's cover is shown
    QuonEnvironment host{
        {.SendEvent = [this](const std::string& name, const EventData& data) { events.emplace_back(name, data); },
         .IsCovered = [this] { return isCovered; }}};
    Minigame* minigame = nullptr;
    std::optional<MinigameResult> result;
    int pictures = 0;
    const double pictureInterval = std::atof(std::getenv("EVERY") ? std::getenv("EVERY") : "0");
    double sincePicture = 0; // seconds

    std::optional<Engine::Window> window;

    CraftOnScreen() {
        app.drawing.isOn = false; // except in TakePicture()
        Modules::General::RegisterSdk(app.content);
        Dodi::RegisterWidgets(app.content);
        Dodi::RegisterUi(app.content);
        RegisterMinigames(app.content);
        app.scenes.Create("Home");
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
    }

    void Enter(const std::string& craft, const std::string& environment, MinigameParams params = {}) {
        host.EnterMinigame({.minigameId = craft,
                            .environmentId = environment,
                            .params = std::move(params),
                            .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                            .onClosed = [this](MinigameResult made) { result = std::move(made); }});
        for (int i = 0; i < 200 && !minigame; ++i) Frame();
        ASSERT_TRUE(minigame);
        Play(0.5);
    }

    /// Runs a frame of 1/60 second.
    void Frame() {
        sincePicture += 1 / 60.0;
        if (pictureInterval > 0 && window && sincePicture >= pictureInterval)
            return TakePicture(minigame && host.ActiveMinigame() ? State() : "");
        app.RunFrame(1 / 60.0);
    }
    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 1 / 60.0) Frame();
    }
    GameplayStateBase* CurrentState() const { return minigame->Object().GetBelow<GameplayStateBase>(); }
    std::string State() const { return CurrentState() ? CurrentState()->StateName() : ""; }
    /// Waits until this step can be played.
    void Await(const std::string& state) {
        for (int i = 0; i < 1200; ++i) {
            if (State() == state && CurrentState()->CurrentStage() == GameplayStateBase::Stage::Working) {
                EXPECT_FALSE(minigame->Panel().IsCovered()) << state;
                return;
            }
            Frame();
        }
        FAIL() << "still in " << State() << " instead of " << state;
    }

    /// Touches the first point, moves the finger to the others, and releases it.
    void Drag(const std::vector<Base::Vector2>& points, double secondsEach = 0.5) {
        Base::Vector2 position = *points.begin();
        app.input.MoveMouse(position);
        app.input.PressMouse();
        Frame();
        for (const Base::Vector2 next : points) {
            const int steps = std::max(static_cast<int>(secondsEach * 60), 1);
            const Base::Vector2 from = position;
            for (int i = 1; i <= steps; ++i) {
                position = Base::Mix(from, next, float(i) / float(steps));
                app.input.MoveMouse(position);
                Frame();
            }
        }
        app.input.ReleaseMouse();
        Frame();
    }
    void Click(const Engine::Component& part) {
        const Base::Vector2 position = part.Object().LocalToWorld(part.Object().Rectangle()->OwnRect().Center()).XY();
        app.input.MoveMouse(position);
        app.input.PressMouse();
        Frame();
        app.input.ReleaseMouse();
        Frame();
    }
    /// Presses the button that ends the current step.
    void Apply() { Click(*minigame->Panel().buttonApply); }
    /// Sends the event of the undo button, also where that isn't shown.
    void GoBack() const {
        minigame->Panel().OnEvent.Raise({.EventType = MainPanelEvent::TypeOfEvent::ButtonRevert_Click});
    }
    /// Presses a button in the first row of choices.
    void Choose(std::size_t index) { Click(minigame->Panel().Group(1).Button(index)); }

    /// Returns the folder in which pictures are wanted, or "".
    static std::string PictureFolder() {
        const char* folder = std::getenv("PICTURES");
        return folder ? folder : "";
    }
    /// Opens a window with the size of a phone's screen, or with a part of that size if no large pictures are wanted.
    void OpenWindow() {
        int divisor = 5;
        if (!PictureFolder().empty()) divisor = pictureInterval > 0 ? 3 : 1;
        window.emplace(app, Engine::WindowSettings{.width = 1125 / divisor, .height = 2436 / divisor, .hidden = true});
        app.screen.SetDotsPerInch(460.0f / static_cast<float>(divisor)); // a smaller picture of the same phone
    }
    /// Runs a frame with drawing on, and saves its picture if PICTURES is set and there is a window.
    void TakePicture(const std::string& name) {
        sincePicture = 0;
        app.drawing.isOn = true;
        app.RunFrame(1 / 60.0);
        app.drawing.isOn = false;
        if (PictureFolder().empty() || !window) return;
        const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
        Engine::Files::Write(PictureFolder() + "/" + test + std::to_string(1000 + pictures++) + "-" + name + ".png",
                             ToPng(*window->Device().Read()));
    }
};

} // namespace QuonMinigames
