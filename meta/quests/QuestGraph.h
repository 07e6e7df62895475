#pragma once

#include "base/Function.h"
#include "engine/content/Config.h"

#include <string>
#include <vector>

namespace Dodi {

/// In which order the quests of a room open: each when all have been completed that lead to it.
class QuestGraph final : public Engine::Config {
public:
    static constexpr std::int32_t Begin = 0;

    struct Node {
        std::int32_t id = 0; // above Begin
        std::string questId;
        void Describe(Base::Fields& f) { FIELDS(f, id, questId); }
    };
    struct ConnectionInfo {
        std::int32_t SourceNodeId = Begin, TargetNodeId = Begin;
        void Describe(Base::Fields& f) { FIELDS(f, SourceNodeId, TargetNodeId); }
    };
    std::vector<Node> nodes;
    std::vector<ConnectionInfo> connections;

    using Condition = std::function<bool(const std::string& questId)>;

    /// All that can be reached from the beginning, in the order in which a player may meet them.
    std::vector<std::string> GetQuests() const;
    /// Those that the player can do now.
    std::vector<std::string> GetOpenQuests(const Condition& isCompleted) const;

    /// Other connections between the same quests, as a server sends them: {"ConnectionInfos": […]}. They are refused as
    /// a whole when one leads to a quest that is not here, or in a circle.
    bool LoadFromJson(const std::string& json);

    void Describe(Base::Fields& f) override { FIELDS(f, nodes, connections); }

private:
    const Node* Find(std::int32_t id) const;
    void Visit(std::int32_t from, std::vector<const Node*>& visited) const;
    bool HasCircle() const;
};

} // namespace Dodi
