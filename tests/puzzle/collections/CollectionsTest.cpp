/*
 * Tests a set of pointers that may be changed inside loops over it, and a repository that keeps
 * one object per class and creates it on first request.
 */
#include "puzzle/collections/EnumerableSet.h"
#include "puzzle/collections/SharedDataRepository.h"

#include <gtest/gtest.h>

#include <string>

using namespace Puzzle;

namespace {

struct Piece {
    char name;
};
struct Chip : Piece {};

std::string Names(const EnumerableSet<Piece>& set) {
    std::string names;
    for (const Piece* piece : set) names += piece->name;
    return names;
}

} // namespace

class EnumerableSetTest : public testing::Test {
protected:
    EnumerableSetTest() {
        for (Piece* piece : {&a, &b, &c}) set.Add(piece);
    }

    Piece a{'a'}, b{'b'}, c{'c'}, d{'d'};
    EnumerableSet<Piece> set;
};

TEST_F(EnumerableSetTest, RemovingMovesTheLastElementIntoTheGap) {
    // From a, b, c the last element moves to the place of a, which gives c, b.
    EXPECT_TRUE(set.Remove(&a));
    EXPECT_EQ(Names(set), "cb");
    EXPECT_FALSE(set.Remove(&a));
    EXPECT_FALSE(set.Contains(&a));
    EXPECT_THROW(set.GetSingle(), std::logic_error);
    set.Remove(&c);
    EXPECT_EQ(set.GetSingle(), &b);
}

TEST_F(EnumerableSetTest, CanChangeDuringIteration) {
    std::string visited;
    // At a, the inner loop replaces b by d. The removal leaves a gap, so the order is a, gap, c,
    // d, and the outer loop still visits c and d once each. When it ends, the last element d fills
    // the gap, which gives a, d, c.
    for (const Piece* outer : set) {
        visited += outer->name;
        if (outer != &a) continue;
        for (const Piece* inner : set)
            if (inner == &b) {
                EXPECT_TRUE(set.Remove(&b));
                EXPECT_FALSE(set.Remove(&b));
                set.Add(&d);
            }
        EXPECT_EQ(Names(set), "acd") << "gaps must be filled only after the outer loop has ended";
    }
    EXPECT_EQ(visited, "acd");
    EXPECT_EQ(Names(set), "adc");
    EXPECT_EQ(set.Count(), 3u);

    for ([[maybe_unused]] const Piece* piece : set) set.Clear();
    EXPECT_TRUE(set.IsEmpty());
    EXPECT_EQ(set.GetFirst(), nullptr);
}

TEST(SharedDataRepository, CreatesObjectsOnDemand) {
    SharedDataRepository repository;
    EXPECT_EQ(repository.TryGet<Chip>(), nullptr);
    Chip& chip = repository.Get<Chip>();
    EXPECT_EQ(&repository.Get<Chip>(), &chip);
    // The lookup goes by the exact class, so a Chip isn't found as its base Piece.
    EXPECT_EQ(repository.TryGet<Piece>(), nullptr);
    EXPECT_THROW(repository.Add(std::make_unique<Chip>()), std::invalid_argument);
}
