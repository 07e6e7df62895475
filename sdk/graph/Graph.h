#pragma once

#include "base/EnumNames.h"
#include "base/NamedClasses.h"
#include "engine/content/Config.h"

#include <functional>
#include <memory>
#include <optional>
#include <typeindex>
#include <vector>

// Graphs that designers draw: nodes with pins, and connections from output pins to input pins. The game reads them and
// may change connections; only tools add and remove nodes. Cycles are not allowed.
namespace GraphModule {

class Graph;
class Node;
struct Connection;

/// Input or output of a node, at which connections end or begin.
class Pin {
public:
    enum class PinType : std::int32_t { None, Input, Output };
    friend ENUM_NAMES(PinType, None, Input, Output);

    /// Adds a pin to a node. `type` must be Input or Output. The pin gets its unique Uid when the node is part of a
    /// graph.
    static Pin& Create(Node& node, PinType type, std::string text, bool canHaveMultipleConnections);

    std::string Uid, Text; // unique name; label in editors
    PinType Type = PinType::None;
    bool CanHaveMultipleConnections = false;
    Node* Owner = nullptr;
    std::vector<Connection*> Connections; // in the order of the graph's connections

    bool HasConnections() const { return !Connections.empty(); }
    /// For editors: whether another connection is allowed. Connect() does not check this.
    bool CanCreateConnection() const { return CanHaveMultipleConnections || !HasConnections(); }
    /// Area of the pin in an editor, beside its node.
    Base::Rect Rect() const;

    void Describe(Base::Fields& f);
};

/// Connection from an output pin to an input pin. If a file names a pin that does not exist, Source or Target is null,
/// and the connection has no effect.
struct Connection {
    std::int32_t SourceNodeId = 0, TargetNodeId = 0;
    std::string SourcePinId, TargetPinId; // files may leave them out for nodes with only one pin
    Pin *Source = nullptr, *Target = nullptr;

    bool Equals(const Connection& other) const {
        return SourcePinId == other.SourcePinId && TargetPinId == other.TargetPinId;
    }
    void Describe(Base::Fields& f) { FIELDS(f, SourceNodeId, SourcePinId, TargetNodeId, TargetPinId); }
};

/// Base class of all nodes. Register subclasses with Register() before graphs that contain them are loaded.
class Node {
public:
    using List = std::vector<Node*>;
    using Pins = std::vector<std::unique_ptr<Pin>>;
    /// Iterator over nodes: each call returns the next node, and null at the end. Changes of the graph take effect at
    /// once.
    using Walk = std::function<Node*()>;

    Node() = default;
    Node(const Node&) = delete;
    virtual ~Node() = default;

    template <class... Kinds>
    static void Register() {
        (Registry().Add<Kinds>(), ...);
    }
    static const Base::NamedClasses<Node>& Classes() { return Registry(); }

    std::int32_t Id() const { return id; }
    GraphModule::Graph& Graph() const { return *graph; }
    const Pins& InputPins() const { return inputPins; }
    const Pins& OutputPins() const { return outputPins; }
    Base::Rect Rect; // position and size in an editor

    virtual bool CanBeRemoved() const { return true; }
    virtual std::optional<Base::Color> NodeColor() const { return {}; }
    virtual void CreatePins() {}
    virtual void OnConnected(Pin& /*ownPin*/, Pin& /*otherPin*/) {}

    /// Adds a copy of this node to the graph, a bit beside it and without connections.
    Node& Clone() const;

    // --- direct neighbours; a node that is connected twice is listed twice
    List GetNextNodes() const { return Neighbours(outputPins); }
    List GetPrevNodes() const { return Neighbours(inputPins); }
    static List GetNextNodes(const Pin& sourcePin) { return Neighbours(sourcePin); }
    static List GetPinSourceNodes(const Pin& sourcePin) { return Neighbours(sourcePin); }
    std::size_t GetNextNodesCount() const { return GetNextNodes().size(); }
    std::size_t GetPrevNodesCount() const { return GetPrevNodes().size(); }
    static std::size_t GetNextNodesCount(const Pin& sourcePin) { return sourcePin.Connections.size(); }
    static std::size_t GetPinSourceCount(const Pin& sourcePin) { return sourcePin.Connections.size(); }
    /// Return the first of GetNextNodes(), and of GetPrevNodes(). Throw if there is none.
    Node& GetFirstNode() const;
    Node& GetPrevNode() const;

