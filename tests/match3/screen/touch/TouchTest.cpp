/*
 * Checks how pointer movement becomes taps and swipes, first in the detector alone and then
 * through the whole input path. The table test feeds movements straight into the detector. The
 * fixture opens a small board, attaches the touch input to it and lets its handlers append each
 * report to one string. Helpers turn board coordinates into mouse positions and run frames, so the
 * order of moves, frames and releases decides what a test sees.
 */
#include "engine/drawing/Camera.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "tests/match3/view/BoardOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;
using Rule = SwipeDetector::Rule;

TEST(SwipeDetectorTest, RulesDecideWhatCountsAsSwipe) {
    struct Case {
        // An empty `step` means no swipe. On equal axes the default rule picks the vertical one:
        // (0.2, 0.2) gives {0, 1}. DirectionalMinDrag refuses such a tie.
        SwipeDetector detector;
        Base::Vector2 start, movement;
        double seconds;
        std::optional<CellOffset> step;
    };
    // Starting at 3.5, reaching 4.1 is too little, while 4.25 counts. A movement of -2 still gives
    // a single step.
    const SwipeDetector cross{.rule = Rule::BorderCross, .offset = 0.2f};
    const Case cases[] = {
        {{}, {}, {0.1f, 0.1f}, 0, {}},
        {{}, {}, {0.2f, 0.1f}, 0, CellOffset{1, 0}},
        {{}, {}, {0.2f, 0.2f}, 0, CellOffset{0, 1}},
        {{}, {}, {0.2f, -0.2f}, 0, CellOffset{0, -1}},
        {{.enabled = false}, {}, {1, 0}, 0, {}},
        {{.rule = Rule::DirectionalMinDrag}, {}, {0.3f, 0.3f}, 0, {}},
        {{.rule = Rule::DirectionalMinDrag}, {}, {0.3f, 0.29f}, 0, CellOffset{1, 0}},
        {{.rule = Rule::DirectionalMinDrag, .maxAngle = 20}, {}, {0.3f, 0.15f}, 0, {}},
        {{.rule = Rule::Velocity}, {}, {0.5f, 0}, 0.2, {}},
        {{.rule = Rule::Velocity}, {}, {-0.5f, 0}, 0.05, CellOffset{-1, 0}},
        {cross, {3.5f, 3.5f}, {0.6f, 0}, 0, {}},
        {cross, {3.5f, 3.5f}, {0.75f, 0}, 0, CellOffset{1, 0}},
        {cross, {3.5f, 3.5f}, {-2, 0}, 0, CellOffset{-1, 0}},
    };
    for (const Case& each : cases)
        EXPECT_EQ(each.detector.Detect(each.start, each.movement, each.seconds), each.step) << "case " << &each - cases;
}

struct TouchTest : BoardOnScreen {
    std::string gestures;
    GameplaySessionUserInput& touch = InputOfTheGame();

    /// Returns a copy of the touch input of the game's template, with its settings. The board of the fixture was made
    /// without it.
    GameplaySessionUserInput& InputOfTheGame() {
        // The component type has to be known before the template is loaded, and unused content is
        // dropped so that the template is read again with it.
        app.content.components.Add<GameplaySessionUserInput>();
        app.content.UnloadUnused();
        const auto game = app.content.Load<GameView>("match3/Game");
        return Engine::Copy(*game->Object().GetBelow<GameplaySessionUserInput>(Engine::Inactive::Too), &view.Object());
    }
    TouchTest() {
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        Open("r = chip red\nb = chip blue\nboard\nrbrb\nbrbr\nrbrb");
        // Needs the board, so it has to follow Open.
        touch.Init(camera.Camera(), game->Board());
        const auto record = [this](const char* what) {
            return [this, what](CellPosition cell, const HeldKeys& keys) {
                EXPECT_EQ(keys.front(), Engine::Key::Mouse0);
                // The trailing space separates reports, so a comparison also reveals extra
                // gestures and their order.
                gestures += what + cell.ToString() + " ";
                return true;
            };
        };
        touch.Broker.Tap.Register(0, record("tap"));
        touch.Broker.LongTap.Register(0, record("long"));
        touch.Broker.Swipe.Register(0, [this](CellPosition from, CellPosition to, Base::Vector2, const HeldKeys&) {
            gestures += "swipe" + from.ToString() + to.ToString() + " ";
            return true;
        });
        Play(0.1);
    }
    // Takes board units and runs no frame, so the caller decides when the game notices the
    // movement.
    void MovePointer(float x, float y) {
        const auto world = view.Object().LocalToWorld({x, y});
        const auto screen = camera.Camera().WorldToScreen(world);
        app.input.MoveMouse({screen.x, screen.y});
    }
    void Press(float x, float y) {
        MovePointer(x, y);
        app.input.PressMouse();
        app.RunFrame(0.02);
    }
    void Release() {
        app.input.ReleaseMouse();
        app.RunFrame(0.02);
    }
};

TEST_F(TouchTest, GesturesReportTheCellsUnderTheFinger) {
    Press(2.2f, 1.3f);
    Release();
    EXPECT_EQ(std::exchange(gestures, ""), "tap[2, 1] ");

    // A slip of 0.25 held for 1.5 seconds stays a tap, without a long tap.
    Press(1, 1);
    MovePointer(1, 0.75f);
    Play(1.5);
    Release();
    EXPECT_EQ(std::exchange(gestures, ""), "tap[1, 1] ") << "a finger may rest on the cell, and slip";

    Press(1, 1);
    for (const Base::Vector2 point : {Base::Vector2(1, 0.75f), Base::Vector2(1.6f, 0.75f)}) {
        MovePointer(point.x, point.y);
        app.RunFrame(0.02);
    }
    Release();
    EXPECT_EQ(std::exchange(gestures, ""), "swipe[1, 1][2, 1] ") << "a finger may settle before it swipes";

    // The pointer goes on to about 2.9, almost two cells, yet only the first step is reported.
    Press(1, 1);
    for (float x = 1.1f; x < 3; x += 0.2f) {
        MovePointer(x, 1);
        app.RunFrame(0.02);
    }
    Release();
    EXPECT_EQ(std::exchange(gestures, ""), "swipe[1, 1][2, 1] ") << "each drag has only one swipe";

    Press(1, 1);
    MovePointer(1.4f, 1);
    Release(); // in the same frame as the movement, above the first cell
    EXPECT_EQ(std::exchange(gestures, ""), "swipe[1, 1][2, 1] ");
    app.RunFrame(0.02);
    EXPECT_EQ(std::exchange(gestures, ""), "tap[1, 1] ") << "in the same frame, the tap would replace the swipe";

    // Column -2 lies outside the board, whose columns are 0 to 3.
    Press(-2, 0);
    for (const float x : {-1.5f, 0.0f}) {
        MovePointer(x, 0);
        app.RunFrame(0.02);
    }
    Release();
    EXPECT_EQ(std::exchange(gestures, ""), "swipe[-2, 0][-1, 0] ") << "a swipe may begin beside the board";
}
