/*
 * Tests how mouse, finger and key input reaches objects on the screen. A test hands input to
 * app.input, runs frames of simulated time, and then checks a Recorder's log, a counter in a
 * button's callback, or the list of hits under a point. Whether a tap counts depends on the time
 * since earlier taps, so the number and length of the frames are part of each such test. Object
 * sizes are in canvas units and points in pixels; with the fixture's screen and canvas, one unit
 * is two pixels.
 */
#include "engine/input/Collider2D.h"
#include "engine/ui/PaidButton.h"
#include "tests/engine/UiFixture.h"

#include <stdexcept>

using namespace Engine;
using Base::Vector2;

namespace {

/// Records the pointer events of its object in `calls`.
struct Recorder : Component,
                  PointerEnterHandler,
                  PointerExitHandler,
                  PointerDownHandler,
                  PointerUpHandler,
                  ClickHandler,
                  DragHandler,
                  DropHandler {
    std::string calls;
    PointerEvent last;

    // Puts a space before each event but the first, so that a history can be compared as one
    // string. The event is copied, so `last` can still be read after the frame.
    void Note(const char* what, PointerEvent& event) {
        calls += calls.empty() ? what : std::string(" ") + what;
        last = event;
    }
    void OnPointerEnter(PointerEvent& event) override { Note("enter", event); }
    void OnPointerExit(PointerEvent& event) override { Note("exit", event); }
    void OnPointerDown(PointerEvent& event) override { Note("down", event); }
    void OnPointerUp(PointerEvent& event) override { Note("up", event); }
    void OnClick(PointerEvent& event) override { Note("click", event); }
    void OnBeginDrag(PointerEvent& event) override { Note("begin", event); }
    void OnDrag(PointerEvent& event) override { Note("drag", event); }
    void OnEndDrag(PointerEvent& event) override { Note("end", event); }
    void OnDrop(PointerEvent& event) override { Note("drop", event); }
    // Leaves an empty log behind, so each check sees just the events since the previous one.
    std::string Take() { return std::exchange(calls, {}); }
};

struct TouchTest : UiTest {
    // The recorder sits on the object of the image, which gives it an area to hit. A position of
    // {} puts it in the middle of the parent.
    Recorder& Add(SceneObject& parent, const char* name, Vector2 size, Vector2 position = {}) {
        auto& image = AddChild<Image>(parent, name, size);
        image.Rectangle().SetAnchoredPosition(position);
        return image.Object().Add<Recorder>();
    }
    // Lists the hits from front to back; an empty string means no hit. No frame runs here, so a
    // check right after a change also shows that the change takes effect at once.
    std::string HitsAt(Vector2 point) const {
        std::string names;
        for (const Hit& hit : events.HitsAt(point)) names += (names.empty() ? "" : " ") + hit.object->Name();
        return names;
    }
    const Vector2 middle{200, 400};
};

} // namespace

TEST_F(TouchTest, ReleaseEndsPressClickDropAndDragInThisOrder) {
    auto& piece = Add(root, "piece", {50, 50});
    Press(middle);
    // 3 pixels are below the 5 at which a drag begins, so nothing follows "down".
    Move(middle + Vector2(3, 0));
    EXPECT_EQ(piece.Take(), "enter down");
    // Now 9 pixels from the press, the drag begins and makes its first step in the same frame. The
    // delta counts from the previous frame, 9 - 3 = 6, and not from the press.
    Move(middle + Vector2(9, 0));
    EXPECT_EQ(piece.Take(), "begin drag");
    EXPECT_EQ(piece.last.pressPosition, middle);
    EXPECT_EQ(piece.last.delta, Vector2(6, 0));
    EXPECT_EQ(piece.last.pointer, PointerEvent::Mouse);
    Release();
    EXPECT_EQ(piece.Take(), "up click drop end");

    // The pointer has stayed on the piece since the release, so there is no second "enter".
    Press(middle);
    // The piece reaches 50 pixels to each side. Leaving it costs the click and the drop, but it
    // still gets "up" and "end", as it was pressed and dragged.
    Move(middle + Vector2(100, 0)); // releases beside the object
    Release();
    EXPECT_EQ(piece.Take(), "down exit begin drag up end");
}

