/*
 * Tests the game's widgets on a simulated screen: layouts, buttons, progress bars, safe areas,
 * lists and tooltips. The fixtures build on each other: Widgets registers the components and
 * offers helpers, Lists adds a filled scroll view, and Tooltips adds a panel. Tests set component
 * fields by name, send touches or call methods, run frames so that layouts and animations catch
 * up, and compare positions and states. Many expected numbers follow from the sizes chosen in the
 * test or fixture, so these must be changed together.
 */
#include "ui/widgets/Widgets.h"

#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/ui/Slider.h"
#include "tests/engine/UiFixture.h"
#include "ui/RegisterUi.h"
#include "ui/widgets/AdaptiveVisibility.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/EndlessLists.h"
#include "ui/widgets/Layouts.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/WideScreens.h"
#include "widgets/SafeArea.h"
#include "widgets/SafeAreaExtrapolation.h"

#include <gmock/gmock.h>

namespace Dodi {
namespace {

using namespace Engine;
using Base::Vector2;
using testing::ElementsAre;

struct Widgets : UiTest {
    Widgets() { RegisterUi(app.content); }
    // Writes a field of a component by its name. T must be exactly the type of the field, because
    // the pointer is cast without a check: 10.0f for a float, Ref<Button> for a reference. A name
    // that is not found fails the test and ends this function, but the calling test goes on.
    template <class T>
    static void Set(Component& component, const char* path, T value) {
        const Base::FoundField field = Base::FindField(component, path);
        ASSERT_TRUE(field) << path;
        *static_cast<T*>(field.field) = std::move(value);
        // The write above goes past the component's setters, so it has to be told of the change.
        component.FieldsChanged();
    }
    // The preferred size repeats the real one, so that a layout which asks its children for their
    // size gets the same numbers.
    RectTransform& AddBox(SceneObject& parent, Vector2 size) {
        auto& box = AddChild<Image>(parent, "Box", size);
        box.Object().Add<LayoutElement>().SetPreferredSize(size);
        return box.Rectangle();
    }
    /// Returns the lower left corners of the children, relative to that of the parent.
    static std::vector<std::pair<float, float>> Places(const SceneObject& parent) {
        std::vector<std::pair<float, float>> places;
        for (auto& child : parent.Children()) {
            const Base::Rect bounds = TransformBoundsTo(*child->Rectangle(), *parent.Rectangle());
            // Measuring from the parent's corner makes the result independent of its pivot, and
            // rounding allows exact comparison.
            const Vector2 corner = bounds.Min() - parent.Rectangle()->OwnRect().Min();
            places.emplace_back(std::round(corner.x), std::round(corner.y));
        }
        return places;
    }
};

TEST_F(Widgets, ChildrenWrapLikeWords) {
    auto& flow = AddChild<FlowLayoutGroupUI>(root, "Flow", {100, 100});
    Set(flow, "spacing", 10.0f);
    for (const float width : {40, 40, 30}) AddBox(flow.Object(), {width, 20});
    // 40 + 10 + 40 = 90 fits into 100, but the box of 30 does not, so it wraps. Centred, the row
    // of 90 starts at 5 and the single box at 35. Both rows with their gap are 50 high, which
    // leaves 25 below. For LowerRight the last two boxes share the bottom row: 30 + 10 + 40 = 80,
    // so it starts at 20.
    const struct {
        Align align;
        std::vector<std::pair<float, float>> places;
    } cases[] = {{Align::UpperLeft, {{0, 80}, {50, 80}, {0, 50}}},
                 {Align::MiddleCenter, {{5, 55}, {55, 55}, {35, 25}}},
                 {Align::LowerRight, {{60, 30}, {20, 0}, {70, 0}}}}; // LowerRight fills the bottom row first
    for (const auto& test : cases) {
        flow.SetChildAlign(test.align);
        Ui::LayOut(flow.Object());
        EXPECT_EQ(Places(flow.Object()), test.places) << Base::NameOf(test.align);
    }
}

TEST_F(Widgets, SelectorShowsOneVariantOrNone) {
    auto& ship = root.AddChild("Ship");
    SceneObject &red = ship.AddChild("Red"), &blue = ship.AddChild("Blue");
    auto& button = ship.Add<Button>();
    auto& selector = ship.Add<VariantsSelector>();
    Set(selector, "variants", std::vector<Ref<SceneObject>>{&red, &blue});
    Set(selector, "clickHandler", Ref<Button>(&button));
    selector.SelectVariant(1);
    EXPECT_TRUE(!red.IsActive() && blue.IsActive() && button.IsInteractable());
    // Hides the chosen variant and also locks the button, which selecting a variant had unlocked.
    selector.SetActiveVariant(false);
    EXPECT_FALSE(blue.IsActive() || button.IsInteractable());
    // With two variants, 2 is one past the end. It selects nothing, and the number becomes -1.
    selector.SelectVariant(2);
    EXPECT_EQ(selector.ActiveVariantNumber(), -1);
}

TEST_F(Widgets, PointsOnACurveHaveEvenDistances) {
    auto& curve = root.AddChild("Curve").Add<CurvePositionPlace>();
    SceneObject &from = root.AddChild("from"), &to = root.AddChild("to");
    to.SetLocalPosition({100, 100});
    Set(curve, "startPoint", Ref<SceneObject>(&from));
    Set(curve, "endPoint", Ref<SceneObject>(&to));
    Set(curve, "rewardPlacementCurve", Base::Curve::EaseInOut());
    const auto points = curve.CurvePoints(5);
    ASSERT_EQ(points.size(), 5u);
    const float step = (points[1] - points[0]).Length();
    // An ease curve is flat at its ends and steep in the middle, so even steps of its parameter
    // would give uneven distances. The tolerance of 2 units leaves room for approximation.
    for (std::size_t i = 1; i < 5; ++i) EXPECT_NEAR((points[i] - points[i - 1]).Length(), step, 2) << i;
    EXPECT_EQ(points.back(), Base::Vector3(100, 100));
}

TEST_F(Widgets, ButtonShrinksAndIgnoresASecondQuickTap) {
    int clicks = 0;
    Button& button = AddButton(root, "Button", {100, 50}, [&] { ++clicks; });
    button.rest = 0.3f;
    button.Object().Add<PressButtonAnimation>();
    const Vector2 point = PointOf(button);
    // Held for two frames without a release, so that the shrinking to 0.95 can be seen before the
    // click.
    Press(point);
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_NEAR(button.Object().LocalScale().x, 0.95f, 0.001f);
    Release();
    const auto vibrations = app.haptics.Played().size();
    // Comes right after the release, within the pause of 0.3 seconds. The release was the first
    // click, so the count stays at 1.
    Click(point);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(app.haptics.Played().size(), vibrations) << "the second tap must not vibrate";
    // Half a second, longer than the pause, after which the button must have its full size and
    // accept a click again.
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_EQ(button.Object().LocalScale().x, 1);
    Click(point);
    EXPECT_EQ(clicks, 2);
    EXPECT_FALSE(app.haptics.Played().empty());
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    Press(point);
    // The finger leaves the button before the release, so this is no click. The Click() that
    // follows must fall into the pause it starts.
    Move({0, 0});
    Release();
    Click(point);
    EXPECT_EQ(clicks, 2) << "a press that was dragged off the button must start the pause between two clicks";

    // A button that its own click scales to 0 must not be scaled back by the animation of the press.
    const auto leaves = button.Clicked.Subscribe([&] { Engine::ScaleTo(button.Object(), {}, 0.1f); });
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    Click(point);
    // Half a second in small frames outlasts the scaling of 0.1 seconds, so a late return of the
    // press animation would show up here.
    for (int i = 0; i < 10; ++i) app.RunFrame(0.05);
    EXPECT_EQ(button.Object().LocalScale().x, 0);
}

TEST_F(Widgets, ButtonShrinksItsPicture) {
    Button& button = AddButton(root, "Button", {100, 50}, [] {});
    auto& picture = AddChild<Image>(button.Object(), "Picture", {100, 50});
    button.SetTarget(&picture);
    // The animation sits on a template and refers to a button outside it. The copy must still
    // refer to that same button.
    const auto original = Scenes::MakeTemplate("Place");
    Set(original->Add<PressButtonAnimation>(), "selectable", Ref<Control>(&button));
    auto& pressed = *Copy(*original, &root).Get<PressButtonAnimation>();
    PointerEvent touch;
    // The event goes straight to the animation, not through the button, so the pause checked at
    // the end must be started by the animation.
    pressed.OnPointerDown(touch);
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_NEAR(picture.Object().LocalScale().x, 0.95f, 0.001f);
    // The target shrinks in place of the button, whose own scale stays 1.
    EXPECT_EQ(button.Object().LocalScale().x, 1);
    pressed.OnPointerDown(touch); // a second finger
    touch.position = {50, 0};
    // One release must restore the size even after two presses, because the second press must not
    // take the shrunken size as the original.
    pressed.OnPointerUp(touch);
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_EQ(picture.Object().LocalScale().x, 1);
    EXPECT_TRUE(button.IsResting());
}

TEST_F(Widgets, SwitchReportsAndShowsItsState) {
    auto& toggle = AddChild<Toggle>(root, "Switch", {100, 50});
    auto& off = AddChild<Image>(toggle.Object(), "offBg", {100, 50});
    std::string states;
    auto& switcher = toggle.Object().Add<SwitchToggle>();
    Set(switcher, "offBg", Ref<Image>(&off));
    const auto changes = switcher.OnSwitch.Subscribe([&](bool isOn) { states += isOn ? '1' : '0'; });
    toggle.SetOn(true);
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    app.RunFrame(0.1);
    EXPECT_EQ(off.Alpha(), 0);
    // The switch is already on, yet SetState() reports again. With the first change and the
    // switching off, this gives "110".
    switcher.SetState(true);
    switcher.SetState(false);
    EXPECT_EQ(states, "110");
    EXPECT_FALSE(toggle.IsOn());
}

TEST_F(Widgets, ProgressBarIsFullOnlyAtTheEnd) {
    auto& slider = AddChild<Slider>(root, "Bar", {100, 20});
    auto& bar = slider.Object().Add<PaddingProgressBar>();
    Set(bar, "leftPaddingValue", 0.1f);
    Set(bar, "rightPaddingValue", 0.2f);
    // Between the ends, the value is squeezed between the paddings: 0.1 + 0.5 * (1 - 0.1 - 0.2) =
    // 0.45. At 0 and 1 the paddings do not count, and values outside are clamped.
    for (const auto& [value, shown] : {std::pair(0.0f, 0.0f), {0.5f, 0.45f}, {1.3f, 1}, {-0.2f, 0}}) {
        bar.SetValue(value);
        EXPECT_NEAR(slider.Value(), shown, 0.0001f) << value;
    }
}

TEST_F(Widgets, RoundProgressBarHasAGap) {
    auto& circle = AddChild<Image>(root, "Circle", {100, 100});
    auto& bar = circle.Object().Add<CirclePaddingProgressBar>();
    Set(bar, "filler", Ref<Image>(&circle));
    // Here the ends keep a gap as well: clamped values fill from 0.095 to 0.905, and 0.5 stays in
    // the middle, since 0.095 + 0.5 * 0.81 = 0.5.
    for (const auto& [value, shown] : {std::pair(1.5f, 0.905f), {0.5f, 0.5f}, {-0.2f, 0.095f}}) {
        bar.SetValue(value);
        EXPECT_NEAR(circle.FillAmount(), shown, 0.0001f) << value;
    }
}

TEST_F(Widgets, AvoidNotches) {
    // On a screen of 400 x 800 this leaves 80 units free at the top and bottom: 80 / 800 = 0.1 and
    // 720 / 800 = 0.9.
    app.screen.SetSafeArea({0, 80, 400, 640});
    auto &screen = AddChild<RectTransform>(root, "Whole", {}), &counter = AddChild<RectTransform>(root, "Counter", {});
    screen.Stretch();
    counter.SetAnchors({0.5f, 1});
    auto& area = screen.Object().Add<SafeArea>();
    counter.Object().Add<SafeArea>();
    EXPECT_EQ(screen.AnchorMin(), Vector2(0, 0.1f));
    EXPECT_EQ(screen.AnchorMax(), Vector2(1, 0.9f));
    EXPECT_EQ(counter.AnchorMin(), Vector2(0.5f, 0.9f)) << "the counter must be below the notch";
    // Releases the lower edge alone, so the minimum anchor returns to 0.
    Set(area, "conformYBottom", false);
    area.Refresh();
    EXPECT_EQ(screen.AnchorMin(), Vector2());
    auto& below = AddChild<RectTransform>(screen.Object(), "Below", {100, 50});
    below.Object().Add<SafeAreaExtrapolation>();
    // Kept for the comparison after the safe area has changed twice: coming back to the same
    // margins must give the same corners, without an error that adds up.
    const float top = below.WorldCorners()[1].y, bottom = below.WorldCorners()[0].y;
    int applied = 0;
    const auto applying = area.SafeAreaApplied.Subscribe([&applied] { ++applied; });
    app.screen.SetSafeArea({0, 0, 400, 800});
    EXPECT_EQ(applied, 1);
    // The anchor returns to 1, so it must be worked out from the original anchor and not from the
    // 0.9 of the last change.
    EXPECT_EQ(counter.AnchorMin(), Vector2(0.5f, 1));
    EXPECT_NEAR(below.Height(), 50, 0.01f) << "without a margin of the screen, no height must be added";
    app.screen.SetSafeArea({0, 80, 400, 640});
    EXPECT_NEAR(below.WorldCorners()[1].y, top, 0.01f);
    EXPECT_NEAR(below.WorldCorners()[0].y, bottom, 0.01f);
    EXPECT_GT(below.Height(), 50);
    below.Object().Get<SafeAreaExtrapolation>()->Reset();
    EXPECT_NEAR(below.Height(), 50, 0.01f);
}

TEST_F(Widgets, CopiesFitTheScreenLikeTheirOriginals) {
    auto& originals = AddChild<RectTransform>(root, "Originals", {200, 400}).Object();
    const auto addBox = [&](const char* name) -> SceneObject& {
        return AddChild<RectTransform>(originals, name, {100, 50}).Object();
    };
    addBox("SafeArea").Add<SafeArea>();
    addBox("SafeAreaExtrapolation").Add<SafeAreaExtrapolation>();
    addBox("WideScreenZoom").Add<WideScreenZoom>();
    Set(addBox("WideScreenPlace").Add<WideScreenPlace>(), "position", std::optional(Vector2(10, 20)));
    // The screen changes after the originals were built, so they are already adapted when they are
    // copied. A copy that took the adapted values as its own starting point would be adapted twice
    // and end up elsewhere.
    app.screen.SetSize({600, 800}); // a tablet
    app.screen.SetSafeArea({0, 80, 600, 720});
    // Copies and originals have the same parent, so equal corners mean equal adaptation.
    const SceneObject& copies = Copy(originals, &root);
    const auto expectSameCorners = [&](const char* device) {
        for (std::size_t i = 0; i < originals.ChildCount(); ++i)
            EXPECT_EQ(copies.Child(i).Rectangle()->WorldCorners(), originals.Child(i).Rectangle()->WorldCorners())
                << originals.Child(i).Name() << " on a " << device;
    };
    expectSameCorners("tablet");
    // A second change of the screen shows whether the copies also kept what they need to adapt
    // anew.
    app.screen.SetSize({400, 800});
    expectSameCorners("phone");
}

// --- lists

struct Lists : Widgets {
    ScrollView& view = AddList(root, "List", {100, 100});
    Lists() {
        for (int i = 0; i < 20; ++i) AddBox(view.Content()->Object(), {100, 20});
        app.RunFrame(0.1);
    }
    const RectTransform& Item(std::size_t number) { return *view.Content()->Object().Child(number).Rectangle(); }
};

TEST_F(Lists, FadeOnlyWhereTheyContinue) {
    auto& edge = AddChild<Image>(view.Object(), "Edge", {100, 10});
    edge.Object().Add<ListFade>();
    const auto alphaAt = [&](float position) {
        view.SetPosition(Axis::Vertical, position);
        app.RunFrame(0.1);
        return edge.Alpha();
    };
    EXPECT_EQ(alphaAt(1), 1);
    EXPECT_EQ(alphaAt(0), 0) << "at the end of the list nothing must fade";
    // Leaves two rows, 40 units in a view of 100. The first child is taken each time because the
    // others move up at once.
    for (int i = 0; i < 18; ++i) view.Content()->Object().Child(0).DestroyNow();
    app.RunFrame(0.1);
    EXPECT_EQ(alphaAt(1), 0) << "a list that fits must not fade";
}

TEST_F(Lists, ScrollToAnItem) {
    const auto scrollTo = [&](std::size_t item, float threshold = 0) {
        ScrollToCenter(view, Item(item), {.bordersSnapThreshold = threshold});
        return view.Position(Axis::Vertical);
    };
    // Row 1 has its centre at 30, above the view's middle at 50, so the list cannot scroll that
    // far and stays at the top. Row 19 is the same case at the other end.
    EXPECT_EQ(scrollTo(1), 1);
    EXPECT_EQ(scrollTo(19), 0);
    // The centre of row 3 is at 70, so the list scrolls by 70 - 50 = 20 of 300 units, to about
    // 0.933.
    EXPECT_NEAR(scrollTo(3), 1 - 20.0f / 300, 0.001f);
    // 0.933 is less than 0.1 away from the border, so the position snaps to 1.
    EXPECT_EQ(scrollTo(3, 0.1f), 1);
    ScrollToCenter(view, Item(3), {.offset = 30});
    EXPECT_NEAR(view.Position(Axis::Vertical), 1 - 50.0f / 300, 0.001f) << "the item must be moved by the offset";
    // Stops the game's time. The eight frames of 0.1 seconds must still complete the scrolling of
    // 0.5 seconds.
    app.clock.SetScale(0);
    DOScrollToTarget(view, Item(19), 0.5f);
    for (int i = 0; i < 8; ++i) app.RunFrame(0.1);
    EXPECT_EQ(view.Position(Axis::Vertical), 0) << "the scrolling must not depend on the speed of the game";

    // The list is at its end, and the drag downwards would normally bring it back towards the top.
    view.dragEnabled = false;
    Press(PointOf(view));
    Move(PointOf(view) - Vector2(0, 40));
    Release();
    app.RunFrame(0.1);
    EXPECT_EQ(view.Position(Axis::Vertical), 0);
    EXPECT_EQ(scrollTo(1), 1) << "code must still be able to scroll";
}

TEST_F(Lists, HideDistantItems) {
    for (auto& row : view.Content()->Object().Children()) {
        auto& item = row->Add<HiddableScrollItem>();
        Set(item, "content", Ref<SceneObject>(&AddChild<Image>(*row, "Content", {10, 10}).Object()));
        Set(item, "rootRect", Ref<RectTransform>(row->Rectangle()));
    }
    auto& scroller = view.Object().Add<AdaptiveVisibilityScroller>();
    Set(scroller, "DistanceToRecalcVisibility", 50.0f);
    Set(scroller, "DistanceMarginForLoad", 30.0f);
    const auto count = [&] {
        return std::ranges::count_if(view.Content()->Object().Children(),
                                     [](auto& row) { return row->FindChild("Content")->IsActive(); });
    };
    scroller.Refresh(false);
    // The view ends at 100 and the margin at 130, which takes in the row from 120 to 140 as the
    // seventh.
    EXPECT_EQ(count(), 7) << "five visible rows must be active, and two within the margin";
    view.SetPosition(Axis::Vertical, 1 - 49.0f / 300);
    EXPECT_EQ(count(), 7) << "after less than 50 units nothing must be recalculated";
    // The view covers 150 to 250 and, with the margin, 120 to 280. That contains eight rows, and
    // the two that touch its ends make 10.
    view.SetPosition(Axis::Vertical, 1 - 150.0f / 300);
    EXPECT_EQ(count(), 10);
    view.Content()->Object().Child(0).DestroyNow();
    scroller.Refresh(true);
    EXPECT_EQ(count(), 10) << "a destroyed row must be left out";
    scroller.EnableAll_Debug();
    EXPECT_EQ(count(), std::ssize(view.Content()->Object().Children()));
}

TEST_F(Lists, CanBeDraggedByTheirItems) {
    auto& info = AddButton(view.Content()->Object().Child(2), "Info", {20, 20});
    auto& router = info.Object().Add<DragInputEventsRouter>();
    // The button lies on top of the list and receives the touch, so the router has to hand the
    // drag on to the list.
    Set(router, "target", Ref<SceneObject>(&view.Object()));
    std::string events;
    const auto begins = router.BeginDrag.Subscribe([&](auto&) { events += "begin "; });
    const auto moves = router.Drag.Subscribe([&](auto&) { events += '.'; });
    const auto ends = router.EndDrag.Subscribe([&](auto&) { events += " end"; });
    const Vector2 point = PointOf(info);
    Press(point);
    Move(point + Vector2(0, 40));
    Move(point + Vector2(0, 80));
    // The finger moves up by 80 units, and a position below 0.9 means that the list followed by
    // more than 30 of its 300.
    EXPECT_LT(view.Position(Axis::Vertical), 0.9f);
    Release();
    EXPECT_EQ(events, "begin .. end");
}

TEST_F(Widgets, InfiniteStripRepeatsItsItems) {
    for (const Axis line : {Axis::Horizontal, Axis::Vertical}) {
        SCOPED_TRACE(line == Axis::Vertical);
        auto& strip = AddChild<InfiniteScroll>(root, "Strip", {100, 100});
        MakeList(strip, 10, line);
        for (const float size : {40, 30, 50, 40, 40, 20}) AddBox(strip.Content()->Object(), {size, size});
        Ui::LayOut(strip.Object());
        const SceneObject& first = strip.Content()->Object().Child(0);
        const auto positionOf = [&](const SceneObject& item) {
            return Along(line, strip.Object().WorldToLocal(item.Position()).XY());
        };
        strip.ScrollBy(60);
        app.RunFrame(0.1);
        EXPECT_EQ(first.SiblingIndex(), 0u) << "before Initialize(), the items must keep their order";

        strip.Initialize();
        // Scrolls back past the first item, which leaves a gap in front of it.
        strip.ScrollBy(-30);
        // Measured after the scrolling and before the frame, so that a difference can come only
        // from the reordering.
        const float before = positionOf(first);
        app.RunFrame(0.1);
        EXPECT_EQ(first.SiblingIndex(), 1u) << "the last item must move to the front";
        EXPECT_NEAR(positionOf(first), before, 0.01f) << "moving an item must not move the visible ones";

        // At each position, the items must fill the whole strip.
        for (int i = 0; i < 50; ++i) {
            // 30 steps of 25 are 750 units, more than the length of the six items, so the strip
            // must wrap round while going forward and again on the 500 units back.
            strip.ScrollBy(i < 30 ? 25 : -25);
            app.RunFrame(0.1);
            const Base::Rect bounds = TransformBoundsTo(*strip.Content(), strip.Viewport());
            // The strip is 100 long with its origin in the middle, so the items must reach from
            // -50 to 50.
            EXPECT_LE(Along(line, bounds.Min()), -50 + 0.01f) << i;
            EXPECT_GE(Along(line, bounds.Max()), 50 - 0.01f) << i;
        }
        strip.Dispose();
        EXPECT_EQ(strip.Content()->Object().ChildCount(), 0u);
        strip.Object().Destroy();
    }
}

TEST_F(Widgets, LongListReusesFewViews) {
    auto& view = AddChild<ScrollView>(root, "Long", {100, 100});
    auto& content = AddChild<RectTransform>(view.Object(), "Content", {100, 100});
    // With the pivot at the top edge, rows get negative y positions, counted downwards from 0.
    content.SetPivot({0.5f, 1});
    view.SetContent(&content);
    const auto row = Scenes::MakeTemplate("row");
    row->Add<RectTransform>().SetSize({80, 20});
    auto& list = view.Object().Add<InfinityScroll>();
    Set(list, "scrollRect", Ref<ScrollView>(&view));
    Set(list, "itemsSpacing", 5.0f);
    list.Init(*row);
    std::vector<int> filled;
    const auto fillings = list.OnItemChanged.Subscribe([&](int item, SceneObject&) { filled.push_back(item); });
    list.InitItemsViews(20);
    // Twenty rows of 20 with 5 between them: the last row has no gap after it.
    EXPECT_EQ(content.Height(), 20 * 25 - 5);
    EXPECT_THAT(filled, ElementsAre(0, 1, 2, 3, 4, 5, 6));
    filled.clear();
    // Offset 55 is past row 1, which ends at 45, and within row 2, which starts at 50. Rows 2 to 6
    // touch the view and two more are kept ready, so the seven views go on to 7 and 8.
    view.SetPosition(Axis::Vertical, 1 - 55.0f / (content.Height() - 100));
    app.RunFrame(0.1);
    EXPECT_THAT(filled, ElementsAre(7, 8)) << "the views of the two items that have left must be used again";
    // The names count from 1, so "8" shows item 7, at -7 * 25 = -175.
    const SceneObject* eighth = content.Object().FindChild("8");
    ASSERT_TRUE(eighth);
    EXPECT_EQ(eighth->Rectangle()->AnchoredPosition().y, -7 * 25);
    filled.clear();
    list.ReverseInitItemsViews(20);
    EXPECT_EQ(filled.back(), 19);
    // Fewer items than views: the surplus views are switched off, and two stay active.
    list.InitItemsViews(2);
    int active = 0;
    list.ForeachItems([&](SceneObject& item) { active += item.IsActive(); });
    EXPECT_EQ(active, 2);
}

// --- tooltips

struct Tooltips : Widgets {
    SceneObject& object = root.AddChild("Tooltip");
    RectTransform& panel = MakePanel();
    Tooltip& tooltip = Make();

