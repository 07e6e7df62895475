#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

class ElementWords;

/// Makes known what levels and rule sets store of boosters and their pieces.
void AddBoosterClasses(OrderedSerializer::DataClasses& classes);

/// How the texts of levels call them.
void AddBoosterWords(ElementWords& words);

} // namespace Puzzle::Match3