TEST_F(TouchTest, FingersAreNumberedAndTheFirstOneActsAsMouseButton) {
    auto& left = Add(root, "left", {50, 50}, {-50, 0});
    auto& right = Add(root, "right", {50, 50}, {50, 0});
    // Puts the mouse elsewhere, so that PointerPosition() can be told to follow the first finger.
    app.input.MoveMouse({1, 2});
    // Events don't carry 77 and 78 but numbers counted from 0: left gets 0, right gets 1.
    app.input.BeginTouch(77, PointOf(left));
    app.input.BeginTouch(78, PointOf(right));
    app.RunFrame(0.1);
    EXPECT_EQ(app.input.Touches().size(), 2u);
    EXPECT_TRUE(app.input.WentDown());
    EXPECT_EQ(app.input.PointerPosition(), PointOf(left));
    app.input.EndTouch(77, PointOf(left));
    app.RunFrame(0.1);
    EXPECT_TRUE(app.input.WentUp());
    EXPECT_EQ(left.Take(), "enter down up click exit");
    EXPECT_EQ(left.last.pointer, 0);
    // A cancelled touch gives "up" and "exit" but no "click", though the finger is still on the
    // object.
    app.input.CancelTouch(78);
    app.RunFrame(0.1);
    EXPECT_EQ(right.Take(), "enter down up exit");
    EXPECT_EQ(right.last.pointer, 1);
    app.RunFrame(0.1);
    EXPECT_TRUE(app.input.Touches().empty());

    app.input.BeginTouch(5, {1, 1});
    app.input.EndTouch(5, {1, 1}); // a tap within one frame still counts as down in the next
    app.RunFrame(0.1);
    // Begin and end came before the same frame. The end is reported one frame later, so that code
    // asking once per frame sees both.
    EXPECT_TRUE(app.input.IsHeld());
    app.RunFrame(0.1);
    EXPECT_TRUE(app.input.WentUp());

    // Without multi-touch just one finger causes events, but FingersDown() still counts both.
    app.input.multiTouch = false;
    app.input.BeginTouch(1, PointOf(left));
    app.input.BeginTouch(2, PointOf(right));
    app.RunFrame(0.1);
    EXPECT_EQ(left.Take() + right.Take(), "enter down");
    EXPECT_EQ(app.input.FingersDown(), 2u);
    app.input.EndTouch(1, PointOf(left));
    app.input.BeginTouch(3, PointOf(left));
    app.RunFrame(0.1);
    EXPECT_EQ(app.input.Touches().back().id, 0) << "a lifted finger must not keep its number";
    Press({3, 4});
    EXPECT_EQ(app.input.Touches().size(), 1u); // a mouse is no touch
}

TEST_F(TouchTest, SecondTapDoesNotHitWhatTheFirstHasUncovered) {
    // A Click takes two frames of 0.1 s, so these taps come 0.2 s apart. The first two each close
    // a button, the third falls on the uncovered price and must not pay, and the fourth pays after
    // a further 0.3 s without taps.
    int purchases = 0, closings = 0;
    AddButton(root, "price", {50, 50}, [&] { ++purchases; });
    // A std::function, because the callback of the button has to call it again by name, which a
    // plain lambda can't do. The condition stops this after the second button.
    const std::function<void()> addButton = [&] {
        AddButton(root, "close", {50, 50}, [&] {
            root.FindChild("close")->Destroy();
            if (++closings < 2) addButton();
        });
    };
    addButton();
    Click(middle);
    Click(middle);
    EXPECT_EQ(closings, 2) << "a button that stays, or is created anew, has to count each tap";
    Click(middle);
    EXPECT_EQ(purchases, 0);
    for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
    Click(middle);
    EXPECT_EQ(purchases, 1);
}

