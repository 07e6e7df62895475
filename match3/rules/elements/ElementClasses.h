#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

/// Makes known what levels and rule sets store of the things that elements are made of.
void AddElementClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
