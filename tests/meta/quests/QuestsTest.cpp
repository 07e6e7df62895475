#include "meta/quests/QuestGraph.h"
#include "tests/sdk/TestApplication.h"

using namespace Dodi;

namespace {

/// 1 opens 2 and 3, and both are needed for 4.
struct Quests : testing::Test {
    TestApplication app;
    QuestGraph graph;

    Quests() {
        graph.nodes = {{1, "A"}, {2, "B"}, {3, "C"}, {4, "D"}, {5, "apart"}};
        graph.connections = {{0, 1}, {1, 2}, {1, 3}, {2, 4}, {3, 4}};
    }
    std::string Open(std::string_view completed) const {
        std::string open;
        for (auto& quest :
             graph.GetOpenQuests([&](const std::string& id) { return completed.find(id) != completed.npos; }))
            open += quest;
        return open;
    }
};

TEST_F(Quests, OpenWhenAllBeforeThemAreDone) {
    EXPECT_EQ(graph.GetQuests(), (std::vector<std::string>{"A", "B", "D", "C"}));
    const struct {
        const char *completed, *open;
    } cases[] = {{"", "A"}, {"A", "BC"}, {"AB", "C"}, {"ABC", "D"}, {"ABCD", ""}};
    for (auto& test : cases) EXPECT_EQ(Open(test.completed), test.open) << test.completed;
}

TEST_F(Quests, TakeOtherConnectionsOnlyAsAWhole) {
    const char* const refused[] = {
        "nonsense",
        R"({"ConnectionInfos": [{"SourceNodeId": 0, "TargetNodeId": 9}]})",
        R"({"ConnectionInfos": [{"SourceNodeId": 1, "TargetNodeId": 2}, {"SourceNodeId": 2, "TargetNodeId": 1}]})",
    };
    for (const char* json : refused) {
        EXPECT_FALSE(graph.LoadFromJson(json)) << json;
        EXPECT_EQ(Open("A"), "BC");
    }
    EXPECT_TRUE(graph.LoadFromJson(R"({"ConnectionInfos": [
        {"SourceNodeId": 0, "SourcePinId": "out", "TargetNodeId": 4, "TargetPinId": "in"}]})"));
    EXPECT_EQ(Open(""), "D");
}

} // namespace