TEST_F(TouchTest, OnlyTheFirstOfManyQuickTapsHitsSomethingElse) {
    // The first tap closes the cover, so at most taps - 1 can pay. Eight taps at 0.2 s start at 0
    // to 1.4 s, and those at 1.2 and 1.4 s pay; of seven at 0.25 s, those at 1.25 and 1.5 s do.
    const struct {
        double interval; // seconds between the taps
        int taps, purchases;
        const char* reason;
    } cases[] = {
        {0.15, 4, 0, "no tap may pay before the player has looked"},
        {0.2, 4, 0, "no tap may pay before the player has looked"},
        {0.25, 4, 0, "no tap may pay before the player has looked"},
        {0.2, 8, 2, "steady taps have to count again after a second"},
        {0.25, 7, 2, "steady taps have to count again after a second"},
        {0.4, 4, 3, "slower taps must always count"},
    };
    for (const auto& test : cases) {
        int purchases = 0;
        // Added before "close", which therefore lies above it and takes the first tap.
        const Button& price = AddButton(root, "price", {50, 50}, [&] { ++purchases; });
        AddButton(root, "close", {50, 50}, [&] { root.FindChild("close")->Destroy(); });
        for (int tap = 0; tap < test.taps; ++tap) {
            app.input.BeginTouch(1, middle);
            app.RunFrame(0.05);
            app.input.EndTouch(1, middle);
            app.RunFrame(0.05);
            // Press and release have used 0.1 s already. Subtracting 0.001 keeps a rounding error
            // from adding a frame: for 0.2 s, two more frames follow.
            for (double waited = 0.1; waited < test.interval - 0.001; waited += 0.05) app.RunFrame(0.05);
        }
        EXPECT_EQ(purchases, test.purchases) << test.interval << " s, " << test.taps << " taps: " << test.reason;
        price.Object().Destroy();
        // A rest of 1.2 s keeps the taps of one case from counting as quick taps before the next.
        for (int i = 0; i < 12; ++i) app.RunFrame(0.1);
    }
}

TEST_F(TouchTest, QuickTapsDoNotHitWhatAppearsMeanwhile) {
    std::string pressed;
    AddButton(root, "level", {50, 50}, [&] { pressed += "level "; });
    SceneObject& cover = AddChild<Image>(root, "cover", {200, 400}).Object(); // active while the game is busy
    // Added last, so it lies above the cover, which fills the canvas and has no handler for taps.
    SceneObject& news = AddButton(root, "news", {50, 50}, [&] { pressed += "news "; }).Object();
    news.SetActive(false);
    const auto tap = [&](int times) { // five times a second
        while (times-- > 0) Click(middle);
    };
    tap(3);
    cover.SetActive(false);
    // Comes as quickly as the taps that are ignored further down, but counts, because the level
    // button was there all the time.
    tap(1);
    EXPECT_EQ(pressed, "level ") << "a button that could be seen below the cover must take the tap";

    for (int i = 0; i < 4; ++i) app.RunFrame(0.1);
    pressed.clear();
    cover.SetActive(true);
    // After 1.6 s of taps on the cover, the news appears under the finger. The next five taps take
    // 1 s and press nothing; the sixth and seventh count.
    tap(8);
    news.SetActive(true);
    tap(5);
    EXPECT_EQ(pressed, "") << "taps that are meant for the cover must not press the news";
    tap(2);
    EXPECT_EQ(pressed, "news news ") << "after a second, taps must press the news";

    pressed.clear();
    news.SetActive(false);
    tap(1);
    // With these 0.4 s, the next tap starts 0.6 s after the previous one and is no quick tap any
    // more.
    for (int i = 0; i < 4; ++i) app.RunFrame(0.1);
    news.SetActive(true);
    tap(1);
    EXPECT_EQ(pressed, "news ") << "a tap after a pause must always count";

    for (int i = 0; i < 4; ++i) app.RunFrame(0.1);
    pressed.clear();
    cover.SetActive(false);
    news.SetActive(false);
    tap(1);
    news.Rectangle()->SetSize({8, 8}); // the level can still be seen around it
    news.SetActive(true);
    // Hits the news, which ignores it, and isn't passed on to the level either: `pressed` keeps
    // the one "level " from the tap before.
    tap(1);
    EXPECT_EQ(pressed, "level ") << "a tap that is meant for the level must not press the news";
}

