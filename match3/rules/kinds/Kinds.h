#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

class ElementWords;

/// Makes known what levels and rule sets store of the elements that follow rules of their own.
void AddKindClasses(OrderedSerializer::DataClasses& classes);

/// How the texts of levels call them.
void AddKindWords(ElementWords& words);

} // namespace Puzzle::Match3
