/*
 * Runs scripts of input commands through a Hand and checks the button presses or error texts that
 * result. Follow passes a script on, runs frames until the hand is idle and returns its error,
 * which is empty on success. All buttons add to one counter that is not reset between scripts, so
 * the expected numbers are running totals.
 */
#include "engine/input/Hand.h"

#include "tests/engine/UiFixture.h"

using namespace Engine;

namespace {

struct HandTest : UiTest {
    Hand hand;
    int presses = 0;
    Base::Connections connections;

    Button& AddButton(SceneObject& parent, const char* name, Base::Vector2 position) {
        auto& image = AddChild<Image>(parent, name, {40, 40});
        image.Rectangle().SetAnchoredPosition(position);
        auto& button = image.Object().Add<Button>();
        connections += button.Clicked.Subscribe([this] { ++presses; });
        return button;
    }
    std::string Follow(const std::string& script) {
        hand.Follow(script, "script");
        // The limit of 200 frames keeps a script that never finishes from hanging the test.
        for (int i = 0; i < 200 && hand.IsBusy(); ++i) app.RunFrame(0.05);
        return hand.Error();
    }
};

} // namespace

TEST_F(HandTest, ExecutesItsCommands) {
    AddButton(AddChild<Image>(root, "Row", {100, 100}).Object(), "Play", {});
    // One press each comes from "press", "tap" and the pair of "down" and "up". Commands may share
    // a line, and # hides the rest of its line.
    EXPECT_EQ(Follow("press Row/Play # in the middle\n\ntap 200 400 wait 0.2\nframe 1 down 200 400 wait 0.1 up"), "");
    EXPECT_EQ(presses, 3);
    // The 1 is the number of arguments that the command takes. "twice 4 twice 1" adds 8 and 2 to
    // the 3 presses so far.
    hand.Add("twice", 1, [this](Hand::Arguments arguments) -> RoutineOf<std::string> {
        presses += 2 * std::stoi(arguments[0]);
        co_return "";
    });
    EXPECT_EQ(Follow("twice 4 twice 1"), "");
    EXPECT_EQ(presses, 13);
}

TEST_F(HandTest, ReportsTheFailedCommand) {
    AddButton(root, "Below", {});
    // Added later and larger at the same place, Above covers Below completely, so Below can't be
    // pressed.
    AddButton(root, "Above", {}).Object().Rectangle()->SetSize({60, 60});
    const struct {
        const char *script, *error;
    } tests[] = {{"press Above\npress Below",
                  "script, line 2: The button Below cannot be pressed; buttons that can be pressed: Above"},
                 {"press Nothing", "script, line 1: There is no button Nothing; buttons that can be pressed: Above"},
                 {"dance 3 4", "script, line 1: There is no command 'dance'"},
                 {"\n\ntap 3", "script, line 3: 'tap' needs more arguments"},
                 {"tap 3 x", "script, line 1: These are not numbers: 3 x"},
                 {"picture a.png", "script, line 1: There is no picture, because nothing is drawn"}};
    for (auto& test : tests) EXPECT_EQ(Follow(test.script), test.error);
    EXPECT_EQ(presses, 1);

    auto& row = AddChild<Image>(root, "Row", {100, 100});
    // 90 is more than half of both heights together (50 + 30), so Row doesn't cover the first
    // Above.
    row.Rectangle().SetAnchoredPosition({0, 90});
    AddButton(row.Object(), "Above", {});
    const std::string message = Follow("press Nothing"); // names buttons of the same name by their paths
    EXPECT_TRUE(message.ends_with("Canvas/Above, Row/Above")) << message;
}
