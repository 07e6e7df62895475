/*
 * Checks two containers that sort elements by their concrete type, one with a single element per
 * type and one with a subset per type, and the numbering of types behind a family.
 */
#include "spare/puzzle/collections/TypedSets.h"

#include <gtest/gtest.h>

using namespace Puzzle;

namespace {

struct Piece {
    virtual ~Piece() = default;
};
struct Chip : Piece {};
struct Ice : Piece {};

TEST(TypedSets, KeepOneElementOfEachTypeOrAll) {
    Chip chip, other;
    Ice ice;
    TypedSet<Piece> set;
    set.Add(&chip);
    set.Add(&ice);
    EXPECT_THROW(set.Add(&other), std::logic_error);
    EXPECT_THROW(set.Add<Chip>(nullptr), std::invalid_argument);
    EXPECT_EQ(set.Get<Chip>(), &chip);
    // The lookup goes by the exact type, so the base class finds nothing although two pieces are
    // in the set.
    EXPECT_EQ(set.Get<Piece>(), nullptr);
    EXPECT_TRUE(set.Remove(Base::TypeKey::Of<Chip>()));
    EXPECT_FALSE(set.Remove(Base::TypeKey::Of<Chip>()));
    EXPECT_EQ(set.Elements().GetSingle(), &ice);

    TypedMultiSet<Piece> sets;
    auto& chips = sets.GetSubset<Chip>();
    EXPECT_TRUE(chips.Add(&chip) && chips.Add(&other));
    EXPECT_FALSE(chips.Add(&ice) || chips.Add(nullptr));
    EXPECT_EQ(&sets.GetSubset<Chip>(), &chips);
    EXPECT_EQ(chips.Count(), 2u);
    // Clear() empties the subsets but keeps them, so the reference `chips` stays usable.
    sets.Clear();
    EXPECT_EQ(chips.Count(), 0u);

    auto& ices = sets.GetSubset(Base::TypeKey::Of<Ice>());
    EXPECT_TRUE(ices.Add(&ice));
    EXPECT_EQ(&sets.GetSubset<Ice>(), &ices);
    EXPECT_FALSE(ices.Add(&chip));
    EXPECT_EQ(&sets.GetSubset(Base::TypeKey::Of<Chip>()), &chips);
}

TEST(TypedSets, TypesAreNumberedPerFamily) {
    struct OtherFamily;
    // The second round must find the ids that the first one gave out.
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(TypeToIntMap<Piece>::GetId<Ice>(), 0);
        EXPECT_EQ(TypeToIntMap<Piece>::GetId(Base::TypeKey::Of<Chip>()), 1);
        EXPECT_EQ(TypeToIntMap<OtherFamily>::GetId<Chip>(), 0);
    }
}

} // namespace
