#pragma once

#include "base/EnumNames.h"
#include "base/NamedClasses.h"
#include "engine/content/Config.h"

#include <functional>
#include <memory>
#include <optional>
#include <typeindex>
#include <vector>

/// Graphs that designers draw: nodes with pins, and connections from the output of one to the input of another. The
/// game reads them and may connect their nodes anew; nodes come and go in tools. No way may lead in a circle.
namespace GraphModule {

class Graph;
class Node;
struct Connection;

/// Where connections begin or end.
class Pin {
public:
    enum class PinType : std::int32_t { None, Input, Output };
    friend ENUM_NAMES(PinType, None, Input, Output);

    /// It is an input or an output. It gets a name that no other pin has as soon as its node is in a graph.
    static Pin& Create(Node& node, PinType type, std::string text, bool canHaveMultipleConnections);

    std::string Uid, Text;
    PinType Type = PinType::None;
    bool CanHaveMultipleConnections = false;
    Node* Owner = nullptr;
    std::vector<Connection*> Connections; // in the order of the graph's

    bool HasConnections() const { return !Connections.empty(); }
    /// Editors ask before they connect.
    bool CanCreateConnection() const { return CanHaveMultipleConnections || !HasConnections(); }
    /// Beside its node, where an editor draws it.
    Base::Rect Rect() const;

    void Describe(Base::Fields& f);
};

/// One end may be missing, when a file names what is no longer there. Then it leads nowhere.
struct Connection {
    std::int32_t SourceNodeId = 0, TargetNodeId = 0;
    std::string SourcePinId, TargetPinId; // files may leave out that of a node's only pin
    Pin *Source = nullptr, *Target = nullptr;

    bool Equals(const Connection& other) const {
        return SourcePinId == other.SourcePinId && TargetPinId == other.TargetPinId;
    }
    void Describe(Base::Fields& f) { FIELDS(f, SourceNodeId, SourcePinId, TargetNodeId, TargetPinId); }
};

/// Each kind of node is a class, which has to be known before its graphs are read.
class Node {
public:
    using List = std::vector<Node*>;
    using Pins = std::vector<std::unique_ptr<Pin>>;
    /// Gives one node after the other, as the graph is when it is asked, and null at the end.
    using Walk = std::function<Node*()>;

    Node() = default;
    Node(const Node&) = delete;
    virtual ~Node() = default;

    template <class... Kinds>
    static void Know() {
        (Known().Add<Kinds>(), ...);
    }
    static const Base::NamedClasses<Node>& Classes() { return Known(); }

    std::int32_t Id() const { return id; }
    GraphModule::Graph& Graph() const { return *graph; }
    const Pins& InputPins() const { return inputPins; }
    const Pins& OutputPins() const { return outputPins; }
    Base::Rect Rect; // in an editor

    virtual bool CanBeRemoved() const { return true; }
    virtual std::optional<Base::Color> NodeColor() const { return {}; }
    virtual void CreatePins() {}
    virtual void OnConnected(Pin& /*ownPin*/, Pin& /*otherPin*/) {}

    /// Beside it in its graph, without its connections.
    Node& Clone() const;

    // --- those that it leads to, and those that lead to it. One that is reached twice is there twice
    List GetNextNodes() const { return Neighbours(outputPins); }
    List GetPrevNodes() const { return Neighbours(inputPins); }
    static List GetNextNodes(const Pin& sourcePin) { return Neighbours(sourcePin); }
    static List GetPinSourceNodes(const Pin& sourcePin) { return Neighbours(sourcePin); }
    std::size_t GetNextNodesCount() const { return GetNextNodes().size(); }
    std::size_t GetPrevNodesCount() const { return GetPrevNodes().size(); }
    static std::size_t GetNextNodesCount(const Pin& sourcePin) { return sourcePin.Connections.size(); }
    static std::size_t GetPinSourceCount(const Pin& sourcePin) { return sourcePin.Connections.size(); }
    /// These throw when there is none.
    Node& GetFirstNode() const;
    Node& GetPrevNode() const;

    // --- further away
    List GetAllPrevNodes() const { return GetAllPrevNodesWithBlockTypes({}); }
    /// Not beyond nodes of these classes, nor to what stands behind one at the same pin.
    List GetAllPrevNodesWithBlockTypes(const std::vector<std::type_index>& blockTypes) const;
    /// The nearest of a class on each way.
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
    /// Depth first, the last neighbour before the others. It does not go beyond what is to be skipped, and says so.
    Walk GetAllIEnumerableNextNodes(std::function<bool(const Node&)> skipFunc,
                                    std::function<void()> branchSkipped = {}) const;
    /// The nearest first.
    Walk GetAllIEnumerablePrevNodes() const;

    virtual void Describe(Base::Fields& f);

private:
    friend class Graph;
    friend class Pin;

    static Base::NamedClasses<Node>& Known();
    static List Neighbours(const Pin& pin);
    static List Neighbours(const Pins& pins);
    void Reconstruct(GraphModule::Graph& owner);

    template <class T>
    std::vector<T*> Nearest(List (Node::*neighbours)() const) const {
        std::vector<T*> found;
        for (Node* node : (this->*neighbours)()) {
            T* const wanted = dynamic_cast<T*>(node);
            if (wanted && std::find(found.begin(), found.end(), wanted) == found.end()) {
                found.push_back(wanted);
            } else {
                const auto beyond = node->Nearest<T>(neighbours);
                found.insert(found.end(), beyond.begin(), beyond.end());
            }
        }
        return found;
    }

    std::int32_t id = -1;
    GraphModule::Graph* graph = nullptr;
    Pins inputPins, outputPins; // files may leave them out
};

class Graph : public Engine::Config {
public:
    const std::string& GetName() const { return name; }
    const std::vector<std::unique_ptr<Node>>& Nodes() const { return nodes; }
    std::int32_t NextNodeId() const { return maxNodeId + 1; }

    /// The classes that an editor offers.
    virtual std::vector<std::string_view> GetSuitableNodes() const { return {}; }
    /// What a new one begins with.
    virtual void OnCreated() {}

    /// It has to be of a class that is known.
    Node& AddNode(std::string_view type, Base::Vector2 pos);
    template <class T>
    T& AddNode(Base::Vector2 pos) {
        return dynamic_cast<T&>(AddNode(Base::TypeName<T>(), pos));
    }
    /// With its connections.
    void RemoveNode(Node& node);
    /// Connected with each other as the originals are. What cannot be removed is not cloned either.
    Node::List CloneNodes(Node::List nodesToClone);

    /// The one that is there already, if so. Null, and an error in the log, without one of them.
    Connection* Connect(Pin* source, Pin* target);
    void Disconnect(Connection& connection);
    /// From now on it leads from here to there.
    static void Move(Connection& connection, Pin& source, Pin& target);
    void CleanupDuplicatedConnections();

    void Loaded() override { Reconstruct(); }
    void Describe(Base::Fields& f) override;

protected:
    using Connections = std::vector<std::unique_ptr<Connection>>;

    /// Finds the ends of all connections.
    void Reconstruct();
    /// Null when there is none.
    Node* FindNode(std::int32_t id) const;
    static Pin* FindPin(const std::string& uid, const Node::Pins& pins);

    Connections connections;

private:
    friend class Node;
    Node& RegisterNode(std::unique_ptr<Node> node);

    std::int32_t maxNodeId = 0; // those of removed nodes are not given again
    std::vector<std::unique_ptr<Node>> nodes;
};

} // namespace GraphModule
