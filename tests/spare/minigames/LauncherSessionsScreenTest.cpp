/*
 * Runs the session screen on the built content, pressing its buttons by name and recording what
 * its two callbacks report. The content types are registered and a scene is created before the
 * screen is added and given its config. Choosing a session only changes what the next press of
 * Start passes on.
 */
#include "spare/minigames/repair/LauncherSessionsScreen.h"

#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "minigames/RegisterMinigames.h"
#include "sdk/RegisterSdk.h"
#include "tests/TestApplication.h"
#include "ui/RegisterUi.h"
#include "widgets/RegisterWidgets.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Minigames;

TEST(LauncherSessionsScreen, StartsTheSelectedSession) {
    TestApplication app{"build/content"};
    Modules::General::RegisterSdk(app.content);
    Dodi::RegisterWidgets(app.content);
    Dodi::RegisterUi(app.content);
    QuonMinigames::RegisterMinigames(app.content);
    app.scenes.Create("Developers");
    // Searches by the name of the scene object, not by its caption. The assertion leaves the
    // lambda before a missing button could be dereferenced.
    const auto press = [&app](const std::string& text) {
        const auto all = app.scenes.FindAll<Engine::Button>();
        const auto found = std::ranges::find(all, text, [](auto* button) { return button->Object().Name(); });
        ASSERT_NE(found, all.end()) << text;
        (*found)->Clicked.Raise();
        // Gives the screen a frame to react before the next press.
        app.RunFrame(0.1);
    };
    const auto config = std::dynamic_pointer_cast<const Screws::MinigameConfig>(
        app.content.Load<QuonMinigames::MinigameConfig>("minigames/Repair"));
    ASSERT_TRUE(config);

    std::string started;
    int cancelled = 0;
    auto& screen = app.scenes.Add("screen").Add<LauncherSessionsScreen>();
    screen.Init(
        config, [&] { ++cancelled; }, [&](const auto& session) { started = session->sessionDisplayName; });
    press("Start");
    EXPECT_NE(started, "") << "the first session is selected by default";
    // Emptied so that the next check can tell that choosing a session does not start it.
    started = "";
    press("Table");
    EXPECT_EQ(started, "");
    press("Start");
    EXPECT_EQ(started, "A table without legs");
    press("Quit");
    EXPECT_EQ(cancelled, 1);
    screen.Close();
    app.RunFrame(0.1);
    EXPECT_TRUE(app.scenes.FindAll<Engine::Button>().empty());
}
