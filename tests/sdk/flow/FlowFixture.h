#pragma once

#include "engine/content/JsonFields.h"
#include "sdk/flow/FlowItems.h"
#include "tests/TestApplication.h"

namespace AppFlow {

/// Runs a graph of start-up steps, given as JSON. Each step appends its name to `startedSteps` when it starts, and the
/// end of the graph appends a dot.
struct FlowTest : testing::Test {
    TestApplication app;
    AppFlowGraph graph;
    std::string startedSteps;
    std::map<std::string, Done> pendingSteps; // callbacks of the steps A and B, by name
    Steps steps;

    /// Steps "a" to "d" end at once, "A" and "B" when the test calls their callback in `pendingSteps`.
    void Start(const std::string& json) {
        ASSERT_TRUE(
            Engine::FromJsonText("{\"ItemViews\": [" + json + "]}", graph, {.types = &Engine::JsonTypes::OfContent()}));
        for (const char* name : {"a", "b", "c", "d"})
            steps[name] = [this, name](const Done& finish) {
                startedSteps += name;
                finish("Out");
            };
        for (const char* name : {"A", "B"})
            steps[name] = [this, name](const Done& finish) {
                startedSteps += name;
                pendingSteps[name] = finish;
            };
        graph.Start(steps, [this](auto&) { startedSteps += "."; });
    }
};

} // namespace AppFlow
