#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

class ElementWords;

/// Makes known what levels and rule sets store of the special pieces that matches make.
void AddPieceClasses(OrderedSerializer::DataClasses& classes);

/// How the texts of levels call them.
void AddPieceWords(ElementWords& words);

} // namespace Puzzle::Match3
