#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

class ElementWords;

/// Makes known what levels and rule sets store of the large elements that work by themselves.
void AddMechanismClasses(OrderedSerializer::DataClasses& classes);

/// How the texts of levels call them.
void AddMechanismWords(ElementWords& words);

} // namespace Puzzle::Match3
