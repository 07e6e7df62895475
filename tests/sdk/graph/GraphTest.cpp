/*
 * Builds a small graph of named places and checks how it can be walked, changed and copied. Add()
 * lets the graph create a node by the name of its registered type, and Link() joins the first
 * output pin of one node to the first input pin of another. Names() turns a list or a walk into a
 * string of letters, so one comparison covers the nodes, their order and their repetitions. D is a
 * Town and the others are plain Places, which gives the searches by type something to tell apart.
 */
#include "sdk/graph/Graph.h"

#include "tests/TestApplication.h"

using namespace GraphModule;

namespace {

// Has one pin in each direction, which is why Link() can take the pins at index 0.
struct Place : Node {
    std::string text;
    void CreatePins() override {
        Pin::Create(*this, Pin::PinType::Input, "In", true);
        Pin::Create(*this, Pin::PinType::Output, "Out", true);
    }
    // The fields named here are the ones that are copied. Without "text" the places of a copied
    // map would have no names.
    void Describe(Base::Fields& f) override {
        Node::Describe(f);
        f("text", text);
    }
};
// Differs from Place only in its type.
struct Town : Place {};
struct Map : Graph {
    using Graph::connections;
    void Describe(Base::Fields& f) override { Graph::Describe(f); }
};

/// Graph in which two paths lead from A to the town D, through B and through C.
struct Graphs : testing::Test {
    TestApplication app;
    Map map;
    // Point to nodes of `map`, so they hold only as long as the map keeps these nodes.
    Place *a, *b, *c, *d;

    Graphs() {
        // Must come before Add(), as AddNode() finds the types by their registered names.
        Node::Register<Place, Town>();
        a = &Add("Place", "A");
        b = &Add("Place", "B");
        c = &Add("Place", "C");
        d = &Add("Town", "D");
        Link(*a, *b);
        Link(*a, *c);
        Link(*b, *d);
        Link(*c, *d);
    }
    Place& Add(const char* type, const char* text) {
        auto& place = dynamic_cast<Place&>(map.AddNode(type, {}));
        place.text = text;
        return place;
    }
    Connection* Link(const Node& from, const Node& to) {
        return map.Connect(from.OutputPins()[0].get(), to.InputPins()[0].get());
    }
    template <class Nodes>
    static std::string Names(const Nodes& nodes) {
        std::string names;
        for (const Node* node : nodes) names += dynamic_cast<const Place*>(node)->text;
        return names;
    }
    // A walk returns one node per call and null at its end.
    static std::string Names(const Node::Walk& walk) {
        Node::List nodes;
        while (Node* node = walk()) nodes.push_back(node);
        return Names(nodes);
    }
};

} // namespace

TEST_F(Graphs, CanBeTraversed) {
    EXPECT_EQ(Names(a->GetNextNodes()), "BC");
    EXPECT_EQ(&a->GetFirstNode(), b);
    EXPECT_THROW(a->GetPrevNode(), std::invalid_argument);
    // A is reached through B and through C and is listed both times; nodes aren't merged. This
    // search follows each path to its start before the next one, while
    // GetAllIEnumerablePrevNodes() below goes level by level and gives "BCAA".
    EXPECT_EQ(Names(d->GetAllPrevNodes()), "BACA");
    // The search ends at the first node of a given type and includes it, so C is missing although
    // it is a Place too.
    EXPECT_EQ(Names(d->GetAllPrevNodesWithBlockTypes({typeid(Place)})), "B");
    // Nodes of other types are passed over, so D is found once per path. In the other direction
    // each path ends at its first match, and A isn't reached.
    EXPECT_EQ(Names(a->GetNextNodesOfType<Town>()), "DD");
    EXPECT_EQ(Names(d->GetPrevNodesOfType<Place>()), "BC");
    EXPECT_EQ(Node::GetPinSourceCount(*d->InputPins()[0]), 2u);
    EXPECT_EQ(Names(d->GetAllIEnumerablePrevNodes()), "BCAA");

    const auto skipNothing = [](const Node&) { return false; };
    EXPECT_EQ(Names(a->GetAllIEnumerableNextNodes(skipNothing)), "CDBD");
    int skipped = 0;
    const auto isB = [this](const Node& node) { return &node == b; };
    // A skipped node is still listed, but the walk doesn't go on behind it: the second D is gone.
    // The last connected node comes first here, hence C before B.
    EXPECT_EQ(Names(a->GetAllIEnumerableNextNodes(isB, [&skipped] { ++skipped; })), "CDB");
    EXPECT_EQ(skipped, 1);
}

TEST_F(Graphs, ConnectionsCanBeAddedMovedAndRemoved) {
    // Linking the same pins again returns the existing connection instead of adding a fifth.
    EXPECT_EQ(Link(*a, *b), Link(*a, *b));
    EXPECT_EQ(map.connections.size(), 4u);
    EXPECT_EQ(map.Connect(nullptr, d->InputPins()[0].get()), nullptr);
    // Connection 1 is the one from A to C. It now starts at B, behind B's older connection to D,
    // which gives "DC".
    Graph::Move(*map.connections[1], *b->OutputPins()[0], *c->InputPins()[0]);
    EXPECT_EQ(Names(a->GetNextNodes()) + " " + Names(b->GetNextNodes()) + " " + Names(c->GetPrevNodes()), "B DC B");
    // Moved back, so that B leads only to D when it is cloned.
    Graph::Move(*map.connections[1], *a->OutputPins()[0], *c->InputPins()[0]);

    // The null entry is left out. The connection between B and D is cloned with them, the one from
    // A isn't, as A isn't in the list. The pins get new ids, or the clones would share them with
    // their originals.
    const auto clones = map.CloneNodes({b, d, nullptr});
    EXPECT_EQ(Names(clones), "BD");
    EXPECT_EQ(clones[0]->GetNextNodes(), Node::List{clones[1]});
    EXPECT_EQ(clones[0]->GetPrevNodesCount(), 0u);
    EXPECT_NE(clones[0]->InputPins()[0]->Uid, b->InputPins()[0]->Uid);

    // Takes the connection from the other clone along. This was the sixth node, so the next id
    // stays 7.
    map.RemoveNode(*clones[1]);
    EXPECT_EQ(clones[0]->GetNextNodesCount(), 0u);
    EXPECT_EQ(map.NextNodeId(), 7); // ids of removed nodes aren't used again
}

TEST_F(Graphs, AreSavedWithTheNamesOfTheirPins) {
    // There is no node 77. The connection is copied nevertheless, which makes five.
    map.connections.push_back(std::make_unique<Connection>(Connection{1, 77, "gone", "gone"}));
    Map copy;
    Base::CopyFields(Base::fieldType<Map>, &map, &copy);
    EXPECT_EQ(copy.connections.size(), 5u);
    EXPECT_EQ(Names(copy.Nodes()[0]->GetNextNodes()), "BC"); // a connection to a missing node is ignored
    // Unlike a clone, a copy keeps the ids of the pins.
    EXPECT_EQ(copy.Nodes()[3]->InputPins()[0]->Uid, d->InputPins()[0]->Uid);

    // A sixth connection, equal to the first. The clean-up removes just this one and leaves the
    // connection to the missing node.
    copy.connections.push_back(std::make_unique<Connection>(*copy.connections[0]));
    copy.CleanupDuplicatedConnections();
    EXPECT_EQ(copy.connections.size(), 5u);
}
