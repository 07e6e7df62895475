#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

/// Makes known what levels and rule sets store of the cells and of all that moves pieces between them.
void AddMovementClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
