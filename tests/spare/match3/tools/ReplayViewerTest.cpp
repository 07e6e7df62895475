/*
 * Opens the local and the remote replay viewer without playing a level first, and leaves each
 * through its Close button. The second launch relies on the first session having ended.
 */
#include "match3/tools/DeveloperTools.h"
#include "spare/match3/tools/ReplayViewer.h"
#include "tests/match3/screen/session/SessionFixture.h"

using namespace Puzzle::Match3;

TEST_F(SessionTest, ReplaysCanBeShownWithoutAPreviousLevel) {
    DeveloperTools tools(app.settings.dataFolder + "/replays");
    for (const auto launch : {LaunchLocalReplayViewerSession, LaunchRemoteReplayViewerSession}) {
        launch(tools, service, sessions);
        Wait(0.1);
        EXPECT_TRUE(sessions.HasRunningSession());
        const auto buttons = app.scenes.FindAll<Engine::Button>();
        const auto close = std::ranges::find(buttons, "Close", [](auto* button) { return button->Object().Name(); });
        // Has to stop the test on a failure, because the iterator is dereferenced next.
        ASSERT_NE(close, buttons.end());
        (*close)->Press();
        Wait(0.1);
        EXPECT_FALSE(sessions.HasRunningSession());
    }
}
