#include "match3/rules/pieces/Pieces.h"

#include "match3/rules/composition/ElementWords.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddPieceClasses(OrderedSerializer::DataClasses&) {}

void AddPieceWords(ElementWords&) {}

} // namespace Puzzle::Match3