    RectTransform& MakePanel() {
        object.Add<RectTransform>().SetSize({});
        auto& content = AddChild<RectTransform>(object, "Content", {80, 40});
        content.Object().Add<CanvasGroup>();
        return content;
    }
    Tooltip& Make() {
        // The object is switched off while the tooltip is added, so that it becomes active with
        // its references already set.
        object.SetActive(false);
        auto& result = object.Add<Tooltip>();
        Set(result, "container", Ref<RectTransform>(&panel));
        Set(result, "canvasGroup", Ref<CanvasGroup>(panel.Object().Get<CanvasGroup>()));
        object.SetActive(true);
        return result;
    }
    /// Returns the lower left corner of the tooltip's panel, on a screen of 200 x 400, when it points at `target`.
    std::pair<float, float> Show(Vector2 target, TooltipAlign align) {
        const Vector2 middle = Vector2(100, 200);
        // Callers count from the lower left corner of the screen, but `root` has its origin in the
        // middle. The middle is subtracted here and added again to the result.
        tooltip.ShowTooltip(root.LocalToWorld(target - middle), align, 10, true);
        const Vector2 corner = TransformBoundsTo(panel, *root.Rectangle()).Min() + middle;
        return {std::round(corner.x), std::round(corner.y)};
    }
};

TEST_F(Tooltips, StayOnTheScreen) {
    EXPECT_FALSE(panel.Object().IsActive()) << "the tooltip must be hidden at first";
    using enum TooltipAlign;
    // The panel is 80 x 40 and keeps 10 from its target. Below (100, 200) its corner is at 100 -
    // 40 = 60 and 200 - 10 - 40 = 150. At y = 30 it would start at -20, so it flips to the other
    // side, to 30 + 10 = 40. Where a flip would not help it slides: at x = 10 from -30 to 12, and
    // at y = 395 from 375 to 354.
    const struct {
        const char* what;
        Vector2 target;
        TooltipAlign align;
        std::pair<float, float> corner;
    } cases[] = {
        {"below", {100, 200}, Down, {60, 150}},
        {"above", {100, 200}, Up, {60, 210}},
        {"left", {100, 200}, Left, {10, 180}},
        {"right", {100, 200}, Right, {110, 180}},
        {"slides from the edge", {10, 200}, Down, {12, 150}},
        {"no room below", {100, 30}, Down, {60, 40}},
        {"no room above", {100, 390}, Up, {60, 340}},
        {"no room on the left", {50, 200}, Left, {60, 180}},
        {"slides down", {100, 395}, Right, {110, 354}},
    };
    for (const auto& test : cases) EXPECT_EQ(Show(test.target, test.align), test.corner) << test.what;
}

TEST_F(Tooltips, CloseWithTheNextTouch) {
    Show({100, 200}, TooltipAlign::Down);
    app.RunFrame(0.1);
    EXPECT_TRUE(tooltip.Visible());
    // While another process controls the tooltip, a touch elsewhere must not close it.
    tooltip.SetControlledByOtherProcess(true);
    Click({10, 10});
    EXPECT_TRUE(tooltip.Visible());
    tooltip.SetControlledByOtherProcess(false);
    Click({10, 10});
    EXPECT_FALSE(tooltip.Visible() || panel.Object().IsActive());
    tooltip.Show();
    app.RunFrame(0.1);
    // Starts the fading. The panel stays active until it ends, within the half second of frames
    // below.
    tooltip.Hide();
    EXPECT_TRUE(panel.Object().IsActive()) << "the tooltip must fade out, not disappear at once";
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_FALSE(panel.Object().IsActive());
}

TEST_F(Tooltips, StayAfterADoubleTap) {
    Button& chest = AddButton(root, "Chest", {100, 50}, [&] { Show({100, 200}, TooltipAlign::Down); });
    chest.rest = 0.3f; // the second click does nothing
    const Vector2 point = PointOf(chest);
    Click(point);
    // The second tap is made step by step, with frames between its parts and a shift of 1 unit,
    // since neither the touch nor its slight movement may close the tooltip.
    app.input.BeginTouch(1, point);
    app.RunFrame(0.1);
    app.input.MoveTouch(1, point + Vector2(1, 0));
    app.RunFrame(0.1);
    app.input.EndTouch(1, point);
    app.RunFrame(0.1);
    EXPECT_TRUE(tooltip.Visible()) << "the player has not seen it before the second tap";
    Press({10, 10});
    EXPECT_FALSE(tooltip.Visible()) << "a touch elsewhere must hide it at once";
    Release();
}

} // namespace
} // namespace Dodi
