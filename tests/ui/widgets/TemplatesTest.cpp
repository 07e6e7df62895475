/*
 * Builds interface objects from JSON templates written during the test, then runs their components
 * frame by frame. The JSON goes into the folder of downloaded content, is loaded from there by
 * name and copied onto a canvas. One test plays and rewinds two animations, the other fills a
 * horizontal list that reuses its item views.
 */
#include "engine/content/Content.h"
#include "engine/content/Downloaded.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "tests/TestApplication.h"
#include "ui/RegisterUi.h"
#include "ui/widgets/AnimationBehaviours.h"
#include "ui/widgets/EndlessLists.h"

#include <gmock/gmock.h>

namespace Dodi {
namespace {

using Base::Vector2;
using testing::ElementsAre;

/// Tests components that templates may use, although no shipped template does so yet.
struct Templates : testing::Test {
    TestApplication app{"content"};
    Engine::Canvas& canvas = Engine::AddCanvas("Canvas", nullptr, {1000, 2000});

    // Runs after `app` and `canvas` have been built, and before a test loads its first template.
    Templates() {
        RegisterUi(app.content);
        app.languages.Switch("English");
    }
    static void Write(const std::string& name, const char* json) {
        Engine::Files::Write(Engine::DownloadedContent() + "/templates/" + name + ".json", json);
    }
    // Writes the JSON under the fixed name "Designed", loads it as a T and returns the component
    // of the copy, so a second call overwrites the file of the first.
    template <class T>
    T& Make(const char* json) {
        Write("Designed", json);
        return Engine::Copy(*app.content.Load<T>("Designed"), &canvas.Object());
    }
};

TEST_F(Templates, ObjectsMoveAndChangeColour) {
    auto& image = Make<Engine::Image>(R"({
        "position": [100, -40], "size": [50, 50], "Image": {"color": "#ff0000"},
        "TweenerMoveAnimationBehaviour": {}, "TweenerGraphicColorAnimationBehaviour": {}
    })");
    const auto behaviours = image.Object().GetAll<AnimationBehaviourBase>();
    ASSERT_EQ(behaviours.size(), 2u);
    int finished = 0;
    for (auto* behaviour : behaviours) behaviour->Play([&] { ++finished; });
    // Half of the movement is done after 0.5 seconds: from (100, -40) to (0, 0) that is (50, -20).
    // The second half second completes it and raises `finished` to 2.
    app.RunFrame(0.5);
    EXPECT_EQ(finished, 1) << "without a duration, the colour must change at once";
    EXPECT_EQ(image.GetColor(), Base::Color::White);
    EXPECT_EQ(image.Rectangle().AnchoredPosition(), Vector2(50, -20));
    app.RunFrame(0.5);
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(image.Rectangle().AnchoredPosition(), Vector2());
    for (auto* behaviour : behaviours) behaviour->Rewind();
    EXPECT_EQ(image.GetColor(), Base::Color(1, 0, 0));
    EXPECT_EQ(image.Rectangle().AnchoredPosition(), Vector2(100, -40));
}

TEST_F(Templates, LongListCanBeHorizontal) {
    // Written first, because the list's template refers to it as "@Stamp".
    Write("Stamp", R"({"size": [100, 80]})");
    auto& list = Make<InfinityScroll>(R"({
        "size": [500, 120], "ScrollView": {"content": "Content", "horizontal": true, "vertical": false},
        "InfinityScroll": {
            "scrollRect": ".", "itemPrefab": "@Stamp", "itemsSpacing": 5,
            "scrollPaddings": {"left": 10, "right": 20, "top": 4, "bottom": 6}
        },
        "children": {"Content": {"size": [500, 120]}}
    })");
    auto& view = *list.Object().Get<Engine::ScrollView>();
    const Engine::RectTransform& content = *view.Content();
    std::vector<int> filled;
    const auto fillings = list.OnItemChanged.Subscribe([&](int item, auto&) { filled.push_back(item); });
    list.InitItemsViews(10);
    // Ten items of 100, the paddings 10 and 20, and nine gaps of 5 make 1075.
    EXPECT_EQ(content.Width(), 10 * 100 + 10 + 20 + 45);
    EXPECT_THAT(filled, ElementsAre(0, 1, 2, 3, 4, 5, 6));
    // Views are named from 1, so "4" shows item 3, at x = 10 + 3 * 105 = 325. The paddings leave a
    // height of 120 - 4 - 6 = 110 and move the centre up by (6 - 4) / 2 = 1.
    const Engine::RectTransform& fourth = *content.Object().FindChild("4")->Rectangle();
    EXPECT_EQ(fourth.AnchoredPosition(), Vector2(325, 1));
    EXPECT_EQ(fourth.Size(), Vector2(100, 110));

    filled.clear();
    // A position is a share of the scrollable 1075 - 500 = 575 units. Offset 225 lies just past
    // the start of item 2 at 220, so items 0 and 1 are out of sight.
    view.SetPosition(Engine::Axis::Horizontal, (10 + 215) / (content.Width() - 500));
    app.RunFrame(0.1);
    EXPECT_THAT(filled, ElementsAre(7, 8)) << "the views of the two items that have left must be used again";
    list.ReverseInitItemsViews(10);
    EXPECT_EQ(filled.back(), 9);
}

} // namespace
} // namespace Dodi
