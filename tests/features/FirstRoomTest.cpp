#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/window/Window.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/Home.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/TasksWindow.h"
#include "tests/features/PlayerWithFingers.h"

#include <cstdlib>
#include <set>

using namespace Dodi;

namespace {

/// A newcomer who does what the game is about: he plays levels, and spends his stars on his room. QUESTS is how many he
/// does; PICTURES is a folder for what he sees, one picture of each screen.
struct Newcomer : PlayerWithFingers {
    const char* const folder = std::getenv("PICTURES");
    std::optional<Engine::Window> window;
    std::set<std::string> seen;

    Newcomer() {
        if (folder) window.emplace(app, Engine::WindowSettings{.hidden = true});
        app.drawing.isOn = false;
    }

    void Look() {
        std::string what(Base::NameOf(game->states.State()));
        for (auto* manager : {&game->ui.Windows, &game->ui.Popups, &game->ui.Tutorials})
            if (const auto* frame = (*manager)->Served()) what += "-" + frame->Type();
        if (!folder || !seen.insert(what).second) return;
        Play(1.5); // all that moves in has arrived
        app.drawing.isOn = true;
        Play(0.05);
        Engine::Files::Write(Base::Format("{0}/{1:D3}-{2}.png", folder, seen.size(), what),
                             Engine::ToPng(*window->Device().Read()));
        app.drawing.isOn = false;
    }

    void Step() {
        auto* const session = dynamic_cast<Puzzle::Match3::Match3GameSession*>(game->levels.CurrentGame());
        const auto* frame = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
        const MetaScreen* home = game->CurrentHome ? game->CurrentHome->Screen() : nullptr;
        if (session && session->GetGame() && !frame && Roll(4) != 0)
            PlayLevel(*session);
        else if (!frame && home && game->ui.Tabs->Served() == home && Roll(4) != 0)
            Press(game->meta.GetQuestsCountReadyToComplete() > 0 ? home->TasksButton().Object()
                                                                 : home->LevelButton().Object());
        else if (game->states.State() == GameState::Merge)
            Roll(3) == 0 ? app.input.PressKey(Engine::Key::Escape) : Drag(); // his room waits for him
        else
            PressSomething();
        Play(0.5);
    }
};

TEST_F(Newcomer, RenovatesHisFirstRoom) {
    const int wanted = Setting("QUESTS", 2);
    const auto done = [&] {
        return static_cast<int>(game->meta.Quests().Completed().size()) + (game->meta.CurrentRoomIndex() > 0 ? 100 : 0);
    };
    for (int step = 0; step < 400 * wanted && done() < wanted; ++step) {
        Look();
        Step();
    }
    EXPECT_GE(done(), wanted) << game->progress.GetMainBranchLevelNumber();
}

} // namespace
