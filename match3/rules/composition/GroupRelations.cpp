#include "match3/rules/composition/GroupRelations.h"

#include <stdexcept>
#include <string_view>

namespace Puzzle::Match3 {

namespace {

struct Relation {
    char Group;
    std::string_view CompatibleGroups; // that can be in the same cell
};

constexpr Relation GroupTypeMap[] = {
    {'A', "KIMN"},         // machines and other large elements, darts
    {'B', "CDEGIKMN"},     // boxes
    {'C', "DEKM"},         // ice, houses
    {'D', "CEGIKLMN"},     // chains
    {'E', "BCDGIJKLMN"},   // grass
    {'F', "DEIKM"},        // flowers, lamps
    {'G', "BCDEIKMN"},     // chips, special pieces, everything that falls like them, and some blockers
    {'I', "ABDEFGJKLMN"},  // tiles
    {'J', "EIKMN"},        // sculptures
    {'K', "ABCDEFGIJLMN"}, // maps and fields that cover the pieces
    {'L', "CDEIKMN"},      // hives, frogs
    {'M', "ABCDEFGIJKLM"}, // spawners, portals
    {'N', "ABCDEGIJKLM"},  // not used yet
};

} // namespace

// The enumeration begins with A = 1 and has no H.
GroupType GroupTypeOf(char letter) { return static_cast<GroupType>(letter - 'A' + (letter < 'H' ? 1 : 0)); }

std::vector<GroupType> CompatibleGroups(GroupType type) {
    for (const Relation& relation : GroupTypeMap) {
        if (GroupTypeOf(relation.Group) != type) continue;
        std::vector<GroupType> groups;
        for (const char letter : relation.CompatibleGroups) groups.push_back(GroupTypeOf(letter));
        return groups;
    }
    throw std::out_of_range("This group of elements has no relations");
}

} // namespace Puzzle::Match3
