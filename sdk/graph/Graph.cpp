/*
 * Holds a graph of nodes whose pins are joined by connections, and edits, restores and walks it.
 * The graph owns nodes and connections, and a node owns its pins; pins and connections refer to
 * each other by plain pointers, so a change to a connection has to update the pins at both ends.
 * Only ids and uids are described for storage, and Reconstruct() has to turn them back into
 * pointers before a graph that was read can be walked or edited. Added and cloned nodes enter
 * through RegisterNode().
 */
#include "sdk/graph/Graph.h"

#include "base/Guid.h"
#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <deque>
#include <stdexcept>

namespace GraphModule {

// --- Pin

Pin& Pin::Create(Node& node, PinType type, std::string text, bool canHaveMultipleConnections) {
    auto pin = std::make_unique<Pin>();
    // A pin of a node outside a graph gets its uid later, from RegisterNode() or
    // Node::Reconstruct().
    if (node.graph) pin->Uid = Base::NewGuid();
    pin->Text = std::move(text);
    pin->Type = type;
    pin->CanHaveMultipleConnections = canHaveMultipleConnections;
    pin->Owner = &node;
    // The order of creation matters: it sets the pin's place in Rect(), and CloneNodes() matches
    // pins by it.
    return *(type == PinType::Output ? node.outputPins : node.inputPins).emplace_back(std::move(pin));
}

void Pin::Describe(Base::Fields& f) {
    // Owner and Connections are left out, as the two Reconstruct() methods restore them.
    f("uid", Uid)("type", Type)("text", Text)("canHaveMultipleConnections", CanHaveMultipleConnections);
}

Base::Rect Pin::Rect() const {
    constexpr float size = 16, distance = 10;
    const bool isInput = Type == PinType::Input;
    const Node::Pins& siblings = isInput ? Owner->InputPins() : Owner->OutputPins();
    const auto index = std::ranges::find(siblings, this, &std::unique_ptr<Pin>::get) - siblings.begin();
    const Base::Rect& nodeRect = Owner->Rect;
    const float x = isInput ? nodeRect.x - distance : nodeRect.x + nodeRect.width + distance;
    // Spreads the pins of one side evenly: on a node 120 high with two pins, their centres lie 40
    // and 80 below its top.
    const float y =
        nodeRect.y + nodeRect.height / static_cast<float>(siblings.size() + 1) * static_cast<float>(index + 1);
    return {x - size / 2, y - size / 2, size, size};
}

// --- Node

Base::NamedClasses<Node>& Node::Registry() {
    static Base::NamedClasses<Node> classes;
    return classes;
}

void Node::Describe(Base::Fields& f) { f("rect", Rect)("id", id)("inputPins", inputPins)("outputPins", outputPins); }

void Node::Reconstruct(GraphModule::Graph& owner) {
    if (inputPins.empty() && outputPins.empty()) { // written by hand: names must stay the same
        CreatePins();
        // A pin Next of node 7 gets the uid 7.Next each time, so a connection written by hand can
        // name it.
        for (const Pins* pins : {&inputPins, &outputPins})
            for (const auto& pin : *pins) pin->Uid = Base::Format("{0}.{1}", id, pin->Text);
    }
    graph = &owner;
    for (const Pins* pins : {&inputPins, &outputPins})
        for (const auto& pin : *pins) {
            pin->Owner = this;
            // Graph::Reconstruct() fills these lists again from the connections. Without clearing,
            // a second run would double the entries.
            pin->Connections.clear();
        }
}

Node& Node::Clone() const {
    constexpr Base::Vector2 cloneOffset{150, 100};
    auto clone = Classes().Make(Classes().NameOf(*this));
    // The id and pins of the original must not remain in the clone, so both are replaced after the
    // copying. The new pins have no connections; CloneNodes() adds those between clones.
    Base::CopyFields(Base::fieldType<Node>, this, clone.get());
    clone->id = graph->NextNodeId();
    clone->Rect.x += cloneOffset.x;
    clone->Rect.y += cloneOffset.y;
    clone->inputPins.clear();
    clone->outputPins.clear();
    clone->CreatePins();
    return graph->RegisterNode(std::move(clone));
}

// Takes the opposite end of each connection: the target for an output pin, the source for an input
// pin. A node joined by two connections appears twice.
Node::List Node::Neighbours(const Pin& pin) {
    List nodes;
    for (const Connection* connection : pin.Connections)
        nodes.push_back((pin.Type == Pin::PinType::Output ? connection->Target : connection->Source)->Owner);
    return nodes;
}

Node::List Node::Neighbours(const Pins& pins) {
    List nodes;
    for (const auto& pin : pins) std::ranges::copy(Neighbours(*pin), std::back_inserter(nodes));
    return nodes;
}

Node& Node::GetFirstNode() const {
    const List next = GetNextNodes();
    if (next.empty()) throw std::invalid_argument(Base::Format("Node {0} dont have output pins", id));
    return *next.front();
}

Node& Node::GetPrevNode() const {
    const List previous = GetPrevNodes();
    if (previous.empty()) throw std::invalid_argument(Base::Format("Node {0} dont have input pins", id));
    return *previous.front();
}

Node::List Node::GetAllPrevNodesWithBlockTypes(const std::vector<std::type_index>& blockTypes) const {
    List nodes;
    for (const auto& pin : inputPins)
        for (Node* node : GetPinSourceNodes(*pin)) {
            if (std::ranges::count(nodes, node)) continue;
            nodes.push_back(node);
            if (std::ranges::count(blockTypes, std::type_index(typeid(*node)))) break;
            std::ranges::copy(node->GetAllPrevNodesWithBlockTypes(blockTypes), std::back_inserter(nodes));
        }
    return nodes;
}

static Node::Walk WalkThrough(std::function<Node::List()> nodes) {
    return [nodes = std::move(nodes), next = std::size_t(0)]() mutable -> Node* {
        // The list is built anew on each step and only the position is kept, so changes to the
        // connections during a walk take effect, and removing one already passed makes the walk
        // miss a node. The node where the walk starts must outlive it.
        const Node::List current = nodes();
        return next < current.size() ? current[next++] : nullptr;
    };
}

Node::Walk Node::GetIEnumerableNextNodes() const {
    return WalkThrough([this] { return GetNextNodes(); });
}

Node::Walk Node::GetIEnumerablePrevNodes() const {
    return WalkThrough([this] { return GetPrevNodes(); });
}

static void AddAll(const Node::Walk& walk, std::deque<Node*>& nodes) {
    while (Node* node = walk()) nodes.push_back(node);
}

Node::Walk Node::GetAllIEnumerableNextNodes(std::function<bool(const Node&)> skipFunc,
                                            std::function<void()> branchSkipped) const {
    std::deque<Node*> waiting;
    AddAll(GetIEnumerableNextNodes(), waiting);
    // Goes depth-first: the node added last comes next. The successors of a node are added only
    // when the following one is asked for; skipFunc, which must not be empty, then decides whether
    // to go beyond it, so a skipped node has itself been returned. Visited nodes are not
    // remembered: a node reachable in two ways comes twice, and a cycle ends only if skipFunc cuts
    // it.
    return [=, last = static_cast<Node*>(nullptr)]() mutable -> Node* {
        if (last && !skipFunc(*last))
            AddAll(last->GetIEnumerableNextNodes(), waiting);
        else if (last && branchSkipped)
            branchSkipped();
        last = waiting.empty() ? nullptr : waiting.back();
        if (last) waiting.pop_back();
        return last;
    };
}

Node::Walk Node::GetAllIEnumerablePrevNodes() const {
    std::deque<Node*> waiting;
    AddAll(GetIEnumerablePrevNodes(), waiting);
    // Goes breadth-first, unlike the walk forward, so nodes closer to the start come earlier. It
    // ends only if no cycle leads into the start.
    return [=, last = static_cast<Node*>(nullptr)]() mutable -> Node* {
        if (last) AddAll(last->GetIEnumerablePrevNodes(), waiting);
        last = waiting.empty() ? nullptr : waiting.front();
        if (last) waiting.pop_front();
        return last;
    };
}

// --- Graph

void Graph::Describe(Base::Fields& f) { FIELDS(f, maxNodeId, nodes, connections); }

void Graph::Reconstruct() {
    // Nodes come first, because connections are resolved through the uids of their pins, which may
    // only be made here.
    for (const auto& node : nodes) {
        node->Reconstruct(*this);
        maxNodeId = std::max(maxNodeId, node->id);
    }
    const auto find = [this](std::int32_t id, std::string& uid, const Node::Pins& (Node::*pinsOf)() const) -> Pin* {
        const Node* node = FindNode(id);
        if (!node) return nullptr;
        const Node::Pins& pins = (node->*pinsOf)();
        // A connection may leave out the uid if the node has a single pin on that side. `uid`
        // refers to the connection's own field, so the value found is also kept there.
        if (uid.empty() && pins.size() == 1) uid = pins.front()->Uid;
        return FindPin(uid, pins);
    };
    for (const auto& connection : connections) {
        connection->Source = find(connection->SourceNodeId, connection->SourcePinId, &Node::OutputPins);
        connection->Target = find(connection->TargetNodeId, connection->TargetPinId, &Node::InputPins);
        // A connection with an end that cannot be found stays in the list, but no pin refers to
        // it, so walks do not see it.
        if (!connection->Source || !connection->Target) continue;
        connection->Source->Connections.push_back(connection.get());
        connection->Target->Connections.push_back(connection.get());
    }
}

Node* Graph::FindNode(std::int32_t id) const {
    const auto found = std::ranges::find(nodes, id, [](const auto& node) { return node->id; });
    return found == nodes.end() ? nullptr : found->get();
}

Pin* Graph::FindPin(const std::string& uid, const Node::Pins& pins) {
    const auto found = std::ranges::find(pins, uid, [](const auto& pin) { return pin->Uid; });
    return found == pins.end() ? nullptr : found->get();
}

Node& Graph::RegisterNode(std::unique_ptr<Node> node) {
    node->graph = this;
    for (const Node::Pins* pins : {&node->inputPins, &node->outputPins})
        for (const auto& pin : *pins) pin->Uid = Base::NewGuid();
    // Taken over without a comparison, so the caller must have got the id from NextNodeId().
    maxNodeId = node->id;
    return *nodes.emplace_back(std::move(node));
}

Node& Graph::AddNode(std::string_view type, Base::Vector2 pos) {
    auto node = Node::Classes().Make(type);
    if (!node) throw std::invalid_argument("There is no kind of nodes called " + std::string(type));
    node->id = NextNodeId();
    node->Rect.x = pos.x;
    // `pos` is the middle of the left edge: with pos.y 200 and a height of 60, the top is at 170.
    node->Rect.y = pos.y - node->Rect.height / 2;
    node->CreatePins();
    return RegisterNode(std::move(node));
}

Connection* Graph::Connect(Pin* source, Pin* target) {
    if (!source || !target) {
        Engine::Log::Error("Some of pins is null");
        return nullptr;
    }
    // Joining the same two pins again returns the existing connection and does not call
    // OnConnected().
    for (Connection* existing : source->Connections)
        if (existing->Target == target) return existing;
    Connection& connection = *connections.emplace_back(std::make_unique<Connection>(
        Connection{source->Owner->Id(), target->Owner->Id(), source->Uid, target->Uid, source, target}));
    source->Connections.push_back(&connection);
    target->Connections.push_back(&connection);
    // Called once both pin lists are complete, so the nodes can already see the connection. Each
    // node gets its own pin first.
    source->Owner->OnConnected(*source, *target);
    target->Owner->OnConnected(*target, *source);
    return &connection;
}

void Graph::Disconnect(Connection& connection) {
    // An end can be null after Reconstruct(). The pins are read through the connection, so this
    // has to precede the erasing, which destroys it and leaves the caller's reference invalid.
    for (Pin* pin : {connection.Source, connection.Target})
        if (pin) std::erase(pin->Connections, &connection);
    std::erase_if(connections, [&connection](const auto& other) { return other.get() == &connection; });
}

// Reuses the connection object, so pointers to it stay valid. Unlike Connect(), this neither looks
// for an existing connection between the pins nor calls OnConnected().
void Graph::Move(Connection& connection, Pin& source, Pin& target) {
    for (Pin* pin : {connection.Source, connection.Target})
        if (pin) std::erase(pin->Connections, &connection);
    connection = {source.Owner->Id(), target.Owner->Id(), source.Uid, target.Uid, &source, &target};
    for (Pin* pin : {&source, &target}) pin->Connections.push_back(&connection);
}

void Graph::RemoveNode(Node& node) {
    if (!node.CanBeRemoved()) return;
    const auto found = std::ranges::find(nodes, &node, &std::unique_ptr<Node>::get);
    if (found == nodes.end()) return Engine::Log::Error("Doesn't contain this node!");
    // Disconnect() shortens the list being emptied, so the loop takes the front entry until none
    // is left. This has to happen before the node is erased, else connections and neighbours would
    // keep pointers into it.
    for (const Node::Pins* pins : {&node.OutputPins(), &node.InputPins()})
        for (const auto& pin : *pins)
            while (pin->HasConnections()) Disconnect(*pin->Connections.front());
    nodes.erase(found);
}

Node::List Graph::CloneNodes(Node::List nodesToClone) {
    // Filtered before cloning, so that clones[i] belongs to nodesToClone[i] below.
    std::erase_if(nodesToClone, [](const Node* node) { return !node || !node->CanBeRemoved(); });
    Node::List clones;
    for (const Node* node : nodesToClone) clones.push_back(&node->Clone());
    const auto indexOf = [](const Pin& pin, const Node::Pins& pins) {
        return std::ranges::find(pins, &pin, &std::unique_ptr<Pin>::get) - pins.begin();
    };
    // Following only output pins copies each connection once. Pins are matched by position, the
    // second output to the second output, so CreatePins() has to make the same pins in the same
    // order as the original has.
    for (std::size_t i = 0; i < clones.size(); ++i)
        for (const auto& pin : nodesToClone[i]->OutputPins())
            for (const Connection* connection : pin->Connections) {
                const Pin& target = *connection->Target;
                const auto targetIndex = std::ranges::find(nodesToClone, target.Owner) - nodesToClone.begin();
                // The target was not cloned, so the connection is not copied.
                if (targetIndex == std::ssize(clones)) continue;
                Connect(clones[i]->outputPins[indexOf(*pin, nodesToClone[i]->OutputPins())].get(),
                        clones[targetIndex]->inputPins[indexOf(target, target.Owner->InputPins())].get());
            }
    return clones;
}

void Graph::CleanupDuplicatedConnections() {
    const std::size_t countBefore = connections.size();
    // Keeps the first of several equal connections. `j` runs down from the end, so a removal does
    // not shift the entries still to be compared: with A, B, A, the last one goes, and then B is
    // checked.
    for (std::size_t i = 0; i < connections.size(); ++i)
        for (std::size_t j = connections.size() - 1; j > i; --j)
            if (connections[j]->Equals(*connections[i])) Disconnect(*connections[j]);
    Engine::Log::Message(Base::Format("Duplicates removed: {0} {1}", countBefore - connections.size(), name));
}

} // namespace GraphModule
