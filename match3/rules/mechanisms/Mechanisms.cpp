#include "match3/rules/mechanisms/Mechanisms.h"

#include "match3/rules/composition/ElementWords.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddMechanismClasses(OrderedSerializer::DataClasses&) {}

void AddMechanismWords(ElementWords&) {}

} // namespace Puzzle::Match3