TEST_F(TouchTest, PaymentsNeedALongerPauseBeforeAndAfterThem) {
    enum Paid { Neither, First, Second };
    // Two free buttons need no more than 0.4 s between the taps. If either is paid, 0.5 s is still
    // too short and 0.8 s is enough.
    const struct {
        double pause; // seconds between the taps
        Paid paid;
        int presses; // of the second button
    } cases[] = {{0.4, Neither, 1}, {0.4, First, 0},  {0.5, First, 0}, {0.8, First, 1},
                 {0.4, Second, 0},  {0.5, Second, 0}, {0.8, Second, 1}};
    // Here `pause` runs from the release to the next press, as the first frame of the loop handles
    // the release.
    const auto tap = [this](double pause) {
        app.input.BeginTouch(1, middle);
        app.RunFrame(0.05);
        app.input.EndTouch(1, middle);
        for (double waited = 0; waited < pause - 0.001; waited += 0.05) app.RunFrame(0.05);
    };
    for (const auto& test : cases) {
        int presses = 0;
        // Lies below "first", whose callback removes itself, so the second tap lands here.
        Button& second = AddButton(root, "second", {50, 50}, [&] { ++presses; });
        Button& first = AddButton(root, "first", {50, 50}, [&] { root.FindChild("first")->Destroy(); });
        if (test.paid != Neither) (test.paid == First ? first : second).Object().Add<PaidButton>();
        tap(test.pause);
        // The 2 s after this tap also separate the cases.
        tap(2);
        EXPECT_EQ(presses, test.presses) << "pause " << test.pause << ", paid button " << test.paid;
        second.Object().Destroy();
    }
    int purchases = 0;
    AddButton(root, "price", {50, 50}, [&] { ++purchases; }).Object().Add<PaidButton>();
    // The price is there before the first tap and stays, so even a pause of 0.1 s is long enough.
    for (const double pause : {0.1, 0.1, 0.4, 0.4}) tap(pause);
    EXPECT_EQ(purchases, 4) << "a price that stays must take each tap";
}

TEST_F(TouchTest, SwipesOverPricesPayNothing) {
    // At 100 dots per inch, the ways are 8 to 30 pixels. All end on the button, which reaches 50
    // pixels from its middle, and all are long enough for a drag, so neither decides. For a paid
    // button, distance and time do: in 0.1 s, 8 pixels still press it and 15 don't; in 0.6 s, 18
    // do and 30 don't.
    const struct {
        float inches;
        double seconds;
        bool isPaid;
        int presses;
        const char* reason;
    } cases[] = {
        {0.25f, 0.1, true, 0, "a swipe over a cell of a level must not pay"},
        {0.15f, 0.1, true, 0, "a short swipe must not pay"},
        {0.25f, 0.1, false, 1, "other buttons must take all presses that stay on them"},
        {0.08f, 0.1, true, 1, "a quick finger that slips must still press the price"},
        {0.18f, 0.6, true, 1, "a slow finger that slips must still press the price"},
        {0.3f, 0.6, true, 0, "a slow swipe must not pay"},
    };
    for (const auto& test : cases) {
        int presses = 0;
        Button& button = AddButton(root, "button", {50, 50}, [&] { ++presses; });
        if (test.isPaid) button.Object().Add<PaidButton>();
        app.input.BeginTouch(1, middle);
        app.RunFrame(0.02);
        for (double time = 0; time < test.seconds; time += 0.02) {
            // Counts the step being made, so that the finger has gone the whole way when the loop
            // ends.
            const auto progress = static_cast<float>((time + 0.02) / test.seconds);
            app.input.MoveTouch(1, middle + Vector2(progress * test.inches * app.screen.DotsPerInch(), 0));
            app.RunFrame(0.02);
        }
        // Lifts the finger where it was last, so that the release adds no movement.
        app.input.EndTouch(1, app.input.Touches().front().position);
        for (int i = 0; i < 15; ++i) app.RunFrame(0.1);
        EXPECT_EQ(presses, test.presses) << test.reason << ": " << test.inches << " inches in " << test.seconds << " s";
        button.Object().Destroy();
    }
}

