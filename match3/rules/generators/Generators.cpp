#include "match3/rules/generators/Generators.h"

#include "match3/rules/composition/ElementWords.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddGeneratorClasses(OrderedSerializer::DataClasses&) {}

void AddGeneratorWords(ElementWords&) {}

} // namespace Puzzle::Match3
