#pragma once

#include "engine/content/JsonFields.h"
#include "sdk/flow/FlowItems.h"
#include "tests/TestApplication.h"

namespace AppFlow {

/// A start-up drawn in JSON, whose steps write down when they run.
struct FlowTest : testing::Test {
    TestApplication app;
    AppFlowGraph graph;
    std::string done;
    std::map<std::string, Done> waiting; // steps that have not called back yet
    Steps steps;

    /// Steps with small letters are done at once, the others when the test says so.
    void Start(const std::string& json) {
        const JsonTypesOfContent how;
        ASSERT_TRUE(Engine::FromJsonText("{\"ItemViews\": [" + json + "]}", graph, how.reading));
        for (const char* name : {"a", "b", "c", "d"})
            steps[name] = [this, name](const Done& goOn) { done += name, goOn("Out"); };
        for (const char* name : {"A", "B"})
            steps[name] = [this, name](const Done& goOn) { done += name, waiting[name] = goOn; };
        graph.Start(steps, [this](auto&) { done += "."; });
    }
    struct JsonTypesOfContent {
        Engine::JsonReading reading{.types = &Engine::JsonTypes::OfContent()};
    };
};

} // namespace AppFlow
