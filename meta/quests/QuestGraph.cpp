#include "meta/quests/QuestGraph.h"

#include "base/Find.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/content/JsonFields.h"

#include <algorithm>
#include <set>
#include <utility>

namespace Dodi {

const QuestGraph::Node* QuestGraph::Find(std::int32_t id) const { return Base::FindBy(nodes, id, &Node::id); }

void QuestGraph::Visit(std::int32_t from, std::vector<const Node*>& visited) const {
    for (auto& connection : connections) {
        const Node* node = connection.SourceNodeId == from ? Find(connection.TargetNodeId) : nullptr;
        if (!node || std::ranges::find(visited, node) != visited.end()) continue;
        visited.push_back(node);
        Visit(node->id, visited);
    }
}

std::vector<std::string> QuestGraph::GetQuests() const {
    std::vector<const Node*> visited;
    Visit(Begin, visited);
    std::vector<std::string> quests;
    for (const Node* node : visited) quests.push_back(node->questId);
    return quests;
}

std::vector<std::string> QuestGraph::GetOpenQuests(const Condition& isCompleted) const {
    std::vector<const Node*> visited;
    Visit(Begin, visited);
    std::vector<std::string> open;
    for (const Node* node : visited) {
        const bool isReached = std::ranges::all_of(connections, [&](auto& connection) {
            const Node* before = connection.TargetNodeId == node->id ? Find(connection.SourceNodeId) : nullptr;
            return !before || isCompleted(before->questId);
        });
        if (isReached && !isCompleted(node->questId)) open.push_back(node->questId);
    }
    return open;
}

/// Takes away, again and again, what nothing leads to. What stays leads to itself.
bool QuestGraph::HasCircle() const {
    std::vector<ConnectionInfo> left = connections;
    for (std::size_t before = left.size() + 1; left.size() < before;) {
        before = left.size();
        std::set<std::int32_t> targets;
        for (auto& connection : left) targets.insert(connection.TargetNodeId);
        std::erase_if(left, [&](auto& connection) { return !targets.contains(connection.SourceNodeId); });
    }
    return !left.empty();
}

bool QuestGraph::LoadFromJson(const std::string& text) {
    struct Info {
        std::vector<ConnectionInfo> ConnectionInfos;
        void Describe(Base::Fields& f) { FIELDS(f, ConnectionInfos); }
    } info;
    const auto json = Engine::Json::Parse(text);
    if (!json || !Engine::FromJson(*json, info)) {
        Engine::Log::Error("Error when deserialize json for quest graph: " + text);
        return false;
    }
    const auto old = std::exchange(connections, std::move(info.ConnectionInfos));
    const bool isWhole = std::ranges::all_of(connections, [this](auto& connection) {
        return (connection.SourceNodeId == Begin || Find(connection.SourceNodeId)) && Find(connection.TargetNodeId);
    });
    if (isWhole && !HasCircle()) return true;
    Engine::Log::Error("The quest graph cannot be connected like this: " + text);
    connections = old;
    return false;
}

} // namespace Dodi
