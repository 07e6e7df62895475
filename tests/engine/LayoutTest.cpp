/*
 * Checks how layout groups place and size their children. The tests build small trees of interface
 * objects below the fixture's root, lay them out with Ui::LayOut(), by running a frame or by
 * calling the group itself, and compare the children's rectangles as text. AddGroup() builds a
 * group with its children, and Boxes() writes the text. Steps within a test build on each other:
 * later ones start from the sizes and the order of children that earlier ones left.
 */
#include "tests/engine/UiFixture.h"

using namespace Engine;
using Base::Vector2;
using Base::Vector3;

namespace {

struct LayoutTest : UiTest {
    /// Returns "left,top widthxheight" of a child, counted from the upper left corner of its parent.
    static std::string Box(const SceneObject& object) {
        const RectTransform& r = *object.Rectangle();
        const RectTransform& parent = *r.ParentRectangle();
        // Lower left corner of the child, seen from the lower left corner of the parent. Taking
        // both rectangles' minima into account makes the result independent of where each has its
        // origin.
        const Vector2 low = object.LocalPosition().XY() + r.OwnRect().Min() - parent.OwnRect().Min();
        // std::lround() rounds halves away from zero, so a child at 19.5 is written as 20.
        const auto text = [](float value) { return std::to_string(std::lround(value)); };
        // The y axis points up, so the distance from the top is what the parent has left above the
        // child: 50 - 37 - 10 = 3 for a child of height 10 whose lower edge is at 37.
        return text(low.x) + "," + text(parent.Height() - low.y - r.Height()) + " " + text(r.Width()) + "x" +
               text(r.Height());
    }
    static std::string Boxes(const SceneObject& parent) {
        std::string boxes;
        for (auto& child : parent.Children())
            if (child->IsActive()) boxes += (boxes.empty() ? "" : " | ") + Box(*child);
        return boxes;
    }
    template <class Group>
    Group& AddGroup(Vector2 size, std::initializer_list<Vector2> children) {
        auto& group = AddChild<Group>(root, "group", size);
        for (const Vector2 child : children) AddChild<Image>(group.Object(), "child", child);
        return group;
    }
};

} // namespace

TEST_F(LayoutTest, ForcedLayoutTakesEffectImmediately) {
    auto& row = AddGroup<RowLayout>({100, 50}, {{10, 10}, {20, 30}});
    row.SetSpacing(5);
    row.SetPadding({1, 2, 3, 4});
    Ui::LayOut(row.Object());
    // Padding is given as left, right, top, bottom. The second child starts at 1 + 10 + 5 = 16.
    EXPECT_EQ(Boxes(row.Object()), "1,3 10x10 | 16,3 20x30");

    struct Case {
        Align align;
        const char* boxes;
    };
    // Centred, the 35 units of content leave 97 - 35 = 62 free, so the row starts at 1 + 31 = 32;
    // the small child is at 3 + (43 - 10) / 2 = 19.5 from the top. At the lower right, it starts
    // at 100 - 2 - 35 = 63.
    for (const Case& expected : {Case{Align::MiddleCenter, "32,20 10x10 | 47,10 20x30"},
                                 Case{Align::LowerRight, "63,36 10x10 | 78,16 20x30"}}) {
        row.SetChildAlign(expected.align);
        Ui::LayOut(row.Object());
        EXPECT_EQ(Boxes(row.Object()), expected.boxes);
    }

    row.SetChildAlign(Align::UpperLeft);
    // Siblings are placed in their order: the 20x30 child now comes first and moves the other to 1
    // + 20 + 5 = 26.
    row.Object().Child(0).SetAsLastSibling();
    app.RunFrame(0.1);
    EXPECT_EQ(Boxes(row.Object()), "1,3 20x30 | 26,3 10x10");
    row.Object().Child(0).SetActive(false);
    app.RunFrame(0.1);
    EXPECT_EQ(Boxes(row.Object()), "1,3 10x10");
    // An ignored child keeps the place it is given, here with its centre at 50,50 from the upper
    // left corner, although it then reaches below the row. The other child is placed as if it were
    // alone.
    row.Object().Child(1).Add<LayoutElement>().SetIgnored(true);
    row.Object().Child(0).SetActive(true);
    row.Object().Child(1).Rectangle()->SetAnchoredPosition({50, -50});
    app.RunFrame(0.1);
    EXPECT_EQ(Boxes(row.Object()), "1,3 20x30 | 45,45 10x10");
}

TEST_F(LayoutTest, ChildrenShareSpaceByTheirSizes) {
    auto& column = AddGroup<ColumnLayout>({100, 100}, {{10, 10}, {10, 10}});
    column.SetControl(true, true);
    auto& first = column.Object().Child(0).Add<LayoutElement>();
    auto& second = column.Object().Child(1).Add<LayoutElement>();
    // Minimum size, preferred size, and share of the space that remains; -1 asks for nothing.
    first.width = {10, 30, -1};
    first.height = {10, 20, 1};
    second.height = {20, 30, 4};
    // One call is enough for both elements, because they belong to the same column.
    first.MarkForLayout();
    app.RunFrame(0.1);
    // The preferred heights 20 and 30 leave 50 units, shared 1 to 4: 20 + 10 = 30 and 30 + 40 =
    // 70. The second child asks for no width and gets none.
    EXPECT_EQ(Boxes(column.Object()), "0,0 30x30 | 0,30 0x70");
    column.Rectangle().SetHeight(40); // half way between what they need and what they prefer
    column.SetExpand(true, false);
    app.RunFrame(0.1);
    // Of the 40 units, 10 and 20 are the minimum; the other 10 are half of what is missing to the
    // preferred sizes, so each child gets half of its own difference of 10. Expanding now fills
    // the width.
    EXPECT_EQ(Boxes(column.Object()), "0,0 100x15 | 0,15 100x25");
}

