/*
 * Checks how rectangles derive size and position from anchors, offsets and pivot. The first two
 * tests change a parent or child and compare exact values, with steps building on the state left
 * by earlier ones. The last test changes the screen and the camera and compares the canvas corners
 * with the view.
 */
#include "engine/scene/Copy.h"
#include "tests/engine/UiFixture.h"

using namespace Engine;
using Base::Rect;
using Base::Vector2;
using Base::Vector3;

using RectTransformTest = UiTest;

namespace {

void ExpectNear(Vector3 a, Vector3 b) { EXPECT_LT((a - b).Length(), 0.01f) << a.x << " " << a.y << " " << a.z; }

} // namespace

TEST_F(RectTransformTest, ChildrenFollowTheSizeOfTheParent) {
    auto& panel = AddChild<RectTransform>(root, "panel", {100, 60});
    auto& child = AddChild<RectTransform>(panel.Object(), "child", {10, 10});
    // Anchored to all four sides, the child is the parent less its offsets: 100 - 5 - 7 = 88 by 60
    // - 6 - 8 = 46. Its center shifts by (5 - 7) / 2 = -1.
    child.SetAnchors({0, 0}, {1, 1});
    child.SetOffsets({5, 6}, {-7, -8});
    EXPECT_EQ(child.Size(), Vector2(88, 46));
    EXPECT_EQ(child.Object().LocalPosition(), Vector3(-1, -1, 0));

    // With the pivot at the upper left, the panel spans y from -100 to 0, so the child spans -94
    // to -8 and its middle is at -51.
    panel.SetPivot({0, 1});
    panel.SetSize({200, 100});
    EXPECT_EQ(child.Size(), Vector2(188, 86));
    EXPECT_EQ(child.Object().LocalPosition(), Vector3(99, -51, 0));

    child.Object().SetLocalPosition({99, -40, 3});
    EXPECT_EQ(child.AnchoredPosition(), Vector2(-1, 10));
    EXPECT_EQ(child.LowerLeftOffset(), Vector2(5, 17));
    child.SetAnchoredPosition({0, 0});
    EXPECT_EQ(child.Object().LocalPosition(), Vector3(100, -50, 3));

    child.Stretch(10);
    EXPECT_EQ(child.OwnRect(), Rect(-90, -40, 180, 80));
    child.SetWidth(50);
    EXPECT_EQ(child.Size(), Vector2(50, 80));
    // What is kept is the difference to the parent, -150 and -20, not the size.
    child.Object().SetParent(&root, Keep::Local);
    EXPECT_EQ(child.Size(), Vector2(200 - 150, 400 - 20));
}

TEST_F(RectTransformTest, WorksInTemplatesAndTheirCopies) {
    const auto page = Scenes::MakeTemplate("page");
    page->Add<RectTransform>().SetSize({50, 50});
    auto& bar = AddChild<Image>(*page, "bar", {10, 10});
    bar.Rectangle().SetAnchors({0, 0}, {1, 0});
    bar.Rectangle().SetExtraSize({0, 10});
    EXPECT_EQ(bar.Rectangle().Size(), Vector2(50, 10));
    EXPECT_EQ(bar.Object().LocalPosition(), Vector3(0, -25, 0));

    Image& copy = *Copy(*page, &root).GetBelow<Image>();
    EXPECT_EQ(copy.Rectangle().Size(), Vector2(50, 10));
    copy.Rectangle().ParentRectangle()->Stretch();
    EXPECT_EQ(copy.Rectangle().Size(), Vector2(200, 10));
    EXPECT_EQ(copy.Object().LocalPosition(), Vector3(0, -200, 0));
}

TEST_F(RectTransformTest, CanvasFillsTheViewOfItsCamera) {
    // The corners run clockwise from the lower left one.
    const auto corners = [&] { return root.Rectangle()->WorldCorners(); };
    ExpectNear(corners()[0], {30 - 2.5f, -7 - 5, 50});
    ExpectNear(corners()[2], {30 + 2.5f, -7 + 5, 50});

    app.screen.SetSize({800, 800}); // the width is matched: 4 pixels a unit
    EXPECT_EQ(root.Rectangle()->Size(), Vector2(200, 200));
    ExpectNear(corners()[2], {30 + 5, -7 + 5, 50});
    // Now the height is matched: 800 / 400 = 2 pixels a unit.
    canvas.SetReferenceSize({200, 400}, 1);
    EXPECT_EQ(root.Rectangle()->Size(), Vector2(400, 400));

    camera.orthographicSize = 1;
    app.RunFrame(0.1);
    ExpectNear(corners()[1], {30 - 1, -7 + 1, 50});
    camera.orthographic = false;
    // At 90 degrees, half the height of the view equals the distance, 100 here.
    camera.fieldOfView = 90;
    app.RunFrame(0.1);
    ExpectNear(corners()[3], {30 + 100, -7 - 100, 50});

    root.SetActive(false);
    app.RunFrame(0.1);
    root.SetActive(true);
    camera.orthographic = true;
    app.RunFrame(0.1);
    ExpectNear(corners()[1], {30 - 1, -7 + 1, 50});

    canvas.SetCamera(nullptr);
    ExpectNear(corners()[0], {0, 0, 0});
    ExpectNear(corners()[2], {800, 800, 0});
}
