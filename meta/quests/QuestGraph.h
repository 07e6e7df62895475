#pragma once

#include "sdk/graph/Graph.h"

#include <string>
#include <vector>

namespace Dodi {

/// Start of a room. Quests that follow it directly are open from the start.
class BeginNode final : public GraphModule::Node {
public:
    bool CanBeRemoved() const override { return false; }
    std::optional<Base::Color> NodeColor() const override { return Base::Color{0.76f, 0.27f, 0.16f}; }
    void CreatePins() override { GraphModule::Pin::Create(*this, GraphModule::Pin::PinType::Output, "Out", false); }
};

/// End of a room. Only designers need it; the game ignores it.
class EndNode final : public GraphModule::Node {
public:
    bool CanBeRemoved() const override { return false; }
    std::optional<Base::Color> NodeColor() const override { return BeginNode().NodeColor(); }
    void CreatePins() override { GraphModule::Pin::Create(*this, GraphModule::Pin::PinType::Input, "In", false); }
};

class QuestNode final : public GraphModule::Node {
public:
    std::string QuestId;

    std::optional<Base::Color> NodeColor() const override { return Base::Color{0, 0.57f, 1}; }
    void CreatePins() override {
        GraphModule::Pin::Create(*this, GraphModule::Pin::PinType::Input, "In", true);
        GraphModule::Pin::Create(*this, GraphModule::Pin::PinType::Output, "Out", true);
    }
    void Describe(Base::Fields& f) override {
        Node::Describe(f);
        f("questId", QuestId);
    }
};

/// Order in which the quests of a room open: a quest is open when all quests that lead to it are completed.
class QuestGraph final : public GraphModule::Graph {
public:
    using Quests = std::vector<const QuestNode*>;

    std::vector<std::string_view> GetSuitableNodes() const override { return {"QuestNode"}; }
    void OnCreated() override;

    /// Returns null if the graph has none.
    const Dodi::BeginNode* BeginNode() const;
    const QuestNode* FirstQuestNode() const;
    /// Returns all quests that can be reached from the BeginNode, depth first.
    Quests GetQuestNodes() const;
    /// Returns the quests that are open and not completed yet.
    Quests GetOpenQuests(const std::function<bool(const std::string& questId)>& isCompleted) const;

    /// Returns the connections in the format of the server: {"ConnectionInfos": […]}.
    std::string GetJson() const;
    /// Replaces all connections. Returns false, and changes nothing, if one leads to an unknown node or pin, or if they
    /// contain a cycle.
    bool LoadFromJson(const std::string& json);
};

} // namespace Dodi