TEST_F(LayoutTest, GridWrapsWithinItsWidth) {
    auto& grid = AddGroup<GridLayout>({65, 100}, {{}, {}, {}, {}, {}});
    grid.SetCells({20, 10}, {2, 3});
    grid.SetChildAlign(Align::UpperCenter);
    Ui::LayOut(grid.Object());
    // Three cells need 3 * 20 + 2 * 2 = 64 units, a fourth would exceed 65. The unit left over
    // shifts the columns by 0.5, which is rounded up. The shorter second row starts at the same
    // column as the first.
    EXPECT_EQ(Boxes(grid.Object()), "1,0 20x10 | 23,0 20x10 | 45,0 20x10 | 1,13 20x10 | 23,13 20x10");
}

TEST_F(LayoutTest, NestedSizesAreComputedInOnePass) {
    auto& outer = AddChild<ColumnLayout>(root, "outer", {100, 100});
    outer.Object().Add<SizeFitter>().SetFit(SizeFitter::Fit::Preferred, SizeFitter::Fit::Preferred);
    auto& inner = AddChild<RowLayout>(outer.Object(), "inner", {1, 1});
    inner.Object().Add<SizeFitter>().SetFit(SizeFitter::Fit::Preferred, SizeFitter::Fit::Preferred);
    AddChild<Image>(outer.Object(), "below", {10, 10});
    auto& icon = AddChild<Image>(inner.Object(), "icon", {30, 20});
    Ui::LayOut(outer.Object());
    // The outer size depends on the inner one, which depends on the icon: 30 wide and 20 + 10
    // high. Neither the initial 100x100 nor the 1x1 may remain.
    EXPECT_EQ(outer.Rectangle().Size(), Vector2(30, 30));
    EXPECT_EQ(Boxes(outer.Object()), "0,0 30x20 | 0,20 10x10");

    icon.Rectangle().SetSize({50, 5});
    app.RunFrame(0.1);
    EXPECT_EQ(outer.Rectangle().Size(), Vector2(50, 15));

    auto& square = icon.Object().Add<AspectFitter>();
    // The height now follows from the width, 50, so the column becomes 50 + 10 = 60 high.
    square.Set(AspectFitter::Mode::HeightFromWidth, 1);
    app.RunFrame(0.1);
    EXPECT_EQ(outer.Rectangle().Size(), Vector2(50, 60));
}

TEST_F(LayoutTest, CustomGroupsLayOutInAnyOrderAndOnlyWhenChanged) {
    struct Stairs : LayoutGroup {
        int measurements = 0;
        void MeasureWidth() override { ++measurements; }
        void PlaceHorizontally() override { PlaceAll(Axis::Horizontal); }
        void PlaceVertically() override { PlaceAll(Axis::Vertical); }
        void PlaceAll(Axis axis) {
            float offset = 0;
            // std::exchange() hands over the current offset and then advances it, so the children
            // start at 0, 10, 20 and so on along either axis.
            for (RectTransform* child : Children()) Place(*child, axis, std::exchange(offset, offset + 10), 10);
        }
    };
    auto& stairs = AddGroup<Stairs>({100, 100}, {{5, 5}, {5, 5}});
    // Places the vertical axis first and without any measurement before it, to show that the axes
    // don't depend on each other.
    stairs.PlaceVertically();
    stairs.MeasureHeight();
    stairs.PlaceHorizontally();
    EXPECT_EQ(Boxes(stairs.Object()), "0,0 10x10 | 10,10 10x10");
    EXPECT_EQ(stairs.Object().Child(0).Rectangle()->Driver(), &stairs);
    stairs.SetEnabled(false);
    EXPECT_EQ(stairs.Object().Child(0).Rectangle()->Driver(), nullptr);

    stairs.SetEnabled(true);
    app.RunFrame(0.1);
    // Takes the count and resets it, so that the check at the end sees only measurements made
    // after this point.
    const int measurements = std::exchange(stairs.measurements, 0);
    EXPECT_GT(measurements, 0);
    auto& other = AddGroup<RowLayout>({100, 50}, {{10, 10}});
    other.SetSpacing(3);
    Ui::LayOut(root);
    app.RunFrame(0.1);
    EXPECT_EQ(stairs.measurements, 0) << "a change of another group must not lay out this one again";
}

TEST_F(LayoutTest, WorksOnInactiveObjects) {
    auto& row = AddGroup<RowLayout>({100, 50}, {});
    row.Object().SetActive(false);
    AddChild<Image>(row.Object(), "a", {10, 10});
    AddChild<Image>(row.Object(), "b", {10, 10});
    Ui::LayOut(row.Object());
    // The row itself is inactive, but Boxes() asks only the children, which are still active.
    EXPECT_EQ(Boxes(row.Object()), "0,0 10x10 | 10,0 10x10");
}
