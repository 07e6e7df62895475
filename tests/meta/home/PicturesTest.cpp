#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "base/Text.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/Transitions.h"

#include <cstdlib>
#include <sstream>

namespace Dodi {
namespace {

/// Takes pictures of screens for people to look at. Environment variables: PICTURES is the folder for them, SIZE the
/// size of the screen, such as "1536x2048" (default: a phone's), and ACTS says what happens. Acts are "level 5" (the
/// next level), "stars 3", "coins 900", "window LivesWindow", "tab SettingsScreen", "cover QuonLogo", "tasks", "bank",
/// "do" (the next task), "finish" (all tasks), "begin" (only starts the next task), "quest NAME" (starts this one),
/// "make" (its craft), "play" (presses the button of the next level), "lives", "lose" (a life), "win" (rewards of a
/// level), "home" (leaves the level), "state 210", "press acceptButton", "back", "touch 0.5 0.1" (in fractions of the
/// screen), "wait SECONDS" and "picture".
TEST_F(WholeGame, Pictures) {
    const char *folder = std::getenv("PICTURES"), *acts = std::getenv("ACTS");
    if (!folder || !acts) GTEST_SKIP();
    Engine::WindowSettings settings{.hidden = true};
    if (const char* size = std::getenv("SIZE")) std::sscanf(size, "%dx%d", &settings.width, &settings.height);
    Engine::Window window(app, settings);
    app.drawing.isOn = false; // rendered only for pictures
    int pictures = 0;
    std::istringstream words(acts);
    for (std::string act; words >> act;) {
        double number = 0;
        std::string name;
        if (act == "level" && words >> number) game->progress.SetLevelNumber(int(number));
        if (act == "stars" && words >> number) game->currencies.AddSoftCurrency(int(number));
        if (act == "coins" && words >> number) game->currencies.AddHardCurrency(int(number), {}, "");
        if (act == "window" && words >> name) game->ui.Windows->Show(name);
        if (act == "tab" && words >> name) game->ui.Tabs->ShowTab(name);
        if (act == "cover" && words >> name) app.scenes.routines.Start([&] { return game->transitions.Show(name, 0); });
        if (act == "tasks") OpenTasks();
        if (act == "bank") Screen().OnCoinsPressed.Raise();
        if (act == "lives") Screen().OnLivesPressed.Raise();
        if (act == "play") Screen().OnLevelPressed.Raise();
        if (act == "do") DoNextTask();
        if (act == "begin") OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Current().at(0));
        if (act == "quest" && words >> name) OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Find(name));
        if (act == "make") {
            FinishCraft();
            Play(3);
        }
        if (act == "lose") game->lives.DecrementLivesCount();
        if (act == "win") game->match3.AwardCurrentLevelCompletionReward(0, 30);
        if (double state = 0; act == "state" && words >> state) game->states.SwitchToState(GameState(int(state)));
        if (act == "press" && words >> name)
            for (auto* button : game->ui.Object().GetAllBelow<Engine::Button>())
                if (button->Object().Name() == name) button->Press();
        if (act == "back" && game->ui.Popups->Served()) game->ui.Popups->Served()->OnCloseRequestedByBackButton()();
        if (act == "finish")
            while (!game->meta.Quests().Current().empty()) DoNextTask();
        if (act == "home") game->levels.CurrentGame()->Quit();
        if (double up = 0; act == "touch" && words >> number >> up) {
            const Base::Vector2 point = Base::Vector2(float(number), float(up)) * app.screen.Size();
            app.input.BeginTouch(1, point);
            Play(0.1);
            app.input.EndTouch(1, point);
        }
        if (act == "wait" && words >> number) Play(number);
        if (act == "picture") {
            app.drawing.isOn = true;
            Play(0.02);
            app.drawing.isOn = false;
            Engine::Files::Write(Base::Format("{0}/{1:D3}.png", folder, pictures++), ToPng(*window.Device().Read()));
        }
    }
}

} // namespace
} // namespace Dodi
