#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle {

/// Makes the records that every level is built of known to a reader.
void AddLevelDataClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle
