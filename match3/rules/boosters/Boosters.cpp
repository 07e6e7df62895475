#include "match3/rules/boosters/Boosters.h"

#include "match3/rules/composition/ElementWords.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBoosterClasses(OrderedSerializer::DataClasses&) {}

void AddBoosterWords(ElementWords&) {}

} // namespace Puzzle::Match3