    // --- all reachable nodes
    List GetAllPrevNodes() const { return GetAllPrevNodesWithBlockTypes({}); }
    /// Returns the nodes from which this one can be reached. Stops at nodes of the given classes: neither their
    /// predecessors nor further nodes at the same input pin are added.
    List GetAllPrevNodesWithBlockTypes(const std::vector<std::type_index>& blockTypes) const;
    /// Return the nearest nodes of class T on each path. If several paths lead to such a node, it may be listed twice,
    /// or nodes behind it may be listed, too.
    template <class T>
    std::vector<T*> GetNextNodesOfType() const {
        return Nearest<T>(&Node::GetNextNodes);
    }
    template <class T>
    std::vector<T*> GetPrevNodesOfType() const {
        return Nearest<T>(&Node::GetPrevNodes);
    }

    virtual Walk GetIEnumerableNextNodes() const;
    Walk GetIEnumerablePrevNodes() const;
    /// Iterates over all nodes that can be reached, depth first, beginning with the last neighbour. Where `skipFunc`
    /// returns true, the nodes behind are left out, and `branchSkipped` is called.
    Walk GetAllIEnumerableNextNodes(std::function<bool(const Node&)> skipFunc,
                                    std::function<void()> branchSkipped = {}) const;
    /// Iterates over all nodes from which this one can be reached, breadth first.
    Walk GetAllIEnumerablePrevNodes() const;

    virtual void Describe(Base::Fields& f);

private:
    friend class Graph;
    friend class Pin;

    static Base::NamedClasses<Node>& Registry();
    static List Neighbours(const Pin& pin);
    static List Neighbours(const Pins& pins);
    void Reconstruct(GraphModule::Graph& owner);

    template <class T>
    std::vector<T*> Nearest(List (Node::*neighbours)() const) const {
        std::vector<T*> found;
        for (Node* node : (this->*neighbours)()) {
            T* const match = dynamic_cast<T*>(node);
            if (match && std::find(found.begin(), found.end(), match) == found.end()) {
                found.push_back(match);
            } else {
                const auto further = node->Nearest<T>(neighbours);
                found.insert(found.end(), further.begin(), further.end());
            }
        }
        return found;
    }

    std::int32_t id = -1;
    GraphModule::Graph* graph = nullptr;
    Pins inputPins, outputPins; // files may leave them out; CreatePins() makes them then
};

class Graph : public Engine::Config {
public:
    const std::string& GetName() const { return name; }
    const std::vector<std::unique_ptr<Node>>& Nodes() const { return nodes; }
    std::int32_t NextNodeId() const { return maxNodeId + 1; }

    /// Names of the node classes that an editor offers for this graph.
    virtual std::vector<std::string_view> GetSuitableNodes() const { return {}; }
    /// Called for a new graph, to create its first nodes.
    virtual void OnCreated() {}

    /// Adds a node by the name of its class. Throws if the class is not registered (see Node::Register).
    Node& AddNode(std::string_view type, Base::Vector2 pos);
    template <class T>
    T& AddNode(Base::Vector2 pos) {
        return dynamic_cast<T&>(AddNode(Base::TypeName<T>(), pos));
    }
    /// Removes the node and its connections, unless its CanBeRemoved() returns false.
    void RemoveNode(Node& node);
    /// Copies several nodes, and the connections between them. Nodes that cannot be removed are not copied.
    Node::List CloneNodes(Node::List nodesToClone);

    /// Connects two pins. Returns the existing connection if there is one. If a pin is null, returns null and logs an
    /// error.
    Connection* Connect(Pin* source, Pin* target);
    void Disconnect(Connection& connection);
    /// Lets an existing connection lead from `source` to `target`.
    static void Move(Connection& connection, Pin& source, Pin& target);
    void CleanupDuplicatedConnections();

    void Loaded() override { Reconstruct(); }
    void Describe(Base::Fields& f) override;

protected:
    using Connections = std::vector<std::unique_ptr<Connection>>;

    /// Finds the pins of all connections by their ids.
    void Reconstruct();
    /// Both return null if nothing is found.
    Node* FindNode(std::int32_t id) const;
    static Pin* FindPin(const std::string& uid, const Node::Pins& pins);

    Connections connections;

private:
    friend class Node;
    Node& RegisterNode(std::unique_ptr<Node> node);

    std::int32_t maxNodeId = 0; // the highest id so far; ids of removed nodes are not used again
    std::vector<std::unique_ptr<Node>> nodes;
};

} // namespace GraphModule
