/*
 * Loads small graphs from JSON into the shared fixture and checks which steps start, in which
 * order, and when the end is reached. Start() parses the items, fills in the steps and begins a
 * run at once; steps "a" to "d" finish inside that call, while "A" and "B" hold up their branch
 * until the test calls the stored callback. Tests that need the state or the diagnostics of a run
 * start the loaded graph a second time. Items that depend on time move on only with the frames the
 * test runs.
 */
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/flow/FlowItems.h"
#include "tests/TestApplication.h"
#include "tests/sdk/flow/FlowFixture.h"

#include <gtest/gtest.h>

using namespace AppFlow;

// "A" has two outputs: "Early" leads to item 4 alone, "Out" to item 3, which "B" leads to as well.
TEST_F(FlowTest, StepsWaitForAllTheirPredecessors) {
    Start(
        R"({"ID": 1, "Step": "A", "Outputs": {"Out": [3], "Early": [4]}}, {"ID": 2, "Step": "B", "Outputs": {"Out": [3]}},
             {"ID": 3, "Step": "c", "Outputs": {"Out": [5]}}, {"ID": 4, "Step": "d"},
             {"ID": 5, "GraphItem": {"$type": "GraphFinish"}})");
    EXPECT_EQ(startedSteps, "AB") << "both steps must start at once";
    pendingSteps["A"]("Early");
    EXPECT_EQ(startedSteps, "ABd");
    // "c" needs both predecessors, so "Out" of "A" alone must not start it, and a repeated "Out"
    // of "A" must not stand in for that of "B".
    pendingSteps["A"]("Out");
    pendingSteps["A"]("Out"); // a second call is logged and ignored
    EXPECT_EQ(startedSteps, "ABd");
    pendingSteps["B"]("Out");
    // "c" ends at once, so one call of the last callback runs the graph to its end, dot included.
    EXPECT_EQ(startedSteps, "ABdc.");
}

// Item 6 is bypassed, so "c" doesn't run but the call goes on to "d". Item 8 is off and lets
// nothing through, which leaves "a" waiting for one of its two predecessors.
TEST_F(FlowTest, JunctionsLabelsAndSwitchesControlTheOrder) {
    Start(R"({"ID": 1, "Step": "A", "Outputs": {"Out": [3]}}, {"ID": 2, "Step": "b", "Outputs": {"Out": [3, 6]}},
             {"ID": 3, "GraphItem": {"$type": "Summator"}, "Outputs": {"Out": [4]}},
             {"ID": 4, "GraphItem": {"$type": "AppFlowGraphLabel", "LabelName": "X"}},
             {"ID": 5, "GraphItem": {"$type": "AppFlowGraphLabel", "LabelName": "X"}, "Outputs": {"Out": [9]}},
             {"ID": 6, "Step": "c", "Working": "Bypass", "Outputs": {"Out": [7]}}, {"ID": 7, "Step": "d", "Outputs": {"Out": [8]}},
             {"ID": 8, "Step": "B", "Working": "Off", "Outputs": {"Out": [9]}}, {"ID": 9, "Step": "a"})");
    EXPECT_EQ(startedSteps, "Abd") << "no step may start after one that is off";
    // Now both predecessors reach "a": item 8 passes the call on, and the other path goes through
    // the Summator and the two labels, which only their common name "X" connects. "A" isn't
    // finished in this run either, so the Summator must pass on the call of "b" without waiting
    // for "A".
    graph.ItemViews[7].Working = AppFlowGraph::WorkingFlow::Bypass;
    startedSteps.clear();
    graph.Start(steps, nullptr);
    EXPECT_EQ(startedSteps, "Abda");
}

// A bypassed comparison takes "Yes" without comparing. The same values lead to "No" in
// ReportsItsProgress, and "No" is listed first here, so "b" shows that neither the values nor the
// order counts. A bypassed GraphFinish still ends the graph.
TEST_F(FlowTest, BypassedItemsPassTheCallOn) {
    Start(R"({"ID": 1, "GraphItem": {"$type": "CompareValues", "valueA": "1", "valueB": "2"}, "Working": "Bypass",
              "Outputs": {"No": [2], "Yes": [3]}},
             {"ID": 2, "Step": "a"}, {"ID": 3, "Step": "b", "Outputs": {"Out": [4]}},
             {"ID": 4, "GraphItem": {"$type": "GraphFinish"}, "Working": "Bypass"})");
    EXPECT_EQ(startedSteps, "b.");
}

