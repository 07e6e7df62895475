/*
 * Tests a tree of directories and data nodes, first alone in memory and then as two layers, where
 * reads fall through to the base and changes go to the upper layer. Nodes stay usable as objects
 * after deletion, but their operations then fail by return value.
 */
#include "puzzle/storage/HierarchicalDB.h"

#include <gtest/gtest.h>

namespace Puzzle::HierarchicalDB {
namespace {

TEST(HierarchicalDB, NamesAreUniqueWithinADirectory) {
    const auto root = OpenMemory();
    const auto x = root->AddData("x", {1});
    // Adding a name again replaces the data and returns the same node, while a directory cannot
    // take the name of a data node.
    EXPECT_EQ(root->AddData("x", {2}), x);
    EXPECT_EQ(x->GetData(), Bytes{2});
    EXPECT_EQ(root->AddDir("x"), nullptr);

    const auto a = root->AddDir("a");
    const auto inner = a->AddData("y", {});
    EXPECT_EQ(root->AddDir("a"), a);
    EXPECT_EQ(Ls(*root, true), "./\n./a/\n./a/y\n./x\n");
    EXPECT_EQ(Ls(*root, false), "./\n./x\n");
    EXPECT_EQ(inner->Parent(), a);

    EXPECT_TRUE(a->Delete());
    EXPECT_FALSE(a->Delete());
    // Deleting the directory also invalidates nodes inside it that callers still hold.
    EXPECT_FALSE(inner->IsValid());
    EXPECT_FALSE(inner->OverrideData({1}));
    EXPECT_EQ(a->AddData("z", {}), nullptr);
    EXPECT_EQ(Ls(*root, true), "./\n./x\n");
}

class LayeredTest : public testing::Test {
protected:
    LayeredTest() { base->AddDir("a")->AddData("f", {1}); }

    const std::shared_ptr<DirNode> base = OpenMemory(), layer = OpenMemory();
};

TEST_F(LayeredTest, WritesOnlyToTheUpperLayer) {
    const auto root = OpenLayered(base, layer);
    // Opening alone already creates the base's directories in the upper layer, but not its files.
    EXPECT_EQ(Ls(*layer, true), "./\n./a/\n");
    const auto f = root->FindDirNode("a")->FindDataNode("f");
    EXPECT_EQ(f->GetData(), Bytes{1});
    EXPECT_TRUE(f->OverrideData({2}));
    EXPECT_EQ(f->GetData(), Bytes{2});
    root->FindDirNode("a")->AddData("g", {3});
    EXPECT_EQ(Ls(*root, true), "./\n./a/\n./a/f\n./a/g\n");
    EXPECT_EQ(Ls(*base, true), "./\n./a/\n./a/f\n");
    EXPECT_EQ(base->FindDirNode("a")->FindDataNode("f")->GetData(), Bytes{1});
}

TEST_F(LayeredTest, RemembersDeletedFiles) {
    const auto f = OpenLayered(base, layer)->FindDirNode("a")->FindDataNode("f");
    EXPECT_TRUE(f->Delete());
    EXPECT_FALSE(f->IsValid());
    EXPECT_EQ(f->GetData(), std::nullopt);

    const auto again = OpenLayered(base, layer);
    EXPECT_EQ(Ls(*again, true), "./\n./a/\n");
    EXPECT_TRUE(again->FindDirNode("a")->AddData("f", {5}));
    // The old node comes from the first opening, yet it sees the new data, because both trees work
    // on the same layer.
    EXPECT_EQ(f->GetData(), Bytes{5});

    EXPECT_TRUE(again->AddDir("new")->Delete());
    EXPECT_EQ(Ls(*layer, false), "./\n");
    EXPECT_TRUE(again->FindDirNode("a")->Delete());
    // The base still has the directory, so its deletion has to be recorded in the upper layer to
    // survive reopening.
    EXPECT_EQ(Ls(*OpenLayered(base, layer), true), "./\n");
    EXPECT_FALSE(again->Delete());
    EXPECT_EQ(again->AddDir("~!b"), nullptr); // names with this prefix mark deleted ones
}

} // namespace
} // namespace Puzzle::HierarchicalDB
