#include "match3/rules/blockers/Blockers.h"

#include "match3/rules/composition/ElementWords.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBlockerClasses(OrderedSerializer::DataClasses&) {}

void AddBlockerWords(ElementWords&) {}

} // namespace Puzzle::Match3
