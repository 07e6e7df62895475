#include "match3/rules/composition/GroupRelations.h"

#include <stdexcept>
#include <string_view>

namespace Puzzle::Match3 {

namespace {

struct Relation {
    char Group;
    std::string_view Beside;
};

constexpr Relation GroupTypeMap[] = {
    {'A', "KIMN"},    {'B', "CDEGIKMN"},     {'C', "DEKM"},        {'D', "CEGIKLMN"}, {'E', "BCDGIJKLMN"},
    {'F', "DEIKM"},   {'G', "BCDEIKMN"},     {'I', "ABDEFGJKLMN"}, {'J', "EIKMN"},    {'K', "ABCDEFGIJLMN"},
    {'L', "CDEIKMN"}, {'M', "ABCDEFGIJKLM"}, {'N', "ABCDEGIJKLM"},
};

} // namespace

GroupType GroupTypeOf(char letter) { return static_cast<GroupType>(letter - 'A' + (letter < 'H' ? 1 : 0)); }

std::vector<GroupType> GroupsBeside(GroupType type) {
    for (const Relation& relation : GroupTypeMap) {
        if (GroupTypeOf(relation.Group) != type) continue;
        std::vector<GroupType> groups;
        for (const char letter : relation.Beside) groups.push_back(GroupTypeOf(letter));
        return groups;
    }
    throw std::out_of_range("This group of elements has no relations");
}

} // namespace Puzzle::Match3