TEST_F(FlowTest, LogMessagesNameTheirItem) {
    Start(R"({"ID": 1, "Step": "a", "Outputs": {"Out": [2]}},
             {"ID": 2, "GraphItem": {"$type": "DebugLog", "LogType": "Warning", "Message": "so far"}, "Outputs": {"Out": [3]}},
             {"ID": 3, "GraphItem": {"$type": "GraphFinish"}})");
    std::string log;
    const auto connection = Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { log += text + "\n"; });
    graph.Start(steps, [&](AppFlowGraphDiagnostics& diagnostics) {
        // Drops what the run has written so far, so that only the lines of LogOut() are checked.
        log.clear();
        diagnostics.LogOut(AppFlowGraphDiagnostics::OtherComments, true);
        EXPECT_TRUE(log.ends_with("]: Item DebugLog #2 Comment: LogOutput Warning: so far\n")) << log;
    });
}

TEST_F(FlowTest, TimeItemsCallTheirOutputsLater) {
    Start(R"({"ID": 1, "GraphItem": {"$type": "Timeline", "delays": [1, 2]}, "Outputs": {"#0": [2], "#1": [3]}},
             {"ID": 2, "Step": "a"}, {"ID": 3, "GraphItem": {"$type": "WaitForUpdate", "updates": 2}, "Outputs": {"Out": [4]}},
             {"ID": 4, "GraphItem": {"$type": "Delay", "duration": 0.5}, "Outputs": {"Out": [5]}}, {"ID": 5, "Step": "b"})");
    // The frames add up to 0.9, 1.1, 3.3 and 3.9 seconds. Each delay of the Timeline counts from
    // the one before, so "#1" is due after 1 + 2 = 3 seconds. Two updates and half a second later
    // "b" starts, between the last two checks. If "#1" were due at 2 seconds, "b" would be there
    // at 3.3 already.
    for (const auto& [seconds, expected] : {std::pair(0.9, ""), {0.2, "a"}, {2.2, "a"}, {0.6, "ab"}}) {
        for (int frame = 0; frame < 20; ++frame) app.RunFrame(seconds / 20);
        EXPECT_EQ(startedSteps, expected);
    }
}

TEST_F(FlowTest, ReportsItsProgress) {
    Start(R"({"ID": 1, "GraphItem": {"$type": "Timeline", "delays": [1, 1]}, "Outputs": {"#1": [2]}},
             {"ID": 2, "GraphItem": {"$type": "Delay", "duration": 2}, "Outputs": {"Out": [3]}},
             {"ID": 3, "Step": "A"}, {"ID": 4, "GraphItem": {"$type": "CompareValues", "valueA": "1", "valueB": "2"}})");
    // Start() of the fixture has begun a run of its own; this one is kept to look up its items by
    // their ID.
    const auto run = graph.Start(steps, nullptr);
    const auto& timeline = run->at(1);
    const auto play = [this](double seconds) {
        for (int frame = 0; frame < 10; ++frame) app.RunFrame(seconds / 10);
    };
    EXPECT_TRUE(!timeline.IsWaiting && run->at(2).IsWaiting);
    // Only one of the two outputs of a comparison is ever called, so the item has worked out
    // although it isn't fully completed.
    EXPECT_TRUE(run->at(4).IsCompleted("No") && run->at(4).WorkedOut() && !run->at(4).IsFullyCompleted());
    play(1.2);
    EXPECT_TRUE(timeline.IsPartialCompleted() && !timeline.WorkedOut());
    // Progress counts the called outputs, one of two, and not the time, which would give 0.6. "#0"
    // counts though it leads nowhere.
    EXPECT_FLOAT_EQ(timeline.Progress, 0.5f);
    play(1);
    EXPECT_TRUE(timeline.WorkedOut());
    play(1);
    // The Delay starts a little after 2 seconds. At 3.2 seconds, between 1 and 1.2 of its 2
    // seconds are over, which is why the tolerance is wide.
    EXPECT_NEAR(run->at(2).Progress, 0.5f, 0.15f);
    play(1.2);
    EXPECT_TRUE(run->at(2).IsCompleted());
    EXPECT_EQ(run->at(3).Progress, 0) << "an item that reports no progress must stay at 0";
    pendingSteps["A"]("Out");
    EXPECT_EQ(run->at(3).Progress, 1);
}

