#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle {

/// Registers the classes that every level consists of, so that they can be read.
void AddLevelDataClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle
