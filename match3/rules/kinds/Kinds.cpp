#include "match3/rules/kinds/Kinds.h"

#include "match3/rules/composition/ElementWords.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddKindClasses(OrderedSerializer::DataClasses&) {}

void AddKindWords(ElementWords&) {}

} // namespace Puzzle::Match3
