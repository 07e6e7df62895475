/*
 * Loads a small quest graph from JSON and checks which quests are open for a given set of
 * completed ones, and that its connections can be replaced without leaving a half-changed graph.
 * Names and Open turn lists of nodes into short strings, so an expected order can be written as
 * "BC".
 */
#include "engine/content/Json.h"
#include "engine/content/JsonFields.h"
#include "meta/quests/QuestGraph.h"
#include "tests/TestApplication.h"

using namespace Dodi;

namespace {

/// Graph of quests: A opens B and C, and both are needed for D.
struct Quests : testing::Test {
    TestApplication app;
    QuestGraph graph;

    Quests() {
        // The JSON names the class of a node in "$type", so the classes are registered before the
        // graph is read.
        GraphModule::Node::Register<BeginNode, EndNode, QuestNode>();
        const auto json = Engine::Json::Parse(R"({
            "nodes": [{"$type": "BeginNode", "id": 0}, {"$type": "QuestNode", "id": 1, "questId": "A"},
                      {"$type": "QuestNode", "id": 2, "questId": "B"}, {"$type": "QuestNode", "id": 3, "questId": "C"},
                      {"$type": "QuestNode", "id": 4, "questId": "D"}, {"$type": "QuestNode", "id": 5, "questId": "apart"}],
            "connections": [{"SourceNodeId": 0, "TargetNodeId": 1}, {"SourceNodeId": 1, "TargetNodeId": 2},
                            {"SourceNodeId": 1, "TargetNodeId": 3}, {"SourceNodeId": 2, "TargetNodeId": 4},
                            {"SourceNodeId": 3, "TargetNodeId": 4}]})");
        EXPECT_TRUE(Engine::FromJson(*json, graph, {.types = &Engine::JsonTypes::OfContent()}));
    }
    static std::string Names(const QuestGraph::Quests& nodes) {
        std::string names;
        for (const QuestNode* node : nodes) names += node->QuestId;
        return names;
    }
    // The completed quests are given as a string of one-letter ids: with "AB", the callback
    // answers true for A and B and false for C and D.
    std::string Open(std::string_view completed) const {
        return Names(graph.GetOpenQuests([&](const std::string& id) { return completed.find(id) != completed.npos; }));
    }
};

TEST_F(Quests, OpenWhenAllPreviousOnesAreDone) {
    // The order goes into depth: from A to B and on to D, then back to C. D is not repeated when C
    // leads to it again, and "apart" is missing because no connection reaches it.
    EXPECT_EQ(Names(graph.GetQuestNodes()), "ABDC");
    EXPECT_EQ(graph.FirstQuestNode()->QuestId, "A");
    // The case "AB" is the one that matters most: D already has B behind it, but must stay closed
    // until C is done too.
    const struct {
        const char *completed, *open;
    } cases[] = {{"", "A"}, {"A", "BC"}, {"AB", "C"}, {"ABC", "D"}, {"ABCD", ""}};
    for (auto& test : cases) EXPECT_EQ(Open(test.completed), test.open) << test.completed;
}

TEST_F(Quests, NewGraphHasABeginningAndAnEnd) {
    QuestGraph fresh;
    fresh.OnCreated();
    EXPECT_TRUE(fresh.BeginNode());
    EXPECT_EQ(fresh.Nodes().size(), 2u);
    EXPECT_FALSE(fresh.FirstQuestNode());
}

TEST_F(Quests, InvalidConnectionsAreRejectedAsAWhole) {
    // In order: text that is no JSON, a missing list, a node that does not exist, an unknown pin,
    // and a cycle between nodes 1 and 2.
    const char* const refused[] = {
        "nonsense",
        "{}",
        R"({"ConnectionInfos": [{"SourceNodeId": 0, "TargetNodeId": 9}]})",
        R"({"ConnectionInfos": [{"SourceNodeId": 0, "SourcePinId": "another", "TargetNodeId": 4}]})",
        R"({"ConnectionInfos": [{"SourceNodeId": 1, "TargetNodeId": 2}, {"SourceNodeId": 2, "TargetNodeId": 1}]})",
    };
    for (const char* json : refused) {
        EXPECT_FALSE(graph.LoadFromJson(json)) << json;
        // If a refused text had removed or added a connection, A would no longer open exactly B
        // and C.
        EXPECT_EQ(Open("A"), "BC");
    }
    const std::string before = graph.GetJson();
    // The new list replaces the old connections instead of joining them: with the beginning tied
    // to node 4 alone, D is open at once. Loading the saved text must then restore the former
    // graph exactly.
    EXPECT_TRUE(graph.LoadFromJson(R"({"ConnectionInfos": [
        {"SourceNodeId": 0, "SourcePinId": "0.Out", "TargetNodeId": 4, "TargetPinId": "4.In"}]})"));
    EXPECT_EQ(Open(""), "D");
    EXPECT_TRUE(graph.LoadFromJson(before));
    EXPECT_EQ(graph.GetJson(), before);
    EXPECT_EQ(Open("A"), "BC");
}

} // namespace
