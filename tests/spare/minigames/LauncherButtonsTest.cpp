/*
 * Builds a session button from bare scene objects, initialises it with a loaded task and checks
 * the caption, the new parent and the task handed to the callback on a press.
 */
#include "spare/minigames/repair/LauncherButtons.h"

#include "tests/minigames/CraftOnScreen.h"

using namespace QuonMinigames;
using Minigames::Screws::Task;

TEST_F(CraftOnScreen, DevelopersSeeAListOfSessions) {
    auto &list = app.scenes.Add("list"), &object = app.scenes.Add("button");
    auto& caption = object.AddChild("Words").Add<Engine::Text>();
    auto& button = object.Add<Minigames::UISessionButton>();
    *static_cast<Engine::Ref<Engine::Text>*>(Base::FindField(button, "caption").field) = &caption;
    std::shared_ptr<const Task> startedTask;
    const auto table = std::dynamic_pointer_cast<const Task>(
        app.content.Load<QuonMinigames::MinigameEnvironment>("minigames/repair/Table"));
    button.Init(list, 7, {0, -100}, table, [&startedTask](const auto& task) { startedTask = task; });
    // The number 7 is padded to two digits and the session's name is put in capitals.
    EXPECT_EQ(caption.GetText(), "07 A TABLE WITHOUT LEGS");
    EXPECT_EQ(object.Parent(), &list);
    object.Get<Engine::Button>()->Press();
    EXPECT_EQ(startedTask, table);
}
