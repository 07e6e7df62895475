/*
 * Checks that OrderedMap finds entries by key but iterates in the order of insertion, also after
 * changes, erasures, copies and moves. Keys joins the keys into one string, so that a single
 * comparison shows the order.
 */
#include "base/OrderedMap.h"

#include "base/Fields.h"

#include <gtest/gtest.h>

#include <memory>

using Base::OrderedMap;

namespace {

template <class Map>
std::string Keys(const Map& map) {
    std::string keys;
    for (const auto& [key, value] : map) keys += key;
    return keys;
}

} // namespace

TEST(OrderedMap, IteratesInInsertionOrder) {
    OrderedMap<std::string, int> map{{"c", 1}, {"a", 2}, {"b", 3}};
    // Writing to an existing key keeps its place, and try_emplace leaves its value alone. Only a
    // new key, such as "0", goes to the end.
    map["a"] = 20;
    EXPECT_FALSE(map.try_emplace("b", 30).second);
    map["0"];
    EXPECT_EQ(Keys(map), "cab0");
    EXPECT_EQ(map.at("b"), 3);

    EXPECT_EQ(map.erase("a"), 1u);
    EXPECT_EQ(map.erase("a"), 0u);
    EXPECT_FALSE(map.contains("a"));
    EXPECT_THROW(map.at("a"), std::out_of_range);
    // Once erased, a key has lost its place and is added at the end.
    map["a"] = 5;
    EXPECT_EQ(Keys(map), "cb0a");
    EXPECT_EQ(Keys(OrderedMap<std::string, int>{{"x", 1}, {"x", 2}}), "x");
}

TEST(OrderedMap, CopiesAreIndependent) {
    OrderedMap<std::string, int> map{{"c", 1}, {"a", 2}};
    auto copy = map;
    copy["c"] = 7;
    map.clear();
    EXPECT_EQ(copy.at("c"), 7);
    EXPECT_TRUE(map.empty());
    EXPECT_FALSE(map.contains("c"));

    map = std::move(copy);
    EXPECT_EQ(map, (OrderedMap<std::string, int>{{"c", 7}, {"a", 2}}));
    // The order is part of equality, unlike in std::unordered_map.
    EXPECT_NE(map, (OrderedMap<std::string, int>{{"a", 2}, {"c", 7}}));
}

TEST(OrderedMap, EntriesKeepTheirAddressesWhenOthersAreAddedOrErased) {
    OrderedMap<int, std::unique_ptr<int>> map;
    auto& first = map[0] = std::make_unique<int>(42);
    for (int i = 1; i < 1000; ++i) map[i] = std::make_unique<int>(i);
    // Erases the odd keys, continuing with the iterator that erase returns. Of the keys 0 to 999,
    // the 500 even ones remain.
    for (auto entry = std::next(map.begin()); entry != map.end();)
        entry = entry->first % 2 ? map.erase(entry) : std::next(entry);
    EXPECT_EQ(&map.at(0), &first);
    EXPECT_EQ(map.size(), 500u);
    EXPECT_EQ(*map.at(998), 998);
}

TEST(OrderedMap, CanBeDescribedAsField) {
    struct Record {
        OrderedMap<std::string, int> amounts;
        void Describe(Base::Fields& f) { f("amounts", amounts); }
    } record;
    // The entry for "coins" does not exist yet; At creates it through the description of the
    // field.
    const auto found = Base::FindField(record, "amounts");
    *static_cast<int*>(static_cast<const Base::MapType&>(*found.type).At(found.field, "coins")) = 3;
    EXPECT_EQ(record.amounts.at("coins"), 3);
}
