/*
 * Operates the number panel as a user would, through its text field and named buttons. A valid
 * number closes the panel and reaches the callback, invalid text leaves it open, and cancelling
 * closes it without a call.
 */
#include "spare/match3/editor/InputNumberPanel.h"

#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/TextField.h"
#include "tests/TestApplication.h"

using Puzzle::Match3::InputNumberPanel;

TEST(InputNumberPanel, AcceptsOnlyNumbers) {
    TestApplication app{"content"};
    InputNumberPanel panel;
    const auto press = [&](const std::string& name) {
        // Destroyed buttons are passed over, because a panel that was closed earlier can have had
        // buttons of the same name.
        for (auto* button : app.scenes.FindAll<Engine::Button>())
            if (button->Object().Name() == name && !button->Object().IsDestroyed()) return button->Press();
        FAIL() << name;
    };
    int applied = 0;
    const auto show = [&](int value) {
        panel.Show(value, [&](int number) { applied = number; });
        app.RunFrame(0.1);
        return app.scenes.Find<Engine::TextField>();
    };
    auto* field = show(7);
    EXPECT_EQ(field->Text(), "7");
    field->SetText("twelve");
    press("Применить");
    EXPECT_TRUE(panel.IsShown());
    field->SetText("-12");
    press("Применить");
    EXPECT_FALSE(panel.IsShown());
    EXPECT_EQ(applied, -12);

    show(5);
    press("Отменить");
    EXPECT_FALSE(panel.IsShown());
    // The value is still the one from the first panel; had cancelling run the callback, it would
    // be 5.
    EXPECT_EQ(applied, -12);
}