TEST_F(FlowTest, WaitsForNestedGraphsAndReceivesTheirMessages) {
    Start(R"({"ID": 1, "GraphItem": {"$type": "NestedGraph"}, "Outputs": {"Out": [2]}},
             {"ID": 2, "GraphItem": {"$type": "GraphFinish"}})");
    EXPECT_EQ(startedSteps, ".") << "a missing nested graph must be skipped";
    const auto inner = std::make_shared<AppFlowGraph>();
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"ItemViews": [{"ID": 1, "Step": "A", "Outputs": {"Out": [2]}},
            {"ID": 2, "GraphItem": {"$type": "DebugLog", "Message": "inside"}, "Outputs": {"Out": [3]}},
            {"ID": 3, "GraphItem": {"$type": "GraphFinish"}}]})",
        *inner, {.types = &Engine::JsonTypes::OfContent()}));
    // ItemViews is indexed by position, so 0 is the item with the ID 1.
    static_cast<NestedGraph&>(*graph.ItemViews[0].GraphItem).nestedGraph = inner;
    std::string log;
    const auto connection = Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { log += text; });
    bool isFinished = false;
    // The steps given to the outer graph serve the nested one too: the inner "A" is found there
    // and holds up both graphs.
    graph.Start(steps, [&](AppFlowGraphDiagnostics& diagnostics) {
        isFinished = true;
        log.clear();
        diagnostics.LogOut(AppFlowGraphDiagnostics::OtherComments, true);
    });
    EXPECT_FALSE(isFinished);
    pendingSteps["A"]("Out");
    EXPECT_TRUE(isFinished);
    // The message was logged by an item of the nested graph, but it must show up in the
    // diagnostics of the outer one.
    EXPECT_TRUE(log.ends_with("Comment: LogOutput Log: inside")) << log;
}

TEST_F(FlowTest, InvalidGraphsAreRejected) {
    // The three graphs have an output to a missing item, a step nobody has defined, and an ID used
    // twice. They must be refused before the first step starts, even where that step is valid.
    EXPECT_THROW(Start(R"({"ID": 1, "Step": "a", "Outputs": {"Out": [7]}})"), std::invalid_argument);
    EXPECT_THROW(Start(R"({"ID": 1, "Step": "unknown"})"), std::invalid_argument);
    EXPECT_THROW(Start(R"({"ID": 1, "Step": "a"}, {"ID": 1, "Step": "b"})"), std::invalid_argument);
    EXPECT_EQ(startedSteps, "");
    Start(R"({"ID": 1, "Step": "a", "Outputs": {"Out": [2, 3]}}, {"ID": 2}, {"ID": 3, "Step": "b"})");
    EXPECT_EQ(startedSteps, "ab") << "an empty item must be ignored";
}

TEST_F(FlowTest, ComparesValues) {
    using enum CompareValues::CompareOperations;
    // The operand "ApplicationVersion" is replaced by this name. The settings are shared, so the
    // test sets the value it relies on.
    Modules::General::TargetSettings::Instance().versionName = "1.2";
    // Numbers are compared by value, so "10" is above "9" and "5.0" equals "5". Equality allows a
    // small tolerance, but Above doesn't: 1.0000005 both equals 1 and is above it, while 1.00001
    // no longer equals 1. Truth values can be equal or not but have no order.
    const struct {
        const char *a, *b;
        CompareValues::CompareOperations operation;
        bool expected;
    } cases[] = {{"5", "5", Above, false},
                 {"5", "5.0", AboveOrEquals, true},
                 {"1.0000005", "1", Equals, true},
                 {"1.0000005", "1", Above, true},
                 {"1.00001", "1", Equals, false},
                 {"10", "9", Above, true},
                 {"true", "false", NotEquals, true},
                 {"true", "false", Above, false},
                 {"ApplicationVersion", "2.0", Below, true},
                 {"RandomInt", "0", AboveOrEquals, true},
                 {"RandomFloat", "1", BelowOrEquals, true}};
    for (auto& test : cases) {
        CompareValues item;
        item.valueA = test.a;
        item.valueB = test.b;
        item.Operation = test.operation;
        EXPECT_EQ(item.Compare(), test.expected) << test.a << ' ' << test.b;
    }
}

TEST_F(FlowTest, ComparesVariablesWithConstants) {
    Modules::General::TargetSettings::Instance().versionName = "1.2";
    // Each text continues the "$type" entry, so it begins with the type's name and goes on with
    // its fields. "1.2" is above "1.10" because the parts between the dots aren't compared as
    // whole numbers, where 2 would be below 10.
    for (const auto& [item, expected] :
         {std::pair(R"("CompareIntValue", "value": "RandomInt", "Operation": "Below", "SecondValue": 0)", "b"),
          {R"("CompareBoolValue", "value": "true", "SecondValue": true)", "a"},
          {R"("CompareStringValue", "value": "ApplicationVersion", "Operation": "Above", "SecondValue": "1.10")", "a"},
          {R"("CompareFloatFloat", "valueA": "RandomFloat", "Operation": "Above", "valueB": "RandomFloat")", ""}}) {
        // The string keeps the letters of the previous case, as Start() only appends.
        startedSteps.clear();
        Start(R"({"ID": 1, "GraphItem": {"$type": )" + std::string(item) +
              R"(}, "Outputs": {"Yes": [2], "No": [3]}}, {"ID": 2, "Step": "a"}, {"ID": 3, "Step": "b"})");
        // An empty expectation marks a random outcome. Then it only matters that exactly one of
        // the two outputs was called.
        if (*expected) EXPECT_EQ(startedSteps, expected) << item;
        EXPECT_EQ(startedSteps.size(), 1u) << item;
    }
}