TEST_F(TouchTest, QuickTapsOnTwoNeighboursBothCount) {
    std::string pressed;
    Button& less = AddButton(root, "less", {6, 6}, [&] { pressed += '-'; });
    Button& more = AddButton(root, "more", {6, 6}, [&] { pressed += '+'; });
    more.Object().Rectangle()->SetAnchoredPosition({6, 0});
    // The taps are 12 pixels and 0.2 s apart. That is a quick pace, but both buttons were visible
    // from the start.
    for (const Button* button : {&less, &more, &less}) Click(*button);
    EXPECT_EQ(pressed, "-+-");
}

TEST_F(TouchTest, LaterGraphicsAndHigherCanvasesAreHitFirst) {
    Add(root, "below", {50, 50});
    auto& lifted = Add(root, "lifted", {40, 40});
    auto& above = Add(root, "above", {30, 30});
    EXPECT_EQ(HitsAt(middle), "above lifted below");

    // Tutorials lift a button above everything else like this, and put it back.
    auto& ownCanvas = lifted.Object().Add<Canvas>();
    ownCanvas.SetOwnOrder(5);
    EXPECT_EQ(HitsAt(middle), "above below"); // a canvas without a hit tester takes no touches
    // With its own tester the canvas is hit again, now before "above": the order of canvases
    // outranks that of siblings.
    auto& tester = lifted.Object().Add<HitTester>();
    EXPECT_EQ(HitsAt(middle), "lifted above below");
    Click(middle);
    EXPECT_EQ(lifted.last.hit.tester, &tester);
    EXPECT_NE(lifted.calls.find("click"), std::string::npos);
    // Without both components, the object is back in its place among its siblings, with no frame
    // in between.
    tester.Destroy();
    ownCanvas.Destroy();
    EXPECT_EQ(HitsAt(middle), "above lifted below");

    Canvas& overlay = AddCanvas("overlay");
    auto& top = Add(overlay.Object(), "top", {60, 60});
    EXPECT_EQ(HitsAt(middle), "top above lifted below");
    EXPECT_FALSE(top.last.hit.camera);
    overlay.Object().Get<HitTester>()->SetEnabled(false);
    EXPECT_EQ(HitsAt(middle), "above lifted below");
    canvas.SetEnabled(false);
    EXPECT_EQ(HitsAt(middle), "");
    canvas.SetEnabled(true);
    above.Object().Destroy();
    EXPECT_EQ(HitsAt(middle), "lifted below");
}

TEST_F(TouchTest, GraphicsGroupsAndMasksCanIgnoreTouches) {
    auto& below = Add(root, "below", {50, 50});
    auto& panel = Add(root, "panel", {50, 50});
    auto& inner = Add(panel.Object(), "inner", {50, 50});
    auto& group = panel.Object().Add<CanvasGroup>();
    // The flag of a group also covers the children, so panel and inner both vanish from the hits.
    group.takesTouches = false;
    EXPECT_EQ(HitsAt(middle), "below");
    group.takesTouches = true;
    // A group that is invisible and not interactable still blocks what lies behind it.
    group.SetAlpha(0);
    group.SetInteractable(false);
    EXPECT_EQ(HitsAt(middle), "inner panel below");
    // The flag of an image concerns just that image, so the panel is still hit.
    inner.Object().Get<Image>()->takesTouches = false;
    EXPECT_EQ(HitsAt(middle), "panel below");

    inner.Object().Get<Image>()->takesTouches = true;
    inner.Object().Rectangle()->SetSize({300, 300});
    // 180 pixels left of the middle: outside the panel, which reaches 50 pixels, but inside inner,
    // which now reaches 300.
    EXPECT_EQ(HitsAt({20, 400}), "inner");
    // Limits inner to the area of the panel, or, when inverted, to what lies outside it. The panel
    // itself is not cut by its mask.
    auto& mask = panel.Object().Add<Mask>();
    EXPECT_EQ(HitsAt({20, 400}), "");
    mask.isInverted = true;
    EXPECT_EQ(HitsAt({20, 400}), "inner");
    EXPECT_EQ(HitsAt(middle), "panel below");
    // With a width of 0, no area is left to hit.
    below.Object().Rectangle()->Object().SetLocalScale({0, 1, 1});
    EXPECT_EQ(HitsAt(middle), "panel");
}

