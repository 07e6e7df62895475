#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

/// Makes known what levels and rule sets store of boosters, and of what the player has of them.
void AddBoosterClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
