#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

/// Makes known what levels, rule sets and commands store of all that brings pieces to the board.
void AddSpawningClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
