#pragma once

#include "sdk/graph/Graph.h"

#include <string>
#include <vector>

namespace Dodi {

/// What leads on from here is open from the start.
class BeginNode final : public GraphModule::Node {
public:
    bool CanBeRemoved() const override { return false; }
    std::optional<Base::Color> NodeColor() const override { return Base::Color{0.76f, 0.27f, 0.16f}; }
    void CreatePins() override { GraphModule::Pin::Create(*this, GraphModule::Pin::PinType::Output, "Out", false); }
};

/// Designers see where the room ends; the game does not ask.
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

/// In which order the quests of a room open: each when all have been completed that lead to it.
class QuestGraph final : public GraphModule::Graph {
public:
    using Quests = std::vector<const QuestNode*>;

    std::vector<std::string_view> GetSuitableNodes() const override { return {"QuestNode"}; }
    void OnCreated() override;

    /// Null in a graph without one.
    const Dodi::BeginNode* BeginNode() const;
    const QuestNode* FirstQuestNode() const;
    /// All that can be reached from the beginning, in the order in which a player may meet them.
    Quests GetQuestNodes() const;
    /// Those that the player can do now.
    Quests GetOpenQuests(const std::function<bool(const std::string& questId)>& isCompleted) const;

    /// How its nodes are connected, as a server sends it: {"ConnectionInfos": […]}.
    std::string GetJson() const;
    /// Other connections between the same nodes. They are refused as a whole when one leads to a node or a pin that is
    /// not here, or in a circle.
    bool LoadFromJson(const std::string& json);
};

} // namespace Dodi
