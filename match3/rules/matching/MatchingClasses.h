#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

/// Makes known what levels, rule sets and replays store of matches and reshuffles.
void AddMatchingClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
