#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

/// Makes known what levels, rule sets and commands store of running events.
void AddEventClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
