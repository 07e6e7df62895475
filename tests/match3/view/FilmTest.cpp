#include "base/Text.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/window/Window.h"
#include "match3/rules/matching/Reshuffle.h"
#include "tests/match3/view/ElementsOnScreen.h"

#include <cstdlib>
#include <sstream>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// Saves pictures of a level while it is played, for developers. FILM names a file with the level's text, a line "---",
/// and what happens, such as:
///
///     swipe 2 0 3 0
///     tap 4 4
///     hit 1 1
///     film 1.5 0.1    takes pictures for 1.5 seconds, one every 0.1 seconds
///     again           starts the level again, with views from the pool
///
/// The pictures are saved beside the file.
struct Film : ElementsOnScreen {
    std::string level;
    int pictures = 0;

    void Begin() {
        Open(level);
        game->Board().StartGameplay();
        Play(2);
    }
    void Do(std::istringstream line, Engine::Window& window, const std::string& name) {
        std::string command;
        line >> command;
        if (command == "again") {
            view.Destroy();
            Begin();
        } else if (command == "film") {
            double seconds = 0, step = 0.1;
            line >> seconds >> step;
            for (double time = 0; time < seconds; time += step) {
                Play(step);
                Engine::Files::Write(name + std::to_string(pictures++) + ".png", ToPng(*window.Device().Read()));
            }
        } else {
            CellPosition cell, to;
            line >> cell.X >> cell.Y >> to.X >> to.Y; // only "swipe" has the second cell
            if (command == "hit") Hit(cell.X, cell.Y);
            if (command == "tap") Action(std::make_shared<TapCommand>(cell));
            if (command == "swipe") Swipe(cell, to);
        }
    }
};

TEST_F(Film, RecordsAFilm) {
    const char* file = std::getenv("FILM");
    if (!file) GTEST_SKIP();
    Engine::Window window(app, {.width = 562, .height = 1218, .hidden = true});
    const std::vector<std::string> parts = Base::Split(*Engine::Files::Read(file), "---\n");
    rareElements = {RareElement::BeeHive};
    if (parts.at(0).find("birdhouse") != std::string::npos) rareElements.push_back(RareElement::BirdHouse);
    level = parts.at(0);
    Begin();
    for (const std::string& line : Base::Split(parts.at(1), "\n"))
        Do(std::istringstream(line), window, std::string(file) + ".");
}

} // namespace
