/*
 * Tests the graph editor of the flow system together with the item types it offers. The editor
 * works directly on an AppFlowGraph: items are addressed by ID, and their windows, outputs and
 * working state are stored in the graph. Start, from the fixture, runs a graph given as JSON,
 * while the editor tests build theirs through calls. IDs count up from 1 in the order of creation,
 * and the later checks rely on it.
 */
#include "spare/sdk/flow/GraphEditing.h"
#include "tests/sdk/flow/FlowFixture.h"

#include <gmock/gmock.h>

using namespace AppFlow;

TEST_F(FlowTest, EditorLayoutIsStoredWithTheGraph) {
    AppFlowGraphEditor editor(graph);
    editor.AddDefaultView({30, 40});
    graph.Zoom = 2;
    AppFlowGraph again;
    ASSERT_TRUE(Engine::FromJson(Engine::ToJson(graph), again));
    EXPECT_EQ(again.Zoom, 2);
    // The input point lies on the left edge of the window, 70 below its top: 40 + 70 = 110.
    EXPECT_EQ(AppFlowGraphEditor(again).InPointCoords(1), Base::Vector2(30, 110));
}

TEST_F(FlowTest, EditorListsAllItems) {
    Start(R"({"ID": 1, "Step": "a"})");
    const AppFlowGraphInheriters all(steps);
    // Other tests add more categories and types
    EXPECT_THAT(all.GategoryNames(), testing::IsSupersetOf({"-", "BuiltIn", "Dodi", "Examples", "Labels"}));
    EXPECT_THAT(all.GategoryTypes("Dodi"), testing::IsSupersetOf({"", "A", "B", "a", "b", "c", "d"}));
    EXPECT_TRUE(all.GategoryTypes("-").empty());
    // Unknown and empty type names yield an empty category instead of an error.
    for (auto& [type, category] :
         {std::pair("Delay", "BuiltIn"), {"LabelC", "Labels"}, {"SomeSlowSyncItem", "Examples"}, {"x", ""}, {"", ""}})
        EXPECT_EQ(all.FindCategoryName(type), category) << type;
    EXPECT_EQ(ComparedVariables<std::int32_t>(), (std::vector<std::string>{"RandomInt"}));
    EXPECT_EQ(ComparedVariables<float>(), (std::vector<std::string>{"RandomFloat"}));
}

struct ItemOfThisGame final : AppFlowGraphItem {
    std::int32_t rooms = 0;
    // The result is the item's name followed by the number of rooms. For item 1 with 3 rooms this
    // is "ItemOfThisGame #1" + "3", so the output "ItemOfThisGame #13" below doesn't refer to an
    // item 13.
    void Start(const Run& run, Done done) override { done(run.item + std::to_string(rooms)); }
    void Describe(Base::Fields& f) override { FIELDS(f, rooms); }
};

TEST_F(FlowTest, GamesCanAddItems) {
    // The class has to be registered before the graph is read, since "$type" in the JSON refers to
    // it by name.
    AppFlowGraphItem::AddClass<ItemOfThisGame>("Games");
    Start(R"({"ID": 1, "GraphItem": {"$type": "ItemOfThisGame", "rooms": 3}, "Outputs": {"ItemOfThisGame #13": [2]}},
             {"ID": 2, "Step": "a"})");
    EXPECT_EQ(startedSteps, "a");
    EXPECT_EQ(AppFlowGraphInheriters(steps).FindCategoryName("ItemOfThisGame"), "Games");
    AppFlowGraphEditor editor(graph);
    // Item 1 is switched off before it is cloned, so the copy starts out off as well. Choosing
    // another type later turns the copy on again.
    editor.SwitchWorkingFlow(1);
    // This refers to the item within the graph, so the later changes made by ID are visible
    // through it.
    const auto& copy = editor.CloneItem(1);
    EXPECT_EQ(static_cast<ItemOfThisGame&>(*copy.GraphItem).rooms, 3);
    EXPECT_FALSE(copy.GraphItem->CanMultiplePresent());
    editor.AddConnection(1, "ItemOfThisGame #13", copy.ID);
    editor.RefreshMissingRequirements();
    EXPECT_EQ(editor.ItemViewColor(copy.ID), editor.Config.ColorDefault) << "the item is not built in";
    EXPECT_EQ(copy.Working, AppFlowGraph::WorkingFlow::Off);
    editor.SetGraphItemType(copy.ID, "Delay");
    EXPECT_EQ(copy.Working, AppFlowGraph::WorkingFlow::On);
    EXPECT_EQ(editor.ItemViewColor(copy.ID), editor.Config.ColorBuiltInItem);
    const auto usual = editor.OutPointCoords(copy.ID, 0);
    editor.SetGraphItemType(copy.ID, "AppFlowGraphLabel");
    EXPECT_EQ(editor.OutPointCoords(copy.ID, 0).y, usual.y - 25);
}

TEST_F(FlowTest, EditorChangesGraphsAndFindsMissingConnections) {
    Steps known{{"a", {}}, {"c", {}}};
    known["a"].OutPointTexts = {"OnOne", "OnAll"};
    // "c" needs "a" and "d". It is reached from "a" by way of "b", so indirect predecessors count
    // and "d" alone is reported.
    known["c"].InputRequirements = {"a", "d"};
    AppFlowGraphEditor editor(graph, known);
    for (const char* step : {"a", "b", "c"}) editor.SetGraphItemType(editor.AddDefaultView({10, 10}).ID, step);
    editor.AddConnection(1, "Out", 2);
    for (int i = 0; i < 2; ++i) editor.AddConnection(2, "Out", 3);
    editor.RefreshMissingRequirements();
    EXPECT_EQ(editor.MissingRequirementsStr(3), "d\n");
    // Item 1 has no incoming connection and therefore starts at once; item 2 waits for item 1.
    EXPECT_TRUE(editor.IsImmediatelyStarting(1) && !editor.IsImmediatelyStarting(2));
    EXPECT_EQ(editor.ItemViewColor(1), editor.Config.ColorImmediatelyStarting);

    EXPECT_EQ(editor.OutputVariantsCount(1), 2);
    EXPECT_EQ(editor.OutPointText(1, 1), "OnAll");
    editor.SetGraphItemType(2, "CompareValues");
    EXPECT_EQ(editor.OutPointText(2, 0), "Yes");

    editor.SetGraphItemType(2, "Delay");
    EXPECT_EQ(editor.WindowHeaderText(2), "Delay #2");
    static_cast<Delay&>(*editor.At(2).GraphItem).duration = 3;
    editor.At(2).WindowRect = {10, 10, 100, 50};
    // A clone takes the next free ID and the settings of the item but not its connections. Its
    // window moves by 50 both ways to (60, 60), which puts the input point at (60, 60 + 70).
    const auto& copy = editor.CloneItem(2);
    EXPECT_EQ(copy.ID, 4);
    EXPECT_EQ(static_cast<Delay&>(*copy.GraphItem).duration, 3);
    EXPECT_TRUE(copy.Outputs.empty());
    EXPECT_EQ(editor.InPointCoords(4), Base::Vector2(60, 130));
    EXPECT_EQ(editor.OutPointCoords(4, 1), Base::Vector2(158, 160));
    EXPECT_EQ(editor.PresentCount(4), 2);
    // The new item is on, so three switches go through the whole cycle and return to the start.
    for (const auto next :
         {AppFlowGraph::WorkingFlow::Off, AppFlowGraph::WorkingFlow::Bypass, AppFlowGraph::WorkingFlow::On}) {
        editor.SwitchWorkingFlow(4);
        EXPECT_EQ(editor.At(4).Working, next);
    }

    editor.AddConnection(1, "Out", 4);
    editor.MoveConnectionOrder(1, "Out", 4, true); // no effect, it is the last one
    // The flag chooses the direction: true moves towards the end, false towards the front. Here
    // {2, 4} becomes {4, 2}.
    editor.MoveConnectionOrder(1, "Out", 4, false);
    EXPECT_EQ(editor.At(1).Outputs["Out"], (std::vector{4, 2}));
    editor.SwapConnections(1, "Out", editor.FindConnection(1, "Out", 2), 0);
    EXPECT_EQ(editor.At(1).Outputs["Out"], (std::vector{2, 4}));
    // Removing an item also removes the connections that lead to it, so no output keeps the ID of
    // a missing item.
    editor.RemoveView(2);
    EXPECT_EQ(editor.At(1).Outputs["Out"], (std::vector{4}));

    // Numbering starts again at 1 after clearing, which the connections below depend on.
    editor.FullClear();
    for (const char* item : {"SomeRequiredItemB", "MultioutFunction", "SomeRequiringItem"})
        editor.SetGraphItemType(editor.AddDefaultView({}).ID, item);
    editor.AddConnection(1, "Out", 2);
    editor.AddConnection(2, "VarA", 3);
    editor.RefreshMissingRequirements();
    EXPECT_EQ(editor.MissingRequirementsStr(3), "SomeRequiredItemA\n");

    const AppFlow::Bezier curve(3, 3);
    const Base::Vector3 nodes[] = {{0, 0, 0}, {1, 0, 2}, {2, 0, 0}};
    const auto spline = curve.GetSpline(nodes);
    // The middle point is 0.25 * (0, 0, 0) + 0.5 * (1, 0, 2) + 0.25 * (2, 0, 0) = (1, 0, 1); the
    // inner node pulls the curve but isn't touched by it.
    EXPECT_EQ(spline, (std::vector<Base::Vector3>{{0, 0, 0}, {1, 0, 1}, {2, 0, 0}}));
    EXPECT_EQ(AppFlow::Bezier::GetRotationsAsQuaternions(spline).size(), 3u);
    EXPECT_NEAR((AppFlow::Bezier::GetRotationsAsQuaternions(spline)[1] * Base::Vector3::Forward).x, 1, 1e-3);
    EXPECT_THROW(curve.GetSpline({}), std::invalid_argument);
}