TEST_F(TouchTest, EventGoesToTheNearestParentThatHandlesIt) {
    // Throws on each click; the exception must neither leave the frame nor prevent the next click.
    struct OnlyClicks : Component, ClickHandler {
        int clicks = 0;
        void OnClick(PointerEvent&) override {
            ++clicks;
            throw std::runtime_error("a fault in a click");
        }
    };
    auto& panel = Add(root, "panel", {50, 50});
    auto& icon = AddChild<Image>(panel.Object(), "icon", {50, 50});
    auto& clicks = icon.Object().Add<OnlyClicks>();
    Click(middle);
    Click(middle);
    EXPECT_EQ(clicks.clicks, 2);
    // The icon is hit but handles just clicks, so the other events go up to the panel. The panel
    // gets no "click", because the nearer icon has taken it.
    EXPECT_EQ(panel.Take(), "enter down up down up");

    events.SetEnabled(false);
    Press(middle);
    EXPECT_TRUE(app.input.IsHeld());
    Release();
    EXPECT_EQ(clicks.clicks, 2);
}

TEST_F(TouchTest, CollidersAreHitBelowTheUiAndNearOnesFirst) {
    // The camera has the same x and y, so it sees these objects in the middle of the screen.
    const auto addObject = [&](const char* name, float z) -> SceneObject& {
        SceneObject& object = app.scenes.Add(name);
        object.SetPosition({30, -7, z});
        return object;
    };
    addObject("far", 2).Add<BoxCollider2D>().size = {2, 2};
    auto& near = addObject("near", 1);
    auto& triangle = near.Add<PolygonCollider2D>();
    // The right angle is at the lower left and the long side runs through the middle. A point to
    // the upper right is therefore outside, and just the box behind is hit.
    triangle.corners = {{-1, -1}, {1, -1}, {-1, 1}};
    EXPECT_EQ(HitsAt(middle - Vector2(8, 8)), "near far");
    EXPECT_EQ(HitsAt(middle + Vector2(8, 8)), "far");
    near.SetPosition({30.5f, -7, 1}); // takes effect at once
    EXPECT_EQ(HitsAt(middle + Vector2(8, 8)), "near far");
    EXPECT_EQ(HitsAt(middle - Vector2(60, 0)), "far");
    // The left edge is at 30.5 - 1 = 29.5 and the lower one at -7 - 1 = -8.
    EXPECT_EQ(triangle.Bounds(), Base::Rect(29.5f, -8, 2, 2));
    Add(root, "button", {20, 20});
    EXPECT_EQ(HitsAt(middle), "button near far");
    // The same camera shows the canvas, so the button vanishes from the hits along with the
    // colliders.
    camera.layers = 0;
    EXPECT_EQ(HitsAt(middle), "");
}

TEST_F(TouchTest, KeysAreHeldAndCountOncePerFrame) {
    int presses = 0;
    const auto connection = app.input.KeyPressed.Subscribe([&](Key) { ++presses; });
    app.input.PressKey(Key::Escape);
    // KeyPressed reports the press and the repetition, while AnythingWentDown() holds for one
    // frame and is false in the next.
    app.input.RepeatKey(Key::Escape);
    app.RunFrame(0.1);
    EXPECT_EQ(presses, 2);
    EXPECT_TRUE(app.input.WentDown(Key::Escape));
    EXPECT_TRUE(app.input.AnythingWentDown());
    app.RunFrame(0.1);
    EXPECT_TRUE(app.input.IsHeld(Key::Escape));
    EXPECT_FALSE(app.input.AnythingWentDown());
    app.input.ReleaseKey(Key::Escape);
    app.RunFrame(0.1);
    EXPECT_TRUE(app.input.WentUp(Key::Escape));
    EXPECT_FALSE(app.input.IsHeld(Key::Escape));

    app.input.PressKey(Key::Escape);
    app.RunFrame(0.1);
    app.input.Forget(); // as after a message of the system
    // The input has forgotten the key, so this repetition comes without a known press before it.
    app.input.RepeatKey(Key::Escape);
    app.RunFrame(0.1);
    EXPECT_FALSE(app.input.WentDown(Key::Escape)) << "a key that is still held must not count again";
}
