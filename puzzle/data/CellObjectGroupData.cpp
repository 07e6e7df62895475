/*
 * Looks up and compares the members of a group by content, not by address.
 */
#include "puzzle/data/CellObjectGroupData.h"

#include <algorithm>

namespace Puzzle {

bool CellObjectGroupData::Contains(const IEntityData& data) const {
    return std::ranges::any_of(cellObjectDatas, [&](auto& member) { return member && member->Equals(&data); });
}

// Order matters: the same members in another order make a different group. Two null members count
// as equal.
bool CellObjectGroupData::EqualsByContent(const IEntityData& other) const {
    return std::ranges::equal(cellObjectDatas, static_cast<const CellObjectGroupData&>(other).cellObjectDatas,
                              [](auto& a, auto& b) { return a == b || (a && a->Equals(b.get())); });
}

} // namespace Puzzle
