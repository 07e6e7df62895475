#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

class ElementWords;

/// Makes known what levels and rule sets store of blockers and layers.
void AddBlockerClasses(OrderedSerializer::DataClasses& classes);

/// How the texts of levels call them.
void AddBlockerWords(ElementWords& words);

} // namespace Puzzle::Match3
