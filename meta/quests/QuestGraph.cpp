/*
 * Works out which quests of a room are open by walking the nodes from the BeginNode, and can swap
 * the connections for a set read from JSON. LoadFromJson() rejects cycles because GetOpenQuests()
 * opens a quest only after its predecessors: quests in a ring would wait for each other forever.
 */
#include "meta/quests/QuestGraph.h"

#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/content/JsonFields.h"

#include <algorithm>
#include <set>

namespace Dodi {

using GraphModule::Connection;
using GraphModule::Node;

namespace {

struct QuestGraphInfo {
    std::vector<Connection> ConnectionInfos;
    void Describe(Base::Fields& f) { f("ConnectionInfos", ConnectionInfos, {.required = true}); }
};

void Visit(const Node& from, Node::List& visited) {
    for (Node* node : from.GetNextNodes()) {
        // A node is noted before its successors are visited, so shared paths are listed once and
        // even a cycle ends. If the start leads to A and B, and A to C, the order is A, C, B.
        if (std::ranges::count(visited, node)) continue;
        visited.push_back(node);
        Visit(*node, visited);
    }
}

/// Returns true if the connections contain a cycle. Removes those that start at a node to which nothing leads, until
/// none is left, or only cycles and what follows them.
bool HasCycle(std::vector<Connection> remaining) {
    // The extra 1 lets the first pass run; a pass that removes nothing ends the loop. For 1→2 and
    // 2→3, the first pass removes 1→2 and the second 2→3, so there is no cycle. For 1→2 and 2→1,
    // both stay.
    for (std::size_t oldCount = remaining.size() + 1; remaining.size() < oldCount;) {
        oldCount = remaining.size();
        std::set<std::int32_t> targets;
        for (auto& connection : remaining) targets.insert(connection.TargetNodeId);
        std::erase_if(remaining, [&](auto& connection) { return !targets.contains(connection.SourceNodeId); });
    }
    return !remaining.empty();
}

} // namespace

void QuestGraph::OnCreated() {
    AddNode<Dodi::BeginNode>({-300, 0});
    AddNode<EndNode>({300, 0});
}

const BeginNode* QuestGraph::BeginNode() const {
    for (const auto& node : Nodes())
        if (const auto* begin = dynamic_cast<const Dodi::BeginNode*>(node.get())) return begin;
    return nullptr;
}

const QuestNode* QuestGraph::FirstQuestNode() const {
    const auto* begin = BeginNode();
    const Node::List next = begin ? begin->GetNextNodes() : Node::List();
    // Looks only at direct successors of the start, and takes the first that is a quest.
    for (const Node* node : next)
        if (const auto* quest = dynamic_cast<const QuestNode*>(node)) return quest;
    return nullptr;
}

QuestGraph::Quests QuestGraph::GetQuestNodes() const {
    Node::List visited;
    if (const auto* begin = BeginNode()) Visit(*begin, visited);
    Quests quests;
    for (const Node* node : visited)
        if (const auto* quest = dynamic_cast<const QuestNode*>(node)) quests.push_back(quest);
    return quests;
}

QuestGraph::Quests QuestGraph::GetOpenQuests(const std::function<bool(const std::string& questId)>& isCompleted) const {
    Quests open = GetQuestNodes();
    std::erase_if(open, [&isCompleted](const QuestNode* node) {
        // If A and B both lead to C, then C opens only when both are completed. Predecessors that
        // are not quests, such as the BeginNode, never hold a quest back.
        const Node::List predecessors = node->GetPrevNodes();
        const bool isReached = std::ranges::all_of(predecessors, [&isCompleted](const Node* predecessor) {
            const auto* quest = dynamic_cast<const QuestNode*>(predecessor);
            return !quest || isCompleted(quest->QuestId);
        });
        return !isReached || isCompleted(node->QuestId);
    });
    return open;
}

std::string QuestGraph::GetJson() const {
    QuestGraphInfo info;
    for (const auto& connection : connections) info.ConnectionInfos.push_back(*connection);
    return Engine::ToJson(info).ToText();
}

bool QuestGraph::LoadFromJson(const std::string& text) {
    if (text.empty()) return false;
    QuestGraphInfo info;
    if (const auto read = Engine::FromJsonText(text, info); !read) {
        Engine::Log::Error("Error when deserialize json for quest graph:\n" + read.GetError().ToText());
        Engine::Log::Error(text);
        return false;
    }
    // The old connections are kept aside until the new ones have passed both checks.
    Connections old = std::move(connections);
    connections.clear();
    for (const Connection& connection : info.ConnectionInfos)
        connections.push_back(std::make_unique<Connection>(connection));
    Reconstruct();
    const bool isConnected = std::ranges::all_of(
        connections, [](const auto& connection) { return connection->Source && connection->Target; });
    // The list may be moved from here, since the graph has its own copies. HasCycle() compares
    // only ids.
    if (isConnected && !HasCycle(std::move(info.ConnectionInfos))) return true;
    Engine::Log::Error("The connections of the quest graph have a cycle or an unknown quest: " + text);
    connections = std::move(old);
    // Needed again, because the nodes were last set up for the rejected connections.
    Reconstruct();
    return false;
}

} // namespace Dodi
