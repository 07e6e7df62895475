/*
 * Exercises small interface components on a test scene: table layout, canvas order, animation
 * groups, skeleton resets and frame handlers. Serialized fields are filled by name or from JSON,
 * as there are no prefabs to load them from. The component is then triggered, and the tests
 * examine the resulting state of the scene objects.
 */
#include "engine/content/JsonFields.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/Copy.h"
#include "spare/ui/frames/FrameParts.h"
#include "spare/ui/widgets/AnimationBehaviourGroup.h"
#include "spare/ui/widgets/SortingOrderer.h"
#include "spare/ui/widgets/TwoColumnTableLayoutGroup.h"
#include "tests/ui/widgets/Movements.h"
#include "ui/widgets/ScrollFocus.h"

#include <gmock/gmock.h>

#include <cmath>

namespace Dodi {
namespace {

using namespace Engine;
using Base::Vector2;
using testing::ElementsAre;

struct SpareParts : Movements {};

TEST_F(SpareParts, LastRowOfATableCanBeCentred) {
    auto& table = AddChild<TwoColumnTableLayoutGroup>(root, "Table", {100, 100});
    Set(table, "cellHeight", 20.0f);
    Set(table, "horizontalSpacing", 10.0f);
    Set(table, "verticalSpacing", 4.0f);
    for (const float width : {40, 30, 20}) AddChild<Image>(table.Object(), "Box", {width, 20});
    const auto places = [&table] { // lower left corners, relative to that of the table
        Ui::LayOut(table.Object());
        std::vector<Vector2> all;
        for (auto& child : table.Object().Children()) {
            const Base::Rect bounds = TransformBoundsTo(*child->Rectangle(), table.Rectangle());
            const Vector2 place = bounds.Min() - table.Rectangle().OwnRect().Min();
            all.emplace_back(std::round(place.x), std::round(place.y));
        }
        return all;
    };
    // Each column is (100 - 10) / 2 = 45 wide. The left one aligns to the gap, 45 - 40 = 5, and
    // the right one starts at 55. The single last box is centred at (100 - 20) / 2 = 40. Two rows
    // take 20 + 4 + 20 = 44 and are centred vertically, so the lower starts at 28 and the upper at
    // 52.
    EXPECT_THAT(places(), ElementsAre(Vector2(5, 52), Vector2(55, 52), Vector2(40, 28)));
    Set(table, "isLastSingleElementCentered", false);
    table.MarkForLayout();
    // Without centring, the last box is an ordinary left cell: 45 - 20 = 25.
    EXPECT_EQ(places().back(), Vector2(25, 28));
}

TEST_F(SpareParts, CanvasCanHaveAnOrderRelativeToItsScreen) {
    auto& screen = AddChild<Canvas>(root, "screen", {100, 100});
    screen.Outermost().SetOwnOrder(3);
    const auto original = Scenes::MakeTemplate("original");
    Set(original->Add<SortingOrderer>(), "rootCanvasOffset", 4);
    // The order of the outermost canvas plus the offset: 3 + 4.
    EXPECT_EQ(Copy(*original, &screen.Object()).Get<Canvas>()->Order(), 7);
}

TEST_F(SpareParts, AnimationGroupEndsWithItsLastElement) {
    auto& group = root.AddChild("group").Add<AnimationBehaviourGroup>();
    int completions = 0;
    group.Play([&] { ++completions; });
    EXPECT_EQ(completions, 1) << "an empty group is complete at once";

    AnimationBehaviourBase &first = AddFade("first"), &second = AddFade("second");
    const Base::FoundField list = Base::FindField(static_cast<Component&>(group), "elements");
    // The list must have its two elements before paths such as "elements.0.delay" can be found.
    ASSERT_TRUE(static_cast<const Base::ListType&>(*list.type).Resize(list.field, 2));
    Set(group, "elements.0.animationBehaviour", Ref<AnimationBehaviourBase>(&first));
    Set(group, "elements.1.animationBehaviour", Ref<AnimationBehaviourBase>(&second));
    Set(group, "elements.1.delay", 0.5f);
    group.Play([&] { ++completions; });
    // At 1.3 seconds the first fade is over, but the second began 0.5 seconds later and still
    // runs. It ends before 1.8 seconds, and only then is the group complete.
    Wait(1.3);
    EXPECT_EQ(first.Object().Get<CanvasGroup>()->Alpha(), 0);
    EXPECT_EQ(completions, 1);
    Wait(0.5);
    EXPECT_EQ(completions, 2);

    // Restores the faded elements, without which the final check for an alpha of 1 could not hold.
    group.Rewind();
    group.Play([&] { ++completions; });
    Wait(0.2);
    // Stopped at 0.2 seconds, before the delay of 0.5 is over. A stopped group does not call its
    // completion either, so the count stays at 2.
    group.Stop();
    Wait(2);
    EXPECT_EQ(second.Object().Get<CanvasGroup>()->Alpha(), 1) << "the second animation was stopped before its start";
    EXPECT_EQ(completions, 2);
}

TEST_F(SpareParts, DeactivatedSkeletonsAreReset) {
    auto& skeleton = root.AddChild("lamp").Add<Skeleton>();
    ASSERT_TRUE(FromJsonText(R"({"clips": {"glow": {"length": 0.2}}})", skeleton));
    auto& reseter = skeleton.Object().Add<AnimatedSkeletonReseter>();
    Set(reseter, "Graphic", Ref<Skeleton>(&skeleton));
    skeleton.Play("glow", 0, true);
    skeleton.Object().SetActive(false);
    // No frame runs in between, so the reset has to happen during the deactivation.
    EXPECT_EQ(skeleton.Current().animation, "");
}

TEST_F(SpareParts, ComponentsAreEnabledOnlyWhileTheirFrameIsShown) {
    app.content.components.Add<Camera>();
    auto& frame = app.scenes.Add("frame");
    frame.Add<Canvas>();
    const auto& camera = frame.Add<Camera>();
    auto& handler = frame.Add<ComponentEnableActiveChangeHandler>();
    // The first entry is empty and must be skipped without harm. The canvas is not listed, which
    // is why it stays enabled throughout.
    ASSERT_TRUE(FromJsonText(R"({"components": [{}, {"component": "Camera"}]})", handler));
    *static_cast<Ref<SceneObject>*>(Base::FindField(handler, "components.1.object").field) = &frame;
    for (const bool isShown : {false, true}) {
        handler.ActiveChangeHandle(isShown);
        EXPECT_EQ(camera.IsEnabled(), isShown);
    }
    EXPECT_TRUE(frame.Get<Canvas>()->IsEnabled());
}

} // namespace
} // namespace Dodi
